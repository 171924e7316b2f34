import { nextTick } from 'vue'
import { dati_cliente_online } from '../customer/refresh'
import { browser } from '../kernel/browserFlow'
import { ialert, iconfirm, iconfirmPromise } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { inputWarn, whileBlocked } from '../kernel/guard'
import { host } from '../kernel/host'
import { isConnected } from '../kernel/http'
import { randomUuid } from '../kernel/identity'
import { type LegacyFields, webservice_componi, webserviceAsync } from '../kernel/legacy'
import { isWebPlatform } from '../kernel/metrics'
import { emit } from '../kernel/signals'
import { state } from '../kernel/state'
import { getComposedString, l } from '../kernel/texts'
import { deepClone, parseJson, wait } from '../kernel/util'
import { setLabel } from '../nav/bar'
import { apri, success_text } from '../nav/pages'
import { dialog } from '../nav/wait'
import { paypalConfigurato } from '../shop/paypal'
import { FacebookEventsService } from '../shop/tracking'
import { carrello_hide, restoreCart, SALVA_CARRELLO } from './cart'
import { ecommerce_check_orario, orderingHours } from './checks'
import { choices, type DeliveryMethod, resetChoices, totalsOf } from './choices'
import type { Cart } from './lines'
import { type Lack, lacksOf, missingChoice, orderOf } from './order'
import { openOrders, toSend, withoutArrived, withoutSent, withSent } from './sent'
import { signInToOrder } from './signIn'
import { goToStep, steps } from './steps'
import { zoneChecked } from './zones'

const SERVICE = 'ordine_web.php'
const PAYPAL = 'ordine_checkout_paypal_1.2.php'
const PAYPAL_WINDOW =
  'location=no,enableViewportScale=yes,closebuttoncaption=Chiudi,toolbar=no,width=450px,height=500px,top=100px,left=300px'

const PATIENCE_MS = 8_000
const SETTLE_MS = 2_000
const SLOW_MS = 12_000

/** The names of her latest orders. Nothing when nobody can tell: some servers do not name them. */
async function latestOrders(): Promise<string[] | undefined> {
  const asked = webserviceAsync(SERVICE, { tipo: 'elenco' })
  const text = (await Promise.race([asked, wait(PATIENCE_MS)]).catch(() => undefined))?.responseText.trim()
  const elenco = text ? parseJson<{ elenco?: { richiesta?: string }[] }>(text)?.elenco : text === '' ? [] : undefined
  const names = Array.isArray(elenco) ? elenco.map(({ richiesta }) => richiesta) : [undefined]
  return names.every(name => name !== undefined) ? (names as string[]) : undefined
}

const customer = () => String(state.DATI?.id)

/** What is known of orders that have left, and of which no answer has come. */
type Fate = 'none' | 'arrived' | 'missing' | 'unknown'

/** Asks what has become of them. Those that have arrived leave the cart. */
async function settle(): Promise<Fate> {
  const open = openOrders(state.CARRELLO, customer())
  if (!open.length) return 'none'
  const names = await latestOrders()
  const arrived = open.filter(name => names?.includes(name))
  if (!arrived.length) return names ? 'missing' : 'unknown'
  state.CARRELLO = withoutArrived(state.CARRELLO, arrived)
  await SALVA_CARRELLO()
  return 'arrived'
}

/** `arrived` names orders that have come before this one, which was refused for their sake. */
type Answer = { isPlaced: boolean; text?: string; title?: string; arrived?: string[] }

const MESSAGE = 'mess_errore:'

/** What the server says of an order. Gives nothing for what it has never said: it may come from a network in between. */
function readAnswer(responseText: string): Answer | undefined {
  const text = responseText.trim()
  if (text === 'ok') return { isPlaced: true }
  if (text.startsWith(MESSAGE)) return { isPlaced: false, text: text.slice(MESSAGE.length) }
  if (text === 'no_orario') {
    const { da, a } = orderingHours() ?? {}
    const hours = da && getComposedString(l.hours_are, da, a)
    return { isPlaced: false, text: [l.no_orders_now, hours].filter(Boolean).join('\n'), title: l.opening_hours }
  }
  const refusal = parseJson<{ message?: string; queryStringAddition?: string; arrivati?: string[] }>(text)
  if (!refusal?.message && !refusal?.queryStringAddition) return undefined
  const message = refusal.message || l.order_refused
  if (refusal.queryStringAddition) {
    choices.addition = refusal.queryStringAddition
    choices.news = { text: message, total: totalsOf(choices, state.CARRELLO).total }
  }
  return { isPlaced: false, text: message, arrived: refusal.arrivati }
}

async function sendToShop(order: Cart, asked: LegacyFields): Promise<Answer> {
  const service = `${SERVICE}?tipo=nuovo${choices.addition}`
  const record = await webserviceAsync(service, { json_ordine: JSON.stringify(order), ...asked })
  const answer = readAnswer(record.responseText)
  if (!answer) throw record
  return answer
}

/** The shop's page makes the order once it is paid. */
async function payAtPaypal(order: Cart, account: string, asked: LegacyFields): Promise<Answer> {
  const url = webservice_componi(PAYPAL, { account, carrello: JSON.stringify(order), ...asked })
  if (isWebPlatform()) dialog(() => l.selforder_payment_elsewhere)
  await browser(url, { options: PAYPAL_WINDOW }).finally(() => dialog())
  return { isPlaced: true }
}

/** Of all windows one sends at a time, where browsers know of each other. Gives nothing while it is another one's turn. */
const alone = <T>(work: () => Promise<T>): Promise<T | undefined> =>
  navigator.locks
    ? (navigator.locks.request(SERVICE, { ifAvailable: true }, lock => (lock ? work() : undefined)) as Promise<
        T | undefined
      >)
    : work()

const ORDERS = 'ordini.html'

const apriDettagliOrdineCreato = () => apri('ordini_dettaglio.html?id=ultimo_ordine', l.ordine)

/** An order of which no answer had come has arrived after all. What was in it has left the cart. */
async function tellArrived() {
  const { answer, dismissed } = await iconfirm(
    state.CARRELLO.battute ? l.earlier_order_arrived : l.last_order_arrived,
    {
      title: capitalize(l.warning),
      buttons: ['OK', l.my_orders],
    },
  )
  if (!state.CARRELLO.battute) await carrello_hide()
  if (answer === 3 && !dismissed) await apri(ORDERS, l.my_orders)
}

const keep = (cart: Cart) => {
  state.CARRELLO = cart
  return SALVA_CARRELLO()
}

/** `total` is what she has seen, in cents. */
type Sending = { order: Cart; account: string; open: string[]; total?: number }

/** Sends an order once. Gives the answer, or what is known without one. */
async function send({ order, account, open, total }: Sending) {
  const richiesta = randomUuid()
  const began = Date.now()
  await keep(withSent(state.CARRELLO, { richiesta, chi: customer() }))
  const seen = total === undefined ? undefined : (total / 100).toFixed(2)
  const asked = { richiesta, precedente: open.join() || undefined, totale: seen }
  try {
    const answer = await (account ? payAtPaypal(order, account, asked) : sendToShop(order, asked))
    const { isPlaced, arrived = [] } = answer
    if (isPlaced) await keep(withoutSent(withoutArrived(state.CARRELLO, [richiesta]), open))
    else await keep(withoutArrived(withoutSent(state.CARRELLO, [richiesta]), arrived))
    return answer
  } catch (failure) {
    const first = await settle()
    // The server may still be at work when the line has broken.
    const last = first === 'missing' ? await wait(SETTLE_MS).then(settle) : first
    const isOpen = openOrders(state.CARRELLO, customer()).includes(richiesta)
    const { responseText } = Object(failure) as { responseText?: string }
    // A server that takes its time may still take the order.
    const isSlow = !account && Date.now() - began > SLOW_MS
    const fate: Fate | 'placed' = !isOpen ? 'placed' : last === 'missing' && isSlow ? 'unknown' : last
    return { fate, text: responseText }
  }
}

/**
 * Sends an order as the customer has seen it, and tells what has become of it. Whatever has left before, and has not
 * arrived, it takes the place of: of all of them the server takes the first that comes.
 */
async function place(agreed: Cart, makeOrder: () => Cart, total?: number, method?: DeliveryMethod): Promise<unknown> {
  const isPaypal = agreed.pagamento?.pagamento_nome === 'paypal'
  const account = isPaypal ? paypalConfigurato() : ''
  if (isPaypal && !account) return
  if (!isConnected() || !navigator.onLine) return completa_ordine_fail()
  const before = await whileBlocked(settle())
  if (before === 'arrived') return tellArrived()
  if (before === 'unknown' && !(await iconfirmPromise(l.selforder_last_unknown))) return

  const open = openOrders(state.CARRELLO, customer())
  const ending = await alone(async () => {
    // Another window may have ordered the same meanwhile, or changed it.
    if (!host()) await restoreCart()
    const isStill = JSON.stringify(makeOrder()) === JSON.stringify(agreed)
    const isNext = openOrders(state.CARRELLO, customer()).join() === open.join()
    return isStill && isNext ? whileBlocked(send({ order: agreed, account, open, total })) : 'changed'
  })
  if (!ending) return ialert(l.order_under_way)
  if (ending === 'changed') return ialert(l.cart_has_changed)
  if (!('fate' in ending)) return completa_ordine_success(ending, agreed, method)
  const { fate, text } = ending
  if (fate === 'placed') return completa_ordine_success({ isPlaced: true }, agreed, method)
  if (fate === 'arrived') return tellArrived()
  // Who has closed the payment page knows that she has not paid, unless nobody can tell.
  if (isPaypal && fate === 'missing') return
  return completa_ordine_fail(fate === 'unknown', text)
}

/** Every way of sending an order ends here, once the server has answered. */
async function completa_ordine_success(answer: Answer, order: Cart, method?: DeliveryMethod) {
  const { isPlaced, text, title, arrived } = answer
  if (!isPlaced) {
    await ialert(text, { title })
    if (arrived?.length) return tellArrived()
    return document.getElementById('order_news')?.scrollIntoView({ block: 'center' })
  }
  FacebookEventsService.purchase({ value: order.totale, num_items: order.articoli })
  success_text(method?.successMessage || state.GRUPPO?.mess_ordine_completato || '', {
    onContinue: apriDettagliOrdineCreato,
  })
  setLabel(l.ordine)
  void emit('ordered')
  void dati_cliente_online()
  await carrello_hide()
  resetChoices()
}

/** No answer has come, or none that anybody can read. */
async function completa_ordine_fail(isUnknown = false, text = '') {
  if (!isUnknown) return text ? ialert(l.order_refused) : ialert(l.controlla_connessione, { title: l.no_connection })
  const { answer } = await iconfirm(l.order_answer_lost, {
    title: capitalize(l.warning),
    buttons: [l.my_orders, 'OK'],
  })
  return answer === 1 ? apri(ORDERS, l.my_orders) : undefined
}

/** Leads to what is missing, and says so. */
async function leadTo(lacks: Lack[]) {
  const [{ step, field = '' }] = lacks
  if (step !== steps.now) goToStep(step)
  await nextTick()
  const at = document.getElementById(field)
  if (at instanceof HTMLInputElement) inputWarn(at)
  else at?.scrollIntoView({ block: 'center' })
  for (const { text, title } of lacks) void ialert(text, { title })
}

/** The last button of the checkout: looks once more at everything, asks, and sends the order. */
export async function controllo_conclusione_ordine(): Promise<unknown> {
  const missing = missingChoice()
  if (missing) return leadTo([missing])
  if (!state.LOGIN) return signInToOrder()
  await zoneChecked()
  const lacks = lacksOf(state.CARRELLO)
  if (lacks.length) return leadTo(lacks)

  const makeOrder = () => deepClone(orderOf(state.CARRELLO))
  const order = makeOrder()
  const { total } = totalsOf(choices, state.CARRELLO)
  if (await iconfirmPromise(l.sicuro_completa_ordine)) await place(order, makeOrder, total, choices.method)
}

/** The short way: sends the cart as it is. */
export async function completa_ordine(): Promise<unknown> {
  if (!ecommerce_check_orario()) return
  if (!state.CARRELLO.articoli) return ialert(l.ordine_nessun_prodotto)
  if (!state.LOGIN) return signInToOrder()
  // A coupon that she does not see here is none.
  const makeOrder = () => deepClone({ ...toSend(state.CARRELLO), coupon: '' })
  return place(makeOrder(), makeOrder)
}

/** What the last run has sent may have arrived, although nobody has heard of it: then it is no more to be ordered. */
export async function settleLastOrder() {
  if (state.LOGIN && (await settle()) === 'arrived') await tellArrived()
}
