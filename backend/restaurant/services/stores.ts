/*
 * Tells the app which stores take which kind of order, from when and on what terms. It all rests
 * on the first free slot: a store without one is left out of the lists, and the settings take the
 * soonest over all stores and zones. Delivery goes by zones instead of stores, since a place
 * decides which zones, fees and slots apply.
 */
import { CartType } from '../../../src/kernel/enums'
import { sameId } from '../../../src/kernel/util'
import { dayOf } from '../../common/clock'
import { money } from '../../common/money'
import type { Instance } from '../../server/registry'
import { storeOf } from '../../server/stores'
import { api } from '../../service'
import type { Zone } from '../../shop/zones'
import { actionOf } from '../checkout'
import { daysOf, isOpen, kitchen, slotsOf } from '../kitchen'
import { checkTable, findTable } from '../tables'
import { nobodyDelivers, spotOf, zonesAt } from '../zones'

const OPEN = 0
const CLOSED_TODAY = 2

/** The first time for which a store still takes an order. */
function nextSlot(to: Instance, storeId: number, zone?: Zone) {
  // Undefined when the store has no day to offer, or when all slots of its first day are sold out.
  // With a zone, the days and slots are those for that zone.
  const at = kitchen(to)
  const day = daysOf(at, storeId, zone)[0]?.day
  const time = day && slotsOf(at, storeId, day, zone).find(({ soldOut }) => !soldOut)?.timeslot
  return time ? { day, time } : undefined
}

/** The kinds of orders that the shop takes, and how soon one can be had. */
api('GET', 'out/selforder/settings', 'anybody', (_, to) => {
  const at = kitchen(to)
  // Day and time are joined into one text, so that sorting as text is sorting by time. Missing
  // slots are dropped, and with none left the answer is undefined.
  const first = (slots: ({ day: string; time: string } | undefined)[]) =>
    slots.flatMap(slot => (slot ? `${slot.day}T${slot.time}` : [])).sort()[0]
  const soonest = first(at.stores.map(({ id }) => nextSlot(to, id)))
  // A store can come up several times here, once for each of its zones.
  const brought = first(at.zones.map(zone => nextSlot(to, zone.storeId, zone)))
  // Rounded up, so that nobody is promised too much: a slot 90 seconds away is 2 minutes. The text
  // has no time zone, so Date reads it in that of the server.
  const waitFor = (slot: string) => Math.ceil((new Date(slot).getTime() - at.now()) / 60_000)
  // OPEN means that the soonest slot is today, not that somebody is in the shop right now. Without
  // any slot the status is CLOSED_TODAY, and the fields about times are left out instead of being
  // sent empty.
  return {
    data: {
      store: { status: soonest?.startsWith(dayOf(at.now())) ? OPEN : CLOSED_TODAY },
      ...(soonest && { nextTakeAwayTimeslot: soonest, minimumTakeAwayWaitingTime: waitFor(soonest) }),
      ...(brought && { nextDeliveryTimeslot: brought, minimumDeliveryWaitingTime: waitFor(brought) }),
      ...at.kinds,
    },
  }
})

/** A store for a kind of order, as long as it takes one. */
function storeRecord(to: Instance, id: number, type: number, zone?: Zone) {
  // Answers a list of one or of none, so that callers can use flatMap and the stores that take no
  // order just fall out.
  const at = kitchen(to)
  const shop = storeOf(to, id)
  const next = nextSlot(to, id, zone)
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
      selforderAction: actionOf(id, type),
    },
  ]
}

const KINDS = {
  preorder: CartType.counter,
  takeaway: CartType.takeAway,
  'table-order': CartType.table,
  wishlist: CartType.wishlist,
}
// Each key is the end of a path. Delivery is missing because it needs a place and has its own
// service below.
for (const [kind, type] of Object.entries(KINDS))
  api('GET', `out/stores/${kind}`, 'anybody', ({ storeId }, to) => {
    const { stores, hasStoreGroups } = kitchen(to)
    // Without a storeId all the stores are asked.
    const asked = stores.filter(({ id }) => !storeId || sameId(id, storeId))
    const list = asked.flatMap(({ id }) => storeRecord(to, id, type))
    if (!hasStoreGroups) return { data: { list } }
    // A Set keeps the order of first appearance, so the towns come in the order of the stores.
    // Only towns with a store that takes orders are there, as they are drawn from the list already
    // made.
    const towns = [...new Set(list.map(({ citta }) => citta))].map(town => ({
      description: town,
      stores: list.filter(({ citta }) => citta === town),
    }))
    return { data: { list: towns, enableStoreGroupsInSelforder: 1, selforderStoreGroupsColumnNumber: 1 } }
  })

/** What she is told before she chooses: what the way costs, and from how much on we come. */
function termsOf({ fee, freeFrom, minimum, point }: Zone) {
  const [title, name] = point ? ['Ci vediamo lì', 'Portarlo fino al punto di ritiro'] : ['Veniamo noi', 'La consegna']
  // The amounts are in cents. A fee of 0 drops the threshold as well, since there is nothing to be
  // freed from.
  const way = fee ? `${name} costa <b>${money(fee)}</b>, gratis da ${money(freeFrom)}.` : `${name} è gratis.`
  return `<h2>${title}</h2><p>${way} L’ordine minimo è di <b>${money(minimum)}</b>.</p>`
}

/**
 * The first place is filled with the zone's name, the second with the road and number of its
 * pickup point.
 */
const WARNING = 'Alla tua porta non arriviamo, ma qui vicino sì: ti aspettiamo a “%1%”, %2%. Va bene lo stesso?'

function deliveryStore(zone: Zone, to: Instance) {
  const { id, storeId, point } = zone
  const address = point && `${point.road} ${point.houseNumber}`
  // The zone is passed on, so the slot shown is one for this delivery. In matchedZoneObject the
  // point is spread first, so that the id of the zone wins over one that the point may carry.
  return storeRecord(to, storeId, CartType.delivery, zone).map(store => ({
    ...store,
    promoMessage: termsOf(zone),
    matchedZone: id,
    matchedZoneObject: {
      ...point,
      id,
      isPickupPoint: point ? 1 : 0,
      ...(point && { pickupPointWarningMessage: WARNING.replace('%1%', zone.name).replace('%2%', address ?? '') }),
    },
  }))
}

/** The stores that deliver to a place, each by its first zone there. */
api('GET', 'out/stores/delivery', 'anybody', (fields, to) => {
  const spot = spotOf(fields)
  // Only the first zone of each store passes: for zones of stores 1, 1 and 2 those at places 0 and
  // 2 are kept. So the order in which zonesAt answers decides which terms apply. The search runs
  // over the whole list, not over what has passed so far.
  const zones = (spot ? zonesAt(spot, to) : []).filter(
    ({ storeId }, i, all) =>
      (!fields.storeId || sameId(storeId, fields.storeId)) && all.findIndex(one => one.storeId === storeId) === i,
  )
  const list = zones.flatMap(zone => deliveryStore(zone, to))
  // An unknown place, a place outside the zones and stores without a free slot all end here, as an
  // error and not as an empty list.
  if (!list.length) throw nobodyDelivers()
  return { data: { list } }
})

api('GET', 'out/selforder/pickup-points', 'anybody', (_, to) => ({
  data: {
    list: kitchen(to).zones.flatMap(({ id, name, point }) => {
      // Zones that deliver to the door have no point and are skipped.
      if (!point) return []
      // The message goes out under another name, and the one for the checkout is held back. The
      // rest of the point is its address.
      const { message: pickupPointMessage, checkoutMessage, ...address } = point
      return [{ id, name, ...address, pickupPointMessage }]
    }),
  },
}))

/** The table that a code belongs to. Its store need not be known. */
api('GET', 'out/table/by-guid', 'anybody', ({ guid }, to) => {
  const { storeId, guid: known } = findTable(guid, to)
  // Checked by the guid of the table found, not by the one that was sent.
  checkTable(known, to)
  // A store without a free slot gives an empty list, and 'store' is then undefined.
  const [store] = storeRecord(to, storeId, CartType.table)
  return { data: { store } }
})
