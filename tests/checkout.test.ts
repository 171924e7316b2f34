/*
 * Takes orders through the checkout, from choosing day, time and payment to the order that reaches
 * the kitchen. The choices live partly in the app and partly on the server, so the tests compare
 * the screen with the requests that were sent. The helper named answer lets the real backend
 * handle a request and alters only the reply, which lets one backend stand for shops with other
 * settings. The kitchen's clock is set before the app opens, because the times on offer depend on
 * it.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Cart, Checkout, CheckoutOptions } from '../src/cart/types'
import { back, button, home, inApp, restart, said, settled, signal, soon, test, textOf } from './app'
import { customers, signIn } from './customers'
import { fillCart, noon } from './ordering'

/**
 * Waits for the checkout and then for quiet, so it does not suit a checkout that fails to load.
 */
const openCheckout = async (page: Page) => {
  await inApp(page, ({ run }) => run({ do: 'checkout' }))
  await page.locator('.checkout').waitFor()
  await settled(page)
}
const state = (page: Page) => page.locator('.order-state').innerText()
const total = (page: Page) => page.locator('.footer .confirm span').last().innerText()
/**
 * Lists what is pressed or ticked in the order of the page: the delivery method if there is one,
 * then day, time and payment.
 */
const chosen = (page: Page) => page.locator('.checkout :is([aria-pressed=true], [aria-checked=true])').allInnerTexts()
/**
 * The pattern has no end, so it also covers longer addresses such as those of the cart's items.
 */
const cartAnswers = /out\/selforder\/(checkout|cart)/

/** Bruschette for 6.50 and two crescentine for 17. */
const DINNER = [{ id: 101 }, { id: 104, quantity: 2 }]

test.concurrent('an order is completed, changed and emptied', async ({ open, backend }) => {
  backend.kitchen.now = noon
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await fillCart(page, ...DINNER)
  await openCheckout(page)
  const place = await page.locator('.checkout section').first().innerText()
  expect(place).toMatch(/^Ritiro in negozio\s+Tarvello Centro\s+Via dei Tigli 12, 40124 Bologna/)
  expect(await state(page)).toContain('Scegli a che ora')
  await button(page, 'Domani').click()
  await button(page, '12:30').click()
  expect(await state(page)).toContain('Scegli come vuoi pagare')
  await page.getByRole('radio', { name: 'Contanti' }).click()
  expect(await state(page)).toContain('Domani, 12:30')
  // Three taps, one request. The day goes to the server, because the times depend on it, while
  // time and payment stay in the app unless the shop's options say otherwise.
  expect(backend.called('out/selforder/checkout/cart')).toHaveLength(1)

  // Nothing of it is lost with the screen, or with the app.
  await back(page)
  await restart(page)
  await openCheckout(page)
  expect(await chosen(page)).toEqual(['Domani', '12:30', 'Contanti'])
  expect(await total(page)).toBe('23,50 €')

  await button(page, /^2x/).click()
  await button(page, '+').click()
  await button(page, /^Aggiorna il carrello/).click()
  // A third crescentina makes 6,50 + 3 × 8,50 = 32,00 €.
  await soon(async () => expect(await total(page)).toBe('32,00 €'))
  await settled(page)

  await button(page, 'Aggiungi una nota').click()
  await page.locator('textarea').fill(`${'x'.repeat(150)}\n<b>citofono</b>`)
  await button(page, 'Conferma').click()
  await button(page, /citofono/).waitFor()
  await settled(page)

  await button(page, 'Utilizza credito prepagato Disponibile per questo ordine: 18,50 €').click()
  const amount = page.locator('.amount input')
  expect(await amount.inputValue()).toBe('18,50')
  // More than she has cannot be used.
  for (const [typed, sum] of [
    ['500', '13,50 €'],
    ['2,5', '29,50 €'],
  ]) {
    // 500 is brought down to the 18,50 on offer: 32,00 − 18,50 = 13,50 €. With "2,5" the comma
    // counts as a decimal sign, and 32,00 − 2,50 = 29,50 €.
    await amount.fill(typed)
    await amount.press('Enter')
    await soon(async () => expect(await total(page)).toBe(sum))
    await settled(page)
    // Opens the amount again, for the next turn of the loop and, after the last one, for the
    // button that removes the credit.
    await button(page, /Credito della card/)
      .first()
      .click()
  }
  await button(page, 'Rimuovi credito prepagato utilizzato').click()
  await button(page, 'Sì').click()
  await soon(async () => expect(await total(page)).toBe('32,00 €'))
  await settled(page)

  await button(page, 'Rimuovi Bruschette al pomodoro').click()
  // A No must leave the dish where it is, or the same button could not be found again on the next
  // line.
  await button(page, 'No').click()
  await button(page, 'Rimuovi Bruschette al pomodoro').click()
  await button(page, 'Sì').click()
  // 32,00 − 6,50 = 25,50 €. A changed cart must not cost her the day, the time or the payment she
  // has chosen.
  await soon(async () => expect(await total(page)).toBe('25,50 €'))
  expect(await chosen(page)).toEqual(['Domani', '12:30', 'Contanti'])

  // Asked from the dish itself, either answer closes its view; with the last dish the checkout closes too.
  for (const answer of ['No', 'Sì']) {
    await button(page, /^3x/).click()
    await button(page, 'Rimuovi prodotto dal carrello').click()
    await button(page, answer).click()
    await settled(page)
  }
  await home(page)
  // The checkout leaves the stack with the last dish, but the cart itself remains, empty and not
  // null.
  await soon(() => inApp(page, ({ NavigationService }) => NavigationService.stack.length).then(n => expect(n).toBe(0)))
  expect(await inApp(page, ({ cartRecord }) => cartRecord.cart?.items)).toEqual([])
})

test.concurrent('a choice that fails leaves everything as it was, and a time that has gone is named', async ({
  open,
  backend,
}) => {
  backend.kitchen.now = noon
  const page = await open('web')
  await signIn(page, customers(backend)[0], 'web')
  await fillCart(page, ...DINNER)
  await openCheckout(page)
  await button(page, '12:00').click()

  const { until, give } = signal()
  const failure = { status: 500, body: '{"message":"Il forno è spento."}' }
  // The failure is held back until give is called, which leaves time to look at the screen between
  // the tap and the answer.
  backend.fault('out/selforder/checkout/cart', { ...failure, until, times: 1 })
  await button(page, 'Domani').click()
  // A tap shows at once, however late the answer is.
  await soon(async () => expect(await chosen(page)).toEqual(['Domani', '12:00']))
  give()
  expect(await said(page)).toBe('Il forno è spento.')
  // The day goes back to what it was before the tap, and the time that belongs to it is still
  // chosen.
  expect(await chosen(page)).toEqual(['Oggi', '12:00'])

  // An hour later she still has the screen open.
  backend.kitchen.now = () => noon() + 60 * 60_000
  await button(page, 'Aggiungi una nota').click()
  // Coming back from the note makes the checkout read itself again, and this is how it learns that
  // the kitchen's clock has moved on.
  await back(page)
  await soon(async () => expect(await chosen(page)).toEqual(['Oggi']))
  // The time is no longer among the choices, so nothing is ticked for it. The text still names
  // 12:00, so that she knows what she has lost.
  expect(await state(page)).toContain('12:00')
  await button(page, '12:30').click()
  expect(await state(page)).toContain('Scegli come vuoi pagare')

  // What cannot be read again stays; what could never be read says so.
  const broken = backend.fault('out/selforder/checkout', { status: 500, body: 'no' })
  await button(page, 'Aggiungi una nota').click()
  await back(page)
  await settled(page)
  expect(await chosen(page)).toEqual(['Oggi', '12:30'])
  await back(page)
  await home(page)
  // The action is run directly, since openCheckout would wait for a screen that cannot come while
  // the server fails.
  await inApp(page, ({ run }) => run({ do: 'checkout' }))
  const again = button(page, 'Riprova')
  await again.waitFor()
  broken()
  await again.click()
  // The choices outlive even a checkout that was closed and then could not be read.
  await soon(async () => expect(await chosen(page)).toEqual(['Oggi', '12:30']))
})

/**
 * Cart and options may be given in part, because they are merged into the real ones. All other
 * fields replace the real ones as a whole.
 */
type Changes = { cart?: Partial<Cart>; options?: CheckoutOptions } & Partial<Omit<Checkout, 'cart' | 'options'>>

/** Lets the server answer about the cart what another shop would. */
const answer = (page: Page, changes: () => Changes) =>
  page.route(cartAnswers, async route => {
    const response = await route.fetch()
    const reply = await response.json()
    // A reply without a cart, such as an error, goes through untouched.
    if (!reply.data?.cart) return route.fulfill({ response })
    // Asked anew for each reply, so a test changes what the shop says by assigning to a variable
    // between two steps.
    const { cart, options, ...rest } = changes()
    const data = { ...reply.data, ...rest }
    data.cart = { ...data.cart, ...cart }
    data.options = { ...data.options, ...options }
    await route.fulfill({ response, json: { ...reply, data } })
  })

test.concurrent('a delivery asks how it is to come, and where the door is', async ({ open, backend }) => {
  // Without promotions the sum is only the dishes and the delivery, which keeps the numbers below
  // simple.
  Object.assign(backend.kitchen, { now: noon, promos: [] })
  backend.shop.opzioni.deliveryFormSettings = {
    mandatoryFloorInCheckout: '0',
    mandatoryDoorbellInCheckout: '1',
    askForDoorbellInCheckout: '1',
  } as never
  const page = await open('web')
  await signIn(page, customers(backend)[0], 'web')
  await fillCart(page, ...DINNER)
  await inApp(page, async ({ CartService, CartType, cartRecord }) => {
    const address = { road: 'Via delle Acacie', houseNumber: '8', city: 'Bologna', province: 'BO', postalCode: '40138' }
    // The items must be taken before the new cart is asked for, because that one starts empty.
    // They are then put back into the delivery.
    const items = cartRecord.cart?.items ?? []
    await CartService.requestNewCart(1, CartType.delivery, { ...address, floor: '2' })
    await CartService.bulkPushItems(items)
  })
  let deliveryMethodId: number | null = null
  const additionalDeliveryMethods = [
    { id: 7, description: 'In bicicletta', valid: true },
    { id: 8, description: 'Con il drone', valid: false, rejectionReason: 'Oggi c’è vento' },
  ]
  await answer(page, () => ({
    cart: { deliveryMethodId, isPartyModeEnabled: true, zone: { name: 'Centro' } },
    options: { useAdditionalDeliveryMethods: true, additionalDeliveryMethods, pickFirstTimeslot: true },
  }))
  // The clock has to be installed before the checkout opens, so that its timer for reading again
  // runs on the test's time.
  await page.clock.install()
  await inApp(page, ({ run }) => run({ do: 'checkout' }))

  const popup = page.locator('.popup-sheet')
  await popup.waitFor()
  expect(await popup.getByRole('button', { name: 'Con il drone' }).isDisabled()).toBe(true)
  // A shared cart is read again by itself, but never under a question.
  const reads = () => backend.called('out/selforder/checkout').length
  const before = reads()
  await page.clock.runFor(20_500)
  // More than 20 seconds pass without a reading, so the question stays as it is under the
  // customer's finger.
  expect([await popup.count(), reads()]).toEqual([1, before])
  // Set before the tap, because the reply to the tap already has to carry the chosen method. With
  // null in it the question would come back.
  deliveryMethodId = 7
  await popup.getByRole('button', { name: 'In bicicletta' }).click()
  await page.clock.runFor(1000)
  // No time is ticked: the first one is taken by itself and shown only as "Prima possibile, alle
  // 12:00".
  await soon(async () => expect(await chosen(page)).toEqual(['In bicicletta', 'Oggi']))
  const sent = Object.fromEntries(backend.called('out/selforder/checkout/cart')[0].fields)
  expect(sent).toMatchObject({ deliveryMethodId: 7, getTimeslots: 1 })

  const screen = await textOf(page.locator('.checkout'))
  expect(screen).toContain('Via delle Acacie 8, 40138 Bologna (BO)')
  expect(screen).toContain('Mancano dei dati per la consegna')
  expect(screen).toContain('Prima possibile, alle 12:00')
  expect(screen).toMatch(/Consegna\s+2,50 €/)
  expect(screen).toContain('Ti mancano 1,50 € per la consegna gratuita')
  // The dishes cost 23,50 €, so delivery for 2,50 € makes 26,00 €. The missing 1,50 € puts the
  // limit for free delivery at 25,00 €.
  expect(await total(page)).toBe('26,00 €')

  // Who is told that something is missing is led to where it is written.
  await page.getByRole('radio', { name: 'Contanti' }).click()
  await page.locator('.confirm').click()
  expect(await said(page)).toContain('informazioni importanti')
  await page.clock.runFor(1000)
  // The floor is known and not required. The doorbell is required and missing, so its field is the
  // one that must open.
  await page.locator('#doorbell').waitFor()
})

test.concurrent('an order needs no choice where there is none, no question of the shop, and no code that is refused', async ({
  open,
  backend,
}) => {
  backend.kitchen.now = noon
  const page = await open('web')
  await signIn(page, customers(backend)[0], 'web')
  await fillCart(page, ...DINNER)
  await answer(page, () => ({
    cart: { cartPaymentId: 1 },
    options: {
      ...{ needsToSkipPaymentSelection: true, confirmOrderText: '' },
      ...{ useAdditionalDeliveryMethods: true, pickFirstTimeslot: true, mandatoryPlaceHolder: true },
    },
  }))
  await openCheckout(page)
  // The shop in this test demands a name, so it is filled in first. Otherwise the tap on confirm
  // would stop there and not reach the code.
  await page.locator('#placeholder').fill('Giulia')
  expect(await page.getByRole('radio').count()).toBe(0)
  // The code has no button of its own here. It is left in its field, and the tap that orders has
  // to check it first.
  const order = async (text: string) => {
    await page.locator('#couponCodeText').fill(text)
    await page.locator('.confirm').click()
  }
  await order('VECCHIO')
  expect(await said(page)).toContain('Non conosciamo questo codice')
  await settled(page)
  // The refused code is cleared away, so that it cannot hold up the next attempt.
  expect(await page.locator('#couponCodeText').inputValue()).toBe('')

  // Changes the settings in the running app. Object gives an empty object when there are none, so
  // the assignment does not throw.
  await inApp(page, ({ state }) =>
    Object.assign(Object(state.GRUPPO?.opzioni), {
      appAreas: { discount_codes_in_checkout: { enable_in_app: 1, errorMessage: { it: 'Solo nell’app.' } } },
    }),
  )
  await order('GLICINE')
  await page.locator('#htmlAlert').getByText('Solo nell’app.').waitFor()
  await page.locator('#htmlAlertButton').click()
  // This second tap goes through without the code, up to the app's own question whether she is
  // sure.
  await page.locator('.confirm').click()
  expect(await said(page, 'Sì')).toContain('Sicuro')
  // The payment was never asked for. The order must still carry the 1 that the server had put into
  // the cart.
  await soon(() => expect(backend.kitchen.orders[0]?.cart.cartPaymentId).toBe(1))
})

test.concurrent('what another shop answers decides on what is sent, and on what can be changed', async ({
  open,
  backend,
}) => {
  backend.kitchen.now = noon
  const page = await open('web')
  await signIn(page, customers(backend)[0], 'web')
  await fillCart(page, ...DINNER)
  // Looks at the latest request only, and gives an empty object as long as there is none.
  const sent = () => Object.fromEntries(backend.called('out/selforder/checkout/cart').at(-1)?.fields ?? [])
  // What is passed as more comes last and wins over the defaults. The description doubles as uuid,
  // which keeps the lines apart.
  const line = (description: string, more: object) => ({
    ...{ uuid: description, id: 1, quantity: 1, amount: 0, productId: 101, description },
    ...{ details: [{ description, variations: [] }], ...more },
  })
  let changes: object = {
    cart: {
      subcarts: [{ id: 1 }],
      showStoreGroupHeader: 1,
      groupedItems: [
        { name: 'Tavolo 4', items: [line('Caffè', { isStatic: 1, subcartId: 1 }), line('Amaro', { subcartId: 2 })] },
      ],
    },
    options: { usePromosInCheckout: 1, sendTimeslotsChangesToServer: 1 },
    error: { code: 27, message: 'Siete in tanti: parliamone.', data: { phoneNumber: '051' } },
  }
  await answer(page, () => changes as Changes)
  await openCheckout(page)
  expect(await said(page, 'Non ora')).toBe('Siete in tanti: parliamone.')
  await page.getByRole('heading', { name: 'Tavolo 4' }).waitFor()
  // The cart lists only subcart 1 as hers. Amaro belongs to subcart 2 and cannot be opened, while
  // Caffè is hers but static, so it opens no more than an explanation. Neither offers a way to
  // remove it.
  expect(await button(page, /^Amaro/).isDisabled()).toBe(true)
  expect(await page.getByRole('button', { name: /^Rimuovi/ }).count()).toBe(0)
  await button(page, /^Caffè/).click()
  expect(await said(page)).toContain('regalo')

  // Without the error and the invented lines the real cart is back. The two options stay, and they
  // decide what is sent from here on.
  changes = { options: { usePromosInCheckout: 1, sendTimeslotsChangesToServer: 1 } }
  await button(page, '12:15').click()
  await soon(async () => expect(await chosen(page)).toEqual(['Oggi', '12:15']))
  expect(sent()).toMatchObject({ deliveryTime: '12:15', getTimeslots: 1 })
  await page.getByRole('radio', { name: 'Contanti' }).click()
  // With these options the payment is sent as well, and the time goes along with it, so that the
  // reply cannot lose the time.
  await soon(() => expect(sent()).toMatchObject({ cartPaymentId: 1, getTimeslots: 1, deliveryTime: '12:15' }))
  await soon(async () => expect(await chosen(page)).toEqual(['Oggi', '12:15', 'Contanti']))

  changes = { parsedTimeslots: [], soldOutTimeslots: [] }
  await button(page, 'Domani').click()
  await page.locator('.checkout .notice').waitFor()
  expect(await state(page)).toContain('non ci sono più orari liberi')
  await page.locator('.confirm').click()
  // Without any free time there is nothing to confirm, so the tap may not even open the question.
  expect(await page.locator('.dialog').count()).toBe(0)
})

test.concurrent('what is ticked is what pays, at a table too', async ({ open, backend }) => {
  backend.kitchen.now = noon
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await fillCart(page, ...DINNER)
  const [cash, card] = [
    { id: 1, description: 'Contanti' },
    { id: 2, description: 'Carta' },
  ]
  let changes: Changes = { payments: [cash, card], options: { defaultCartPayment: card } }
  // The spread copies the payments and the default now. This has to happen before changes is
  // assigned anew below.
  const atTable = { ...changes, cart: { type: 3 } }
  await answer(page, () => changes)
  await openCheckout(page)
  await button(page, '12:30').click()
  await page.getByRole('radio', { name: 'Contanti' }).click()

  changes = { payments: [card] }
  await back(page)
  await openCheckout(page)
  // Cash is no longer accepted, so its tick is gone. The card is not ticked in its place, although
  // it is the only one left: she has to choose it herself.
  expect(await chosen(page)).toEqual(['Oggi', '12:30'])
  expect(await state(page)).toContain('Scegli come vuoi pagare')

  changes = atTable
  await back(page)
  await openCheckout(page)
  // Cash is accepted again and her earlier choice returns, ahead of the card that the shop names
  // as default.
  expect(await chosen(page)).toEqual(['Oggi', '12:30', 'Contanti'])
  await page.locator('.confirm').click()
  await said(page, 'Sì')
  // The order must carry payment 1, the one that was ticked on the screen, and not the default 2.
  await soon(() => expect(backend.kitchen.orders[0]?.cart.cartPaymentId).toBe(1))
})
