/*
 * Places orders from the checkout and checks that a payment broken off, a closed bank window or a
 * lost answer leaves neither a false order nor a double one. The helpers build on each other:
 * ready signs in, fills the cart and chooses a time and a payment, send confirms the order, and
 * toBank goes on to the window of the bank. The tests then compare what the customer is told with
 * the paid orders that the backend holds.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import { back, button, heading, home, inApp, KINDS, type Kind, label, restart, said, settled, soon, test } from './app'
import { customers, record, signIn } from './customers'
import { fillCart, noon } from './ordering'

const LOST = /Non sappiamo se il tuo ordine è arrivato/
const GONE = 'Questo ordine è già partito: lo trovi tra i tuoi ordini.'
const THANKS = /Grazie, abbiamo ricevuto il tuo ordine/
const RAGU = { id: 401, quantity: 2 }

const order = (page: Page) => page.locator('.modal-view .footer .pulsante')
const openCheckout = (page: Page) => inApp(page, ({ run }) => run({ do: 'checkout' }))
const choose = async (page: Page, payment: string) => {
  // The third time that can be chosen, so the kitchen must offer at least three.
  await page.locator('.timeslots button:enabled').nth(2).click()
  await page.getByRole('radio', { name: payment }).click()
}
const send = async (page: Page) => {
  // The page has to come to rest before the click, and the order goes out only after the question
  // has been answered with "Sì".
  await settled(page)
  await order(page).click()
  expect(await said(page, 'Sì')).toBe('Mandiamo il tuo ordine in cucina?')
}

/** A signed-in customer at the checkout, with a time and a payment chosen. */
async function ready(page: Page, backend: Backend, { kind = 'app' as Kind, payment = 'Contanti', dish = RAGU } = {}) {
  // Set before the checkout opens, since choose depends on the times that are still enabled.
  backend.kitchen.now = noon
  await signIn(page, customers(backend)[0], kind)
  await fillCart(page, dish)
  await openCheckout(page)
  await choose(page, payment)
}

/** Sends the order, and goes on to the page of the bank. */
async function toBank(page: Page, kind: Kind) {
  // The wait starts before the order is sent; a window that opened during send would otherwise be
  // missed.
  const opened = page.context().waitForEvent('page')
  await send(page)
  if (kind === 'web') await page.locator('#htmlAlertButton').click()
  const bank = await opened
  // The way to cancel may be a button or a link, and its presence means that the page of the bank
  // is ready for use.
  await button(bank, 'Annulla').or(bank.getByRole('link', { name: 'Annulla' })).waitFor()
  return bank
}
/**
 * Unpaid orders stay in the kitchen's list after a broken-off payment, so only the paid ones are
 * counted.
 */
const orders = ({ kitchen }: Backend) => kitchen.orders.filter(({ paid }) => paid)
const pay = (bank: Page) => bank.getByRole('button', { name: /^Paga/ }).click()

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a payment is taken or not, however its window ends', async ({ open, backend }) => {
    const page = await open(kind)
    await ready(page, backend, { kind, payment: 'Carta' })
    // After a failed payment the cart must still hold the dish and the customer's list of orders
    // must be empty.
    const unchanged = async () => {
      await settled(page)
      expect(await page.locator('.line-row').innerText()).toContain('Tagliatelle al ragù')
      expect(await inApp(page, ({ zeltoServerGet }) => zeltoServerGet('out/selforder/orders'))).toEqual({
        data: { list: [] },
      })
    }
    await (await toBank(page, kind)).getByRole('link', { name: 'Annulla' }).click()
    await unchanged()

    const left = await toBank(page, kind)
    // Read before the window closes, because the same payment is opened again later from this
    // address.
    const address = left.url()
    await left.close()
    if (kind === 'web') {
      // The window may only have cut its tie.
      await said(page, 'Continua')
      await said(page, 'Annulla')
    } else expect(await said(page)).toBe('Operazione annullata')
    await unchanged()

    // Paid late, for a cart that has changed since.
    await fillMore(page)
    await left.context().newPage().then(async late => {
      await late.goto(address)
      await late.getByText('Non ti abbiamo addebitato nulla').waitFor()
      await late.close()
    })

    const last = await toBank(page, kind)
    // Listening starts before the click, and the window closes only after the payment has been
    // answered. The route for the closing page never replies, so the bank cannot finish its own
    // way back, and the checkout has to learn of the payment without it.
    const answered = last.waitForResponse(/paga\.php/)
    await last.route(/chiudi\.html/, () => {})
    await pay(last)
    await answered
    await last.close()
    await page.getByText(THANKS).waitFor()
    // Three trips to the bank were made and one was paid, so there is one order.
    expect(orders(backend)).toHaveLength(1)
    await soon(async () => expect((await record(page))?.saldo_punti).toBe(customers(backend)[0].saldo_punti))
    await button(page, 'Continua').last().click()
    await page.locator('.order-card').waitFor()
    expect(await page.locator('.order-card').innerText()).toContain('27,50')
  })

  test('an order whose answer was lost is one order', async ({ open, backend }) => {
    const page = await open(kind)
    await ready(page, backend, { kind })
    // Two answers get lost: that of the first sending and that of the repeat after "Continua". The
    // third sending, with a double click, gets through, and all of them together must count as one
    // order.
    backend.fault('out/selforder/checkout', { cut: 0, times: 2 })
    await send(page)
    expect(await said(page, 'Continua')).toMatch(LOST)
    expect(await said(page, 'Annulla')).toMatch(LOST)
    await settled(page)
    await order(page).dblclick()
    await said(page, 'Sì')
    await page.getByText(THANKS).waitFor()
    expect(orders(backend)).toHaveLength(1)

    await ready(page, backend, { kind })
    backend.fault('out/selforder/checkout', { cut: 0, times: 1 })
    await send(page)
    await said(page, 'Annulla')
    await back(page)
    await page.locator('#checkoutButtonContainer').click()
    expect(await said(page)).toBe(GONE)
    await home(page)
    // One order from each half of the test: the second was never confirmed on screen, but it had
    // arrived.
    expect(orders(backend)).toHaveLength(2)
  })
})

/**
 * Changes the cart behind an open checkout, then leaves and opens it again so that it shows the
 * new content. It must be called while the checkout is open, because it starts by going back.
 */
const fillMore = async (page: Page) => {
  await inApp(page, ({ CartService }) =>
    CartService.pushItem({
      productId: 802,
      description: '',
      quantity: 1,
      price: 0,
      format: -1,
      composition: -1,
      details: [],
    }),
  )
  await back(page)
  await openCheckout(page)
}
