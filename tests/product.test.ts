/*
 * Drives the product page of a shop in the browser, from choosing a form or extras of a product to
 * the line that this leaves in the cart. The tests act through the labels and buttons a customer
 * sees, then compare the text on screen with the cart in the program's own state. The describe
 * block runs once for each entry of KINDS, whose ways of going back differ, while the last two
 * tests open just the app. Where a slow or failing answer is needed, the test stages it at the
 * backend that it is handed.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import {
  test as appTest,
  back,
  button,
  heading,
  inApp,
  KINDS,
  type Kind,
  settled,
  show,
  signal,
  soon,
  textOf,
  urls,
} from './app'
import { customers, signIn } from './customers'

const test = appTest.extend({ shop: 'lorvani' })

const cart = (page: Page) => inApp(page, ({ state }) => state.CARRELLO)
const bar = (page: Page) => page.locator('.ware-order')
/**
 * Runs of whitespace, non-breaking spaces among them, become one plain space, so an expected text
 * can be typed as '27,90 € 24,90 €'.
 */
const price = async (page: Page) => (await textOf(bar(page).locator('p[role=status]'))).replace(/\s+/g, ' ')
const order = (page: Page) => button(page, 'Ordina').click()
const picker = (page: Page) => page.locator('#carrello .attribute-list')
const total = async (page: Page) => textOf(page.locator('#attributi_prodotto_totale'))
/** The arrow on screen lies under what covers the page. */
const uncover = (page: Page, kind: Kind) => (kind === 'app' ? back(page) : settled(page).then(() => page.goBack()))
const closed = (page: Page) => page.locator('#carrello').waitFor({ state: 'detached' })

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('the chosen form of a product gives its price, words and pictures, and goes into the cart', async ({ open }) => {
    const page = await open(kind)
    await show(page, 'vetrina.html?id=1', 'La bottega')
    await button(page, 'Parmigiano Reggiano, 24 mesi, 300 g').click()
    await heading(page, 'Parmigiano Reggiano')
    expect(await price(page)).toBe('6,90 €')
    await page.getByLabel('Formato').selectOption('1 kg')
    expect(await price(page)).toBe('21,90 €')
    await page.getByLabel('Stagionatura').selectOption('60 mesi')
    expect(await page.getByLabel('Formato').count()).toBe(0)
    await page.getByText('Cinque anni di pazienza').waitFor()

    await page.getByLabel('Stagionatura').selectOption('36 mesi')
    expect(await page.getByLabel('Formato').inputValue()).toBe('300 g')
    // A second choice of the same form finds its list price still there.
    for (const form of ['1 kg', '300 g', '1 kg']) await page.getByLabel('Formato').selectOption(form)
    expect(await price(page)).toBe('27,90 € 24,90 €')
    // The quantity is still 1, so this tap must change nothing; force sends it without waiting for
    // the button to be enabled. The + then makes it 2, hence 2 × 27,90 = 55,80 and 2 × 24,90 =
    // 49,80.
    await button(page, '−').click({ force: true })
    await button(page, '+').click()
    expect(await price(page)).toBe('55,80 € 49,80 €')
    await page.locator('.ware-pictures button').first().click()
    await page.locator('#zoom_gallery img').first().waitFor()
    await uncover(page, kind)
    await closed(page)

    // A double tap must add the product once: toMatchObject wants arrays of equal length, so a
    // second line would fail the check below, and a quantity of 4 would miss the total of 49.8.
    await button(page, 'Ordina').dblclick()
    await page.locator('.shop-window').waitFor()
    expect(await urls(page)).toBe('home.html vetrina.html?id=1')
    expect(await cart(page)).toMatchObject({
      totale: 49.8,
      prodotti: [{ id: '1101-4', prezzo: 24.9, qnt: 2, img: expect.stringContaining('parmigiano-scaglie') }],
    })
  })

  test('a product with attributes asks for them first, and a line is edited from the checkout', async ({
    open,
    backend,
  }) => {
    backend.shop.opzioni.useAdvancedVariationPicker = ''
    const page = await open(kind)
    await show(page, 'vetrina_prodotto.html?vetrina_id=2&id=2101', 'Dettaglio')
    await button(page, '+').click()
    const late = signal()
    // The answer is held until give() is called, which leaves time to see the button disabled, and
    // then is a 500. With times at 1 the fault is used up, so Riprova gets the real attributes.
    backend.fault('attributi.php', { status: 500, until: late.until, times: 1 })
    await order(page)
    const confirm = button(page, 'Aggiungi al carrello')
    expect(await confirm.isDisabled()).toBe(true)
    late.give()
    await picker(page).getByRole('button', { name: 'Riprova' }).click()
    // What is added can be taken back, but nothing be left out yet.
    await button(page, '+ stracchino').click()
    await button(page, '+ stracchino').click()
    expect(await total(page)).toBe('7,70 €')
    // One tap on − takes back all that the two on + have added, 1,20 € in sum: 6,50 € is the price
    // without extras.
    await button(page, '− stracchino').click()
    expect(await total(page)).toBe('6,50 €')
    expect(await picker(page).getByRole('button', { name: '−' }).count()).toBe(0)
    await button(page, '+ rucola').click()
    await confirm.dblclick()
    await closed(page)
    await soon(async () => expect(await urls(page)).toBe('home.html'))
    const [line] = (await cart(page)).prodotti
    // Two pieces at 6,50 + 0,60 for the rucola make 14,20.
    expect(await cart(page)).toMatchObject({ totale: 14.2, battute: 1, negozio_forzato: '1' })
    expect(line).toMatchObject({ qnt: 2, prezzo_attributi: 0.6 })

    await page.locator('#icona_carrello').click()
    const edit = button(page, 'Modifica Crudo e burrata')
    await edit.click()
    await picker(page).locator('.add').getByText('rucola').waitFor()
    // 6,50 + 0,60 − 0,80 = 6,30. Leaving the picker by going back must drop this, so the edit
    // below starts from the rucola alone and ends at 2 × (6,50 − 0,80) = 11,40.
    await button(page, '− formaggio').click()
    expect(await total(page)).toBe('6,30 €')
    // She thinks better of it.
    await uncover(page, kind)
    await edit.click()
    await button(page, '− rucola').click()
    await button(page, '− formaggio').click()
    await button(page, 'Modifica').click()
    await edit.waitFor()
    await soon(async () => expect(await textOf(page.locator('#carrello_totale'))).toBe('11,40 €'))
    expect((await cart(page)).prodotti).toMatchObject([{ prezzo_attributi: -0.8, qnt: 2 }])
  })
})

test('with headings, what is in a product stands before what can come to it', async ({ open }) => {
  const page = await open('app')
  await show(page, 'vetrina_prodotto.html?vetrina_id=2&id=2101', 'Dettaglio')
  await order(page)
  await picker(page).locator('li').first().waitFor()
  expect(await picker(page).locator('h3, h4').allInnerTexts()).toEqual([
    'MODIFICA INGREDIENTI',
    'AGGIUNGI INGREDIENTI',
    'Pane',
    'Formaggi',
    'Verdure',
    'Salse',
  ])
  await button(page, '− formaggio').click()
  expect(await textOf(picker(page).locator('.rem .attribute-price'))).toBe('- 0,80 €')
  await button(page, '+ stracchino').click()
  // In this picker a second tap on the same + takes the extra out again, so the formaggio left out
  // is all that counts at the end: −0,80.
  await button(page, '+ stracchino').click()
  expect(await picker(page).getByRole('button', { name: '− stracchino' }).count()).toBe(0)
  await button(page, 'Conferma').click()
  await closed(page)
  expect((await cart(page)).prodotti).toMatchObject([{ prezzo_attributi: -0.8, attributi: '1' }])
})

test('the shop says what its product pages show, and whom it has offers for', async ({ open, backend }) => {
  const [giulia] = customers(backend)
  const { opzioni } = backend.shop
  const page = await open('app')
  const look = async (address = 'vetrina_prodotto.html?vetrina_id=1&id=1102') => {
    await show(page, address, 'Dettaglio')
    await heading(page, 'Pecorino di fossa')
    await settled(page)
    return (await textOf(bar(page))).replace(/\s+/g, ' ')
  }
  // The .+ leaves the end of the offer open. The list price stays at 8,90 € in both cases, while
  // the card lowers the price to pay from 7,90 € to 6,90 €.
  expect(await look()).toMatch(/^Appena tornato fino al: .+ 8,90 € 7,90 € Ordina$/)
  await signIn(page, giulia)
  expect(await look()).toMatch(/^Appena tornato \(card\) fino al: .+ 8,90 € 6,90 € Ordina$/)
  // The cart and the orders name no shop window, and one may be gone.
  for (const more of ['', '&vetrina_id=99'])
    expect(await look(`vetrina_prodotto.html?id=1102${more}`)).toContain('6,90')

  // This changes the copy of the options that the page holds; the check of opzioni further down
  // shows that the backend still says '1'.
  await inApp(page, ({ state }) => Object.assign(state.GRUPPO?.opzioni ?? {}, { prodotti_ordinabili: '2' }))
  expect(await look()).toMatch(/6,90 €$/)
  expect(await page.locator('.ware-page .stepper').count()).toBe(0)
  await inApp(page, ({ state }) => Object.assign(state.GRUPPO?.opzioni ?? {}, { nascondi_prezzi: '1' }))
  await show(page, 'vetrina_prodotto.html?id=1102')
  await heading(page, 'Pecorino di fossa')
  expect(await bar(page).count()).toBe(0)
  expect(opzioni.prodotti_ordinabili).toBe('1')

  await show(page, 'vetrina_prodotto.html?id=9999', 'Dettaglio')
  await page.getByText("Questo prodotto non c'è più.").waitFor()
})
