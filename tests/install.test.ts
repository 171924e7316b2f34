import type { ServerResponse } from 'node:http'
import type { Browser, BrowserContext, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { createDevice } from '../host/server'
import { archiveService, buildPackage, type Content, launch, PHONE, zip } from './device/fixture'

const OLD = { BUILD_DATE_TIME: '2020-01-01T00:00:00' }
const NEW = { BUILD_DATE_TIME: new Date().toISOString().slice(0, 19) }

let browser: Browser
let built: Awaited<ReturnType<typeof buildPackage>>
let service: Awaited<ReturnType<typeof archiveService>>
let context: BrowserContext
let page: Page
let close = async () => {}

beforeAll(async () => {
  ;[browser, built, service] = await Promise.all([launch(), buildPackage(), archiveService()])
})
afterAll(async () => {
  service.close()
  await browser.close()
})
beforeEach(async () => {
  service.asked = []
  context = await browser.newContext(PHONE)
  page = await context.newPage()
})
afterEach(async () => {
  await context.close()
  await close()
})

async function open(build: object) {
  const device = await createDevice({ service: service.url, dist: built.dist, build })
  close = device.close
  await page.goto(device.url)
}
const tap = (name: string) => page.getByRole('button', { name }).click()
const home = (name: string) => page.getByRole('heading', { name, exact: true }).waitFor()
const noConnection = () => page.getByText('connessione').waitFor()
const read = (path: string) => page.evaluate(path => window.host?.files.read(path).catch(error => error.code), path)
const write = (files: Content) =>
  page.evaluate(async files => {
    for (const path in files) await window.host?.files.write(path, files[path] as string)
  }, files)

const answer = (body: string | Buffer, status = 200) => {
  service.answer = response => void response.writeHead(status, { 'content-length': body.length }).end(body)
}
const archive = (changes: Content = {}) =>
  zip(built.content({ 'morvik/js/name.js': 'export const name = "new"', ...changes }))

async function install() {
  await open(NEW)
  await tap('Continua')
  await home('packaged')
}

test('a new package installs its own content, which starts again without a network', async () => {
  await open(NEW)
  await page.getByText('Inizia a utilizzare TARVELLO').waitFor()
  await page.evaluate(() => window.device?.fire('back'))
  expect(await page.evaluate(() => window.device?.calls.some(call => call.name === 'exit'))).toBe(true)
  await tap('Continua')
  await home('packaged')
  expect(service.asked).toEqual([])
  expect(JSON.parse((await read('.tarvello/cards.json')) ?? '')).toMatchObject({
    0: { nome_app: 'tarvello', cliente: {} },
  })
  expect(await page.evaluate(() => window.host?.files.exists('.tarvello/cards/card_0'))).toBe(true)
  expect(await page.evaluate(() => (globalThis as unknown as { order: string[] }).order)).toEqual(['first', 'second'])
  expect(await page.evaluate(() => document.images[0]?.naturalWidth)).toBe(7)

  await context.setOffline(true)
  await page.reload()
  await home('packaged')
})

test('an older package downloads the archive, with its progress', async () => {
  const body = archive()
  let finish = () => {}
  service.answer = response => {
    response.writeHead(200, { 'content-length': body.length }).write(body.subarray(0, body.length / 2))
    finish = () => response.end(body.subarray(body.length / 2))
  }
  await open(OLD)
  await tap('Continua')
  await page.waitForFunction(() => document.getElementById('progress_bar_cursore')?.clientWidth === 100)
  finish()
  await home('new')
  expect(service.asked).toEqual(['/app/zip.php?a=lumenpass2015.9'])
})

const stall = (response: ServerResponse) => void response.writeHead(200, { 'content-length': 1000 }).write('PK')
test.each<[string, () => void]>([
  ['an error text', () => answer('Fatal error: no such folder')],
  ['an error status', () => answer(archive(), 500)],
  ['a cut archive', () => answer(archive().subarray(0, 900))],
  [
    'a lost connection',
    () => {
      service.answer = response => void response.destroy()
    },
  ],
  ['an archive of something else', () => answer(zip({ 'download14.log': 'ok14' }))],
  ['an archive that leaves its folder', () => answer(archive({ '../cards.json': '{}' }))],
  [
    'a stalled download',
    () => {
      service.answer = stall
    },
  ],
])('%s costs nothing: "riprova" installs', async (name, fail) => {
  await install()
  const cards = JSON.stringify({ 0: { nome_app: 'tarvello', cliente: { nome: 'Ada' } }, 1: {} })
  await write({ '.tarvello/cards.json': cards, '.tarvello/morvik/download14.log': 'no' })
  fail()
  if (name === 'a stalled download') await page.clock.install()
  await page.reload()
  if (name === 'a stalled download') {
    await page.clock.runFor(1000)
    await expect.poll(() => service.asked.length).toBe(1)
    await page.clock.runFor(20_000)
  }
  await noConnection()
  expect(await read('.tarvello/morvik/morvik/js/name.js')).toContain('packaged')

  answer(archive())
  await tap('riprova')
  await home('new')
  expect(await read('.tarvello/cards.json')).toBe(cards)
})

test('files that an update left waiting are moved in at the next start', async () => {
  await install()
  await write({
    '.tarvello/morvik_tmp/morvik/js/name.js': 'export const name = "updated"',
    '.tarvello/morvik_tmp/morvik/js/name.dlog': 'ok',
    '.tarvello/morvik_tmp/morvik/js/app.js': 'half a fi',
    // Of the same name but for its ending, and not fetched.
    '.tarvello/morvik/morvik/js/name.css': 'kept',
    '.tarvello/morvik/update_lumenpass_version.json': JSON.stringify({
      '': '',
      '../cards.json': 'x',
      'morvik/js/app.js': 'x',
      'morvik/js/name.css': 'x',
      'morvik/js/name.js': 'x',
    }),
  })
  await page.reload()
  await home('updated')
  expect(await read('.tarvello/morvik/morvik/js/name.css')).toBe('kept')
  expect(await page.evaluate(() => window.host?.files.exists('.tarvello/morvik_tmp'))).toBe(false)
})

const CONTENT = '.tarvello/morvik'
const faults: [string, Content][] = [
  ['a foreign version file', { 'lumen_versione.txt': '5.9.1\n' }],
  ['a main page of another form', { 'morvik/index.html': '<html><head></head><body></body></html>' }],
  [
    'a missing script',
    { 'morvik/index.html': '<head><!--<lumeninit scripts="1" />--><script src="no.js"></script></head><body></body>' },
  ],
  ['a home that never loads', { 'morvik/js/app.js': 'export function lumeninit_loaded() {}' }],
]

/** Lets the loader's timer run out, start after start. */
async function waitForEnd(ended: () => Promise<unknown>) {
  let over = false
  const end = ended().then(() => {
    over = true
  })
  while (!over) {
    await page.clock.runFor(1000).catch(() => {})
    await new Promise(resolve => setTimeout(resolve, 20))
  }
  await end
}

test.each(faults)('%s is cured by a new install', async (_, broken) => {
  await install()
  await write(Object.fromEntries(Object.entries(broken).map(([name, text]) => [`${CONTENT}/${name}`, text])))
  answer(archive())
  await page.clock.install()
  await page.reload()
  await waitForEnd(() => home('new'))
  expect(service.asked).toHaveLength(1)
  await waitForEnd(() => page.waitForFunction(() => !localStorage.getItem('failed_starts')))
})

test.each(faults)('%s on the server too ends the reloads', async (_, broken) => {
  await install()
  await write(Object.fromEntries(Object.entries(broken).map(([name, text]) => [`${CONTENT}/${name}`, text])))
  answer(archive(broken))
  await page.clock.install()
  let starts = 0
  page.on('domcontentloaded', () => starts++)
  await page.reload()
  await waitForEnd(noConnection)
  expect([starts, service.asked.length]).toEqual([4, 1])

  answer(archive())
  await tap('riprova')
  await waitForEnd(() => home('new'))
})

test.each([
  ['missing', null],
  ['broken', 'window.shell.('],
])('a %s loader is installed again', async (_, loader) => {
  await install()
  if (loader) await write({ [`${CONTENT}/js/init.js`]: loader })
  else await page.evaluate(() => window.host?.files.remove('.tarvello/morvik/js/init.js'))
  answer(archive({ 'js/init.js': 'broken(' }))
  await page.reload()
  await noConnection()
  expect(service.asked).toHaveLength(1)
  answer(archive())
  await tap('riprova')
  await home('new')
})

test('the link that opened the app outlives a failed start', async () => {
  await install()
  await write({ [`${CONTENT}/lumen_versione.txt`]: '5.9.0' })
  answer(archive())
  await page.goto(`${page.url()}?link=${encodeURIComponent('tarvello://?azione=openPage&pageUrl=card.html')}`)
  await home('new')
  expect(await page.evaluate(() => window.shell?.mainAction)).toMatch(
    /&lumenpass:\/\/\?azione=openPage&pageUrl=card\.html$/,
  )
})
