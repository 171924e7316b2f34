import { randomUUID } from 'node:crypto'
import { CartType, ZeltoServerError } from '../../src/kernel/enums'
import { cents, sameId } from '../../src/kernel/util'
import { nextId } from '../common/ids'
import { lineOf } from '../common/markup'
import { euros } from '../common/money'
import type { CartItem, CartLine, Id } from '../common/records'
import { type Account, accounts } from '../people/accounts'
import { type Instance, Refusal } from '../server/registry'
import { nameOf } from '../server/stores'
import { PAYMENTS } from '../shop/orderable'
import type { Zone } from '../shop/zones'
import type { Asked } from './asked'
import { findDish } from './catalogue'
import { kindAtKiosk, kioskPayments } from './kiosk'
import { daysOf, kitchen, type StoredCart } from './kitchen'
import { dishesOf, linesOf, priced } from './lines'
import { CREDIT } from './prices'
import { checkTable, guestOf, isHere, sitDown, tableOf } from './tables'
import { zoneFor } from './zones'

type Fields = Record<string, unknown>

const LIFETIME = 24 * 60 * 60_000
/** So long after the last dish, others sit there. */
const AT_TABLE = 3 * 60 * 60_000

/** How an order can be paid from where it is made. */
export const paymentsFor = ({ kiosk }: StoredCart, asked: Asked) => (kiosk ? kioskPayments(asked) : PAYMENTS)

export const chosenPayment = (cart: StoredCart, id: unknown, asked: Asked) =>
  paymentsFor(cart, asked).find(payment => sameId(payment.id, id))?.id ?? null

/** After these the app reads the cart again: it is no longer what the customer sees. */
export const CHANGED = 41
const SOLD_OUT = 42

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
/** A meeting point has an address of its own, and nobody rings there. */
function addressIn(fields: Fields, zone?: Zone) {
  const at: Fields = zone?.point ? { floor: '', doorbell: '', apartment: '', ...zone.point } : fields
  return Object.fromEntries(ADDRESS.flatMap(key => (key in at ? [[key, lineOf(at[key])]] : [])))
}

/** Whatever moves an order to another place. */
const PLACE = ['road', 'lat', 'lon', 'deliveryZone', 'deliveryZoneId']
/** Where on the way there. */
const DOOR = ['houseNumber', 'postalCode', 'city']

const KINDS: number[] = Object.values(CartType)

function emptyCart(fields: Fields, to: Instance): StoredCart {
  const at = kitchen(to)
  const storeId = Number(fields.storeId)
  const type = Number(fields.type)
  if (!at.stores.some(({ id }) => id === storeId) || !KINDS.includes(type))
    throw new Refusal('Questo negozio non prende ordini.')
  const zone = zoneFor(fields, { storeId, type }, to)
  const day = daysOf(at, storeId, zone)[0]?.day
  if (!day) throw new Refusal(`${nameOf(to, storeId)} in questi giorni non prende ordini.`)
  return {
    ...addressIn(fields, zone),
    id: nextId(),
    uuid: randomUUID(),
    storeId,
    type,
    zone,
    items: [],
    placeholder: lineOf(fields.placeholder),
    notes: '',
    cartPaymentId: null,
    // Any browser can play a kiosk, but what is brought to a door has to be somebody's.
    kiosk: type === CartType.delivery ? undefined : kindAtKiosk(fields),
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

/** At a table that has begun already, she joins the others. */
export function newCart(asked: Asked, to: Instance): StoredCart {
  const table = tableOf(asked, to)
  if (!table) return keep(emptyCart(asked, to), to)
  const now = kitchen(to).now()
  const recent = [...kitchen(to).carts.values()].filter(
    cart => cart.table === table.guid && now - cart.touched < AT_TABLE,
  )
  const open = recent.filter(cart => !cart.ordered)
  const shared =
    open.findLast(cart => guestOf(cart, asked)) ??
    open.findLast(cart => cart.guests?.some(({ uuid }) => isHere(cart, uuid, to)))
  const { guid, storeId } = table
  checkTable(guid, to)
  if (shared) {
    refresh(shared, asked, to)
    return sitDown(shared, asked, now)
  }
  // With the second round the table is laid already.
  const isLaid = recent.some(cart => cart.ordered && cart.covers !== undefined && guestOf(cart, asked))
  const fresh = { ...emptyCart({ ...asked, storeId }, to), table: guid, ...(isLaid && { covers: 0 }) }
  return sitDown(keep(fresh, to), asked, now)
}

/** The same dishes again, as far as the kitchen still makes them. What is missing is told when the cart is read. */
export function cloneOf(cart: StoredCart, to: Instance): StoredCart {
  if (cart.table) throw new Refusal('Per ordinare dal tavolo, inquadra il suo codice.')
  const clone = emptyCart({ ...cart, deliveryZone: cart.zone?.id }, to)
  const missing = cart.items.flatMap(item => {
    // What was cheaper then is offered anew.
    if (item.isStatic || item.oneTimeOfferId) return []
    const left = dishesOf(item).map(dish =>
      Math.floor((leftBeside(clone.items, dish.productId, to) * item.quantity) / dish.quantity),
    )
    const quantity = Math.min(item.quantity, ...left)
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
  if (!cart || at.now() - cart.touched > (cart.table ? AT_TABLE : LIFETIME))
    throw new Refusal('Il tuo carrello è scaduto: ricomincia da un negozio.', ZeltoServerError.CartExpiredException)
  return cart
}

/** The same, closed once it has become an order. */
export function openCartOf(asked: Asked, to: Instance): StoredCart {
  const cart = cartOf(asked, to)
  if (cart.ordered)
    throw new Refusal('Questo ordine è già partito: lo trovi tra i tuoi ordini.', ZeltoServerError.CartExpiredException)
  const now = kitchen(to).now()
  const guest = guestOf(cart, asked)
  if (!cart.table) cart.touched = now
  // She may have signed in since she sat down.
  if (guest) Object.assign(guest, { seen: now, customerId: guest.customerId ?? asked.who?.id })
  return cart
}

/** Whose credit pays a part of the order: only her own, or at a table that of who has offered it, as long as she is there. */
export function payerOf(cart: StoredCart, who: Account | undefined, to: Instance): Account | undefined {
  const { payer, table } = cart
  if (!table) return who?.id === payer?.id ? who : undefined
  return isHere(cart, payer?.guest, to) ? accounts(to).find(({ id }) => id === payer?.id) : undefined
}

/** Somebody else at the table pays with hers already. */
export const isOthersCredit = (cart: StoredCart, asked: Asked) =>
  !!cart.table && cart.prepaid > 0 && cart.payer?.guest !== guestOf(cart, asked)?.uuid

/** Pays a part of the order with the customer's credit, in cents. */
export function useCredit(cart: StoredCart, amount: number, asked: Asked) {
  if (isOthersCredit(cart, asked)) throw new Refusal('Al tavolo c’è già chi usa il suo credito.')
  // The number of a card is all that a kiosk knows of her.
  if (cart.kiosk) throw new Refusal('Al totem il credito della card non si usa: chiedi alla cassa.')
  const { who } = asked
  cart.payer = who && { id: who.id, guest: guestOf(cart, asked)?.uuid }
  cart.prepaid = Math.max(0, Math.min(amount, cents(who?.saldo_credito)))
}

/**
 * Since the cart was last used, its day may have gone by, somebody else have signed in, or the credit been spent at the
 * counter. Answers whether it is another order now.
 */
export function refresh(cart: StoredCart, asked: Asked, to: Instance) {
  const { day, prepaid } = cart
  const at = kitchen(to)
  const days = daysOf(at, cart.storeId, cart.zone)
  if (!days.some(one => one.day === day)) cart.day = days[0]?.day ?? day
  const { who } = asked
  // On the phone on which she has signed out, nobody pays with hers.
  const hasLeft = cart.payer?.guest === guestOf(cart, asked)?.uuid && cart.payer?.id !== who?.id
  const payer = payerOf(cart, who, to)
  cart.prepaid = hasLeft ? 0 : Math.min(prepaid, cents(payer?.saldo_credito))
  if (cart.table && prepaid && !cart.prepaid)
    cart.notice = 'Sul conto non c’è più il credito di chi l’aveva offerto: da un po’ non è al tavolo.'
  return cart.day !== day || cart.prepaid !== prepaid
}

/** How many of a dish the kitchen could make beside those in these lines. */
function leftBeside(items: CartItem[], productId: Id, to: Instance) {
  const left = findDish(productId, to) ? (kitchen(to).stock[String(productId)] ?? Number.POSITIVE_INFINITY) : 0
  return items
    .flatMap(dishesOf)
    .reduce((rest, dish) => rest - (sameId(dish.productId, productId) ? dish.quantity : 0), left)
}

/** What the kitchen lacks for a line, among all of these. */
const lackOf = (item: CartItem, items: CartItem[], to: Instance) =>
  dishesOf(item).find(({ productId }) => leftBeside(items, productId, to) < 0)

/** Whether the kitchen can make these lines. Without `asked`, all of them have to be looked at. */
export function checkStock(items: CartItem[], to: Instance, asked = items) {
  for (const item of asked) {
    const missing = lackOf(item, items, to)
    if (!missing) continue
    const left = kitchen(to).stock[String(missing.productId)]
    const nome = findDish(missing.productId, to)?.nome
    if (!nome) throw new Refusal(`${item.description}: non è più nel menù.`, SOLD_OUT)
    throw new Refusal(left ? `${nome}: ne abbiamo ancora ${left}.` : `${nome}: è appena finito.`, SOLD_OUT)
  }
}

/**
 * At a table only who has chosen a dish can take it off, and she may have left; a gift can be taken off by nobody. What
 * cannot be made of them goes by itself.
 */
export function dropMissing(cart: StoredCart, to: Instance) {
  const left: CartItem[] = []
  for (const item of cart.items)
    if (!(cart.table || item.isPromo) || !lackOf(item, [...left, item], to)) left.push(item)
  const gone = cart.items.filter(item => !left.includes(item)).map(({ description }) => description)
  if (!gone.length) return
  cart.items = left
  throw new Refusal(`È appena finito, e l’abbiamo tolto dall’ordine: ${gone.join(', ')}.`, CHANGED)
}

/** As the kitchen keeps a line, once it is known what it costs. */
export const itemOf = (line: Omit<CartItem, 'id' | 'uuid'>, cart: StoredCart): CartItem => ({
  ...line,
  storeId: cart.storeId,
  id: nextId(),
  uuid: randomUUID(),
})

/** Takes something off every piece, in cents. */
export const reduced = <L extends Pick<CartItem, 'quantity' | 'amount'>>(line: L, discount: number): L => ({
  ...line,
  discount: euros(discount),
  amount: euros(Math.max(0, cents(line.amount) - discount * line.quantity)),
})

/** Takes the new lines, or stays as it was. What has been sold out meanwhile does not keep her from another dish. */
export function fill(cart: StoredCart, items: CartItem[], to: Instance) {
  const fresh = items.filter(item => !cart.items.includes(item))
  checkStock(items, to, fresh)
  cart.touched = kitchen(to).now()
  cart.items = items
}

export const addItem = (cart: StoredCart, line: CartLine, to: Instance) =>
  fill(cart, [...cart.items, itemOf(priced(line, cart, to), cart)], to)

/** Of many, all or none. With `isGroup` they are one menu of courses. */
export const addItems = (cart: StoredCart, lines: unknown, to: Instance, isGroup = false) =>
  fill(cart, [...cart.items, ...linesOf(lines, isGroup, cart, to).map(line => itemOf(line, cart))], to)

export function changeItem(cart: StoredCart, uuid: string, line: CartLine, to: Instance) {
  const before = cart.items.find(item => item.uuid === uuid)
  if (!before) throw new Refusal('Questo piatto non è più nel carrello.')
  if (before.isStatic && !before.isPromo) throw new Refusal(`${before.description}: non si cambia così.`)
  const discount = cents(before.discount)
  // What is cheaper is so for as many pieces as it was.
  const latest = priced({ ...line, ...(discount && { quantity: before.quantity }) }, cart, to)
  if (discount && !sameId(latest.productId, before.productId))
    throw new Refusal(`Lo sconto vale per ${before.description}.`)
  // A menu that has become a dish has no other dishes any more.
  const { menuId, menu, menuItems, isCategoriesMenuMainItem, compositeProductId, ...kept } = before
  const changed = { ...kept, ...(discount ? reduced(latest, discount) : latest) }
  fill(
    cart,
    cart.items.map(item => (item === before ? changed : item)),
    to,
  )
}

/** The dishes of a menu stay what they are; only how many of it she wants may be another. */
export function changeQuantity(cart: StoredCart, uuid: string, { quantity }: Fields, to: Instance) {
  const line = cart.items.find(item => item.uuid === uuid)
  changeItem(cart, uuid, { ...line, quantity } as CartLine, to)
}

export function removeItem(cart: StoredCart, uuid: string) {
  if (uuid === CREDIT) cart.prepaid = 0
  cart.items = cart.items.filter(item => item.uuid !== uuid || item.isStatic)
  if (!cart.items.every(item => item.isStatic)) return
  // Nobody wants a gift, or the table laid, for nothing. Who begins again is asked again.
  cart.items = []
  delete cart.covers
}

/** What the checkout lets the customer choose. */
export function changeCart(cart: StoredCart, fields: Asked, to: Instance) {
  if ('day' in fields) {
    const day = daysOf(kitchen(to), cart.storeId, cart.zone).find(one => one.day === fields.day)?.day
    if (!day) throw new Refusal('Per questo giorno non ci sono più orari liberi.')
    cart.day = day
  }
  if ('notes' in fields) cart.notes = String(fields.notes ?? '')
  if ('cartPaymentId' in fields) cart.cartPaymentId = chosenPayment(cart, fields.cartPaymentId, fields)
  if ('sessionData' in fields) cart.sessionData = fields.sessionData
  // An address is where it lies on the map: with another one, the old place does not count.
  if (PLACE.some(name => name in fields)) cart.zone = zoneFor(fields, cart, to)
  else if (cart.zone && !cart.zone.point && DOOR.some(name => name in fields))
    cart.zone = zoneFor({ ...cart, ...fields }, cart, to)
  Object.assign(cart, addressIn(fields, cart.zone))
}
