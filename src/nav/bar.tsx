import { reactive, shallowRef, type VNodeChild } from 'vue'
import { capitalize, startOf } from '../kernel/format'
import { plainText } from '../kernel/markup'
import { setSize } from '../kernel/metrics'
import { emit } from '../kernel/signals'
import { state } from '../kernel/state'

/** The header block: the shop's title bar, and under it the breadcrumb with the title of the screen. */
export const bar = reactive({
  /** The whole block. */
  shown: true,
  header: true,
  briciola: false,
  label: '',
  /** Where it ends. */
  bottom: 0,
})

/** What stands in the header in the place of the customer's picture. */
export const headerButton = shallowRef<() => VNodeChild>()

const LONGEST_TITLE = 20

export function setLabel(title: string) {
  bar.label = capitalize(plainText(title))
}

/** Titles of pages are short: the rest is left to two points. */
export const shorten = (title: string) => {
  const text = plainText(title)
  return text.length > LONGEST_TITLE ? `${startOf(text, LONGEST_TITLE)}..` : text
}

export function hideBriciola() {
  bar.label = ''
  bar.briciola = false
}

export function showBriciola() {
  bar.briciola = true
}

export function nascondi_header() {
  bar.shown = false
}
export function mostra_header() {
  bar.shown = true
}
export function nascondi_solo_header() {
  bar.header = false
}
export function mostra_solo_header() {
  bar.shown = bar.header = true
}

/** Callbacks of the page on screen. */
const leaveCallbacks: (() => void)[] = []
const resizeCallbacks: (() => void)[] = []

export const registerOnLeaveCallback = (callback: () => void) => leaveCallbacks.push(callback)
export const registerOnResizeCallback = (callback: () => void) => resizeCallbacks.push(callback)

export function executeOnLeaveCallbacks() {
  for (const callback of leaveCallbacks.splice(0)) callback()
  resizeCallbacks.length = 0
}

/** Measures the room that the chrome leaves to the page, and tells those who depend on it. */
export function adjust_scroller() {
  setSize()
  const scroller = document.getElementById('page-scroller')
  if (!scroller) return
  bar.bottom = scroller.offsetTop
  // A page that a view covers keeps its measures, and so its styles.
  const height = Math.max(0, scroller.clientHeight - Number.parseFloat(scroller.style.paddingTop || '0') - 10)
  if (height !== state.NO_SCROLL_H) {
    state.USABLE_SCREEN_H = state.NO_SCROLL_H = height
    document.documentElement.style.setProperty('--no-scroll-h', `${height}px`)
  }
  for (const callback of [...resizeCallbacks]) callback()
  emit('resized')
}
