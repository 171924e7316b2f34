import { ialert } from '../kernel/dialogs'
import { on } from '../kernel/signals'
import { l, option } from '../kernel/texts'
import type { View } from '../nav/view'
import { getCurrentPosition, nearestFirst, type Point } from '../widgets/geo'
import { Pulsante } from '../widgets/pulsante'
import { SelforderGetDeliveryAddressController } from './getAddress'
import type { AddressParams } from './insertAddress'
import type { Position } from './records'

/** Where a customer says that she is, as long as the app runs: her device does not tell. */
let takeAwayAddress: Position | undefined
on('customerGone', () => {
  takeAwayAddress = undefined
})

/** Where the customer is: her device tells it, or she does. Nothing comes back when she does not want to. */
async function whereSheIs(view: View, more: AddressParams): Promise<Point | undefined> {
  // Nothing is blocked meanwhile: the browser's question may stay without an answer.
  const position = await view.live(getCurrentPosition().catch(() => undefined))
  if (position) return { lat: position.coords.latitude, lon: position.coords.longitude }
  if (takeAwayAddress) return takeAwayAddress.geocodedAddress
  void ialert(l.selforder_cant_retreive_location)
  const controller = new SelforderGetDeliveryAddressController()
  const asked = controller.createNewAddress<Position>({
    ...{ hideDestinationName: true, askForApartment: false, askForDoorbell: false, askForFloor: false },
    ...{ ...more, retreiveMethod: 'address' },
  })
  const answer = await view.live(asked)
  if (!answer.outcome) return undefined
  takeAwayAddress = answer.address
  await controller.close()
  return answer.address.geocodedAddress
}

export const NearestButton = ({ azione }: { azione(): unknown }) => (
  <Pulsante class="secondario" azione={azione}>
    <i class="fa fa-location-arrow" /> {l.find_nearest}
  </Pulsante>
)

export type Placed<T> = T & { distanza?: number; hidden?: boolean }

/** The nearest first, and what is too far away hidden. Nothing comes back when it stays unknown where the customer is. */
export async function findNearest<T extends object>(
  view: View,
  all: T[],
  placeOf: (one: T) => unknown,
  more: AddressParams = {},
): Promise<Placed<T>[] | undefined> {
  const at = await whereSheIs(view, more)
  if (!at) return undefined
  const coords = { latitude: at.lat, longitude: at.lon } as GeolocationCoordinates
  const limit = Number(option('takeAwayDistanceLimit'))
  const copies: Placed<T>[] = all.map(one => ({ ...one }))
  const sorted = nearestFirst(copies, placeOf, { coords }).map(one => ({
    ...one,
    hidden: !!limit && Number(one.distanza) > limit,
  }))
  const isPlaced = ({ distanza = 0 }: Placed<T>) => distanza > 0
  return [...sorted.filter(isPlaced), ...sorted.filter(one => !isPlaced(one))]
}
