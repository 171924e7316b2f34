import { iconfirmPromise } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { listsOf, zeltoServerGet } from '../kernel/jsonApi'
import { l, option } from '../kernel/texts'
import { getCurrentPosition, type Point } from '../widgets/geo'
import { type PlacePrediction, placePredictions } from '../widgets/mapsKit'
import { readDestinations } from './records'

/** The addresses that the customer has saved, and where she is. */
export const DestinationService = {
  /** Once it is known, it is so for the whole run. */
  userKnownPosition: undefined as Point | undefined,

  async loadUserPositionIfNeeded() {
    if (this.userKnownPosition) return
    const position = await getCurrentPosition().catch(console.warn)
    if (position) this.userKnownPosition = { lat: position.coords.latitude, lon: position.coords.longitude }
  },

  getList: async () => readDestinations(listsOf(await zeltoServerGet('out/selforder/destinations'))),
}

/** Asks whoever nobody comes to whether she will come to a meeting point. */
export const mayMeet = (warning = '') =>
  iconfirmPromise(warning, capitalize(l.warning), [l.selforder_yes_continue, l.selforder_no_restart])

const NEAR = 20_000

export const MapsService = {
  /** What the customer may mean by what she has typed so far. */
  getPlacesPredictions(input: string): Promise<PlacePrediction[]> {
    const { userKnownPosition: at } = DestinationService
    return placePredictions({
      input,
      ...(!option('skipHouseNumberCheck') && { types: ['address'] }),
      ...(at && { locationBias: { center: { lat: at.lat, lng: at.lon }, radius: NEAR } }),
    })
  },
}
