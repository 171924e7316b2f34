/*
 * Moves a carousel with swipes, keys and changes by its owner, often before the previous movement
 * has ended. The page in `SOURCE` is served by the backend and runs in the browser. It leaves
 * itself, the indexes it was told and a count of drawn panels on `window`, where the tests read
 * and change them. After each step two things must agree: the panel in view and the last index
 * told.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test as appTest, home, inApp, show as leaveFor, soon, swipe } from './app'

/**
 * Motion is switched on, because these tests interrupt the carousel between two panels.
 */
const test = appTest.extend({ reducedMotion: 'no-preference' })

/** Five panels, each longer than the screen; `moved` hears what the carousel tells. */
const SOURCE = `
  import * as app from 'app'
  import { h } from 'vue'
  window.moved = []
  window.drawn = 0
  export default class extends app.Page {
    index = Number(this.request.index)
    count = Number(this.request.count)
    onShown() { window.carousel = this }
    moved(index) { window.moved.push(index); this.index = index }
    panel(index) {
      window.drawn++
      return h('div', { class: 'panel', style: 'height: 100%; overflow: auto' }, h('div', { style: 'height: 1500px' }, index))
    }
    content() {
      const { count, index, moved, panel } = this
      return h('div', { style: 'height: 400px' }, h(app.Carousel, { count, index, panel, onMoved: moved }))
    }
  }`

/**
 * `carousel` is the page that owns the carousel, not the component, so setting its `index` is a
 * request by the owner.
 */
type Seen = { moved: number[]; drawn: number; carousel: { index: number; count: number } }

const show = async (page: Page, query: string) => {
  await inApp(page, ({ apri_remoto }, query) => apri_remoto(`panels.html?${query}`, 'Panels'), query)
  await page.locator('.carousel-track').waitFor()
}
/**
 * `void` keeps the page object from being returned, as `evaluate` would try to serialise it.
 */
const set = (page: Page, values: Partial<Seen['carousel']>) =>
  page.evaluate(values => void Object.assign((window as unknown as Seen).carousel, values), values)

/** The panel in view, by its place on the screen; none while two share it. */
const inView = (page: Page) =>
  page.evaluate(() => {
    // A sheet counts as in view when its left edge is less than one pixel from the track's; if
    // there is none, the result is -1.
    const { left = 0 } = document.querySelector('.carousel-track')?.getBoundingClientRect() ?? {}
    return [...document.querySelectorAll('.carousel-sheet')].findIndex(
      sheet => Math.abs(sheet.getBoundingClientRect().left - left) < 1,
    )
  })
const told = (page: Page) => page.evaluate(() => (window as unknown as Seen).moved)
/**
 * Emptying the list at the end keeps an old message from satisfying the next check. Only the last
 * index counts, so intermediate ones are allowed.
 */
const comesTo = async (page: Page, index: number) => {
  await soon(async () => expect([await inView(page), (await told(page)).at(-1)]).toEqual([index, index]))
  await page.evaluate(() => (window as unknown as Seen).moved.splice(0))
}

test('a carousel follows fingers, keys and its owner, however quickly they come', async ({ open, backend }) => {
  const page = await open('web')
  backend.file('morvik/panels.js', SOURCE)
  await show(page, 'index=3&count=5')
  await soon(async () => expect(await inView(page)).toBe(3))
  // Compared again at the end: moving between panels must not draw any of them anew.
  const drawn = await page.evaluate(() => (window as unknown as Seen).drawn)

  const left = () => swipe(page, [300, 300], [80, 300])
  const right = () => swipe(page, [80, 300], [300, 300])
  await left()
  await comesTo(page, 4)
  await right()
  await comesTo(page, 3)
  await right()
  await comesTo(page, 2)
  // At once after a swipe, the new panel scrolls by itself.
  await left()
  await swipe(page, [200, 400], [200, 250])
  await comesTo(page, 3)
  expect(await page.locator('.panel').evaluateAll(panels => panels.map(panel => panel.scrollTop > 50))).toEqual([
    false,
    false,
    false,
    true,
    false,
  ])

  await page.locator('.carousel-track').focus()
  // From panel 3, three steps left reach 0 and one step right reaches 1.
  for (const key of ['ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'ArrowRight']) await page.keyboard.press(key)
  await comesTo(page, 1)

  // The second request comes 50 ms after the first and replaces it; the carousel must end at 2.
  await set(page, { index: 4 })
  await page.waitForTimeout(50)
  await set(page, { index: 2 })
  await comesTo(page, 2)
  // The owner hears of it when a finger takes back what it has asked for.
  await set(page, { index: 3 })
  await right()
  await comesTo(page, 2)
  expect(await page.evaluate(() => (window as unknown as Seen).drawn)).toBe(drawn)

  // Who leaves before it stands still has moved it all the same.
  await page.locator('.carousel-track').press('ArrowRight')
  await leaveFor(page, 'home.html')
  await home(page)
  // The list was emptied at panel 2, so the interrupted step is told exactly once, as 3.
  expect(await told(page)).toEqual([3])
})

test('a carousel keeps its panel when the phone is turned, and when panels come and go', async ({ open, backend }) => {
  const page = await open('web')
  backend.file('morvik/panels.js', SOURCE)
  // The index is 7 before there are any panels. It must be kept until nine of them arrive, and not
  // be cut down to 0.
  await show(page, 'index=7&count=0')
  await set(page, { count: 9 })
  await soon(async () => expect(await inView(page)).toBe(7))
  // A new width shifts each panel's offset. The carousel must correct its position without telling
  // the owner of a move.
  await page.setViewportSize({ width: 844, height: 390 })
  await soon(async () => expect(await inView(page)).toBe(7))
  expect(await told(page)).toEqual([])
  // With three panels left, 7 is out of range: the carousel goes to the last one, 2, and tells its
  // owner.
  await set(page, { count: 3 })
  await comesTo(page, 2)
})
