import { View } from './view'

/**
 * A screen of the content area. `K` names the keys of its address, `O` the record that its opener may hand over.
 * The callbacks work only while the page is on screen.
 */
export abstract class Page<K extends string = string, O extends object = Record<string, unknown>> extends View {
  constructor(
    readonly request: Readonly<Partial<Record<K, string>>>,
    /** `isReturning` is true when the page is reached by back. */
    readonly requestObject: Partial<O> & { isReturning?: boolean },
  ) {
    super()
  }

  /** The page is on screen. */
  onShown(): void | Promise<void> {}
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

let current: Page | undefined

/** The page of the content area, unless a result page has taken its place. */
export const currentPage = () => current
export function setCurrentPage(page?: Page) {
  current?.end()
  current = page
}
