import { env } from '../kernel/env'
import { loadScript, once } from '../kernel/script'
import { l, option } from '../kernel/texts'
import { exception } from '../kernel/util'

/** What the app uses of the online maps. */
interface OnlineMaps {
  Geocoder: new () => {
    geocode(request: GeocodeRequest, answer: (results: GeocodeResult[] | null, status: string) => void): unknown
  }
  places?: {
    AutocompleteService: new () => {
      getPlacePredictions(
        request: PlacesRequest,
        answer: (found: PlacePrediction[] | null, status: string) => void,
      ): unknown
    }
  }
}

export type PlacesRequest = {
  input: string
  types?: string[]
  /** Places around it come first; in metres. */
  locationBias?: { center: { lat: number; lng: number }; radius: number }
}
export type PlacePrediction = { description: string; place_id: string }

export type GeocodeRequest = { address: string } | { placeId: string } | { location: { lat: number; lng: number } }

export interface GeocodeResult {
  address_components?: { types: string[]; long_name: string; short_name: string }[]
  formatted_address: string
  geometry: { location: { lat(): number; lng(): number } }
}

declare global {
  interface Window {
    google?: { maps: OnlineMaps }
  }
}

const READY = 'carica_mappa3'

/** Loads the online maps, once a run and only when a screen needs them. */
export const getGoogleMapAPI = once(async () => {
  const key = option('googleApiKey')
  if (!key || !env.GOOGLE_MAPS_URL) throw exception(l.servizio_non_disponibile)
  const query = new URLSearchParams({ v: '3.exp', libraries: 'geometry,places', key, callback: READY })
  await loadScript(`${env.GOOGLE_MAPS_URL}?${query}`, READY)
})

/** The best match. Rejects with "ZERO_RESULTS" when there is none, with another word for every other failure. */
export async function geocode(request: GeocodeRequest): Promise<GeocodeResult> {
  await getGoogleMapAPI()
  return new Promise((resolve, reject) => {
    const maps = window.google?.maps as OnlineMaps
    const answer = new maps.Geocoder().geocode(request, (results, status) => {
      if (status === 'OK' && results?.[0]) resolve(results[0])
      else reject(status === 'OK' ? 'ZERO_RESULTS' : status)
    })
    // Newer maps answer with a promise as well, which fails for itself.
    Promise.resolve(answer).catch(() => {})
  })
}

/** What an address that is being typed may become. Where the maps find nothing, or do not want to, there is none. */
export async function placePredictions(request: PlacesRequest): Promise<PlacePrediction[]> {
  await getGoogleMapAPI()
  const places = window.google?.maps.places
  if (!places) throw new Error('these maps know no places')
  return new Promise(resolve => {
    const answer = new places.AutocompleteService().getPlacePredictions(request, (found, status) => {
      if (status !== 'OK') console.warn('place predictions', status)
      resolve((status === 'OK' && found) || [])
    })
    Promise.resolve(answer).catch(() => {})
  })
}
