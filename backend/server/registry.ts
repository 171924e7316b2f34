import type { IncomingHttpHeaders } from 'node:http'
import type { Gruppo } from '../../src/kernel/types'
import type { Devices } from '../devices'
import type { ShopContent } from '../shop/content'
import type { Content } from './content'

/** One request as it came over the wire. */
export interface Call {
  kind: 'legacy' | 'api' | 'file'
  /** "login.php", "out/geocode", or the path of a file: "morvik/home.js", "shop/logo.webp", "zip.php". */
  name: string
  /** The JSON API's calls name the method they mean in a header; this is that one. */
  method: string
  /** In the order sent; a key may come twice. Texts, but for the values of a JSON body. */
  fields: [key: string, value: unknown][]
  headers: IncomingHttpHeaders
  /** As in the address, without "?". */
  query: string
}

/** What a service sees of the back end that it belongs to. */
export interface Instance {
  url: string
  shop: Gruppo
  cms: ShopContent
  content: Content
  /** What stands in the shop: the card terminal, the receipt printer. */
  devices: Devices
  /** Runs before the web version, for those who develop it. */
  script: string
  /** Opens the installed app at an address. Answers whether it has a window of its own. */
  startApp?(address: string): boolean
}

/** `fields` holds the first value with content of every key. A text is answered as it stands, anything else as JSON. */
type Legacy = (fields: Partial<Record<string, string>>, to: Instance, call: Call) => unknown
type Api = (fields: Record<string, unknown>, to: Instance, call: Call, path: Record<string, string>) => unknown

export const legacyServices = new Map<string, Legacy>()
const apiServices: { method: string; path: RegExp; service: Api }[] = []

export function legacy(name: string, service: Legacy) {
  legacyServices.set(name, service)
}

/** A part of the path that changes has a name, "out/orders/:id", and comes as the last argument. */
export function api(method: 'GET' | 'POST' | 'PUT' | 'DELETE', path: string, service: Api) {
  apiServices.unshift({ method, path: new RegExp(`^${path.replace(/:(\w+)/g, '(?<$1>[^/]+)')}$`), service })
}

export function apiService(call: Call) {
  for (const { method, path, service } of apiServices) {
    const found = method === call.method && path.exec(call.name)
    if (found) return { service, path: { ...found.groups } }
  }
  return undefined
}

/** Thrown by a service of the JSON API: its answer is an error that the app can tell by `status`. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly status = 422,
    readonly data: unknown = null,
    readonly httpStatus = 422,
  ) {
    super(message)
  }
}

/** State that a feature keeps apart for every back end. */
export function perInstance<T>(make: (to: Instance) => T) {
  const states = new WeakMap<Instance, T>()
  return (to: Instance) => {
    if (!states.has(to)) states.set(to, make(to))
    return states.get(to) as T
  }
}
