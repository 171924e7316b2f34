/*
 * Places one order at desktop size, moving by keyboard from sign-in through menu, cart and payment
 * to the order card. The steps share one page and each starts where the one before left the focus,
 * so they cannot change places. `press` walks the focus to a button and gives up after a limit,
 * which makes the length of the way part of what is tested.
 */
import { expect } from 'vitest'
import { button, settled, soon, test } from './app'
import { customers } from './customers'
import { noon } from './ordering'

test('at a desktop, who uses the keys alone orders, pays in a window of its own, and keeps her place', async ({
  browser,
  backend,
}) => {
  backend.kitchen.now = noon
  const [{ email, password }] = customers(backend)
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 }, reducedMotion: 'reduce' })
  const focused = () => page.evaluate(() => document.activeElement?.id || document.activeElement?.className)
  /** Goes on with the keys until something of this name has the focus, and presses it. */
  const press = async (name: string | RegExp, { by = 'Tab', within = 60 } = {}) => {
    await settled(page)
    // Matches when the focused element is itself the wanted button, so the count is 0 until the
    // focus gets there.
    const wanted = page.getByRole('button', { name }).and(page.locator(':focus'))
    for (let keys = 0; !(await wanted.count()); keys++) {
      // The check comes before each press: with `within: 1`, keys 0 and 1 are still sent, and the
      // error comes at 2.
      if (keys > within) throw new Error(`no key leads to ${name}`)
      await page.keyboard.press(by)
    }
    await page.keyboard.press('Enter')
  }

  await page.goto(backend.web('tarvello', 'visione_web=1'))
  await press('I miei ordini')
  await press(/^Accedi/)
  await press(/^Accedi con la tua e-mail/)
  await page.locator('#email').fill(email)
  await page.locator('#password').fill(password)
  await Promise.all([page.waitForURL(/numerocarta=/), page.keyboard.press('Enter')])
  await page.locator('.order-card').first().waitFor()

  await press('Indietro')
  await press('Ordina ora')
  await button(page, /^Ritiro/).waitFor()
  await settled(page)
  expect(await focused()).toBe('page-scroller')
  await press(/^Ritiro/)
  await press(/^Tarvello Centro/)
  await page.getByText('Bruschette').first().waitFor()
  // Neither the search nor the cart lies behind the whole menu.
  await press('Cosa ti va oggi?', { within: 1 })
  await page.keyboard.press('Escape')
  await press(/^Bruschette/)
  // `attached` asks that the text is in the page, not that it can be seen; the default would wait
  // for a visible element.
  await page.getByRole('status').getByText('6,50 €').waitFor({ state: 'attached' })
  await press(/^Aggiungi 1/)
  await page.getByRole('status').getByText('Carrello: 1, 6,50 €').waitFor({ state: 'attached' })
  await soon(async () => expect(await focused()).toContain('dish'))

  await press(/carrello/, { by: 'Shift+Tab', within: 5 })
  await press('12:30')
  await page.getByRole('radio', { name: /^Carta/ }).press('Space')
  await press(/Ordina/)
  await press('Sì')
  // Acts as a popup blocker for one call: it puts the real `open` back and then returns null. The
  // first Enter therefore leads to the message about the blocked window, and the second opens the
  // bank.
  await page.evaluate(() => {
    const { open } = window
    window.open = () => {
      window.open = open
      return null
    }
  })
  await page.locator('#htmlAlert').waitFor()
  await page.keyboard.press('Enter')
  await page.getByText('Il browser ha bloccato la finestra').waitFor()
  // The popup event fires once, so the wait for it has to start before the key is pressed.
  const [bank] = await Promise.all([page.waitForEvent('popup'), page.keyboard.press('Enter')])
  await page.getByText('Paghi nella finestra della banca').waitFor()
  await bank.getByRole('button', { name: /^Paga/ }).click()
  await page.getByRole('alert').getByText('abbiamo ricevuto il tuo ordine').waitFor()
  await press('Continua')
  await page.locator('.order-card').first().waitFor()
  await page.close()
})
