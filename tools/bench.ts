import { chromium, type Page } from 'playwright-core'
import { createBackend } from '../backend/index'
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

/** Loads the guest book by going to its end again and again, then scrolls back through it as fast as a hand does. */
const longList = (page: Page) =>
  page.evaluate(`import('app').then(async ({ apri_remoto }) => {
    const frame = () => new Promise(requestAnimationFrame)
    const start = performance.now()
    await apri_remoto('ospiti.html', 'x', { transition_direction: 'no' })
    const scroller = document.getElementById('page-scroller')
    while (document.querySelector('.paged-end')) {
      scroller.scrollTop = scroller.scrollHeight
      await frame()
    }
    const loaded = performance.now() - start
    const frames = []
    let last = await frame()
    for (; scroller.scrollTop > 0; frames.push(-last + (last = await frame()))) scroller.scrollTop -= 150
    return { rows: document.querySelectorAll('.guest').length, loaded, frames }
  })`) as Promise<{ rows: number; loaded: number; frames: number[] }>

await buildAll()
const backend = await createBackend()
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

const row = (name: string, time: number) =>
  console.log(`${name.padEnd(44)}${time.toFixed(1).padStart(8)} ms ${(time / empty).toFixed(2).padStart(7)} x`)
row('an empty page', empty)
row('start of the installed app to its home', start)
row('page to page', median(pages))
row('a view over the page', median(views))
row(`a list of ${list.rows} rows, loaded`, list.loaded)
row('the same, scrolled through: its slowest frame', Math.max(...list.frames))
console.log(`frames of ${list.frames.length} that took over 34 ms: ${list.frames.filter(time => time > 34).length}`)

await browser.close()
await device.close()
await backend.close()
