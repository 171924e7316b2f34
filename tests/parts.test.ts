/*
 * Holds back or silences the script of the checkout and checks that taps on the cart still end in
 * one open checkout. Both tests fill the cart first, set the fault next and restart the app last,
 * so that the restarted app has to fetch the script under the fault.
 */
import { expect } from 'vitest'
import { choice, home, restart, show, signal, soon, test } from './app'
import { fillCart } from './ordering'

const CHECKOUT = 'morvik/js/app/checkout.js'
const DISH = { id: 101 }

test('however often the cart is tapped while the checkout is on its way, it opens once', async ({ open, backend }) => {
  const { until, give } = signal()
  const page = await open('web')
  await fillCart(page, DISH)
  backend.fault(CHECKOUT, { until })
  await restart(page)
  const cart = page.locator('#checkoutButtonContainer')
  for (let tap = 0; tap < 3; tap++) await cart.click({ delay: 0 })
  // Zero here shows that the three taps fell while the script was still held. Without it, the one
  // window below would prove nothing about taps that wait.
  expect(await page.locator('.modal-view').count()).toBe(0)
  give()
  await soon(async () => expect(await page.locator('.modal-view').count()).toBe(1))
})

test('a part that never comes is asked for by a new start, with the cart as it was', async ({
  open,
  backend,
  context,
}) => {
  const page = await open('web')
  await fillCart(page, DISH)
  const mended = backend.fault(CHECKOUT, { silent: true })
  // Installed before the restart, so that the timers of the restarted app obey it and its patience
  // of up to 15 seconds can pass at once.
  await context.clock.install()
  await restart(page)
  await page.locator('#checkoutButtonContainer').click()
  await backend.waitFor(CHECKOUT, 2)
  await context.clock.fastForward(15_000)
  // Mended before the button is pressed, or the new start would meet the same silence.
  mended()
  await choice(page, 'Riprova').click()
  await home(page)
  await page.locator('#checkoutButtonContainer').click()
  await page.locator('.modal-view').waitFor()
})

test('a page of the server may use all of the app and of its view library', async ({ open, backend }) => {
  backend.file(
    'morvik/altra.js',
    `import { handleGoogleLogin, Page } from 'app'
     import { createVNode, inject, toRefs, withDirectives } from 'vue'
     export default class extends Page { content() { return createVNode('h2', null, typeof handleGoogleLogin) } }`,
  )
  const page = await open('web')
  await show(page, 'altra.html')
  await soon(async () => expect(await page.locator('#content h2').innerText()).toBe('function'))
})
