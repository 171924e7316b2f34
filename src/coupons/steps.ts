import { controllo_login } from '../customer/signIn'
import { richiesta_scarica_app } from '../install/download'
import { ialert, iprompt } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { host } from '../kernel/host'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import { l } from '../kernel/texts'
import { sameId, storedJson } from '../kernel/util'
import { check_push_permission } from '../push/service'
import type { CouponDetail } from './types'

/** Leads to the sign-in, and from there back to this page. */
export function signInFirst({ text = l.coupon_need_login2, friend = '', query = '', back = '' } = {}) {
  const address = state.ultima_area
  const url = back ? `${address}${address.includes('?') ? '&' : '?'}${back}` : address
  state.JS_REDIRECT = { do: 'page', url, title: state.ultimo_titolo }
  void ialert(text, { title: 'LOGIN' })
  controllo_login(friend, query)
}

type Question = { text?: string; check: string; coupon?: LegacyFields; secret?: boolean; failure?: string }

export const readWord = record({ message: text })

/** Asks for a code that the server has to know. Answers nothing when there is none to go on with. */
async function askForCode({ text, check, coupon, secret, failure = l.controlla_connessione }: Question) {
  const title = capitalize(l.conferma)
  const { buttonIndex, input1: codice = '' } = await iprompt(text || l.insert_code, { title, secret })
  if (buttonIndex === 2) return undefined
  const answer = await webserviceAsync(check, { ...coupon, codice }, { json: true }).catch(() => undefined)
  if (answer && readWord(answer.responseJSON).message === 'ok') return codice
  const wrong = state.GRUPPO?.mess_coupon_errore_richiedi_codice_operatore || l.no_amico
  await ialert(answer ? wrong : failure)
  return undefined
}

/** Somebody of the shop types hers on the customer's phone. */
export const askForOperator = (failure?: string) =>
  askForCode({
    text: state.GRUPPO?.mess_coupon_richiedi_codice_operatore,
    check: 'check_codice_operatore.php',
    secret: true,
    failure,
  })

type Verified = { id: string; codice: string }

/** Codes of friends that the server has accepted, for coupons that wait for a sign-in. */
const KEY = 'coupon_autenticati'

function verified(): Verified[] {
  const kept = storedJson<Verified[]>(readKey(KEY))
  return Array.isArray(kept) ? kept.filter(one => one?.codice) : []
}

function takeVerified(id: string): string | undefined {
  const all = verified()
  const found = all.find(one => sameId(one.id, id))
  if (found) writeKey(KEY, JSON.stringify(all.filter(one => one !== found)))
  return found?.codice
}

/** A friend's code counts for who signs in, or registers, with it. */
function signInWith(codice: string, { id, qnt }: CouponDetail) {
  writeKey(KEY, JSON.stringify([...verified(), { id, codice }]))
  const [coupon, code] = [id, codice].map(encodeURIComponent)
  // What cannot run out the server gives her with her registration. For anything else she comes back here.
  if (qnt === 'infiniti')
    signInFirst({
      friend: codice,
      query: `&coupon_pendente_da_ottenere=${coupon}&coupon_pendente_codice=${code}`,
    })
  else signInFirst({ friend: codice, query: '&redirect_on_register=1', back: 'login_redirect=1' })
}

type Live = <T>(promise: Promise<T>) => Promise<T>

/**
 * The code to send along: "" where none is needed, nothing when she cannot go on. `named` is the coupon as the service
 * that checks the code names it, and `live` that of its page: who has left it is not asked to sign in for it.
 */
export async function codeFor(coupon: CouponDetail, named: LegacyFields, live: Live): Promise<string | undefined> {
  const { id, codice, codice_amico } = coupon
  if (!codice && !codice_amico) return ''
  const text = state.GRUPPO?.mess_coupon_richiedi_codice_ottenimento
  const code =
    takeVerified(id) ?? (await live(askForCode({ text, check: 'coupon_new_check_codice.php', coupon: named })))
  if (code === undefined || !codice_amico || state.LOGIN) return code
  signInWith(code, coupon)
  return undefined
}

/** Whether she has to be somebody for it: the web version has no device that a coupon could belong to. */
export const needsSignIn = ({ login_obbligatorio }: Pick<CouponDetail, 'login_obbligatorio'>) =>
  !state.LOGIN && (!!login_obbligatorio || !host())

/** Whether she can be sent news on this device. If not, she is told where to change that. */
export async function mayPush(): Promise<boolean> {
  if (!host()) {
    await ialert('Per ottenere questo coupon è necessario scaricare la nostra App.')
    richiesta_scarica_app()
    return false
  }
  const isAllowed = await check_push_permission().then(
    () => true,
    () => false,
  )
  if (!isAllowed)
    await ialert(
      'Per ottenere questo coupon è necessario abilitare le notifiche Push, puoi farlo nelle impostazioni del tuo telefono',
    )
  return isAllowed
}
