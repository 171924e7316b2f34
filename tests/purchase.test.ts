/*
 * Walks the purchase sheet through its steps, Carrello, Consegna, Pagamento and Riepilogo, without
 * sending an order. A test writes lines straight into the cart of the page with take, opens the
 * sheet and taps onward; it then reads the step from aria-current, the amounts from the screen and
 * the answers given so far from choices. The clock of the backend stands at noon throughout. Slow,
 * failing or unreadable answers are staged with backend.fault before the request that is to meet
 * them, so the order of these calls matters.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import {
  test as appTest,
  back,
  button,
  fill,
  inApp,
  KINDS,
  onward,
  press,
  said,
  settled,
  show,
  signal,
  soon,
  textOf,
} from './app'
import { customers, signIn } from './customers'
import { noon } from './ordering'

const test = appTest.extend({ shop: 'lorvani' })

const next = (page: Page) => page.locator('#pulsante_continua_ordine')
const total = async (page: Page) => textOf(page.locator('#carrello_totale'))
const step = (page: Page) => page.locator('.purchase-sheet [aria-current]').textContent()
const values = (page: Page, ...ids: string[]) =>
  Promise.all(ids.map(id => page.locator(`#indirizzo_${id}`).inputValue()))
const cart = (page: Page) => inApp(page, ({ state }) => state.CARRELLO)
const choices = (page: Page) => inApp(page, ({ choices }) => choices)

/** Puts products into the cart of the phone: a roll with extras, and a cheese of 9 €. */
const take = (page: Page, ...prices: number[]) =>
  inApp(
    page,
    async ({ cartReady, SALVA_CARRELLO, state }, prices) => {
      await cartReady
      // Three rolls at 2,50 + 0,50 make 9,00 €, and with no further prices the cart is worth just
      // that. The tags in the name and the null among the attributes must not reach the screen:
      // the sheet shows 'Panino' and '+ Burrata - Cipolla'.
      const roll = { id: '2101', nome: '<i>Panino</i>', prezzo: 2.5, attributi: '1', prezzo_attributi: 0.5 }
      state.CARRELLO.prodotti = [
        { ...roll, img: '', qnt: 3, attributi_elenco: [null, '+ Burrata', '- Cipolla'] },
        ...prices.map((prezzo, i) => ({
          ...{ id: `${i + 1}`, nome: `Pecorino ${i + 1}`, prezzo, img: '', qnt: 1, attributi: '0' },
          ...{ attributi_elenco: [], prezzo_attributi: 0 },
        })),
      ]
      SALVA_CARRELLO()
    },
    prices,
  )

async function openCart(page: Page) {
  await page.locator('#icona_carrello').click()
  await next(page).waitFor()
  await settled(page)
}

async function toDelivery(page: Page, way: string) {
  await next(page).click()
  await page.locator(`#radioconsegna${way}`).click()
}

/** Amounts and times that do not depend on when the test runs. */
const openAtNoon = (backend: Backend) => {
  backend.kitchen.now = noon
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('who fills her cart changes it, says where it goes, and finds all of it again on her way back', async ({
    open,
    backend,
  }) => {
    openAtNoon(backend)
    const [giulia] = customers(backend)
    const page = await open(kind)
    await signIn(page, giulia, kind)
    await take(page, 9, 4)
    await openCart(page)
    const lines = page.locator('.goods > li')
    // The sheet lists the lines last first: the cart holds the roll, Pecorino 1 and Pecorino 2 in
    // this order.
    expect(await lines.locator('.product > span > b').allTextContents()).toEqual(['Pecorino 2', 'Pecorino 1', 'Panino'])
    expect(await textOf(lines.last())).toMatch(/\+ Burrata - Cipolla\s+9,00 €/)
    expect(await lines.getByRole('button', { name: /^Modifica/ }).count()).toBe(1)

    const [less, more] = [
      lines.first().getByRole('button', { name: '−' }),
      lines.first().getByRole('button', { name: '+' }),
    ]
    await less.click()
    // The first tap has brought the line from 1 to 0, where it stays in the list: 22 − 4 = 18,00
    // €. dispatchEvent does not wait for the button to be enabled, and the quantity must not go
    // below 0, which would give 14,00 €.
    await less.dispatchEvent('click')
    expect([await lines.count(), await total(page)]).toEqual([3, '18,00 €'])
    await more.click()
    // After the + the sum is 22,00 € again; the second line is the cheese of 9 €, which leaves
    // 13,00 €.
    await lines.nth(1).getByRole('button', { name: 'Rimuovi' }).click()
    expect([await lines.count(), await total(page)]).toEqual([2, '13,00 €'])

    // A second tap does not skip the step that the first one has opened.
    await next(page).dblclick()
    expect(await step(page)).toBe('Consegna')
    await page.locator('#radioconsegnacorriere').click()
    await page.locator('#orario_ritiro').waitFor()
    // 13,00 € of goods and 5,50 € for the courier.
    expect(await total(page)).toBe('18,50 €')
    expect(await values(page, 'strada', 'citta', 'cap')).toEqual([giulia.indirizzo, giulia.citta, giulia.cap])
    await fill(page, { indirizzo_strada: 'Via Zamboni 33' })
    await next(page).click()
    await soon(async () => expect(await step(page)).toBe('Pagamento'))
    await settled(page)
    if (kind === 'app') await press(page)
    else await page.goBack()
    await soon(async () => expect(await step(page)).toBe('Consegna'))
    await page.locator('.delivery[aria-busy=false]').waitFor()
    // The way that is chosen already leaves what she has typed.
    await page.locator('#radioconsegnacorriere').click()
    expect(await values(page, 'strada')).toEqual(['Via Zamboni 33'])
    await page.keyboard.press('Escape')
    expect(await step(page)).toBe('Carrello')
    await page.keyboard.press('Escape')
    await page.locator('.purchase-sheet').waitFor({ state: 'detached' })

    await openCart(page)
    // What she has said stays until it is sent.
    expect(await choices(page)).toMatchObject({
      delivery: 'radioconsegnacorriere',
      address: { strada: 'Via Zamboni 33' },
    })
    await next(page).click()
    await page.locator('.delivery .estimate').waitFor()
    await page.keyboard.press('Escape')
    // These are the two lines that are left; with the last one gone the sheet closes by itself.
    for (const line of ['Pecorino 2', 'Panino']) await button(page, `Rimuovi ${line}`).click()
    await page.locator('.purchase-sheet').waitFor({ state: 'detached' })
  })

  test('who has to sign in, or to say how she can be reached, comes back to her cart', async ({ open, backend }) => {
    openAtNoon(backend)
    const [giulia] = customers(backend)
    giulia.cellulare = ''
    const page = await open(kind)
    // Gives the page behind the sheet a name to come back to: after the sign-in ultima_area must
    // still be this one, not the page of the login.
    await show(page, 'dove_siamo.html', 'Dove siamo')
    await take(page, 9)
    await openCart(page)
    await next(page).click()
    expect(await said(page)).toBe('Per effettuare un ordine è necessario effettuare il login.')
    await button(page, /e-mail/)
      .first()
      .click()
    await fill(page, { email: giulia.email, password: giulia.password })
    await page.locator('#password').press('Enter')
    await next(page).waitFor()
    expect(await inApp(page, ({ state }) => state.ultima_area)).toBe('dove_siamo.html')

    await next(page).click()
    expect(await said(page)).toContain('inserire un indirizzo email e numero di cellulare')
    // The selector finds the field only if it is marked with inputWarn, so it checks as well that
    // the profile points to what is missing.
    await page.locator('.inputWarn#cellulare').fill('3331234567')
    await button(page, 'Salva le modifiche').click()
    // A profile without gaps is worth some points.
    await said(page)
    await onward(page).click()
    await next(page).waitFor()
  })
})

test('nobody comes for less than the minimum, unless the shop chooses so itself', async ({ open, backend }) => {
  openAtNoon(backend)
  const { opzioni } = backend.shop
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  // Without prices only the roll is in the cart: 9,00 €, just under the minimum of 10 €.
  await take(page)
  await openCart(page)
  await toDelivery(page, 'corriere')
  expect(await said(page)).toContain('spesa minima di 10 €')
  expect([await step(page), (await choices(page)).delivery]).toEqual(['Carrello', ''])

  Object.assign(opzioni, { consegna_default: 'corriere' })
  // The changed option reaches the page when the sheet opens again, so it is closed first.
  await page.keyboard.press('Escape')
  await openCart(page)
  await next(page).click()
  await page.locator('#radioconsegnacorriere[aria-checked=true]').waitFor()
  // Chosen by the shop, the courier is accepted at 9,00 €; as soon as she taps it herself the
  // minimum counts again and the choice is cleared.
  await page.locator('#radioconsegnacorriere').click()
  await said(page)
  expect((await choices(page)).delivery).toBe('')

  Object.assign(opzioni, { consegna_ritiro: '0' })
  await page.keyboard.press('Escape')
  await openCart(page)
  // The next tap has to wait for the option, since the step it leads to depends on it: without
  // pick-up 9,00 € do not get past Carrello, though the courier is still the default.
  await soon(async () => expect(await inApp(page, ({ isOn }) => isOn('consegna_ritiro'))).toBe(false))
  await next(page).click()
  await said(page)
  expect(await step(page)).toBe('Carrello')
})

test('times are those of the last choice, and one that is gone has to be replaced', async ({ open, backend }) => {
  openAtNoon(backend)
  const service = 'get_delivery_timeslots.php'
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await take(page, 9)
  await openCart(page)
  const slots = (...timeslots: string[]) => ({ body: JSON.stringify({ esito: true, timeslots }), times: 1 })
  const late = signal()
  backend.fault(service, { ...slots('19:00'), until: late.until })
  await toDelivery(page, 'corriere')
  // The first request must have taken the slow answer before the second fault is set up, or the
  // two could be swapped.
  await soon(() => expect(backend.called(service)).toHaveLength(1))
  backend.fault(service, slots('appena_possibile', '20:00'))
  await page.locator('#radioconsegnaritiro').click()
  const times = page.locator('#orario_ritiro option')
  await soon(async () => expect(await times.allTextContents()).toEqual(['appena possibile', '20:00']))
  late.give()
  // Nothing is to happen here, so there is nothing to wait for but time. Had the late 19:00 been
  // taken over, the check of times would fail.
  await page.waitForTimeout(200)
  expect((await choices(page)).times).toEqual(['appena_possibile', '20:00'])

  await next(page).click()
  expect(await said(page)).toBe('Seleziona il punto vendita presso cui effettuerai il ritiro')
  backend.fault(service, { status: 500, times: 1 })
  await page.locator('#scelta_pdv').selectOption('2')
  await page.getByText('Impossibile caricare i dati.').waitFor()
  await next(page).waitFor({ state: 'hidden' })
  await page.locator('#step-delivery').getByRole('button', { name: 'Riprova' }).click()
  await page.locator('#orario_ritiro').waitFor()
  // A store that has closed keeps nobody from another way.
  backend.fault(service, { body: '{"esito":false,"errorMessage":"Abbiamo chiuso"}', times: 1 })
  await page.locator('#scelta_pdv').selectOption('3')
  await page.getByText('Abbiamo chiuso').waitFor()
  await page.locator('#radioconsegnacorriere').click()
  await next(page).waitFor()
  await page.locator('#radioconsegnaritiro').click()
  await page.locator('#scelta_pdv').selectOption('2')
  await page.locator('#orario_ritiro').waitFor()
  // The requests in order, with 2 for the courier and 4 for a pick-up: the held one for the
  // courier, a pick-up without a store, store 2 failing, its retry, store 3, the courier, the
  // pick-up again with store 3 still remembered, and store 2. A request too many or with the wrong
  // store shows here.
  const asked = backend.called(service).map(({ fields }) => Object.fromEntries(fields))
  expect(asked.map(({ cart_type, store_id }) => [cart_type, store_id])).toEqual([
    ['2', ''],
    ['4', ''],
    ['4', '2'],
    ['4', '2'],
    ['4', '3'],
    ['2', ''],
    ['4', '3'],
    ['4', '2'],
  ])

  await page.locator('#orario_ritiro').selectOption({ index: 3 })
  await next(page).click()
  await soon(async () => expect(await step(page)).toBe('Pagamento'))
  // The new list lacks the time she has chosen, so going on must ask for another; the store she
  // has picked stays in the cart.
  backend.fault(service, slots('appena_possibile', '23:55'))
  await back(page)
  await soon(async () => expect((await choices(page)).times).toHaveLength(2))
  await next(page).click()
  expect(await said(page)).toBe('Scegli a che ora vuoi il tuo ordine.')
  expect([await step(page), (await cart(page)).negozio]).toEqual(['Consegna', '2'])
})

test('another window changes what is in the cart, but not who gets the order', async ({ open, backend, context }) => {
  openAtNoon(backend)
  const page = await open('web')
  await signIn(page, customers(backend)[0], 'web')
  await take(page, 9)
  await openCart(page)
  await toDelivery(page, 'ritiro')
  await page.locator('#scelta_pdv').selectOption('2')
  const other = await context.newPage()
  await other.goto(backend.web('lorvani'))
  await take(other, 9, 7)
  // 9,00 + 9,00 + 7,00 €: a pick-up adds nothing.
  await soon(async () => expect(await total(page)).toBe('25,00 €'))
  expect([await page.locator('#scelta_pdv').inputValue(), (await cart(page)).negozio]).toEqual(['2', '2'])
  await inApp(other, ({ emptyPhoneCart }) => emptyPhoneCart())
  await page.locator('.purchase-sheet').waitFor({ state: 'detached' })
})

test('a step that does not come can be asked for again, and late options change no steps', async ({
  open,
  backend,
}) => {
  openAtNoon(backend)
  const page = await open('web')
  await signIn(page, customers(backend)[0], 'web')
  await take(page, 9)
  const undo = backend.fault(/ordine_checkout_riepilogo/, { status: 500 })
  // These options are changed when the page has been opened already. They arrive while the sheet
  // is open, and the sheet keeps the steps it started with: Pagamento is still there below, and
  // goes at the next opening.
  Object.assign(backend.shop.opzioni, { pagamento: '0', valuta: '&euro;' })
  await page.locator('#icona_carrello').click()
  const retry = page.locator('.purchase-sheet').getByRole('button', { name: 'Riprova' })
  await retry.waitFor()
  expect(await next(page).count()).toBe(0)
  undo()
  backend.fault('get_delivery_settings.php', { body: 'no', times: 1 })
  await retry.click()
  // The second call proves that the retry has met the unreadable answer, before Riprova is tapped
  // once more.
  await soon(() => expect(backend.called('get_delivery_settings.php')).toHaveLength(2))
  await retry.click()
  await next(page).waitFor()
  expect(await page.locator('.breadcrumb li').allTextContents()).toEqual([
    'Carrello',
    'Consegna',
    'Pagamento',
    'Riepilogo',
  ])

  expect(await inApp(page, ({ option }) => option('valuta'))).toBe('€')

  backend.fault('dati_gruppo_opzioni.php', { body: '{"status":500,"message":"db"}' })
  await page.keyboard.press('Escape')
  await openCart(page)
  expect(await page.locator('.breadcrumb li').allTextContents()).toEqual(['Carrello', 'Consegna', 'Riepilogo'])
  // A failed answer for the options must not wipe out those the page already has.
  expect(await inApp(page, ({ isOn }) => isOn('consegna'))).toBe(true)
})

test('an address counts as outside only for the way that does not reach it', async ({ open, backend }) => {
  openAtNoon(backend)
  const [bike, locker] = backend.purchases.deliveries
  Object.assign(bike, { areas: [1] })
  Object.assign(locker, { areas: [] })
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await take(page, 9)
  await openCart(page)
  await toDelivery(page, 'corriere')
  // Goes on from Consegna to Riepilogo. Each tap waits until its step is shown, as the next one
  // acts on whatever step is open.
  const toSummary = async () => {
    await page.locator('.delivery[aria-busy=false]').waitFor()
    for (const name of ['Pagamento', 'Riepilogo']) {
      await next(page).click()
      await soon(async () => expect(await step(page)).toBe(name))
      await settled(page)
    }
  }
  const toAddress = async (way: string, strada?: string, cap = '40126') => {
    await inApp(page, ({ goToStep }) => goToStep('delivery'))
    await page.locator('.delivery[aria-busy=false]').waitFor()
    await page.locator(`#radioconsegna${way}`).click()
    // Without a street the address stays as it was typed last, which lets two ways be compared for
    // the same address.
    if (strada !== undefined) await fill(page, { indirizzo_strada: strada, indirizzo_cap: cap })
    await toSummary()
  }
  const isOutside = async () => (await choices(page)).isOutside
  await fill(page, { indirizzo_strada: 'Via che non esiste 1' })
  await toSummary()
  expect(await said(page)).toBe("L'indirizzo inserito non è corretto")
  expect(await isOutside()).toBe(true)

  // Lockers stand wherever they are.
  await toAddress('armadietto')
  expect(await isOutside()).toBe(false)
  await toAddress('bici', 'Via del Mulino Nuovo 100', '40128')
  expect(await said(page)).toBe('Indirizzo fuori dalla zona di consegna')
  expect(await isOutside()).toBe(true)
  await toAddress('bici', 'Via Zamboni 33')
  await next(page).waitFor()
  expect(await isOutside()).toBe(false)

  // What the shop has taken off its map reaches nobody.
  const areas = backend.purchases.areas.splice(0)
  await toAddress('bici')
  expect(await said(page)).toBe('Indirizzo fuori dalla zona di consegna')
  backend.purchases.areas.push(...areas)

  backend.fault('get_zones_kml.php', { status: 500, times: 1 })
  await toAddress('bici')
  await page.getByText('Verifica dei dati fallita').waitFor()
  // If the zones cannot be read the address is neither inside nor outside, and there is no way on.
  expect(await next(page).isVisible()).toBe(false)
  await toAddress('bici', '')
  await page.getByText('Dati di spedizione mancanti').waitFor()
})

test('the only store has the order, listed or not, and other ways go on while the courier is away', async ({
  open,
  backend,
}) => {
  openAtNoon(backend)
  const { negozi = [] } = backend.shop
  // Leaves one store, which neg_web takes off the list; it must be used all the same, without
  // being picked.
  negozi.splice(1)
  Object.assign(negozi[0], { neg_web: '0', nome: 'Lorvani &amp; figli' })
  const [bike, locker] = backend.purchases.deliveries
  Object.assign(bike, { price: 0, about: 'Citt&agrave; alta' })
  const service = 'get_delivery_timeslots.php'
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await take(page, 9)
  await openCart(page)
  // Lasts until closed() is called, through both the locker and the courier: the locker goes on
  // without a word of it, the courier shows the message.
  const closed = backend.fault(service, { body: '{"esito":"0","errorMessage":"Abbiamo chiuso"}' })
  await toDelivery(page, locker.alias)
  await next(page).waitFor()
  expect(await textOf(page.locator('.delivery'))).not.toContain('Abbiamo chiuso')
  // The text ends after the description: a price of 0 is not printed.
  expect(await textOf(page.locator(`#radioconsegna${bike.alias}`))).toMatch(/In bicicletta\s+Città alta$/)
  await page.locator('#radioconsegnacorriere').click()
  await page.getByText('Abbiamo chiuso').waitFor()
  closed()

  await page.locator('#radioconsegnaritiro').click()
  await page.locator('#orario_ritiro').waitFor()
  expect(await textOf(page.locator('#scelta_pdv option:checked'))).toBe('Lorvani & figli')
  expect(backend.called(service).at(-1)?.fields).toContainEqual(['store_id', '1'])
  await next(page).click()
  await soon(async () => expect(await step(page)).toBe('Pagamento'))
  await next(page).click()
  await page.locator('.purchase-summary').getByText('Lorvani & figli').waitFor()

  // Nothing is ordered from nobody.
  await inApp(page, ({ carrello_hide, state }) => {
    // Changes the page's own copy of the store, then closes the sheet; returning the result of
    // carrello_hide lets the test wait for it before the cart is opened again.
    Object.assign(state.GRUPPO?.negozi?.[0] ?? {}, { takeaway: '0' })
    return carrello_hide()
  })
  await openCart(page)
  await next(page).click()
  await page.locator('.delivery[aria-busy=false]').waitFor()
  await next(page).click()
  expect(await said(page)).toMatch(/punto di ritiro/)
  expect(await step(page)).toBe('Consegna')
})
