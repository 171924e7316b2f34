import { reactive, shallowReactive, type VNodeChild } from 'vue'
import { isInstalledTotemModeEnabled } from '../kernel/identity'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import type { HistoryEntry, ModalEntry, PageEntry } from '../kernel/types'
import { wait } from '../kernel/util'
import { hideBriciola, setLabel, shorten, showBriciola } from './bar'
import { giveUpOpening, whileOpening } from './opening'
import { currentPage } from './page'
import { wantsNoMotion } from './scroll'
import { slide_view, transition } from './transition'
import type { View } from './view'

/** A view as far as the stack knows it. */
export interface Stacked extends View {
  readonly isFullScreen: boolean
  readonly isTotemModal: boolean
  readonly isTextureOnly: boolean
  readonly shown: boolean
  leaving: boolean
  readonly currentModalCount: number
  onHiding(): void | Promise<void>
  onReShowing(): void
  beforeLeaving(options: { isReturning: boolean }): void | Promise<void>
  onResize(): void
  onKeyDown?(keyCode: number, character: string | null): void
  footer(): VNodeChild
  initModalView(): Promise<void>
  showModal(doTransition: boolean): Promise<void>
  destroy(options: { isReturning: boolean }): Promise<PopResult>
}

export interface StackEntry {
  viewInstance: Stacked
  title?: string
}

export type ModalClass<P extends object> = new (params: P) => Stacked & { readonly params: P }

/** What a view's leaving gives to the caller that closed it. */
export type PopResult = { restoreBreadcrumb?: boolean; [field: string]: unknown } | undefined

type PopOptions = {
  doTransition?: boolean
  isReturning?: boolean
  popCronologia?: boolean
  restoreBreadcrumb?: boolean
}

const FULL_SCREEN_MS = 500

export const HOME = 'home.html'
export const isModalEntry = (entry?: HistoryEntry): entry is ModalEntry => !!entry && 'isModal' in entry
export const isPageEntry = (entry?: HistoryEntry): entry is PageEntry => !!entry && 'url' in entry

export function resetCronologia() {
  state.CRONOLOGIA.splice(0, Number.POSITIVE_INFINITY, { url: HOME })
}

export function forget(entry: HistoryEntry) {
  const at = state.CRONOLOGIA.indexOf(entry)
  if (at >= 0) state.CRONOLOGIA.splice(at, 1)
}

/** The home page of a shop's own app, or of the web version, has no breadcrumb. */
export const haveToHideBriciola = (entry?: HistoryEntry) =>
  isPageEntry(entry) && entry.url === HOME && !!(state.APP_LITE || state.EMULATORE)

/** Gives the breadcrumb back to the page under the views. */
export function restoreTitle(entry?: PageEntry) {
  if (haveToHideBriciola(entry)) return hideBriciola()
  if (entry?.titolo) setLabel(shorten(entry.titolo))
  showBriciola()
}

const stack = shallowReactive<StackEntry[]>([])
const flags = reactive({ leaving: false })

const getLast = (): StackEntry | undefined => stack.at(-1)

/** A kiosk shows every view in its own way. */
const variant = { of: <C>(modalClass: C): C => modalClass }
export const setViewVariants = (of: typeof variant.of) => {
  variant.of = of
}

const kioskLayer = (on: boolean) => {
  if (isInstalledTotemModeEnabled()) state.blockingLayer = on
}

async function push<P extends object>(
  modalClass: ModalClass<P>,
  title?: string,
  params?: P,
  { doTransition = true } = {},
): Promise<StackEntry> {
  const view = new (variant.of(modalClass))(params ?? ({} as P))
  const entry: StackEntry = { viewInstance: view, title }
  const historyEntry: ModalEntry = { isModal: true, stackIndex: 0 }
  const covered = getLast()

  async function open() {
    if (covered) await covered.viewInstance.onHiding()
    else currentPage()?.isLeavingForModalCallback()
    if (title) setLabel(title)
    if (!view.isFullScreen) showBriciola()
    await view.initModalView()
    historyEntry.stackIndex = stack.push(entry) - 1
    state.CRONOLOGIA.push(historyEntry)
    await view.showModal(doTransition && !view.isTotemModal)
    return entry
  }

  /** A view that does not open leaves nothing behind. */
  function undo() {
    if (stack.includes(entry)) stack.splice(stack.indexOf(entry), 1)
    forget(historyEntry)
    if (covered) {
      if (covered.title) setLabel(covered.title)
      covered.viewInstance.onReShowing()
    } else {
      restoreTitle(state.CRONOLOGIA.findLast(isPageEntry))
      currentPage()?.isReturningFromModalCallback()
    }
  }

  try {
    return await whileOpening(view, open, undo)
  } catch (reason) {
    undo()
    throw reason
  }
}

/** Closes the view on top and resolves with what its `onLeaving` gives. */
async function pop(options: PopOptions = {}): Promise<PopResult> {
  const { doTransition = true, isReturning = false, popCronologia = true, restoreBreadcrumb = false } = options
  const top = getLast()
  if (!top) return undefined
  const view = top.viewInstance
  flags.leaving = true
  try {
    await view.beforeLeaving({ isReturning })
    kioskLayer(true)
    if (doTransition && view.isFullScreen) {
      view.leaving = true
      await wait(wantsNoMotion() ? 0 : FULL_SCREEN_MS)
    } else if (doTransition) slide_view('right')
  } finally {
    kioskLayer(false)
    flags.leaving = false
  }
  // Two callers may have closed the same view.
  const at = stack.indexOf(top)
  if (at < 0) return undefined
  stack.splice(at, 1)

  if (popCronologia && state.CRONOLOGIA.length > 1) {
    state.CRONOLOGIA.pop()
    const below = state.CRONOLOGIA.at(-1)
    if (isPageEntry(below)) {
      if (restoreBreadcrumb) restoreTitle(below)
      const page = currentPage()
      // A page with a row of its own under the title has not lost anything.
      if (!page?.briciola_extension()) page?.isReturningFromModalCallback()
    }
  }
  const next = getLast()
  if (next?.title) setLabel(next.title)
  next?.viewInstance.onReShowing()
  return view.destroy({ isReturning })
}

/** Closes every view, one after the other. Back then leads through the pages that lie under them. */
async function closeAll() {
  giveUpOpening()
  currentPage()?.isLeavingForModalCallback()
  while (getLast()) await pop()
}

/** The same, and leaves the home page as the only entry of the history. */
async function clearAll() {
  await closeAll()
  resetCronologia()
}

/** The modal views over the page, lowest first. */
export const NavigationService = {
  stack,
  getLast,
  push,
  pop,
  closeAll,
  clearAll,
  /** While a screen is on its way out, taps on back and close do nothing: they would skip a screen. */
  get isLeaving() {
    return flags.leaving || transition.direction === 'right'
  },
}

on('resized', () => {
  const top = state.CRONOLOGIA.at(-1)
  if (isModalEntry(top)) stack[top.stackIndex]?.viewInstance.onResize()
})

/** Key presses go to the view on top, with the character of the key where it has one. */
export function forwardKeys() {
  document.addEventListener('keydown', event => {
    const { keyCode } = event
    const character = keyCode >= 32 && keyCode <= 254 ? String.fromCharCode(keyCode) : null
    getLast()?.viewInstance.onKeyDown?.(keyCode, character)
  })
}
