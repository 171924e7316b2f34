import { host } from './host'
import { isInstalledTotemModeEnabled } from './identity'
import { state } from './state'
import { isOn } from './texts'

const agent = () => navigator.userAgent

export const isMobile = () => /android|iphone|ipad|ipod|iemobile|windows phone/i.test(agent())
const isPhone = () => /android|iphone|ipod|iemobile|windows phone/i.test(agent())

export function inIframe() {
  try {
    return window.self !== window.top
  } catch {
    return true
  }
}

/** Some phones of one maker recolour pictures in dark mode: there the pages keep their plain colour. */
export function isDarkModeEnabled() {
  const device = host()?.device
  const recolours = device?.manufacturer.toLowerCase() === 'xiaomi' && Number.parseInt(device.version, 10) < 12
  return recolours && matchMedia('(prefers-color-scheme: dark)').matches
}

/** Whether pages and views stand on the theme's plain colour, without the shop's picture. A kiosk has that only where it is wanted. */
export const isPlain = () =>
  isDarkModeEnabled() || (isInstalledTotemModeEnabled() && !isOn('useBackgroundTextureForTotem'))

/** The web version, asked to show the app's layout in a desktop browser. */
export const isWeb = () => !!state.VISIONE_WEB && !host() && !inIframe()
export const isWebPlatform = () => state.EMULATORE
export const isDesktopStyleMorvik = () => isWeb() && !isPhone()

/** On a desktop browser the app is a centred column. */
const isColumn = () => !host() && !isMobile() && !inIframe()

/** A low window, as browsers have at a zoom of 200 %, gives the column at least this width. */
const NARROWEST_COLUMN = 600

export const larghezza_app = () =>
  isColumn() ? Math.min(window.innerWidth, Math.max(NARROWEST_COLUMN, 0.9 * window.innerHeight)) : window.innerWidth
export const altezza_app = () => window.innerHeight
export const app_margine_sinistro = () => (isColumn() ? (window.innerWidth - larghezza_app()) / 2 : 0)
export const larghezza_app_per_alert = () => (isColumn() ? Math.min(600, window.innerWidth) : larghezza_app())

const PADDING = 10

/** The width of the content area between its inner margins. */
export const getInnerW = () => state.SCREEN_W - 2 * PADDING

/** The base font size for a screen; every size of the style sheets follows it. */
export function baseFontSize(width: number, height: number): number {
  if (height >= 809 && width > 410) return 90
  if (height >= 800 && width > 400) return 130
  if (height > 480 && height < 540) return 64
  return height <= 480 ? 60 : 80
}

/** Of the thin bars that scroll pages and views. */
function scrollbarWidth() {
  const probe = document.createElement('div')
  probe.style.cssText = 'position: absolute; overflow-y: scroll; scrollbar-width: thin'
  document.documentElement.append(probe)
  const width = probe.offsetWidth - probe.clientWidth
  probe.remove()
  return width
}

/** Measures the window; style sheets read the result as custom properties. */
export function setSize() {
  // Each of them that is written has every element styled anew.
  if (state.SCREEN_W === larghezza_app() && state.SCREEN_H === altezza_app()) return
  state.SCREEN_W = larghezza_app()
  state.SCREEN_H = altezza_app()
  const margin = app_margine_sinistro()
  const sizes: Record<string, string> = {
    '--screen-w': `${state.SCREEN_W}px`,
    '--screen-h': `${state.SCREEN_H}px`,
    '--inner-w': `${getInnerW()}px`,
    '--margin-left': `${margin}px`,
    // The bar stands in it. Without a margin there is nothing to measure it for.
    '--margin-right': `${margin && Math.max(0, margin - scrollbarWidth())}px`,
    '--alert-w': `${larghezza_app_per_alert()}px`,
  }
  const { style } = document.documentElement
  // Text keeps its size while somebody reads it: browsers' bars come and go, and phones are turned.
  if (state.SCREEN_H && !style.getPropertyValue('--base-font'))
    sizes['--base-font'] = `${baseFontSize(state.SCREEN_W, state.SCREEN_H)}%`
  for (const [name, value] of Object.entries(sizes)) style.setProperty(name, value)
}
