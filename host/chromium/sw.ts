import { contentType } from '../content-type'
import { fileHandle } from './storage'

interface Extendable extends Event {
  waitUntil(work: Promise<unknown>): void
}
interface Fetching extends Extendable {
  request: Request
  respondWith(answer: Promise<Response>): void
}
interface Tapped extends Extendable {
  notification: Notification
}
interface Window {
  url: string
  postMessage(message: unknown): void
  focus(): Promise<unknown>
}
declare const self: EventTarget & {
  location: Location
  skipWaiting(): Promise<void>
  clients: {
    claim(): Promise<void>
    matchAll(options: { type: 'window' }): Promise<Window[]>
    openWindow(address: string): Promise<unknown>
  }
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

/** Whatever else is kept here came from outside: opened as a page, it runs nothing and has no part in the app. */
const OWN_PAGE = /^\.[^/]+\/morvik\/morvik\/[^/]+\.html$/

async function storedFile(path: string) {
  try {
    const file = await (await fileHandle(path)).getFile()
    const type = contentType(path)
    const headers = new Headers({ 'content-type': type, 'cache-control': 'no-store' })
    // The browser's own viewer shows a PDF, and refuses to in a sandbox.
    if (!OWN_PAGE.test(path) && type !== 'application/pdf') headers.set('content-security-policy', 'sandbox')
    return new Response(file, { headers })
  } catch {
    return new Response('no such file', { status: 404 })
  }
}

async function packaged(asked: Fetching, path: string) {
  const answer = await fetch(asked.request).catch(() => undefined)
  const cache = caches.open(CACHE)
  if (!answer?.ok) return (await (await cache).match(path)) ?? answer ?? Response.error()
  const copy = answer.clone()
  // A full device keeps no copy, but the page comes.
  asked.waitUntil(cache.then(cache => cache.put(path, copy)).catch(() => {}))
  return answer
}

/** What could not be kept now is kept when it is next asked for. */
const install = () => keepShell().catch(() => {})

self.addEventListener('install', event => (event as Extendable).waitUntil(install().then(() => self.skipWaiting())))
self.addEventListener('message', event => (event as Extendable).waitUntil(self.clients.claim()))
self.addEventListener('fetch', event => {
  const asked = event as Fetching
  const { origin, pathname } = new URL(asked.request.url)
  if (origin !== self.location.origin || asked.request.method !== 'GET') return
  if (pathname.startsWith(FILES)) asked.respondWith(storedFile(decodeURIComponent(pathname.slice(FILES.length))))
  else if (PACKAGE.test(pathname)) asked.respondWith(packaged(asked, pathname))
})

/** A tap brings the app to the front, or starts it. */
async function openApp(notice: unknown) {
  const open = (await self.clients.matchAll({ type: 'window' })).find(({ url }) => new URL(url).pathname === SHELL)
  if (!open) return self.clients.openWindow(`${SHELL}?push=${encodeURIComponent(JSON.stringify(notice))}`)
  open.postMessage({ tapped: notice })
  await open.focus()
}
self.addEventListener('notificationclick', event => {
  const { notification, waitUntil } = event as Tapped
  notification.close()
  waitUntil.call(event, openApp(notification.data))
})
