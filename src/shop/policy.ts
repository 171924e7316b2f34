import { isSecure } from '../../host/content'
import { env } from '../kernel/env'

/** Where programs come from beside the app's own address: the server's pages, and the kits of others. */
function sources({ ROOT_APP_REMOTA, GOOGLE_MAPS_URL, PIXEL_URL, FACEBOOK_SDK_URL } = env) {
  // A kit fetches its parts from the whole of its host.
  const kits = [GOOGLE_MAPS_URL, PIXEL_URL, FACEBOOK_SDK_URL]
    .filter(Boolean)
    .map(address => new URL(address, document.baseURI).origin)
  return [ROOT_APP_REMOTA, ...new Set(kits)].filter(isSecure)
}

/**
 * From here on the page runs no script of any other address, and none that stands in markup. The build's settings name
 * the addresses, so the policy can only come with them; nothing from outside is on the page before.
 */
export function keepPolicy() {
  const meta = document.createElement('meta')
  meta.httpEquiv = 'Content-Security-Policy'
  meta.content = `script-src 'self' ${sources().join(' ')}; object-src 'none'; base-uri 'self'`
  document.head.append(meta)
  // An element is a global by its id, unless the name is taken: one in a text must not stand for the device.
  const { host, shell, analytics, fbq, google, FB } = window
  Object.assign(window, { host, shell, analytics, fbq, google, FB })
}
