/*
 * Exercises the row of section titles above a long list: tapping, scrolling, searching, and
 * opening a view on top. The first group measures positions and highlights on the wine page, in
 * the app and on the web. The second serves a page of its own, which counts on `window` how often
 * rows are drawn and logs what the tabs report. Both install the page's clock only once the list
 * is there, and then move its timers on by `runFor`.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import { test as appTest, back, inApp, KINDS, settled, soon } from './app'

/**
 * The shared fixture asks for reduced motion; here the movement itself is under test.
 */
const test = appTest.extend({ reducedMotion: 'no-preference' })

const openWines = async (page: Page) => {
  await inApp(page, ({ apri_remoto }) => apri_remoto('vini.html', 'Vini'))
  await page.locator('.wine').first().waitFor()
}
const title = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
const active = (page: Page) => page.locator('.tabSelected').textContent()
const top = (page: Page) => page.locator('#page-scroller').evaluate(scroller => scroller.scrollTop)
const button = (page: Page) => page.locator('.fab-button')

/** Every title that has been the active one since. */
const watchTitles = (page: Page) =>
  page.evaluate(() => {
    const seen: string[] = []
    // Runs on each change of class, so the same title may be noted several times in a row;
    // `seenTitles` drops the repeats.
    const note = () => seen.push(document.querySelector('.tabSelected')?.textContent ?? '')
    // The highlight is a class that moves from title to title, so the whole row is observed. The
    // row must exist already, which is why this is called after `openWines`.
    new MutationObserver(note).observe(document.querySelector('.tabTitlesWrapper') as Element, {
      attributeFilter: ['class'],
      subtree: true,
    })
    Object.assign(window, { seen })
  })
/**
 * A set keeps the order in which titles first came: Bianchi, Bianchi, Rossi d'Italia gives two
 * entries in that order.
 */
const seenTitles = (page: Page) => page.evaluate(() => [...new Set(Reflect.get(window, 'seen') as string[])])

describe.for(KINDS)('the wine list in the %s', kind => {
  test('a tap on a title leads to its section, and scrolling moves the highlight', async ({ open }) => {
    const page = await open(kind)
    await openWines(page)
    expect(await active(page)).toBe('Bollicine')
    await watchTitles(page)
    await page.clock.install()
    await title(page, 'Bianchi').click()
    // Tapped while the scroll to Bianchi may still be running. The highlight has to go straight
    // from one chosen title to the other, without lighting up the sections that pass by.
    await title(page, "Rossi d'Italia").click()
    await settled(page)
    await page.clock.runFor(800)
    expect(await seenTitles(page)).toEqual(['Bianchi', "Rossi d'Italia"])
    const heading = await page.getByRole('heading', { name: "Rossi d'Italia" }).boundingBox()
    const scroller = await page.locator('#page-scroller').boundingBox()
    // The heading rests 10 pixels below the top of the scroller; zero digits of precision allow
    // less than half a pixel either way. A missing box counts as 0.
    expect((heading?.y ?? 0) - (scroller?.y ?? 0)).toBeCloseTo(10, 0)
    // Too short to reach the top, and still the one that was chosen.
    await title(page, 'Dolci').click()
    await settled(page)
    await page.clock.runFor(800)
    expect(await active(page)).toBe('Dolci')

    // Wheel events go to what lies under the pointer, so it has to be over the list first. The
    // distance is far more than the list's length and simply ends at the top.
    await page.mouse.move(200, 500)
    await page.mouse.wheel(0, -20_000)
    await soon(async () => expect(await active(page)).toBe('Bollicine'))
    await page.mouse.wheel(0, 1_200)
    await soon(async () => expect(await active(page)).toBe('Bianchi'))

    // A busy browser hears of the wheel when it has already scrolled the list.
    await title(page, 'Dolci').click()
    // The tap's own scroll may not be over yet. The wheel has to free the highlight from the
    // tapped title, so that the section really at the top gets it.
    await page.locator('#page-scroller').evaluate(scroller => {
      scroller.scrollTop = 0
      scroller.dispatchEvent(new WheelEvent('wheel'))
    })
    await soon(async () => expect(await active(page)).toBe('Bollicine'))
  })

  test('a wine opens over the list, and everything is where it was when it closes', async ({ open }) => {
    const page = await open(kind)
    await openWines(page)
    // Notes the scroll position, the active title and the row's place, opens the wine, goes back
    // and expects all three unchanged. `row` is looked up anew each time, so the last check
    // measures the row as it stands after closing.
    const visit = async (name: string) => {
      const before = [await top(page), await active(page)]
      const row = page.getByRole('button', { name }).first()
      const place = await row.boundingBox()
      await row.click()
      await page.getByRole('tab', { name: 'Da provare con' }).click()
      await page.getByRole('tabpanel').getByRole('listitem').first().waitFor()
      await settled(page)
      const header = await page.locator('#header_fix').boundingBox()
      // The view begins right below the header, leaving it in sight.
      expect((await page.locator('.modal-view').boundingBox())?.y).toBe(header?.height)
      await back(page)
      await settled(page)
      expect([await top(page), await active(page)]).toEqual(before)
      expect(await row.boundingBox()).toEqual(place)
    }
    await title(page, 'Rossi di casa').click()
    await settled(page)
    await visit('Sangiovese riserva')
    // At the very end, where the page has no room to spare.
    await page.mouse.move(200, 500)
    await page.mouse.wheel(0, 20_000)
    await soon(async () => expect(await active(page)).toBe('Dolci'))
    await visit('Recioto')

    // The button opens the search and puts the cursor in it, as the keys are sent to whatever has
    // the focus.
    await button(page).click()
    await page.keyboard.type('etna')
    await soon(async () => expect(await page.locator('.wine').count()).toBe(2))
    await page.getByRole('button', { name: 'Etna rosso' }).click()
    await back(page)
    await settled(page)
    // Back closes the wine alone: the search stays open, with its text and its two results.
    expect(await page.locator('.wine').count()).toBe(2)
    expect(await page.locator('#anchorsTabsSearchInput').inputValue()).toBe('etna')
  })
})

/** Five hundred rows that the page draws itself; `log` hears what the tabs report. */
const BOUND = `
  import * as app from 'app'
  import { h } from 'vue'
  window.log = []
  window.drawn = 0
  const Row = props => { window.drawn++; return h('p', props.name) }
  Row.props = ['name']
  export default class extends app.Page {
    sections = Array.from({ length: Number(this.request.sections) }, (_, i) => ({ id: 'a' + i, title: 'section ' + i }))
    tabs = app.setupAnchorTabs(this.sections, {
      submitOnlyOnEnter: !!this.request.enter,
      searchCallback: text => window.log.push(text),
      afterMoveCallback: ({ title }, index) => window.log.push([title, index]),
    })
    onShown() { window.tabs = this.tabs }
    briciola_extension() { return this.tabs.header() }
    content() {
      return this.tabs.content(() => this.sections.map(({ id }) =>
        h('div', { id: 'category-container' + id }, Array.from({ length: 50 }, (_, row) => h(Row, { name: 'dish ' + row })))))
    }
  }`

/**
 * What the page above leaves on `window`. `tabs` is there only once the page has been shown.
 */
type Bound = { log: unknown[]; drawn: number; tabs: { onModalOpen(): Promise<void> } }

describe('a long list', () => {
  const openBound = async (page: Page, query: string) => {
    // The query reaches the page as `request`, which sets the number of sections and whether only
    // Enter reports. Dish 49 is the last row of a section, and each section has one, hence
    // `first()`.
    await inApp(page, ({ apri_remoto }, query) => apri_remoto(`bound.html?${query}`, 'Dishes'), query)
    await page.getByText('dish 49').first().waitFor()
  }
  // Empties the log as it reads it, so every check sees only what was reported since the one
  // before.
  const log = (page: Page) => page.evaluate(() => (window as unknown as Bound).log.splice(0))

  test('draws none of its rows again while it is scrolled and searched', async ({ open, backend }) => {
    const page = await open('web')
    backend.file('morvik/bound.js', BOUND)
    await openBound(page, 'sections=10')
    const drawn = () => page.evaluate(() => (window as unknown as Bound).drawn)
    // Ten sections of 50 rows, each drawn once. The same 500 at the end proves that neither
    // scrolling nor searching drew a row again.
    expect(await drawn()).toBe(500)
    expect(await log(page)).toEqual([['section 0', 0]])
    await title(page, 'Section 2').click()
    const section = page.locator('#category-containera2')
    await soon(async () => expect(((await section.boundingBox())?.y ?? 0) < 200).toBe(true))
    await settled(page)
    await page.clock.install()
    await button(page).click()
    await page.keyboard.type('abc', { delay: 50 })
    await page.clock.runFor(700)
    // One report for the tap, with none for section 1 on the way, and one for three letters typed
    // 50 ms apart: the search waits for a pause.
    expect(await log(page)).toEqual([['section 2', 2], 'abc'])
    // What is closed is not reported any more.
    await page.keyboard.type('d')
    // Closed before the pause is over, so `abcd` is never reported; the empty text says that the
    // search has ended.
    await button(page).click()
    await page.clock.runFor(700)
    expect(await log(page)).toEqual([''])
    expect(await drawn()).toBe(500)
  })

  test('of one section has no titles; Enter reports, and a view waits for the search to close', async ({
    open,
    backend,
  }) => {
    const page = await open('web')
    backend.file('morvik/bound.js', BOUND)
    await openBound(page, 'sections=1&enter=1')
    expect(await page.getByRole('tab').count()).toBe(0)
    await button(page).click()
    const bar = await page.locator('.list-search').boundingBox()
    // The search bar covers the breadcrumb exactly.
    expect(bar).toEqual(await page.locator('#briciola').boundingBox())
    await page.clock.install()
    await page.keyboard.type('pasta')
    await page.clock.runFor(700)
    expect(await log(page)).toEqual([])
    await page.keyboard.press('Enter')
    await soon(async () => expect(await log(page)).toEqual(['pasta']))

    // Measures inside the page how long the tabs hold up a view that is about to open.
    const opening = () =>
      page.evaluate(async () => {
        const start = performance.now()
        await (window as unknown as Bound).tabs.onModalOpen()
        return performance.now() - start
      })
    // The first call finds the search open, closes it, reports the empty text and waits. The
    // second finds nothing to close and returns almost at once, so the order of the two matters.
    expect(await opening()).toBeGreaterThanOrEqual(790)
    expect(await log(page)).toEqual([''])
    expect(await page.locator('.list-search').count()).toBe(0)
    expect(await opening()).toBeLessThan(100)
  })
})
