import { h } from 'vue'
import { isBusy, mustEnterPin, mustRenewConsents, mustSignIn, openHome } from '../customer/signIn'
import { type Azione, run } from '../kernel/actions'
import { ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { plainText } from '../kernel/markup'
import { emit, on } from '../kernel/signals'
import { state } from '../kernel/state'
import { wait } from '../kernel/util'
import { addressAction } from '../nav/open'
import { mayLeaveAll } from '../nav/pages'
import { NavigationService } from '../nav/stack'
import { incrementa_notifiche } from '../notifications/badge'
import { homeIsFree } from '../shop/links'
import { mostra_notifica } from './banner'
import { fromOlderService, type Reading, readPush } from './payload'
import { notifica_visualizzata } from './receipts'

const VIBRATION_MS = 500
const CART_MS = 3_000

/** The same gate as for every link. A page of the server may be named without its root. */
function actionOf({ azione, titolo, remoto }: Reading['opens']): Azione | undefined {
  const opens = addressAction(azione, titolo)
  return opens?.do === 'page' ? { ...opens, remote: remoto && !URL.canParse(opens.url) } : opens
}

/** Before its first home page, and while one is not to be had, the app opens nothing else. */
const isHeld = () => !state.LOAD_COMPLETE || mustRenewConsents() || mustSignIn() || mustEnterPin()

/** Waits for the next home page that nothing stands before. */
function park({ azione, titolo, remoto }: Reading['opens']) {
  const opens = actionOf({ azione: azione.replaceAll('"', ''), titolo: titolo.replaceAll('"', ''), remoto })
  if (opens) state.JS_HOME_LOADED = opens.do === 'external' ? { do: 'browser', url: opens.url } : opens
}

/** Ends with who is here now: what was sent to her is not for the next one. */
let visit = new AbortController()

/** She reads what came of an order, or of a coupon. */
const isTold = () => !!document.querySelector('.result-done')

const LOOK_MS = 400

/** Resolves when nothing is under way any more, and she has read what came of it, which stands there a moment later. */
async function allIsSaid() {
  for (let quiet = 0; quiet < 2; ) {
    await wait(LOOK_MS)
    quiet = isBusy() || isTold() ? 0 : quiet + 1
  }
}

/** An order goes first, and nobody loses what she has written without a question. */
async function mayLeave() {
  const { signal } = visit
  if (isBusy()) await allIsSaid()
  return !signal.aborted && (await mayLeaveAll()) && !signal.aborted
}

/** Opens what a push names. */
export async function push_apri_azione(azione: string, titolo = '', remoto = false) {
  const opens = { azione, titolo, remoto }
  if (isHeld()) return park(opens)
  const found = actionOf(opens)
  if (found && (found.do !== 'page' || (await mayLeave()))) await run(found)
}

/** The same over the home page, to which back leads from there. */
async function openOverHome(opens: Reading['opens']) {
  if (isHeld()) return park(opens)
  if (!(await mayLeave())) return
  try {
    if (NavigationService.getLast()) await NavigationService.clearAll()
  } catch {
    // She goes on with what she is putting together.
    return
  }
  state.JS_HOME_LOADED = actionOf(opens) ?? null
  await openHome('no')
}

/** Answers whether there was anything to read. Without it, nothing of what would follow happens. */
async function tell({ message, title }: Reading): Promise<boolean> {
  const { signal } = visit
  await ialert(message, { title, sent: signal })
  return !!message && message !== 'null' && !signal.aborted
}

async function showNews(news: Reading) {
  const { azione, titolo, remoto } = news.opens
  const { signal } = visit
  if (isBusy() || isTold()) await allIsSaid()
  if (signal.aborted) return
  if (!news.isTest) incrementa_notifiche(true)
  navigator.vibrate?.(VIBRATION_MS)
  if (!(await tell(news))) return
  if (!news.isTest && news.id) notifica_visualizzata(news.id)
  await push_apri_azione(azione, titolo, remoto)
}

export async function push_notification_handler(push: unknown) {
  const reading = readPush(push)
  const { as, opens, message, refreshesCart } = reading
  if (refreshesCart) setTimeout(emit, CART_MS, 'cartOutdated')
  if (as === 'chat') return emit('chatPush', push)
  if (as === 'page') return openOverHome(opens)
  // The rest is shown over the home page.
  const { signal } = visit
  await homeIsFree()
  if (signal.aborted) return
  if (as === 'news') await showNews(reading)
  else if (as === 'notice') await mostra_notifica(h('strong', plainText(message)), () => openOverHome(opens))
  else if (as === 'text' && (await tell(reading))) {
    if (isBusy() || isTold()) await allIsSaid()
    await openOverHome(opens)
  }
}

export const onIOSNotification = (payload: unknown) => push_notification_handler(fromOlderService(payload))

export const hear = (push: unknown) =>
  host()?.push?.kind === 'older' ? onIOSNotification(push) : push_notification_handler(push)

on('customerGone', () => {
  visit.abort()
  visit = new AbortController()
  state.JS_HOME_LOADED = null
})
