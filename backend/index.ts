import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import type { Env } from '../src/kernel/env'
import type { Gruppo } from '../src/kernel/types'
import { type Coupons, coupons } from './coupons/coupons'
import { type Devices, openDevices } from './devices'
import { type Account, accounts } from './people/accounts'
import { type Letter, letters } from './people/letters'
import { connect, type Phone, type Push, phones, push } from './people/phones'
import { type Kitchen, kitchen } from './restaurant/kitchen'
import { pastOrders } from './restaurant/pastOrders'
import { type Answer, send } from './server/answer'
import { Content } from './server/content'
import { type Fault, Faults, isCall } from './server/faults'
import type { Call, Instance } from './server/registry'
import { receive } from './server/routes'
import { lorvaniContent, type ShopContent, tarvelloContent } from './shop/content'
import { lorvani } from './shop/lorvani'
import { REMOTE_PAGES, tarvello } from './shop/tarvello'
import type { ShopWindow } from './shop/wares/types'
import { type Purchases, purchases } from './window/purchases'
import { windows } from './window/wares'

export type { Fault } from './server/faults'
export type { Call } from './server/registry'

export interface Backend {
  /** "http://localhost:4100" */
  url: string
  /** For the pages of whoever runs it: `chiave` in their addresses. */
  key: string
  /** The address of a shop's web version: "http://tarvello.localhost:4100/?..." */
  web(area?: string, query?: string): string
  /** The configuration of the demo shop, to be changed at will. */
  shop: Gruppo
  /** Its articles and photo galleries, as well. */
  cms: ShopContent
  /** Its customers, to be changed at will. */
  accounts: Account[]
  /** Its stores, dishes, carts and orders, as well. */
  kitchen: Kitchen
  /** Its shop windows, and what they have sold. */
  windows: ShopWindow[]
  purchases: Purchases
  /** What it offers, and who has what of it. */
  coupons: Coupons
  /** What the shop has written to them, the latest first. */
  letters: Letter[]
  /** The devices that have its app. */
  phones: Phone[]
  /** What stands in the shop, to be changed at will. */
  terminal: Devices['terminal']
  printer: Devices['printer']
  /** The printing service of a till; there is none before. */
  openTill: Devices['openTill']
  /** Sends a notification, as its page does. */
  push(sent: Push): void
  /** Every request in the order of coming. */
  calls: Call[]
  called(name: string): Call[]
  /** Resolves with the call that makes the count full, at once when it has come already. */
  waitFor(name: string, count?: number): Promise<Call>
  /** Until undone. */
  fault(name: string | RegExp, fault: Fault): () => void
  /** Replaces or adds a file of the web content, "morvik/home.js", and gives it a new time in the version map. */
  file(path: string, text: string): void
  /** While on, every connection is dropped as soon as it comes. */
  gone(on: boolean): void
  close(): Promise<void>
}

/** The demo shops: a restaurant, and a delicatessen. Each back end is one of them. */
const SHOPS = { tarvello: [tarvello, tarvelloContent], lorvani: [lorvani, lorvaniContent] } as const
export type ShopName = keyof typeof SHOPS

interface Options extends Partial<Pick<Instance, 'key' | 'script' | 'dialect' | 'startApp'>> {
  port?: number
  dist?: string
  shop?: ShopName
}

/** The service host as the app sees it, on this machine alone and with a state of its own. */
export async function createBackend({
  port = 0,
  dist = 'dist/content',
  shop = 'tarvello',
  key = randomUUID(),
  script = '',
  dialect = process.env.DIALECT,
  startApp,
}: Options = {}): Promise<Backend> {
  await loadFeatures()
  const devices = await openDevices()
  const faults = new Faults()
  const calls: Call[] = []
  const waiting: { name: string; count: number; resolve(call: Call): void }[] = []
  let gone = false

  async function handle(request: IncomingMessage, response: ServerResponse) {
    if (request.method === 'OPTIONS') return send(response, PREFLIGHT, {})
    // What the devices ask of their own service is no request of the app.
    if (request.url?.startsWith('/push?')) return connect(request, response, instance)
    const { call, serve } = await receive(request)
    calls.push(call)
    for (const { name, count, resolve } of waiting)
      if (isCall(call, name) && called(name).length === count) resolve(call)

    const fault = faults.next(call)
    if (fault.delay) await wait(fault.delay, undefined, { ref: false })
    if (fault.gone) return request.socket.destroy()
    if (fault.silent) return
    const { status, body } = fault
    const replaced = status !== undefined || body !== undefined
    const answer = replaced ? { status, body, type: 'text/html; charset=utf-8' } : serve(call, instance)
    await fault.until
    send(response, answer, fault)
  }

  // A whole cart may stand in an address.
  const server = createServer({ maxHeaderSize: 256 * 1024 }, (request, response) => {
    handle(request, response).catch(error => {
      if (!request.complete) return
      console.error(error)
      send(response, { status: 500, body: String(error) }, {})
    })
  })
  server.keepAliveTimeout = 60_000
  server.on('connection', socket => gone && socket.resetAndDestroy())
  server.listen(port, '127.0.0.1')
  await once(server, 'listening')

  const domain = `localhost:${(server.address() as AddressInfo).port}`
  const url = `http://${domain}`
  const [configuration, content] = SHOPS[shop]
  const instance: Instance = {
    url,
    key,
    shop: configuration(url),
    cms: content(url),
    content: new Content(dist, envScript(url, domain)),
    devices,
    script,
    dialect,
    startApp,
  }
  pastOrders(instance)
  const called = (name: string) => calls.filter(call => isCall(call, name))

  return {
    url,
    key,
    web: (area = shop, query = '') => `http://${area}.${domain}/${query && `?${query}`}`,
    shop: instance.shop,
    cms: instance.cms,
    accounts: accounts(instance),
    kitchen: kitchen(instance),
    windows: windows(instance),
    purchases: purchases(instance),
    coupons: coupons(instance),
    letters: letters(instance),
    phones: phones(instance),
    terminal: devices.terminal,
    printer: devices.printer,
    openTill: options => devices.openTill(options),
    push: sent => void push(instance, sent),
    calls,
    called,
    waitFor(name, count = 1) {
      const come = called(name)[count - 1]
      return come ? Promise.resolve(come) : new Promise(resolve => waiting.push({ name, count, resolve }))
    },
    fault: (name, fault) => faults.add(name, fault),
    file: (path, text) => instance.content.change(path, text),
    gone(on) {
      // The port stays taken: another program could get it in the meantime.
      gone = on
      if (on) server.closeAllConnections()
    },
    async close() {
      const closed = new Promise(resolve => server.close(resolve))
      server.closeAllConnections()
      await Promise.all([closed, devices.close()])
    },
  }
}

const PREFLIGHT: Answer = {
  status: 204,
  headers: {
    'Access-Control-Allow-Headers': 'Token, X-HTTP-Method-Override, Content-Type',
    'Access-Control-Allow-Methods': 'GET, POST',
  },
}

/** Every file in a `services` folder adds its services to the registry when it loads. */
async function loadFeatures() {
  const folder = new URL('./', import.meta.url)
  const all = readdirSync(folder, { recursive: true, encoding: 'utf8' }).map(name => name.replaceAll('\\', '/'))
  const files = all.filter(name => /^\w+\/services\/[\w-]+\.ts$/.test(name))
  await Promise.all(files.map(name => import(new URL(name, folder).href)))
}

function envScript(url: string, domain: string) {
  const env: Partial<Env> = {
    ROOT_APP_REMOTA: url + REMOTE_PAGES,
    WEBSERVICE_ROOT: `${url}/app/webservice/`,
    FRIENDS_ROOT: `${url}/app/servizi/`,
    STAGING_HOST: url,
    ZELTO_SERVER_BASE_URL: `${url}/zelto-server/public/api`,
    ZELTO_SERVER_BASE_URL_DEBUG: `${url}/zelto-server/public/api`,
    rewriteToHttps: false,
    PIXEL_URL: `${url}/outside/pixel.js`,
    GRAPH_URL: `${url}/outside/graph/`,
    FACEBOOK_SDK_URL: `${url}/facebook.js`,
    TRUSTED_DOMAIN: '.localhost',
    WEB_DOMAIN: domain,
    GOOGLE_MAPS_URL: `${url}/maps.js`,
    GEOCODE_URL: `${url}/maps/api/geocode/json`,
    MAP_TILES_URL: `${url}/tiles/{z}/{x}/{y}.svg`,
    CARD_LINK_HOST: `card.${domain}`,
    GOOGLE_LOGIN_URL: `${url}/app/webservice/google.php`,
    GOOGLE_CLIENT_ID: 'tarvello-demo',
    GOOGLE_REDIRECT_URL: `${url}/app/webservice/postGoogleCustomer.php`,
    GOOGLE_PROJECT_ID: '270000000000',
  }
  return `globalThis.LUMENPASS_ENV = ${JSON.stringify(env, null, 2)}\n`
}
