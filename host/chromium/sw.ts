import { contentType } from '../content-type'
import { fileHandle } from './storage'

interface Extendable extends Event {
  waitUntil(work: Promise<unknown>): void
}
interface Fetching extends Extendable {
  request: Request
  respondWith(answer: Promise<Response>): void
}
declare const self: EventTarget & {
  location: Location
  skipWaiting(): Promise<void>
  clients: { claim(): Promise<void> }
}

const FILES = '/_files/'
const CACHE = 'package'
const SHELL = '/www/index.html'
/** The packaged content is only read once, to install it. */
const PACKAGE = /^\/(host\.js|www\/(?!morvik\/).*)$/

/** The shell page with everything that it names, so that it starts without a network. */
async function keepShell() {
  const cache = await caches.open(CACHE)
  const page = await fetch(SHELL, { cache: 'no-store' })
  const names = (await page.clone().text()).matchAll(/\b(?:src|href)="([^"#:]+)"/g)
  await cache.put(SHELL, page)
  await Promise.allSettled(Array.from(names, ([, name]) => cache.add(new URL(name as string, page.url).pathname)))
}

async function storedFile(path: string) {
  try {
    const file = await (await fileHandle(path)).getFile()
    const headers = { 'content-type': contentType(path), 'cache-control': 'no-store' }
    return new Response(await file.arrayBuffer(), { headers })
  } catch {
    return new Response('no such file', { status: 404 })
  }
}

async function packaged(request: Request, path: string) {
  const cache = await caches.open(CACHE)
  try {
    const answer = await fetch(request)
    if (answer.ok) await cache.put(path, answer.clone())
    return answer
  } catch (error) {
    const kept = await cache.match(path)
    if (kept) return kept
    throw error
  }
}

self.addEventListener('install', event => (event as Extendable).waitUntil(keepShell().then(() => self.skipWaiting())))
self.addEventListener('message', event => (event as Extendable).waitUntil(self.clients.claim()))
self.addEventListener('fetch', event => {
  const { request, respondWith } = event as Fetching
  const { origin, pathname } = new URL(request.url)
  if (origin !== self.location.origin || request.method !== 'GET') return
  const answer = (made: Promise<Response>) => respondWith.call(event, made)
  if (pathname.startsWith(FILES)) answer(storedFile(decodeURIComponent(pathname.slice(FILES.length))))
  else if (PACKAGE.test(pathname)) answer(packaged(request, pathname))
})
