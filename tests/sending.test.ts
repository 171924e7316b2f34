/*
 * Plays the customer in a browser page against the test's own back end, and checks that a cart she
 * sends becomes one order or none, and that she is told which. Most tests start with `ready`,
 * which sets up the kitchen, signs her in and brings a cart to the checkout; `send` then taps the
 * button and says yes, and `toBank` goes on to the payment window. Faults, routes and direct
 * changes to `backend.kitchen` spoil things in between. At the end the dialogs read by `said` are
 * held against the orders in the kitchen, so a fault has to be set before the step that it is to
 * hit.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import type { StoredCart } from '../backend/restaurant/kitchen'
import type { Fault } from '../backend/server/faults'
import texts from '../public/lingua/it.lang.json'
import {
  back,
  button,
  home,
  inApp,
  KINDS,
  type Kind,
  lead,
  onward,
  restart,
  said,
  settled,
  signal,
  soon,
  test,
} from './app'
import { hurry } from './clock'
import { customers, record, signIn } from './customers'
import { happensOnce } from './once'
import { fillCart, noon } from './ordering'

/**
 * Asked when an answer leaves it open whether the kitchen has the order. A refusal that brings its
 * own message shows that message instead.
 */
const LOST = /Non sappiamo se il tuo ordine è arrivato/
/**
 * What she hears when the order turns out to have gone through after its checkout was lost from
 * view: after a restart, in another tab, or at the next cart. It is compared as a whole, where the
 * two patterns beside it match only a part of a longer text.
 */
const GONE = 'Il tuo ultimo ordine è partito: lo trovi tra i tuoi ordini.'
const THANKS = /Grazie, abbiamo ricevuto il tuo ordine/
/**
 * Two portions at 12,00 make the 24,00 that the sums below start from; three make 36,00 and four
 * 48,00. The id is also the key under which `kitchen.stock` limits this dish.
 */
const RAGU = { id: 401, quantity: 2 }

/**
 * A locator looks the button up anew at each use, so it holds good after the checkout has been
 * closed and opened again.
 */
const order = (page: Page) => page.locator('.modal-view .footer .pulsante')
const openCheckout = (page: Page) => inApp(page, ({ run }) => run({ do: 'checkout' }))
const choose = async (page: Page, payment: string) => {
  // The third free slot, which with the clock of the kitchen at noon is 12:30, as the test of the
  // guests reads back.
  await page.locator('.timeslots button:enabled').nth(2).click()
  await page.getByRole('radio', { name: payment }).click()
}
const send = async (page: Page) => {
  await settled(page)
  await order(page).click()
  // Reads the question and answers it in one step. The exact text also proves that no other
  // question came first; tests that expect another one tap `order` themselves instead of calling
  // this.
  expect(await said(page, 'Sì')).toBe('Mandiamo il tuo ordine in cucina?')
}

/** A new cart at the checkout, with a time and a payment chosen. */
async function toCheckout(page: Page, payment = 'Contanti', dish = RAGU) {
  await fillCart(page, dish)
  await openCheckout(page)
  await choose(page, payment)
}

/** A signed-in customer at the checkout, with a time and a payment chosen. */
async function ready(page: Page, backend: Backend, { kind = 'app' as Kind, payment = 'Contanti', dish = RAGU } = {}) {
  // Nothing else is offered with a delivery.
  Object.assign(backend.kitchen, { now: noon, promos: [] })
  // Some tests call `ready` again halfway, on a page where she is signed in already, to go on with
  // a fresh cart.
  await signIn(page, customers(backend)[0], kind)
  await toCheckout(page, payment, dish)
}

/** What an order needs to know of who has no account. */
async function tellGuest(page: Page, name = 'Ada') {
  const field = (id: number) => page.locator(`#DynamicCustomerFormField-${id}`)
  // A test may give a name that the form turns down and call this again: `fill` replaces what is
  // there, and `check` leaves a ticked box ticked.
  await field(2).fill(name)
  await field(6).fill('333 1')
  await field(22).check()
  await button(page, 'Concludi ordine').click()
}

async function anotherTab(page: Page, backend: Backend) {
  // A page of the same context shares cookies and localStorage with the first one, as two tabs of
  // one browser do, while its sessionStorage is its own.
  const other = await page.context().newPage()
  await other.goto(backend.web('tarvello'))
  await home(other)
  await signIn(other, customers(backend)[0], 'web')
  return other
}

/** Sends the order, and goes on to the page of the bank. */
async function toBank(page: Page, kind: Kind) {
  // The listener has to stand before the tap. The window may open while `send` is still running,
  // and an event that nobody waits for is lost.
  const opened = page.context().waitForEvent('page')
  await send(page)
  if (kind === 'web') await page.locator('#htmlAlertButton').click()
  const bank = await opened
  // Only when the way out is on show, be it a button or a link, has the page of the bank arrived.
  // From then on its address can be kept for a later visit.
  await button(bank, 'Annulla')
    .or(bank.getByRole('link', { name: 'Annulla' }))
    .waitFor()
  return bank
}
/**
 * Counts what is paid only. Tests that must prove that the kitchen got nothing whatsoever look at
 * `kitchen.orders` itself.
 */
const orders = ({ kitchen }: Backend) => kitchen.orders.filter(({ paid }) => paid)
/**
 * A Map keeps the order of insertion, so the last value is the newest cart. It is the very object
 * that the back end holds: writing to it changes the cart behind the app's back. The cast hides
 * that there may be none, so fill a cart first.
 */
const lastCart = ({ kitchen }: Backend) => [...kitchen.carts.values()].at(-1) as StoredCart
/** Without waiting for what the tap leads to: the app closes the window. */
const pay = (bank: Page) => bank.getByRole('button', { name: /^Paga/ }).click({ noWaitAfter: true })

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a payment is taken or not, however its window ends', async ({ open, backend }) => {
    const page = await open(kind)
    await ready(page, backend, { kind, payment: 'Carta' })
    // Giving up a payment must leave the cart on the screen and no paid order behind, whichever
    // way the window went.
    const unchanged = async () => {
      await settled(page)
      expect(await page.locator('.line-row').innerText()).toContain('Tagliatelle al ragù')
      expect(orders(backend)).toEqual([])
    }
    await (await toBank(page, kind)).getByRole('link', { name: 'Annulla' }).click({ noWaitAfter: true })
    await unchanged()

    const left = await toBank(page, kind)
    // Kept for later: the same payment is opened again below, when its window is long gone.
    const address = left.url()
    await left.close()
    if (kind === 'web') {
      // The window may only have cut its tie.
      await said(page, 'Continua')
      // "Continua" leaves the payment open and a second dialog follows; it is "Annulla" that gives
      // it up. In the app the closed window is enough, and no choice is offered.
      await said(page, 'Annulla')
    } else expect(await said(page)).toBe('Operazione annullata')
    await unchanged()

    // Paid late, for a cart that has changed since.
    await fillMore(page)
    // The old address still stands for the cart as it was before the second dish came in, so the
    // bank has to turn the payment down and say that nothing was charged.
    await left
      .context()
      .newPage()
      .then(async late => {
        await late.goto(address)
        await late.getByText('Non ti abbiamo addebitato nulla').waitFor()
        await late.close()
      })

    const last = await toBank(page, kind)
    // A page that is still on its way to the next one may never close.
    await last.route(/paga\.php/, async route => route.fulfill({ response: await route.fetch(), body: 'Un attimo' }))
    // `route.fetch` passes the request on to the back end, so the payment is taken and only the
    // page shown after it is replaced. Waiting for that text before the close makes sure that the
    // payment is not cut off together with the window.
    await pay(last)
    await last.getByText('Un attimo').waitFor()
    await last.close()
    await page.getByText(THANKS).waitFor()
    expect(orders(backend)).toHaveLength(1)
    // The points in the app catch up some time after the thanks, hence the repeated look. Both
    // sides go through Number, so that a balance kept as text equals the same one kept as a
    // number.
    await soon(async () =>
      expect(Number((await record(page))?.saldo_punti)).toBe(Number(customers(backend)[0].saldo_punti)),
    )
    await onward(page).click()
    await page.locator('.order-card').first().waitFor()
    // 2 × 12,00 for the ragù and 3,50 for the dish that `fillMore` added. The cart of the two
    // abandoned payments would have come to 24,00.
    expect(await page.locator('.order-card').first().innerText()).toContain('27,50')
  })
})

test.concurrent('whatever becomes of its answer, a cart is one order or none, and the customer hears which', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  // Spoils a single answer. The next request to this path gets a real one, which is what lets
  // "Continua" succeed further down.
  const answered = (fault: Fault) => backend.fault('out/selforder/checkout', { ...fault, times: 1 })
  await ready(page, backend)
  // The answer breaks off, yet she gets her thanks, and there is exactly one order for the cart.
  answered({ cut: 0 })
  await send(page)
  await page.getByText(THANKS).waitFor()
  expect(orders(backend)).toHaveLength(1)

  await ready(page, backend)
  // An answer that says nothing, and one of somebody between: the order has not come.
  const nobody = { status: 502, body: '<h1>Bad gateway' }
  // She gives up each time, and the same cart is sent again in the next round. An empty object, an
  // empty list and a page of HTML must all count as "we do not know", not as a yes or a no.
  for (const fault of [{ body: '{}' }, { body: '{"data":[]}' }, nobody]) {
    answered(fault)
    expect(await refused(page, 'Annulla')).toMatch(LOST)
  }
  // This answer and the next carry words of the shop, one with an ordinary status and one with a
  // 500. Those words are shown as they are, and the doubt of LOST is not raised.
  answered({ body: '{"data":{"order":false,"message":"La cucina è chiusa."}}' })
  expect(await refused(page)).toBe('La cucina è chiusa.')
  answered({ status: 500, body: '{"message":"Il forno si è spento."}' })
  expect(await refused(page)).toBe('Il forno si è spento.')
  answered(nobody)
  // Two quick taps may raise one question only: right after the one yes, the next dialog has to be
  // the one about the lost answer.
  await order(page).dblclick()
  await said(page, 'Sì')
  expect(await said(page, 'Continua')).toMatch(LOST)
  await page.getByText(THANKS).waitFor()
  // Six spoiled answers for the second cart, and the count has gone from one to two.
  expect(orders(backend)).toHaveLength(2)

  await ready(page, backend)
  answered(nobody)
  await send(page)
  await page.getByText(LOST).waitFor()
  // The cart vanishes while the question is still open. "Continua" then finds neither a cart nor
  // an order made of it, so she hears that it has expired, and the count stays at two.
  backend.kitchen.carts.clear()
  // By now every order is in the list.
  await page.clock.install({ time: Date.now() + 30_000 })
  await said(page, 'Continua')
  expect(await said(page)).toContain('scaduto')
  await home(page)
  expect(orders(backend)).toHaveLength(2)

  // A server of few words, whose list does not tell which cart an order was.
  await ready(page, backend)
  await page.route(/selforder\/(checkout|orders)/, async route => {
    const response = await route.fetch()
    // The pattern also catches plain reads, which share the address. The override header tells the
    // sending of an order from them.
    const isOrder = route.request().headers()['x-http-method-override'] === 'POST'
    const { data } = await response.json()
    // The reply to an order shrinks to the address of the bank, or to nothing at all. Reads keep
    // their data, from which the next line takes the ids of the carts; `reply` refers to the same
    // object, so it loses them too.
    const reply = isOrder ? (data.paymentUrl ? { data: { paymentUrl: data.paymentUrl } } : {}) : { data }
    for (const one of data.list ?? []) delete one.cart.uuid
    await route.fulfill({ response, json: reply })
  })
  await settled(page)
  // Tapped directly, because `send` expects the question about the kitchen to come first, and here
  // the doubt about the last order precedes it.
  await order(page).click()
  // Nor does it tell what became of the last one.
  expect(await said(page, 'Sì')).toContain('Forse il tuo ultimo ordine è già partito')
  await said(page, 'Sì')
  await hurry(page, page.getByText(THANKS).waitFor())
  await ready(page, backend, { payment: 'Carta' })
  // The order before this one ended in thanks, so no doubt is left over. If there were one, `send`
  // inside `toBank` would fail on its question.
  await pay(await toBank(page, 'app'))
  await hurry(page, page.getByText(THANKS).waitFor())
  // The two from before, one in cash and one by card.
  expect(orders(backend)).toHaveLength(4)
})

test.concurrent('neither the last page of a bank nor a cart that is no more is an order', async ({ open, backend }) => {
  const page = await open('app')
  await ready(page, backend, { payment: 'Carta' })
  const unpaid = await toBank(page, 'app')
  // Brings the window to its closing page without a payment. Getting there proves nothing, so the
  // app must ask instead of giving thanks.
  await lead(unpaid, 'chiudi.html')
  expect(await said(page, 'Annulla')).toMatch(/Non abbiamo ancora la conferma del pagamento/)
  const late = await toBank(page, 'app')
  // The payment is cancelled for a cart that the back end has forgotten, so there is nothing to
  // return to: she hears that it has expired and goes home.
  backend.kitchen.carts.clear()
  await page.clock.install()
  await late.getByRole('link', { name: 'Annulla' }).click({ noWaitAfter: true })
  await hurry(page, page.getByText('scaduto').waitFor())
  expect(await said(page)).toContain('scaduto')
  await home(page)
  expect(orders(backend)).toEqual([])
})

/** What the browser keeps it writes seconds later: a kill takes that away. */
const kill = async (page: Page) => {
  await page.evaluate(() => {
    // `Object.keys` gives a finished list, so removing entries inside the loop skips none. The
    // pattern ignores case and takes every key with "cart" in its name.
    for (const key of Object.keys(localStorage)) if (/cart/i.test(key)) localStorage.removeItem(key)
  })
  await restart(page)
}

// The words of each row complete the title, and its function is what she does once the bank has
// the money. All three ways must lead to the same news.
test.concurrent.for([
  ['looks at her cart', (page: Page) => page.locator('#checkoutButtonContainer').click()],
  [
    'signs out and in again',
    (page: Page, backend: Backend) =>
      inApp(page, ({ logout }) => logout()).then(() => signIn(page, customers(backend)[0])),
  ],
  // As she does who starts over.
  [
    'orders another dinner',
    (page: Page) => inApp(page, ({ CartService }) => CartService.resetCart()).then(() => fillCart(page, RAGU)),
  ],
] as const)('who pays after a kill hears of her order when she %s', async ([, next], { open, backend }) => {
  const page = await open('app')
  await ready(page, backend, { payment: 'Carta' })
  const bank = await toBank(page, 'app')
  await page.clock.install()
  await kill(page)
  // The bank window is still open and unpaid at this point, so the restarted app can only say that
  // the order has not left yet.
  expect(await hurry(page, said(page))).toMatch(/non è ancora partito/)
  await pay(bank)
  // The payment has to be complete before she goes on. Otherwise the app might look too early and
  // find no order.
  await bank.getByText('Fatto!').waitFor()
  await next(page, backend)
  expect(await said(page)).toBe(GONE)
  await home(page)
})

test.concurrent.for(KINDS)(
  'an order whose answer a kill has cut off is told of by the next start (%s)',
  async (kind, { open, backend }) => {
    const page = await open(kind)
    await ready(page, backend, { kind })
    const { until, give } = signal()
    // The answer is held back until `give` is called, while the order itself already reaches the
    // kitchen. That is the gap in which the page goes away.
    backend.fault('out/selforder/checkout', { until, times: 1 })
    await send(page)
    await soon(async () => expect(orders(backend)).toHaveLength(1))
    // Only the app loses what was not yet written; a browser tab is just loaded again. The order
    // is in the kitchen before this, so what is lost is the answer and not the request.
    await (kind === 'app' ? kill : restart)(page)
    give()
    expect(await said(page)).toBe(GONE)
    await button(page, 'I miei ordini').click()
    // Her list holds earlier orders as well, so more than one card means that it has loaded fully
    // enough to show them beside the new one.
    await soon(async () => expect(await page.locator('.order-card').count()).toBeGreaterThan(1))
    expect(await page.locator('#checkoutButtonContainer').count()).toBe(0)
  },
)

test.concurrent('who comes back as a guest, and fills another cart, hears of her order when she signs in', async ({
  open,
  backend,
}) => {
  const page = await open('web')
  await ready(page, backend, { kind: 'web' })
  const { until, give } = signal()
  backend.fault('out/selforder/checkout', { until, times: 1 })
  await send(page)
  await soon(() => expect(orders(backend)).toHaveLength(1))
  // Leaves the page while the answer is still held, so that nobody is there to receive it when it
  // is let go.
  await page.goto(backend.web('tarvello'))
  give()
  await home(page)
  await fillCart(page, RAGU)
  await signIn(page, customers(backend)[0], 'web')
  expect(await said(page)).toBe(GONE)
  // The news is about the old cart. The one she has filled as a guest must survive it, so the way
  // to the checkout is still there.
  expect(await page.locator('#checkoutButtonContainer').count()).toBe(1)
})

test.concurrent('a shared cart is ordered for the sum that its customer has said yes to, and is not read again after that', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await ready(page, backend)
  const cart = lastCart(backend)
  const { zones } = backend.kitchen
  // Makes the cart a shared one with an address, directly in the back end. Going back and opening
  // the checkout again lets the app read it.
  Object.assign(cart, { type: 2, road: 'Via delle Acacie', houseNumber: '8', zone: zones[0], isPartyModeEnabled: 1 })
  await back(page)
  await page.clock.install()
  await openCheckout(page)
  await settled(page)
  // A refresh is on its way while she says yes.
  const refresh = signal()
  // Taken before the clock moves, so that `read + 1` below means the refresh and no earlier call.
  const read = backend.called('out/selforder/checkout').length
  backend.fault('out/selforder/checkout', { until: refresh.until, times: 1 })
  // Moves the page 10.5 seconds on, enough for the next refresh of a shared cart to fall due. It
  // is then held in the back end while the question opens.
  await page.clock.runFor(10_500)
  await backend.waitFor('out/selforder/checkout', read + 1)
  await order(page).click()
  await page.locator('.dialog').waitFor()
  // Somebody else is hungry, too.
  Object.assign(cart.items[0], { quantity: 3, amount: 36 })
  refresh.give()
  await said(page, 'Sì')
  // Her first yes was to 24,00. Three portions cost 36,00, so that yes does not count and the new
  // sum needs one of its own.
  expect(await said(page, 'Sì')).toMatch(/ora il totale è 36,00\s€/)
  const amount = page.locator('.ask input').first()
  // The question about the cash must follow the new total as well, not the one from when the
  // checkout was opened.
  expect(await amount.getAttribute('placeholder')).toBe('36,00')
  await amount.fill('50')
  const { until, give } = signal()
  const before = backend.called('out/selforder/checkout').length
  // Without `times` every call from here on is held, so a refresh beside the order would be
  // counted too.
  backend.fault('out/selforder/checkout', { until })
  await button(page, 'Conferma').click()
  await backend.waitFor('out/selforder/checkout', before + 1)
  // Time enough for another refresh. That the count still stands at `before + 1` afterwards shows
  // that the order was the only call.
  await page.clock.runFor(10_500)
  give()
  await page.getByText(THANKS).waitFor()
  expect(backend.called('out/selforder/checkout')).toHaveLength(before + 1)
  expect(await page.locator('.dialog').count()).toBe(0)
})

test.concurrent('an order is what she has said yes to, whoever changes the cart, however often it is sent', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await ready(page, backend)
  // The item inside the cart of the back end. Writing to it below is what "another window" does.
  const [dish] = lastCart(backend).items
  // What a server writes otherwise, or not at all, is no change.
  await fillMore(page)
  // Gives the same cart in another guise: items in reverse, a blank note, the sum as text, fields
  // left out. The question mark in the pattern limits this to requests with a query.
  await page.route(/selforder\/cart\?/, async route => {
    const response = await route.fetch()
    const { data } = await response.json()
    data.cart.items.reverse()
    Object.assign(data.cart, { notes: ' ', day: undefined, deliveryMethodId: 0, amount: String(data.cart.amount) })
    for (const item of data.cart.items) delete item.format
    await route.fulfill({ response, json: { data } })
  })
  // The refusal is the proof: its text can only appear if the order was really sent, and a cart
  // taken for changed would have raised the question about the total first.
  backend.fault('out/selforder/checkout', { status: 409, body: '{"message":"Un attimo"}', times: 1 })
  expect(await refused(page)).toBe('Un attimo')
  await page.unrouteAll()
  // Another window has put dishes in. She learns of it, and takes her yes back.
  Object.assign(dish, { quantity: 3, amount: 36 })
  await send(page)
  // 36,00 for three portions and 3,50 for the other dish. After her "No" nothing may be sent, but
  // the rows must show the new cart.
  expect(await said(page, 'No')).toMatch(/ora il totale è 39,50\s€/)
  expect(await page.locator('.line-row').first().innerText()).toContain('36,00')

  backend.fault('out/selforder/checkout', { status: 502, body: '', times: 1 })
  await send(page)
  await page.getByText(LOST).waitFor()
  Object.assign(dish, { quantity: 4, amount: 48 })
  // Going on after a lost answer is no blind repeat. The cart has grown to 48,00 + 3,50 meanwhile,
  // so she is asked about 51,50 first.
  await said(page, 'Continua')
  expect(await said(page, 'No')).toMatch(/ora il totale è 51,50\s€/)
  // The sum stays the same and only the note differs, so the question speaks of the cart and not
  // of the total.
  Object.assign(lastCart(backend), { notes: 'Senza formaggio' })
  await send(page)
  expect(await said(page, 'No')).toMatch(/il carrello è cambiato/)
  expect(backend.kitchen.orders).toEqual([])

  // The server moves the order to tomorrow, and its answer is lost: what may be said twice is said again.
  backend.fault('out/selforder/checkout/cart', { cut: 0, times: 1 })
  await button(page, 'Domani').click()
  await soon(async () => expect(await page.getByRole('button', { name: 'Domani', pressed: true }).count()).toBe(1))
})

test.concurrent('an order that she has given up, and that was paid after all, is told of before the next one', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await ready(page, backend, { payment: 'Carta' })
  const bank = await toBank(page, 'app')
  // `fault` returns a function that lifts it again. As long as it holds, the app cannot read the
  // cart and so cannot learn that the bank was paid.
  const noAnswer = backend.fault('out/selforder/cart', { status: 502, body: '' })
  await pay(bank)
  expect(await said(page, 'Annulla')).toMatch(/Non abbiamo ancora la conferma del pagamento/)
  noAnswer()
  await back(page)
  // Drops the cart from the app, though the order made of it exists. The next checkout starts with
  // another one.
  await inApp(page, ({ CartService }) => CartService.resetCart())
  // At first nobody can tell.
  const unknown = backend.fault('out/selforder/orders', { status: 502, body: '' })
  await toCheckout(page)
  await settled(page)
  await order(page).click()
  // With the list of orders out of reach the app can only say "perhaps". Her "No" keeps the new
  // cart unsent, so that the same tap can be tried again once the list answers.
  expect(await said(page, 'No')).toContain('Forse il tuo ultimo ordine è già partito')
  unknown()
  await order(page).click()
  expect(await said(page)).toBe(GONE)
  // The paid one. The second cart was held back by the news and has not been sent.
  expect(orders(backend)).toHaveLength(1)
})

test.concurrent('an order that is late in the list, or that a gateway knows nothing of, is an order all the same', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await ready(page, backend)
  backend.fault('out/selforder/checkout', { cut: 0, times: 1 })
  // The first look at the list finds nothing although the order exists. One empty list must not be
  // taken as proof, so the app has to look again before it gives thanks.
  backend.fault('out/selforder/orders', { status: 200, body: '{"data":{"list":[]}}', times: 1 })
  await send(page)
  await page.getByText(THANKS).waitFor()

  await ready(page, backend)
  // The order is really made, and only its answer is swapped for a 504 with a message. The end of
  // the pattern spares the longer paths below checkout.
  await page.route(/selforder\/checkout$/, async route => {
    const response = await route.fetch()
    await route.fulfill({ response, status: 504, body: '{"message":"Tempo scaduto"}' })
  })
  expect(await refused(page)).toBe('Tempo scaduto')
  await page.unrouteAll()
  await back(page)
  await inApp(page, ({ CartService }) => CartService.resetCart())
  await fillCart(page, RAGU)
  // She was shown a refusal and has thrown the cart away, yet the order stands. It has to be told
  // of at the next cart, before she orders the same dinner twice.
  expect(await said(page)).toBe(GONE)
  expect(orders(backend)).toHaveLength(2)
})

test.concurrent('what a guest has ordered she hears of when she has signed in', async ({ open, backend }) => {
  const page = await open('app')
  // Set by hand instead of through `ready`, which would sign her in.
  backend.kitchen.now = noon
  backend.kitchen.checkout = { allowUnloggedOrders: 1 }
  await toCheckout(page)
  // Both sources fail at once, the answer and the list, so for a guest only the doubt remains
  // until she signs in.
  const noList = backend.fault('out/selforder/orders', { status: 502, body: '' })
  backend.fault('out/selforder/checkout', { cut: 0, times: 1 })
  await settled(page)
  await order(page).click()
  await said(page, 'Sì')
  expect(await said(page, 'Annulla')).toMatch(LOST)
  noList()
  await signIn(page, customers(backend)[0])
  await fillCart(page, RAGU)
  // The wording differs from GONE, since the order was made before she had signed in.
  expect(await said(page)).toBe("L'ordine che hai fatto prima di accedere è partito.")
})

test.concurrent('an order whose tab was closed is told of in another one, until she has read it', async ({
  open,
  backend,
}) => {
  const page = await open('web')
  await ready(page, backend, { kind: 'web' })
  const other = await anotherTab(page, backend)
  const { until, give } = signal()
  backend.fault('out/selforder/checkout', { until, times: 1 })
  await send(page)
  await soon(() => expect(orders(backend)).toHaveLength(1))
  // Leaves the shop altogether while the answer is held, which for the app is the same as a closed
  // tab.
  await page.goto('about:blank')
  give()
  await fillCart(other, RAGU)
  // The news is seen here but not answered. It therefore has to come back after the restart, where
  // `said` closes it.
  await other.getByText(GONE).waitFor()
  await restart(other)
  expect(await said(other)).toBe(GONE)
  const untold = () => inApp(other, ({ keptText, state }) => keptText(`__SENT_CARTS_${state.GRUPPO?.negozio}__`))
  // An empty list means that nothing is left to tell. Restarting before that is written could
  // bring the news a second time.
  await soon(async () => expect(await untold()).toBe('[]'))
  await restart(other)
  await openCheckout(other)
  await choose(other, 'Contanti')
  // Works only if no old news is in the way, because `send` insists on the question about the
  // kitchen as the first dialog.
  await send(other)
  await other.getByText(THANKS).waitFor()
})

test.concurrent('an order that the shop is still at work on is not called lost', async ({ open, backend }) => {
  const page = await open('app')
  await ready(page, backend)
  // The shop takes three seconds over the order. The kill falls after the request has arrived and
  // before the order exists.
  backend.fault('out/selforder/checkout', { delay: 3_000, times: 1 })
  const sent = backend.called('out/selforder/checkout').length
  await send(page)
  await backend.waitFor('out/selforder/checkout', sent + 1)
  await page.clock.install()
  await kill(page)
  await soon(() => expect(orders(backend)).toHaveLength(1))
  // The order has only just appeared, and up to here the app must have kept quiet instead of
  // calling it lost.
  expect(await page.locator('.dialog').count()).toBe(0)
  expect(await hurry(page, said(page))).toBe(GONE)
})

test.concurrent('who has ordered anew hears that the first dinner was paid, too', async ({
  open,
  backend,
  context,
}) => {
  const page = await open('app')
  await ready(page, backend, { payment: 'Carta' })
  const bank = await toBank(page, 'app')
  const address = bank.url()
  await bank.close()
  expect(await said(page)).toBe('Operazione annullata')
  await back(page)
  await toCheckout(page)
  await send(page)
  await page.getByText(THANKS).waitFor()
  const late = await context.newPage()
  await late.goto(address)
  await pay(late)
  await late.getByText('Fatto!').waitFor()
  // The late window was not opened by the page, so nothing tells the page of the payment. This
  // event makes it look again, as it does when she returns to the tab.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  expect(await said(page)).toBe('È partito anche il tuo ordine di prima: li trovi tutti e due tra i tuoi ordini.')
})

test.concurrent('a cart that another window has ordered is no order of this one', async ({ open, backend }) => {
  const page = await open('web')
  await ready(page, backend, { kind: 'web' })
  const other = await anotherTab(page, backend)
  // No second cart is filled: both tabs stand at the checkout with the same one, and each has a
  // time and a payment chosen.
  await openCheckout(other)
  await choose(other, 'Contanti')
  await send(page)
  await page.getByText(THANKS).waitFor()
  await send(other)
  // The second tab learns that its cart has become an order already, and must neither send it
  // again nor give thanks for it as its own.
  expect(await said(other)).toBe(GONE)
  await home(other)
  expect(await other.locator('.modal-view').count()).toBe(0)
  expect(orders(backend)).toHaveLength(1)
})

test.concurrent('the bank takes no money for what has sold out, and the cart can be paid otherwise', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await ready(page, backend, { payment: 'Carta' })
  const bank = await toBank(page, 'app')
  // Sold out between the opening of the bank and the payment, so the stock has to be checked once
  // more before any money is taken.
  backend.kitchen.stock[401] = 0
  await pay(bank)
  await bank.getByRole('link', { name: 'Torna al tuo ordine' }).click({ noWaitAfter: true })
  expect(await said(page)).toBe('Tagliatelle al ragù: è appena finito.')
  await settled(page)
  // A dish without an entry is not limited, so the same cart can now be sent, this time in cash.
  delete backend.kitchen.stock[401]
  await page.getByRole('radio', { name: 'Contanti' }).click()
  await send(page)
  await page.getByText(THANKS).waitFor()
  expect(orders(backend)).toHaveLength(1)
})

test.concurrent('a bank that cuts its tie to the shop is paid all the same', async ({ open, backend, context }) => {
  // With this header the browser separates the window from its opener, and the shop sees it as
  // closed while it is still open and can be paid.
  await context.route(/paga\.php/, async route => {
    const response = await route.fetch()
    await route.fulfill({ response, headers: { ...response.headers(), 'Cross-Origin-Opener-Policy': 'same-origin' } })
  })
  const page = await open('web')
  await ready(page, backend, { kind: 'web', payment: 'Carta' })
  const bank = await toBank(page, 'web')
  await page.getByText('Non abbiamo ancora la conferma del pagamento').waitFor()
  await pay(bank)
  await bank.getByText('Fatto!').waitFor()
  // The bank was paid while the question stood open. Going on must therefore find the order and
  // not start a second payment.
  await said(page, 'Continua')
  await page.getByText(THANKS).waitFor()
})

const fillMore = async (page: Page) => {
  // Pushes the dish with a price of 0, yet the totals at the checkout rise by 3,50: the sum comes
  // from the back end and not from what is pushed.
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
  // The checkout is closed and opened again so that it shows the larger cart. The second row is
  // the sign that it does.
  await back(page)
  await settled(page)
  await openCheckout(page)
  await page.locator('.line-row').nth(1).waitFor()
}

const refused = async (page: Page, answer?: string) => {
  await send(page)
  const text = await said(page, answer)
  // Lets the page come to rest after the dialog, so that the next attempt can follow at once.
  await settled(page)
  return text
}

test.concurrent('what has sold out, filled up, closed or expired meanwhile, the customer hears of', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  const { kitchen } = backend
  await ready(page, backend)
  // One portion left for a cart that wants two: the message names the rest.
  kitchen.stock[401] = 1
  expect(await refused(page)).toBe('Tagliatelle al ragù: ne abbiamo ancora 1.')
  delete kitchen.stock[401]

  // Today at 20:00 as milliseconds. The slot chosen at noon has passed by then, so she must take a
  // later one.
  const evening = new Date().setHours(20, 0, 0, 0)
  kitchen.now = () => evening
  expect(await refused(page)).toBe('Questo orario non è più libero: scegline un altro.')
  await page.getByRole('button', { name: '20:30' }).click()

  const [{ hours }] = kitchen.stores
  // Keeps the number of entries but empties each, so that no slot remains and the checkout shows
  // its notice. The old hours are put back right after.
  kitchen.stores[0].hours = hours.map(() => [])
  expect(await refused(page)).toBe('Questo orario non è più libero: scegline un altro.')
  await page.locator('.checkout .notice').waitFor()
  kitchen.stores[0].hours = hours
  await back(page)
  await openCheckout(page)
  await page.getByRole('button', { name: '20:30' }).click()

  kitchen.carts.clear()
  expect(await refused(page)).toContain('scaduto')
  await home(page)
  expect(kitchen.orders).toEqual([])
})

test.concurrent('too little, too much, and no number to call', async ({ open, backend }) => {
  const page = await open('app')
  const [giulia] = customers(backend)
  await ready(page, backend)
  const { items } = lastCart(backend)
  const change = async (fields: object) => {
    await back(page)
    // `items` belongs to the cart in the back end. She has to leave the checkout before the change
    // and open it after, or the app would still show the old cart.
    Object.assign(items[0], fields)
    await openCheckout(page)
  }
  await change({ quantity: 41 })
  expect(await refused(page, 'Non ora')).toContain('chiamaci')
  await change({ quantity: 1, amount: 4 })
  // Four euros are below the minimum of 5,00. "No" stays at the checkout, which lets the loop send
  // again, and "Aggiungi prodotti" leads to the dishes.
  for (const answer of ['No', 'Aggiungi prodotti']) expect(await refused(page, answer)).toContain('5,00 €')
  await page.locator('.dish-price').first().waitFor()
  Object.assign(items[0], { quantity: 2, amount: 24 })
  await openCheckout(page)

  giulia.cellulare = ''
  expect(await refused(page, 'Sì')).toContain('numero di cellulare')
  await page.locator('#cellulare').fill('333 1234567')
  await button(page, 'Salva le modifiche').click()
  expect(await said(page)).toContain('Grazie')
  // Once the number is saved, the way on leads back to the checkout, where the same cart can be
  // sent.
  await onward(page).click()
  await send(page)
  await page.getByText(THANKS).waitFor()
})

test.concurrent('who has no account signs in, says who she is, or just orders', async ({ open, backend }) => {
  const page = await open('app')
  const { kitchen } = backend
  const [giulia] = customers(backend)
  kitchen.now = noon
  await toCheckout(page)
  await settled(page)
  await order(page).click()
  await button(page, 'Accedi con la tua e-mail').click()
  await page.locator('#email').fill(giulia.email)
  await page.locator('#password').fill(giulia.password)
  await page.locator('#password').press('Enter')
  await page.locator('.line-row').waitFor()
  // Signing in halfway must lose neither the cart nor the time that she had chosen as a guest.
  expect(await page.locator('.timeslots [aria-pressed=true]').innerText()).toBe('12:30')
  await inApp(page, ({ logout }) => logout())
  await home(page)

  // Replaces the whole object, so no rule from an earlier part of the test lives on.
  kitchen.checkout = { quickRegisterUnloggedCustomer: 1 }
  await toCheckout(page)
  await settled(page)
  await order(page).click()
  await tellGuest(page, 'Ada & Bea')
  // The ampersand is turned down before any order is made. The form is then filled again with a
  // plain name.
  expect(await said(page)).toContain('"&"')
  await tellGuest(page)
  await said(page, 'Sì')
  await page.getByText(THANKS).waitFor()
  await onward(page).click()
  await soon(async () => expect(await page.locator('.order-card').count()).toBe(1))

  kitchen.checkout = { allowUnloggedOrders: 1 }
  await back(page)
  await toCheckout(page, 'Carta')
  await pay(await toBank(page, 'app'))
  await page.getByText(THANKS).waitFor()
  // The two guest orders, neither with a customer. The part with the sign-in ended before anything
  // was sent.
  expect(orders(backend).map(({ customer }) => customer)).toEqual([undefined, undefined])
})

happensOnce('who orders without an account', {
  service: 'quick_register.php',
  prepare({ kitchen }) {
    kitchen.now = noon
    kitchen.checkout = { quickRegisterUnloggedCustomer: 1 }
  },
  async ask(page) {
    await toCheckout(page)
    await settled(page)
    await order(page).click()
    await tellGuest(page)
  },
  // Counts the guests that were registered and not the orders: a repeated request must not create
  // a second person.
  count: ({ kitchen }) => kitchen.guests.size,
  told: texts.dati_salvati_correttamente,
  isUnique: true,
})

/**
 * Her own words resemble the line about the cash that the app puts in front. They have to survive
 * when that line is written or replaced.
 */
const OWN = 'Pago con 50 euro, portate il resto'

test.concurrent('cash at the door, and a code for the counter', async ({ open, backend }) => {
  const page = await open('app')
  const { kitchen } = backend
  await ready(page, backend)
  const cart = lastCart(backend)
  Object.assign(cart, { type: 2, road: 'Via delle Acacie', houseNumber: '8', zone: kitchen.zones[0], notes: OWN })
  await back(page)
  await openCheckout(page)
  // Leaves the question about the cash without an answer, which must not send the order.
  await send(page)
  await back(page)
  await settled(page)
  expect(kitchen.orders).toEqual([])
  await send(page)
  // Less than the 24,00 due, so a dialog turns it down and the question has to be answered anew.
  await page.locator('.ask input').first().fill('20')
  await button(page, 'Conferma').click()
  await said(page)
  await page.locator('.ask input').first().fill('50')
  kitchen.stock[401] = 0
  // Some servers keep the notes of an order that they refuse.
  cart.notes = `PAGO CON 50 ${OWN}`
  await button(page, 'Conferma').click()
  expect(await said(page)).toContain('appena finito')
  delete kitchen.stock[401]
  await send(page)
  await page.locator('.ask input').first().fill('30')
  await button(page, 'Conferma').click()
  await page.getByText(THANKS).waitFor()
  // The old "PAGO CON 50" has been replaced and not doubled, and the customer's own sentence,
  // which also speaks of 50, is untouched.
  expect(kitchen.orders[0].cart.notes).toBe(`PAGO CON 30 ${OWN}`)

  await ready(page, backend)
  // With this type the thanks give way to a code that starts with the name of the shop, and a name
  // is asked for at the checkout.
  lastCart(backend).type = 1
  await back(page)
  await openCheckout(page)
  await page.locator('#placeholder').fill('Giulia')
  await send(page)
  await page.getByText(/^TARVELLO-/).waitFor()
  await back(page)
  await page.getByRole('button', { name: 'Ordina', exact: true }).waitFor()
})
