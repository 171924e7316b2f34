/*
 * Presses the browser's own back in the web version and compares three things: the screens the app
 * remembers, as `urls` lists them, the address, and the browser's history. A fresh page starts at
 * `about:blank`, so reaching that in a single step from the home page shows that the shop left no
 * entries behind.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { home, inApp, onward, settled, show, signal, test, urls } from './app'
import { customers, signIn } from './customers'
import { fillCart } from './ordering'

const CATALOGUE = 'selforder_catalog.html?catalogId=1'

/** Presses the browser's back: in no time, as often as a thumb likes. */
async function swipe(page: Page, times = 1) {
  // All presses happen in one go inside the page, so the second comes before the app has dealt
  // with the first.
  await page.evaluate(times => {
    for (; times; times--) history.back()
  }, times)
  await settled(page)
  // What comes next she has tapped on.
  await page.keyboard.press('Shift')
}

test("the browser's own back does what the arrow does, and leaves the shop from its home alone", async ({
  open,
  backend,
}) => {
  const page = await open('web')
  const address = page.url()
  await show(page, CATALOGUE, 'Ordina')
  await swipe(page)
  await home(page)
  await fillCart(page, { id: 201, format: 1 })
  await show(page, CATALOGUE, 'Ordina')
  await inApp(page, ({ run }) => run({ do: 'checkout' }))
  await settled(page)
  // The checkout is a view over the catalogue, not a page, and has no address of its own.
  expect(await urls(page)).toBe(`home.html ${CATALOGUE} view`)
  // `void` lets the call return while the dialog is still open. Back then takes off one layer at a
  // time: first the dialog, then the view.
  await inApp(page, ({ ialert }) => void ialert('Un momento'))
  await page.locator('.dialog').waitFor()
  await swipe(page)
  expect([await page.locator('.dialog').count(), await urls(page)]).toEqual([0, `home.html ${CATALOGUE} view`])
  await swipe(page)
  expect(await urls(page)).toBe(`home.html ${CATALOGUE}`)
  // What has been closed does not come back.
  await page.evaluate(() => history.forward())
  await settled(page)
  expect(await urls(page)).toBe(`home.html ${CATALOGUE}`)

  await inApp(page, ({ run }) => run({ do: 'checkout' }))
  await settled(page)
  // Two quick presses take off the view and the catalogue, and must not go past the home page.
  await swipe(page, 2)
  await home(page)
  expect([await urls(page), page.url()]).toEqual(['home.html', address])

  // The way back is as long after the arrow on screen, after a new start, and after a sign-in, which is one.
  await show(page, CATALOGUE, 'Ordina')
  await page.locator('#history_back').click()
  await home(page)
  await show(page, CATALOGUE, 'Ordina')
  await page.reload()
  await home(page)
  await signIn(page, customers(backend)[0], 'web')
  await home(page)
  await settled(page)
  expect(await inApp(page, ({ state }) => state.cart.uuid)).not.toBe('')
  // After all these detours a single step still leaves the shop.
  await page.goBack()
  expect(page.url()).toBe('about:blank')
})

test('a page that never came leaves no gap in the way back', async ({ open }) => {
  const page = await open('web')
  const { until, give } = signal()
  // Holds the page's module back until `give`, then lets the request fail.
  await page.route(/eventi\.js/, route => until.then(() => route.abort()))
  await inApp(page, ({ apri }) => void apri('eventi.html'))
  await page.locator('#main_loader').waitFor()
  await page.goBack()
  await home(page)
  // The failure arrives only after the customer has gone back, when it must no longer change
  // anything.
  give()
  await show(page, CATALOGUE, 'Ordina')
  await page.goBack()
  await home(page)
  await settled(page)
  // One step from the catalogue is the home page, the next is out: the failed page neither left an
  // entry nor used one up.
  expect(page.url()).not.toBe('about:blank')
  await page.goBack()
  expect(page.url()).toBe('about:blank')
})

test('the shop adds nothing to the history without a tap, for which browsers would pass over all of it', async ({
  open,
}) => {
  const page = await open('web')
  await show(page, 'register_static.html')
  for (const id of ['nome', 'cognome', 'telefono']) await page.fill(`#${id}`, '333')
  const length = () => page.evaluate(() => history.length)
  const before = await length()
  // The presses alternate: the first and third bring up a dialog, the second and fourth close it.
  // What was typed stays, and so does the length of the history, which counts entries ahead as
  // well.
  for (let press = 0; press < 4; press++) {
    await page.goBack()
    await settled(page)
    expect(await page.locator('.dialog').count()).toBe(press % 2 ? 0 : 1)
  }
  expect([await length(), await page.locator('#nome').inputValue()]).toEqual([before, '333'])
})

test('back closes the search before it leaves the menu, and finds no page under the home page', async ({ open }) => {
  const page = await open('web')
  await fillCart(page, { id: 201, format: 1 })
  await show(page, 'dove_siamo.html', 'Dove siamo')
  await show(page, CATALOGUE, 'Ordina')
  const other = page.getByText('Bruschette al pomodoro').first()
  await other.waitFor()
  await settled(page)
  // Both ways back must behave alike. The other dish returns because the search has closed, while
  // the list of screens stays the same.
  for (const back of [() => swipe(page), () => page.locator('#history_back').click()]) {
    await page.locator('.fab-button').click()
    await page.locator('#anchorsTabsSearchInput').fill('margherita')
    await other.waitFor({ state: 'hidden' })
    await back()
    await other.waitFor()
    await settled(page)
    expect(await urls(page)).toBe(`home.html dove_siamo.html ${CATALOGUE}`)
  }

  await inApp(page, ({ success_text }) => success_text('Fatto'))
  await onward(page).click()
  await home(page)
  await settled(page)
  // Leading on from the message drops every page before it, so one step back leaves the shop.
  expect(await urls(page)).toBe('home.html')
  await page.goBack()
  expect(page.url()).toBe('about:blank')
})
