import { chromium, type Page } from 'playwright-core'
import { type Backend, createBackend } from '../backend/index'
import { createDevice } from '../host/server'
import { hiddenBrowser } from './browser.mjs'
import { buildAll } from './build'

/** Times as ratios to an empty page in the same browser and run, so that runs on different machines compare. */
const ROUNDS = 9

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1]

async function measure(work: () => Promise<unknown>) {
  const times: number[] = []
  for (let round = 0; round <= ROUNDS; round++) {
    const start = performance.now()
    await work()
    // The first round warms the caches.
    if (round) times.push(performance.now() - start)
  }
  return median(times)
}

/** From the call of `apri` to the new page on screen, measured in the page itself. */
const openPage = (page: Page, url: string) =>
  page.evaluate(`import('app').then(async ({ apri }) => {
    const start = performance.now()
    await apri(${JSON.stringify(url)}, 'x', { transition_direction: 'no' })
    await new Promise(done => requestAnimationFrame(() => setTimeout(done)))
    return performance.now() - start
  })`) as Promise<number>

/** From the call of `push` to the view on screen, in the page itself. */
const openView = (page: Page) =>
  page.evaluate(`import('app').then(async ({ InputModal, NavigationService }) => {
    const start = performance.now()
    await NavigationService.push(InputModal, 'x', { message: 'x' }, { doTransition: false })
    await new Promise(done => requestAnimationFrame(() => setTimeout(done)))
    const time = performance.now() - start
    await NavigationService.pop({ doTransition: false })
    return time
  })`) as Promise<number>

/** Loads the guest book by going to its end again and again, scrolls back as a quick hand does, leaves it and returns. */
const longList = (page: Page) =>
  page.evaluate(`import('app').then(async ({ apri, apri_briciola, apri_remoto }) => {
    const frame = () => new Promise(requestAnimationFrame)
    const timed = async work => {
      const start = performance.now()
      await work()
      await new Promise(done => requestAnimationFrame(() => setTimeout(done)))
      return performance.now() - start
    }
    const loaded = await timed(async () => {
      await apri_remoto('ospiti.html', 'x', { transition_direction: 'no' })
      while (document.querySelector('.paged-end')) {
        document.getElementById('page-scroller').scrollTop = 1e9
        await frame()
      }
    })
    const scroller = document.getElementById('page-scroller')
    const frames = []
    let last = await frame()
    for (; scroller.scrollTop > 0; frames.push(-last + (last = await frame()))) scroller.scrollTop -= 150
    await apri('windows_phone_installer.html', 'x', { transition_direction: 'no' })
    const back = await timed(() => apri_briciola({ skipAnimation: true }))
    return { rows: document.querySelectorAll('.guest').length, loaded, frames, back }
  })`) as Promise<{ rows: number; loaded: number; frames: number[]; back: number }>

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

/** Opens the catalogue, searches and filters it, puts dishes into the cart, and scrolls it as a quick hand does. */
const catalogue = (page: Page, dishes: number, rounds: number) =>
  page.evaluate(`import('app').then(async ({ apri, cartRecord, CartService, state }) => {
    const frame = () => new Promise(requestAnimationFrame)
    const shown = () => [...document.querySelectorAll('.dish')].filter(dish => dish.offsetParent).length
    const median = values => values.sort((a, b) => a - b)[values.length >> 1]
    const timed = async work => {
      const times = []
      for (let round = 0; round < ${rounds}; round++) {
        const start = performance.now()
        await work(round)
        await new Promise(done => requestAnimationFrame(() => setTimeout(done)))
        times.push(performance.now() - start)
      }
      return median(times)
    }
    await CartService.requestNewCart(1, 1)
    const opened = []
    const complete = []
    for (let round = 0; round < ${rounds}; round++) {
      await apri('windows_phone_installer.html', 'x', { transition_direction: 'no' })
      while (shown()) await frame()
      const start = performance.now()
      void apri('selforder_catalog.html?catalogId=1', 'x', { transition_direction: 'no' })
      while (!shown()) await frame()
      opened.push(performance.now() - start)
      while (shown() < ${dishes}) await frame()
      complete.push(performance.now() - start)
    }
    const filter = await timed(round => { state.ALLERGEN_FILTER = round % 2 ? [] : [5] })
    state.ALLERGEN_FILTER = []
    await frame()
    const line = { uuid: 'x', productId: 201, quantity: 1, details: [{}] }
    const add = await timed(round => {
      cartRecord.cart = { ...cartRecord.cart, items: Array(round + 1).fill(line), totalQuantity: round + 1, amount: 1 }
    })
    const scroller = document.getElementById('page-scroller')
    const frames = []
    let last = await frame()
    for (let i = 0; i < 120; i++, frames.push(-last + (last = await frame()))) scroller.scrollTop += 150
    document.querySelector('.fab-button').click()
    await frame()
    const field = document.getElementById('anchorsTabsSearchInput')
    const search = await timed(async round => {
      const before = shown()
      field.value = ['pizza', 'funghi', 'mozzarella'][round % 3]
      field.dispatchEvent(new Event('input'))
      while (shown() === before) await frame()
    })
    return { opened: median(opened), complete: median(complete), filter, add, search, frame: median(frames) }
  })`) as Promise<Record<'opened' | 'complete' | 'filter' | 'add' | 'search' | 'frame', number>>

await buildAll()
const backend = await createBackend()
const dishes = lengthen(backend, 500)
const device = await createDevice({ service: backend.url })
const browser = await chromium.launch(hiddenBrowser())
const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
const home = () => page.locator('#home_container').waitFor()

await page.goto(device.url)
await page.getByRole('button', { name: 'Continua' }).click()
await home()

const empty = await measure(() => page.goto(`${backend.url}/chiudi.html`))
await page.goto(device.url)
const start = await measure(async () => {
  await page.reload()
  await home()
})
const pages: number[] = []
for (let round = 0; round < ROUNDS; round++)
  for (const url of ['windows_phone_installer.html', 'home.html']) pages.push(await openPage(page, url))
const views: number[] = []
for (let round = 0; round < ROUNDS; round++) views.push(await openView(page))
const list = await longList(page)
const menu = await catalogue(page, dishes, ROUNDS)

const row = (name: string, time: number) =>
  console.log(`${name.padEnd(44)}${time.toFixed(1).padStart(8)} ms ${(time / empty).toFixed(2).padStart(7)} x`)
row('an empty page', empty)
row('start of the installed app to its home', start)
row('page to page', median(pages))
row('a view over the page', median(views))
row(`a list of ${list.rows} rows, loaded`, list.loaded)
row('back to them', list.back)
row('a frame while they are scrolled', median(list.frames))
console.log(`frames of ${list.frames.length} that took over 34 ms: ${list.frames.filter(time => time > 34).length}`)
row(`a catalogue of ${dishes} dishes, its first ones`, menu.opened)
row('all of them', menu.complete)
row('its search, with the half second of typing', menu.search)
row('its allergen filter', menu.filter)
row('a dish more in the cart', menu.add)
row('a frame while it is scrolled', menu.frame)

await browser.close()
await device.close()
await backend.close()
