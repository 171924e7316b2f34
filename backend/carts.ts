import { randomUUID } from 'node:crypto'
import type { CartItem, CartLine, Checkout, CheckoutOptions, Id } from '../src/cart/types'
import { CartType, ZeltoServerError } from '../src/kernel/enums'
import { sameId } from '../src/kernel/util'
import { customerOf } from './accounts'
import { dishOf, productOf } from './catalogue'
import { daysOf, guestOf, kitchen, type StoredCart, slotsOf } from './kitchen'
import { cents, euros, priceLine } from './prices'
import { type Instance, Refusal } from './registry'
import { FORMATS } from './shop/orderable'

type Fields = Record<string, unknown>

const LIFETIME = 24 * 60 * 60_000
const DELIVERY = 250
const FREE_DELIVERY = 2500
/** In cents, by the kind of the order. */
export const MINIMUM: Record<number, number> = { [CartType.delivery]: 1500, [CartType.takeAway]: 500 }

export const CASH = 1
export const ONLINE = 2
const PAYMENTS = [
  { id: CASH, description: 'Contanti', askForCashInfo: 1 },
  { id: ONLINE, description: 'Carta o app di pagamento' },
]

let count = 4000
export const nextId = () => ++count

export const phoneOf = ({ shop }: Instance, storeId: number) =>
  shop.negozi?.find(({ id }) => Number(id) === storeId)?.telefono ?? ''
export const nameOf = ({ shop }: Instance, storeId: number) =>
  shop.negozi?.find(({ id }) => Number(id) === storeId)?.nome ?? ''

const ADDRESS = [
  'road',
  'houseNumber',
  'city',
  'province',
  'nation',
  'postalCode',
  'floor',
  'doorbell',
  'apartment',
  'lat',
  'lon',
] as const
const addressIn = (fields: Fields) =>
  Object.fromEntries(ADDRESS.flatMap(key => (key in fields ? [[key, String(fields[key] ?? '')]] : [])))

const KINDS: number[] = Object.values(CartType)

/** An empty cart, which the customer gets when it is kept. */
function emptyCart(fields: Fields, to: Instance): StoredCart {
  const at = kitchen(to)
  const storeId = Number(fields.storeId)
  const type = Number(fields.type)
  if (!at.stores.some(({ id }) => id === storeId) || !KINDS.includes(type))
    throw new Refusal('Questo negozio non prende ordini.')
  const day = daysOf(at, storeId)[0]?.day
  if (!day) throw new Refusal(`${nameOf(to, storeId)} in questi giorni non prende ordini.`)
  return {
    ...addressIn(fields),
    id: nextId(),
    uuid: randomUUID(),
    storeId,
    type,
    items: [],
    placeholder: String(fields.placeholder ?? ''),
    notes: '',
    cartPaymentId: null,
    day,
    deliveryTime: '',
    prepaid: 0,
    touched: at.now(),
  }
}

function keep(cart: StoredCart, to: Instance) {
  kitchen(to).carts.set(cart.uuid, cart)
  return cart
}

export const newCart = (fields: Fields, to: Instance) => keep(emptyCart(fields, to), to)

/** The same dishes again, as far as the kitchen still makes them. What is missing is told when the cart is read. */
export function cloneOf(cart: StoredCart, to: Instance): StoredCart {
  const clone = emptyCart(cart, to)
  const missing = cart.items.flatMap(item => {
    const quantity = Math.min(item.quantity, leftFor(clone, item.productId, to))
    const lacks = item.quantity - (quantity > 0 && isTaken(clone, { ...item, quantity }, to) ? quantity : 0)
    return lacks ? [`${lacks} ${item.description}`] : []
  })
  if (!clone.items.length) throw new Refusal('Di questo ordine oggi non c’è più niente: guarda che cosa c’è di nuovo.')
  if (missing.length) clone.notice = `Oggi non abbiamo più: ${missing.join(', ')}. Il resto è nel carrello.`
  return keep(clone, to)
}

function isTaken(cart: StoredCart, line: CartLine, to: Instance) {
  try {
    addItem(cart, line, to)
    return true
  } catch (error) {
    if (error instanceof Refusal) return false
    throw error
  }
}

/** The cart that a call is about. Forgotten after a day, and closed once it has become an order. */
export function cartOf(fields: Fields, to: Instance): StoredCart {
  const at = kitchen(to)
  const cart = at.carts.get(String(fields.currentCartUuid))
  if (!cart || at.now() - cart.touched > LIFETIME)
    throw new Refusal('Il tuo carrello è scaduto: ricomincia da un negozio.', ZeltoServerError.CartExpiredException)
  return cart
}

const creditOf = ({ customerToken }: Fields, to: Instance) => cents(customerOf(customerToken, to)?.saldo_credito)

/** Pays a part of the order with the customer's credit, in cents. */
export function useCredit(cart: StoredCart, amount: number, fields: Fields, to: Instance) {
  cart.prepaid = Math.max(0, Math.min(amount, creditOf(fields, to)))
}

export function openCartOf(fields: Fields, to: Instance): StoredCart {
  const cart = cartOf(fields, to)
  if (cart.placed)
    throw new Refusal('Questo ordine è già partito: lo trovi tra i tuoi ordini.', ZeltoServerError.CartExpiredException)
  cart.touched = kitchen(to).now()
  return cart
}

/** Whatever was sent, it can be read as records. */
export const asRecords = (value: unknown) => Object.values(Object(value)).map(Object)

const MOST = 99

/** Works out what a line costs; prices that the app has sent count for nothing. */
function priced(line: CartLine, { storeId }: StoredCart, to: Instance): Omit<CartItem, 'id' | 'uuid'> {
  const product = productOf(line.productId, to)
  const store = kitchen(to).stores.find(({ id }) => id === storeId)
  if (!store?.categories.includes(Number(product.categoriaId)))
    throw new Refusal(`${product.nome}: da ${nameOf(to, storeId)} non si prepara.`)
  const quantity = Math.trunc(Number(line.quantity))
  if (!(quantity >= 1 && quantity <= MOST)) throw new Refusal(`${product.nome}: puoi ordinarne da 1 a ${MOST}.`)
  const sent = asRecords(line.details).map(detail => ({
    ...detail,
    variations: asRecords(detail.variations).map(one => ({ ...one, description: String(one.description ?? '') })),
  }))
  const { unit, price, details } = priceLine(product, line.format, sent)
  const size = FORMATS.find(({ id }) => sameId(id, line.format))?.name
  const description = size && size !== FORMATS[0].name ? `${product.nome} ${size}` : product.nome
  return {
    productId: product.id,
    description,
    quantity,
    price,
    format: line.format,
    composition: line.composition,
    crossSellProductId: line.crossSellProductId,
    details: details.map(detail => ({ ...detail, description })),
    amount: euros(unit * quantity),
  }
}

/** How many more of a dish the kitchen could make for this cart. */
function leftFor({ items }: StoredCart, productId: Id, to: Instance) {
  const ordered = items.filter(item => sameId(item.productId, productId))
  const left = kitchen(to).stock[String(productId)] ?? Number.POSITIVE_INFINITY
  return ordered.reduce((rest, { quantity }) => rest - quantity, left)
}

function checkStock(cart: StoredCart, productId: Id, to: Instance) {
  if (leftFor(cart, productId, to) >= 0) return
  const left = kitchen(to).stock[String(productId)]
  const { nome } = dishOf(productId, to)
  throw new Refusal(left ? `${nome}: ne abbiamo ancora ${left}.` : `${nome}: è appena finito.`, SOLD_OUT)
}
/** The app reads the cart again after these two. */
export const SLOT_GONE = 41
export const SOLD_OUT = 42

export const checkWholeStock = (cart: StoredCart, to: Instance) => {
  for (const { productId } of cart.items) checkStock(cart, productId, to)
}

export function addItem(cart: StoredCart, line: CartLine, to: Instance) {
  const item = { ...priced(line, cart, to), storeId: cart.storeId, id: nextId(), uuid: randomUUID() }
  cart.items.push(item)
  try {
    checkStock(cart, item.productId, to)
  } catch (error) {
    cart.items.pop()
    throw error
  }
}

export function changeItem(cart: StoredCart, uuid: string, line: CartLine, to: Instance) {
  const at = cart.items.findIndex(item => item.uuid === uuid)
  if (at < 0) throw new Refusal('Questo piatto non è più nel carrello.')
  const before = cart.items[at]
  cart.items[at] = { ...before, ...priced(line, cart, to) }
  try {
    checkStock(cart, line.productId, to)
  } catch (error) {
    cart.items[at] = before
    throw error
  }
}

const sumOf = ({ items }: StoredCart) => items.reduce((sum, { amount }) => sum + cents(amount), 0)
const deliveryOf = (cart: StoredCart) => (cart.type === CartType.delivery && sumOf(cart) < FREE_DELIVERY ? DELIVERY : 0)

/** What is to be paid, in cents: before the delivery, and for it. */
export function totalsOf(cart: StoredCart) {
  const prepaid = Math.min(cart.prepaid, sumOf(cart))
  return { prepaid, dishes: sumOf(cart) - prepaid, delivery: deliveryOf(cart) }
}

/** One point for every euro. */
export const pointsOf = (cart: StoredCart) => Math.floor(totalsOf(cart).dishes / 100)

const money = (amount: number) => `${euros(amount).toFixed(2).replace('.', ',')} €`

/** The credit used stands among the dishes, as a line that takes from the sum. */
const prepaidLine = (amount: number): CartItem => ({
  id: 1,
  uuid: 'prepaid',
  productId: 0,
  description: 'Credito della card',
  quantity: 1,
  price: -euros(amount),
  format: -1,
  composition: -1,
  isPrepaidDiscount: 1,
  details: [{ description: 'Credito della card', productId: 0, portion: 0, price: -euros(amount), variations: [] }],
  amount: -euros(amount),
})

function optionsOf(cart: StoredCart, fields: Fields, to: Instance): CheckoutOptions {
  const customer = customerOf(fields.customerToken, to)
  const isDelivery = cart.type === CartType.delivery
  const { delivery, prepaid } = totalsOf(cart)
  const credit = Math.min(creditOf(fields, to), sumOf(cart))
  const points = pointsOf(cart)
  return {
    formats: FORMATS,
    storeSelforderAction: { azione: 'selforder_catalog.html', catalogId: cart.storeId },
    requireAddress: isDelivery,
    showDaysPicker: 1,
    requireTimeslots: 1,
    deliveryPriceDescription: 'Consegna',
    enableFreeDeliveryUpsell: delivery > 0,
    freeDeliveryUpsellMessage: `Ti mancano ${money(FREE_DELIVERY - sumOf(cart))} per la consegna gratuita`,
    cashbackMessage: customer && points ? `Con questo ordine raccogli <b>${points} punti</b>` : '',
    maxNotesCharacters: 200,
    enablePrepaidPayment: credit > 0,
    maxPrepaidAmountAvailable: euros(credit),
    currentPrepaidAmount: euros(prepaid),
    prepaidCreditUseThreshold: 0,
    prepaidCreditUseStep: 0,
    askForPlaceHolder: cart.type === CartType.counter,
    mandatoryPlaceHolder: cart.type === CartType.counter,
    showConfirmButton: 1,
    confirmOrderButtonText: 'ordina',
    confirmOrderText: 'Mandiamo il tuo ordine in cucina?',
    askForCashToPay: isDelivery,
    needsToQuickRegister: !customer && !guestOf(kitchen(to), cart),
    ...kitchen(to).checkout,
  }
}

/** The whole answer to every change of a cart. Days and times come only to those who ask for them. */
export function checkoutOf(cart: StoredCart, fields: Fields, to: Instance): Checkout {
  const at = kitchen(to)
  const { dishes, delivery, prepaid } = totalsOf(cart)
  const { prepaid: _, placed, touched, notice, deliveryTime, ...kept } = cart
  const items = [...cart.items, ...(prepaid ? [prepaidLine(prepaid)] : [])]
  const slots = Number(fields.getTimeslots) === 1 ? slotsOf(at, cart.storeId, cart.day) : undefined
  return {
    cart: {
      ...kept,
      store: { nome: nameOf(to, cart.storeId) },
      items,
      groupedItems: [{ name: '', items }],
      amount: euros(dishes + delivery),
      amountWithoutShipping: euros(dishes),
      totalQuantity: cart.items.reduce((sum, { quantity }) => sum + quantity, 0),
    },
    options: optionsOf(cart, fields, to),
    payments: PAYMENTS,
    deliveryPrice: euros(delivery),
    ...(slots && {
      availableDays: daysOf(at, cart.storeId),
      parsedTimeslots: slots.filter(({ soldOut }) => !soldOut),
      soldOutTimeslots: slots.filter(({ soldOut }) => soldOut),
    }),
  }
}

/** What the checkout lets the customer choose. */
export function changeCart(cart: StoredCart, fields: Fields, to: Instance) {
  if ('day' in fields) {
    const day = daysOf(kitchen(to), cart.storeId).find(one => one.day === fields.day)?.day
    if (!day) throw new Refusal('Per questo giorno non ci sono più orari liberi.')
    cart.day = day
  }
  if ('notes' in fields) cart.notes = String(fields.notes ?? '')
  if ('cartPaymentId' in fields) cart.cartPaymentId = paymentOf(fields.cartPaymentId)?.id ?? null
  if ('sessionData' in fields) cart.sessionData = fields.sessionData
  Object.assign(cart, addressIn(fields))
}

export const paymentOf = (id: unknown) => PAYMENTS.find(payment => sameId(payment.id, id))
