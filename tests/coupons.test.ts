/*
 * Runs the coupon pages in a browser against a backend object whose offers, copies and accounts
 * the tests read and change directly. A test opens an app, acts through the page, and compares
 * what is shown with the requests the backend recorded and with what its data have become. Faults
 * are laid on a service by name and must be in place before the click that sends the request; one
 * without `times` stays until its undo function is called. The last block hands each way of asking
 * to `happensOnce`, with a count taken from the backend's data and scaled so that one success adds
 * one.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import { back, button, choice, inApp, KINDS, onward, restart, said, settled, show, soon, test } from './app'
import { customers, everythingKept, signIn, signOut } from './customers'
import { happensOnce, keepsNoNames, keptEntries } from './once'

/** The panel of the tab that is in view. */
const panel = (page: Page) => page.locator('.carousel-panel:not([inert]) .tabPanel')
/**
 * Panels that are out of view are inert and left out, so a count of cards is that of one tab. Both
 * shapes of a coupon match, because the lists do not draw them alike.
 */
const cards = (page: Page) => panel(page).locator('.coupon-card, .coupon-stub')
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })

/** What the lists were asked for, each time. */
const asked = (backend: Backend, service = 'coupon_new.php') =>
  backend
    .called(service)
    .map(({ fields }) => Object.fromEntries(fields))
    .map(({ tipo, pagina = '', paginazione = '' }) => [tipo, pagina, paginazione].filter(Boolean).join(' '))

/** So many offers on the page of a category that has no other. */
function fill({ coupons: { offers } }: Backend, length: number) {
  // `known` is a filtered copy, so pushing to `offers` does not lengthen it during the loop. It is
  // used in rotation: with 3 known offers and a length of 500, i runs from 3 to 499, and the first
  // addition is a copy of known[0] with the id more3 and the name Offerta 4. The names have to
  // differ, since a test counts distinct ones. At least one offer must be on page 11 already, or
  // there is nothing to copy.
  const known = offers.filter(({ page }) => page === '11')
  for (let i = known.length; i < length; i++)
    offers.push({ ...known[i % known.length], id: `more${i}`, nome: `Offerta ${i + 1}` })
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('offers and own coupons stand in lists of their own, which know what has become of a coupon', async ({
    open,
    backend,
  }) => {
    const [giulia] = customers(backend)
    const page = await open(kind)
    await signIn(page, giulia, kind)
    await show(page, 'coupon_new_redirect.html?id=1', 'Coupon')
    const tiramisu = cards(page).filter({ hasText: 'Un tiramisù per due' })
    await tiramisu.getByText('disponibile').waitFor()
    expect(await page.getByRole('tab').allTextContents()).toEqual(['Per te', 'I tuoi', 'Usati'])
    // Two requests and their order: the categories, then part 1 of category 11. Empty fields are
    // dropped by `asked`, which is why the first entry is the bare tipo.
    expect(asked(backend)).toEqual(['categoria', 'pagina 11 1'])

    await tiramisu.click()
    await button(page, 'Lo voglio').click()
    await onward(page).waitFor()
    await back(page)
    // The list is not opened anew here. Going back to it has to be enough for the card to lose its
    // old state.
    await tiramisu.getByText('già preso').waitFor()
    await tab(page, 'I tuoi').click()
    await tiramisu.waitFor()
    await settled(page)
    expect(await cards(page).count()).toBe(2)

    // A new copy stands at the front, so this is the tiramisù. It is marked as used in the backend
    // while its code is on the screen, so the app has to find that out by itself on the way back.
    const [copy] = backend.coupons.copies
    await tiramisu.click()
    await page.locator('.till-code').waitFor()
    copy.used = Date.now()
    await back(page)
    await soon(async () => expect(await cards(page).allTextContents()).toEqual([expect.stringContaining('Il caffè')]))
    await tab(page, 'Usati').click()
    await tiramisu.getByText(/^Usato il \d\d\/\d\d\/\d{4}$/).waitFor()
  })

  test('a tab that is named by the address is read alone', async ({ open, backend }) => {
    const page = await open(kind)
    await show(page, 'coupon_globali_redirect.html?pag=1', 'Coupon')
    await panel(page).getByText('Nessun Coupon Disponibile').waitFor()
    // One entry means that the list behind the other tab was not fetched along with this one; it
    // is read when its tab is clicked.
    expect(asked(backend, 'coupon_globali.php')).toEqual(['usati 1'])
    await tab(page, 'Disponibili').click()
    await cards(page).filter({ hasText: 'Gelato da Bruna' }).getByText('3,00 € 1,50 €').waitFor()
  })
})

test('500 offers come page by page, and one page that fails is asked for again', async ({ open, backend }) => {
  fill(backend, 500)
  const page = await open('app')
  await show(page, 'coupon_new.html?id=1', 'Coupon')
  await cards(page).first().waitFor()
  const toEnd = () => panel(page).evaluate(element => element.scrollTo(0, element.scrollHeight))
  // Scrolls again on each try, because every part that arrives moves the end of the list further
  // down.
  const reach = (count: number) =>
    soon(async () => {
      await toEnd()
      expect(await cards(page).count()).toBeGreaterThanOrEqual(count)
    })
  // A first part has to be there before the fault is laid, so that the failure hits a later one
  // and the cards already shown must outlast it.
  await reach(30)
  await settled(page)
  const undo = backend.fault('coupon_new.php', { status: 500 })
  await toEnd()
  const retry = panel(page).locator('.paged-end button')
  await retry.waitFor()
  expect(await cards(page).count()).toBeGreaterThanOrEqual(30)
  undo()
  await retry.click()
  await reach(500)
  const names = await cards(page).locator('b').allTextContents()
  // `reach` asks for at least 500, which a part added twice would satisfy as well. Distinct names
  // show that none is repeated and none is left out.
  expect(new Set(names).size).toBe(500)
  expect(await panel(page).locator('.paged-end').count()).toBe(0)
})

test('at a till without a network a customer finds what she has, but nothing that she has used', async ({
  open,
  backend,
  context,
}) => {
  const [giulia] = customers(backend)
  const { coupons } = backend
  const page = await open('app')
  await signIn(page, giulia)
  // Both copies go to the front, so copy102 ends up first. The spread takes its fields from
  // whatever copy is first at that moment, hence id, offer and used are set anew. With the coupon
  // she had before, that makes three.
  for (const id of ['101', '102']) {
    const offer = coupons.offers.find(one => one.id === id)
    if (offer) coupons.copies.unshift({ ...coupons.copies[0], id: `copy${id}`, offer, used: undefined })
  }
  await show(page, 'coupon_new_assegnati.html', 'Coupon')
  await soon(async () => expect(await cards(page).count()).toBe(3))
  // Its time is up, as its page tells her.
  Object.assign(coupons.copies.find(({ id }) => id === 'copy101') ?? {}, { ends: Date.now() - 1 })
  await show(page, 'coupon_new_assegnati_dettaglio.html?id=copy101', 'Coupon')
  await page.locator('.coupon-status').getByText('Scaduto').waitFor()
  const list = () => inApp(page, async ({ seenBefore }) => JSON.stringify(await seenBefore('list')))
  // Reading the page of the expired coupon must also take it out of the kept list. This has to be
  // done before the network goes, as the list shown later comes from there.
  await soon(async () => expect(await list()).not.toContain('copy101'))
  // She has asked for the use of another one, and nobody answers.
  backend.fault('coupon_new_usa.php', { status: 500, times: 1 })
  // The use fails once, but the question about its outcome goes unanswered until `mended` is
  // called. So the app cannot tell whether the coupon was used, and has to say so.
  const mended = backend.fault('esito_richiesta.php', { gone: true })
  await show(page, 'coupon_new_assegnati_dettaglio.html?id=copy102', 'Coupon')
  await button(page, 'Usa adesso').click()
  await choice(page, 'Sì').click()
  await page.locator('.dialog input').fill('7391')
  await choice(page, 'OK').click()
  expect(await said(page)).toContain('Non è ancora arrivata nessuna risposta')

  await context.setOffline(true)
  // The restart empties the memory of the page, so what is listed from here on was stored.
  await restart(page)
  await show(page, 'coupon_new_redirect.html?id=1', 'Coupon')
  await button(page, 'Riprova').waitFor()
  await button(page, 'I miei coupon').last().click()
  // copy101 has expired and is gone. copy102 stays in spite of the request for its use, since
  // nobody has confirmed it, and is marked with "forse" below.
  await soon(async () =>
    expect(await cards(page).locator('b').allTextContents()).toEqual([
      'Margherita a 5 euro',
      'Il caffè lo offriamo noi',
    ]),
  )
  await cards(page).first().getByText('forse').waitFor()
  // Mended before the network returns, so that the app's next question about the outcome gets an
  // answer.
  mended()
  await context.setOffline(false)
  expect(await said(page)).toContain('non è successo niente')
  await panel(page).locator('.paged-end button').click()
  // The server knows better.
  await cards(page).getByText('forse').waitFor({ state: 'detached' })
  expect(await cards(page).count()).toBe(2)
  await signOut(page)
  expect(await everythingKept(page)).not.toContain('Margherita a 5')
})

test('an offer shows its price, state and time only where it has any', async ({ open, backend }) => {
  // Each row holds the fields of an offer, then the ribbon and the price expected for it. A price
  // of '0' hides the second one too, an unknown stato gives no ribbon, and numbers come as strings
  // or as numbers: '1234.5' is shown as 1.234,50 €.
  const offers = [
    [{ prezzo: '10', prezzo2: 7.5, stato: 'esaurito' }, 'esaurito', '10,00 € 7,50 €'],
    [{ prezzo: '0', prezzo2: '5', stato: 'altro' }, '', ''],
    [{ prezzo: '1234.5', prezzo2: '', stato: 'in arrivo', tempo: 'tra 2 ore' }, 'in arrivo', '1.234,50 €'],
    [{ prezzo: '', stato: 'ottenuto' }, 'già preso', ''],
  ] as const
  const coupon = offers.map(([offer], id) => ({
    id,
    nome: `<i>Coupon</i> ${id}<img src=x onerror=alert(1)>`,
    ...offer,
  }))
  backend.fault('coupon_globali.php', { body: JSON.stringify({ coupon, paginazione: 'no' }) })
  const page = await open('web')
  await show(page, 'coupon_globali.html', 'Coupon')
  await cards(page).first().waitFor()
  const shown = await cards(page).evaluateAll(all =>
    all.map(card => ['.coupon-ribbon', '.coupon-price'].map(part => card.querySelector(part)?.textContent ?? '')),
  )
  // The page puts non-breaking spaces into prices, while the table above is written with plain
  // ones.
  expect(shown.map(texts => texts.map(text => text.replaceAll('\u00a0', ' ').trim()))).toEqual(
    offers.map(([, ribbon, price]) => [ribbon, price]),
  )
  expect(await cards(page).locator('.coupon-clock').allInnerTexts()).toEqual([' tra 2 ore'])
  expect(await cards(page).locator('[onerror]').count()).toBe(0)
})

test('a code on paper is read or typed, works once, and its credit is on the card at once', async ({
  open,
  backend,
}) => {
  const [giulia] = customers(backend)
  giulia.saldo_credito = '5'
  const page = await open('app')
  await show(page, 'coupon_new_brucia_ottieni_credito.html', 'Buono')
  await button(page, /^Accedi con/)
    .first()
    .waitFor()
  await signIn(page, giulia)
  await show(page, 'coupon_new_brucia_ottieni_credito.html', 'Buono')
  const service = 'coupon_brucia_carica_credito.php'
  // The text is passed as an argument because the function runs in the browser, where variables of
  // the test do not exist. Null is a scan that read nothing.
  const scan = async (text: string | null) => {
    await page.evaluate(text => Object.assign(window.device ?? {}, { scan: () => text }), text)
    await button(page, 'Leggi codice').click()
  }
  await scan(null)
  await scan('A&B=1+%')
  expect(await said(page)).toContain('Non conosciamo questo codice')
  await button(page, 'Continua').click()
  expect(await said(page)).toContain('Manca il codice')
  // Three attempts, two requests: the empty scan sent none. The first code arrives with the signs
  // that form encoding treats specially, and the empty field is refused by the server, not by the
  // page.
  expect(backend.called(service).map(({ fields }) => Object.fromEntries(fields).codice)).toEqual(['A&B=1+%', ''])

  await page.getByLabel('Inserisci qui il tuo codice').fill('buono-10')
  // The second click must not send the code again: two requests came before, so three in all, and
  // the credit goes from 5 to 15 and no further.
  await button(page, 'Continua').dblclick()
  await page.getByText('Ti abbiamo caricato 10').waitFor()
  await soon(async () => expect(await inApp(page, ({ state }) => Number(state.DATI?.saldo_credito))).toBe(15))
  expect(backend.called(service)).toHaveLength(3)

  // A server that keeps no names has its own words for a code that comes again.
  keepsNoNames(backend)
  backend.coupons.paper['BUONO-11'] = { nome: 'Buono', credit: 1000 }
  await show(page, 'coupon_new_brucia_ottieni_credito.html', 'Buono')
  // With `cut: 0` the answer is lost. The next press then gets a refusal written by the test,
  // whose message has to be shown word for word.
  backend.fault(service, { cut: 0, times: 1 })
  await page.getByLabel('Inserisci qui il tuo codice').fill('buono-11')
  await button(page, 'Continua').click()
  expect(await said(page)).toContain('Non è arrivata nessuna risposta')
  const message = 'Hai già usato questo codice: 10 euro.'
  backend.fault(service, { body: JSON.stringify({ message, data: { esito: false } }), times: 1 })
  await button(page, 'Continua').click()
  expect(await said(page)).toBe(message)

  // Nor can anybody tell after a kill: she hears that once.
  backend.fault(service, { silent: true, times: 1 })
  await page.getByLabel('Inserisci qui il tuo codice').fill('buono-12')
  // Counted before the click, so that the restart comes after this very request has reached the
  // backend and before any answer to it.
  const asked = backend.called(service).length
  await button(page, 'Continua').click()
  await backend.waitFor(service, asked + 1)
  await restart(page)
  expect(await said(page)).toMatch(/^Coupon\s+Non è arrivata nessuna risposta/)
  // The mark has to be stored before the second restart, since it is what keeps the message from
  // coming twice.
  await soon(async () => expect(await keptEntries(page)).toMatchObject([{ isUnsure: true }]))
  await restart(page)
  await settled(page)
  expect(await page.locator('.dialog-text').count()).toBe(0)

  await show(page, 'coupon_new_brucia_ottieni_a_tempo.html', 'Coupon')
  expect(await page.locator('#content input').count()).toBe(0)
  await page.evaluate(() => Object.assign(window.device ?? {}, { scan: () => 'SPRITZ-18' }))
  await button(page, 'Leggi QRcode').click()
  await page.getByText('hai 30 minuti').waitFor()
  await onward(page).click()
  await page.locator('#home_container').waitFor()
})

test('the oldest list, and that of another platform, say what there is', async ({ open, backend }) => {
  const page = await open('web')
  const old = { nome: 'Caffè', foto: 'x.webp', manca: '3 pezzi' }
  // Keys that look like whole numbers come first in an object, in rising order, and others follow.
  // The list therefore arrives as 1, 2, b, although it is written the other way round.
  const body = JSON.stringify({
    b: { ...old, id: '3', stato: 'esaurito', prezzo: '0', sconto: '20%' },
    2: { ...old, id: '2', stato: 'usato', prezzo: '4.50', sconto: 1 },
    1: { ...old, id: '1', stato: 'nuovo', prezzo: '3', sconto: '0' },
  })
  let undo = backend.fault('coupon.php', { body: '<html>' })
  await show(page, 'coupon.html', 'Coupon')
  await button(page, 'Riprova').waitFor()
  undo()
  undo = backend.fault('coupon.php', { body })
  await button(page, 'Riprova').click()
  const tiles = page.locator('.coupon-tile:visible')
  await tiles.first().waitFor()
  const texts = async () => (await tiles.allInnerTexts()).map(text => text.replace(/\s+/g, ' ').trim())
  // A numeric sconto is an amount, so 4,50 less 1 gives 3,50; '20%' is shown as a percentage, and
  // '0' leaves the price alone. What remains is not told for a coupon that is sold out.
  expect(await texts()).toEqual([
    'Disponibile restano 3 pezzi Caffè € 3,00',
    'Usato restano 3 pezzi Caffè € 4,50 € 3,50',
    'Esaurito Caffè € 0,00 - 20 %',
  ])
  await tab(page, 'I miei coupon').click()
  expect(await texts()).toEqual(['Usato Caffè € 4,50 € 3,50'])

  undo()
  backend.fault('coupon.php', { body: 'null' })
  await show(page, 'coupon.html', 'Coupon')
  await page.getByText('nessun coupon..').filter({ visible: true }).waitFor()

  const list = [
    { nome: 'Un calice', tempo: '2 giorni' },
    { nome: 'Un altro', tempo: '', img: { src: 'x.webp' } },
  ]
  // An empty tempo means expired, and img may be an object with a src instead of a string.
  undo = backend.fault('out/coupons/assigned', { body: JSON.stringify({ data: { list } }) })
  await show(page, 'external_platform_coupons_list.html', 'Coupon')
  const outside = page.locator('.coupon-stub')
  await outside.first().waitFor()
  expect(await outside.allInnerTexts()).toEqual([
    expect.stringMatching(/Un calice\s+tempo rimasto: 2 giorni/i),
    expect.stringMatching(/Un altro\s+Il coupon è scaduto/),
  ])
})

const of = ({ accounts }: Backend, name: string) => accounts.find(({ nome }) => nome === name)

describe.concurrent('whatever becomes of the answer,', () => {
  happensOnce('a code on paper', {
    service: 'coupon_brucia_carica_credito.php',
    by: 'Giulia',
    async ask(page, backend) {
      const { paper } = backend.coupons
      // Each ask adds a key to `paper` and so gets a code of its own: with two codes there it is
      // BUONO-12, and BUONO-13 the next time.
      const code = `BUONO-1${Object.keys(paper).length}`
      paper[code] = { nome: 'Buono', credit: 1000 }
      await show(page, 'coupon_new_brucia_ottieni_credito.html')
      await page.getByLabel('Inserisci qui il tuo codice').fill(code)
      await button(page, 'Continua').click()
    },
    // She starts with 18.5 and a code adds 10, so 28.5 counts as 1 and 38.5 as 2.
    count: backend => (Number(of(backend, 'Giulia')?.saldo_credito) - 18.5) / 10,
    told: 'Ti abbiamo caricato 10',
  })

  const codes = ['GLICINE', 'PORTICO15']
  // Also tells `ask` which code comes next: with none redeemed it types GLICINE, with one
  // PORTICO15. There is no third.
  const redeemed = ({ coupons: { copies } }: Backend) => copies.filter(({ offer }) => codes.includes(offer.id)).length
  happensOnce('a code that brings a coupon', {
    service: 'out/coupons/redeem',
    by: 'Giulia',
    async ask(page, backend) {
      await inApp(page, ({ apri_remoto }) => apri_remoto('regali.html'))
      await page.getByText('Riscatta un buono').click()
      await page.locator('input.code').fill(codes[redeemed(backend)])
      await button(page, 'Riscatta').click()
    },
    count: redeemed,
    told: /Il coupon è tuo|Il 15% sotto i portici/,
  })

  happensOnce('a friend’s code', {
    service: 'out/customer/bring-a-friend/referral',
    by: 'Marco',
    async ask(page) {
      await show(page, 'bring_a_friend.html')
      await button(page, /Ti ha portato qualcuno/).click()
      await page.locator('input.code').last().fill('GIULIA-1001')
      await button(page, 'Applica').click()
    },
    // Marco starts with 1315 points and gets 50 for the code, so 1365 counts as 1.
    count: backend => (Number(of(backend, 'Marco')?.saldo_punti) - 1315) / 50,
    told: '50 per Giulia',
    isUnique: true,
  })
})
