import { addressFields } from '../cart/answers'
import type { Address, Id } from '../cart/types'
import { id, idOrNone, list, optional, type Read, record, text, words } from '../kernel/records'
import type { GeocodedAddress } from '../widgets/geo'

/** An address with everything that somebody who brings something has to know. */
export type DeliveryAddress = GeocodedAddress & {
  floor: string
  apartment: string
  doorbell: string
  /** What the customer calls it. */
  description: string
  deliveryZone?: Id
  changed: true
  /** She has typed it, and the map does not know it. */
  forcedHouseNumber?: true
}

/** One that the customer has saved. */
export type Destination = Partial<DeliveryAddress> & {
  id?: Id
  destinationId?: Id
  /** Saved in this moment. */
  isNew?: boolean
}

const readDestination: Read<Destination> = record({
  ...addressFields,
  id: optional(id),
  description: text,
  formattedAddress: words,
  deliveryZone: idOrNone,
})
export const readDestinations = record({ list: list(readDestination) })
export const readSaved = record({ destination: optional(readDestination) })

/** "Via Roma 12, Bologna, 40124" */
export function getFullAddress({ road, houseNumber, city, postalCode }: Address): string {
  const street = [road, houseNumber].filter(Boolean).join(' ')
  return [street, ...[city, postalCode].filter(Boolean)].join(', ')
}

/** What the open cart is told of a new address. */
export function sentAddress(address: Destination) {
  const { road, houseNumber, city, province, nation, postalCode, lat, lon, deliveryZone } = address
  const { floor, doorbell, apartment } = address
  return {
    ...{ road, houseNumber, city, province, nation, postalCode, lat, lon, floor, doorbell, apartment },
    ...{ deliveryZone, deliveryZoneId: deliveryZone },
  }
}

/** For who only asks where somebody is. */
export type Position = { geocodedAddress: GeocodedAddress }
