/** Things that low files announce and high files react to. Handlers run at once, in the order they came. */
export type Signals = {
  /** The JSON API moved to another server: what lives on the old one is lost. */
  serverChanged: []
  /** A page is about to be opened into the content area. */
  pageOpening: [url: string]
  /** The room for pages and views has changed. */
  resized: []
  /** The shop configuration is loaded. */
  configured: []
  /** A customer has gone. What she has typed, chosen or been sent is for nobody else, on screen or on the device. */
  customerGone: []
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
