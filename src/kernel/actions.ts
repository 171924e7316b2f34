/**
 * What a tap, a link, a push or a text of the shop may ask the app to do. Values from outside become one of these
 * records; none is ever run as script.
 */
export type Azione =
  | { do: 'none' }
  | { do: 'home' }
  | { do: 'logout' }
  | { do: 'signIn'; user: string; password: string }
  | { do: 'flyer' }
  | { do: 'closePanel' }
  | { do: 'updateContent' }
  /** Only the app itself hands over a record: nothing from outside can. */
  | { do: 'page'; url: string; title?: string; remote?: boolean; requestObject?: Record<string, unknown> }
  | { do: 'external'; url: string }
  | { do: 'browser'; url: string }
  | { do: 'customerData'; consent?: boolean }
  /** The self-order cart. */
  | { do: 'checkout' }
  /** The cart of the shop windows, over the page that is shown or the one named. */
  | { do: 'cart'; url?: string; title?: string }
  /** The device is a kiosk, or is to become one. */
  | { do: 'kiosk'; register?: boolean }
  /** A page of the device's settings; without a name, the one of this app. */
  | { do: 'settings'; area?: string }

type Handlers = { [K in Azione['do']]: (azione: Extract<Azione, { do: K }>) => unknown }

let handlers: Handlers | undefined

/** The handlers know every feature, so the top of the program hands them in. */
export function setActionHandlers(all: Handlers) {
  handlers = all
}

/** In a kiosk, what stands in a text leads nowhere else: nobody would come back from there. */
let allowed: Azione['do'][] | undefined
export const allowOnly = (...names: Azione['do'][]) => {
  allowed = names
}

export function run(azione: Azione): unknown {
  if (allowed && !allowed.includes(azione.do)) return
  return (handlers?.[azione.do] as ((a: Azione) => unknown) | undefined)?.(azione)
}
