import { nextTick } from 'vue'
import type { Movement } from '../card/movements'
import { doOnce } from '../card/once'
import { dati_cliente_online } from '../customer/refresh'
import { browser } from '../kernel/browserFlow'
import { ialert, iconfirm, iconfirmPromise } from '../kernel/dialogs'
import { keepText, keptText } from '../kernel/files'
import { capitalize } from '../kernel/format'
import { inputWarn, whileBlocked } from '../kernel/guard'
import { type LegacyFields, webservice_componi, webserviceAsync } from '../kernel/legacy'
import { emit } from '../kernel/signals'
import { state } from '../kernel/state'
import { getComposedString, l } from '../kernel/texts'
import { deepClone, parseJson } from '../kernel/util'
import { apri, success_text } from '../nav/pages'
import { paypalConfigurato } from '../shop/paypal'
import { FacebookEventsService } from '../shop/tracking'
import { carrello_hide, FOLDER, forgetKeptCart, SALVA_CARRELLO } from './cart'
import { ecommerce_check_orario, orderingHours } from './checks'
import { choices, type DeliveryMethod, totalsOf } from './choices'
import { type Cart, type Line, recounted, withoutLines } from './lines'
import { type Lack, lacksOf, missingChoice, orderOf } from './order'
import { signInToOrder } from './signIn'
import { goToStep, steps } from './steps'
import { zoneChecked } from './zones'

const SERVICE = 'ordine_web.php'
const PAYPAL = 'ordine_checkout_paypal_1.2.php'
const PAYPAL_WINDOW =
  'location=no,enableViewportScale=yes,closebuttoncaption=Chiudi,toolbar=no,width=450px,height=500px,top=100px,left=300px'

/**
 * What has left last. As soon as it is known to have arrived it leaves the cart, and no products stand here any more: no
 * kill may come between the two.
 */
type Sent = { richiesta: string; prodotti: Line[] }
const SENT = 'ordine_inviato'
/** For a full disk. */
let unkept: Sent | undefined

async function lastSent(): Promise<Sent | undefined> {
  const kept = unkept ?? parseJson<Sent>(await keptText(SENT, FOLDER))
  return Array.isArray(kept?.prodotti) ? kept : undefined
}

async function noteSent(now?: Sent) {
  const text = now ? JSON.stringify(now) : ''
  await keepText(SENT, text, FOLDER).catch(console.warn)
  const isKept = (await keptText(SENT, FOLDER)) === text
  unkept = isKept ? undefined : now
  // After a restart nobody would know that it has left: then it must not lie in the cart any more.
  if (!isKept) await forgetKeptCart()
}

/** Takes what has been ordered out of the cart. What has come into it since then stays. */
async function takeFromCart({ richiesta, prodotti }: Sent) {
  if (!prodotti.length) return
  state.CARRELLO = withoutLines(state.CARRELLO, prodotti)
  await SALVA_CARRELLO()
  // Another window may have sent something else since.
  if ((await lastSent())?.richiesta === richiesta) await noteSent({ richiesta, prodotti: [] })
}

type Entry = { titolo: string; data: string; totale: string; negozioNome: string; richiesta?: string }

/** Her latest orders. Whoever finds the last one there knows that it has arrived. */
async function latestOrders(): Promise<Movement[]> {
  const record = await webserviceAsync(SERVICE, { tipo: 'elenco' })
  const text = record.responseText.trim()
  const elenco = text ? parseJson<{ elenco?: Entry[] }>(text)?.elenco : []
  if (!Array.isArray(elenco)) throw record
  const sent = await lastSent()
  if (sent && elenco.some(({ richiesta }) => richiesta === sent.richiesta)) await takeFromCart(sent)
  return elenco.map(({ titolo, data, totale, negozioNome, richiesta }) => ({
    ...{ data, tipo: titolo, negozio: negozioNome, punti: 0, importo: totale, tipo_verb: '' },
    richiesta,
  }))
}

type Answer = { isPlaced: boolean; text?: string; title?: string }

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
  const refusal = parseJson<{ message?: string; queryStringAddition?: string }>(text)
  if (!refusal?.message && !refusal?.queryStringAddition) return undefined
  const message = refusal.message || l.order_refused
  if (refusal.queryStringAddition) {
    choices.addition = refusal.queryStringAddition
    choices.news = { text: message, total: totalsOf(choices, state.CARRELLO).total }
  }
  return { isPlaced: false, text: message }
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
  await browser(url, { options: PAYPAL_WINDOW })
  return { isPlaced: true }
}

const ORDERS = 'ordini.html'

export const apriDettagliOrdineCreato = () => apri('ordini_dettaglio.html?id=ultimo_ordine', l.ordine)

/** Sends an order, once, and tells what has become of it. */
async function place(order: Cart, method?: DeliveryMethod, isAgain = false): Promise<unknown> {
  const isPaypal = order.pagamento?.pagamento_nome === 'paypal'
  const account = isPaypal ? paypalConfigurato() : ''
  if (isPaypal && !account) return
  const before = await whileBlocked(lastSent())
  let hasLeft = false
  let isClosed = false
  /** The one whose place this takes. It counts again when this one has not come anywhere. */
  let replaced: Sent | undefined

  async function send(asked: LegacyFields): Promise<Answer> {
    const richiesta = String(asked.richiesta)
    hasLeft = true
    replaced = asked.precedente ? before : undefined
    await noteSent({ richiesta, prodotti: order.prodotti })
    const sending = isPaypal ? payAtPaypal(order, account, asked) : sendToShop(order, asked)
    const answer = await sending.catch(failure => {
      isClosed = !!failure?.data?.closed
      throw failure
    })
    if (answer.isPlaced) await takeFromCart({ richiesta, prodotti: order.prodotti })
    // A refusal is of the repeat: the first may still be on its way, as may be the one before this.
    else if (before?.richiesta !== richiesta) await noteSent(replaced)
    return answer
  }

  const ending = await doOnce<Answer>({
    service: SERVICE,
    fields: {},
    // Whatever is in it: while nobody knows of her last order, no other may come beside it.
    same: [state.DATI?.id],
    content: order,
    about: '',
    isUnique: true,
    doubt: l.selforder_last_unknown,
    movements: latestOrders,
    outcomeOf: ({ isPlaced }) => (isPlaced ? 'done' : 'refused'),
    live: promise => promise,
    send,
  })
  if (!ending) return
  if ('answer' in ending) return completa_ordine_success(ending.answer, order, method)
  if ('movements' in ending) {
    if (hasLeft) return completa_ordine_success({ isPlaced: true }, order, method)
    // She has been told of the one before: this one has still to go.
    if (before && !before.prodotti.length && !isAgain) return place(order, method, true)
    await completa_ordine_success({ isPlaced: true }, recounted({ ...order, prodotti: before?.prodotti ?? [] }))
    return state.CARRELLO.battute ? ialert(l.earlier_order_arrived) : undefined
  }
  if (replaced && ending.isMissing) await noteSent(replaced)
  // Who has closed the payment page knows that she has not paid, unless nobody can tell.
  if (isPaypal && ending.isSent && (ending.isMissing || !isClosed)) return settleLastOrder()
  return completa_ordine_fail(ending)
}

/** Every way of sending an order ends here, once the server has answered. */
async function completa_ordine_success({ isPlaced, text, title }: Answer, order: Cart, method?: DeliveryMethod) {
  if (!isPlaced) {
    await ialert(text, { title })
    // It may have been refused for the sake of the one before.
    await settleLastOrder().catch(console.warn)
    return document.getElementById('order_news')?.scrollIntoView({ block: 'center' })
  }
  FacebookEventsService.purchase({ value: order.totale, num_items: order.articoli })
  Object.assign(choices, { addition: '', news: undefined })
  success_text(method?.successMessage || state.GRUPPO?.mess_ordine_completato || '', {
    onContinue: apriDettagliOrdineCreato,
  })
  void emit('ordered')
  void dati_cliente_online()
  await carrello_hide()
}

/** No answer has come, or none that anybody can read. */
async function completa_ordine_fail({
  isSent,
  isMissing,
  text,
}: {
  isSent: boolean
  isMissing?: boolean
  text: string
}) {
  if (isSent && !isMissing) {
    const { answer } = await iconfirm(l.order_answer_lost, {
      title: capitalize(l.warning),
      buttons: [l.my_orders, 'OK'],
    })
    return answer === 1 ? apri(ORDERS, l.my_orders) : undefined
  }
  return text ? ialert(l.order_refused) : ialert(l.controlla_connessione, { title: l.no_connection })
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

  const order = deepClone(orderOf(state.CARRELLO))
  if (!(await iconfirmPromise(l.sicuro_completa_ordine))) return
  // Another window may have ordered the same meanwhile, or changed it.
  const isStill = JSON.stringify(orderOf(state.CARRELLO)) === JSON.stringify(order)
  return isStill ? place(order, choices.method) : controllo_conclusione_ordine()
}

/** The short way: sends the cart as it is. */
export async function completa_ordine(): Promise<unknown> {
  if (!ecommerce_check_orario()) return
  if (!state.CARRELLO.articoli) return ialert(l.ordine_nessun_prodotto)
  if (!state.LOGIN) return signInToOrder()
  return place(deepClone(state.CARRELLO))
}

/** What the last run has sent may have arrived, although nobody has heard of it: then it is no more to be ordered. */
export async function settleLastOrder() {
  const isOpen = async () => !!(await lastSent())?.prodotti.length
  if (!state.LOGIN || !(await isOpen())) return
  await latestOrders()
  if (await isOpen()) return
  void ialert(l.last_order_arrived)
  if (!state.CARRELLO.battute) await carrello_hide()
}
