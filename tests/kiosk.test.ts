/*
 * Plays customers and staff at the kiosk's screen, then compares what they see with the backend's
 * orders, terminal payments, refunds and receipts. The fixture registers the kiosk and puts a
 * clock under the test's control before the page opens, so minutes of waiting are jumped over with
 * page.clock.runFor. The helpers begin, takeDish and toPayment are used in this order, as each
 * starts from the screen where the one before it ends. Backend and terminal are shared with the
 * running page, and a test changes their behaviour between two taps.
 */
import type { Page } from 'playwright-core'
import { describe, expect, vi } from 'vitest'
import { textOf as paperText } from '../backend/devices/paper'
import type { Backend } from '../backend/index'
import { DIALECT_NAMES } from '../backend/server/dialects'
import { createDevice } from '../host/server'
import { test as appTest, choice, inApp, press, said, signal, soon } from './app'
import { noon } from './ordering'

/**
 * Goes both into the backend's list of kiosks and into the bridge as its uuid. The two have to
 * agree, or the kiosk would not be known to its server.
 */
const TOKEN = 'kiosk-1'

/**
 * What a test gets from the fixture. The page is not opened yet, so a test can still change the
 * shop or set faults that the very first load should meet.
 */
interface Kiosk {
  /** Starts the kiosk, up to its pictures unless told otherwise. */
  start(ready?: (page: Page) => Promise<unknown>): Promise<Page>
  /**
   * Stands in the bridge as `close`, so a test can see that the app asked to be closed.
   */
  exit: ReturnType<typeof vi.fn>
}

/**
 * Besides the first start, this shows that the kiosk has come back to its beginning after an
 * order.
 */
const greeting = (page: Page) => page.locator('.totem-begin').waitFor()

const test = appTest.extend<{ kiosk: Kiosk }>({
  kiosk: async ({ backend, installer, page }, use) => {
    backend.kitchen.now = noon
    backend.kitchen.kiosks.set(TOKEN, 'Ingresso')
    const exit = vi.fn()
    const bridge = { config: {}, uuid: TOKEN, close: exit, openDevTools() {} }
    const device = await createDevice({ service: backend.url, bridge })
    await page.setViewportSize({ width: 1080, height: 1920 })
    // Installed before any page is opened, so that the app's timers run on this clock from the
    // start.
    await page.clock.install()
    await installer.install(page, device.url)
    await use({
      exit,
      async start(ready = greeting) {
        await page.goto(device.start)
        await ready(page)
        return page
      },
    })
    // Runs after the test, because `use` resolves only then; the page needs its device until the
    // end.
    await device.close()
  },
})

/** A button of the screen on top; those below have the same names. */
const tap = (page: Page, name: string | RegExp) =>
  page.locator('.modal-view:not([inert])').getByRole('button', { name }).first().click()

/**
 * Expects the greeting on the screen and Italian as its language. The dinner in English therefore
 * taps these steps itself.
 */
async function begin(page: Page, kind = 'Mangio qui') {
  await tap(page, 'Ordina ora')
  await tap(page, kind)
}

/** Until it has come into the order: nothing can be tapped meanwhile. */
const added = async (page: Page, text = 'Aggiunto al tuo ordine') => {
  // The notice has to be up before the clock is run on: seconds that pass earlier would not count
  // towards its end.
  await page.locator('.totem-added').getByText(text).waitFor()
  await page.clock.runFor(4_000)
  await page.locator('.totem-added').waitFor({ state: 'detached' })
}

/** Takes a salad, which nothing is offered with. */
async function takeDish(page: Page) {
  // Starts and ends in the catalogue, so it can be called again or followed by toPayment.
  await tap(page, 'Contorni')
  await tap(page, /^Insalata/)
  await tap(page, /Aggiungi 1/)
  await added(page)
}

/**
 * Uses the keys on the screen, one click for each character, so the text may hold only characters
 * that have a key. `exact` keeps a letter from also matching a key with a longer label.
 */
async function type(page: Page, text: string) {
  for (const key of text) await page.locator('.totem-keys').getByText(key, { exact: true }).click()
}

/** A scanner writes into the field that is ready for it, and ends with Enter. */
async function scan(page: Page, code: string) {
  // Characters typed while no field has the focus, or while the layer still blocks the screen,
  // would be lost, so both are waited for first.
  await page.locator('.totem-writing input:focus').waitFor()
  await page.locator('#blockingMainLayer').waitFor({ state: 'detached' })
  await page.keyboard.type(`${code}\n`)
}

/** From the catalogue to the ways to pay. */
async function toPayment(page: Page) {
  // Needs at least one dish in the order. It ends where the ways to pay are offered, without
  // choosing one.
  await tap(page, 'Conferma e paga')
  await tap(page, 'Avanti')
  await tap(page, /^No, faccio da me/)
  await type(page, '7')
  await tap(page, 'Avanti')
}

test('a whole dinner, and the next customer finds no trace of it', async ({ kiosk, backend }) => {
  const page = await kiosk.start()
  await tap(page, 'Ordina ora')
  await tap(page, 'English')
  await tap(page, 'Eat in')
  await tap(page, 'Pizze rosse')
  await tap(page, /^Diavola/)
  await tap(page, /Add 1/)
  // The notice is not waited for after the pizza: the beer is offered with it first, and the
  // notice follows when both have been dealt with.
  await tap(page, /^Birra/)
  await tap(page, /Add 1/)
  await added(page, 'Added to your order')

  await tap(page, /^Pizza a più gusti/)
  await tap(page, 'Normale')
  for (const taste of [/^Margherita/, /^Napoli/]) {
    await tap(page, taste)
    await tap(page, /^Choose/)
  }
  await tap(page, /Add 1/)
  await added(page, 'Added')
  await tap(page, 'Menù a prezzo fisso')
  await tap(page, /^Menù della nonna/)
  await tap(page, /^Tagliatelle/)
  await tap(page, /^Choose/)
  await tap(page, /^Tagliata/)
  await tap(page, /^Media/)
  await tap(page, /^Choose/)
  await tap(page, /Add 1/)
  await added(page, 'Added')

  await tap(page, 'Coupon')
  await scan(page, 'GLICINE')
  await tap(page, /^Tiramisù/)
  await tap(page, /Add 1/)
  await added(page, 'Un dolce a scelta')
  await tap(page, 'Fidelity')
  await scan(page, '2700010010014')
  // For a card, the notice carries the name of its holder instead of a text about the order.
  await added(page, 'Giulia Ferri')

  await tap(page, 'Confirm and pay')
  await page.getByText('Check your order').waitFor()
  // The five are the Diavola, the beer, the pizza of two tastes, the fixed menu and the Tiramisù
  // from the coupon.
  expect(await page.locator('.totem-line').count()).toBe(5)
  await tap(page, 'Next')
  await tap(page, /^Yes/)
  await type(page, '42')
  await tap(page, 'Next')
  await tap(page, 'Card')
  const message = page.locator('.totem-message')
  await message.waitFor()
  const [order] = backend.kitchen.orders.slice(-1)
  const giulia = backend.accounts.find(({ nome }) => nome === 'Giulia')
  // Amounts are in cents. The same 4425 has to turn up three times: here, as eight digits
  // '00004425' at the terminal, and as 44,25 € on the receipt.
  expect(order).toMatchObject({ paid: true, toPay: 4425, customer: giulia?.id, cart: { placeholder: '42', kiosk: 1 } })
  expect(backend.terminal.payments).toMatchObject([{ amount: '00004425', isConfirmed: true }])
  // Customers are told only the last two digits of the id, without a leading zero: 1234 would give
  // 34, and 1205 would give 5.
  const number = String(Number(order?.id) % 100)
  expect(await message.innerText()).toContain(number)
  expect(backend.called('data_aggiornamento.php')).toHaveLength(1)
  expect(paperText(await backend.printer.waitFor())).toMatch(new RegExp(`${number}[^]*Totale +44,25 €`))

  await message.click()
  await page.clock.runFor(10_000)
  await greeting(page)
  // Each of these was changed by the dinner: the language by tapping English, the cart by
  // ordering, the customer by scanning the card.
  const left = await inApp(page, ({ state }) => [state.LANGUAGE, state.cart.uuid, state.TOTEM_CONFIG.customer])
  expect(left).toEqual(['it', '', undefined])
  await begin(page, 'Porto via')
  await page.getByText('0pz | 0,00 €').waitFor()
  await page.getByRole('button', { name: 'Fidelity' }).waitFor()
  const cart = [...backend.kitchen.carts.values()].at(-1)
  expect(cart).toMatchObject({ kiosk: 4, type: 1, items: [] })
  // The server must not be told of Giulia either: the last request, made for the new customer, has
  // no field for her.
  expect(backend.calls.at(-1)?.fields.map(([name]) => name)).not.toContain('customerToken')
})

test('who has left is asked about, and forgotten; who pays is not', async ({ kiosk, backend, page }) => {
  await kiosk.start()
  const question = page.getByText('Carrello inattivo')
  // On the first screen there is no order that could be left behind, so even 200 seconds bring no
  // question.
  await page.clock.runFor(200_000)
  expect(await question.count()).toBe(0)
  // Some tablets have a back button: nothing lies before the first screen, and the order under none.
  await press(page)
  await tap(page, 'Ordina ora')
  await press(page)
  await greeting(page)
  await begin(page)
  await page.locator('.totem-entry').first().waitFor()
  // With an order begun, going back does not leave at once but asks whether to cancel; "No" stays
  // in the catalogue.
  await press(page)
  expect(await said(page, 'No')).toContain('annullare')
  // Who sits in a wheelchair pulls down what stands at the top.
  const room = page.locator('.totem-products .totem-room')
  const showRoom = () => room.evaluate(one => one.parentElement?.scrollTo(0, 0))
  // Once scrolled away, the room lies above the window's edge and its y is negative.
  const isShown = async () => ((await room.boundingBox())?.y ?? 0) >= 0
  await showRoom()
  await tap(page, 'Contorni')
  // Choosing another category must not scroll the room away again.
  await soon(async () => expect(await isShown()).toBe(true))
  await takeDish(page)
  // The tap between the two waits starts the count anew: 220 seconds pass in all, but never more
  // than 110 without a touch. The 12 seconds after that make 122, and the question comes.
  await page.clock.runFor(110_000)
  await page.locator('.totem-entry').first().click()
  await page.clock.runFor(110_000)
  expect(await question.count()).toBe(0)
  await page.clock.runFor(12_000)
  await choice(page, 'No').click()
  await toPayment(page)
  // It waits for a card that never comes.
  Object.assign(backend.terminal, { behaviour: 'approvesLate', lateAfter: 1e6 })
  await tap(page, 'Carta')
  await page.getByText(/^Paga \d/).waitFor()
  // While the terminal is at work, the same 122 seconds end in the payment's own message and not
  // in the question.
  await page.clock.runFor(110_000)
  expect(await question.count()).toBe(0)
  await page.clock.runFor(12_000)
  expect(await said(page)).toContain('Tempo massimo di 120 secondi superato')
  // Counting begins afresh after the payment's message, so the time spent at the terminal is not
  // held against her. Again 110 seconds are too few and 122 enough.
  await page.clock.runFor(110_000)
  expect(await question.count()).toBe(0)
  await page.clock.runFor(12_000)
  await question.waitFor()
  // A question without an answer stands for 50 seconds, but after 65 the order is dropped and the
  // greeting is back.
  await page.clock.runFor(50_000)
  await question.waitFor()
  await page.clock.runFor(15_000)
  await greeting(page)
  expect(await question.count()).toBe(0)
  expect(await inApp(page, ({ state }) => state.cart.uuid)).toBe('')
  await begin(page)
  await page.locator('.totem-entry').first().waitFor()
  // The lowered screen belonged to the customer who left; the next one starts with the usual view.
  await soon(async () => expect(await isShown()).toBe(false))
})

/**
 * The latest order, or undefined before the first. It is the kitchen's own object and no copy, so
 * a reference kept by a test shows later changes.
 */
const order = (backend: Backend) => backend.kitchen.orders.at(-1)

test('money and order agree, whatever the terminal does', async ({ kiosk, backend, page }) => {
  await kiosk.start()
  await begin(page)
  await takeDish(page)
  await toPayment(page)
  const { terminal } = backend
  // It is sold out for a moment: she is led to where she could do without it.
  const [dish] = [...backend.kitchen.carts.values()].at(-1)?.items[0]?.details ?? []
  backend.kitchen.stock[String(dish?.productId)] = 0
  await tap(page, 'Carta')
  expect(await said(page)).toContain('è appena finito')
  await page.getByText('Controlla il tuo ordine').waitFor()
  delete backend.kitchen.stock[String(dish?.productId)]
  await tap(page, 'Avanti')
  await tap(page, /^No, faccio da me/)
  // The number is not typed a second time; the one from toPayment has to be enough.
  await tap(page, 'Avanti')
  for (const [behaviour, text] of [
    ['declines', 'CARTA NON ABILITATA'],
    ['noCard', 'Carta non presente'],
    ['drops', ''],
  ] as const) {
    // After each failure she is still at the ways to pay, so the loop can tap the card again
    // without going through the order anew.
    terminal.behaviour = behaviour
    await tap(page, 'Carta')
    expect(await said(page)).toContain(text)
    expect(order(backend)?.paid).toBe(false)
  }
  // After two minutes nobody waits any more, but the card has been charged.
  const [first, second, third] = [signal(), signal(), signal()]
  // The terminal holds its answer back until the signal's `give` is called. With one signal for
  // each attempt, the test decides which answer comes first.
  Object.assign(terminal, { behaviour: 'approvesLate', until: first.until })
  await tap(page, 'Carta')
  await page.getByText(/^Paga/).waitFor()
  // One second more than the 120 that the kiosk waits.
  await page.clock.runFor(121_000)
  expect(await said(page)).toContain('Tempo massimo di 120 secondi superato')
  // Kept because the approval for this order arrives only after another attempt has begun.
  const late = order(backend)
  Object.assign(terminal, { behaviour: 'declines', until: second.until })
  await tap(page, 'Carta')
  await page.getByText(/^Paga \d/).waitFor()
  // The first approval arrives while the second attempt is still open. The order becomes paid, and
  // the refusal released afterwards must not undo that: she sees the number of her order.
  first.give()
  await soon(() => expect(late?.paid).toBe(true))
  second.give()
  await page
    .locator('.totem-message')
    .getByText(String(Number(late?.id) % 100))
    .waitFor()
  // Compares identity, not content: the second attempt must not have created another order.
  expect(order(backend)).toBe(late)
  expect(order(backend)).toMatchObject({ paid: true, toPay: 550 })
  // She is not bothered with the refusal of the second attempt, as her order is paid.
  expect(await page.locator('dialog').count()).toBe(0)

  // Who has given up, and cancelled, gets her money back.
  await page.locator('.totem-message').click()
  await page.clock.runFor(10_000)
  await greeting(page)
  await begin(page)
  await takeDish(page)
  await toPayment(page)
  Object.assign(terminal, { behaviour: 'approvesLate', until: third.until })
  await tap(page, 'Carta')
  await page.getByText(/^Paga \d/).waitFor()
  await page.clock.runFor(121_000)
  await choice(page, 'OK').click()
  await tap(page, 'Chiudi')
  await tap(page, 'Annulla ordine')
  await choice(page, 'Sì').click()
  // The approval comes when the order has already been cancelled, so the money has to go back: one
  // refund, and the order stays unpaid.
  third.give()
  await soon(() => expect(backend.kitchen.refunds).toHaveLength(1))
  expect(order(backend)?.paid).toBe(false)
})

test('a paid order reaches the kitchen, also when its server is gone and the power fails', async ({
  kiosk,
  backend,
  page,
}) => {
  await kiosk.start()
  await begin(page)
  await takeDish(page)
  await toPayment(page)
  backend.printer.state = 'refuses'
  // Nor has it been heard by a server that says no with a good status.
  backend.fault(/terminal-payments/, { body: '{"success":false,"message":"Errore interno"}', times: 1 })
  // Calling `isBack` ends this fault. Until then, no confirmation of a payment gets through to the
  // server.
  const isBack = backend.fault(/terminal-payments/, { gone: true })
  await tap(page, 'Carta')
  // From here on the card has been charged, though the server has not heard of it.
  await backend.terminal.waitFor(({ isConfirmed }) => isConfirmed)
  await page.clock.runFor(20_000)
  await page.locator('.totem-message').getByText('manca ancora una conferma').waitFor()
  expect(order(backend)?.paid).toBe(false)
  await page.locator('.totem-message').click()
  await page.clock.runFor(10_000)
  await greeting(page)
  // Another customer has begun by the time the power fails, so the open payment must be kept apart
  // from the current order.
  await begin(page)
  await page.locator('.totem-entry').first().waitFor()
  // The server is back before the page loads again. The kiosk then has to deliver the confirmation
  // on its own, as nobody taps anything after the greeting.
  isBack()
  await page.reload()
  await greeting(page)
  await soon(() => expect(order(backend)?.paid).toBe(true))
  // A late confirmation must not be mistaken for a payment to be given back.
  expect(backend.kitchen.refunds).toEqual([])
})

test('a server of few words is understood', async ({ kiosk, backend, page }) => {
  backend.shop.mess_ordine_completato = 'Si mangia!'
  await kiosk.start()
  const message = page.locator('.totem-message').getByText('Si mangia!', { exact: true })
  let isDecided = false
  // Fetches the real answer and thins it out on the way to the page. Only answers with an order
  // are cut down to `said`; the others pass with their data. `isDecided` is looked up for each
  // answer, so the loop below can switch it between customers.
  await page.route(/selforder\/(checkout|cart\/table)/, async route => {
    const response = await route.fetch()
    const { data } = await response.json()
    // With no payments to choose from and one already set in the cart, the kiosk shows 'Conferma'
    // where the ways to pay would be.
    if (isDecided && data.cart) Object.assign(data, { payments: [], cart: { ...data.cart, cartPaymentId: 1 } })
    const { order, tallonSettings, paymentUrl, successUrl } = data
    // Of one order it tells the number, of the other it only has the receipt printed.
    const said = paymentUrl ? { order, tallonSettings, paymentUrl, successUrl } : { tallonSettings }
    await route.fulfill({ response, json: order ? { data: said } : { data } })
  })
  backend.fault(/terminal-payments/, { body: '{"success":true}' })
  for (const [payment, printed] of [
    ['Carta', 0],
    [/^Contanti/, 1],
    // How this one is paid the server has decided.
    ['Conferma', 1],
  ] as const) {
    isDecided = payment === 'Conferma'
    await begin(page)
    await takeDish(page)
    await toPayment(page)
    await tap(page, payment)
    await message.waitFor()
    // The kiosk has to manage with the short answer, without asking for the orders as well.
    expect(backend.called('out/selforder/orders')).toEqual([])
    if (printed) expect(paperText(await backend.printer.waitFor())).toContain('Totale')
    await message.click()
    await page.clock.runFor(10_000)
    await greeting(page)
  }
})

test('who has ordered when the kiosk goes out gets her number from its next start, and orders once', async ({
  kiosk,
  backend,
}) => {
  const page = await kiosk.start()
  await begin(page)
  await takeDish(page)
  await toPayment(page)
  const { until, give } = signal()
  // Holds back the answer to the checkout, so that the order is in the kitchen while the page does
  // not know it yet. The reload falls into this gap.
  backend.fault('out/selforder/checkout', { until, times: 1 })
  await tap(page, /^Contanti/)
  await soon(() => expect(backend.kitchen.orders.length).toBe(1))
  await page.reload()
  give()
  await page.locator('.totem-message').getByText('Il tuo numero').waitFor()
  // The next one is told nothing.
  await page.locator('.totem-message').click()
  await greeting(page)
  // A second start shows that the number, once told, is not told again.
  await page.reload()
  await greeting(page)
  await begin(page)
  await page.locator('.totem-entry').first().waitFor()
  expect(await page.locator('.totem-message').count()).toBe(0)
})

test('a device becomes a kiosk, and waits for its server', async ({ kiosk, backend, page }) => {
  // Takes back the registration made by the fixture. The greeting cannot come now, which is why
  // `start` is given something else to wait for.
  backend.kitchen.kiosks.clear()
  await kiosk.start(page => page.getByText('Totem non configurato').waitFor())
  await choice(page, 'OK').click()
  await type(page, 'bar')
  await tap(page, 'OK')
  const waits = await said(page)
  expect(waits).toMatch(/^bar aspetta che il negozio lo ammetta\. Il suo codice è \w{6}\.$/)
  await page.locator('.result').getByText(waits).waitFor()
  // Asking is not enough: however often the kiosk looks, it stays out until the shop has let it
  // in.
  await page.clock.runFor(11_000)
  expect(backend.kitchen.kiosks.size).toBe(0)
  const shopPage = `${backend.url}/app/webservice/negozio.php`
  const body = new URLSearchParams({ chiave: backend.key, totem: TOKEN })
  // This request lets the kiosk in by its uuid, after which the shop's page no longer names 'bar'.
  // The kiosk finds out by itself within the next 11 seconds.
  expect(await (await fetch(shopPage, { method: 'POST', body })).text()).not.toContain('bar')
  await page.clock.runFor(11_000)
  await greeting(page)

  // After a power cut the network may come later than the kiosk.
  const isBack = backend.fault('out/totem/config', { gone: true })
  await page.reload()
  await page.getByText('Non è stato possibile scaricare').waitFor()
  // Nothing is tapped after this: the kiosk has to try again by itself.
  isBack()
  await page.clock.runFor(11_000)
  await greeting(page)

  // Nobody taps "Riprova" at night.
  const nowhere = JSON.stringify({ data: { settings: { action: 'nowhere.html' } } })
  const isMended = backend.fault('out/totem/config', { body: nowhere })
  await page.reload()
  await page.getByRole('button', { name: 'Riprova' }).waitFor()
  isMended()
  await page.clock.runFor(11_000)
  await greeting(page)
})

test("a kiosk stands on the theme's own colour, with texts for that", async ({ kiosk, backend }) => {
  // Set before the start, since the page asks for the theme while loading. In decimal, #1b1d22 is
  // 27, 29, 34 and #e8e6e1 is 232, 230, 225, the form in which getComputedStyle gives colours.
  backend.fault('app_tema.css.php', { body: '.colore { background-color: #1b1d22; color: #e8e6e1 }' })
  const page = await kiosk.start()
  const look = () =>
    page.locator('.modal-view').evaluate(view => {
      const { backgroundColor, color } = getComputedStyle(view)
      return [backgroundColor, color]
    })
  await soon(async () => expect(await look()).toEqual(['rgb(27, 29, 34)', 'rgb(232, 230, 225)']))
})

test('a kiosk keeps the pictures of its shop, and stands on them where the shop wants it', async ({
  kiosk,
  backend,
}) => {
  backend.shop.opzioni.useBackgroundTextureForTotem = '1'
  const page = await kiosk.start()
  await backend.waitFor('immagini_offline.php')
  const ground = await page.locator('.modal-view').evaluate(view => getComputedStyle(view).backgroundImage)
  expect(ground).toContain('texture')
})

test('behind ten taps and a password, the staff look after the kiosk', async ({ kiosk }) => {
  const page = await kiosk.start()
  await begin(page)
  const logo = page.locator('.totem-columns .totem-logo')
  for (let i = 0; i < 10; i++) await logo.click()
  await page.getByText('Inserisci la password').waitFor()
  await type(page, 'pane')
  await tap(page, 'Conferma')
  expect(await said(page)).toBe('Password errata')
  // Typed without deleting anything, so the refusal must have emptied the field; otherwise both
  // words would stand in it together.
  await type(page, 'forno')
  await tap(page, 'Conferma')
  await tap(page, 'Visualizza Uuid Totem')
  expect(await said(page)).toBe(TOKEN)
  await tap(page, 'Chiudi Totem')
  // The button has to reach the `close` of the bridge, which is the fixture's `exit`.
  await soon(() => expect(kiosk.exit).toHaveBeenCalled())
})

describe.for(DIALECT_NAMES)('beside a server that speaks in "%s"', dialect => {
  // Overrides the `dialect` fixture for this one test. What is expected is the same for every
  // dialect, as the customer should notice no difference.
  test.extend({ dialect })('somebody has a dish, and pays for it', async ({ kiosk, backend }) => {
    const page = await kiosk.start()
    await begin(page)
    await takeDish(page)
    await toPayment(page)
    await tap(page, 'Carta')
    await page.locator('.totem-message').waitFor()
    // Checked without polling: when the message is on the screen, the server must already know of
    // the payment.
    expect(order(backend)?.paid).toBe(true)
    expect(paperText(await backend.printer.waitFor())).toContain('Totale')
  })
})
