import { execFile } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tsImport } from 'tsx/esm/api'
import type { Backend, ShopName } from '../backend/index'
import { RECEIPTS } from '../backend/shop/desk'
import { TABLES } from '../backend/shop/tables'
import { createDevice } from '../host/server'
import { findBrowser } from './browser.mjs'
import { buildAll } from './build'
import { checkImports } from './imports'
import { saves } from './saves'
import { delicatessenPackage, orFree, prepareShop } from './shop'
import { checkStyles } from './styles'
import { hasScreen, openWindows } from './windows'

/** What the back end reads once, when it begins. */
const PROGRAM = /^backend\b.*\.(ts|js|txt)$/

/** The open windows wait here for new builds: a browser has few connections to a server, and the app needs its own. */
const waiting = new Set<ServerResponse>()
let builtAt = 0
const tell = (window: ServerResponse) => window.write(`data: ${builtAt}\n\n`)
async function listen(port: number) {
  const server = createServer((_, response) => {
    response.writeHead(200, { 'content-type': 'text/event-stream', 'access-control-allow-origin': '*' })
    tell(response)
    waiting.add(response.on('close', () => waiting.delete(response)))
  }).listen(port, '127.0.0.1')
  await once(server, 'listening')
  return `http://localhost:${(server.address() as AddressInfo).port}`
}
const script = `const BUILDS = '${await orFree(4300, listen)}'\n${readFileSync('tools/live.js', 'utf8')}`

/** The restaurant and the delicatessen, each with a back end and the device that has its app. */
type Shop = { name: ShopName; port: number; backend?: Backend; device?: Awaited<ReturnType<typeof createDevice>> }
const restaurant: Shop = { name: 'tarvello', port: 4100 }
const delicatessen: Shop = { name: 'lorvani', port: 4101 }

/** For the pages that are nobody else's: it stays when the shops open anew. */
const key = randomUUID()

let windows: ReturnType<typeof openWindows> | undefined
const startApp = (address: string) => {
  windows?.openApp(address + new URL(restaurant.device?.start ?? address).hash)
  return !!windows
}

async function openShop(shop: Shop, { createBackend }: typeof import('../backend/index')) {
  const { name } = shop
  const port = shop.backend ? Number(new URL(shop.backend.url).port) : shop.port
  await shop.backend?.close()
  const options = shop === restaurant ? { key, script, startApp } : { key, script }
  const backend = await orFree(port, port => createBackend({ port, shop: name, ...options }))
  shop.backend = backend
  const content = shop === delicatessen ? delicatessenPackage() : {}
  shop.device ??= await orFree(shop.port + 100, port =>
    createDevice({ port, service: backend.url, key, script, bridge: true, ...content }),
  )
  prepareShop(backend, shop.device.url)
  return { app: shop.device.start, service: backend.url, web: backend.web }
}

/** Opens the shops with their latest program. They begin anew, without the customers, carts and orders that they had. */
async function openShops() {
  const program: typeof import('../backend/index') = await tsImport('../backend/index.ts', import.meta.url)
  return Promise.all([openShop(restaurant, program), openShop(delicatessen, program)])
}

let checking = new AbortController()

/** Gives what is wrong with the types, and nothing when a newer check has taken the place of this one. */
function checkTypes() {
  checking.abort()
  checking = new AbortController()
  const { signal } = checking
  const command = ['node_modules/typescript/bin/tsc', '--noEmit', '--pretty']
  return new Promise<string | undefined>(resolve =>
    execFile(process.execPath, command, { signal }, (_, output) => resolve(signal.aborted ? undefined : output)),
  )
}

/** Shows what has been saved in the open windows, then tells what is wrong with it, once. */
async function update(...others: Promise<unknown>[]) {
  const results = await Promise.allSettled([buildAll(), ...others])
  const failed = results.find(result => result.status === 'rejected')
  if (!failed) {
    builtAt = Date.now()
    waiting.forEach(tell)
  }
  void checkTypes().then(errors => {
    if (errors === undefined) return
    const places = [...checkImports(), ...checkStyles()].join('\n')
    console.log(errors + places || failed?.reason.stack || `  ${new Date().toLocaleTimeString()} built`)
  })
}

const [[{ app, service, web }, bottega]] = await Promise.all([openShops(), update()])
const table = web('tarvello', `apri=selforder_select_table.html?storeId=1ECMMRCLguid=${TABLES[0]?.guid}&menu=`)
const browser = findBrowser()
if (browser && hasScreen()) windows = openWindows(browser, app, web())

console.log(`
  The demo shop "Tarvello" is open:
    installed app   ${app}
    web version     ${web()}
    on a desktop    ${web('tarvello', 'visione_web=1')}
    what it sends   ${service}/app/webservice/posta.php?chiave=${key}
    its pushes      ${service}/app/webservice/push.php?chiave=${key}
    its devices     ${service}/app/webservice/dispositivi.php?chiave=${key}
    at its counter  ${service}/app/webservice/negozio.php?chiave=${key}
    a table's code  ${table}
    a customer      giulia.ferri@example.com, margherita (PIN of her card: 4821)
    Facebook/Google chiara.rinaldi@example.com, gelato al fico
    at the till     marta.tarvello@example.com, pala e farina
    bottle receipts ${Object.keys(RECEIPTS).join(' ')}

  The delicatessen "Lorvani" has the same customers:
    installed app   ${bottega.app}
    web version     ${bottega.web()}
    on a desktop    ${bottega.web('lorvani', 'visione_web=1')}
    what it sends   ${bottega.service}/app/webservice/posta.php?chiave=${key}
${windows ? '' : '\n  Open the addresses in a Chromium browser, with the size and the user agent of a phone.'}
  They show what you save. Stop with Ctrl+C.
`)

async function stop() {
  checking.abort()
  await windows?.close()
  process.exit()
}
process.once('SIGINT', stop)
process.once('SIGTERM', stop)

for await (const files of saves('src', 'public', 'shell', 'host', 'backend'))
  await update(...(files.some(file => PROGRAM.test(file)) ? [openShops()] : []))
