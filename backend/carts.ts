import { randomUUID } from 'node:crypto'
import type { CartItem, CartLine, CartVariation, Id } from '../src/cart/types'
import { CartType, ZeltoServerError } from '../src/kernel/enums'
import { cents, sameId } from '../src/kernel/util'
import { customerOf } from './accounts'
import { dishOf, productOf } from './catalogue'
import { dayOf, daysOf, kitchen, nameOf, type StoredCart } from './kitchen'
import { euros, MOST, priceDish } from './prices'
import { type Instance, Refusal } from './registry'
import { FORMATS, PAYMENTS } from './shop/orderable'

type Fields = Record<string, unknown>

const LIFETIME = 24 * 60 * 60_000

export const paymentOf = (id: unknown) => PAYMENTS.find(payment => sameId(payment.id, id))

/** After these the app reads the cart again: it is no longer what the customer sees. */
export const CHANGED = 41
const SOLD_OUT = 42

let count = 4000
export const nextId = () => ++count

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
    const quantity = Math.min(item.quantity, leftBeside(clone.items, item.productId, to))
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

/** The cart that a call is about. Its name, which only her own app was told, is all that a customer needs for it. */
export function cartOf(fields: Fields, to: Instance): StoredCart {
  const at = kitchen(to)
  const cart = at.carts.get(String(fields.currentCartUuid))
  if (!cart || at.now() - cart.touched > LIFETIME)
    throw new Refusal('Il tuo carrello è scaduto: ricomincia da un negozio.', ZeltoServerError.CartExpiredException)
  return cart
}

/** The same, closed once it has become an order. */
export function openCartOf(fields: Fields, to: Instance): StoredCart {
  const cart = cartOf(fields, to)
  if (cart.ordered)
    throw new Refusal('Questo ordine è già partito: lo trovi tra i tuoi ordini.', ZeltoServerError.CartExpiredException)
  cart.touched = kitchen(to).now()
  return cart
}

export const creditOf = ({ customerToken }: Fields, to: Instance) => cents(customerOf(customerToken, to)?.saldo_credito)

/** Pays a part of the order with the customer's credit, in cents. */
export function useCredit(cart: StoredCart, amount: number, fields: Fields, to: Instance) {
  cart.prepaid = Math.max(0, Math.min(amount, creditOf(fields, to)))
}

/**
 * Since the cart was last used, its day may have gone by, somebody else have signed in, or the credit been spent at the
 * counter. Answers whether it is another order now.
 */
export function refresh(cart: StoredCart, fields: Fields, to: Instance) {
  const { day, prepaid } = cart
  const at = kitchen(to)
  if (day < dayOf(at.now())) cart.day = daysOf(at, cart.storeId)[0]?.day ?? day
  useCredit(cart, prepaid, fields, to)
  return cart.day !== day || cart.prepaid !== prepaid
}

/** Whatever was sent, it can be read as records. */
const asRecords = (value: unknown) => Object.values(Object(value)).map(Object)

/** Works out what a line costs; prices that the app has sent count for nothing. */
function priced(line: CartLine, { storeId }: StoredCart, to: Instance): Omit<CartItem, 'id' | 'uuid'> {
  const product = productOf(line.productId, to)
  const store = kitchen(to).stores.find(({ id }) => id === storeId)
  if (!store?.categories.includes(Number(product.categoriaId)))
    throw new Refusal(`${product.nome}: da ${nameOf(to, storeId)} non si prepara.`)
  const quantity = Math.trunc(Number(line.quantity))
  if (!(quantity >= 1 && quantity <= MOST)) throw new Refusal(`${product.nome}: puoi ordinarne da 1 a ${MOST}.`)
  const [sent] = asRecords(line.details)
  const { price, unit, variations } = priceDish(product, line.format, asRecords(sent?.variations) as CartVariation[])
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
    details: [{ description, productId: product.id, portion: 0, price, variations }],
    amount: euros(unit * quantity),
  }
}

/** How many of a dish the kitchen could make beside those in these lines. */
function leftBeside(items: CartItem[], productId: Id, to: Instance) {
  const left = kitchen(to).stock[String(productId)] ?? Number.POSITIVE_INFINITY
  return items.reduce((rest, item) => rest - (sameId(item.productId, productId) ? item.quantity : 0), left)
}

export function checkStock(items: CartItem[], to: Instance) {
  const missing = items.find(({ productId }) => leftBeside(items, productId, to) < 0)
  if (!missing) return
  const left = kitchen(to).stock[String(missing.productId)]
  const { nome } = dishOf(missing.productId, to)
  throw new Refusal(left ? `${nome}: ne abbiamo ancora ${left}.` : `${nome}: è appena finito.`, SOLD_OUT)
}

const newItem = (line: CartLine, cart: StoredCart, to: Instance): CartItem => ({
  ...priced(line, cart, to),
  storeId: cart.storeId,
  id: nextId(),
  uuid: randomUUID(),
})

/** Takes the new lines, or stays as it was. */
function fill(cart: StoredCart, items: CartItem[], to: Instance) {
  checkStock(items, to)
  cart.items = items
}

export const addItem = (cart: StoredCart, line: CartLine, to: Instance) =>
  fill(cart, [...cart.items, newItem(line, cart, to)], to)

export const addItems = (cart: StoredCart, lines: unknown, to: Instance) =>
  fill(cart, [...cart.items, ...asRecords(lines).map(line => newItem(line, cart, to))], to)

export function changeItem(cart: StoredCart, uuid: string, line: CartLine, to: Instance) {
  if (!cart.items.some(item => item.uuid === uuid)) throw new Refusal('Questo piatto non è più nel carrello.')
  const latest = priced(line, cart, to)
  fill(
    cart,
    cart.items.map(item => (item.uuid === uuid ? { ...item, ...latest } : item)),
    to,
  )
}

/** The credit used is shown as a line of the cart, which can be removed. */
export const CREDIT = 'prepaid'

export function removeItem(cart: StoredCart, uuid: string) {
  if (uuid === CREDIT) cart.prepaid = 0
  cart.items = cart.items.filter(item => item.uuid !== uuid)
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
