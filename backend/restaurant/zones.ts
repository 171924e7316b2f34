import { isWithin } from '../../src/kernel/area'
import { CartType } from '../../src/kernel/enums'
import { sameId } from '../../src/kernel/util'
import { findDoor } from '../map/geocoder'
import type { Spot } from '../map/places'
import { type Instance, Refusal } from '../server/registry'
import type { Zone } from '../shop/zones'
import { kitchen, type StoredCart } from './kitchen'

type Fields = Record<string, unknown>

export function spotOf({ lat, lon }: Fields): Spot | undefined {
  const spot = [lat, lon].map(text => (text === '' || text == null ? Number.NaN : Number(text))) as Spot
  return spot.every(Number.isFinite) ? spot : undefined
}

/** Who comes to the door comes first, except where a meeting point itself is asked about. */
export function zonesAt([lat, lon]: Spot, to: Instance): Zone[] {
  const found = kitchen(to).zones.filter(({ area }) => isWithin([lat, lon], area))
  const rank = ({ point }: Zone) => (point ? (point.lat === lat && point.lon === lon ? 0 : 2) : 1)
  return found.sort((one, other) => rank(one) - rank(other))
}

export const nobodyDelivers = () =>
  new Refusal('Fin lì non arriviamo ancora. Prova un altro indirizzo, o vieni a prenderlo in negozio.', 28, {
    messageTitle: 'Troppo lontano',
    errorMessageTitle: 'Troppo lontano',
  })

/** Where the rider goes: whatever an app says of its place, an address lies where the map has it. */
function doorOf({ road, houseNumber, postalCode, city }: Fields): Spot | undefined {
  const found = findDoor(`${road ?? ''} ${houseNumber ?? ''}, ${postalCode ?? ''} ${city ?? ''}`)
  return found && [found.lat, found.lon]
}

/** The zone of a delivery. A meeting point is chosen by its id; any other zone follows from where the address lies. */
export function zoneFor(fields: Fields, { storeId, type }: Pick<StoredCart, 'storeId' | 'type'>, to: Instance) {
  if (type !== CartType.delivery) return undefined
  const own = (zone: Zone) => zone.storeId === storeId
  const chosen = kitchen(to).zones.find(({ id }) => sameId(id, fields.deliveryZoneId ?? fields.deliveryZone))
  if (chosen?.point && own(chosen)) return chosen
  if (!spotOf(fields)) return undefined
  const door = doorOf(fields)
  const zone = door && zonesAt(door, to).find(own)
  if (!zone) throw nobodyDelivers()
  return zone
}
