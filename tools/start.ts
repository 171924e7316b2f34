import { execFile } from 'node:child_process'
import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tsImport } from 'tsx/esm/api'
import type { Backend } from '../backend/index'
import { RECEIPTS } from '../backend/shop/desk'
import { TABLES } from '../backend/shop/tables'
import { createDevice } from '../host/server'
import { findBrowser } from './browser.mjs'
import { buildAll } from './build'
import { checkImports } from './imports'
import { saves } from './saves'
import { orFree, prepareShop } from './shop'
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

let backend: Backend | undefined
let windows: ReturnType<typeof openWindows> | undefined
let device: Awaited<ReturnType<typeof createDevice>> | undefined
const startApp = (address: string) => {
  windows?.openApp(address + new URL(device?.start ?? address).hash)
  return !!windows
}

/** Opens the shop with its latest program. It begins anew, without the customers, carts and orders that it had. */
async function openShop() {
  const { createBackend }: typeof import('../backend/index') = await tsImport('../backend/index.ts', import.meta.url)
  const port = backend ? Number(new URL(backend.url).port) : 4100
  await backend?.close()
  const opened = await orFree(port, port => createBackend({ port, script, startApp }))
  backend = opened
  device ??= await orFree(4200, port => createDevice({ port, service: opened.url, script, bridge: true }))
  prepareShop(opened, device.url)
  const table = opened.web('tarvello', `apri=selforder_select_table.html?storeId=1ECMMRCLguid=${TABLES[0]?.guid}&menu=`)
  return { app: device.start, service: opened.url, web: opened.web, table }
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

const [{ app, service, web, table }] = await Promise.all([openShop(), update()])
const browser = findBrowser()
if (browser && hasScreen()) windows = openWindows(browser, app, web())

console.log(`
  The demo shop "Tarvello" is open:
    installed app   ${app}
    web version     ${web()}
    on a desktop    ${web('tarvello', 'visione_web=1')}
    what it sends   ${service}/app/webservice/posta.php
    its pushes      ${service}/app/webservice/push.php
    its devices     ${service}/app/webservice/dispositivi.php
    a table's code  ${table}
    a customer      giulia.ferri@example.com, margherita (PIN of her card: 4821)
    at the till     marta.tarvello@example.com, pala e farina
    bottle receipts ${Object.keys(RECEIPTS).join(' ')}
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
  await update(...(files.some(file => PROGRAM.test(file)) ? [openShop()] : []))
