import { h, markRaw, reactive, type VNodeChild } from 'vue'
import { DOMErrorHandler } from '../kernel/errorLog'
import { Failure } from './message'

/** What a screen waits for must not touch it, or anything else, once it has been left. */
const never = new Promise<never>(() => {})

/**
 * The base of pages, modal views and popups. Every field is live: a change redraws the screen. Methods are bound, so
 * `onClick={this.confirm}` is right. Members that a variant may override are methods, not arrow fields, and private
 * ones are marked `private`, not `#`.
 */
export abstract class View {
  /** Without the open cart there is nothing to do on this screen. */
  needsCart = false
  /** How many answers the screen waits for behind its loader. */
  loads = 0
  /** Why it has nothing to show. */
  protected failure: { reason: unknown } | null = null
  private hasRead = false
  private refreshes = 0
  private ended = false
  private ends: (() => void)[] = markRaw([])

  constructor() {
    const view = reactive(this) as this
    for (let proto = Object.getPrototypeOf(this); proto !== Object.prototype; proto = Object.getPrototypeOf(proto))
      for (const [key, { value }] of Object.entries(Object.getOwnPropertyDescriptors(proto)) as [
        string,
        PropertyDescriptor,
      ][])
        if (typeof value === 'function' && key !== 'constructor' && !Object.hasOwn(this, key))
          Object.defineProperty(this, key, { value: value.bind(view), writable: true, configurable: true })
    // biome-ignore lint/correctness/noConstructorReturn: every later use of the view goes through its live form
    return view
  }

  abstract content(): VNodeChild

  /**
   * The screen is there, and reads what it shows. When that fails, the reason takes the place of the content, and the
   * user can try again.
   */
  onShown(): void | Promise<void> {}

  /** For a screen that covers the way back: leads out of it when it could not be read. */
  protected wayOut(): (() => unknown) | undefined {
    return undefined
  }

  /** What stands on screen. */
  draw(): VNodeChild {
    const { failure, begin } = this
    return failure ? h(Failure, { ...failure, retry: begin, close: this.wayOut() }) : this.content()
  }

  /** Called by the navigation once the screen is there, and to try again. */
  async begin() {
    this.failure = null
    try {
      await this.live(this.onShown())
      this.hasRead = true
    } catch (reason) {
      DOMErrorHandler(reason)
      if (!this.hasRead) this.failure = { reason }
    }
  }

  /** Reads again, without a loader. When that fails, what is on screen stays. */
  async refresh() {
    this.refreshes++
    try {
      await this.live(this.onShown())
      this.hasRead = true
      this.failure = null
    } catch (reason) {
      console.warn(reason)
    } finally {
      this.refreshes--
    }
  }

  /** The row under the title while this screen is on top: search fields and tabs stand there. */
  briciola_extension(): VNodeChild {
    return undefined
  }

  /** What the filter button beside the title does. A screen without it has no such button. */
  apriFilter?(): unknown

  /** Waits for a promise; once the screen has been left, the code after it is never reached. */
  live<T>(promise: T | Promise<T>): Promise<T> {
    return Promise.resolve(promise).then(
      value => (this.ended ? never : value),
      reason => (this.ended ? never : Promise.reject(reason)),
    )
  }

  /**
   * The same for what the screen reads from the server, with a loader meanwhile. The user can always go back: what comes
   * after that changes nothing and says nothing. For what changes something on the server there is `whileBlocked`.
   */
  async load<T>(promise: T | Promise<T>): Promise<T> {
    if (this.refreshes) return this.live(promise)
    this.loads++
    try {
      return await this.live(promise)
    } finally {
      this.loads--
    }
  }

  after(ms: number, work: () => void) {
    const timer = setTimeout(work, ms)
    this.atEnd(() => clearTimeout(timer))
  }

  every(ms: number, work: () => void) {
    const timer = setInterval(work, ms)
    this.atEnd(() => clearInterval(timer))
  }

  /** Runs once when the screen is left. */
  atEnd(work: () => void) {
    this.ends.push(work)
  }

  /** Called by the navigation when the screen is left. */
  end() {
    this.ended = true
    for (const work of this.ends.splice(0)) work()
  }
}

const typed = new WeakMap<object, Set<string>>()

/** Called by whatever lets the user change a field of a view. Passwords and PINs are not for keeping. */
export function noteTyped(view: object, key: string, input: HTMLInputElement) {
  if (!input.matches('[type=password], .secret')) typed.set(view, (typed.get(view) ?? new Set()).add(key))
}

/** The fields of a view that the user has changed, as they are now. */
export const typedInto = (view: object) =>
  Object.fromEntries([...(typed.get(view) ?? [])].map(key => [key, view[key as keyof typeof view]]))

/** Ties a text field to a field of a view: `<input {...field(this, 'text')} />`. */
export function field<K extends string>(view: Record<NoInfer<K>, string>, key: K) {
  return {
    value: view[key],
    onInput: (event: Event) => {
      const input = event.target as HTMLInputElement
      view[key] = input.value
      noteTyped(view, key, input)
    },
  }
}
