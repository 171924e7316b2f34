/*
 * Drives the app in a real browser against a test backend to check how customers say where their
 * order goes: a delivery address, a meeting point or a store. The helpers at the top type into the
 * address search, confirm the form and read the terms, and nearly all the tests are built from
 * them. A test usually checks two sides, namely what the page shows and what the cart in
 * backend.kitchen has become. The kitchen's hour, the shop's options and any fault are set just
 * before the step that depends on them, since the app meets them as it goes.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import {
  back,
  button,
  fill,
  home,
  inApp,
  KINDS,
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
import { customers, signIn, signOut } from './customers'
import { happensOnce } from './once'
import { fillCart, noon } from './ordering'

const DELIVERY = 'selforder_select_delivery_address.html'
const MENU = 'selforder_catalog.html?catalogId=1'

const views = (page: Page) => page.locator('.modal-view').count()
/**
 * Takes the cart that was added last, as a Map yields its values in the order of insertion. It is
 * looked up anew on each call and is undefined while there is no cart, hence the optional chaining
 * in some of the checks.
 */
const cart = ({ kitchen }: Backend) => [...kitchen.carts.values()].at(-1)
/**
 * Compares the whole trail of pages, joined by spaces, and not only the page on top. It polls,
 * because navigation may still be going on when it is called.
 */
const leadsTo = (page: Page, history: string) => soon(async () => expect(await urls(page)).toBe(history))

async function type(page: Page, text: string) {
  const field = page.getByRole('searchbox')
  await field.fill(text)
  // Enter does not wait for the second that is left to who types on.
  await field.press('Enter')
}
async function choose(page: Page, text: string) {
  // The results come some time after Enter. Playwright's click waits for the first one to appear,
  // so no pause is needed in between.
  await type(page, text)
  await page.locator('.address-results button').first().click()
}
const confirm = (page: Page) => button(page, 'Conferma').last().click()
/** The terms of a delivery are told before the menu. */
const terms = async (page: Page) => {
  // The text has to be read before the button is pressed, because the press dismisses the alert.
  const text = await textOf(page.locator('#htmlAlert'))
  await page.locator('#htmlAlertButton').click()
  return text
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('an address whose number the map does not know is shown on it, and found again', async ({ open, backend }) => {
    backend.kitchen.now = noon
    const page = await open(kind)
    await button(page, 'Ordina').click()
    await button(page, /^Consegna a domicilio/).click()
    // Nobody delivers there: the form stays as it is, also over a restart.
    await choose(page, 'via emilia ponente 150')
    await fill(page, { doorbell: 'Ferri' })
    await confirm(page)
    expect(await said(page)).toContain('Fin lì non arriviamo')
    expect(await page.locator('#doorbell').inputValue()).toBe('Ferri')
    await restart(page)
    await button(page, 'Ordina').click()
    await button(page, /^Consegna a domicilio/).click()
    // Only the road is compared, as the field may hold more of the address than was typed.
    await soon(async () => expect(await page.getByRole('searchbox').inputValue()).toContain('Via Emilia Ponente'))

    await choose(page, 'via dei tigli 400')
    await confirm(page)
    // The map does not know number 400, so a dialog asks for it. Two messages follow and have to
    // be dismissed before the map can be reached.
    await page.locator('.dialog input').fill('400')
    await said(page)
    await said(page)
    const map = page.locator('.address-map .leaflet-container')
    const box = await map.boundingBox()
    // boundingBox gives null for an element that is not visible; the zeros only satisfy the types
    // then, and the drag would miss the map.
    const { x = 0, y = 0, width = 0, height = 0 } = box ?? {}
    await page.mouse.move(x + width / 2, y + height / 2)
    await page.mouse.down()
    // Dragging upwards by 60 pixels pulls the map's content up, so that its centre comes to lie
    // further south. The steps send several mouse moves in between, which a drag needs to be
    // recognised as one.
    await page.mouse.move(x + width / 2, y + height / 2 - 60, { steps: 4 })
    await page.mouse.up()
    await settled(page)
    // This first attempt is meant to fail: the place is settled now, but the details that are
    // mandatory are not all there.
    await confirm(page)
    expect(await said(page)).toBe('Mancano informazioni importanti per la consegna')
    await fill(page, { doorbell: 'Ferri', floor: '2' })
    await confirm(page)
    expect(await terms(page)).toContain('2,50 €')
    await leadsTo(page, `home.html ${DELIVERY} ${MENU}`)
    // The number is the one typed into the dialog, kept although the map could not confirm it.
    expect(cart(backend)).toMatchObject({ road: 'Via dei Tigli', houseNumber: '400', doorbell: 'Ferri', floor: '2' })
    expect(cart(backend)?.zone?.id).toBe(1)
    // South of where the map had it.
    expect(Number(cart(backend)?.lat)).toBeLessThan(44.4926)
  })
})

// Hands the shared check what is particular to addresses: how to get to the form, how to ask for
// the saving, and how to count what has reached the server.
happensOnce('an address', {
  service: 'out/selforder/destinations',
  by: 'Giulia',
  prepare: ({ kitchen }) => {
    kitchen.now = noon
  },
  async enter(page) {
    await show(page, DELIVERY)
    // Waiting for the search box here lets ask start typing at once.
    await page.getByRole('searchbox').waitFor()
  },
  async ask(page) {
    await choose(page, 'via zamboni 10')
    await fill(page, { doorbell: 'Ferri' })
    await confirm(page)
  },
  // Only POST requests count as saving; a call of the same service with another method does not
  // raise the number.
  count: backend => backend.called('out/selforder/destinations').filter(({ method }) => method === 'POST').length,
  told: 'Indirizzo salvato: Via Zamboni 10',
  isUnique: true,
})

// Goes through the life of saved addresses for one customer: two are made, both are deleted, and
// after signing out nothing of them may be left in the form.
test.concurrent('saved addresses: the first is asked for, each can go, and none is anybody else’s', async ({
  open,
  backend,
}) => {
  backend.kitchen.now = noon
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await show(page, DELIVERY)
  await choose(page, 'via zamboni 10')
  // The markup in the description is there on purpose: the question before deleting must show it
  // as plain text.
  await fill(page, { description: '<b>Casa</b>', doorbell: 'Ferri' })
  await confirm(page)
  await terms(page)
  await leadsTo(page, `home.html ${DELIVERY} ${MENU}`)
  await fillDish(page)
  // Keeps the cart object itself and not a copy, so that it can be compared by identity once the
  // address has changed.
  const first = cart(backend)

  // Another address takes the dishes along.
  await back(page)
  // With an address saved already, the search form only comes after this button.
  await button(page, 'Nuovo indirizzo').click()
  await choose(page, 'via saragozza 300')
  await fill(page, { doorbell: 'Nonna' })
  await confirm(page)
  expect(await terms(page)).toContain('4,00 €')
  await settled(page)
  // toBe compares identity: the second address has to change the cart that exists. A new cart with
  // the same contents would fail here, and the dish could have been lost on the way.
  expect(cart(backend)).toBe(first)
  expect(first).toMatchObject({ road: 'Via Saragozza', doorbell: 'Nonna', items: [{ productId: 401 }] })

  await back(page)
  // It is gone, though the answer gets lost.
  backend.fault(/destinations\/\d+$/, { cut: 0, times: 1 })
  // The button is named after the road, while the question that follows names the address by its
  // description.
  await page.getByRole('button', { name: /^Elimina Via Zamboni/ }).click()
  expect(await said(page, 'Sì')).toBe('Sei sicuro di voler eliminare la destinazione <b>Casa</b>?')
  await page.getByRole('button', { name: /^Elimina Via Saragozza/ }).click()
  await said(page, 'Sì')
  // Without any, she is asked for one.
  await page.getByRole('searchbox').waitFor()
  await back(page)
  await settled(page)
  await back(page)
  await home(page)
  await signOut(page)
  await show(page, DELIVERY)
  // The same page now belongs to a guest, so the search must not be filled in with anything the
  // customer had typed or saved.
  expect(await page.getByRole('searchbox').inputValue()).toBe('')
})

test.concurrent('an address that has given way to another is not ordered to, however late its answers', async ({
  open,
  backend,
}) => {
  Object.assign(backend.kitchen, { now: noon, promos: [] })
  // What is mandatory is asked for, whatever else the shop says.
  backend.shop.opzioni.deliveryFormSettings = { mandatoryDoorbellOnNewAddressCreation: '1' }
  const page = await open('web')
  await show(page, DELIVERY)
  await choose(page, 'via zamboni 10')
  await fill(page, { doorbell: 'Ferri' })
  // The answer about the first address is held back until give is called, which makes the race
  // between both addresses happen in the same order on every run.
  const { until, give } = signal()
  // Earlier searches have called the service too. Counting them first lets the wait below end only
  // with the request that confirm sends.
  const asked = backend.called('out/geocode').length
  // With times at 1 only the first address is held up; the second one is looked up normally.
  backend.fault('out/geocode', { until, times: 1 })
  await confirm(page)
  await backend.waitFor('out/geocode', asked + 1)
  await choose(page, 'strada maggiore 15')
  give()
  // A fixed pause, since the late answer should change nothing that could be waited for. It gives
  // that answer time to do harm if it can.
  await page.waitForTimeout(300)
  expect(await page.getByRole('searchbox').inputValue()).toContain('Strada Maggiore')
  await confirm(page)
  await terms(page)
  expect(cart(backend)).toMatchObject({ road: 'Strada Maggiore', houseNumber: '15' })
})

test.concurrent('a shop without maps says that it finds no address', async ({ open, backend }) => {
  Object.assign(backend.shop, { opzioni: [] })
  const page = await open('app')
  await show(page, DELIVERY)
  // Uses type and not choose, because no result will appear that could be clicked.
  await type(page, 'via zamboni 10')
  expect(await said(page)).toContain('Qualcosa non ha funzionato')
})

/**
 * Puts a dish into the cart through the app's own service, without walking through the menu, so a
 * cart has to exist before. Tests further up may use this constant because their bodies run only
 * after the whole module has been evaluated.
 */
const fillDish = (page: Page) =>
  inApp(page, ({ CartService }) =>
    CartService.pushItem({
      ...{ productId: 401, description: '', quantity: 1, price: 0, format: -1, composition: -1, details: [] },
    }),
  )

test.concurrent('a meeting point, a store by its group, a given store, and the last one again', async ({
  open,
  backend,
}) => {
  backend.kitchen.now = noon
  const page = await open('web')
  await show(page, 'selforder_select_pickup_point.html', 'Punti')
  await button(page, /^Chiosco ai Giardini/).click()
  expect(await terms(page)).toContain('fino al punto di ritiro è gratis')
  await leadsTo(page, `home.html selforder_select_pickup_point.html ${MENU}`)
  expect(cart(backend)).toMatchObject({ type: 2, city: 'Bologna', zone: { id: 11 } })
  await back(page)
  await button(page, /^Portineria/).waitFor()

  // The real list is fetched first and then altered, so that the faked answer keeps the shape of
  // the stores as the backend sends them.
  const stores = await inApp(
    page,
    async ({ zeltoServerGet }) => Object(await zeltoServerGet('out/stores/takeaway')).data.list,
  )
  // Only the second store is closed. It carries its own message, which must be the one shown.
  Object.assign(stores[1], {
    isOpenForSelforder: '0',
    allowCustomerToSeeCatalog: '0',
    errorMessage: 'Chiuso per ferie.',
  })
  // Two levels of groups, Bologna and within it Tutti, are put around the same stores; each level
  // is a step of its own to go into and back out of.
  const list = [{ description: 'Bologna', children: [{ description: 'Tutti', stores }] }]
  const data = { list, enableStoreGroupsInSelforder: '1', selforderStoreGroupsColumnNumber: '2' }
  backend.fault('out/stores/takeaway', { body: JSON.stringify({ data }), times: 1 })
  backend.kitchen.kinds = { enableTakeAway: 1 }
  // The cart for the meeting point has to go first, so that the check for null below speaks of the
  // closed store alone.
  await inApp(page, ({ CartService }) => CartService.resetCart())
  await show(page, 'selforder_select_order_type.html')
  await button(page, 'Bologna').click()
  await button(page, 'Tutti').click()
  // What a store says of itself counts within its group, too.
  const closed = button(page, /^Tarvello Bolognina/)
  expect(await closed.innerText()).toContain('Ora è chiuso')
  await closed.click()
  expect(await said(page)).toBe('Chiuso per ferie.')
  // Being turned away must not leave a cart behind.
  expect(await inApp(page, ({ cartRecord }) => cartRecord.cart)).toBeNull()
  // The first step back leaves the stores, the second one leaves the group Tutti, and Bologna can
  // be chosen again.
  await back(page)
  await back(page)
  await button(page, 'Bologna').waitFor()

  await inApp(page, ({ resetCronologia }) => resetCronologia())
  await show(page, 'selforder_quick_start.html?type=4&storeId=2&placeholder=Gino', 'Ordina')
  await button(page, /^Margherita/).waitFor()
  // The type and the store come out of the link as text, but the cart must hold them as numbers,
  // since 4 does not match '4' here.
  expect(cart(backend)).toMatchObject({ type: 4, storeId: 2, placeholder: 'Gino' })
  await inApp(page, ({ resetCronologia }) => resetCronologia())
  await show(page, 'open_last_selforder_action.html')
  // The cart from the quick start still exists, so the last action leads straight to its menu,
  // with the home page beneath.
  await leadsTo(page, 'home.html selforder_catalog.html?catalogId=2')
  await inApp(page, ({ CartService }) => CartService.resetCart())
  await inApp(page, ({ resetCronologia }) => resetCronologia())
  // The same link without a cart has nothing to resume and ends at the home page.
  await show(page, 'open_last_selforder_action.html')
  await home(page)
})

test.concurrent('the rider is seen on his way, and an address can still change before', async ({ open, backend }) => {
  const { kitchen } = backend
  Object.assign(kitchen, { now: noon, promos: [] })
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await fillCart(page)
  const at = { road: 'Via Zamboni', houseNumber: '10', city: 'Bologna', doorbell: 'Ferri', lat: 44.4955, lon: 11.3489 }
  // The address is handed over as an argument because a function that is run in the page cannot
  // see the variables of the test.
  await inApp(page, ({ CartService }, at) => CartService.requestNewCart(1, 2, at), at)
  await fillDish(page)
  await fillDish(page)
  await page.locator('#checkoutButtonContainer').click()
  await page.locator('.checkout .address').click()
  await choose(page, 'strada maggiore 15')
  await confirm(page)
  await page.getByText('Strada Maggiore 15').waitFor()
  // Changing the address must lead back to the checkout that was open, and not stack another view
  // on top of it.
  expect(await views(page)).toBe(1)
  await inApp(page, ({ CartService }) => CartService.checkoutCart({ deliveryTime: '12:30', cartPaymentId: 1 }))

  await inApp(page, ({ NavigationService }) => NavigationService.clearAll())
  const rider = page.locator('.rider-map [title=Rider]')
  // Leaflet moves its markers by a CSS transform, so a changed transform means that the rider has
  // moved on the map.
  const place = () => rider.evaluate(pin => (pin as HTMLElement).style.transform)
  const { id } = kitchen.orders[0]
  // setHours returns milliseconds. The kitchen's clock stands at 12:20, ten minutes before the
  // delivery chosen above.
  const at1220 = new Date(noon()).setHours(12, 20)
  kitchen.now = () => at1220
  // The page's clock must be replaced before the order is opened, or the timers started there
  // would run in real time.
  await page.clock.install()
  await show(page, `ordini_dettaglio.html?id=${id}`)
  const first = await place()
  kitchen.now = () => at1220 + 5 * 60_000
  // Two clocks are at work: the kitchen's has just jumped to 12:25, which moves the rider, while
  // this one lets the page's own timers fire so that it asks again.
  await page.clock.runFor(10_500)
  await soon(async () => expect(await place()).not.toBe(first))
  // Nobody else follows him.
  const stranger = await fetch(`${backend.url}/app/webservice/ordine_recupera_posizione.php?ordine=${id}`)
  // The request comes from the test itself, without the customer's session, and knowing the
  // order's id must not be enough.
  expect(await stranger.text()).not.toContain('posizione')
})
