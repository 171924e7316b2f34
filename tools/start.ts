import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createBackend } from '../backend/index'
import { VERSION_MAP } from '../host/content'
import { createDevice } from '../host/server'
import { findBrowser } from './browser.mjs'
import { buildAll } from './build'

/** Two phone-sized windows: the installed app on its device, and the shop's web version. */
const PHONE = '--window-size=390,844'
const IPHONE =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.0 Mobile/15E148 Safari/604.1'

/** The usual ports, so that the installed app finds its server again after a restart; others when they are taken. */
const orFree = async <T>(port: number, open: (port: number) => Promise<T>) => open(port).catch(() => open(0))

await buildAll()
const backend = await orFree(4100, port => createBackend({ port }))
const device = await orFree(4200, port => createDevice({ port, service: backend.url }))

// After `npm run build`, the installed app takes the new content the next time it is opened.
Object.defineProperty(backend.shop, 'app_version', {
  enumerable: true,
  get: () => String(statSync(`dist/content/${VERSION_MAP}`).mtimeMs),
})
backend.shop.opzioni.aggiornamento_app_veloce = '1'
// The first start greets with the shop's pictures, and the "store" of the web version is the installed app.
backend.shop.opzioni.gallery_guida = 'benvenuto'
backend.shop.androidUrl = backend.shop.iosUrl = device.url

const browser = findBrowser()
const hasScreen = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY
const opens = browser && hasScreen && !process.env.CI

console.log(`
  The demo shop "Tarvello" is open:
    installed app   ${device.url}
    web version     ${backend.web()}
    on a desktop    ${backend.web('tarvello', 'visione_web=1')}
    what it sends   ${backend.url}/app/webservice/posta.php
${opens ? '' : '\n  Open the addresses in a Chromium browser, with the size and the user agent of a phone.'}
  Stop with Ctrl+C.`)

if (opens) {
  const profile = mkdtempSync(join(tmpdir(), 'lumenpass-browser-'))
  const open = (url: string, name: string, ...more: string[]) =>
    spawn(browser, [`--app=${url}`, PHONE, `--user-data-dir=${join(profile, name)}`, '--no-first-run', ...more], {
      stdio: 'ignore',
    }).on('error', () => {})
  const windows = [
    open(device.url, 'app', '--window-position=80,40'),
    open(backend.web(), 'web', '--window-position=520,40', `--user-agent=${IPHONE}`),
  ]
  const stop = async () => {
    await Promise.all(windows.map(one => one.exitCode ?? one.signalCode ?? (one.kill() && once(one, 'exit'))))
    rmSync(profile, { recursive: true, force: true, maxRetries: 5 })
    process.exit()
  }
  process.once('SIGINT', stop)
  process.once('SIGTERM', stop)
}
