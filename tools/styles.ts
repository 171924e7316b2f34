import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { FEATURES } from '../src/features'

/**
 * The styles of a later layer win, whatever their selectors. The frame comes first: every screen may change it. The shop's
 * theme changes what all screens share, and leaves each its own.
 */
const LAYERS = ['icons', 'kits', 'base', 'main', 'kernel', 'nav', 'widgets', 'shop', 'theme', ...FEATURES]

const root = fileURLToPath(new URL('..', import.meta.url))
const read = (path: string) => readFileSync(join(root, path), 'utf8')
const layer = (name: string, styles: string) => `@layer ${name} {\n${styles}\n}\n`

/** The files of `src` that end like this, by their paths in it. */
const sources = (end: RegExp) =>
  readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' })
    .map(file => file.replaceAll('\\', '/'))
    .filter(file => end.test(file))
    .sort()

const kit = (name: string) => read(`node_modules/@fortawesome/fontawesome-free/css/${name}.min.css`)
const allIcons = () => kit('all') + kit('v4-shims')

/** The rules of the icons that the app itself names, and those for all icons. */
function ownIcons() {
  const texts = sources(/\.tsx?$/).map(file => read(`src/${file}`))
  const named = new Set(texts.flatMap(text => text.match(/(?<=\bfa-|')[a-z][\w-]*/g) ?? []))
  const isNamed = (icon: string) => named.has(icon.replace(/.*\.fa-/s, ''))
  return allIcons().replace(/([^{}]+)\{[^{}]*\}/g, (rule, icons: string) =>
    /--fa:"|\.fa\.fa-/.test(rule) && !icons.split(',').some(isNamed) ? '' : rule,
  )
}

/** Without what only we read; the kit's licence stays. */
const squeezed = (styles: string) => styles.replace(/\/\*[^!].*?\*\/|(?<=[{};,])\n\s*/gs, '')

/** All styles that the app starts with. */
export const styleSheet = () =>
  squeezed(
    [
      `@layer ${LAYERS.join(', ')};\n`,
      layer('icons', ownIcons().replaceAll('../webfonts', 'icons/webfonts')),
      layer('base', read('public/css/index.css')),
      ...sources(/\.css$/).map(file => layer(file.split(/[/.]/)[0], read(`src/${file}`))),
    ].join(''),
  )

/** For when somebody names an icon that the app does not. A face that is declared anew would be fetched anew. */
export const iconSheet = () => layer('icons', allIcons().replace(/@font-face\s*\{[^}]*\}/g, ''))

/** The styles that a kit brings along must not win over ours. */
export const kitStyles = {
  name: 'kit-styles',
  enforce: 'pre' as const,
  transform: (code: string, id: string) => (/node_modules.*\.css$/.test(id) ? layer('kits', code) : undefined),
}

/** What stands outermost in a feature's styles is its own: an id, the name of the feature, or a class of two words. */
export const isOwn = (feature: string, selector: string) =>
  new RegExp(`^(#|\\.${feature}\\b|\\.[a-z]+[-_])`).test(selector)

export const checkStyles = () =>
  sources(/\.css$/).flatMap(file => {
    const feature = file.split('/')[0]
    if (!FEATURES.includes(feature)) return []
    const outermost = read(`src/${file}`).match(/^[^\s@/}].*/gm) ?? []
    return outermost
      .filter(selector => !isOwn(feature, selector))
      .map(selector => `src/${file}: "${selector}" may be anybody's: put it within the class of its screen`)
  })
