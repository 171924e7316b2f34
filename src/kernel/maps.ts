import { env } from './env'
import { option } from './texts'

/** What the app uses of the online maps. */
interface OnlineMaps {
  Geocoder: new () => {
    geocode(request: GeocodeRequest, answer: (results: GeocodeResult[] | null, status: string) => void): unknown
  }
}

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
const TIMEOUT_MS = 15_000

let loading: Promise<void> | undefined

/** Loads the online maps, once a run and only when a screen needs them. After a failure the next call tries again. */
export function getGoogleMapAPI(): Promise<void> {
  loading ??= new Promise<void>((resolve, reject) => {
    const key = option('googleApiKey')
    if (!key || !env.GOOGLE_MAPS_URL) return reject(new Error('this shop has no online maps'))
    const fail = () => reject(new Error('the online maps did not come'))
    // The maps call back by a global name.
    Object.assign(window, { [READY]: resolve })
    const query = new URLSearchParams({ v: '3.exp', libraries: 'geometry,places', key, callback: READY })
    const script = document.createElement('script')
    script.src = `${env.GOOGLE_MAPS_URL}?${query}`
    script.onerror = fail
    document.head.append(script)
    setTimeout(fail, TIMEOUT_MS)
  }).catch(error => {
    loading = undefined
    throw error
  })
  return loading
}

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
