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
    const colours = import('./colours')
    const look = (name: string) => colours.then(({ pictureIn }) => pictureIn(pictureOf(name)))
    const [{ responseText }, { takeColours }, page, header] = await Promise.all([
      webserviceAsync('app_tema.css.php', { pid: state.GRUPPO?.pid }, { backup: 3 }),
      colours,
      isDarkModeEnabled() ? undefined : look('texture'),
      look('texture_header'),
    ])
    // A network's sign-in page is no style.
    if (isWebPage(responseText)) return
    // Only in front of everything else may a sheet bring in others.
    const [others] = /^(\s*@(import|charset)[^;]*;)*/.exec(responseText) as RegExpExecArray
    // A colour that insists could not be mended.
    const rules = responseText.slice(others.length).replace(/((?:color|background)\s*:[^;}]*)!\s*important/gi, '$1')
    const style = document.createElement('style')
    style.textContent = `${others}@layer theme.shop {${rules}}`
    document.body.append(style)
    takeColours({ '--colore': page, '--colore2': header })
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
