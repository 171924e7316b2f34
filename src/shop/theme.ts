import { backup_path } from '../kernel/files'
import { nocache } from '../kernel/http'
import { webserviceAsync } from '../kernel/legacy'
import { isDarkModeEnabled } from '../kernel/metrics'
import { state } from '../kernel/state'
import { isOn, option } from '../kernel/texts'
import { isWebPage } from '../kernel/util'

/** A picture that the shop put into one of its options, from the device when it is kept there. */
function pictureOf(name: string) {
  const address = option(name)
  return address && nocache(backup_path(address), 1)
}

/** Adds the shop's style rules, from the saved copy first. Without them the app keeps its own colours. */
export async function loadTheme() {
  try {
    const reader = import('./colours')
    const { responseText } = await webserviceAsync('app_tema.css.php', { pid: state.GRUPPO?.pid }, { backup: 3 })
    // A network's sign-in page is no style.
    if (isWebPage(responseText)) return
    const { takeTheme } = await reader
    await takeTheme(responseText, {
      '--colore': isDarkModeEnabled() ? '' : pictureOf('texture'),
      '--colore2': pictureOf('texture_header'),
    })
  } catch {
    console.warn('the theme did not come')
  }
}

/** The same picture as a background. */
export function backgroundStyle(picture: string, kind: string) {
  const address = pictureOf(picture)
  if (!address) return undefined
  return {
    backgroundImage: `url(${JSON.stringify(address)})`,
    backgroundSize: isOn(kind) ? 'cover' : undefined,
  }
}
