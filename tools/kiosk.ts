/*
 * Runs the app as a kiosk: builds it, opens a back end unless SERVICE names one, opens a device
 * for that service and keeps a browser in kiosk mode on the device's start address. The loop at
 * the end starts the browser again whenever it exits. The bridge and the signal handlers steer
 * that loop through the shared browser, withTools and isEnding.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { createBackend } from '../backend/index'
import { createDevice } from '../host/server'
import { findBrowser } from './browser.mjs'
import { buildAll } from './build'
import { orFree, prepareShop } from './shop'
import { hasScreen } from './windows'

/** It stays between runs: after a power cut the kiosk is what it was. */
const profile = process.env.KIOSK_PROFILE || join(homedir(), '.lumenpass-kiosk')
/** A browser that ends at once must not keep the machine busy. */
const RESTART_MS = 5_000

/**
 * A missing, unreadable or empty file leads to a new id, which is written at once so that the next
 * run finds the same one.
 */
function uuidOf(folder: string) {
  const file = join(folder, 'device-uuid')
  try {
    const kept = readFileSync(file, 'utf8').trim()
    if (kept) return kept
  } catch {}
  mkdirSync(folder, { recursive: true })
  const uuid = randomUUID()
  writeFileSync(file, uuid)
  return uuid
}

const OPTIONS = [
  '--kiosk',
  `--user-data-dir=${join(profile, 'browser')}`,
  '--no-first-run',
  '--no-default-browser-check',
  '--noerrdialogs',
  '--disable-session-crashed-bubble',
  '--hide-crash-restore-bubble',
  '--disable-pinch',
  '--overscroll-history-navigation=0',
]

await buildAll()
const backend = process.env.SERVICE ? undefined : await orFree(4100, port => createBackend({ port }))
const service = backend?.url ?? (process.env.SERVICE as string)

let browser: ChildProcess | undefined
let withTools = false
let isEnding = false

const program = {
  // Who only tries it out keeps the desktop.
  config: { fullscreen: 1, debug: backend ? 1 : 0 },
  uuid: uuidOf(profile),
  usbPrinter: process.env.USB_PRINTER,
  close: () => void end(),
  openDevTools() {
    // Set before the kill, because the loop looks at it after the exit: it then skips the pause
    // and starts the browser with its developer tools open.
    withTools = true
    browser?.kill()
  },
}
// An address of its own: what the kiosk has installed stays apart from the phone's app.
const device = await orFree(4250, port => createDevice({ port, service, bridge: program }))
if (backend) {
  prepareShop(backend, device.url)
  backend.kitchen.kiosks.set(program.uuid, 'Totem')
}

async function end() {
  isEnding = true
  // A browser that has already ended emits no second exit, so waiting for one would hang; both
  // codes are null only while it runs.
  if (browser && browser.exitCode === null && browser.signalCode === null && browser.kill()) await once(browser, 'exit')
  process.exit()
}
process.once('SIGINT', end)
process.once('SIGTERM', end)

const found = findBrowser()
const isShown = found && hasScreen()
console.log(`
  The kiosk of "${service}" is open${isShown ? '' : ':'}
${isShown ? '' : `    in a browser of 1080 × 1920   ${device.start}\n`}${backend ? `    what stands in the shop       ${service}/app/webservice/dispositivi.php?chiave=${backend.key}\n    admits other kiosks           ${service}/app/webservice/negozio.php?chiave=${backend.key}\n` : ''}
  Stop with Ctrl+C.
`)

while (isShown && !isEnding) {
  const tools = withTools ? ['--auto-open-devtools-for-tabs'] : []
  withTools = false
  const started = Date.now()
  browser = spawn(found, [...OPTIONS, ...tools, device.start], { stdio: 'ignore' })
  // A browser that cannot be started emits an error, which rejects here; it is logged, and the
  // loop tries again after the pause.
  await once(browser, 'exit').catch(console.error)
  // After a run of 2 seconds this waits 3 more; after 5 seconds or longer it does not wait.
  if (!withTools) await wait(Math.max(0, started + RESTART_MS - Date.now()))
}
