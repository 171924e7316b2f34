import { flag } from '../../src/kernel/records'
import { sameId } from '../../src/kernel/util'
import { dayOf, timeOf } from '../common/clock'
import type { Account } from '../people/accounts'
import { kitchen } from '../restaurant/kitchen'
import { ON_THE_WAY } from '../restaurant/orders'
import { type Instance, perInstance } from '../server/registry'
import { storeOf } from '../server/stores'
import { AREAS, COUNTERS, COURIER_AREA, DELIVERIES, VOUCHERS } from '../shop/deliveries'
import { pastPurchases } from './pastPurchases'
import type { Purchase } from './purchase'

/** What the shop windows have sold, and how it gets to the customers. Tests may change all of it. */
export const purchases = perInstance(to => ({
  deliveries: structuredClone(DELIVERIES),
  courierArea: COURIER_AREA,
  areas: structuredClone(AREAS),
  counters: structuredClone(COUNTERS),
  vouchers: structuredClone(VOUCHERS),
  /** By customer and voucher: "1001 2". */
  usedVouchers: new Set<string>(),
  /** How long an order takes that is wanted at once. */
  minutes: 45,
  /** The latest last. */
  list: pastPurchases(to),
}))
export type Purchases = ReturnType<typeof purchases>

export const purchasesOf = (who: Account | undefined, to: Instance) =>
  who ? purchases(to).list.filter(({ customer }) => sameId(customer, who.id)) : []

/** One of her own; "ultimo_ordine" is the latest. */
export function findPurchase(id: string | undefined, who: Account | undefined, to: Instance) {
  const own = purchasesOf(who, to)
  return id === 'ultimo_ordine' ? own.at(-1) : own.find(one => sameId(one.id, id))
}

export const vouchersOf = (who: Account | undefined, to: Instance) =>
  who ? purchases(to).vouchers.filter(({ id }) => !purchases(to).usedVouchers.has(`${who.id} ${id}`)) : []

const MINUTE = 60_000
const STEP = 15
/** How the app calls the time of who wants it at once. */
export const SOON = 'appena_possibile'

const two = (n: number) => String(n).padStart(2, '0')
const STEPS = Array.from(
  { length: (24 * 60) / STEP },
  (_, i) => `${two(Math.floor((i * STEP) / 60))}:${two((i * STEP) % 60)}`,
)

/**
 * The times at which something can still be had from a store, or from any, with "as soon as possible" while somebody is
 * there. In the evening they are those of the next day.
 */
export function timesOf(isPickup: boolean, storeId: number, to: Instance, lead = purchases(to).minutes): string[] {
  const now = kitchen(to).now()
  const takes = (id: number) => flag(storeOf(to, id)?.[isPickup ? 'takeaway' : 'delivery'])
  const hours = purchases(to)
    .counters.filter(counter => (!storeId || counter.storeId === storeId) && takes(counter.storeId))
    .flatMap(counter => counter.hours)
  const all = STEPS.filter(time => hours.some(([from, to]) => from <= time && time <= to))
  const ready = now + lead * MINUTE
  const ofToday = dayOf(ready) === dayOf(now) ? all.filter(time => time >= timeOf(ready)) : []
  const isOpen = hours.some(([from, to]) => from <= timeOf(now) && timeOf(now) < to)
  return isOpen ? [SOON, ...ofToday] : ofToday.length ? ofToday : all
}

/** When she has it. */
const endOf = ({ due, isPickup }: Pick<Purchase, 'due' | 'isPickup'>) => due + (isPickup ? 30 * MINUTE : 0)

export const isOver = (order: Purchase, to: Instance) => kitchen(to).now() >= endOf(order)

/** What an order has been through by now, the latest last. */
export function stepsOf(order: Purchase, to: Instance) {
  const { time, due, isPickup } = order
  const steps = [
    { at: time, name: 'Ricevuto' },
    { at: Math.max(time + 2 * MINUTE, due - 40 * MINUTE), name: 'In preparazione' },
    { at: due - ON_THE_WAY, name: isPickup ? 'Pronto per il ritiro' : 'In consegna' },
    { at: endOf(order), name: isPickup ? 'Ritirato' : 'Consegnato' },
  ]
  return steps.filter(({ at }) => at <= kitchen(to).now())
}

const ANSWERED_IN = 4_000
const ANSWERS = [
  'Ciao! Ce lo siamo segnato, ci pensiamo noi.',
  'Va benissimo, grazie di avercelo scritto.',
  'Perfetto, a presto!',
]

/** What the customer has written, and what the shop has answered a moment later, once for all that came together. */
export function notesOf({ notes }: Purchase, to: Instance) {
  const now = kitchen(to).now()
  return notes.flatMap(({ time, text }, i) => {
    const at = time + ANSWERED_IN
    const isAnswered = at <= now && !(notes[i + 1]?.time < at)
    const answer = { time: at, text: ANSWERS[i % ANSWERS.length], isShop: true }
    return [{ time, text, isShop: false }, ...(isAnswered ? [answer] : [])]
  })
}
