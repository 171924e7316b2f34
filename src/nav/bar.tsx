import { defineComponent, reactive, shallowReactive, type VNodeChild } from 'vue'
import { capitalize } from '../kernel/format'
import { plainText } from '../kernel/markup'
import { setSize } from '../kernel/metrics'
import { state } from '../kernel/state'

type Draw = () => VNodeChild

/** The header block: the shop's title bar, and under it the breadcrumb with the title of the screen. */
export const bar = reactive({
  header: true,
  briciola: false,
  label: '',
  extensionShown: false,
  /** The filter button, which catalogue pages use. */
  sharing: false,
  moving: false,
})

/** What pages draw into the chrome; emptied when the next page comes. */
const slots = shallowReactive<{ extension?: Draw; external?: Draw }>({})

export const BriciolaExtension = defineComponent(() => () => slots.extension?.())
export const ExternalContent = defineComponent(() => () => slots.external?.())
export const hasExtension = () => !!slots.extension

const LONGEST_TITLE = 20

export function setLabel(title: string) {
  bar.label = capitalize(plainText(title))
}

/** Titles of pages are short: the rest is left to two points. */
export const shorten = (title: string) => {
  const text = plainText(title)
  return text.length > LONGEST_TITLE ? `${text.slice(0, LONGEST_TITLE)}..` : text
}

export function hideBriciola() {
  bar.label = ''
  bar.sharing = false
  bar.briciola = false
}

export function showBriciola() {
  bar.sharing = false
  bar.briciola = true
}

/** Fills the row under the breadcrumb; search fields and tabs stand there. */
export function briciola_extend(draw: Draw) {
  slots.extension = draw
  bar.extensionShown = true
}

/** Fixed controls of a page that lie beside the scrolling content. */
export function external_content(draw: Draw) {
  slots.external = draw
}

export function clearChrome() {
  slots.extension = undefined
  slots.external = undefined
  bar.extensionShown = false
}

export function nascondi_header() {
  bar.header = false
  bar.briciola = false
}
export function mostra_header() {
  bar.header = true
  bar.briciola = true
}
export const nascondi_solo_header = () => {
  bar.header = false
}
export const mostra_solo_header = () => {
  bar.header = true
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

/** The top modal view, which hears of new sizes too; the stack sets it. */
export const resizing = { topView: (): { onResize(): void } | undefined => undefined }

/** Measures the room that the chrome leaves to the page, and tells those who depend on it. */
export function adjust_scroller() {
  setSize()
  const scroller = document.getElementById('page-scroller')
  if (!scroller) return
  state.USABLE_SCREEN_H = state.NO_SCROLL_H = Math.max(0, scroller.clientHeight - 10)
  const root = document.documentElement.style
  root.setProperty('--no-scroll-h', `${state.NO_SCROLL_H}px`)
  root.setProperty('--page-top', `${scroller.offsetTop}px`)
  for (const callback of [...resizeCallbacks]) callback()
  resizing.topView()?.onResize()
}
