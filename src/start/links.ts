import { state } from '../kernel/state'
import { apri } from '../nav/pages'

const SHARE_LINK_MS = 500

export const haveToOpenDeepLinkOnWebPlatform = () => state.sharing_link === 'si'

function titleOf(menu: string) {
  try {
    return decodeURI(menu.replaceAll('%20', ' '))
  } catch {
    return undefined
  }
}

/** Opens the page that the address of the web version asks for; once, unless the link says that it stays. */
export function openDeepLinkOnWebPlatform(forced = false) {
  if (!state.EMULATORE || !(forced || haveToOpenDeepLinkOnWebPlatform())) return
  const { apri: page, menu, persistent_home } = state.MAIN_REQUEST
  if (!page) return
  if (persistent_home !== '1') state.sharing_link = ''
  setTimeout(() => apri(page.replaceAll('ECMMRCL', '&'), menu ? titleOf(menu) : undefined), SHARE_LINK_MS)
}
