/*
 * Tells the app when and where one can order. Both the settings and the store lists rest on
 * `nextSlot`, and a store without a free slot drops out of both.
 */
import { dayOf, daysOf, isOpen, kitchen, slotsOf, storeOf } from '../kitchen'
import { api, type Instance } from '../registry'

const OPEN = 0
const CLOSED_TODAY = 2

/** The first time for which a store still takes an order. */
function nextSlot(to: Instance, storeId: number) {
  const at = kitchen(to)
  // Only the first day that `daysOf` gives is searched; if it has no slot left, the result is
  // undefined.
  const day = daysOf(at, storeId)[0]?.day
  const time = day && slotsOf(at, storeId, day).find(({ soldOut }) => !soldOut)?.timeslot
  return time ? { day, time } : undefined
}

/** The kinds of orders that the shop takes, and how soon one can be had. */
api('GET', 'out/selforder/settings', (_, to) => {
  const at = kitchen(to)
  const slots = at.stores.flatMap(({ id }) => nextSlot(to, id) ?? []).map(({ day, time }) => `${day}T${time}`)
  // Sorting as text puts the earliest first, because the day precedes the time: "2030-05-03T19:30"
  // comes before "2030-05-04T12:00".
  const soonest = slots.sort()[0]
  // Part of a minute counts as a whole one, so 12.2 becomes 13. Without any slot this is NaN,
  // which the condition on `soonest` below keeps out of the answer.
  const wait = Math.ceil((new Date(soonest).getTime() - at.now()) / 60_000)
  return {
    data: {
      store: { status: soonest?.startsWith(dayOf(at.now())) ? OPEN : CLOSED_TODAY },
      ...(soonest && { nextTakeAwayTimeslot: soonest, minimumTakeAwayWaitingTime: wait }),
      ...at.kinds,
    },
  }
})

/** The stores at which one can order. */
function storesFor(to: Instance) {
  const at = kitchen(to)
  return at.stores.flatMap(({ id }) => {
    const shop = storeOf(to, id)
    const next = nextSlot(to, id)
    if (!shop || !next) return []
    return [
      {
        id,
        nome: shop.nome,
        image: `${to.url}/shop/store-${id}.webp`,
        coordinateGps: shop.gps_coordinate,
        indirizzo: shop.indirizzo,
        citta: shop.citta,
        nextAvailableSlotLabel: `${next.day} ${next.time}:00`,
        isOpenForSelforder: isOpen(at, id),
        showAsBlackedOut: next.day !== dayOf(at.now()),
        selforderAction: { azione: 'selforder_catalog.html', catalogId: id },
      },
    ]
  })
}

// All four kinds get the same list.
for (const kind of ['preorder', 'takeaway', 'table-order', 'wishlist'])
  api('GET', `out/stores/${kind}`, (_, to) => ({ data: { list: storesFor(to) } }))
