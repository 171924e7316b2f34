/*
 * Plays one customer's evening in each kind of app: a lunch order in cash with a restart halfway,
 * then the same order again for the evening, paid by card after one cancelled try. The kitchen's
 * clock is set by hand, and the cart's total is checked on the way to each order. At the end the
 * kitchen's own records are compared with what the pages showed, so a step that ordered twice or
 * lost a dish comes to light.
 */
import type { Locator, Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import { totalsOf } from '../backend/restaurant/prices'
import { test as appTest, button, KINDS, type Kind, onward, restart, said, soon } from './app'
import { customers, signIn } from './customers'
import { noon } from './ordering'

const test = appTest.extend({ hasOfflineContent: true })

const HOUR = 60 * 60_000

const toCart = (page: Page) => page.locator('#checkoutButtonContainer')
const confirm = (page: Page) => page.locator('.modal-view .confirm')
/**
 * Waits until an element of this place holds the text and is visible, so it also covers totals
 * that change a moment later.
 */
const shows = (place: Locator, text: string) => place.filter({ hasText: text }).waitFor()

/**
 * `price` is what the button must show after the last choice; waiting for it keeps the dish from
 * being added at an older price. The dish must be gone again before the next one can be tapped in
 * the menu.
 */
async function add(page: Page, dish: string, price: string, ...choices: string[]) {
  await page.getByRole('button', { name: dish }).first().click()
  for (const choice of choices) await button(page, choice).click()
  await shows(confirm(page), price)
  await confirm(page).click()
  await confirm(page).waitFor({ state: 'detached' })
}

/**
 * Pass `kind` for an order by card: the web version then shows a panel whose button leads to the
 * bank. The order in cash has no such step and leaves it out.
 */
async function order(page: Page, kind?: Kind) {
  await shows(confirm(page), '22,00 €')
  await confirm(page).click()
  await said(page, 'Sì')
  if (kind === 'web') await page.locator('#htmlAlertButton').click()
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a customer orders her dinner, and the same again', async ({ open, backend, context }) => {
    const { kitchen } = backend
    kitchen.now = noon
    const page = await open(kind)
    const goOn = onward(page)
    await signIn(page, customers(backend)[0], kind)

    await button(page, 'Ordina').click()
    await button(page, /^Ritiro in negozio/).click()
    await button(page, /^Tarvello Centro/).click()
    // The pizza costs 7,50 €, and the additions 1,00 € and 2,50 €, which makes 11,00 €. Leaving
    // out the basil takes nothing off. With 5,00 € and 6,00 € the cart later reaches 22,00 €.
    await add(page, 'Margherita', '11,00 €', '+ Funghi', '+ Bufala', '− Basilico')
    await shows(toCart(page), '11,00 €')
    await add(page, 'Birra chiara', '5,00 €')
    await shows(toCart(page), '16,00 €')

    // The phone has closed the app in the meantime.
    await restart(page)
    await button(page, 'Ordina').click()
    await button(page, 'Sì, continua').click()
    await add(page, 'Tiramisù', '6,00 €')
    await shows(toCart(page), '22,00 €')
    await toCart(page).click()
    await button(page, '12:30').click()
    await page.getByRole('radio', { name: 'Contanti' }).click()
    await order(page)
    // She looks at it again when she has eaten.
    await goOn.waitFor()
    // The clock now says 17:00, so the order for 12:30 lies in the past and the next one can be
    // for 20:00.
    kitchen.now = () => noon() + 5 * HOUR
    await goOn.click()
    await shows(page.locator('.order-card').first(), '22,00 €')
    await page.locator('.order-card').first().click()
    const detail = page.locator('.order-detail')
    await shows(detail.locator('.order-sum'), '22,00 €')
    const dishes = ['− Basilico', '+ Funghi (1,00 €)', '+ Bufala (2,50 €)', 'Birra chiara', 'Tiramisù']
    for (const dish of dishes) await detail.getByText(dish).waitFor()

    await detail.getByRole('button', { name: 'Ordina di nuovo' }).click()
    await button(page, '20:00').click()
    await page.getByRole('radio', { name: 'Carta' }).click()
    // Its last lines tell the time, and what is missing.
    const cart = () => page.locator('.modal-view').innerText()
    await shows(confirm(page), '22,00 €')
    // Kept as a whole, because a cancelled payment has to bring back exactly this cart.
    const before = await cart()
    for (const text of [...dishes, '20:00']) expect(before).toContain(text)
    const toBank = async () => {
      const [bank] = await Promise.all([context.waitForEvent('page'), order(page, kind)])
      return bank
    }
    // `noWaitAfter`, as the test goes on in the app's page and not in the bank's window.
    await (await toBank()).getByRole('link', { name: 'Annulla' }).click({ noWaitAfter: true })
    await soon(async () => expect(await cart()).toBe(before))
    await (await toBank()).getByRole('button', { name: 'Paga 22,00 €' }).click({ noWaitAfter: true })
    await goOn.click()
    await shows(page.locator('.order-card').first(), 'Oggi alle 20:00')
    await shows(page.locator('.order-card').first(), '22,00 €')
    // `more` has to be empty: the cancelled payment must not leave a third order.
    const [first, second, ...more] = kitchen.orders
    expect([first.cart.deliveryTime, second.cart.deliveryTime, more]).toEqual(['12:30', '20:00', []])
    // Totals are in cents, so 22,00 € is 2200. The order in cash counts as paid too.
    expect([first, second].map(order => [order.paid, totalsOf(order.cart).toPay])).toEqual([
      [true, 2200],
      [true, 2200],
    ])
  })
})
