import { isSecure } from '../../host/content'
import { env } from '../kernel/env'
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

export const LATE = new Error('the page did not come')

export async function loadPage(address: string): Promise<PageClass> {
  const module = pageModule(address)
  if (!module) throw new Error(`no page: ${address.split('?', 1)}`)
  const retry = failed.has(module) ? `?var=${Date.now()}` : ''
  let timer: ReturnType<typeof setTimeout> | undefined
  try {
    const late = new Promise<never>((_, reject) => {
      timer = setTimeout(reject, TIMEOUT_MS, LATE)
    })
    const loaded = await Promise.race([import(/* @vite-ignore */ module + retry), late])
    return loaded.default
  } catch (error) {
    failed.add(module)
    throw error
  } finally {
    clearTimeout(timer)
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
