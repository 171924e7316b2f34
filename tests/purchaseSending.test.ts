/*
 * Takes an order from the cart to the backend and checks that it arrives once or not at all,
 * whatever happens on the way. shopper signs a customer in and fills the cart, toSummary walks the
 * sheet to its last step, and send taps the button and confirms. Lost, late or broken answers are
 * staged with backend.fault or a route, and the outcome is read from the message to her, the cart
 * of the page and the list of the backend. PayPal opens a window of its own, which the tests catch
 * through the context.
 */
import type { BrowserContext, Page, Request } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import {
  test as appTest,
  button,
  choice,
  fill,
  home,
  inApp,
  KINDS,
  type Kind,
  onward,
  restart,
  said,
  show,
  signal,
  soon,
} from './app'
import { customers, signIn, signOut } from './customers'
import { happensOnce, keepsNoNames } from './once'
import { noon } from './ordering'

const test = appTest.extend({ shop: 'lorvani' })

const SERVICE = 'ordine_web.php'
/**
 * Matches the requests that send an order; a fault on SERVICE alone also hits the order list,
 * tipo=elenco, from which the page can learn what became of a sending.
 */
const SENDING = `${SERVICE}?tipo=nuovo`
const PAYPAL_PAGE = 'ordine_checkout_paypal_1.2.php'
const CASH = 'radiopagamentocontrassegno'
const PAYPAL = 'radiopagamentopaypal'
const PREPAID = 'radiopagamentoprepagata'

/** Giulia, with so many cheeses in her cart. */
async function shopper(open: (kind: Kind) => Promise<Page>, backend: Backend, kind: Kind = 'app', qnt = 2) {
  backend.kitchen.now = noon
  const [giulia] = customers(backend)
  const page = await open(kind)
  await signIn(page, giulia, kind)
  await put(page, '1301', 'Miele', qnt)
  return page
}

const put = (page: Page, id: string, nome: string, qnt = 1) =>
  inApp(
    page,
    async ({ cartReady, readProductDetail, SALVA_CARRELLO, state, webserviceAsync }, { id, nome, qnt }) => {
      await cartReady
      const fields = { tipo: 'prodotto', prodotto: id }
      // The price is asked of the shop and not written down here: one that differs from the shop's
      // would be announced as changed before the order leaves.
      const { responseJSON } = await webserviceAsync('vetrina.php', fields, { json: true })
      const line = { id, nome, img: '', attributi: '', attributi_elenco: [], prezzo_attributi: 0, qnt }
      const riga = crypto.randomUUID()
      state.CARRELLO.prodotti.push({ ...line, riga, prezzo: readProductDetail(responseJSON).prezzo })
      await SALVA_CARRELLO()
    },
    { id, nome, qnt },
  )

/** Opens the checkout, and goes to its end with a pick-up at the first store. */
async function toSummary(page: Page, payment = CASH) {
  // void drops what carrello_show returns, so the test does not wait for it; the click below waits
  // for the button.
  await inApp(page, ({ carrello_show }) => void carrello_show())
  const onwards = page.locator('#pulsante_continua_ordine')
  await onwards.click()
  await page.locator('#radioconsegnaritiro').click()
  await page.locator('#scelta_pdv').selectOption({ index: 1 })
  await onwards.click()
  await page.locator(`#${payment}`).click()
  await onwards.click()
  await page.locator('.purchase-summary').waitFor()
}

/**
 * The selector matches once the button is no longer busy, so a second send waits for the first to
 * be over.
 */
const conclude = (page: Page) => page.locator('#pulsante_continua_ordine[aria-busy=false]').click()
async function send(page: Page) {
  await conclude(page)
  await choice(page, 'Sì').click()
}

const thanks = (page: Page) =>
  page
    .locator('.result')
    .getByText(/ricevuto il tuo ordine/)
    .waitFor()
const inCart = (page: Page) =>
  inApp(page, async ({ cartReady, state }) => {
    // Called after a restart too, when the cart may still be loading.
    await cartReady
    return state.CARRELLO.prodotti.map(({ id, qnt }) => `${id} ${qnt}`)
  })

/** What the shop has got since this was called, and how often it was asked for it. */
function counter({ purchases, called }: Backend) {
  // Remembers how long the list is now; orders() gives what comes after. It has to be called
  // before the order is sent, and relies on new orders being put at the end.
  const { length } = purchases.list
  return { orders: () => purchases.list.slice(length), sends: () => called(SENDING) }
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('an order for cash, by the whole way, leads to its own page', async ({ open, backend }) => {
    const page = await shopper(open, backend, kind)
    const { orders } = counter(backend)
    await toSummary(page)
    await page.locator('#note_aggiuntive').fill('Senza fretta & grazie')
    const total = await page.locator('#carrello_totale').textContent()
    await send(page)
    await thanks(page)
    const [order, ...others] = orders()
    expect(others).toEqual([])
    expect(order).toMatchObject({ isPickup: true, notes: [{ text: 'Senza fretta & grazie' }] })
    // Without its non-digits the text on screen is the amount in cents, as the backend keeps it:
    // '19,60 €' becomes 1960.
    expect(Number(total?.replace(/[^\d]/g, ''))).toBe(order.total)
    expect(await inCart(page)).toEqual([])
    await onward(page).click()
    await page.getByText(`${order.id}`).first().waitFor()
    await restart(page)
    expect(await inCart(page)).toEqual([])
  })

  test('PayPal takes the money once, and nothing happens when she thinks better of it', async ({
    open,
    backend,
    context,
  }) => {
    const page = await shopper(open, backend, kind)
    const { orders } = counter(backend)
    await toSummary(page, PAYPAL)
    const paying = async (name: string) => {
      // Starts listening before the order is sent, as the window could open before a later
      // listener is there.
      const opened = context.waitForEvent('page')
      await send(page)
      await (await opened).getByText(name, { exact: true }).click()
    }
    await paying('Annulla')
    await soon(async () =>
      expect(await page.locator('#pulsante_continua_ordine').getAttribute('aria-busy')).toBe('false'),
    )
    expect(await page.locator('.dialog').count()).toBe(0)
    expect(orders()).toEqual([])
    await paying('Paga')
    await thanks(page)
    expect(orders().length).toBe(1)
    expect(await inCart(page)).toEqual([])
  })
})

describe.concurrent('one order or none', () => {
  test('however often the button is pressed', async ({ open, backend }) => {
    const page = await shopper(open, backend)
    const { orders, sends } = counter(backend)
    await toSummary(page)
    backend.fault(SERVICE, { delay: 300 })
    await conclude(page)
    // The three taps run in one go inside the page, closer together than clicks from the test
    // could be, so nothing that the page does asynchronously comes in between.
    await choice(page, 'Sì').evaluate((button: HTMLElement) => {
      button.click()
      button.click()
      document.getElementById('pulsante_continua_ordine')?.click()
    })
    await thanks(page)
    expect(sends().length).toBe(1)
    expect(orders().length).toBe(1)
  })

  test('when the answer gets lost, and only the order list can tell', async ({ open, backend }) => {
    const page = await shopper(open, backend)
    const { orders } = counter(backend)
    keepsNoNames(backend)
    // The two rounds differ in whether the list carries the name of the request. The cart has to
    // be filled anew at the end of each, since the order has emptied it.
    for (const isNamed of [true, false]) {
      // Not every list names the requests.
      await page.route(`**/${SERVICE}*`, async route => {
        // A cut connection makes fetch fail; the page must then see it fail as well, hence abort()
        // where there is no text.
        const answer = await route.fetch().catch(() => undefined)
        const text = await answer?.text()
        // For false the field "richiesta" is renamed to "x", so the page finds no name in the
        // list; for true "x" is replaced by itself and nothing changes.
        return text ? route.fulfill({ body: text.replaceAll(isNamed ? '"x"' : '"richiesta"', '"x"') }) : route.abort()
      })
      await toSummary(page)
      backend.fault(SENDING, { cut: 0, times: 1 })
      await send(page)
      await thanks(page)
      expect(await inCart(page)).toEqual([])
      await onward(page).click()
      await put(page, '1301', 'Miele')
      await page.unrouteAll({ behavior: 'ignoreErrors' })
    }
    expect(orders().length).toBe(2)
  })

  test('when the server is in trouble, and she tries again', async ({ open, backend }) => {
    const page = await shopper(open, backend)
    const { orders } = counter(backend)
    await toSummary(page)
    // These answers come instead of the real service, so nothing has been ordered and the cart
    // stays. After three failures the fourth sending makes one order.
    for (const body of ['errore', '{"success":false}']) {
      backend.fault(SENDING, { body, times: 1 })
      await send(page)
      expect(await said(page)).toContain('Servizio al momento non disponibile')
    }
    backend.fault(SENDING, { status: 502, body: '<html>Bad Gateway</html>', times: 1 })
    await send(page)
    expect(await said(page)).toContain('Controlla la connessione')
    expect(await inCart(page)).toEqual(['1301 2'])
    await send(page)
    await thanks(page)
    expect(orders().length).toBe(1)
  })

  test('when nobody can tell: she is told so, and asked before another one goes out', async ({ open, backend }) => {
    const page = await shopper(open, backend)
    const { orders } = counter(backend)
    keepsNoNames(backend)
    await toSummary(page)
    // Set on SERVICE and without times, it hits the sending as well as the list, so that the page
    // cannot find out.
    const mended = backend.fault(SERVICE, { cut: 1 })
    await send(page)
    expect(await said(page)).toContain("non sappiamo se l'operazione è riuscita")
    await send(page)
    expect(await said(page, 'No')).toContain('Non sappiamo ancora se questa operazione è riuscita')
    // As soon as it can be seen she hears of it, and what she has added since then is not lost.
    await put(page, '1102', 'Pecorino', 1)
    mended()
    expect(await said(page)).toContain('ancora nel carrello')
    expect(orders().length).toBe(1)
    expect(await inCart(page)).toEqual(['1102 1'])
  })

  test('when she adds something to what may have arrived: nothing else leaves before she knows', async ({
    open,
    backend,
  }) => {
    const page = await shopper(open, backend)
    const { orders, sends } = counter(backend)
    await toSummary(page)
    backend.fault(SENDING, { cut: 0, times: 1 })
    // Both sources that could tell what became of the order are away until mend() is called for
    // each.
    const mended = ['esito_richiesta.php', `${SERVICE}?tipo=elenco`].map(name => backend.fault(name, { gone: true }))
    // The server is known to tell.
    await inApp(page, ({ state }) => localStorage.setItem(`${state.AREA_CLIENTI}.memoria_server`, '"outcomes"'))
    await send(page)
    expect(await said(page)).toContain('Appena torna la connessione')
    await put(page, '1305', 'Tortellini', 1)
    await send(page)
    expect(await said(page)).toContain('Appena torna la connessione')
    expect(sends().length).toBe(1)
    for (const mend of mended) mend()
    // The event stands in for the connection coming back, so that the page asks again.
    await page.evaluate(() => dispatchEvent(new Event('online')))
    expect(await said(page)).toContain("È partito l'ordine di prima")
    expect(await inCart(page)).toEqual(['1305 1'])
    await send(page)
    await thanks(page)
    expect(orders().map(({ lines }) => lines.map(({ id }) => id))).toEqual([['1301'], ['1305']])
  })

  test('when it comes late, and she has ordered anew', async ({ open, backend }) => {
    const page = await shopper(open, backend, 'web')
    const { orders } = counter(backend)
    await toSummary(page)
    const sent: Request[] = []
    await page.route(`**/${SERVICE}*`, async route => {
      if (!route.request().postData()?.includes('tipo=nuovo')) return route.continue()
      // This is undefined at the first sending, which is recorded and aborted. At the second one
      // the first is delivered to the server, just ahead of the new one, as if it had been stuck
      // on the way.
      const [stuck] = sent
      sent.push(route.request())
      if (!stuck) return route.abort()
      await route.fetch({ url: stuck.url(), postData: stuck.postData() ?? '' })
      return route.continue()
    })
    await send(page)
    expect(await said(page)).toContain('Controlla la connessione')
    await put(page, '1305', 'Tortellini', 1)
    await send(page)
    await thanks(page)
    // One order, with both products: the stuck one of honey alone must not count beside it.
    expect(orders().map(({ lines }) => lines.map(({ id }) => id))).toEqual([['1301', '1305']])
  })

  test('from two windows', async ({ open, backend, context }) => {
    const page = await shopper(open, backend, 'web')
    const { orders } = counter(backend)
    const other = await context.newPage()
    await other.goto(page.url())
    await home(other)
    await choice(other, 'OK').click()
    for (const one of [page, other]) await toSummary(one)
    const { until, give } = signal()
    // The backend takes the order but holds its answer until give(), so the first window is still
    // sending when the other one tries.
    backend.fault(SENDING, { until, times: 1 })
    await send(page)
    await soon(() => expect(orders().length).toBe(1))
    await send(other)
    expect(await said(other)).toContain("già in corso in un'altra finestra")
    give()
    await thanks(page)
    for (const one of [page, other]) await soon(async () => expect(await inCart(one)).toEqual([]))
    expect(orders().length).toBe(1)
  })

  test('for somebody else on the same device, who hears nothing of it', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await shopper(open, backend)
    const { orders } = counter(backend)
    await toSummary(page)
    backend.fault(SENDING, { cut: 0, times: 1 })
    const mended = ['esito_richiesta.php', `${SERVICE}?tipo=elenco`].map(name => backend.fault(name, { gone: true }))
    await send(page)
    await said(page)
    // She signs out before anybody can know how the order went, so the news has to wait for her
    // own next sign-in and must not reach the next customer.
    await signOut(page)
    for (const mend of mended) mend()
    await signIn(page, marco)
    await toSummary(page)
    await send(page)
    await thanks(page)
    expect(orders().map(({ customer }) => customer)).toEqual([giulia.id, marco.id])
    await put(page, '1305', 'Tortellini', 1)
    await signOut(page)
    await signIn(page, giulia)
    expect(await said(page)).toContain("È partito l'ordine di prima")
    expect(await inCart(page)).toEqual(['1305 1'])
  })
})

// Hands the shared check what is particular to this order: how it is sent, how it is counted and
// what she is told. count takes the orders with a richiesta, so those in the list without one do
// not disturb it.
happensOnce('an order from a shop window', {
  shop: 'lorvani',
  service: SENDING,
  by: 'Giulia',
  async ask(page, backend) {
    backend.kitchen.now = noon
    await put(page, '1301', 'Miele', 2)
    await toSummary(page)
    await send(page)
  },
  count: ({ purchases }) => purchases.list.filter(({ richiesta }) => richiesta).length,
  told: /Il tuo ultimo ordine è partito|ricevuto il tuo ordine/,
})

describe.concurrent('a PayPal window that closes', () => {
  // Stops with the PayPal page open and Paga not yet tapped, so that a test can decide what
  // happens to the payment request.
  const payer = async (open: (kind: Kind) => Promise<Page>, backend: Backend, context: BrowserContext) => {
    const page = await shopper(open, backend, 'web')
    await toSummary(page, PAYPAL)
    const opened = context.waitForEvent('page')
    await send(page)
    const bank = await opened
    const pay = bank.getByText('Paga', { exact: true })
    await pay.waitFor()
    return { page, bank, pay }
  }
  const isOver = (page: Page) =>
    soon(async () => expect(await page.locator('#pulsante_continua_ordine').getAttribute('aria-busy')).toBe('false'))

  test('after the payment, before it says so, has paid', async ({ open, backend, context }) => {
    const { orders } = counter(backend)
    const { page, bank, pay } = await payer(open, backend, context)
    // This promise never settles: the payment reaches the shop, but the page in the window gets no
    // answer. For the same reason the click below must not wait for a navigation.
    backend.fault(PAYPAL_PAGE, { until: new Promise(() => {}), times: 1 })
    await pay.click({ noWaitAfter: true })
    await soon(() => expect(orders().length).toBe(1))
    await bank.close()
    await thanks(page)
    expect(await inCart(page)).toEqual([])
  })

  test('before the payment comes to the shop, has not: it is refused', async ({ open, backend, context }) => {
    const { orders } = counter(backend)
    const { page, bank, pay } = await payer(open, backend, context)
    const late: Request[] = []
    // The request comes from the PayPal window and not from page, so the route is set on the
    // context. The handler neither continues nor aborts, which keeps the request on its way.
    await context.route(`**/${PAYPAL_PAGE}`, route => void late.push(route.request()))
    await pay.click({ noWaitAfter: true })
    await soon(() => expect(late.length).toBe(1))
    await bank.close()
    await isOver(page)
    expect(await page.locator('.dialog').count()).toBe(0)
    const body = late[0].postData() ?? ''
    const headers = { 'Content-Type': 'application/x-www-form-urlencoded' }
    // Delivers the held request from the test itself after the window has closed. By then the page
    // has given the order up, so it must be refused, or she would have paid for an order that the
    // page holds to be off.
    const answer = await fetch(late[0].url(), { method: 'POST', headers, body })
    expect(await answer.text()).toContain('troppo tardi')
    expect(orders()).toEqual([])
    expect(await inCart(page)).toEqual(['1301 2'])
  })
})

test('a price that has changed is told before it is paid', async ({ open, backend }) => {
  const page = await shopper(open, backend)
  const { orders } = counter(backend)
  await toSummary(page)
  const honey = backend.windows
    .flatMap(({ pages }) => pages.flatMap(({ wares }) => wares))
    .find(({ id }) => id === 1301)
  // Changed at the backend while the cart keeps the old price, so the first sending brings the
  // news and no order; the second accepts it.
  if (honey) honey.price += 50
  await send(page)
  const text = await said(page)
  expect(text).toContain('Il totale è ora')
  expect(orders()).toEqual([])
  await page.locator('#order_news').getByText('Il totale è ora').waitFor()
  await send(page)
  await thanks(page)
  const [{ total }] = orders()
  // Turns cents into the form on screen, 1960 into '19,60 €': the sum she was told has to be the
  // one she pays.
  expect(text).toContain(`${(total / 100).toFixed(2).replace('.', ',')} €`)
})

test('the credit of a card pays as far as it goes', async ({ open, backend }) => {
  const page = await shopper(open, backend, 'app', 1)
  const [giulia] = customers(backend)
  const { orders } = counter(backend)
  await toSummary(page, PREPAID)
  // The second product lifts the sum above the credit of 18,50 €, though the prepaid card is
  // already chosen.
  await put(page, '1205', 'Prosciutto', 1)
  await inApp(page, ({ goToStep }) => goToStep('payment'))
  await page.getByText('credito insufficiente: 18,50 €').waitFor()
  await page.locator(`#${PREPAID}`).click()
  expect(await said(page)).toContain('Credito Prepagato insufficiente')
  expect(await page.locator(`#${PAYPAL}`).getAttribute('aria-checked')).toBe('true')

  await inApp(page, ({ carrello_canc, state }) => carrello_canc(state.CARRELLO.prodotti[1]))
  backend.fault('login.php', { status: 500, times: 1 })
  await inApp(page, ({ goToStep }) => goToStep('payment'))
  await button(page, 'Riprova').last().click()
  await page.locator(`#${PREPAID}`).click()
  await conclude(page)
  await send(page)
  await thanks(page)
  const [{ total }] = orders()
  // What is left after the order, in euros with two decimals: a total of 1000 cents would leave
  // '8.50'.
  expect(giulia.saldo_credito).toBe(((1850 - total) / 100).toFixed(2))
})

test('what an order lacks is named, and shown', async ({ open, backend }) => {
  const page = await shopper(open, backend)
  await toSummary(page)
  // Writes into choices past the sheet, to have a summary with a gap without going through the
  // steps.
  const change = (delivery: string) =>
    inApp(
      page,
      ({ choices }, delivery) => void Object.assign(choices, { delivery, payment: 'radiopagamentocontrassegno' }),
      delivery,
    )
  await change('')
  await conclude(page)
  expect(await said(page)).toBe('Scegli in che modo preferisci ottenere il tuo ordine')
  await page.locator('#radioconsegnacorriere').click()
  await page.locator('#indirizzo_citta').fill('')
  await inApp(page, ({ goToStep }) => goToStep('summary'))
  await page.locator('#tab_riepilogo_spedizione').getByText('campi obbligatori').waitFor()
  await conclude(page)
  expect(await said(page)).toContain('campi obbligatori')
  // Besides naming the gap the sheet goes to the step that has it and puts the cursor into the
  // empty field.
  await soon(async () => expect(await page.evaluate(() => document.activeElement?.id)).toBe('indirizzo_citta'))
})

test('the short way asks for no more than an address', async ({ open, backend }) => {
  const page = await shopper(open, backend)
  const { orders } = counter(backend)
  await show(page, 'carrello_indirizzo.html', 'Ordina')
  const address = page.locator('#carrello_indirizzo')
  expect(await address.inputValue()).toBe('Via delle Acacie 8, Bologna')
  await address.fill('')
  await button(page, 'COMPLETA ORDINE').click()
  expect(await said(page)).toBe('Inserisci un indirizzo')
  await address.fill('Via Zamboni 33, Bologna')
  await page.locator('#carrello_select_negozio').selectOption('2')
  await button(page, 'COMPLETA ORDINE').click()
  await thanks(page)
  expect(orders()).toMatchObject([{ storeId: 2, address: 'Via Zamboni 33, Bologna' }])
})

test('another way of delivery has payments and thanks of its own, and a coupon that is gone is no choice', async ({
  open,
  backend,
}) => {
  const page = await shopper(open, backend)
  const { orders } = counter(backend)
  await toSummary(page)
  await page.locator('.purchase-summary').getByText('Benvenuto in bottega').waitFor()
  // The coupon goes away at the backend while the page still lists it.
  backend.purchases.vouchers = []
  await inApp(page, ({ goToStep }) => goToStep('delivery'))
  await page.locator('#radioconsegnabici').click()
  await fill(page, { indirizzo_strada: 'Via Zamboni 10', indirizzo_cap: '40126', indirizzo_citta: 'Bologna' })
  await conclude(page)
  const payments = page.locator('.purchase-payment [role=radio]')
  // Changing the way drops the payment chosen before: cash is offered but no longer ticked, and
  // PayPal is not offered for the bike.
  await soon(async () =>
    expect(await payments.evaluateAll(all => all.map(one => `${one.id} ${one.ariaChecked}`))).toEqual([
      `${CASH} false`,
      `${PREPAID} false`,
    ]),
  )
  await page.locator('.purchase-payment .off').waitFor({ state: 'detached' })
  await conclude(page)
  await page.locator('#tab_riepilogo_pagamento').getByText('Scegli in che modo preferisci pagare').waitFor()
  await conclude(page)
  expect(await said(page)).toBe('Scegli in che modo preferisci pagare il tuo ordine')
  await page.locator(`#${CASH}`).click()
  // She looks at something else in between.
  await page.locator('.purchase-sheet .band').click()
  await page.locator('.purchase-sheet').waitFor({ state: 'detached' })
  // Opening the sheet again starts from the first step, with the way and the payment still ticked
  // as she left them.
  await inApp(page, ({ carrello_show }) => void carrello_show())
  await conclude(page)
  await page.locator('#radioconsegnabici[aria-checked=true]').waitFor()
  await conclude(page)
  await page.locator(`#${CASH}[aria-checked=true]`).waitFor()
  await conclude(page)
  await send(page)
  await page.getByText('saliamo in sella').waitFor()
  // Goods, the way, and cash at the door.
  expect(orders()).toMatchObject([{ total: 1960 + 350 + 100 }])
})
