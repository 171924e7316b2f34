import type { Facebook, FacebookProfile, FacebookStatus } from '../../host/types'
import { env } from '../kernel/env'
import { loadScript, once } from '../kernel/script'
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

/** Facebook in a browser, loaded once a run and only where the shop has it. */
export const facebookInBrowser = once(async () => {
  const appId = option('id_app_facebook')
  if (!appId) throw new Error('this shop has no Facebook app')
  await loadScript(env.FACEBOOK_SDK_URL)
  if (!window.FB) throw new Error('no Facebook')
  window.FB.init({ appId, version: 'v2.9' })
  return adapt(window.FB)
})

const adapt = (sdk: FacebookSdk): Facebook => ({
  status: () => new Promise(resolve => sdk.getLoginStatus(resolve)),
  login: permissions => new Promise(resolve => sdk.login(resolve, { scope: permissions.join(',') })),
  profile: (_userID, fields) =>
    new Promise((resolve, reject) =>
      sdk.api('/me', { fields }, answer => (answer.error ? reject(answer.error) : resolve(answer))),
    ),
  share: href =>
    new Promise((resolve, reject) =>
      sdk.ui({ method: 'share', href }, answer => (answer && !answer.error_message ? resolve(answer) : reject(answer))),
    ),
})
