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
  /** In the order sent; a key may come twice. Texts, but for those of the JSON API. */
  fields: [key: string, value: unknown][]
  headers: IncomingHttpHeaders
  /** As in the address, without "?". */
  query: string
}

/** What a service sees of the back end that it belongs to. */
export interface Instance {
  url: string
  /** Known to whoever has started it, and to nobody else. */
  key: string
  shop: Gruppo
  cms: ShopContent
  content: Content
  /** What stands in the shop: the card terminal, the receipt printer. */
  devices: Devices
  /** Runs before the web version, for those who develop it. */
  script: string
  /** Answers as servers of other makes do: one of `DIALECT_NAMES`. */
  dialect?: string
  /** Opens the installed app at an address. Answers whether it has a window of its own. */
  startApp?(address: string): boolean
}

type Service = (fields: Record<string, unknown>, to: Instance, call: Call, path: Record<string, string>) => unknown

const services: { method: string; name: string; path: RegExp; service: Service }[] = []

/** An older service answers whatever the method. The latest one for a path counts. */
export function serve(method: string, path: string, service: Service) {
  services.unshift({ method, name: path, path: new RegExp(`^${path.replace(/:(\w+)/g, '(?<$1>[^/]+)')}$`), service })
}

/** All there are: "legacy login.php", "GET out/geocode". */
export const serviceNames = () => services.map(({ method, name }) => `${method} ${name}`)

export function serviceFor({ kind, method, name }: Call) {
  for (const one of services) {
    const found = one.method === (kind === 'api' ? method : kind) && one.path.exec(name)
    if (found) return { name: one.name, service: one.service, path: { ...found.groups } }
  }
  return undefined
}

/** Thrown by a service: its answer is an error, which the app can tell by `status` where it comes from the JSON API. */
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
