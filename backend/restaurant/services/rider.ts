/*
 * Tells the app where the rider is, reckoned from the clock alone: nothing here receives a real
 * position. The service looks for a purchase from a shop window first and then for an order of the
 * kitchen, and hands the store, the door and the due time of either to the same reckoning. A
 * purchase also gets its latest step and its minutes.
 */
import { dayOf, timeOf } from '../../common/clock'
import { findDoor } from '../../map/geocoder'
import type { Spot } from '../../map/places'
import type { Instance } from '../../server/registry'
import { storeOf } from '../../server/stores'
import { legacy } from '../../service'
import type { Purchase } from '../../window/purchase'
import { findPurchase, stepsOf } from '../../window/purchases'
import { askedBy } from '../asked'
import { kitchen } from '../kitchen'
import { dueOf, ON_THE_WAY, ordersOf } from '../orders'
import { spotOf } from '../zones'

/** Where the rider is: on a straight way from the store to the customer. */
function positionOf(storeId: number | undefined, door: Spot | undefined, due: number, to: Instance) {
  const [lat = '', lon = ''] = storeOf(to, storeId ?? 0)?.gps_coordinate?.split(',') ?? []
  const store = spotOf({ lat, lon })
  // Both ends of the way must be known, or there is no position to tell.
  if (!door || !store) return { esito: false }
  const now = kitchen(to).now()
  // Runs from 0, when the rider leaves, to 1, when the order is due. If ON_THE_WAY were 20
  // minutes, 5 minutes before the due time would give 15 / 20 = 0.75.
  const way = (now - due + ON_THE_WAY) / ON_THE_WAY
  // Held between 0 and 1, so that the rider waits at the store before and stays at the door after.
  // The unbounded value is still needed below, where less than 0 hides the marker.
  const part = Math.min(1, Math.max(0, way))
  // Latitude and longitude are moved by the same share, each from the store towards the door.
  const [latitude, longitude] = store.map((from, axis) => from + part * (door[axis] - from))
  return {
    esito: true,
    nascondiMarkerFattorino: way < 0,
    posizione: { lat: latitude, lon: longitude, ultimoAggiornamento: `${dayOf(now)} ${timeOf(now)}` },
  }
}

const minutes = (ms: number) => Math.round(ms / 60_000)

/** Of an order from a shop window, for as long as it is on its way. */
function purchasePosition(one: Purchase, to: Instance) {
  const { time, due, address, storeId } = one
  const now = kitchen(to).now()
  const stato = stepsOf(one, to).at(-1)?.name
  // The address is looked up only until the order is due. After that there is no door and so no
  // position, but the step and the minutes are still answered.
  const found = now < due && address ? findDoor(address) : undefined
  // The minutes left go below zero once the order is late: 3 minutes past the due time give -3,
  // and 'ritardo' is true.
  return {
    ...positionOf(storeId, found && [found.lat, found.lon], due, to),
    stato,
    consegna: {
      ritardo: now > due,
      mancante: minutes(due - now),
      passato: minutes(now - time),
      totale: minutes(due - time),
    },
  }
}

legacy('ordine_recupera_posizione.php', 'anybody', ({ ordine, uuid }, to, who) => {
  const purchase = findPurchase(ordine, who, to)
  if (purchase) return purchasePosition(purchase, to)
  // Searched only among the orders of the asker, known by sign-in or by the device's uuid.
  const order = ordersOf(askedBy(who, { deviceUuid: uuid }, to), to).find(({ id }) => String(id) === ordine)
  return order ? positionOf(order.cart.storeId, spotOf(order.cart), dueOf(order), to) : { esito: false }
})
