/*
 * Browser tests take a coupon or a one-time offer from the checkout into the cart that the
 * backend's kitchen keeps, and compare what the page shows with what is in there. toCheckout
 * brings each of them to the open checkout with dish 401. Where an offer runs out there are two
 * clocks: kitchen.now, set before the page opens, and page.clock, which is pushed on by hand to
 * let timers run.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import { back, button, choice, inApp, KINDS, said, settled, soon, test, urls } from './app'
import { customers, signIn } from './customers'
import { fillCart, noon } from './ordering'

const popup = (page: Page) => page.locator('.popup-sheet')
/**
 * A Map keeps the order of insertion, so the last value is the cart made last. toCheckout asks for
 * two, and the second counts.
 */
const cart = ({ kitchen }: Backend) => [...kitchen.carts.values()].at(-1)
const items = (backend: Backend) => cart(backend)?.items.map(({ description, amount }) => [description, amount])
const total = (page: Page) => page.locator('.modal-view .confirm span').last()

/**
 * The dishes go into a take-away cart first and are then carried over into one of the wanted type,
 * with an address. They have to be read before requestNewCart puts another cart in place.
 */
async function toCheckout(page: Page, type: number, dishes: number) {
  await fillCart(page, { id: 401, quantity: dishes })
  await inApp(
    page,
    async ({ CartService, cartRecord }, type) => {
      const items = cartRecord.cart?.items ?? []
      await CartService.requestNewCart(1, type, { road: 'Via Zamboni', houseNumber: '10', lat: 44.4955, lon: 11.3489 })
      await CartService.bulkPushItems(items)
    },
    type,
  )
  await page.locator('#checkoutButtonContainer').click()
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a coupon with a gift: turned over, left, changed, and in the order once', async ({ open, backend }) => {
    const { kitchen } = backend
    // noon is passed as the function itself and gives 11:00 of today, so the 12:30 tapped below is
    // still to come.
    kitchen.now = noon
    const page = await open(kind)
    await signIn(page, customers(backend)[0], kind)
    await toCheckout(page, 4, 2)
    await page.locator('#couponCodeText').fill('niente')
    await button(page, 'Applica').click()
    expect(await said(page)).toContain('Non conosciamo questo codice')
    await settled(page)
    await page.locator('#couponCodeText').fill('glicine')
    await button(page, 'Applica').click()

    // Back leads to the list again, until she has said that she wants none.
    await popup(page)
      .getByRole('button', { name: /^Panna cotta/ })
      .click()
    await page.getByRole('button', { name: /^Aggiungi 1/ }).waitFor()
    await back(page)
    await popup(page).getByRole('button', { name: 'No, grazie' }).click()
    expect(await said(page, 'No')).toContain('rinunciare')
    // This refusal lasts until refuse is called. The same button then works without the gift being
    // picked again, and the cart must hold it once, as a line at 0 beside the 24 of two dishes.
    const refuse = backend.fault(/coupons\/\d+\/choice/, { status: 422, body: '{"message":"Un momento."}' })
    await popup(page)
      .getByRole('button', { name: /^Panna cotta/ })
      .click()
    await page.getByRole('button', { name: /^Aggiungi 1/ }).click()
    expect(await said(page)).toBe('Un momento.')
    refuse()
    await page.getByRole('button', { name: /^Aggiungi 1/ }).click()
    await soon(() =>
      expect(items(backend)).toEqual([
        ['Tagliatelle al ragù', 24],
        ['Panna cotta ai frutti di bosco', 0],
      ]),
    )

    // Another one in its place.
    await settled(page)
    await button(page, /^Un dolce a scelta/).click()
    await popup(page)
      .getByRole('button', { name: /^Tiramisù/ })
      .click()
    await page.getByRole('button', { name: /^Aggiungi 1/ }).click()
    // The second line, where the Panna cotta stood, is now the Tiramisù, and the total stays as it
    // was.
    await soon(() => expect(items(backend)?.[1]).toEqual(['Tiramisù', 0]))
    await settled(page)
    expect(await total(page).innerText()).toBe('24,00 €')

    // Somebody else of the family has used it at the till.
    const copy = cart(backend)?.coupon
    // Object returns the very coupon that the kitchen's cart holds, so the mark is there when the
    // checkout looks; for a missing one it would give an empty object that nobody reads.
    Object.assign(Object(copy), { used: 1 })
    await button(page, '12:30').click()
    await page.getByRole('radio', { name: 'Contanti' }).click()
    await page.locator('.modal-view .confirm').click()
    await said(page, 'Sì')
    expect(await said(page)).toContain('non si può più usare')
    await soon(async () => expect(await page.locator('.checkout').innerText()).not.toContain('Tiramisù'))
    expect(kitchen.orders).toEqual([])
  })
})

test.concurrent('a coupon is chosen among one’s own, and taken off again', async ({ open, backend }) => {
  backend.kitchen.now = noon
  const page = await open('app')
  await toCheckout(page, 4, 2)
  // Nobody is signed in yet, so one's own coupons lead to the login. After it the navigation is
  // cleared and the checkout built up again.
  await button(page, 'Seleziona il coupon da usare').click()
  await soon(async () => expect(await urls(page)).toContain('login.html'))
  await signIn(page, customers(backend)[0])
  await inApp(page, ({ NavigationService }) => NavigationService.clearAll())
  await toCheckout(page, 4, 2)
  await page.locator('#couponCodeText').fill('PORTICO15')
  await button(page, 'Applica').click()
  // 15% of 24,00 € is 3,60 €, which leaves 20,40 €. The coupon chosen from the list below has to
  // give the same total as the code typed here.
  await soon(async () => expect(await total(page).innerText()).toBe('20,40 €'))
  await button(page, 'Cambia il coupon scelto').click()
  await button(page, 'Non usare nessun coupon').click()
  await soon(async () => expect(await total(page).innerText()).toBe('24,00 €'))
  await settled(page)
  await button(page, 'Seleziona il coupon da usare').click()
  await button(page, 'Il 15% sotto i portici').click()
  await soon(async () => expect(await total(page).innerText()).toBe('20,40 €'))
  await settled(page)

  // A server that refuses it leaves it on the order.
  await button(page, '12:30').click()
  await page.getByRole('radio', { name: 'Contanti' }).click()
  const refusal = { status: 422, body: '{"status":51,"message":"Il coupon non vale più."}' }
  // Refused once only; the discount then goes, from 20,40 € back to 24,00 €.
  backend.fault('out/selforder/checkout', { ...refusal, times: 1 })
  await page.locator('.modal-view .confirm').click()
  await said(page, 'Sì')
  expect(await said(page)).toBe('Il coupon non vale più.')
  await soon(async () => expect(await total(page).innerText()).toBe('24,00 €'))
})

test.concurrent('who writes a note while an offer ends hears of it afterwards', async ({ open, backend }) => {
  const now = Date.now()
  backend.kitchen.now = () => now
  backend.kitchen.stores[0].hours.fill([['00:00', '23:59']])
  const page = await open('web')
  // The page starts from the same moment as the kitchen, or the two would not agree on how long
  // the offer still lasts.
  await page.clock.install({ time: now })
  await toCheckout(page, 2, 2)
  await page.locator('.one-time-offer').waitFor()
  await page.clock.runFor(1000)
  await back(page)
  // The next answer brings the offer's bar back.
  await button(page, 'Domani').click()
  await page.locator('.offer-bar').waitFor()
  await button(page, 'Aggiungi una nota').click()
  // Sixteen minutes are more than the offer has left, yet no dialog may cut into the note. It
  // comes once she has gone back.
  await page.clock.runFor(16 * 60_000)
  expect(await page.locator('.dialog').count()).toBe(0)
  await back(page)
  await page.clock.runFor(1000)
  await choice(page, 'Ok, ho capito').click()
  await backend.waitFor('out/one-time-offers/71/choice', 1)
})

test.concurrent('a table is told what is still missing with what it has just taken', async ({ open, backend }) => {
  backend.kitchen.now = noon
  // The second promo is changed by its index before shift removes the first; the other way round
  // the index would miss it.
  Object.assign(backend.kitchen.promos[1], { types: [2], from: 0 })
  backend.kitchen.promos.shift()
  const page = await open('web')
  await toCheckout(page, 2, 1)
  const missing = page.locator('.one-time-offer .free-delivery')
  const before = await missing.innerText()
  await page.locator('.offer-products button').first().click()
  await page.getByRole('button', { name: /^Aggiungi 1/ }).click()
  await soon(async () => expect(await missing.innerText()).not.toBe(before))
})

test.concurrent('an offer ends while she looks at it, and can be opened again before', async ({ open, backend }) => {
  const now = Date.now()
  backend.kitchen.now = () => now
  backend.kitchen.stores[0].hours.fill([['00:00', '23:59']])
  const page = await open('web')
  await page.clock.install({ time: now })
  await toCheckout(page, 2, 2)
  const view = page.locator('.one-time-offer')
  await view.waitFor()
  await page.clock.runFor(1000)
  expect(await view.innerText()).toMatch(/1[45]\s+minuti/)
  await page.getByRole('button', { name: /^Tiramisù/ }).click()
  await button(page, '+').click()
  await page.getByRole('button', { name: /^Scegli prodotto/ }).click()
  await page.clock.runFor(1000)
  await page.getByRole('button', { name: /^Cannoli/ }).click()
  // Two Tiramisù are as many as the offer allows, so the Cannoli are refused. At 3,00 € each the
  // button still says 6,00 € afterwards, and 3,00 € when one is taken off.
  expect(await said(page)).toContain('quantità superiore')
  // What she has chosen is not lost without a question.
  await back(page)
  expect(await said(page, 'No')).toContain('non è ancora nel carrello')
  await page.getByRole('button', { name: 'Aggiungi al carrello 6,00 €' }).waitFor()
  await page.getByRole('button', { name: /^Tiramisù/ }).click()
  await button(page, '−').click()
  await page.getByRole('button', { name: 'Scegli prodotto 3,00 €' }).click()
  await page.clock.runFor(1000)
  await page.getByRole('button', { name: 'Aggiungi al carrello 3,00 €' }).click()
  await soon(() =>
    expect(items(backend)).toEqual([
      ['Tagliatelle al ragù', 24],
      ['Tiramisù', 3],
    ]),
  )

  // One more can still be had.
  const bar = page.locator('.offer-bar')
  await bar.click()
  await view.waitFor()
  await view.getByRole('button', { name: 'Elimina' }).click()
  await page.getByRole('button', { name: /^Cannoli/ }).click()
  // The offer runs out while the Cannoli are being chosen. After the notice a single view may be
  // left, without the offer's bar.
  await page.clock.runFor(16 * 60_000)
  expect(await page.locator('.dialog-text').innerText()).toBe("Spiacente, l'offerta è terminata")
  await choice(page, 'Ok, ho capito').click()
  await page.clock.runFor(1000)
  await soon(async () => expect(await page.locator('.modal-view').count()).toBe(1))
  expect(await bar.count()).toBe(0)
  // What she had taken in time is hers.
  expect(items(backend)?.[1]).toEqual(['Tiramisù', 3])
})
