import { randomUUID } from 'node:crypto'
import { CartType, OrderStatus, ZeltoServerError } from '../../src/kernel/enums'
import { capitalize } from '../../src/kernel/format'
import { cents, isYes, sameId } from '../../src/kernel/util'
import { givePoints, promisePoints, spendCredit } from '../card/movements'
import { dayOf, timeOf } from '../common/clock'
import { nextId } from '../common/ids'
import { lineOf } from '../common/markup'
import { money } from '../common/money'
import { type Account, accounts } from '../people/accounts'
import { type Instance, Refusal } from '../server/registry'
import { nameOf, storeOf } from '../server/stores'
import { CASH, ONLINE } from '../shop/orderable'
import type { Asked } from './asked'
import { CHANGED, checkStock, chosenPayment, dropMissing, payerOf, paymentsFor } from './carts'
import { shownCart } from './checkout'
import { kioskMessage, numberOf, receiptOf, TERMINAL, terminalUrl } from './kiosk'
import { type Kitchen, kitchen, quickGuestOf, type StoredCart, type StoredOrder, slotsOf } from './kitchen'
import { dishesOf } from './lines'
import { checkCoupon, loseCoupon, spendCoupon } from './orderCoupons'
import { pastOrders } from './pastOrders'
import { totalsOf } from './prices'
import { dropOutgrown } from './promos'
import { checkTable, guestOf, tableNameOf } from './tables'

/** More than the kitchen can send out at once. */
const MOST_DISHES = 40

/** Who orders is in the restaurant. */
const isHere = ({ type, kiosk }: StoredCart) => type === CartType.table || !!kiosk
/** Some shops ask nobody when: they begin at once. */
const isAtOnce = (cart: StoredCart, { checkout }: Kitchen) =>
  isHere(cart) || !(checkout.requireTimeslots === undefined || isYes(checkout.requireTimeslots))

/** Everything that an order has to fulfil, in the order in which the customer can mend it. */
function check(cart: StoredCart, who: Account | undefined, to: Instance) {
  const at = kitchen(to)
  if (cart.items.every(item => item.isStatic)) throw new Refusal('Il carrello è vuoto.')
  if (cart.table) checkTable(cart.table, to)
  if (cart.type === CartType.delivery && !cart.zone)
    throw new Refusal('Manca l’indirizzo: scrivici dove te lo portiamo.')
  if (cart.zone && !at.zones.includes(cart.zone))
    throw new Refusal(
      `${cart.zone.name}: da oggi non ci arriviamo più. Ricomincia con un altro indirizzo.`,
      ZeltoServerError.DeliveryZoneNotAvailableAnymoreException,
    )
  const person = who ?? quickGuestOf(at, cart)
  if (!person && !at.checkout.allowUnloggedOrders && !isHere(cart))
    throw new Refusal('Accedi, per mandarci il tuo ordine.')
  if (person && !person.cellulare && !cart.kiosk)
    throw new Refusal(
      'Ci serve il tuo numero di cellulare, per avvisarti se qualcosa cambia. Vuoi aggiungerlo?',
      ZeltoServerError.MandatoryDataMissing,
    )
  const { dishes, credit, minimum } = totalsOf(cart)
  if (dishes < minimum)
    throw new Refusal(
      `L’ordine minimo è di ${money(minimum)}. Vuoi aggiungere qualcosa?`,
      ZeltoServerError.MinimumAmountNotReached,
    )
  if (cart.items.flatMap(dishesOf).reduce((sum, { quantity }) => sum + quantity, 0) > MOST_DISHES)
    throw new Refusal(
      'Per un ordine così grande è meglio sentirci: chiamaci e lo prepariamo insieme.',
      ZeltoServerError.OrderDishesLimitReached,
      { phoneNumber: storeOf(to, cart.storeId)?.telefono },
    )
  checkStock(cart.items, to)
  if (credit > cents(payerOf(cart, who, to)?.saldo_credito))
    throw new Refusal('Il tuo credito non basta più: guarda quanto resta da pagare.', CHANGED)
  const slots = slotsOf(at, cart.storeId, cart.day, cart.zone)
  const slot = slots.find(({ timeslot }) => timeslot === cart.deliveryTime)
  if (!isAtOnce(cart, at) && (!slot || slot.soldOut))
    throw new Refusal('Questo orario non è più libero: scegline un altro.', CHANGED)
  if (!cart.cartPaymentId) throw new Refusal('Scegli come vuoi pagare.')
}

const read = (cart: StoredCart, asked: Asked, at: Kitchen) => ({
  ...cart,
  notes: String(asked.notes ?? ''),
  // Who is there waits for nothing but the kitchen.
  ...(isAtOnce(cart, at)
    ? { day: dayOf(at.now()), deliveryTime: timeOf(at.now()) }
    : { deliveryTime: String(asked.deliveryTime ?? '') }),
  cartPaymentId: chosenPayment(cart, asked.cartPaymentId, asked),
  placeholder: lineOf(asked.placeholder),
})

/** The order as she wants it, once it is sure that it can be had. What cannot comes off the cart, and she is told. */
export function validate(cart: StoredCart, asked: Asked, to: Instance) {
  checkCoupon(cart, asked, to)
  dropMissing(cart, to)
  dropOutgrown(cart, to)
  const ordered = read(cart, asked, kitchen(to))
  check(ordered, asked.who, to)
  return ordered
}

/** Forgets the order of a cart whose money has not come. */
export function withdraw(cart: StoredCart, to: Instance) {
  const at = kitchen(to)
  at.orders = at.orders.filter(order => order.paid || order.cart !== cart)
}

/** Takes an order. Where it is to be paid now, the kitchen hears of it once the money has come. */
export function takeOrder(cart: StoredCart, asked: Asked, to: Instance) {
  if (cart.ordered) return cart.ordered
  const at = kitchen(to)
  Object.assign(cart, validate(cart, asked, to), { touched: at.now() })
  // Whoever has given up paying starts again.
  withdraw(cart, to)
  const order: StoredOrder = {
    id: nextId(),
    cart,
    customer: asked.who?.id,
    device: asked.device,
    time: at.now(),
    paid: false,
    toPay: totalsOf(cart).toPay,
    key: randomUUID(),
    items: cart.items,
    language: String(asked.appLanguage),
  }
  at.orders.push(order)
  if (cart.cartPaymentId === TERMINAL && order.toPay) {
    at.atTerminal.set(order.key, order)
    return {
      ...replyTo(order, to),
      paymentUrl: terminalUrl(order, to),
      successUrl: `out/selforder/terminal-payments/${order.key}`,
    }
  }
  if (cart.cartPaymentId !== ONLINE || !order.toPay) return accept(order, to)
  return { ...replyTo(order, to), paymentUrl: `${to.url}/app/webservice/paga.php?ordine=${order.key}` }
}

const dayName = new Intl.DateTimeFormat('it-IT', { weekday: 'long', day: 'numeric', month: 'long' })

/** "oggi alle 12:30", "domenica 27 dicembre alle 20:15" */
export function whenOf({ day, deliveryTime }: Pick<StoredCart, 'day' | 'deliveryTime'>, now: number) {
  const tomorrow = dayOf(new Date(now).setHours(36))
  const name = day === dayOf(now) ? 'oggi' : day === tomorrow ? 'domani' : dayName.format(new Date(`${day}T12:00`))
  return `${name} alle ${deliveryTime}`
}

function comingOf(cart: StoredCart, to: Instance) {
  const when = whenOf(cart, kitchen(to).now())
  const { point, name } = cart.zone ?? {}
  if (cart.table) return `Arriva appena è pronto: ${tableNameOf(cart, to)}.`
  if (point) return `Ti aspettiamo ${when}: ${name}, ${point.road} ${point.houseNumber}.${point.checkoutMessage}`
  if (cart.type === CartType.delivery) return `Arriva ${when}: ${cart.road} ${cart.houseNumber ?? ''}`
  return `${nameOf(to, cart.storeId)} lo prepara per ${when}.`
}

const replyTo = (order: StoredOrder, to: Instance) => (order.cart.kiosk ? kioskReply(order, to) : usualReply(order, to))

const kioskReply = (order: StoredOrder, to: Instance) => ({
  order: { id: order.id },
  successMessage: kioskMessage(order),
  tallonSettings: receiptOf(order, to),
})

const usualReply = ({ id, cart }: StoredOrder, to: Instance) => ({
  order: { id },
  successMessage: `<b>Grazie, abbiamo ricevuto il tuo ordine.</b><br>${comingOf(cart, to)}`,
  ...(cart.type === CartType.counter && !cart.kiosk && { nextAction: 'ShowSimpleConfirmingOrderDetailModal' }),
})

const whoOrdered = ({ customer }: StoredOrder, to: Instance) =>
  customer === undefined ? undefined : accounts(to).find(({ id }) => id === customer)

/** Her coupon may have paid for another order meanwhile. */
const loseCouponOf = (order: StoredOrder, to: Instance) =>
  loseCoupon(order.cart, { who: whoOrdered(order, to), device: order.device }, to)

/** Takes the money for an order, unless the kitchen can no longer make it. */
export function payOrder(order: StoredOrder, to: Instance) {
  if (order.paid) return
  const { cart, toPay } = order
  const lost = loseCouponOf(order, to)
  if (lost || totalsOf(cart).toPay !== toPay) {
    withdraw(cart, to)
    throw new Refusal(lost ?? 'Intanto il totale è cambiato: riguardalo, prima di pagare.', CHANGED)
  }
  check(cart, whoOrdered(order, to), to)
  accept(order, to)
}

function whyNot(order: StoredOrder, isGivenUp: boolean, to: Instance): string | undefined {
  const { cart, items, toPay } = order
  if (cart.ordered) return 'Questo ordine è già pagato.'
  const isSame = totalsOf(cart).toPay === toPay && JSON.stringify(cart.items) === JSON.stringify(items)
  if (isGivenUp || !isSame) return 'Questo ordine non c’è più.'
  const lost = loseCouponOf(order, to)
  if (lost) return lost
  try {
    checkStock(items, to)
  } catch (error) {
    return (error as Refusal).message
  }
  return undefined
}

/**
 * The money for an order at a kiosk has been taken, and perhaps long ago. Answers the receipt. What the customer no longer
 * wants, or has paid for already, she gets back.
 */
export function takenAtTerminal(key: string, { isGivenUp, deviceUuid }: Record<string, unknown>, to: Instance) {
  const at = kitchen(to)
  const order = at.atTerminal.get(key)
  // Only the kiosk beside the terminal has seen the money.
  if (!order || order.device !== deviceUuid) throw new Refusal('Non conosciamo questo pagamento.')
  if (order.paid) return receiptOf(order, to)
  const why = whyNot(order, Number(isGivenUp) === 1, to)
  if (why) {
    if (!at.refunds.includes(order)) at.refunds.push(order)
    throw new Refusal(`${why} I soldi tornano sulla carta.`)
  }
  if (!at.orders.includes(order)) at.orders.push(order)
  accept(order, to)
  return receiptOf(order, to)
}

/** From here on the order is the kitchen's. */
function accept(order: StoredOrder, to: Instance) {
  const { cart } = order
  const at = kitchen(to)
  order.paid = true
  for (const { productId, quantity } of cart.items.flatMap(dishesOf))
    if (String(productId) in at.stock) at.stock[String(productId)] -= quantity
  const who = whoOrdered(order, to)
  const { credit, points } = totalsOf(cart)
  const about = { note: `Ordine #${order.id}`, negozio: nameOf(to, cart.storeId) }
  spendCoupon(cart, who, to)
  const payer = payerOf(cart, who, to)
  if (payer && credit) spendCredit(to, payer, credit, about)
  const isPaid = cart.cartPaymentId !== CASH || !order.toPay
  if (who && points && isPaid) givePoints(to, who, points, about)
  else if (who && points) promisePoints(to, { who, points, about })
  cart.ordered = replyTo(order, to)
  return cart.ordered
}

const MINUTE = 60_000
const WITHOUT_NUMBER_MS = 10_000
/** Nobody wants a pizza that was baked at noon for dinner. */
const PREPARED_IN = 30 * MINUTE
const AT_TABLE = 20 * MINUTE
/** How long before, somebody sets out with it. */
export const ON_THE_WAY = 15 * MINUTE

export const KIND: Record<number, string> = {
  [CartType.counter]: 'Ordine al banco',
  [CartType.delivery]: 'Consegna a domicilio',
  [CartType.table]: 'Ordine al tavolo',
  [CartType.takeAway]: 'Ritiro in negozio',
  [CartType.wishlist]: 'Lista dei desideri',
}
const LAST: Record<number, string> = { [CartType.delivery]: 'Consegnato', [CartType.takeAway]: 'Ritirato' }

/** When an order is to be there. */
export const dueOf = ({ cart }: StoredOrder) =>
  new Date(`${cart.day}T${cart.deliveryTime}`).getTime() + (cart.table ? AT_TABLE : 0)

/** When she has it, and has paid for it. */
const endOf = (order: StoredOrder) => dueOf(order) + (order.cart.type === CartType.delivery ? 5 : 30) * MINUTE

/** The order goes through the kitchen by the clock. */
function statusOf(order: StoredOrder, now: number) {
  const { cart, time } = order
  const due = dueOf(order)
  const isBrought = cart.type === CartType.delivery
  if (now > endOf(order)) return { status: OrderStatus.closed, nome: LAST[cart.type] ?? 'Servito' }
  if (isBrought && now > due - ON_THE_WAY) return { status: OrderStatus.open, nome: 'In consegna' }
  if (now > due - 5 * MINUTE) return { status: OrderStatus.open, nome: 'Pronto' }
  const begins = Math.max(time + 2 * MINUTE, due - PREPARED_IN)
  return { status: OrderStatus.open, nome: now > begins ? 'In preparazione' : 'Ricevuto' }
}

/** The record that the app shows to the customer. */
export function orderRecord(order: StoredOrder, asked: Asked, to: Instance) {
  const { id, cart, time } = order
  const now = kitchen(to).now()
  const shown = shownCart(cart, asked, to)
  const { delivery } = totalsOf(cart)
  const store = storeOf(to, cart.storeId)
  const status = statusOf(order, now)
  const cartPayment = paymentsFor(cart, { ...asked, isKiosk: true }).find(({ id }) => id === cart.cartPaymentId)
  return {
    id,
    status,
    totale: shown.amount,
    ...(cart.type === CartType.counter && { humanRef: `TARVELLO-${id}` }),
    moreInfo: {
      displayNumber: String(cart.kiosk ? numberOf(order) : id),
      isWaitingDisplayNumber: now < time + WITHOUT_NUMBER_MS,
      deliveryDateTime: capitalize(whenOf(cart, now)),
      storeLabel: cart.zone?.point ? cart.zone.name : store?.nome,
      cartTypeText: tableNameOf(cart, to) ?? (cart.zone?.point ? 'Punto di ritiro' : KIND[cart.type]),
      productsNumber: shown.totalQuantity,
      showMapInCustomerApp: cart.type === CartType.delivery && status.status === OrderStatus.open ? 1 : 0,
    },
    cart: { ...shown, reorderable: cart.table ? 0 : 1, cartPayment },
    negozio: { telefono: store?.telefono, coordinateGps: store?.gps_coordinate },
    options: {
      deliveryDescription: delivery ? `Consegna ${money(delivery)}` : '',
      showHelpText: status.status === OrderStatus.open && !!store?.telefono,
      helpText: 'Qualcosa non va? Tocca qui e chiamaci.',
    },
  }
}

function isHers({ customer, device, cart }: StoredOrder, asked: Asked) {
  const { who, isKiosk, currentCartUuid } = asked
  // Whoever stands there next has nothing to do with those before.
  if (isKiosk) return cart.uuid === currentCartUuid
  const guest = guestOf(cart, asked)
  // On the same phone there may be somebody else by now.
  if (guest && (!guest.customerId || sameId(guest.customerId, who?.id))) return true
  return who ? customer === who.id : customer === undefined && !!device && device === asked.device
}

/** The latest first. */
export const ordersOf = (asked: Asked, to: Instance) =>
  [...pastOrders(to), ...kitchen(to).orders].filter(order => order.paid && isHers(order, asked)).reverse()
