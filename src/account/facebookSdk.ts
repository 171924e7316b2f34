/*
 * Adds the script at env.FACEBOOK_SDK_URL to the page and wraps its callback functions in
 * promises. A call to facebookInBrowser waits for window.FB, runs init on it and only then hands
 * out the adapter. Later calls share that promise through `loading`.
 */
import type { Facebook, FacebookProfile, FacebookStatus } from '../../host/types'
import { env } from '../kernel/env'
import { option } from '../kernel/texts'

/** What the app uses of Facebook's script for web pages. */
interface FacebookSdk {
  init(options: { appId: string; version: string }): void
  getLoginStatus(answer: (status: FacebookStatus) => void): void
  login(answer: (result: unknown) => void, options: { scope: string }): void
  api(path: string, fields: { fields: string }, answer: (profile: FacebookProfile & { error?: unknown }) => void): void
  ui(dialog: { method: 'share'; href: string }, answer: (result?: { error_message?: string } | null) => void): void
}

declare global {
  interface Window {
    FB?: FacebookSdk
  }
}

const TIMEOUT_MS = 15_000

let loading: Promise<Facebook> | undefined

/** Facebook in a browser, loaded once a run and only where the shop has it. After a failure the next call tries again. */
export function facebookInBrowser(): Promise<Facebook> {
  loading ??= new Promise<Facebook>((resolve, reject) => {
    const appId = option('id_app_facebook')
    if (!appId) return reject(new Error('this shop has no Facebook app'))
    const script = document.createElement('script')
    script.src = env.FACEBOOK_SDK_URL
    script.onload = () => {
      if (!window.FB) return reject(new Error('no Facebook'))
      window.FB.init({ appId, version: 'v2.9' })
      resolve(adapt(window.FB))
    }
    script.onerror = reject
    document.head.append(script)
    // Once the promise has settled this late reject does nothing, so the timer needs no clearing.
    setTimeout(reject, TIMEOUT_MS)
  }).catch(error => {
    // Runs after the assignment above, even when the app id is missing. Without it later callers
    // would get the same old rejection.
    loading = undefined
    throw error
  })
  return loading
}

const adapt = (sdk: FacebookSdk): Facebook => ({
  status: () => new Promise(resolve => sdk.getLoginStatus(resolve)),
  login: permissions => new Promise(resolve => sdk.login(resolve, { scope: permissions.join(',') })),
  // The user id is ignored: '/me' stands for whoever is signed in.
  profile: (_userID, fields) =>
    new Promise((resolve, reject) =>
      sdk.api('/me', { fields }, answer => (answer.error ? reject(answer.error) : resolve(answer))),
    ),
  // A null or undefined answer counts as a failure, and the rejection then carries that value
  // instead of an Error.
  share: href =>
    new Promise((resolve, reject) =>
      sdk.ui({ method: 'share', href }, answer => (answer && !answer.error_message ? resolve(answer) : reject(answer))),
    ),
})
