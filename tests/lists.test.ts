/*
 * Checks lists that load their rows page by page while one scrolls: the guest book, and small
 * lists built from page sources given here as text. The number of calls to the backend is checked
 * along with the rows, because a page asked twice or an entry sent twice may leave the screen
 * looking right. Helpers scroll until enough rows have come, and measure the row in the middle, by
 * which a return to the list is compared with the place that was left. Faults of the backend are
 * undone within the test, so that the same button can then succeed.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { legacy } from '../backend/service'
import { back, button, inApp, KINDS, pageSource, settled, soon, test } from './app'
import { happensOnce } from './once'

const rows = (page: Page) => page.locator('.guest').count()

async function openGuestBook(page: Page) {
  await inApp(page, ({ apri_remoto }) => apri_remoto('ospiti.html', 'Ospiti'))
  await page.locator('.guest').first().waitFor()
  await settled(page)
}

/** Scrolls as a hand does, until so many rows have come. */
async function scrollTo(page: Page, count: number) {
  // Wheel events go to what lies beneath the pointer, so it is first placed over the list. The
  // loop has no end of its own: if no rows come, the time limit of the test stops it.
  await page.mouse.move(200, 500)
  while ((await rows(page)) < count) {
    await page.mouse.wheel(0, 900)
    await page.waitForTimeout(30)
  }
}

/** The row in the middle of the screen, and where it stands. */
const inTheMiddle = (page: Page) =>
  page.evaluate(() => {
    const place = (row?: Element) => row?.getBoundingClientRect().top ?? 0
    // The last row that begins above 450: with rows at 380, 440 and 500, the one at 440. Without
    // such a row the text is undefined and the top 0.
    const row = [...document.querySelectorAll('.guest')].findLast(row => place(row) < 450)
    return { text: row?.textContent, top: place(row) }
  })

/** The same, once the wheel has come to rest. */
async function atRest(page: Page) {
  // The wheel may scroll on after its call returns. Two readings 100 ms apart with the same top
  // count as rest.
  for (let last = await inTheMiddle(page); ; ) {
    await page.waitForTimeout(100)
    const now = await inTheMiddle(page)
    if (now.top === last.top) return now
    last = now
  }
}

test.for(KINDS)(
  'back to a list in the %s: the same rows at the same place, and on from there',
  async (kind, { open, backend }) => {
    const page = await open(kind)
    await openGuestBook(page)
    expect(backend.called('ospiti.php')).toHaveLength(1)
    await scrollTo(page, 160)
    await page.mouse.wheel(0, -700)
    const before = await atRest(page)
    const calls = backend.called('ospiti.php').length
    // The order counts: Enter works in the second round because coming back from the first has put
    // the focus on the row.
    for (const open of [
      () => page.mouse.dblclick(200, before.top + 20),
      // The row that was opened has the focus again.
      () => page.keyboard.press('Enter'),
    ]) {
      await open()
      await page.locator('.guest-page').waitFor()
      expect(before.text).toContain(await page.locator('.guest-page blockquote').textContent())
      await back(page)
      // Another row in the middle gives undefined, on which toBeLessThan fails, so soon tries
      // again; the right row has to stand within a pixel of its old place.
      const moved = async () => {
        const { text, top } = await inTheMiddle(page)
        return text === before.text ? Math.abs(top - before.top) : undefined
      }
      await soon(async () => expect(await moved()).toBeLessThan(1))
      await settled(page)
    }
    expect(backend.called('ospiti.php')).toHaveLength(calls)
    await scrollTo(page, 200)
    // Five calls for 200 rows, 40 a page. After the first, the offsets go down by 40 from 961, and
    // none is asked twice.
    const offsets = backend.called('ospiti.php').map(call => new Map(call.fields).get('offset'))
    expect(offsets).toEqual(['0', '961', '921', '881', '841'])
  },
)

test('what a guest writes stands first, as it was typed, and a failing server does not lose it', async ({
  open,
  backend,
}) => {
  const page = await open('web')
  await openGuestBook(page)
  await page.getByRole('button', { name: '4 stelle', exact: true }).click()
  const text = '<img src=x onerror="document.title=1"> buono & <b>caldo</b> <3'
  await page.keyboard.type(text)
  // Resolved anew at each use, this finds the submit button of the view that is not inert: first
  // that of the text, then that of the name.
  const confirm = page.locator('.modal-view:not([inert]) [type=submit]')
  await confirm.click()
  await page.getByLabel('Come ti firmi?').fill('Ada <i>')
  const undo = backend.fault('ospite_scrivi.php', { status: 500 })
  // A double click must send the entry once. One call fails, the next succeeds, which makes the
  // two that are counted at the end.
  await confirm.dblclick()
  await page.getByRole('button', { name: 'OK' }).click()
  undo()
  await confirm.dblclick()
  await page.getByText('Grazie, Ada <i>').waitFor()
  const first = page.locator('.guest').first()
  expect([await first.locator('b').textContent(), await first.locator('.guest-text').textContent()]).toEqual([
    'Ada <i>',
    text,
  ])
  expect(backend.called('ospite_scrivi.php')).toHaveLength(2)
  expect(await page.locator('.guest img').count()).toBe(0)
})

happensOnce('an entry in the guest book', {
  service: 'ospite_scrivi.php',
  async ask(page) {
    await openGuestBook(page)
    await page.getByRole('button', { name: '4 stelle', exact: true }).click()
    await page.keyboard.type('Torneremo.')
    const confirm = page.locator('.modal-view:not([inert]) [type=submit]')
    await confirm.click()
    await page.getByLabel('Come ti firmi?').fill('Ada')
    await confirm.click()
  },
  count: backend => backend.called('ospite_scrivi.php').length,
  told: 'Grazie, Ada: il tuo ricordo è nel libro.',
})

test('a list whose server fails says so, and goes on where it stood', async ({ open, backend }) => {
  const page = await open('app')
  let undo = backend.fault('ospiti.php', { gone: true })
  await inApp(page, ({ apri_remoto }) => apri_remoto('ospiti.html', 'Ospiti'))
  const retry = button(page, 'Riprova')
  await retry.waitFor()
  undo()
  await retry.click()
  await scrollTo(page, 80)
  undo = backend.fault('ospiti.php', { status: 500 })
  await page.locator('#page-scroller').evaluate(scroller => scroller.scrollTo(0, scroller.scrollHeight))
  await retry.waitFor()
  undo()
  await retry.click()
  // 80 rows had come before the fault, and the page that was tried again adds 40: none is lost or
  // doubled.
  await soon(async () => expect(await rows(page)).toBe(120))
  expect(await page.locator('#page-scroller').evaluate(scroller => scroller.scrollTop)).toBeGreaterThan(5_000)
})

/** Three rows a page, from a service that hands out tokens. */
const COUPONS = pageSource(
  'Coupons',
  `drawn = []
  coupons = new app.PagedList('coupon_few.php', { item: app.asItIs, paging: app.byToken('coupon') })
  row(coupon) { document.title += coupon.id + ' '; return h('p', { class: 'coupon', onClick: () => coupon.name += '!' }, coupon.name) }`,
).replace(/content\(\).*/, 'content() { return h(app.PagedRows, { list: this.coupons, row: this.row }) }')

test('rows that do not fill the screen ask for more; one that changes is drawn alone; a failed page takes none away', async ({
  open,
  backend,
  addPage,
}) => {
  // A token of 1 gives coupons 1 to 3 and the next token 4; the first token above 200, which is
  // 202, ends the list.
  legacy('coupon_few.php', 'anybody', ({ paginazione }) => {
    const first = Number(paginazione)
    const coupon = [0, 1, 2].map(i => ({ id: first + i, name: `Coupon <b>${first + i}` }))
    return { coupon, paginazione: first > 200 ? 'no' : first + 3 }
  })
  const page = await open('web')
  await addPage('few', COUPONS)
  // Each drawing of a row adds its id to the title, so it has to start empty.
  await page.evaluate(() => {
    document.title = ''
  })
  await inApp(page, ({ apri }) => apri('few.html', 'Coupon'))
  const coupons = page.locator('.coupon')
  await soon(async () => expect(await coupons.count()).toBeGreaterThan(15))
  await settled(page)
  // No further than the screen.
  const count = await coupons.count()
  expect(count).toBeLessThan(30)
  expect(backend.called('coupon_few.php')).toHaveLength(count / 3)

  const drawn = await page.title()
  await coupons.nth(1).click()
  await page.getByText('Coupon <b>2!').waitFor()
  // Reading a title strips the space at its end, so the ids run together. One more 2 means that
  // the second coupon was drawn once again, and no other row.
  expect(await page.title()).toBe(`${drawn}2`)

  const undo = backend.fault('coupon_few.php', { status: 500 })
  const scroller = page.locator('#page-scroller')
  await scroller.evaluate(element => element.scrollTo(0, element.scrollHeight))
  const retry = page.locator('.paged-end button')
  await retry.waitFor()
  expect(await coupons.count()).toBe(count)
  undo()
  await retry.click()
  await soon(async () => expect(await coupons.count()).toBeGreaterThan(count))
})

/** Two lists in tabs; the page comes back to the one that was chosen. */
const TABS = pageSource(
  'Lists',
  `lists = ['few', 'more'].map(name => app.kept(name, () => new app.PagedList('tab_' + name + '.php', { item: app.asItIs })))
  tab = app.kept('tab', () => ({ start: 1 }))
  row(item) { return h('button', { type: 'button', class: 'item', style: 'display: block; height: 80px', onClick: () => app.apri('offerte.html') }, item.name) }`,
).replace(
  /content\(\).*/,
  `content() {
    const tabs = this.lists.map((list, i) => ({ title: 'tab ' + (i + 1), content: () => h(app.PagedRows, { list, row: this.row }) }))
    return h(app.SimpleTabs, { tabs, start: this.tab.start, onPick: start => { this.tab.start = start } })
  }`,
)

test('lists in tabs: back leads to the tab that was chosen, and to its row', async ({ open, addPage }) => {
  for (const name of ['few', 'more'])
    legacy(`tab_${name}.php`, 'anybody', ({ offset }) => ({
      list: Array.from({ length: 20 }, (_, i) => ({ name: `${name} ${Number(offset) + i}` })),
      next: Number(offset) + 20,
    }))
  const page = await open('web')
  await addPage('lists', TABS)
  await inApp(page, ({ apri }) => apri('lists.html', 'Lists'))
  const row = (name: string) => page.getByRole('button', { name, exact: true })
  await row('few 15').scrollIntoViewIfNeeded()
  await page.getByRole('tab', { name: 'Tab 2' }).click()
  // Row 25 is on the second page of 20, which is asked for near the end of the first; so row 19
  // has to come into sight before.
  await row('more 19').scrollIntoViewIfNeeded()
  await row('more 25').scrollIntoViewIfNeeded()
  const place = await row('more 25').boundingBox()
  await row('more 25').click()
  await back(page)
  // An equal box needs the second tab in front, its second page of rows in place and the same
  // scroll position.
  await soon(async () => expect(await row('more 25').boundingBox()).toEqual(place))
})
