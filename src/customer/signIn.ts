import { watch } from 'vue'
import { type Azione, run } from '../kernel/actions'
import { sendAdvertisingId } from '../kernel/device'
import { htmlAlert, ialert, iconfirmPromise, openDialogs } from '../kernel/dialogs'
import { DOMErrorHandler } from '../kernel/errorLog'
import { capitalize, htmlEntities } from '../kernel/format'
import { host } from '../kernel/host'
import { isConnected } from '../kernel/http'
import { webservice } from '../kernel/legacy'
import { answers, emit } from '../kernel/signals'
import { state } from '../kernel/state'
import { leaveForNextStart, leftByLastStart, takeFromLastStart } from '../kernel/storage'
import { getComposedString, isOn, l } from '../kernel/texts'
import type { Dati } from '../kernel/types'
import { sameId } from '../kernel/util'
import { toFirstEntry } from '../nav/browserBack'
import { apri, navigate, openPage, success_text } from '../nav/pages'
import { forget, isPageEntry, NavigationService, resetCronologia } from '../nav/stack'
import type { Direction } from '../nav/transition'
import { area2titolo, canAppUse } from '../shop/areas'
import { showErrorMessage, showRenewal } from './banner'
import { keepPhoto, set_img_thumb } from './photo'
import { cardSummary, readRecord, SALVA_CARD, SALVA_DATI, sameCustomer, setCustomer } from './record'
import { hasConsentForm } from './shopForm'

/** Whether the customer must renew her consents before anything else. It holds only where the form for that can be had. */
export function mustRenewConsents(): boolean {
  const { consentHasExpired, handleExpiredConsent } = state.DATI ?? {}
  return !!consentHasExpired && !!handleExpiredConsent && hasConsentForm() && isConnected() && navigator.onLine
}

/** Whether this shop shows itself to nobody who is not signed in. */
export const mustSignIn = () => !state.LOGIN && isOn('login_obbligatorio') && !canAppUse('allow_unlogged_orders')

/** Whether the account of who is signed in asks for its PIN, once in every run. */
export const mustEnterPin = () => state.LOGIN && !state.PIN_INSERITO && !!state.DATI?.pin_avvio_richiesto

/** Tells the customer that her consents have to be renewed, and takes her there. */
export async function handleExpiredConsent() {
  if (!mustRenewConsents()) return
  await htmlAlert(l.consent_expired_message, l.ok_got_it)
  if (state.ultima_area !== 'anagrafica.html?consentMode=1') run({ do: 'customerData', consent: true })
}

/** Home opens for everybody anew: no view of the customer before stays over it. */
export async function openHome(direction?: Direction) {
  if (NavigationService.getLast()) await NavigationService.clearAll().catch(DOMErrorHandler)
  await navigate('home', direction)
}

/**
 * Goes on with what the customer was about to do when she was asked to sign in, or else to the home page. The checkout is
 * a view, and lies over that: the form or the message that is on screen has done its work.
 */
export function resume(next: Azione | null): unknown {
  if (next?.do !== 'checkout') return run(next ?? { do: 'home' })
  state.JS_HOME_LOADED = next
  return openHome('no')
}

/** Tells that her data are saved, and then goes on with what had asked for them. */
export function tellSaved(text: string) {
  const next = state.JS_REDIRECT
  state.JS_REDIRECT = null
  success_text(text, { onContinue: () => resume(next) })
}

/** Where the next start of the web version finds what `resume` is to be given. */
export const AFTER_SIGN_IN = 'afterSignIn'

/** Where a window of the web version remembers who is signed in, however often it starts anew. */
export const CUSTOMER = 'customer'

/** The web version keeps nothing: it starts anew, with the card of who is signed in in its address. */
export async function openMainPage(card?: Dati, next = state.JS_REDIRECT) {
  if (card && state.DATI && !sameId(card.id, state.DATI.id)) void emit('customerGone')
  if (card) leaveForNextStart(CUSTOMER, card.id)
  else takeFromLastStart(CUSTOMER)
  if (card && next) leaveForNextStart(AFTER_SIGN_IN, JSON.stringify(next))
  const numerocarta = card && `numerocarta=${encodeURIComponent(card.codice_chiaro)}|${encodeURIComponent(card.pin)}`
  state.mainLoader = true
  await Promise.all([toFirstEntry(), emit('leaving')])
  // Back must not lead to an address that signs in whoever comes next.
  location.replace(`index.html?${[state.MAIN_QUERY_STRING, numerocarta].filter(Boolean).join('&')}`)
}

/** Without a card the web version can only go on as it is. */
const hasAddress = ({ codice_chiaro, pin }: Dati) => !host() && !!codice_chiaro && !!pin

/** The texts of a first sign-in are shown once. */
export function greeted() {
  if (state.DATI) Object.assign(state.DATI, { primo_login_bool: false, primo_login_mess: '', custom_primo_mess: '' })
}

/** Resolves when the account's PIN has been entered, at once when it needs none. Never for who gives up. */
const unlocked = () =>
  new Promise<void>(resolve => {
    const isStill = sameCustomer()
    if (!mustEnterPin()) resolve()
    else watch(mustEnterPin, () => isStill() && resolve(), { once: true })
  })

/** Shows the texts of a first sign-in. Answers how the next screen comes: under a notice nothing moves. */
function greet(consent?: Promise<void>): Direction | undefined {
  const { primo_login_mess, custom_primo_mess } = state.DATI ?? {}
  greeted()
  void unlocked().then(() => ialert(primo_login_mess, { title: 'BONUS' }))
  if (!custom_primo_mess) return undefined
  // The notice closes by its own buttons. The panel shows one text at a time.
  const button = /\bpulsante\b/.test(custom_primo_mess) ? false : 'OK'
  void Promise.all([consent, unlocked()]).then(() => htmlAlert(custom_primo_mess, button))
  return 'no'
}

/** There was no room for her record. To the next start that means that she has signed out, unless the wallet says more. */
async function signInByCardNextTime(error: unknown) {
  console.warn(error)
  if (state.CARD.cliente) state.CARD.cliente.hasRecord = false
  await SALVA_CARD().catch(console.warn)
}

async function keep(record: Dati, download_foto?: 'no') {
  if (!host() || download_foto === 'no') return set_img_thumb()
  await SALVA_DATI().catch(signInByCardNextTime)
  void keepPhoto(record)
}

/** Back does not lead a customer to the pages where she has signed in. */
function forgetForms() {
  const forms = /^(login(_\w+)?|richiedi_card_allinone)\.html/
  for (const entry of state.CRONOLOGIA.filter(isPageEntry)) if (forms.test(entry.url)) forget(entry)
}

type Entrance = {
  by: 'login' | 'login_card'
  download_foto?: 'no'
  consent?: Promise<void>
  /** The screen for who came to sign in and nothing else. */
  open(direction?: Direction): Promise<void>
}

/** What follows a sign-in, up to the screen that it was asked for. */
async function enter(record: Dati, { by, download_foto, consent, open }: Entrance) {
  state.CARD.cliente = cardSummary(record, by)
  const kept = keep(record, download_foto)
  void SALVA_CARD().catch(console.warn)
  if (by === 'login' && record.primo_login_bool)
    void import('../shop/tracking').then(events => events.FacebookEventsService.completeRegistration())
  const direction = greet(consent)
  void emit('customerChanged')
  if (by === 'login') void sendAdvertisingId()
  if (by === 'login' && record.codice_chiaro) showRenewal()
  forgetForms()
  await kept
  const next = state.JS_REDIRECT
  state.JS_REDIRECT = null
  await (next ? resume(next) : open(direction))
}

/**
 * Signs in with the answer of a sign-in service; any other text does nothing. With `redirect` "no" the customer stays
 * where she is; with `download_foto` "no" her record and her photo are not written.
 */
export async function login_fun(json: string | null, redirect?: 'no' | null, download_foto?: 'no') {
  const record = readRecord(json)
  if (!record) return
  if (redirect !== 'no' && hasAddress(record)) return openMainPage(record)
  if (!(await setCustomer(record))) return
  showErrorMessage()
  const consent = handleExpiredConsent()
  if (redirect === 'no') return keep(record, download_foto)
  await enter(record, { by: 'login', download_foto, consent, open: openHome })
}

/**
 * Signs in, and tells `text` in the place of the home page. What she wanted to do before comes when she goes on, and so
 * does the new start of the web version.
 */
export async function login_fun_text(record: Dati, text: string) {
  const next = state.JS_REDIRECT
  const startsAnew = hasAddress(record)
  state.JS_REDIRECT = { do: 'none' }
  await login_fun(JSON.stringify(record), startsAnew ? 'no' : null)
  state.JS_REDIRECT = null
  // What waits for the home page must not come under the text, but after it.
  const waiting = state.JS_HOME_LOADED
  state.JS_HOME_LOADED = null
  await openHome()
  state.JS_HOME_LOADED ??= waiting
  // Back leads to no form that has been sent.
  resetCronologia()
  success_text(text, { onContinue: () => (startsAnew ? openMainPage(record, next) : resume(next)) })
}

/** The same for a sign-in by card, which ends on the card or, with "carnet", on the customer's coupons. */
export async function login_fun_card(json: string | null, redirect?: 'carnet') {
  const record = readRecord(json)
  if (!record) return
  if (hasAddress(record)) return openMainPage(record)
  if (!(await setCustomer(record))) return
  const open = (transition_direction?: Direction) =>
    redirect === 'carnet'
      ? apri('coupon_new_assegnati.html', area2titolo('coupon_new_assegnati_redirect'), { transition_direction })
      : apri('card.html', 'CARD', { transition_direction })
  await enter(record, { by: 'login_card', open })
}

/**
 * Opens the activation of a card that the server has named as "da_attivare:<number>_<PIN>". Addresses of pages are shared
 * with friends: a PIN stands in none.
 */
export const openActivation = (answer: string, titolo: string) =>
  openPage({ url: 'attiva_card.html', titolo, requestObject: { daattivare: answer.replace('da_attivare:', '') } })

/** Signs in without a word when it fails. With `redirect` "no" the customer goes on meanwhile. */
export async function login_manuale(email = '', password = '', redirect?: 'no') {
  const isStill = sameCustomer()
  const answer = await webservice('login.php', { email, card: '', password }, { quiet: redirect === 'no' })
  if (isStill()) await login_fun(answer, redirect)
}

const named = (text: string, { nome, cognome }: Dati) =>
  getComposedString(text, htmlEntities(`${capitalize(nome)} ${capitalize(cognome)}`.trim()))

/**
 * Anybody can write a link that signs in with an account of his own: it takes no customer's place, and no dishes, unasked.
 * In the web version such a link has closed the shop that she was signed in to.
 */
export async function isFreeFor({ id }: Dati): Promise<boolean> {
  const current = state.DATI?.id ?? leftByLastStart(CUSTOMER)
  if (current !== null) return sameId(current, id)
  return !(await Promise.all(answers('isTaken', id))).includes(true)
}

export const wantsToBe = (record: Dati) => iconfirmPromise(named(l.sign_in_as, record))

/** Says whose account a link has opened, where the header does not. */
export const tellCustomer = (record: Dati) =>
  isOn('nominativo_show') ? undefined : ialert(named(l.logged_successful_as, record), { title: '' })

/** Whether somebody signs in or out, an order is on its way, or a question is open that may lead to that. */
export const isBusy = () => !!state.blockingLoader || answers('isOrdering').includes(true) || !!openDialogs()

/** What was asked for last has to count, and an order is its customer's to the end. */
async function whenIdle<T>(ask: () => Promise<T>): Promise<T> {
  for (;;) {
    while (isBusy()) await new Promise(resolve => watch(isBusy, resolve, { once: true }))
    const answer = await ask()
    // It may have taken its time.
    if (!isBusy()) return answer
  }
}

/** Signs in with what a link carried: an e-mail address and its password, or a card number and its PIN. */
export async function login_differita(username: string, password: string) {
  const who = username.includes('@') ? { email: username, password } : { card: username, pin: password }
  const { answer, record, isFree } = await whenIdle(async () => {
    const answer = await webservice('login.php', who)
    const record = readRecord(answer)
    return { answer, record, isFree: !!record && (await isFreeFor(record)) }
  })
  if (!record) return run({ do: 'home' })
  const isNew = !state.LOGIN
  if (!isFree) {
    if (!(await wantsToBe(record))) return
  } else if (isNew) {
    const told = tellCustomer(record)
    // The web version starts anew, which closes what is on screen.
    if (hasAddress(record)) await told
  }
  await login_fun(answer)
}

/**
 * Whether somebody is signed in; if not, the sign-in page opens. What has to happen after the sign-in stands in
 * `state.JS_REDIRECT`.
 */
export function controllo_login(codice_amico = '', query_string = ''): boolean {
  const url = `login.html?amico=${encodeURIComponent(codice_amico)}${query_string}`
  if (!state.LOGIN) run({ do: 'page', url, title: 'login' })
  return state.LOGIN
}
