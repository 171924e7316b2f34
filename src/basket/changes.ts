/*
 * Places the cart as an order with the server and settles the cart according to the answer. The
 * hooks of `placeOrder` share one record, the mark: it notes the goods, and where needed the
 * earlier order ids, so that `look` can tell a new order from old ones and `show` can take just
 * those goods out of the cart. `read` sorts an answer into accepted, refused or unclear. A refusal
 * may leave an addition in `choices`, which goes out with the next try; a success clears it.
 */
import { dati_cliente_online } from '../customer/refresh'
import { browser } from '../kernel/browserFlow'
import { ialert, iconfirm } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { host } from '../kernel/host'
import { webservice_componi, webserviceAsync } from '../kernel/legacy'
import { isWebPlatform } from '../kernel/metrics'
import { list, optional, record, text } from '../kernel/records'
import { emit } from '../kernel/signals'
import { state } from '../kernel/state'
import { getComposedString, l } from '../kernel/texts'
import { setLabel } from '../nav/bar'
import { apri, success_text } from '../nav/pages'
import { dialog } from '../nav/wait'
import { defineChange } from '../once/change'
import { isWord, keepsOutcomes } from '../once/request'
import { drawn } from '../once/telling'
import { FacebookEventsService } from '../shop/tracking'
import { carrello_hide, cartReady, restoreCart, SALVA_CARRELLO } from './cart'
import { orderingHours } from './checks'
import { choices, type DeliveryMethod, resetChoices, totalsOf } from './choices'
import { type Cart, withoutOrdered } from './lines'

/** An order as the customer has seen it. */
type Sending = {
  order: Cart
  /** The same of the cart as it is now: another window may have changed it. */
  now(): Cart
  /** In cents. */
  total?: number
  /** Where it is paid with PayPal, the shop's. */
  account?: string
  method?: DeliveryMethod
}

/** What has to leave the cart once the order has arrived, by the names of its lines; and her orders before it. */
type Mark = { goods: Record<string, number>; orders?: string[] }

const PAYPAL_WINDOW =
  'location=no,enableViewportScale=yes,closebuttoncaption=Chiudi,toolbar=no,width=450px,height=500px,top=100px,left=300px'

/** The shop's page makes the order once it is paid. */
function payAtPaypal({ order, account }: Sending, richiesta: string) {
  // The request's name travels with the order, so that a server that lists `richiesta` lets `look`
  // find it again.
  const url = webservice_componi('ordine_checkout_paypal_1.2.php', {
    account,
    carrello: JSON.stringify(order),
    richiesta,
  })
  if (isWebPlatform()) dialog(() => l.selforder_payment_elsewhere)
  // Whatever the window resolves with becomes 'ok', the word that `read` takes for an accepted
  // order. A rejection passes through, and `dialog()` runs in both cases.
  return browser(url, { options: PAYPAL_WINDOW })
    .then(() => 'ok')
    .finally(() => dialog())
}

const ORDERS = 'ordini.html'
const PATIENCE_MS = 5_000

const readOrders = record({ elenco: optional(list(record({ id: text, richiesta: text }))) })

/** Some servers tell which request has made an order. Rejects when there is none: an answer may be empty for other reasons. */
async function latestOrders() {
  const options = { json: true, timeout: PATIENCE_MS } as const
  const { responseJSON } = await webserviceAsync('ordine_web.php', { tipo: 'elenco' }, options)
  const { elenco } = readOrders(responseJSON)
  // An empty list passes, since a customer without orders has one; only a missing list rejects.
  if (!elenco) throw responseJSON
  return elenco
}

/**
 * Pieces by line name, such as { a: 2, b: 1 }. `withoutOrdered` later subtracts by these names.
 */
const goodsInCart = () => Object.fromEntries(state.CARRELLO.prodotti.map(({ riga, qnt }) => [riga, qnt]))

const apriDettagliOrdineCreato = () => apri('ordini_dettaglio.html?id=ultimo_ordine', l.ordine)

/**
 * Works from the order as it was sent, because `show` has already taken its goods out of the cart.
 */
async function completa_ordine_success({ order, method }: Sending) {
  FacebookEventsService.purchase({ value: order.totale, num_items: order.articoli })
  success_text(method?.successMessage || state.GRUPPO?.mess_ordine_completato || l.order_received, {
    onContinue: apriDettagliOrdineCreato,
  })
  setLabel(l.ordine)
  void emit('ordered')
  await carrello_hide()
  // This also empties `choices.addition`, which would otherwise be appended to the next order's
  // address.
  resetChoices()
  await drawn()
}

/**
 * Stands in for the success page when `show` has no order at hand. The words depend on whether
 * lines are still left in the cart.
 */
async function tellArrived() {
  const { answer, dismissed } = await iconfirm(
    state.CARRELLO.battute ? l.earlier_order_arrived : l.last_order_arrived,
    { title: capitalize(l.ordine), buttons: ['OK', l.my_orders] },
  )
  if (answer === 3 && !dismissed) void apri(ORDERS, l.my_orders)
}

const MESSAGE = 'mess_errore:'
const CLOSED = 'no_orario'

function closedText() {
  // Without ordering hours both ends are undefined, and only the first sentence remains.
  const { da, a } = orderingHours() ?? {}
  return [l.no_orders_now, da && getComposedString(l.hours_are, da, a)].filter(Boolean).join('\n')
}

const readQuestion = record({ message: text, queryStringAddition: text })

export const placeOrder = defineChange<Sending>({
  kind: 'basket.order',
  title: () => capitalize(l.ordine),
  // What the server has asked for goes back as it stands.
  service: () => `ordine_web.php?tipo=nuovo${choices.addition}`,
  // Cents become euros with two decimals: 1250 is sent as "12.50". An unknown total stays
  // undefined instead of becoming "NaN".
  fields: ({ order, total }) => ({
    json_ordine: JSON.stringify(order),
    totale: total === undefined ? undefined : (total / 100).toFixed(2),
  }),
  pay: (asked, name) => (asked.account ? payAtPaypal(asked, name) : undefined),
  // Line names count too: pieces left over by `withoutOrdered` are named anew, so ordering the
  // same goods again gives a different value.
  same: ({ order, total }) => [order, total, goodsInCart()],
  isSingle: true,
  isUnique: true,

  async mayBegin({ order, now }) {
    if (!host()) await restoreCart()
    // The names of its lines have to be those that are noted now.
    await SALVA_CARRELLO()
    // Compared as text, so the order of the fields matters as much as their values.
    if (JSON.stringify(now()) === JSON.stringify(order)) return true
    await ialert(l.cart_has_changed)
    return false
  },

  async mark(): Promise<Mark> {
    const goods = goodsInCart()
    if (keepsOutcomes()) return { goods }
    // A failed list must not stop the order. `orders` then stays undefined, and `look` can
    // recognise the order only by its request name.
    const orders = await latestOrders().catch(() => undefined)
    return { goods, orders: orders?.map(({ id }) => id) }
  },

  async look({ name, mark }) {
    const { orders } = mark as Mark
    const latest = await latestOrders()
    const isNaming = latest.some(({ richiesta }) => richiesta)
    // If at least one listed order names its request, only the name counts. Otherwise an id that
    // was not noted is taken for this order: with ['7'] noted, a list of 8 and 7 means yes.
    const found = latest.some(({ id, richiesta }) => (isNaming ? richiesta === name : orders && !orders.includes(id)))
    return found ? { yes: 'ok' } : undefined
  },

  // An object is a question or a refusal and is kept whole for `refuse`. "mess_errore:Zona chiusa"
  // is refused with "Zona chiusa". Undefined means that the answer settles nothing.
  read(answer) {
    if (answer && typeof answer === 'object')
      return { no: { text: readQuestion(answer).message || l.order_refused, answer } }
    if (answer === 'ok') return { yes: answer }
    if (answer === CLOSED) return { no: { text: closedText(), answer } }
    const words = text(answer)
    if (words.startsWith(MESSAGE)) return { no: { text: words.slice(MESSAGE.length) } }
    return isWord(answer) ? { no: { text: l.order_refused } } : undefined
  },

  async show(_, asked, { mark }) {
    // The stored cart has to be in place first, or the goods would be taken out of one that is not
    // yet filled.
    await (host() ? cartReady : restoreCart())
    // Harmless when repeated with the same mark: ordered lines are gone or renamed by then, so
    // nothing more is subtracted.
    state.CARRELLO = withoutOrdered(state.CARRELLO, (mark as Mark).goods)
    await SALVA_CARRELLO()
    void dati_cliente_online()
    return asked ? completa_ordine_success(asked) : tellArrived()
  },

  async refuse({ text = '', answer }) {
    const { queryStringAddition } = readQuestion(answer)
    if (queryStringAddition) {
      choices.addition = queryStringAddition
      // The total is noted beside the text because the question was asked for this amount.
      choices.news = { text, total: totalsOf(choices, state.CARRELLO).total }
    }
    await ialert(text, { title: answer === CLOSED ? l.opening_hours : undefined })
    document.getElementById('order_news')?.scrollIntoView({ block: 'center' })
  },

  lost: () => ialert(l.order_not_sent, { title: l.no_connection }),
  page: () => ({ url: ORDERS, title: l.my_orders }),
})
