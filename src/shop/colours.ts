import { wait } from '../kernel/util'
import { type Colour, contrast, isReadable, mix, plainest, readable, WHITE } from './contrast'

/** By which classes a theme tells the app's colours. The first that says anything of one holds. */
const TOLD: [name: string, part: 'color' | 'background', ...classes: string[]][] = [
  ['--colore', 'background', 'colore'],
  ['--testo', 'color', 'colore', 'content-color'],
  ['--colore2', 'background', 'colore2'],
  ['--testo-header', 'color', 'colore2'],
  ['--titolo', 'color', 'colore_titolo_articolo'],
  ['--testo2', 'color', 'colore_testo2'],
  ['--pulsante', 'background', 'colore_pulsante', 'colore_sfondo_pulsante'],
  ['--testo-pulsante', 'color', 'colore_testo_pulsante', 'colore_pulsante'],
  ['--link', 'color', 'colore_testo3'],
  ['--accento', 'color', 'colore_punti'],
  ['--scelto', 'color', 'label_on'],
]

/** The colours of text that the shop has not told are black or white where they cannot be read. */
const PLAIN = ['--testo', '--testo-header', '--testo-pulsante']

/** Nobody would choose it: who inherits it has been told nothing else. */
const NONE = 'rgb(1, 2, 3)'
/** How much lighter a card is than a dark page. */
const LIFT = 0.08
/** Less contrast than this makes one of two grounds. */
const DISTINCT = 1.3

const PICTURE_MS = 1_000

const paint = document.createElement('canvas').getContext('2d', { willReadFrequently: true })

/** What is to be seen, from afar, of a colour or a picture over another colour, which it may let through. */
function seen(...layers: (string | HTMLImageElement)[]) {
  if (!paint) return WHITE
  paint.imageSmoothingQuality = 'high'
  for (const layer of layers) {
    if (typeof layer !== 'string') paint.drawImage(layer, 0, 0, 1, 1)
    else {
      paint.fillStyle = layer
      paint.fillRect(0, 0, 1, 1)
    }
  }
  return [...paint.getImageData(0, 0, 1, 1).data.slice(0, 3)] as Colour
}

/** Nothing when the picture does not come in time, or may only be shown. */
export async function pictureIn(address: string) {
  if (!address) return undefined
  const picture = Object.assign(new Image(), { crossOrigin: 'anonymous', src: address })
  const isThere = picture.decode().then(
    () => true,
    () => false,
  )
  return (await Promise.race([isThere, wait(PICTURE_MS)])) ? picture : undefined
}

/** The colour that a class gives to a text or a ground, if any. */
function colourOf(probe: HTMLElement, className: string, part: 'color' | 'background') {
  probe.className = className
  const { color, backgroundColor, backgroundImage } = getComputedStyle(probe)
  if (part === 'color') return color === NONE ? undefined : color
  return backgroundColor === 'rgba(0, 0, 0, 0)' ? backgroundImage.match(/rgba?\([^)]*\)/)?.[0] : backgroundColor
}

/**
 * Gives the app the colours of the theme's classes. A shop picks them by their looks: where text could not be read in one,
 * it takes the nearest shade that can. Pictures stand in place of some grounds, whose colours nobody has ever seen then.
 */
export function takeColours(pictures: Record<string, HTMLImageElement | undefined>) {
  const root = document.documentElement.style
  const put = (name: string, colour: Colour) => root.setProperty(name, `rgb(${colour})`)
  const frame = document.body.appendChild(document.createElement('div'))
  const probe = frame.appendChild(document.createElement('div'))
  function read(name: string) {
    frame.style.color = `var(${name})`
    return seen(getComputedStyle(frame).color)
  }

  const told = new Set<string>()
  for (const [name, part, ...classes] of TOLD) {
    const page = `rgb(${read('--colore')})`
    frame.style.color = NONE
    const colour = classes.map(one => colourOf(probe, one, part)).find(Boolean)
    if (!colour) continue
    told.add(name)
    put(name, seen(page, colour))
  }

  for (const [name, picture] of Object.entries(pictures)) if (picture) put(name, seen(`rgb(${read(name)})`, picture))

  function settle(text: string, ...names: string[]) {
    const own = read(text)
    const grounds = names.map(read)
    if (isReadable(own, grounds)) return
    put(text, PLAIN.includes(text) && !told.has(text) ? plainest(grounds) : readable(own, grounds))
  }
  settle('--testo', '--colore')
  settle('--testo-header', '--colore2')
  settle('--testo-pulsante', '--pulsante')
  settle('--link-carta', '--carta')
  // White cards would need a text of their own on a dark page.
  if (!isReadable(read('--testo'), [read('--scheda')])) {
    const page = read('--colore')
    const card = mix(page, WHITE, LIFT)
    put('--scheda', isReadable(read('--testo'), [card]) ? card : page)
  }
  for (const text of ['--testo2', '--titolo', '--accento', '--link', '--scelto', '--errore', '--riuscito'])
    settle(text, '--colore', '--scheda')
  // A button as white as the card below it is told by its edge.
  const button = read('--pulsante')
  const isLost = ['--colore', '--scheda', '--carta'].some(ground => contrast(button, read(ground)) < DISTINCT)
  if (isLost) root.setProperty('--orlo-pulsante', 'var(--testo-pulsante)')
  frame.remove()
}
