/** Things that low files announce and high files react to. Handlers run at once, in the order they came. */
export type Signals = {
  /** The JSON API moved to another server: what lives on the old one is lost. */
  serverChanged: []
  /** A page is about to be opened into the content area. */
  pageOpening: [url: string]
  /** Asked before a page opens: whether something else has to come first. Who says yes sees to it. */
  isHeldBack: [url: string, title?: string, requestObject?: Record<string, unknown>]
  /** The room for pages and views has changed. */
  resized: []
  /** The main page gives way to a new one: what has to be kept of this one is kept by then. */
  leaving: []
  /** Something has been asked for, and she has not heard that it is done. */
  unsettled: []
  /** The shop configuration is loaded. */
  configured: []
  /** A customer has gone. What she has typed, chosen or been sent is for nobody else, on screen or on the device. */
  customerGone: []
  /** A customer has signed in, or signed out: what is read for her, or for guests, is no longer the same. */
  customerChanged: []
  /** The start has ended, and a page is there: now comes what it had no need of. */
  started: []
  /** The home page is on screen, or the app is back from the background. */
  homeShown: []
  resumed: []
  /** She knows how something has ended that she had asked for. What is on screen may be from before. */
  settled: []
  /** An order has been placed. */
  ordered: []
  /** The server says that the cart is no longer what the app knows of it. */
  cartOutdated: []
  /** Somebody has written to the customer: the record is the one of the push service. */
  chatPush: [push: unknown]
  /** Asked before somebody signs in: an order or a sign-out that is on its way is its customer's to the end. */
  isOrdering: []
  /** Asked before a link signs somebody in: whether somebody else has chosen something here. */
  isTaken: [customerId?: string | number]
}

const listeners: { [K in keyof Signals]?: ((...args: Signals[K]) => unknown)[] } = {}

export function on<K extends keyof Signals>(name: K, handler: (...args: Signals[K]) => unknown) {
  const list = (listeners[name] ??= [] as never)
  list.push(handler)
  return () => {
    const at = list.indexOf(handler)
    if (at >= 0) list.splice(at, 1)
  }
}

/** What the handlers answer at once. */
export const answers = <K extends keyof Signals>(name: K, ...args: Signals[K]): unknown[] =>
  (listeners[name] ?? []).map(handler => handler(...args))

/** Resolves when every handler has done what it began. One that fails keeps no other from its part. */
export const emit = <K extends keyof Signals>(name: K, ...args: Signals[K]): Promise<unknown> =>
  Promise.all(
    [...(listeners[name] ?? [])].map(async handler => {
      try {
        await handler(...args)
      } catch (error) {
        console.error(error)
      }
    }),
  )
