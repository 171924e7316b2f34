import { shallowRef, type VNodeChild } from 'vue'
import { View } from './view'

/**
 * A screen of the content area. `K` names the keys of its address, `O` the record that its opener may hand over.
 * The callbacks work only while the page is on screen.
 */
export abstract class Page<K extends string = never, O extends object = Record<string, unknown>> extends View {
  constructor(
    readonly request: Readonly<Partial<Record<K, string>>>,
    /** `isReturning` is true when the page is reached by back. */
    readonly requestObject: Partial<O> & { isReturning?: boolean },
  ) {
    super()
  }

  /** Fixed controls that lie beside the scrolling content. */
  external_content(): VNodeChild {
    return undefined
  }

  /** The first modal view is about to cover the page; the last one has gone. */
  isLeavingForModalCallback() {}
  isReturningFromModalCallback() {}
  customKeyboardShowHandler(_event: { keyboardHeight: number }) {}
  customKeyboardHideHandler() {}
  /** Runs after a press of the device's back button. */
  customBackButtonHandler() {}
  /** The app comes back from the background. */
  customOnResumeHandler() {}
}

const current = shallowRef<Page>()

/** The page of the content area, unless a result page has taken its place. */
export const currentPage = () => current.value
export function setCurrentPage(page?: Page) {
  current.value?.end()
  current.value = page
  setInnerStep(undefined)
}

/** Closes what the page has opened within itself. Back does that before it leaves the page. */
const inner = shallowRef<() => void>()
export const innerStep = () => inner.value
export function setInnerStep(close?: () => void) {
  inner.value = close
}

/** With nothing else in focus, keys scroll the page, and reading starts there. */
export function focusPage() {
  const focused = document.activeElement
  // What is still sliding away goes without it.
  if (focused instanceof HTMLElement && focused.closest('[class*=-leave-active]')) focused.blur()
  if (document.activeElement === document.body)
    document.getElementById('page-scroller')?.focus({ preventScroll: true, focusVisible: false })
}
