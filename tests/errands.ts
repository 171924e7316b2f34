import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Backend } from '../backend/index'
import type { Account } from '../backend/people/accounts'
import { totalsOf } from '../backend/restaurant/prices'
import { button, fill, inApp, settled, show, soon, textOf } from './app'
import { waitForCustomer } from './customers'

/** What can be on screen, and what somebody does there who has never seen this shop. What stands first counts first. */
type Steps = [place: string, act: (at: Locator, page: Page) => Promise<unknown>][]

const top = '.modal-view:not([inert])'
const tap = (at: Locator) => at.click({ timeout: 2_000 })

/** She does what the screen asks for next, until she is there. What no customer should read ends the errand. */
async function follow(page: Page, steps: Steps, end: string) {
  const read: string[] = []
  for (let taps = 0; taps < 40; taps++) {
    await page
      .locator([end, ...steps.map(([place]) => place)].join(', '))
      .first()
      .waitFor()
    await settled(page)
    const dialog = page.locator('.dialog-text')
    if (await dialog.isVisible()) read.push(await textOf(dialog))
    expect(read.join('\n')).not.toMatch(/non ha funzionato|connessione|undefined|NaN|null|&\w+;|non disponibile/)
    if (await page.locator(end).first().isVisible()) return read
    for (const [place, act] of steps) {
      const at = page.locator(place).first()
      if (!(await at.isVisible())) continue
      if (process.env.ERRANDS) console.info(place)
      // Something else may have come over it meanwhile.
      await act(at, page).catch(failure => {
        if (failure.name !== 'TimeoutError') throw failure
      })
      break
    }
  }
  throw new Error(`She gives up: ${await page.locator('body').innerText()}`)
}

const DIALOGS: Steps = [
  ['.dialog button:text-is("Sì")', tap],
  ['.dialog button:text-is("OK")', tap],
  ['#htmlAlertButton', tap],
]

/** By the form that every shop has that lets her in by her address. */
export async function signInByForm(page: Page, { email, password, nome }: Account) {
  await show(page, 'login.html')
  const steps: Steps = [
    [
      '#password',
      async at => {
        await fill(page, { email, password })
        await at.press('Enter')
      },
    ],
    ['button:text-matches("e-mail", "i")', tap],
  ]
  await follow(page, steps, '#home_container, .desktop-home, .result')
  await waitForCustomer(page, nome)
}

export type Way = 'takeAway' | 'delivery' | 'preorder'
const WAYS: Record<Way, string> = {
  takeAway: '#takeAwayButton',
  delivery: '#deliveryButton',
  preorder: '#preorderButton',
}

/** A dish, from the choice of how she wants it to the thanks of the shop. */
export async function orderDinner(page: Page, { kitchen }: Backend, way: Way) {
  const before = kitchen.orders.length
  await inApp(page, ({ apri }) => apri('selforder_select_order_type.html'))
  const steps: Steps = [
    ...DIALOGS,
    // What the shop has to know of a delivery.
    [
      `${top} .address-form`,
      async () => {
        const results = page.locator('.address-results button')
        if (!(await page.locator('#doorbell').isVisible())) {
          await page.getByRole('searchbox').fill('via zamboni 10')
          await page.getByRole('searchbox').press('Enter')
          await results.first().click()
        }
        for (const id of ['doorbell', 'floor', 'apartment'])
          if (await page.locator(`#${id}`).isVisible()) await page.locator(`#${id}`).fill('2')
        await button(page, 'Conferma').last().click()
      },
    ],
    [`${top} .checkout .timeslots:not(:has([aria-pressed=true])) button:enabled`, tap],
    [`${top} .checkout [role=radiogroup]:not(:has([aria-checked=true])) [role=radio]:not([aria-disabled=true])`, tap],
    [`${top}:has(.checkout) .confirm`, tap],
    [`${top} .confirm`, tap],
    ['#checkoutButtonContainer:not(.empty)', tap],
    ['.product801 button, .product button', tap],
    ['.order-store', tap],
    [WAYS[way], tap],
  ]
  await follow(page, steps, '.result')
  await soon(() => expect(kitchen.orders.length).toBe(before + 1))
  const order = kitchen.orders.at(-1)
  expect(order && totalsOf(order.cart).dishes).toBeGreaterThan(0)
}
