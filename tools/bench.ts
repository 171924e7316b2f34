import { gzipSync } from 'node:zlib'
import { type Browser, chromium, type Page, type Response } from 'playwright-core'
import { type Backend, createBackend } from '../backend/index'
import { manyWares } from '../backend/shop/wares'
import { createDevice } from '../host/server'
import { hiddenBrowser } from './browser.mjs'
import { buildAll } from './build'

/**
 * Each time is also told as a ratio to an empty page of the same kit, opened before and after: so different machines
 * compare, and what else a busy one does counts little.
 */
type Figure = { time: number; ratio: number }

const ROUNDS = 9
const DISHES = 500
const WARES = 2_000
const SLOWER = 4
const PHONE = {
  viewport: { width: 390, height: 844 },
  userAgent: 'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 Chrome/156.0 Mobile Safari/537.36',
}

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1]

/** In every page: resolves once so many elements are on screen, with the time since the page was asked for. */
const SEEN = `window.seen = async (selector, count = 1) => {
  const shown = () => [...document.querySelectorAll(selector)].filter(element => element.checkVisibility())
  do await new Promise(requestAnimationFrame)
  while (shown().length < count)
  await new Promise(painted => setTimeout(painted))
  return performance.now()
}`

async function load(page: Page, address: string, selector: string): Promise<number> {
  await page.goto(address, { waitUntil: 'commit' })
  return page.evaluate(`seen('${selector}')`)
}

/** What goes on in a page that has come must not slow down what is measured next. */
async function visit(page: Page, address: string, selector: string) {
  const time = await load(page, address, selector)
  await page.goto('about:blank')
  return time
}

/** How long it takes from a call into the `app` until what it brings is on screen. */
const call = (page: Page, code: string, selector: string, count = 1): Promise<number> =>
  page.evaluate(`import('app').then(async app => {
    const start = performance.now()
    void ${code}
    return (await seen('${selector}', ${count})) - start
  })`)

const open = (page: Page, url: string, selector: string, count?: number) =>
  call(page, `app.apri('${url}', 'x', { transition_direction: 'no' })`, selector, count)
/** A page with nothing but a few lines of text. */
const openSmall = (page: Page) => open(page, 'windows_phone_installer.html', '.install-steps')

const closeView = (page: Page) =>
  page.evaluate(`import('app').then(app => app.NavigationService.pop({ doTransition: false }))`)

/** An empty page that comes as the installed app does: from the device's files, with the kit that draws the app. */
const EMPTY = `<!doctype html>
<script type="importmap">{"imports":{"vue":"./js/vue.js"}}</script>
<div id="root"></div>
<script type="module">
  import { createApp, h } from 'vue'
  createApp(() => h('div', { id: 'empty' })).mount('#root')
</script>`

/** Opens the empty page beside the app, in a window of its own. */
async function emptyPage(app: Page) {
  const address: string = await app.evaluate(`(async path => {
    await host.files.write(path, ${JSON.stringify(EMPTY)})
    return host.files.url(path)
  })('.tarvello/morvik/morvik/empty.html')`)
  const page = await app.context().newPage()
  return () => visit(page, address, '#empty')
}

/** Works again and again, with an empty page in between. */
async function measure(floor: () => Promise<number>, work: (round: number) => Promise<number>): Promise<Figure> {
  // The first round warms the caches.
  await work(0)
  const times: number[] = []
  const ratios: number[] = []
  let before = await floor()
  for (let round = 1; round <= ROUNDS; round++) {
    const time = await work(round)
    const after = await floor()
    times.push(time)
    ratios.push((2 * time) / (before + after))
    before = after
  }
  return { time: median(times), ratio: median(ratios) }
}

/** A menu of about so many dishes, those of the shop again and again. Answers how many it has become. */
function lengthen({ kitchen: { menu } }: Backend, length: number) {
  const factor = length / menu.reduce((sum, { dishes }) => sum + dishes.length, 0)
  for (const category of menu) {
    const { dishes } = category
    category.dishes = Array.from({ length: Math.round(dishes.length * factor) }, (_, i) => {
      const dish = dishes[i % dishes.length]
      return { ...dish, id: dish.id + 1000 * Math.floor(i / dishes.length) }
    })
  }
  return menu.reduce((sum, { dishes }) => sum + dishes.length, 0)
}

/** Loads a list by going to its end again and again. Answers how many rows it has. */
const readAll = (page: Page, scroller: string, row: string): Promise<number> =>
  page.evaluate(`(async () => {
    for (; document.querySelector('.paged-end'); await new Promise(requestAnimationFrame))
      document.querySelector('${scroller}').scrollTop = 1e9
    return document.querySelectorAll('${row}').length
  })()`)

/** A tap on a dish of the menu, on a phone that reckons slower than this machine. */
async function openDish(page: Page, id: number) {
  const phone = await page.context().newCDPSession(page)
  await phone.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  const time = await call(page, `document.querySelector('.product${id} button').click()`, '.dish-detail')
  await phone.detach()
  await closeView(page)
  return time
}

/** The first start of the web version, in kilobytes as a server sends them: all that it asks for until its home stands. */
async function firstStart(browser: Browser, address: string) {
  const page = await browser.newPage(PHONE)
  await page.addInitScript(SEEN)
  const answers: Response[] = []
  page.on('response', answer => answers.push(answer))
  await load(page, address, '#home_container')
  const size = async (type: string) => {
    const bodies = answers.filter(answer => answer.headers()['content-type']?.startsWith(type)).map(one => one.body())
    return (await Promise.all(bodies)).reduce((sum, body) => sum + gzipSync(body, { level: 9 }).length / 1000, 0)
  }
  const sizes = { scripts: await size('text/javascript'), styles: await size('text/css') }
  await page.close()
  return sizes
}

const cell = (value: number, unit: string) => `${value.toFixed(1).padStart(8)} ${unit}`
const verdict = (value: number, most: number, unit: string) =>
  `   ${value <= most ? 'met' : 'missed'}: at most ${most} ${unit}`
const print = (name: string, ...cells: string[]) => console.log(name.padEnd(48) + cells.join(''))
const printTime = (name: string, { time, ratio }: Figure, target = '') =>
  print(name, cell(time, 'ms'), cell(ratio, 'x'), target)

await buildAll()
const backend = await createBackend()
const device = await createDevice({ service: backend.url })
const browser = await chromium.launch(hiddenBrowser())
const context = await browser.newContext(PHONE)
await context.addInitScript(SEEN)
const page = await context.newPage()

await page.goto(device.url)
await page.getByRole('button', { name: 'Continua' }).click()
await page.locator('#home_container').waitFor()
const floor = await emptyPage(page)

printTime('an empty page of the kit', await measure(floor, floor))
const start = await measure(floor, () => visit(page, device.url, '#home_container'))
printTime('start of the installed app to its home', start, verdict(start.ratio, 5, 'x'))

backend.shop.opzioni.slider_home = 'vetrina'
// The device learns it for its next start.
await load(page, device.url, '#home_container')
await page.waitForTimeout(1_000)
const withSlides = await measure(floor, () => visit(page, device.url, '#home_container'))
printTime('the same with slides at its top', withSlides, verdict(withSlides.ratio, 5, 'x'))
printTime('until they are there', await measure(floor, () => visit(page, device.url, '.slide img')))

await load(page, device.url, '#home_container')
printTime(
  'page to page',
  await measure(floor, round => (round % 2 ? open(page, 'home.html', '#home_container') : openSmall(page))),
)
printTime(
  'a view over the page',
  await measure(floor, async () => {
    const time = await call(page, `app.NavigationService.push(app.InputModal, 'x', { message: 'x' })`, '.modal-view')
    await closeView(page)
    return time
  }),
)

/** Until the list stands where it stood: what is far from there follows. */
const backTo = (row: string) =>
  measure(floor, async () => {
    await openSmall(page)
    return call(page, 'app.apri_briciola({ skipAnimation: true })', row)
  })
await call(page, `app.apri_remoto('ospiti.html', 'x', { transition_direction: 'no' })`, '.guest')
const rows = await readAll(page, '#page-scroller', '.guest')
printTime(`back to a list of ${rows} rows`, await backTo('.guest'))

backend.windows.push(manyWares(WARES))
const openWindow = () => open(page, 'vetrina.html?id=90', '.ware-tile')
printTime(
  `a shop window of ${WARES} products, its first ones`,
  await measure(floor, async () => {
    await openSmall(page)
    return openWindow()
  }),
)
const wares = await readAll(page, '.tabPanel', '.ware-tile')
printTime(`back to it, with ${wares} of them read`, await backTo('.ware-tile'))

await page.evaluate(`import('app').then(app => app.CartService.requestNewCart(1, 1))`)
await open(page, 'selforder_catalog.html?catalogId=1', '.dish')
for (const [id, name] of Object.entries({ 201: 'a pizza', 401: 'pasta', 801: 'a drink' })) {
  const dish = await measure(floor, () => openDish(page, Number(id)))
  printTime(`${name}, on a ${SLOWER} times slower processor`, dish, verdict(dish.time, 100, 'ms'))
}

const dishes = lengthen(backend, DISHES)
const openMenu = (count: number) =>
  measure(floor, async () => {
    await openSmall(page)
    return open(page, 'selforder_catalog.html?catalogId=1', '.dish', count)
  })
printTime(`a menu of ${dishes} dishes, its first ones`, await openMenu(1))
const menu = await openMenu(dishes)
printTime('all of them', menu, verdict(menu.time, 129, 'ms'))
const { scripts, styles } = await firstStart(browser, backend.web())
print('scripts of the first start in a browser', cell(scripts, 'kB'), verdict(scripts, 90, 'kB'))
print('its styles', cell(styles, 'kB'))

await browser.close()
await device.close()
await backend.close()
