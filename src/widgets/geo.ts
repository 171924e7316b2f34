import { apri_ext } from '../kernel/browserFlow'
import { htmlAlert } from '../kernel/dialogs'
import { env } from '../kernel/env'
import { arrotonda } from '../kernel/format'
import { host } from '../kernel/host'
import { recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { amount, record, text, words } from '../kernel/records'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { exception } from '../kernel/util'
import { type GeocodeRequest, type GeocodeResult, geocode } from './mapsKit'

export type Point = { lat: number; lon: number }

/** Reads "44.4938, 11.3426", as the shop's records name places. */
export function toPoint(text: unknown): Point | undefined {
  const [lat, lon] = String(text ?? '')
    .split(',')
    .map(Number.parseFloat)
  return Number.isFinite(lat) && Number.isFinite(lon) ? { lat, lon } : undefined
}

export type GeocodedAddress = Point & {
  houseNumber?: string
  road?: string
  city?: string
  province?: string
  nation?: string
  postalCode?: string
  formattedAddress: string
}

const readGeocode = record({
  result: record<GeocodedAddress>({
    lat: amount,
    lon: amount,
    houseNumber: text,
    road: words,
    city: words,
    province: words,
    nation: words,
    postalCode: text,
    formattedAddress: words,
  }),
})

/** One of the three; the address counts before the place, and the place before the point. */
export type GeocodeParams = {
  address?: string
  /** From the place predictions of the online maps. */
  placeId?: string
  lat?: number | string
  lon?: number | string
}

const FIX_MS = 10_000

/** One fix. Rejects with the platform's error, or with nothing on a platform without positions. */
export const getCurrentPosition = () =>
  new Promise<GeolocationPosition>((resolve, reject) => {
    if (!navigator.geolocation) return reject()
    navigator.geolocation.getCurrentPosition(resolve, reject, {
      enableHighAccuracy: true,
      ...(host() && { timeout: FIX_MS }),
    })
  })

/** Says what the position is for, before the system asks. Resolves with the tap on "Ok"; there is no other way out. */
export const showLocationPermissionPrompt = () =>
  htmlAlert(
    `<i class="fa fa-location-arrow fa-3x"></i><p>${state.GRUPPO?.mess_info_gps || l.position_purpose}</p>
    <p><button class="pulsante" style="width:80%">Ok</button></p>`,
    false,
  )

const EARTH_RADIUS = 6_371_000
const radians = (degrees: number) => (degrees * Math.PI) / 180

/** In metres, along the surface. */
export function LatLongDistance(
  lat1: number | string,
  lon1: number | string,
  lat2: number | string,
  lon2: number | string,
): number {
  const from = radians(Number(lat1))
  const to = radians(Number(lat2))
  const a =
    Math.sin((to - from) / 2) ** 2 +
    Math.cos(from) * Math.cos(to) * Math.sin(radians(Number(lon2) - Number(lon1)) / 2) ** 2
  // Between opposite points `a` may come out a little over 1.
  return EARTH_RADIUS * 2 * Math.atan2(Math.sqrt(a), Math.sqrt(Math.max(0, 1 - a)))
}

export function humanDistance(metres: number | string): string {
  const distance = Number(metres)
  return distance >= 1000 ? `${arrotonda(distance / 1000, 2)} km` : `${arrotonda(distance)} m`
}

/** Notes each one's distance. Those that stand nowhere get -1 and come last. */
export function nearestFirst<T extends { distanza?: number }>(
  items: T[],
  placeOf: (item: T) => unknown,
  { coords }: Pick<GeolocationPosition, 'coords'>,
): T[] {
  for (const item of items) {
    const place = toPoint(placeOf(item))
    item.distanza = place ? LatLongDistance(place.lat, place.lon, coords.latitude, coords.longitude) : -1
  }
  const byDistance = ({ distanza = -1 }: T) => (distanza < 0 ? Number.MAX_VALUE : distanza)
  return [...items].sort((one, other) => byDistance(one) - byDistance(other))
}

function toRequest({ address, placeId, lat, lon }: GeocodeParams): GeocodeRequest {
  if (address) return { address }
  if (placeId) return { placeId }
  return { location: { lat: Number.parseFloat(String(lat)), lng: Number.parseFloat(String(lon)) } }
}

/** Asks the online maps. Rejects with an exception record, which tells "not found" from all other failures. */
export async function geocodeFromParams(params: GeocodeParams): Promise<GeocodedAddress> {
  const result = await geocode(toRequest(params)).catch(reason => {
    throw exception(reason === 'ZERO_RESULTS' ? l.selforder_cant_find_address : l.controlla_connessione)
  })
  return convertGeocodeResult(result)
}

/** A later component overwrites an earlier one. */
export function convertGeocodeResult(result: GeocodeResult): GeocodedAddress {
  if (!result.address_components) throw exception('Error in parsing geocode result: no address_components provided')
  const { location } = result.geometry
  const address: GeocodedAddress = {
    formattedAddress: result.formatted_address,
    lat: Number(location.lat()),
    lon: Number(location.lng()),
  }
  for (const { types, long_name, short_name } of result.address_components) {
    const is = (type: string) => types.includes(type)
    if (is('street_number')) address.houseNumber = long_name
    if (is('route')) address.road = long_name
    if (is('locality') || is('administrative_area_level_3')) address.city = long_name
    if (is('administrative_area_level_2')) address.province = short_name
    if (is('country')) address.nation = long_name
    if (is('postal_code')) address.postalCode = long_name
  }
  return address
}

/** "44.4938,11.3426" */
export async function daIndirizzo_aCoordinate(address: string): Promise<string> {
  const { location } = (await geocode({ address })).geometry
  return `${location.lat()},${location.lng()}`
}

export const daCoordinate_aIndirizzo = async (lat: number | string, lon: number | string): Promise<string> =>
  (await geocode(toRequest({ lat, lon }))).formatted_address

/** Asks the shop's server. Fields of an address that is already known may come along. */
export const geocodeFromParamsUsingServer = async (
  params: GeocodeParams & Partial<Omit<GeocodedAddress, keyof Point>>,
): Promise<GeocodedAddress> => readGeocode(recordOf(await zeltoServerGet('out/geocode', params))).result

const system = () => host()?.device.platform ?? navigator.userAgent
const isAndroid = () => /android/i.test(system())

/** Phones have a maps app that shows the way, desktop browsers have none. */
export const hasNavigator = () => isAndroid() || /iphone|ipad|^ios$/i.test(system())

/** Hands a destination to the maps app; `geo` is its form for Android. */
export function openNavigator(destination: string, geo = destination) {
  if (hasNavigator()) apri_ext(isAndroid() ? `geo://${geo}` : `${env.IOS_MAPS_URL}?daddr=${destination}`)
}
