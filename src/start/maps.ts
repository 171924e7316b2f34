import { env } from '../kernel/env'
import { option } from '../kernel/texts'

const READY = 'carica_mappa3'

let loading: Promise<void> | undefined

/** Loads the online maps, once a run and only when a screen needs them. After a failure the next call tries again. */
export function getGoogleMapAPI(): Promise<void> {
  loading ??= new Promise<void>((resolve, reject) => {
    const key = option('googleApiKey')
    if (!key || !env.GOOGLE_MAPS_URL) return reject(new Error('this shop has no online maps'))
    // The maps call back by a global name.
    Object.assign(window, { [READY]: resolve })
    const query = new URLSearchParams({ v: '3.exp', libraries: 'geometry,places', key, callback: READY })
    const script = document.createElement('script')
    script.src = `${env.GOOGLE_MAPS_URL}?${query}`
    script.onerror = () => reject(new Error('the online maps did not come'))
    document.head.append(script)
  }).catch(error => {
    loading = undefined
    throw error
  })
  return loading
}
