import { backup_path } from '../kernel/files'
import { nocache } from '../kernel/http'
import { webserviceAsync } from '../kernel/legacy'
import { state } from '../kernel/state'
import { isOn, option } from '../kernel/texts'
import { isWebPage } from '../kernel/util'
import { type Colour, readable } from './contrast'

/** The colours of text, each with the grounds that it stands on. */
const TEXTS = [
  ...['--testo', '--testo2', '--titolo', '--accento', '--link'].map(text => [text, '--colore', '--scheda']),
  ['--testo-pulsante', '--pulsante'],
  ['--testo-header', '--colore2'],
]

/** A shop picks its colours by their looks: where text could not be read in one, it takes the nearest shade that can. */
function keepReadable() {
  const paint = document.createElement('canvas').getContext('2d', { willReadFrequently: true })
  if (!paint) return
  const probe = document.body.appendChild(document.createElement('i'))
  const read = (name: string) => {
    probe.style.color = `var(${name})`
    paint.fillStyle = getComputedStyle(probe).color
    paint.fillRect(0, 0, 1, 1)
    return [...paint.getImageData(0, 0, 1, 1).data.slice(0, 3)] as Colour
  }
  for (const [text, ...grounds] of TEXTS) {
    const own = read(text)
    const shade = readable(own, grounds.map(read))
    if (String(shade) !== String(own)) document.documentElement.style.setProperty(text, `rgb(${shade})`)
  }
  probe.remove()
}

/** Adds the shop's style rules, from the saved copy first. Without them the app keeps its own colours. */
export async function loadTheme() {
  try {
    const { responseText } = await webserviceAsync('app_tema.css.php', { pid: state.GRUPPO?.pid }, { backup: 3 })
    // A network's sign-in page is no style.
    if (isWebPage(responseText)) return
    // Only in front of everything else may a sheet bring in others.
    const [others] = /^(\s*@(import|charset)[^;]*;)*/.exec(responseText) as RegExpExecArray
    const style = document.createElement('style')
    style.textContent = `${others}@layer theme {${responseText.slice(others.length)}}`
    document.body.append(style)
    keepReadable()
  } catch {
    console.warn('the theme did not come')
  }
}

/** A picture that the shop put into one of its options, as a background: from the device when it is kept there. */
export function backgroundStyle(picture: string, kind: string) {
  const address = option(picture)
  if (!address) return undefined
  return {
    backgroundImage: `url(${JSON.stringify(nocache(backup_path(address), 1))})`,
    backgroundSize: isOn(kind) ? 'cover' : undefined,
  }
}
