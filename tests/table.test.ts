/*
 * Plays an evening at a restaurant table with two phones that share one cart. The first phone
 * scans its way to the table and the second opens the same link in a browser context of its own,
 * so neither has the other's storage. Both add dishes, the first one orders for both, and the
 * second then starts new carts at the same table, at another table and at two stores. It is one
 * long test in which each part builds on the cart, table and name left by the part before, so the
 * steps can't be reordered.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { TABLES } from '../backend/shop/tables'
import { back, button, inApp, PHONE, said, settled, show, soon, test } from './app'
import { evening } from './ordering'

/**
 * Taken by position, so the names hold only as long as the first three of TABLES keep their order.
 */
const [FOUR, SEVEN, OLD] = TABLES.map(({ guid }) => guid)

const scans = (page: Page, text: string) =>
  page.evaluate(text => {
    // The text is handed over as an argument because this function runs in the page, where
    // variables of the test don't exist.
    if (window.device) window.device.scan = () => text
  }, text)

async function sitDown(page: Page, name: string) {
  await page.locator('.ask input').fill(name)
  await button(page, 'Conferma').click()
  await button(page, 'Un piatto alla volta').click()
}
async function add(page: Page, dish: number) {
  await page.locator(`.product${dish} button`).first().click()
  await page.getByRole('button', { name: /^Aggiungi 1/ }).click()
  await settled(page)
}

test.concurrent('two phones at one table fill one cart, and each changes its own', async ({
  open,
  backend,
  browser,
}) => {
  Object.assign(backend.kitchen, { now: evening, promos: [] })
  const page = await open('app')
  // The guid lies inside the value of apri, where a plain & would begin a new parameter of the
  // outer address, as it does before menu.
  const link = (guid: string) =>
    `${backend.web()}?area_clienti=tarvello&apri=selforder_select_table.html?storeId=1ECMMRCLguid=${guid}&menu=`
  await button(page, 'Al tavolo').click()
  const scan = page.getByRole('button', { name: 'Inquadra il QR code' })
  // A foreign address, a code that has been replaced, and a guid that brings a parameter along are
  // all refused. The button has to work again after each refusal, as the next round presses it.
  for (const [code, answer] of [
    ['https://osteria.example/menu?tavolo=4', 'Questo codice non è di un nostro tavolo'],
    [link(OLD), 'Il codice del Tavolo 12 è cambiato'],
    [link('x&customerToken=y'), 'Questo codice non è di un nostro tavolo'],
  ]) {
    await scans(page, code)
    await scan.click()
    expect(await said(page)).toContain(answer)
  }
  await scans(page, link(FOUR))
  await scan.click()
  await sitDown(page, 'Anna')
  await add(page, 401)

  const context = await browser.newContext({ ...PHONE, reducedMotion: 'reduce' })
  const other = await context.newPage()
  await other.goto(link(FOUR))
  // The name contains tags to show that the other guests see it as text; the cart below must show
  // them literally.
  await sitDown(other, '<i>Bruno</i>')
  await add(other, 201)
  await other.locator('#checkoutButtonContainer').click()
  await button(other, 'Sì, grazie').click()
  await button(other, 'Conferma').click()
  // The cart lists dishes by guest, and the cover stands after them as 2x, for two guests.
  const lines = (at: Page) => at.locator('.checkout .cart-lines').innerText()
  await soon(async () =>
    expect(await lines(other)).toMatch(/Anna[\s\S]*ragù[\s\S]*<i>Bruno<\/i>[\s\S]*Margherita[\s\S]*2x[\s\S]*Coperto/),
  )
  // Of the others' dishes she can neither change nor remove any.
  expect(await other.locator('.line-edit:enabled').allInnerTexts()).toMatchObject([
    expect.stringContaining('Margherita'),
    expect.stringContaining('Coperto'),
  ])
  // Two lines can be edited, but only one of them can be removed.
  expect(await other.getByRole('button', { name: /^Rimuovi/ }).count()).toBe(1)

  // The clock has to be in place before the cart opens, so that the timer which refreshes it can
  // be moved by runFor.
  await page.clock.install()
  await page.locator('#checkoutButtonContainer').click()
  await settled(page)
  expect(await lines(page)).toContain('Margherita')
  // This dish is added while the first phone already shows its cart, so only the refresh can bring
  // it there.
  await back(other)
  await add(other, 801)
  // Every ten seconds.
  await page.clock.runFor(10_500)
  await soon(async () => expect(await lines(page)).toContain('Acqua naturale'))
  await page.locator('.modal-view .confirm').click()
  expect(await said(page, 'Sì')).toContain('Si paga alla fine')
  await page.getByText('Grazie, abbiamo ricevuto il tuo ordine.').waitFor()

  // What was ordered for all of them is everybody's order.
  await other.locator('#checkoutButtonContainer').click()
  expect(await said(other)).toContain('Il tuo ultimo ordine è partito')
  // She goes on at the table.
  await button(other, 'Un piatto alla volta').waitFor()
  // The three products are the dishes 401, 201 and 801; the two covers are not counted. Both
  // guests' dishes went out as a single order.
  await show(other, 'ordini.html')
  await other.getByText('3 prodotti').waitFor()
  expect(backend.kitchen.orders).toHaveLength(1)

  // She goes on at her table, or at another one, with a new cart.
  for (const guid of [FOUR, SEVEN]) {
    await inApp(other, ({ NavigationService }) => NavigationService.clearAll())
    await show(other, `table_home.html?storeId=1&guid=${guid}`)
    await button(other, 'Ordina subito').click()
    // At the table where she sat before, her name is not asked again; at the new one she has to
    // give it.
    if (guid === FOUR) await button(other, 'Un piatto alla volta').click()
    else await sitDown(other, 'Carla')
    await soon(async () => expect(await inApp(other, ({ cartRecord }) => cartRecord.cart?.items)).toEqual([]))
  }
  // Where everybody sits, a new order is one of the same table, as long as it is at the same store.
  backend.kitchen.kinds = { enableTableOrders: 1 }
  // She last sat at table SEVEN of store 1, so only the order at Centro may carry that table and
  // her name.
  for (const [store, isHers] of [
    [/^Tarvello Bolognina/, false],
    [/^Tarvello Centro/, true],
  ] as const) {
    await inApp(other, ({ CartService, resetCronologia }) => Promise.all([resetCronologia(), CartService.resetCart()]))
    await settled(other)
    await show(other, 'selforder_select_order_type.html')
    await button(other, store).click()
    // The empty cart shows that the new one has come, so the last POST read below belongs to this
    // round.
    await soon(async () => expect(await inApp(other, ({ cartRecord }) => cartRecord.cart?.items)).toEqual([]))
    const asked = backend.called('out/selforder/cart').findLast(({ method }) => method === 'POST')?.fields
    const { tableUuid, subcarts } = Object.fromEntries(asked ?? [])
    // Even where no name is expected, the request has to hold a first subcart, or reading its
    // customerName throws.
    expect([tableUuid, Object(subcarts)[0].customerName]).toEqual(isHers ? [SEVEN, 'Carla'] : [undefined, undefined])
  }
  await context.close()
})
