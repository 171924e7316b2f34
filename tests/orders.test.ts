/*
 * Browser tests follow the way to an order through kind, store, menu and cart, and then the order
 * itself as its owner sees it. They check the page's history, which urls gives as addresses parted
 * by spaces, and the cart that cartRecord holds in the app. Where time matters the kitchen's clock
 * is fixed or moved by hand, while page.clock drives the questions that the page repeats. Unusual
 * answers are put in with backend.fault or page.route.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import { back, button, home, inApp, said, settled, show, soon, test, urls } from './app'
import { customers, signIn } from './customers'
import { fillCart, noon } from './ordering'

const TYPE = 'selforder_select_order_type.html'
const STORES = 'home.html selforder_select_store.html'
const menuOf = (storeId: number) => `selforder_catalog.html?catalogId=${storeId}`
const store = (page: Page, name: RegExp) => page.locator('.order-store', { hasText: name })
const leadsTo = (page: Page, history: string) =>
  soon(async () => {
    expect(await urls(page)).toBe(history)
    await settled(page)
  })
/**
 * The default is worked out once, at the call, so the kitchen stays at that moment, 11:00 of
 * today.
 */
const stopClock = ({ kitchen }: Backend, time = noon()) => {
  kitchen.now = () => time
}
/**
 * Null when there is no cart, which is what starting again has to leave. The uuid tells the same
 * cart from a new one with equal dishes.
 */
const cartOf = (page: Page) =>
  inApp(page, ({ cartRecord: { cart } }) => cart && { uuid: cart.uuid, type: cart.type, dishes: cart.items.length })

describe.concurrent('the way to a menu', () => {
  test('begins with the kind of order, to which nobody comes back', async ({ open, backend, page }) => {
    stopClock(backend)
    await open('app')
    // An HTML page with status 200 must count as a failure. It comes once, so Riprova gets the
    // real answer.
    backend.fault('out/selforder/settings', { status: 200, body: '<h1>WiFi', times: 1 })
    await button(page, 'Ordina').click()
    await button(page, 'Riprova').click()
    const takeAway = page.locator('#takeAwayButton')
    // The server's own title and message are shown where it sends them; an answer with null data
    // gets the general ones. The double tap must not bring a second page into the history.
    for (const [status, body, title, text] of [
      [422, '{"message":"Il forno è spento.","data":{"errorMessageTitle":"Un momento"}}', 'Un momento', /^Il forno/],
      [200, '{"data":null}', 'Attenzione', /^Qualcosa non ha funzionato/],
    ] as const) {
      const undo = backend.fault('out/stores/takeaway', { status, body })
      await takeAway.dblclick()
      await page.getByRole('heading', { name: title }).waitFor()
      expect(await said(page)).toMatch(text)
      undo()
    }
    expect(await urls(page)).toBe(`home.html ${TYPE}`)
    await takeAway.click()
    // The page of the kinds has left the history, so Back from the stores goes home.
    await leadsTo(page, STORES)
    await store(page, /Centro/).dblclick()
    await leadsTo(page, `${STORES} ${menuOf(1)}`)
    // The double tap on the store may ask for one cart, not two.
    expect(backend.called('out/selforder/cart').filter(({ method }) => method === 'POST')).toHaveLength(1)

    // Another store cooks its own dishes: whoever does not want to lose hers stays where she is.
    await fillCart(page, { id: 201, format: 1 })
    const before = await cartOf(page)
    await back(page)
    await store(page, /Bolognina/).click()
    await button(page, 'Annulla').click()
    await settled(page)
    // Saying no has to leave both the history and the cart as they were, down to the uuid.
    expect([await urls(page), await cartOf(page)]).toEqual([STORES, before])
    await back(page)
    await home(page)

    await button(page, 'Ordina').click()
    await button(page, 'Sì, continua').waitFor()
    // Escape is neither yes nor no: the cart is kept, and the question comes again at the next
    // tap.
    await page.keyboard.press('Escape')
    await home(page)
    expect(await cartOf(page)).toEqual(before)
    await button(page, 'Ordina').click()
    await button(page, 'Sì, continua').click()
    // Going on skips kind and store and opens the menu straight over the home.
    await leadsTo(page, `home.html ${menuOf(1)}`)
    expect(await cartOf(page)).toEqual(before)
    await back(page)
    await home(page)
    await button(page, 'Ordina').click()
    await button(page, 'No, ricomincia').click()
    await takeAway.waitFor()
    expect(await cartOf(page)).toBeNull()
    // Advertising is for those who have not begun to order.
    expect(await page.locator('#banner, #sponsor').count()).toBe(0)
  })

  test('an order is followed, found again and ordered again', async ({ open, backend, page }) => {
    let time = noon()
    // The variable is read anew at each call, so adding to time moves the kitchen on. The page's
    // clock is a second one and has to be moved apart from it.
    backend.kitchen.now = () => time
    const [giulia] = customers(backend)
    await open('web')
    await signIn(page, giulia, 'web')
    await page.clock.install()
    await fillCart(page, { id: 201, format: 1 })
    // The order is made through the service, not by taps. The checkout has to be fetched first, as
    // it names the times; at 11:00 the first is 12:00.
    await inApp(page, async ({ CartService }) => {
      const checkout = await CartService.getSelforderCheckout({ getTimeslots: 1 })
      const [{ timeslot }] = checkout?.parsedTimeslots ?? []
      await CartService.checkoutCart({ deliveryTime: timeslot, cartPaymentId: 1 })
      CartService.resetCart()
    })
    // Some servers write every number, yes and no as a text.
    await page.route(/out\/selforder\/orders/, async route => {
      // While the backend is gone, further down, fetch fails here, and abort hands that on to the
      // page as a failed request.
      const response = await route.fetch().catch(() => undefined)
      if (!response) return route.abort()
      // JSON.stringify calls this for nested values too: 7.5 becomes '7.5', true '1' and false
      // '0', while texts and null pass as they are.
      const asText = (_: string, value: unknown) =>
        typeof value === 'number' || typeof value === 'boolean' ? String(Number(value)) : value
      await route.fulfill({ response, body: JSON.stringify(await response.json(), asText) })
    })
    await button(page, 'I miei ordini').click()
    const latest = page.locator('.orders section').first()
    await latest.getByText('Ricevuto').waitFor()
    expect(await latest.innerText()).toMatch(/Oggi alle 12:00\s+Margherita\s+1 prodotto\s+7,50 €$/)
    expect(await latest.getByRole('button').count()).toBe(1)
    // Its number and whatever happens in the kitchen come by themselves.
    time += 35 * 60_000
    // It is 11:35 in the kitchen; these 30 seconds let the page ask again.
    await page.clock.fastForward(30_000)
    await latest.getByText('In preparazione').waitFor()
    const number = (await latest.locator('.order-number').textContent()) ?? ''
    expect(number).toMatch(/^#\d+$/)
    await latest.getByRole('button').click()
    await page.locator('.order-detail').getByText(number).waitFor()
    // One question goes unanswered. The page has to keep asking, without a dialog, and at 12:35 it
    // finds the order collected.
    backend.gone(true)
    await page.clock.fastForward(30_000)
    backend.gone(false)
    time += 60 * 60_000
    await page.clock.fastForward(30_000)
    await page.locator('.order-detail').getByText('Ritirato').waitFor()
    expect(await page.locator('dialog').count()).toBe(0)

    await fillCart(page, { id: 202, format: 1 })
    const other = await cartOf(page)
    // With other dishes in the cart a question comes first. Saying yes while the copy fails, and
    // then saying no, must both leave that cart alone; the comparison after the second covers the
    // two.
    const undo = backend.fault(/clones$/, { gone: true })
    const again = async (answer: string) => {
      await page.locator('.order-detail').getByRole('button', { name: 'Ordina di nuovo' }).click()
      expect(await said(page, answer)).toMatch(/Vuoi svuotarlo/)
    }
    await again('Svuota')
    await said(page)
    undo()
    await again('Annulla')
    await settled(page)
    expect(await cartOf(page)).toEqual(other)
    await again('Svuota')
    await page.locator('.checkout').getByText('Margherita').waitFor()
    await leadsTo(page, 'home.html view')
  })
})

test.concurrent('addresses open the list, an order or the latest one over the page before', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await show(page, 'ordini.html')
  await page.getByText('Accedi per vedere quelli che hai fatto').waitFor()
  await back(page)
  await signIn(page, customers(backend)[0])
  for (const [address, text] of [
    ['ordini.html?push_id_ordine=3871', '#3871'],
    ['ordini_dettaglio.html?id=ultimo_ordine', '#3954'],
    ['ordini.html?id=ultimo_ordine', '#3871'],
  ]) {
    await home(page)
    await show(page, address, 'Un avviso')
    await page.locator('.modal-view').getByText(text).waitFor()
    await leadsTo(page, 'home.html view')
    await back(page)
  }
  await home(page)
  // What is not there, or not hers, says so.
  await show(page, 'ordini_dettaglio.html?id=1', 'Un avviso')
  await page.getByText('Questo ordine non c’è.').waitFor()
  await back(page)
  await leadsTo(page, 'home.html')
})

test.concurrent('the kinds of orders are those that the shop takes now', async ({ open, backend }) => {
  const page = await open('web')
  const { kitchen } = backend
  stopClock(backend)
  // Each case gives the kinds that the shop offers, what appears, and the history it ends in. A
  // text is a message, a list the kinds to choose from. An empty list means that one kind is left
  // and the stores come at once. Pickup points count only along with delivery: in the third case,
  // where delivery is '0' as a text, nothing remains, and in the fourth take-away is alone.
  const CASES: [kinds: object, shown: string | string[], history?: string][] = [
    [{ enablePreorders: 1, enableTakeAway: 1 }, ['Ordina al banco', 'Ritiro in negozio\nAttesa: 30min.']],
    [
      { enableDelivery: 1, enableTakeAway: 1, enableTableOrders: 1, enablePickupPoints: 1, store: { status: 2 } },
      ['Consegna a domicilio', 'Punto di ritiro', 'Ritiro in negozio'],
    ],
    [
      { enablePickupPoints: 1, enableDelivery: '0' },
      'In questo momento non prendiamo ordini. Riprova più tardi.',
      'home.html',
    ],
    [{ enableTakeAway: 1, enablePickupPoints: 1 }, [], STORES],
    [
      { enableTakeAway: 1, store: { errorMessage: 'Chiusi per ferie.', allowCustomerToSeeCatalog: '0' } },
      'Chiusi per ferie.',
      'home.html',
    ],
  ]
  for (const [kinds, shown, history = `home.html ${TYPE}`] of CASES) {
    kitchen.kinds = kinds as typeof kitchen.kinds
    // Emptied before each case, or the pages of the one before would be counted in.
    await inApp(page, ({ resetCronologia }) => resetCronologia())
    await show(page, TYPE)
    if (typeof shown === 'string') expect(await said(page)).toBe(shown)
    else if (shown.length)
      await soon(async () => expect(await page.locator('.order-type').allInnerTexts()).toEqual(shown))
    await leadsTo(page, history)
  }
  // The only kind, and no store that takes it.
  kitchen.kinds = { enableTableOrders: 1 }
  // splice empties the very array that the kitchen holds. With table orders alone there is nothing
  // to choose, so what she hears of is the lack of stores.
  kitchen.stores.splice(0)
  await show(page, TYPE)
  await page.getByText("Nessun negozio disponibile per l'ordine al tavolo").waitFor()
  await back(page)
  await home(page)
})

test.concurrent('stores tell when they are free and how far they are, and keep only a cart of the same kind', async ({
  open,
}) => {
  const page = await open('web')
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ latitude: 44.5106, longitude: 11.3462 })
  await inApp(page, ({ state }) => Object.assign(state.GRUPPO?.opzioni ?? {}, { takeAwayDistanceLimit: '3000' }))
  const list = (type: number) =>
    inApp(
      page,
      ({ convertDateToEnglishDate, openStoreChoice }, type) => {
        // Days are counted from now, so that the labels come out as 'dalle 19:30' for today and
        // 'domani alle 19:30' whenever this runs.
        const day = (days: number) => convertDateToEnglishDate(new Date(Date.now() + days * 86_400_000))
        const selforderAction = { azione: 'selforder_catalog.html', catalogId: 1 }
        const stores = [
          { id: 8, nome: 'Ovunque', nextAvailableSlotLabel: 'sempre', isOpenForSelforder: true },
          { id: 9, nome: 'Roma', coordinateGps: '41.9, 12.5', isOpenForSelforder: true },
          { id: 1, nome: 'Centro', coordinateGps: '44.4938, 11.3426', nextAvailableSlotLabel: `${day(1)} 19:30:00` },
          { id: 2, nome: 'Vicino', coordinateGps: '44.5084,11.3447', nextAvailableSlotLabel: `${day(0)} 19:30:00` },
        ]
        return openStoreChoice({ list: stores.map(one => ({ ...one, selforderAction })) }, type, undefined, true)
      },
      type,
    )
  const texts = async () => (await page.locator('.order-store').allInnerTexts()).map(text => text.replace(/\s+/g, ' '))
  await list(4)
  await button(page, 'Trova il più vicino').click()
  // Nearest first, and last Ovunque, which has no coordinates to measure from. Roma lies beyond
  // the limit of 3000 and drops out, while Centro at 1.89 km stays.
  await soon(async () =>
    expect(await texts()).toEqual([
      'Vicino dalle 19:30 Ora è chiuso 272 m',
      'Centro domani alle 19:30 Ora è chiuso 1.89 km',
      'Ovunque sempre',
    ]),
  )
  expect(await button(page, 'Trova il più vicino').count()).toBe(0)

  // No dishes, just a take-away cart for store 1. From the list of kind 4 it is kept with its
  // uuid; from that of kind 1 a cart of type 1 takes its place.
  await fillCart(page)
  const takeAway = await cartOf(page)
  await store(page, /Centro/).click()
  await leadsTo(page, `${STORES} ${menuOf(1)}`)
  expect(await cartOf(page)).toEqual(takeAway)
  await list(1)
  await store(page, /Centro/).click()
  await soon(async () => expect((await cartOf(page))?.type).toBe(1))
})

test.concurrent('an order tells where it goes, what was said, and what was left out or given', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  const dish = { description: 'Diavola', variations: [] }
  // Two pieces with 1 off each: the 8 left to pay is shown beside the full 10. Of two portions of
  // salame one is free, so 1,50 € is asked for the other. The second item is a menu, whose dishes
  // sit in menuItems while its details are empty.
  const items = [
    {
      quantity: 2,
      amount: 8,
      discount: 1,
      details: [
        {
          description: 'Marinara',
          variations: [
            { description: 'salame piccante', operator: 1, quantity: 2, freeQuantity: 1, price: 1.5 },
            { description: 'aglio', operator: 2, quantity: -1, freeQuantity: 0, price: 0 },
          ],
        },
      ],
    },
    {
      quantity: 1,
      amount: 15,
      menuId: 4,
      description: 'Menù pizza',
      details: [],
      menuItems: [{ quantity: 1, details: [dish] }],
    },
  ]
  // The cost of delivery has no field of its own: 25.5 less 23, which is the 8 and 15 of the
  // items, makes the 2,50 € expected below.
  const order = {
    id: 7,
    status: { status: 0, nome: 'In consegna' },
    totale: 25.5,
    moreInfo: {
      displayNumber: '7',
      deliveryDateTime: 'Oggi alle 20:00',
      storeLabel: 'Centro',
      cartTypeText: 'Consegna',
    },
    cart: {
      type: 2,
      amount: 25.5,
      amountWithoutShipping: 23,
      road: 'Via Larga',
      houseNumber: '3',
      city: 'Bologna',
      zone: { name: 'Edicola in piazza', isPickupPoint: 1 },
      deliveryMethod: { description: 'In bici' },
      showStoreGroupHeader: 1,
      groupedItems: [
        { name: 'Centro', icon: 'fa fa-home', items: items.slice(0, 1) },
        { name: 'Giardini', icon: '', items: items.slice(1) },
      ],
      payment: { description: 'Contanti' },
    },
    negozio: { telefono: '0510001212' },
    noteHistory: [
      { data: '2027-01-01 19:30:00', nota: '<b>Al citofono</b>' },
      { data: '2027-01-01 19:42:00', nota: 'Arriviamo' },
    ],
    options: { deliveryDescription: 'Gratis', showHelpText: 1, helpText: 'Chiamaci' },
  }
  backend.fault('out/selforder/orders/7', { body: JSON.stringify({ data: { order } }) })
  await show(page, 'ordini_dettaglio.html?id=7')
  // White space is drawn together, so that one part can run over several blocks and check their
  // order as well. The tags in the note have to appear as plain text.
  const text = (await page.locator('.order-detail').innerText()).replace(/\s+/g, ' ')
  for (const part of [
    'Oggi alle 20:00 In consegna Centro Consegna Edicola in piazza Via Larga 3, Bologna Portami lì',
    'Metodo di consegna In bici Gratis Note 19:30 <b>Al citofono</b> 19:42 Arriviamo ordine #7',
    'Centro 2x Marinara 2x Salame Piccante (1,50 €) Aglio 10,00 € 8,00 €',
    'Giardini 1x Menù pizza Diavola 15,00 € Consegna a domicilio 2,50 € Totale 25,50 € Pagamento Contanti Chiamaci',
  ])
    expect(text).toContain(part)
  // The button takes its words from helpText and its number from negozio.
  await button(page, 'Chiamaci').click()
  expect(await page.evaluate(() => window.device?.calls.findLast(call => call.name === 'openExternal')?.url)).toBe(
    'tel:0510001212',
  )
})
