import { getLocalStorageItem, setLocalStorageItem } from '../kernel/storage'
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
/** What has a class in every app, where a theme may mean it by its name. */
const BEARERS: Record<string, string> = { colore: 'body.colore', colore2: 'header#header_fix.colore2' }

/** The colours of text that the shop has not told are black or white where they cannot be read. */
const PLAIN = ['--testo', '--testo-header', '--testo-pulsante']

/** Nobody would choose it: who inherits it has been told nothing else. */
const NONE = 'rgb(1, 2, 3)'
/** How much lighter a card is than a dark page. */
const LIFT = 0.08
/** Less contrast than this makes one of two grounds. */
const DISTINCT = 1.3

const PICTURE_MS = 1_000
const LOOK_AGAIN_MS = 3_000

const paint = document.createElement('canvas').getContext('2d', { willReadFrequently: true })

/** What is to be seen of a colour over another one, which it may let through. */
function seen(...colours: string[]) {
  if (!paint) return WHITE
  for (const colour of colours) {
    paint.fillStyle = colour
    paint.fillRect(0, 0, 1, 1)
  }
  return [...paint.getImageData(0, 0, 1, 1).data.slice(0, 3)] as Colour
}

/** The colour of a picture from afar. Nothing when it does not come in time, or may only be shown. */
async function lookAt(address: string) {
  const picture = Object.assign(new Image(), { crossOrigin: 'anonymous', src: address })
  const isThere = picture.decode().then(
    () => true,
    () => false,
  )
  if (!(await Promise.race([isThere, wait(PICTURE_MS)])) || !paint) return undefined
  paint.clearRect(0, 0, 1, 1)
  paint.imageSmoothingQuality = 'high'
  paint.drawImage(picture, 0, 0, 1, 1)
  const [red, green, blue, alpha] = paint.getImageData(0, 0, 1, 1).data
  return `rgb(${red} ${green} ${blue} / ${alpha / 255})`
}

/** As the browser reads a sheet, whatever is wrong with it. What it brings in has to stand in front of everything else. */
function parse(theme: string) {
  const style = document.createElement('style')
  style.textContent = theme
  // There nothing is fetched.
  document.implementation.createHTMLDocument().head.append(style)
  const rules = [...(style.sheet?.cssRules ?? [])]
  const isImport = (rule: CSSRule) => rule instanceof CSSImportRule
  return {
    imports: rules
      .filter(isImport)
      .map(({ href, media }) => `@import url(${JSON.stringify(href)}) layer(theme.shop) ${media.mediaText};`)
      .join(''),
    rules: rules
      .filter(rule => !isImport(rule))
      .map(rule => rule.cssText)
      .join('\n')
      // A colour that insists could not be mended.
      .replace(/((?:color|background): (?:"[^"]*"|[^";])*?) !important/g, '$1')
      .replace(/:root\b/g, ':is(:root, .palette)'),
  }
}

/** An element for a selector without blanks. */
function elementOf(selector: string) {
  const element = document.createElement(/^[a-z]\w*/i.exec(selector)?.[0] ?? 'div')
  element.id = /#([\w-]+)/.exec(selector)?.[1] ?? ''
  element.className = (selector.match(/\.[\w-]+/g) ?? []).join(' ').replaceAll('.', '')
  return element
}

/** The colours that the rules give to the app's classes, if any; also to those that they only name with an element or an id. */
function toldBy(rules: string) {
  const frame = document.body.appendChild(document.createElement('div'))
  // The app's own styles do not count in there.
  const root = frame.attachShadow({ mode: 'open' })
  const style = root.appendChild(document.createElement('style'))
  style.textContent = `* { background: none; color: inherit }${rules}`
  const body = root.appendChild(document.createElement('body'))
  body.style.color = NONE
  const styles = (name: string) => {
    const named = rules.match(new RegExp(`[\\w#.-]*\\.${name}(?![\\w-])[\\w#.-]*`, 'g')) ?? []
    return [BEARERS[name] ?? `.${name}`, ...new Set(named)].map(one =>
      getComputedStyle(body.appendChild(elementOf(one))),
    )
  }
  const all = TOLD.map(([name, part, ...classes]) => ({ name, part, styles: classes.flatMap(styles) }))
  // Read together, they are reckoned once.
  const told = all.map(
    ({ name, part, styles }) => [name, styles.map(one => colourOf(one, part)).find(Boolean)] as const,
  )
  frame.remove()
  return new Map(told.filter((one): one is [string, string] => !!one[1]))
}

function colourOf({ color, backgroundColor, backgroundImage }: CSSStyleDeclaration, part: 'color' | 'background') {
  if (part === 'color') return color === NONE ? undefined : color
  return backgroundColor === 'rgba(0, 0, 0, 0)' ? backgroundImage.match(/rgba?\([^)]*\)/)?.[0] : backgroundColor
}

function addSheet(text: string) {
  const style = document.createElement('style')
  style.textContent = text
  return document.body.appendChild(style)
}

type Colours = Record<string, string>

/** Puts the theme into its layer, and its colours into the whole app. `pictures` stand on some grounds. */
export async function takeTheme(theme: string, pictures: Record<string, string>) {
  const { imports, rules } = parse(theme)
  addSheet(`${imports}@layer theme.shop {${rules}}`)
  const colours = addSheet('')
  const told = toldBy(rules)
  const take = (looks: Colours) => {
    colours.textContent = `:root { ${settled(told, looks)} }`
  }

  const of = JSON.stringify(pictures).replace(/[?&]var=\d+/g, '')
  const last = getLocalStorageItem<{ of: string; looks: Colours }>('looks')
  const known = last?.of === of ? last.looks : undefined
  async function look() {
    const looks = { ...known }
    const lookFor = async ([name, address]: [string, string]) => {
      const colour = address && (await lookAt(address))
      if (colour) looks[name] = colour
    }
    await Promise.all(Object.entries(pictures).map(lookFor))
    setLocalStorageItem('looks', { of, looks })
    return looks
  }
  if (!known) return take(await look())
  take(known)
  // No start waits for a picture twice; but the shop may have replaced it.
  setTimeout(async () => {
    const looks = await look()
    if (Object.keys(looks).some(name => looks[name] !== known[name])) take(looks)
  }, LOOK_AGAIN_MS)
}

/**
 * The app's colours, of those that the theme has told. A shop picks them by their looks: where text could not be read in one,
 * it takes the nearest shade that can. Pictures stand in place of some grounds, whose colours nobody has ever seen then.
 */
function settled(told: Map<string, string>, looks: Colours) {
  // All that follows from a colour follows in there, too, and nothing else has to be drawn anew for it.
  const frame = document.body.appendChild(document.createElement('div'))
  frame.className = 'palette'
  const probe = frame.appendChild(document.createElement('i'))
  const put = (name: string, colour: Colour) => frame.style.setProperty(name, `rgb(${colour})`)
  function read(name: string) {
    probe.style.color = `var(${name})`
    return seen(getComputedStyle(probe).color)
  }

  for (const [name, colour] of told) put(name, seen(`rgb(${read('--colore')})`, colour))
  for (const [name, look] of Object.entries(looks)) put(name, seen(`rgb(${read(name)})`, look))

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
  for (const text of ['--testo2', '--titolo', '--accento', '--link', '--errore', '--riuscito'])
    settle(text, '--colore', '--scheda')
  if (told.has('--scelto')) settle('--scelto', '--colore', '--scheda')
  // A button as white as the card below it is told by its edge.
  const button = read('--pulsante')
  const isLost = ['--colore', '--scheda', '--carta'].some(ground => contrast(button, read(ground)) < DISTINCT)
  if (isLost) frame.style.setProperty('--orlo-pulsante', 'inset 0 0 0 2px var(--testo-pulsante)')
  frame.remove()
  return frame.style.cssText
}
