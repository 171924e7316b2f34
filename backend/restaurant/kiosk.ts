import { CART_TYPE } from '../../src/kernel/enums'
import { parseJson } from '../../src/kernel/util'
import { timeOf } from '../common/clock'
import { money } from '../common/money'
import type { CartItem, CheckoutOptions, Payment, TableServiceDialog } from '../common/records'
import { coupons } from '../coupons/coupons'
import { type Account, accounts } from '../people/accounts'
import type { Instance } from '../server/registry'
import { CASH } from '../shop/orderable'
import { type Asked, visit } from './asked'
import { kitchen, type StoredCart, type StoredOrder } from './kitchen'
import { totalsOf } from './prices'

type Fields = Record<string, unknown>

/** The card terminal that stands beside a kiosk. */
export const TERMINAL = 12

const it = {
  card: 'Carta',
  cash: 'Contanti, alla cassa',
  name: 'Come ti chiami?',
  sign: 'Prendi un segnaposto: che numero ha?',
  table: 'Ti apparecchiamo il tavolo?',
  yes: 'Sì, per 2 euro',
  no: 'No, faccio da me',
  laid: 'Il tavolo',
  number: 'Il tuo numero è',
  paid: 'Lo chiamiamo appena è pronto.',
  brought: 'Tieni il segnaposto in vista: te lo portiamo noi.',
  toPay: 'Paga alla cassa, e ci mettiamo al lavoro.',
}

/** Travellers stand at a kiosk, too. */
const WORDS: Record<string, typeof it> = {
  it,
  en: {
    card: 'Card',
    cash: 'Cash, at the till',
    name: 'What is your name?',
    sign: 'Take a table sign: which number is it?',
    table: 'Shall we lay the table for you?',
    yes: 'Yes, for 2 euros',
    no: 'No, thank you',
    laid: 'The table',
    number: 'Your number is',
    paid: 'We call it as soon as it is ready.',
    brought: 'Keep your table sign in view: we bring it to you.',
    toPay: 'Pay at the till, and we get to work.',
  },
  de: {
    card: 'Karte',
    cash: 'Bar, an der Kasse',
    name: 'Wie heißt du?',
    sign: 'Nimm ein Tischschild: Welche Nummer hat es?',
    table: 'Sollen wir den Tisch decken?',
    yes: 'Ja, für 2 Euro',
    no: 'Nein, danke',
    laid: 'Der Tisch',
    number: 'Deine Nummer ist',
    paid: 'Wir rufen sie auf, sobald alles fertig ist.',
    brought: 'Stell dein Tischschild gut sichtbar auf: Wir bringen alles.',
    toPay: 'Zahle an der Kasse, dann legen wir los.',
  },
  fr: {
    card: 'Carte',
    cash: 'Espèces, à la caisse',
    name: 'Comment t’appelles-tu ?',
    sign: 'Prends un chevalet : quel est son numéro ?',
    table: 'On te dresse la table ?',
    yes: 'Oui, pour 2 euros',
    no: 'Non, merci',
    laid: 'La table',
    number: 'Ton numéro est le',
    paid: 'On l’appelle dès que c’est prêt.',
    brought: 'Garde ton chevalet bien en vue : on te l’apporte.',
    toPay: 'Paie à la caisse, et on s’y met.',
  },
  es: {
    card: 'Tarjeta',
    cash: 'Efectivo, en caja',
    name: '¿Cómo te llamas?',
    sign: 'Coge un indicador de mesa: ¿qué número tiene?',
    table: '¿Te ponemos la mesa?',
    yes: 'Sí, por 2 euros',
    no: 'No, gracias',
    laid: 'La mesa',
    number: 'Tu número es',
    paid: 'Te llamamos en cuanto esté listo.',
    brought: 'Deja el indicador a la vista: te lo llevamos.',
    toPay: 'Paga en la caja y nos ponemos a ello.',
  },
}
const wordsOf = ({ appLanguage }: Fields) => WORDS[String(appLanguage)] ?? it

/** Of any other device nobody would know whether the terminal has taken the money. */
export const kioskPayments = (asked: Asked): Payment[] => [
  ...(asked.isKiosk ? [{ id: TERMINAL, description: wordsOf(asked).card, paymentId: TERMINAL }] : []),
  { id: CASH, description: wordsOf(asked).cash, paymentId: 1 },
]

export function kioskMessage(order: StoredOrder) {
  const { number, paid, brought, toPay } = wordsOf({ appLanguage: order.language })
  const next = order.cart.kiosk === CART_TYPE.takeAway ? paid : brought
  return `<p>${number}</p><h1>${numberOf(order)}</h1><p>${order.cart.cartPaymentId === TERMINAL || !order.toPay ? next : toPay}</p>`
}

const isKiosk = ({ isTotem }: Fields) => Number(isTotem) === 1
const isInstalled = ({ isWindowsTotem }: Fields) => Number(isWindowsTotem) === 1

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

export const kioskOptions = ({ kiosk }: StoredCart, fields: Fields): CheckoutOptions => ({
  allowUnloggedOrders: 1,
  showDaysPicker: 0,
  requireTimeslots: 0,
  needsToQuickRegister: 0,
  enablePrepaidPayment: 0,
  showDiscountCodeTextBox: 0,
  askForPlaceHolder: 1,
  mandatoryPlaceHolder: 1,
  placeholderText: wordsOf(fields)[kiosk === CART_TYPE.takeAway ? 'name' : 'sign'],
})

/** A step of its own at the kiosks of the shop; in a browser it is asked once. */
export function kioskTable({ covers }: StoredCart, fields: Fields): TableServiceDialog {
  const { table: message, yes: yesButton, no: noButton, laid: banner } = wordsOf(fields)
  return { show: isInstalled(fields) || covers === undefined, message, yesButton, noButton, banner }
}

/** Who holds her phone to the scanner uses the coupon that it shows, and is known by it. */
export const couponAtKiosk = ({ code, isKiosk }: Asked, to: Instance) =>
  isKiosk ? coupons(to).copies.find(one => one.customer && one.code === String(code)) : undefined

/** What a kiosk learns of who holds a card, or a coupon, to its scanner. */
export function visitor(cart: StoredCart, who: Account, asked: Asked, to: Instance) {
  const { nome, cognome, codice_chiaro: codiceChiaro } = who
  return { nome, cognome, codiceChiaro, token: visit(cart, who, asked, to) }
}

export function couponOwner(cart: StoredCart, asked: Asked, to: Instance) {
  const owner = accounts(to).find(({ id }) => String(id) === cart.coupon?.customer)
  return asked.isKiosk && owner ? { customer: visitor(cart, owner, asked, to) } : {}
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

const line = (text: string, more = {}) => ({ text, align: LEFT, ...more })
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
      line('TARVELLO', { sizeW: 2, sizeH: 2 }),
      line(`${timeOf(order.time)}  ${cart.kiosk === CART_TYPE.takeAway ? 'Da portare via' : 'Da mangiare qui'}`),
      line(''),
      line(` ${numberOf(order)} `, { sizeW: 4, sizeH: 4, reverse: true }),
      line(cart.kiosk === CART_TYPE.takeAway ? cart.placeholder : `Segnaposto ${cart.placeholder}`),
      RULE,
      ...cart.items.flatMap(item => [
        row(`${item.quantity}x ${item.description}`, price(Math.round(item.amount * 100))),
        // Of a menu, or a dish of several tastes, what it is made of.
        ...(item.menuItems?.flatMap(part => part.details) ?? item.details).flatMap(({ description, variations }) => [
          ...(item.menuItems ? [line(`   ${description}`)] : []),
          ...variations.map(one => line(`     ${one.description}`)),
        ]),
      ]),
      RULE,
      ...(totalsOf(cart).off ? [row('Coupon', `-${price(totalsOf(cart).off)}`)] : []),
      row('Totale', price(toPay)),
      ...(toPay ? [line(isPaid ? 'Pagato con carta' : 'DA PAGARE ALLA CASSA')] : []),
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
