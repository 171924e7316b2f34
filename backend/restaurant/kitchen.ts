import { parseJson } from '../../src/kernel/util'
import { dayOf, two } from '../common/clock'
import type { Address, CartItem, CheckoutOptions, Id, Timeslot } from '../common/records'
import type { Copy } from '../coupons/coupons'
import type { Account } from '../people/accounts'
import { perInstance } from '../server/registry'
import { COMPOSED, MENUS } from '../shop/composed'
import { MENU } from '../shop/menu'
import { type Hours, LEFT, STORES } from '../shop/orderable'
import { PROMOS } from '../shop/promos'
import { TABLES } from '../shop/tables'
import { ZONES, type Zone } from '../shop/zones'

/** Somebody at a table, by her phone. */
export type Guest = {
  id: number
  uuid: string
  device: string
  customerName: string
  customerId?: Id
  seen: number
}

/** A cart as the server keeps it: what was chosen, not what it costs. */
export type StoredCart = Address & {
  id: number
  uuid: string
  storeId: number
  type: number
  /** Of a delivery. */
  zone?: Zone
  /** At which all who sit there fill the same cart, and who they are. */
  table?: string
  guests?: Guest[]
  /** Where it is eaten, one of `CART_TYPE`, for an order at a kiosk. */
  kiosk?: number
  /** How many want the table laid; 0 for nobody. Not known before they have said so. */
  covers?: number
  coupon?: Copy
  /** The guest who has put it there. */
  couponBy?: string
  /** The one whose place it has taken, which comes back when she wants nothing of this one. */
  couponBefore?: Copy
  /** The promotion that she was shown, and when. */
  promo?: { id: number; shown: number }
  items: CartItem[]
  placeholder: string
  notes: string
  cartPaymentId: Id | null
  day: string
  deliveryTime: string
  /** Of the customer's credit, in cents. At a table somebody may offer it, and another one send the order. */
  prepaid: number
  payer?: { id?: Id; guest?: string }
  sessionData?: unknown
  /** What the customer has still to be told about it. */
  notice?: string
  /** When it was last used, and at a table when the last dish came into it. */
  touched: number
  /** Once it has become an order, what was answered: who asks again gets the same, and no second dinner. */
  ordered?: unknown
}

export type StoredOrder = {
  id: number
  cart: StoredCart
  /** None for who has no account: then only the device that ordered sees it. */
  customer?: Id
  device: string
  time: number
  /** Nothing is cooked before the money has come. */
  paid: boolean
  /** What she has agreed to, in cents. */
  toPay: number
  /** In the address of the payment page. */
  key: string
  /** As they were when it was sent. */
  items: CartItem[]
  /** Of who has sent it. */
  language: string
}

/** What happens behind the counter of one back end. Tests may change all of it. */
export const kitchen = perInstance(() => ({
  now: () => Date.now(),
  carts: new Map<string, StoredCart>(),
  orders: [] as StoredOrder[],
  /** The names of the devices that the shop has admitted as its kiosks, by their ids, and those that still wait. */
  kiosks: new Map<string, string>(),
  waitingKiosks: new Map<string, { name: string; code: string }>(),
  /** Who is known at a kiosk, for one order, by the token that it got for her. */
  visits: new Map<string, { cart: string; customer: Id; device: string }>(),
  /** Those that a card terminal was asked to take the money for, and those whose money has to go back. */
  atTerminal: new Map<string, StoredOrder>(),
  refunds: [] as StoredOrder[],
  /** Pieces left, by dish. */
  stock: { ...LEFT } as Record<string, number>,
  stores: structuredClone(STORES),
  /** The settings of the order-type page. */
  kinds: { enableDelivery: 1, enablePickupPoints: 1, enableTakeAway: 1, enablePreorders: 1 } as Record<string, unknown>,
  /** What the shop wants otherwise at the checkout: `allowUnloggedOrders`, `quickRegisterUnloggedCustomer` … */
  checkout: {} as CheckoutOptions,
  /** Who orders without an account, by a number that only her own app was told. */
  guests: new Map<string, Partial<Account>>(),
  menu: structuredClone(MENU),
  menus: structuredClone(MENUS),
  composed: structuredClone(COMPOSED),
  zones: structuredClone(ZONES),
  tables: structuredClone(TABLES),
  promos: structuredClone(PROMOS),
}))
export type Kitchen = ReturnType<typeof kitchen>

/** Who has left only her number. */
export function quickGuestOf(at: Kitchen, { sessionData }: StoredCart) {
  const session = typeof sessionData === 'string' ? parseJson(sessionData) : sessionData
  const { quickRegisterCustomerId: id } = Object(session)
  return at.guests.get(typeof id === 'object' ? '' : String(id))
}

const MINUTE = 60_000
const STEP = 15
/** Nothing is ready sooner. */
const LEAD = 20
const ORDERS_PER_SLOT = 4
const DAYS = 7

const minutes = (text: string) => Number(text.slice(0, 2)) * 60 + Number(text.slice(3))

const hoursOn = ({ hours }: { hours: Hours[] }, day: string) => hours[new Date(`${day}T12:00`).getDay()]

/** The times at which an order can be had, or brought to a zone, on one day, with those that are already full. */
export function slotsOf(at: Kitchen, storeId: number, day: string, zone?: Zone): Timeslot[] {
  const store = at.stores.find(({ id }) => id === storeId)
  if (!store) return []
  const taken = at.orders.filter(({ cart, paid }) => paid && cart.storeId === storeId && cart.day === day)
  const soonest = at.now() + LEAD * MINUTE
  return hoursOn(store, day).flatMap(([from, to]) =>
    Array.from({ length: (minutes(to) - minutes(from)) / STEP }, (_, i) => {
      const minute = minutes(from) + i * STEP
      return `${two(Math.floor(minute / 60))}:${two(minute % 60)}`
    })
      .filter(time => new Date(`${day}T${time}`).getTime() >= soonest)
      .filter(time => !zone || zone.hours.some(([from, to]) => from <= time && time < to))
      .map(time => {
        const orders = taken.filter(({ cart }) => cart.deliveryTime === time).length
        return { timeslot: time, label: time, soldOut: orders >= ORDERS_PER_SLOT }
      }),
  )
}

const weekday = new Intl.DateTimeFormat('it-IT', { weekday: 'short', day: 'numeric' })

/** The next days on which something can still be ordered. */
export function daysOf(at: Kitchen, storeId: number, zone?: Zone) {
  const days = Array.from({ length: DAYS }, (_, i) => {
    // Noon stays on its day when the clocks change.
    const noon = new Date(at.now()).setHours(12) + i * 24 * 60 * MINUTE
    return { day: dayOf(noon), label: ['Oggi', 'Domani'][i] ?? weekday.format(noon) }
  })
  return days.filter(({ day }) => slotsOf(at, storeId, day, zone).some(({ soldOut }) => !soldOut))
}

export function isOpen(at: Kitchen, storeId: number) {
  const store = at.stores.find(({ id }) => id === storeId)
  const now = new Date(at.now())
  const minute = now.getHours() * 60 + now.getMinutes()
  return (
    !!store && hoursOn(store, dayOf(at.now())).some(([from, to]) => minutes(from) <= minute && minute < minutes(to))
  )
}
