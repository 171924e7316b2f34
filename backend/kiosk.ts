import type { CartItem, CheckoutOptions, Payment, TableServiceDialog } from '../src/cart/types'
import { CART_TYPE } from '../src/kernel/enums'
import { parseJson } from '../src/kernel/util'
import { accounts } from './accounts'
import { coupons } from './coupons'
import { kitchen, type StoredCart, type StoredOrder, timeOf } from './kitchen'
import { money, totalsOf } from './prices'
import { type Instance, Refusal } from './registry'
import { CASH } from './shop/orderable'

type Fields = Record<string, unknown>

/** The card terminal that stands beside a kiosk. */
export const TERMINAL = 12
export const KIOSK_PAYMENTS: Payment[] = [
  { id: TERMINAL, description: 'Carta', paymentId: TERMINAL },
  { id: CASH, description: 'Contanti, alla cassa', paymentId: 1 },
]

const isKiosk = ({ isTotem }: Fields) => Number(isTotem) === 1

/** Customers can be looked up here: only the shop's own devices may. */
export function checkKiosk({ deviceUuid }: Fields, to: Instance) {
  if (!kitchen(to).kiosks.has(String(deviceUuid))) throw new Refusal('Questo dispositivo non è un totem del negozio.')
}

/** Whether somebody eats here or takes it along: an order at a kiosk says it beside its kind. */
export function kindAtKiosk(fields: Fields): number | undefined {
  if (!isKiosk(fields)) return undefined
  const { sessionData } = fields
  const session = typeof sessionData === 'string' ? parseJson(sessionData) : sessionData
  return Number(Object(session).requestedCartType) || CART_TYPE.normal
}

const MINUTE = 60_000
const READY_IN = 15 * MINUTE

/** When an order would be ready that is sent now. */
export const soonestAt = (to: Instance) => timeOf(kitchen(to).now() + READY_IN)

export const kioskOptions = ({ kiosk }: StoredCart): CheckoutOptions => ({
  allowUnloggedOrders: 1,
  showDaysPicker: 0,
  requireTimeslots: 0,
  needsToQuickRegister: 0,
  enablePrepaidPayment: 0,
  showDiscountCodeTextBox: 0,
  askForPlaceHolder: 1,
  mandatoryPlaceHolder: 1,
  placeholderText: kiosk === CART_TYPE.takeAway ? 'Come ti chiami?' : 'Prendi un segnaposto: che numero ha?',
})

export const kioskTable: TableServiceDialog = {
  show: 1,
  message: 'Ti apparecchiamo il tavolo?',
  yesButton: 'Sì, per 2 euro',
  noButton: 'No, faccio da me',
}

/** Who holds her phone to the scanner uses the coupon that it shows, and is known by it. */
export function couponAtKiosk({ kiosk }: StoredCart, fields: Fields, to: Instance) {
  const copy = kiosk && coupons(to).copies.find(one => one.customer && one.code === String(fields.code))
  return copy || undefined
}

export function couponOwner({ kiosk, coupon }: StoredCart, fields: Fields, to: Instance) {
  const owner = coupon?.customer && accounts(to).find(({ id }) => String(id) === coupon.customer)
  if (!kiosk || !owner || !kitchen(to).kiosks.has(String(fields.deviceUuid))) return {}
  const { nome, cognome, codice_chiaro: codiceChiaro, token } = owner
  return { customer: { nome, cognome, codiceChiaro, token } }
}

/** A kiosk shows what is in the order with pictures. */
export const pictured = (item: CartItem, { url }: Instance): CartItem => ({
  ...item,
  details: item.details.map(detail => {
    // A menu is shown by its first dish.
    const id = Number((item.menuId ? item.menuItems?.[0]?.details[0] : detail)?.productId)
    return { ...detail, ...(id && { totemImageUrl: `${url}/shop/dishes/${id % 1000}.webp` }) }
  }),
})

const [CENTRE, LEFT] = [0, 1]

const line = (text: string, more = {}) => ({ text, align: LEFT, sizeW: 0, sizeH: 0, ...more })
const WIDTH = 42
const row = (left: string, right: string) =>
  line(`${left.slice(0, WIDTH - right.length - 1).padEnd(WIDTH - right.length)}${right}`)
const RULE = line('-'.repeat(WIDTH))

/** In the printer's own signs there is no blank that keeps a line together. */
const price = (amount: number) => money(amount).replace('\u00a0', ' ')

/** What the kiosk prints of an order. */
export function receiptOf(order: StoredOrder, to: Instance) {
  const { id, cart, toPay } = order
  const { printerAt } = to.devices
  const isPaid = cart.cartPaymentId === TERMINAL
  return {
    printerType: 1,
    printType: 1,
    printerIpAddress: printerAt.host,
    printerPort: printerAt.port,
    document: [
      line('TARVELLO', { sizeW: 1, sizeH: 1 }),
      line(`${timeOf(order.time)}  ${cart.kiosk === CART_TYPE.takeAway ? 'Da portare via' : 'Da mangiare qui'}`),
      line(''),
      line(` ${numberOf(order)} `, { sizeW: 3, sizeH: 3, reverse: true }),
      line(cart.placeholder),
      RULE,
      ...cart.items.flatMap(item => [
        row(`${item.quantity}x ${item.description}`, price(Math.round(item.amount * 100))),
        ...item.details.flatMap(({ variations }) => variations.map(one => line(`   ${one.description}`))),
      ]),
      RULE,
      ...(totalsOf(cart).off ? [row('Coupon', `-${price(totalsOf(cart).off)}`)] : []),
      row('Totale', price(toPay)),
      line(isPaid ? 'Pagato con carta' : 'DA PAGARE ALLA CASSA'),
      line(''),
      line(`${to.url}/?ordine=${id}`, { qrCode: true, align: CENTRE }),
      line('Grazie, e buon appetito!'),
    ],
  }
}

/** What is called out when the food is ready. */
export const numberOf = ({ id }: StoredOrder) => id % 100

/** The address at which the terminal is asked for the money, as the kiosk understands it. */
export function terminalUrl({ toPay }: StoredOrder, { devices }: Instance) {
  const { host, port } = devices.terminalAt
  return `ingenico://${host}?port=${port}&posId=00000001&contractCode=27001987&amount=${toPay}&sandbox=0`
}
