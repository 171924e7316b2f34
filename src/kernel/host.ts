import type { Host } from '../../host/types'

/** The device, when the content runs as the installed app; the web version has none. */
export const host = (): Host | undefined => (typeof window === 'undefined' ? undefined : window.host)

/** For code that only the app reaches. */
export function device(): Host {
  const found = host()
  if (!found) throw new Error('there is no device in the web version')
  return found
}
