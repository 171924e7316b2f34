/*
 * Runs tabbed pages in a browser and checks that the selected title, the usable panel and the
 * scroll position of the track agree. The first two tests serve SOURCE as a page, open it through
 * show with the number of tabs in its address, and compare window.moves with the moves they
 * caused. SOURCE has to be given to the backend before show, and its list of moves lasts from one
 * visit to the next. The last test puts plain tab markup through app.tabInit instead.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test as appTest, inApp, soon, swipe } from './app'

/**
 * With motion left on, a move can take a while to end, so the checks of moves and positions go
 * through soon.
 */
const test = appTest.extend({ reducedMotion: 'no-preference' })

/** The page keeps its tabs for the next visit; `moves` hears of every move. */
const SOURCE = `
  import * as app from 'app'
  window.moves = []
  let tabs
  export default class extends app.Page {
    tabs = tabs ??= app.setupTabs()
    onShown() {
      const elements = Array.from({ length: Number(this.request.tabs) }, (_, i) => ({
        title: 'tab <b>' + (i + 1) + '</b>',
        content: i === 3 ? undefined : () => 'panel ' + (i + 1),
      }))
      this.tabs.init(elements, { afterMoveCallback: (element, index) => window.moves.push(index) })
    }
    briciola_extension() { return this.tabs.header() }
    content() { return this.tabs.content() }
  }`

/**
 * Waits for the first panel to be in the document, without asking that it be in view, because a
 * page may open at another tab: the second visit below opens at tab 2.
 */
const show = async (page: Page, tabs: number) => {
  await inApp(page, ({ apri_remoto }, tabs) => apri_remoto(`tabs.html?tabs=${tabs}`, 'Tabs'), tabs)
  await page.getByText('panel 1').waitFor({ state: 'attached' })
}
/** Every move is told of when it has ended. */
const moves = (page: Page) => page.evaluate(() => Reflect.get(window, 'moves') as number[])
/** The title that is marked, and the panel that can be used. */
const isAt = (page: Page, number: number) =>
  soon(async () =>
    expect([
      await page.getByRole('tab', { selected: true }).textContent(),
      await page.locator('.carousel-panel:not([inert])').textContent(),
      await page.locator('.carousel-track').evaluate(track => track.scrollLeft / track.clientWidth + 1),
    ]).toEqual([`Tab ${number}`, number === 4 ? expect.stringContaining('niente') : `panel ${number}`, number]),
  )

test('swipe tabs follow taps, fingers and keys, and open the next time where they were', async ({ open, backend }) => {
  const page = await open('web')
  backend.file('morvik/tabs.js', SOURCE)
  await show(page, 5)
  await isAt(page, 1)
  const told = (...all: number[]) => soon(async () => expect(await moves(page)).toEqual(all))
  // The finger goes 240 pixels to the left, which brings the next tab. Moves are told by index
  // from 0 and isAt counts from 1, so index 1 is tab 2, where the track has scrolled one full
  // width: 1 + 1 = 2.
  await swipe(page, [300, 400], [60, 400])
  await told(1)
  await isAt(page, 2)
  // The jump from tab 2 to tab 4 passes tab 3 without telling of index 2. The fourth element has
  // no content function, so its panel shows a text with "niente".
  await page.getByRole('tab', { name: 'Tab 4' }).click()
  await told(1, 3)
  await isAt(page, 4)
  await page.keyboard.press('ArrowLeft')
  await told(1, 3, 2)
  // The arrow key was pressed on the titles before; now the focus is on the track, where it has to
  // work too.
  await page.locator('.carousel-track').focus()
  await page.keyboard.press('ArrowLeft')
  await told(1, 3, 2, 1)
  await isAt(page, 2)

  await show(page, 3)
  await isAt(page, 2)
  // Opening at tab 2 again is no move, so the four from the first visit are still all there are.
  expect(await moves(page)).toHaveLength(4)
})

test('two tabs share the width, and a single one has neither title nor carousel', async ({ open, backend }) => {
  const page = await open('web')
  backend.file('morvik/tabs.js', SOURCE)
  await show(page, 2)
  const widths = await page.getByRole('tab').evaluateAll(tabs => tabs.map(tab => tab.getBoundingClientRect().width))
  expect(widths).toEqual([195, 195])
  await show(page, 1)
  expect(await page.getByRole('tab').count()).toBe(0)
  await swipe(page, [300, 400], [60, 400])
  expect(await page.locator('.carousel').count()).toBe(0)
  expect(await moves(page)).toEqual([])
  // Without titles or a carousel, the one panel has to fill the scrolling area exactly.
  const [panel, scroller] = await Promise.all(
    ['.tabPanel', '#page-scroller'].map(area => page.locator(area).boundingBox()),
  )
  expect(panel).toEqual(scroller)
})

test('simple tabs in a text of the shop switch by tap and key', async ({ open, backend }) => {
  const page = await open('web')
  const text = [1, 2].map(
    n => `<div class="tab_h" tab="${n}">Title ${n}</div><p class="tab_c" tab="${n}">Text ${n}</p>`,
  )
  backend.file(
    'morvik/text.js',
    `import * as app from 'app'
     import { h } from 'vue'
     export default class extends app.Page {
       onShown() { app.tabInit(this.request.start) }
       content() { return h(app.Markup, { text: ${JSON.stringify(text.join(''))} }) }
     }`,
  )
  // Joins what is visible, so two texts showing at once would give "Text 1,Text 2" and fail.
  const shown = async () => (await page.locator('.tab_c:visible').allTextContents()).join()
  // A missing start and a start of 0 both lead to the first tab; 2 is matched with the tab
  // attribute, which counts from 1.
  for (const [query, first] of [
    ['', 'Text 1'],
    ['?start=0', 'Text 1'],
    ['?start=2', 'Text 2'],
  ]) {
    await inApp(page, ({ apri_remoto }, query) => apri_remoto(`text.html${query}`, 'Text'), query)
    await soon(async () => expect(await shown()).toBe(first))
  }
  // The last round ended on the second tab, so this tap has something to change.
  await page.getByText('Title 1').click()
  expect(await shown()).toBe('Text 1')
  expect(await page.locator('.label_on').textContent()).toBe('Title 1')
  await page.getByText('Title 2').press('Enter')
  expect(await shown()).toBe('Text 2')
})
