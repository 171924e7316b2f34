import { isSecure } from '../../host/content'
import { env } from '../kernel/env'
import { host } from '../kernel/host'
import { markupReady } from '../kernel/markup'
import { wait } from '../kernel/util'
import type { Page } from './page'

export type PageClass = new (request: Record<string, string>, requestObject: Record<string, unknown>) => Page

const TIMEOUT_MS = 15_000
const PAGE = /^\w[\w /-]*\.html$/

/**
 * The module of a page address: a page name of the installed content, or a page under the server's page folder.
 * Everything behind "?" is data. Any other address is no page, wherever it comes from.
 */
export function pageModule(
  address: string,
  remoteRoot = env.ROOT_APP_REMOTA,
  base = document.baseURI,
): string | undefined {
  const [path] = address.split('?', 1)
  if (PAGE.test(path)) return new URL(path.replace(/html$/, 'js'), base).href
  if (!URL.canParse(path)) return undefined
  const { href } = new URL(path)
  const name = href.startsWith(remoteRoot) ? href.slice(remoteRoot.length) : ''
  return PAGE.test(name) && isSecure(href) ? href.replace(/html$/, 'js') : undefined
}

/** Browsers remember a module that failed: the next attempt needs an address of its own. */
const failed = new Set<string>()

export const LATE = new Error('it did not come')

/** Browsers do not ask again for a part of the program that is still to come: only a new start does. */
export const STUCK = new Error('a part of it did not come')

/** A server may never answer. */
export function inTime<T>(coming: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(reject, TIMEOUT_MS, LATE)
  })
  return Promise.race([coming, late]).finally(() => clearTimeout(timer))
}

type Module = { default: PageClass }

const PATIENCE_MS = 3_000

/**
 * The server may have pages of the app in a newer form. While it is out of reach, the installed one does as well: a coupon
 * has to be shown at the till.
 */
function orInstalled(served: Promise<Module>, module: string): Promise<Module> {
  if (!host() || !module.startsWith(env.ROOT_APP_REMOTA)) return served
  let hasCome = false
  const coming = served.then(page => {
    hasCome = true
    return page
  })
  const own = new URL(module.slice(env.ROOT_APP_REMOTA.length), document.baseURI).href
  const installed = Promise.race([coming, wait(PATIENCE_MS)])
    .catch(() => {})
    .then(() => (hasCome ? coming : import(/* @vite-ignore */ own)))
  return Promise.any([coming, installed]).catch(() => served)
}

export async function loadPage(address: string): Promise<PageClass> {
  const module = pageModule(address)
  if (!module) throw new Error(`no page: ${address.split('?', 1)}`)
  const retry = failed.has(module) ? `?var=${Date.now()}` : ''
  const served = inTime<Module>(import(/* @vite-ignore */ module + retry))
  served.catch(() => failed.add(module))
  try {
    const [loaded] = await Promise.all([orInstalled(served, module), markupReady()])
    return loaded.default
  } catch (error) {
    // Its own address was another one this time: what does not come is a part that it needs.
    throw error === LATE && retry ? STUCK : error
  }
}

/** What is said of a page that did not come. One that is there by now gets a second chance. */
export async function lookFor(address: string): Promise<PageClass | 'missing' | 'unknown'> {
  const module = pageModule(address)
  if (!module) return 'missing'
  const answer = await fetch(module, { cache: 'no-store', signal: AbortSignal.timeout(TIMEOUT_MS) }).catch(
    () => undefined,
  )
  // One that comes and does not fit is of another version.
  if (answer?.ok) return loadPage(address).catch(error => (error instanceof SyntaxError ? 'missing' : 'unknown'))
  return answer?.status === 404 ? 'missing' : 'unknown'
}
