import { reactive, shallowReactive } from 'vue'
import { isInstalledTotemModeEnabled } from '../kernel/identity'
import { state } from '../kernel/state'
import type { HistoryEntry, ModalEntry, PageEntry } from '../kernel/types'
import { bar, hasExtension, resizing, setLabel, showBriciola } from './bar'
import type { ModalView } from './modal'
import { currentPage } from './page'
import { slide_view } from './transition'

export interface StackEntry {
  viewInstance: ModalView
  title?: string
}

export type ModalClass<P extends object> = new (params: P) => ModalView<P>

/** What a view's leaving gives to the caller that closed it. */
export type PopResult = { restoreBreadcrumb?: boolean; [field: string]: unknown } | undefined

type PopOptions = {
  doTransition?: boolean
  isReturning?: boolean
  popCronologia?: boolean
  restoreBreadcrumb?: boolean
}

const FULL_SCREEN_MS = 500
const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

export const isModalEntry = (entry?: HistoryEntry): entry is ModalEntry => !!entry && 'isModal' in entry
export const isPageEntry = (entry?: HistoryEntry): entry is PageEntry => !!entry && 'url' in entry

export function resetCronologia() {
  state.CRONOLOGIA.splice(0, Number.POSITIVE_INFINITY, { url: 'home.html' })
}

const stack = shallowReactive<StackEntry[]>([])
const flags = reactive({ leaving: false })

const getLast = (): StackEntry | undefined => stack.at(-1)
const totemLayer = (on: boolean) => {
  if (isInstalledTotemModeEnabled()) state.blockingLayer = on
}

/** Tells the entry below a new view what to bring back when the view goes. */
function leaveBelow(view: ModalView) {
  const below = state.CRONOLOGIA.at(-1)
  const covered = isModalEntry(below) ? stack[below.stackIndex]?.viewInstance : undefined
  const remember = hasExtension() || covered?.autoManageBriciola === false
  if (below) below.briciolaExtensionIsVisible = remember
  if (remember) bar.extensionShown = false
  if (remember && view.isFullScreen && below) below.isFullScreen = true
}

async function push<P extends object>(
  modalClass: ModalClass<P>,
  title?: string,
  params?: P,
  { doTransition = true } = {},
): Promise<StackEntry> {
  totemLayer(true)
  const view = new modalClass(params ?? ({} as P)) as ModalView
  let entry: StackEntry | undefined
  let historyEntry: ModalEntry | undefined
  try {
    const last = getLast()
    if (last) await last.viewInstance.onHiding()
    else currentPage()?.isLeavingForModalCallback()
    if (doTransition && !view.isTotemModal) slide_view('left')
    leaveBelow(view)
    if (title) setLabel(title)
    if (!view.isFullScreen) showBriciola()
    await view.initModalView()
    entry = { viewInstance: view, title }
    stack.push(entry)
    historyEntry = { isModal: true, stackIndex: stack.length - 1 }
    state.CRONOLOGIA.push(historyEntry)
    await view.showModal()
    totemLayer(false)
    return entry
  } catch (reason) {
    // A view that could not open leaves nothing behind.
    totemLayer(false)
    view.end()
    if (entry) stack.splice(stack.indexOf(entry), 1)
    const at = historyEntry ? state.CRONOLOGIA.indexOf(historyEntry) : -1
    if (at >= 0) state.CRONOLOGIA.splice(at, 1)
    restoreExtension(state.CRONOLOGIA.at(-1))
    throw reason
  }
}

export function restoreExtension(entry?: HistoryEntry) {
  bar.extensionShown = !!entry?.briciolaExtensionIsVisible
  return bar.extensionShown
}

async function pop(options: PopOptions = {}): Promise<PopResult> {
  const last = getLast()
  if (!last) return undefined
  await last.viewInstance.beforeLeaving()
  return executePop(options)
}

async function executePop({
  doTransition = true,
  isReturning = false,
  popCronologia = true,
  restoreBreadcrumb = false,
}: PopOptions): Promise<PopResult> {
  const top = getLast()
  if (!top) return undefined
  totemLayer(true)
  flags.leaving = true
  try {
    if (doTransition && top.viewInstance.isFullScreen) {
      top.viewInstance.leaving = true
      await wait(FULL_SCREEN_MS)
    } else if (doTransition) slide_view('right')
  } finally {
    totemLayer(false)
    flags.leaving = false
  }
  const at = stack.indexOf(top)
  if (at < 0) return undefined
  stack.splice(at, 1)

  if (popCronologia && state.CRONOLOGIA.length > 1) {
    state.CRONOLOGIA.pop()
    const below = state.CRONOLOGIA.at(-1)
    if (!restoreExtension(below) && isPageEntry(below)) {
      if (restoreBreadcrumb && below.titolo) bar.label = below.titolo
      currentPage()?.isReturningFromModalCallback()
    }
  }
  const next = getLast()
  if (next?.title) setLabel(next.title)
  next?.viewInstance.onReShowing()
  return top.viewInstance.destroy({ isReturning })
}

/** Closes every view, one after the other, and leaves the home page as the only entry of the history. */
async function clearAll() {
  currentPage()?.isLeavingForModalCallback()
  while (getLast()) await pop()
  resetCronologia()
}

/** The modal views over the page, lowest first. */
export const NavigationService = {
  stack,
  getLast,
  push,
  pop,
  clearAll,
  /** While a view is sliding away, taps on back and close do nothing. */
  get isLeaving() {
    return flags.leaving
  },
}

resizing.topView = () => {
  const top = state.CRONOLOGIA.at(-1)
  return isModalEntry(top) ? stack[top.stackIndex]?.viewInstance : undefined
}

/** Key presses go to the view on top, with the character of the key where it has one. */
export function forwardKeys() {
  document.addEventListener('keydown', event => {
    const { keyCode } = event
    const character = keyCode >= 32 && keyCode <= 254 ? String.fromCharCode(keyCode) : null
    getLast()?.viewInstance.onKeyDown?.(keyCode, character)
  })
}
