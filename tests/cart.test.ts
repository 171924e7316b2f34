/*
 * Drives the running app in a real page against a test backend, and checks what becomes of the
 * cart when the shop, the network or the customer gets in the way. A test fills the cart, then
 * breaks or delays one server address through backend.fault and calls the returned function to end
 * that. What is expected is read from the bar, the dialogs, the stack of pages and the app's own
 * cartRecord. Order matters throughout: a fault has to be set before the step that runs into it,
 * and ended before the step that should succeed.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import texts from '../public/lingua/it.lang.json'
import type { Checkout } from '../src/cart/types'
import type { StoreResult } from '../src/orders/newOrder'
import {
  back,
  button,
  fill,
  home,
  inApp,
  KINDS,
  label,
  onward,
  restart,
  said,
  settled,
  show,
  signal,
  soon,
  test,
  textOf,
  urls,
} from './app'
import { customers, signIn, signOut, waitForCustomer } from './customers'
import { fillCart } from './ordering'

const [MARGHERITA, MARINARA] = [201, 202]
const NORMAL = 1
const EXPIRED = 49

/**
 * A locator is looked up anew at each use, so the same call serves for a bar that is shown, gone
 * or back again.
 */
const bar = (page: Page) => page.locator('#checkoutButtonContainer')
const cart = (page: Page) => inApp(page, ({ cartRecord }) => cartRecord.cart)
/** What stands on the bar, from left to right. */
const showsBar = (page: Page, ...cells: string[]) =>
  soon(async () => expect(await bar(page).locator('span').allInnerTexts()).toEqual(cells))

test.concurrent('the way to the cart is on every page but the forms of the account, also after a restart', async ({
  open,
  backend,
}) => {
  const [margherita] = backend.kitchen.menu.flatMap(({ dishes }) => dishes).filter(({ id }) => id === MARGHERITA)
  // Two of them make 2 × 617.25 = 1234.50, a sum long enough to need both the thousands point and
  // the decimal comma. If the menu had no such dish, Object.assign would throw here rather than
  // let a wrong sum appear later.
  Object.assign(margherita as object, { price: 617.25 })
  const page = await open('app')
  expect(await bar(page).count()).toBe(0)
  await fillCart(page, { id: MARGHERITA, quantity: 2, format: NORMAL })
  const shown = ['2', texts.selforder_go_to_cart, '1.234,50 €']
  await showsBar(page, ...shown)

  // From form to form it does not even flash.
  await show(page, 'login.html', 'Login')
  // The bar must be gone before the observer starts, because any change of the page while it is
  // still leaving would count as a flash.
  await bar(page).waitFor({ state: 'detached' })
  // A count taken after the page has settled misses a bar that came and went. The observer looks
  // at every batch of added or removed nodes instead, and marks the title when it finds one.
  await page.evaluate(() => {
    new MutationObserver(() => {
      if (document.getElementById('checkoutButtonContainer')) document.title = 'flash'
    }).observe(document.body, { childList: true, subtree: true })
  })
  for (const form of ['login_card_nominativo', 'richiedi_card_allinone']) {
    await show(page, `${form}.html`, form)
    await settled(page)
    expect(await bar(page).count()).toBe(0)
  }
  await show(page, 'info.html', 'Info')
  await showsBar(page, ...shown)

  // The server does not answer while the app starts: the cart is there as soon as it does.
  const mended = backend.fault('out/selforder/cart', { gone: true })
  await restart(page)
  expect(await bar(page).count()).toBe(0)
  mended()
  // The browser itself was never offline, so it sends no such event of its own. Without this one
  // the app would have no sign that asking again is worthwhile.
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await showsBar(page, ...shown)
  await bar(page).click()
  await soon(async () => expect(await label(page)).toBe('Carrello'))
  // What is not shown is not read out either.
  const status = page.getByRole('status').getByText(/^Carrello: /)
  expect(await textOf(status)).toBe('Carrello: 2, 1.234,50 €')
  // With usePromosInCheckout set, the sum disappears from the text that is read out: "Carrello: 2,
  // 1.234,50 €" becomes "Carrello: 2".
  await inApp(page, ({ cartRecord }) => {
    const { checkout } = cartRecord
    if (checkout) cartRecord.checkout = { ...checkout, options: { ...checkout.options, usePromosInCheckout: true } }
  })
  await soon(async () => expect(await textOf(status)).toBe('Carrello: 2'))
})

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a visitor signs in on her way to the order, and is back at her cart', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const { email, password } = giulia
    const page = await open(kind)
    await fillCart(page, { id: MARGHERITA, format: NORMAL })
    // Goes from the bar through the cart to its confirm button. A visitor who is not signed in
    // must end at the login, so this can be used again only after signing out.
    const order = async () => {
      await bar(page).click()
      await page.locator('.modal-view .footer .pulsante').click()
      await soon(async () => expect(await label(page)).toBe('Login'))
    }
    await order()
    await button(page, texts.log_con_em_pwd).click()
    await fill(page, { email, password })
    // The web version starts anew, and may show the checkout before it has read the cart.
    const quick = backend.fault('out/selforder/cart', { delay: 5_000 })
    await button(page, 'LOGIN').click()
    // All three are needed: after a new start the cart could be open without its dish, or with the
    // dish but without the customer.
    const isBack = async () => {
      await page.locator('.modal-view').getByText('Margherita').waitFor()
      expect(await label(page)).toBe('Carrello')
      await waitForCustomer(page, 'Giulia')
    }
    await isBack()
    quick()
    // Nothing is left of the form, and the cart does not come twice.
    await back(page)
    await settled(page)
    // The stack is written as one string, its pages parted by spaces. Home alone means that
    // neither the login nor a second cart is left below.
    expect(await urls(page)).toBe('home.html')
    await home(page)
    // One dish at 7,50 € also shows that signing in has not added the visitor's cart to itself,
    // which would give 2 and 15,00 €.
    await showsBar(page, '1', texts.selforder_go_to_cart, '7,50 €')
    // The way back to the cart is meant for one return. If it were still remembered, this start
    // would open the cart again.
    await restart(page)
    await settled(page)
    expect(await page.locator('.modal-view').count()).toBe(0)

    // A registration that signs her in does the same.
    await signOut(page, kind)
    await fillCart(page, { id: MARGHERITA, format: NORMAL })
    await order()
    // Takes stato out, so that loginInfo holds the remaining fields of the customer as the answer
    // to a registration carries them.
    const { stato, ...loginInfo } = giulia
    const answer = JSON.stringify({ user: { loginInfo } })
    await page.getByRole('tab', { name: texts.registrati }).click()
    await page.locator('#register_area form').waitFor()
    // The handler gets the answer as text and is called directly, so the form need not be filled
    // in and no customer is registered at the backend.
    await inApp(page, ({ register_success }, text) => register_success(text, { email: '', telefono: '' }), answer)
    await onward(page).click()
    await isBack()
  })
})

const OTHER_STORE: StoreResult = {
  id: 2,
  nome: 'Tarvello Stazione',
  selforderAction: { azione: 'selforder_catalog.html', catalogId: 2 },
}

/** Chooses a store, as every way to an order ends. */
const choose = (page: Page, store: Partial<StoreResult> = {}, address?: object) =>
  inApp(
    page,
    ({ handleSelforderAction, handleException, CartType }, [store, address]) =>
      void handleSelforderAction(store as StoreResult, CartType.takeAway, address ?? undefined).catch(handleException),
    [{ ...OTHER_STORE, ...store }, address] as const,
  )

test.concurrent('a cart gives way to another store only when the customer says so, and the other cart is there', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await fillCart(page, { id: MARGHERITA, format: NORMAL })
  const first = await cart(page)
  // Each POST to this address asks for a new cart. The one counted further down comes from
  // fillCart, so a second would mean that the refused store got a cart after all.
  const carts = () => backend.called('out/selforder/cart').filter(({ method }) => method === 'POST').length

  await choose(page)
  expect(await said(page, texts.annulla)).toBe(backend.shop.mess_ordina_due_negozi)
  expect([await cart(page), carts(), await urls(page)]).toEqual([first, 1, 'home.html'])

  // She agrees to empty the cart, but the server cannot be reached. The old cart has to stay until
  // a new one really exists, or she would be left with neither.
  const mended = backend.fault('out/selforder/cart', { gone: true })
  await choose(page)
  await said(page, texts.empty)
  expect(await said(page)).toBe(texts.controlla_connessione)
  expect(await cart(page)).toEqual(first)
  await restart(page)
  // What is in the cart is not known yet: the question comes all the same.
  mended()
  await choose(page)
  await said(page, texts.empty)
  await soon(async () => {
    // Object turns null into an empty object, so a cart that is not there yet fails the comparison
    // and is tried again instead of breaking the destructuring. Number accepts the store id as
    // text or as a number.
    const { storeId, items } = Object(await cart(page))
    expect([Number(storeId), items]).toEqual([2, []])
  })
  await soon(async () => expect(await urls(page)).toBe('home.html selforder_catalog.html?catalogId=2'))
  expect(await bar(page).count()).toBe(0)
})

test.concurrent('stores that are closed, warn, promote or share a cart', async ({ open, backend }) => {
  const page = await open('app')
  // Gives the fields of the latest request for a cart, or an empty object when there was none. The
  // empty object is how the test sees below that a refused warning sent nothing.
  const sent = () =>
    Object.fromEntries(backend.called('out/selforder/cart').findLast(({ method }) => method === 'POST')?.fields ?? [])

  await choose(page, {
    errorMessage: 'Oggi siamo chiusi.',
    errorMessageTitle: 'Chiuso',
    allowCustomerToSeeCatalog: false,
  })
  expect(await said(page)).toBe('Oggi siamo chiusi.')
  // An undefined value still wins in the spread of choose, so the store really loses its action.
  // The error then reaches the screen through handleException.
  await choose(page, { selforderAction: undefined })
  expect(await said(page)).toBe('No selforderAction found for store Tarvello Stazione')

  const matchedZoneObject = {
    isPickupPoint: true,
    pickupPointWarningMessage: 'Si ritira in piazza.',
    road: 'Piazza Grande',
    lat: 44.5,
  }
  await choose(page, { matchedZone: 5, matchedZoneObject })
  expect(await said(page, texts.selforder_no_restart)).toBe('Si ritira in piazza.')
  await settled(page)
  expect([await urls(page), sent()]).toEqual(['home.html', {}])

  // Two questions follow one another here: the warning of the pickup point, then the promotion,
  // which is HTML and appears in another dialog.
  await choose(
    page,
    { matchedZone: 5, matchedZoneObject, promoMessage: '<b>Oggi due al prezzo di uno</b>' },
    { forcedDeliveryZone: 12, floor: '2', road: 'Via Vecchia' },
  )
  await said(page, texts.selforder_yes_continue)
  await page.locator('#htmlAlert').getByText('due al prezzo').waitFor()
  await button(page, 'OK').click()
  // Shows who wins when the sources differ. The forced zone 12 beats the matched zone 5, the road
  // of the pickup point beats "Via Vecchia" of the address, and the floor, which only the address
  // has, is kept.
  await soon(() =>
    expect(sent()).toMatchObject({
      storeId: 2,
      type: 4,
      deliveryZone: 12,
      deliveryZoneId: 12,
      road: 'Piazza Grande',
      floor: '2',
    }),
  )
  await soon(async () => expect(await urls(page)).toBe('home.html selforder_catalog.html?catalogId=2'))

  // The kitchens of two stores cook for one cart.
  const { uuid } = Object(await cart(page))
  // In this mode the menu of store 1 opens over the cart of store 2. The uuid and the storeId must
  // both stay, or the dishes chosen so far would belong to another cart.
  await choose(page, {
    id: 1,
    isMultiOrderMode: true,
    selforderAction: { azione: 'selforder_catalog.html', catalogId: 1 },
  })
  await soon(async () => expect(await urls(page)).toMatch(/catalogId=1$/))
  const { uuid: same, storeId } = Object(await cart(page))
  expect([same, Number(storeId)]).toEqual([uuid, 2])
  const checkout = await inApp(page, ({ cartRecord }) => cartRecord.checkout as Checkout)
  // The checkout is taken from the app, given a second store and served back by the backend. The
  // call of getSelforderCheckout then makes the app read it like any other answer.
  checkout.cart.store = { nome: 'Tarvello', multiOrderStores: [{ id: 1 }] }
  backend.fault('out/selforder/checkout', { body: JSON.stringify({ data: checkout }) })
  await inApp(page, ({ CartService }) => CartService.getSelforderCheckout())
  // The void leaves the test nothing to wait for, so it can go on and answer the dialog that the
  // call may open.
  const goOn = () =>
    inApp(page, ({ currentCartSelforderActionOrStoreList }) => void currentCartSelforderActionOrStoreList())
  const none = backend.fault('out/stores/takeaway', { body: '{"data":{"list":[]}}' })
  await goOn()
  expect(await said(page)).toBe(texts.selforder_no_delivery_available_at_your_address)
  none()
  await goOn()
  await soon(async () => expect(await urls(page)).toMatch(/selforder_select_store.html$/))
  // Over its dishes stands who cooks them.
  await button(page, /^Tarvello Centro/).click()
  await page.locator('.catalogue-heading').getByText('Tarvello Centro').waitFor()
})

test.concurrent('a network that comes back during a slow sign-in takes no cart from its customer', async ({
  open,
  backend,
}) => {
  const page = await open('web')
  await signIn(page, customers(backend)[0], 'web')
  await fillCart(page, { id: MARGHERITA, format: NORMAL })
  await inApp(page, ({ CartService }) => CartService.fillTableServiceCartInfo('tableUuid', 'T7'))
  const { until, give } = signal()
  backend.fault(/login\.php/, { until, times: 1 })
  // The wait has to be set up before the restart, since a request that has already gone out is not
  // reported any more.
  const asked = page.waitForRequest(/login\.php/)
  // Not awaited yet: the start cannot finish while the login is held back, and the events below
  // must fall into exactly that gap.
  const started = restart(page)
  await asked
  await page.evaluate(() => {
    dispatchEvent(new Event('online'))
    document.dispatchEvent(new Event('visibilitychange'))
  })
  give()
  await started
  // Both events invite the app to refresh while it does not yet know who is signed in. A cart read
  // at that moment must not be dropped as somebody else's, and the table noted on the device must
  // survive as well.
  await soon(async () => expect(await cart(page)).toMatchObject({ totalQuantity: 1 }))
  expect(await inApp(page, ({ cartRecord }) => cartRecord.tableServiceCartInfo)).toEqual({ tableUuid: 'T7' })
})

test.concurrent('late answers change nothing, and an expired cart ends what was being done with it', async ({
  open,
  backend,
}) => {
  const page = await open('web')
  await fillCart(page, { id: MARGHERITA, format: NORMAL })
  // Resolves to the number of dishes in the cart after the change, or to undefined when the change
  // failed or its answer no longer counts.
  const push = (id: number) =>
    inApp(
      page,
      ({ CartService, changeCart }, productId) => {
        const line = { productId, description: '', quantity: 1, price: 0, format: 1, composition: -1, details: [] }
        return changeCart(CartService.pushItem(line)).then(answer => answer?.cart.totalQuantity)
      },
      id,
    )
  const added = signal()
  backend.fault('out/selforder/cart/items', { until: added.until, times: 1 })
  const late = push(MARINARA)
  // The first request came from fillCart, the second is the one held back. Only when it has
  // arrived may the new cart be asked for, otherwise the answer would not be late.
  await backend.waitFor('out/selforder/cart/items', 2)
  await inApp(page, ({ CartService, CartType }) => CartService.requestNewCart(1, CartType.takeAway))
  added.give()
  // The answer belongs to the cart that was replaced. It has to be dropped, or Marinara would turn
  // up in the new and empty one.
  expect(await late).toBeUndefined()
  expect(await cart(page)).toMatchObject({ items: [] })
  // The server has taken the dish, but says nothing, and then nobody can ask it: she taps again, and again.
  const items = /cart\/items/
  // route.fetch passes the request on, so the backend does add the dish. Only the answer is
  // swapped for one without a cart.
  await page.route(items, async route => route.fulfill({ response: await route.fetch(), body: '{"data":[]}' }))
  const mended = backend.fault('out/selforder/cart', { gone: true })
  const sent = backend.called('out/selforder/cart/items').length
  for (let tap = 0; tap < 2; tap++) {
    const refused = push(MARINARA)
    await said(page)
    expect(await refused).toBeUndefined()
  }
  mended()
  await page.unroute(items)
  expect(await push(MARINARA)).toBe(1)
  // Three taps, one request. The first was taken without a word, so the later ones must find out
  // what the server has before adding anything. That is why the last tap gives 1, not 2 or 3.
  expect(backend.called('out/selforder/cart/items')).toHaveLength(sent + 1)

  // Another tab of the browser ends a cart of its own.
  await inApp(page, async ({ CartService, state }) => {
    await CartService.fillLocalCartInfo({ timeslot: '20:00', isOrdering: true })
    // The stored uuid now names a cart that is not the one of this page. Resetting it must leave
    // this page's own notes alone, which the time slot 20:00 proves after the restart.
    state.cart.uuid = 'another'
    await CartService.resetCart()
  })
  // The cart of the last run was on its way to the kitchen, and is read so slowly that a change overtakes it.
  const read = signal()
  backend.fault('out/selforder/cart', { until: read.until, times: 1 })
  await restart(page)
  expect(await inApp(page, ({ cartRecord }) => cartRecord.localCartInfo.timeslot)).toBe('20:00')
  // The Marinara from before and this Margherita make 2, although the first reading of the cart is
  // still on its way.
  expect(await push(MARGHERITA)).toBe(2)
  read.give()
  expect(await said(page)).toBe(texts.selforder_not_ordered)
  // The slow reading was asked for before the change. Taking it over as it is could set the cart
  // back to one dish.
  expect(await cart(page)).toMatchObject({ totalQuantity: 2 })
  await bar(page).click()
  await page.locator('.line-row').first().waitFor()
  await back(page)

  // Nobody can say yet that it has become an order elsewhere.
  const ordered = backend.fault('out/selforder/orders', { status: 502, body: '<h1>Bad gateway' })
  // The pattern has no end, so it covers the cart and its items alike.
  const closed = backend.fault(/^out\/selforder\/cart/, { status: 400, body: `{"status":${EXPIRED}}` })
  expect(await push(MARGHERITA)).toBeUndefined()
  // An ended cart may have become an order, and the list of orders cannot be read now. So the app
  // speaks of a service that is not available, and keeps the question for the next page, where it
  // gets its answer.
  expect(await said(page)).toBe(texts.servizio_non_disponibile)
  ordered()
  closed()
  await show(page, 'info.html', 'Info')
  expect(await said(page)).toBe(texts.selforder_not_ordered)

  // Now the server itself has forgotten the cart. The next change ends it for good: no cart, no
  // bar and only home on the stack.
  backend.kitchen.carts.clear()
  await show(page, 'selforder_catalog.html?catalogId=1', 'Ordina')
  expect(await push(MARGHERITA)).toBeUndefined()
  expect(await said(page)).toContain('scaduto')
  await home(page)
  expect([await cart(page), await urls(page), await bar(page).count()]).toEqual([null, 'home.html', 0])
  await restart(page)
  expect(await inApp(page, ({ state }) => state.cart.uuid)).toBe('')
  // A link has led to the menu before there was any cart.
  await show(page, 'selforder_catalog.html?catalogId=1', 'Ordina')
  expect(await push(MARGHERITA)).toBeUndefined()
  expect(await said(page)).toContain('scaduto')
})
