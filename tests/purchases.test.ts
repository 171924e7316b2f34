/*
 * Runs the order pages of the app against a backend that each test can change: the order list, the
 * notes, the rider's map and the way in from a push. A test alters the backend's order objects or
 * shop options, drives the page as a customer would, then checks both the screen and what the
 * backend received. Faults set on a service hold, spoil or drop its answers, which is how the
 * tests reach the moments between sending a note and knowing that it arrived. Many expectations
 * lean on the last order in the backend's list being the one behind the id ultimo_ordine.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import {
  test as appTest,
  back,
  button,
  choice,
  inApp,
  KINDS,
  restart,
  said,
  settled,
  show,
  signal,
  soon,
  textOf,
  urls,
} from './app'
import { customers, signIn, signOut } from './customers'
import { happensOnce, keepsNoNames } from './once'

/**
 * The tests declared through this one run with that shop. The shared check further down does not
 * use it, so it names the shop again.
 */
const test = appTest.extend({ shop: 'lorvani' })

/**
 * One string serves to set faults, to read the recorded calls and to wait for them, so these stay
 * about the same requests.
 */
const NOTE = 'ordine_web.php?tipo=nota'

const cards = (page: Page) => page.locator('.purchases-card')
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click()
const notes = (page: Page) => page.locator('.note-bubble')
const failed = (page: Page) => button(page, 'Invio non riuscito')
const field = (page: Page) => page.locator('#aggiungi_nota')
/**
 * Returns after the click without waiting for an answer, so a test can write a second note while
 * the first is still on its way.
 */
const write = async (page: Page, text: string) => {
  await field(page).fill(text)
  await button(page, 'Invia').click()
}
/** The orders of the customer who signs in here, the latest last. */
const ordersOf = (backend: Backend) =>
  backend.purchases.list.filter(({ customer }) => customer === customers(backend)[0].id)
/**
 * Each recorded call becomes an object of its form fields. If a field came twice in one call, the
 * last value would win.
 */
const asked = ({ called }: Backend, tipo: string) =>
  called(`ordine_web.php?tipo=${tipo}`).map(({ fields }) => Object.fromEntries(fields))

/**
 * Waits for a first bubble, so the order needs at least one note from the start. Only after that
 * wait does counting the bubbles give a usable number.
 */
async function toNotes(page: Page, backend: Backend) {
  await signIn(page, customers(backend)[0])
  await show(page, 'ordini_dettaglio.html?id=ultimo_ordine', 'Ordine')
  await tab(page, 'Note')
  await notes(page).first().waitFor()
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a customer finds her orders, and what was in each', async ({ open, backend }) => {
    const list = ordersOf(backend)
    const latest = list[list.length - 1]
    // Amounts are in cents: 123450 is expected as 1.234,50 € on the card, and 3 portions at 250
    // make 750, shown as 7,50 €. They are set before the page opens, so that it reads them.
    latest.total = 123_450
    latest.lines = [{ ...latest.lines[0], quantity: 3, price: 250, choice: '+ miele' }]
    const page = await open(kind)
    await show(page, 'ordini.html', 'I miei ordini')
    await page.getByText('Accedi per vedere').waitFor()
    await button(page, 'Accedi con la tua e-mail').click()
    // The sign-in page lies on top of the orders page, which is why the list can come up by itself
    // once she is signed in.
    await soon(async () => expect(await urls(page)).toMatch(/ordini\.html login\.html/))
    const { email, password } = customers(backend)[0]
    // The web version starts anew, which ends the script.
    await inApp(page, ({ login }, typed) => void login(typed), { email, password }).catch(() => {})
    await cards(page).first().waitFor()

    await show(page, 'ordini_redirect.html?id=ultimo_ordine', 'I miei ordini')
    await cards(page).first().waitFor()
    expect(await textOf(cards(page).first())).toMatch(/N° \d+\s+Ordine del [\d/: ]+\s+CONSEGNATO\s+1\.234,50 €$/)
    // Reaching the bottom makes the list fetch the rest. Exactly one request may carry
    // paginazione, so scrolling must not ask for the same portion twice.
    await page.locator('#page-scroller').evaluate(area => area.scrollTo(0, area.scrollHeight))
    await soon(async () => expect(await cards(page).count()).toBe(list.length))
    expect(asked(backend, 'elenco').filter(({ paginazione }) => paginazione)).toHaveLength(1)

    await cards(page).first().click()
    const item = page.locator('.purchases-order li button')
    expect(await textOf(item)).toBe(`${latest.lines[0].name}\n+ miele\n3x\n7,50 €`)
    // textContent gives the text as it stands in the document, whatever CSS does to its letters.
    expect(await page.locator('#stato-ordine').textContent()).toBe('Consegnato')
    await tab(page, 'Stato')
    await settled(page)
    expect(await page.locator('.purchases-history b').allTextContents()).toEqual([
      'Ricevuto',
      'In preparazione',
      'In consegna',
      'Consegnato',
    ])
    // Coming back must show the whole list again, including what was added by scrolling, and not
    // just the first portion.
    await back(page)
    await cards(page).last().waitFor()
    expect(await cards(page).count()).toBe(list.length)
  })
})

test.concurrent('notes go out side by side, and one that fails can be sent again or taken back', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await toNotes(page, backend)
  // With nothing written, the press only puts the cursor in the field. That no request goes out is
  // covered by the count of three calls below: two notes and one retry.
  await button(page, 'Invia').click()
  expect(await field(page).evaluate(one => one === document.activeElement)).toBe(true)
  await page.evaluate(() => window.device?.fire('keyboardWillShow', { keyboardHeight: 300 }))
  await soon(async () => {
    // A keyboard of 300 leaves 844 - 300 = 544 pixels, and the lower edge of the button has to lie
    // within them.
    const { y = 0, height = 0 } = (await button(page, 'Invia').boundingBox()) ?? {}
    expect(y + height).toBeLessThanOrEqual(844 - 300)
  })
  // Bubbles count from zero, so the number of those already there is also the index of the first
  // new one.
  const before = await notes(page).count()
  // Line breaks, markup, an ampersand, a percent sign and a curly apostrophe must reach both the
  // bubble and the backend unchanged.
  const text = 'Prima riga\n<b>e</b> un altro & poi\n50% l’ultimo'
  const answer = signal()
  // Only the first note meets this fault, and its answer is held until the signal. The second can
  // thus arrive while the first is pending, and a pending note must not yet look failed.
  backend.fault(NOTE, { body: 'errore', until: answer.until, times: 1 })
  await write(page, text)
  await write(page, 'Grazie!')
  await soon(() => expect(ordersOf(backend).at(-1)?.notes.at(-1)?.text).toBe('Grazie!'))
  expect(await failed(page).count()).toBe(0)
  answer.give()
  await failed(page).waitFor()
  expect(await notes(page).nth(before).locator('p').innerText()).toBe(text)

  // Escape closes the choices without sending or deleting, so the failed note is still there to be
  // clicked again.
  await failed(page).click()
  await page.keyboard.press('Escape')
  await failed(page).click()
  await choice(page, 'Riprova').click()
  // Sent again, the first note now stands after the second in the backend, since it arrives later.
  await soon(() => expect(ordersOf(backend).at(-1)?.notes.at(-1)?.text).toBe(text))
  await failed(page).waitFor({ state: 'detached' })
  // It is for the order that she sees, whatever is the latest by now.
  expect(asked(backend, 'nota').map(({ dettaglio }) => dettaglio)).toEqual(Array(3).fill('2339'))

  backend.fault(NOTE, { gone: true, times: 5 })
  await write(page, 'Non più')
  await failed(page).click()
  await choice(page, 'Elimina').click()
  // Two notes were sent and stay; the deleted third leaves no bubble, hence before + 2.
  await soon(async () => expect(await notes(page).count()).toBe(before + 2))
})

test.concurrent('no lost answer and no kill sends a note twice, or loses one', async ({ open, backend }) => {
  const page = await open('app')
  await toNotes(page, backend)
  // Gives the texts of the notes on the last order, without the one that it has from the start.
  const had = () =>
    backend.purchases.list
      .at(-1)
      ?.notes.map(({ text }) => text)
      .slice(1)
  const isSent = () => page.locator('.note-bubble.open').waitFor({ state: 'detached' })
  // The note arrives but its answer is lost, so the app has to find out in another way whether to
  // send it again. A blind retry would show up as an extra entry in the list checked below.
  backend.fault(NOTE, { cut: 0, times: 1 })
  await write(page, 'Arrivata')
  await isSent()
  // Where only the list of notes can tell, the same text twice is two notes.
  const mended = keepsNoNames(backend)
  backend.fault(NOTE, { cut: 0, times: 1 })
  await write(page, 'Arrivata')
  await isSent()
  mended()
  expect(had()).toEqual(['Arrivata', 'Arrivata'])

  // One gets through, the other does not, and the third is not sent yet.
  let undo = backend.fault(NOTE, { until: new Promise(() => {}), times: 1 })
  // This note is stored, but the promise behind its answer never resolves, so the app is closed
  // without knowing the outcome.
  await write(page, 'Di corsa')
  await soon(() => expect(had()).toContain('Di corsa'))
  undo()
  undo = backend.fault(NOTE, { silent: true })
  // The number of calls so far is needed to wait for exactly the next one, which proves that the
  // request left before the app is closed.
  const { length } = backend.called(NOTE)
  await write(page, 'Perduta')
  await backend.waitFor(NOTE, length + 1)
  await field(page).fill('A metà')
  // Leaves the page a moment with the half-written text, which must still be in the field after
  // the restart.
  await page.waitForTimeout(200)
  // Lifted before the restart, so that the new start can ask the service what became of the two
  // notes.
  undo()
  await restart(page)
  // Either message may come first, so the two are sorted before they are compared.
  const told = [await said(page), await said(page)].sort()
  expect(told).toEqual([expect.stringMatching(/ha ricevuto la tua nota/), expect.stringMatching(/non è arrivata/)])
  await show(page, 'ordini_dettaglio.html?id=ultimo_ordine', 'Ordine')
  await tab(page, 'Note')
  await failed(page).waitFor()
  // Only the lost note may still be open. The one that had arrived must appear once, not both as
  // stored and as pending.
  expect(await page.locator('.note-bubble.open p').allTextContents()).toEqual(['Perduta'])
  expect(await notes(page).filter({ hasText: 'Di corsa' }).count()).toBe(1)
  expect(await field(page).inputValue()).toBe('A metà')
  await failed(page).click()
  await choice(page, 'Riprova').click()
  await soon(() => expect(had()).toEqual(['Arrivata', 'Arrivata', 'Di corsa', 'Perduta']))

  await back(page)
  await signOut(page)
  await toNotes(page, backend)
  // The same customer signs in again and finds the field empty: a draft outlives a restart, but
  // not a sign-out.
  expect(await field(page).inputValue()).toBe('')
})

happensOnce('a note about an order', {
  shop: 'lorvani',
  service: NOTE,
  by: 'Giulia',
  // Waits for the open bubble first. Waiting only for its absence could succeed at once, before
  // the note had even appeared.
  async ask(page) {
    await show(page, 'ordini_dettaglio.html?id=ultimo_ordine', 'Ordine')
    await tab(page, 'Note')
    await write(page, 'Suonate piano')
    await page.locator('.note-bubble.open').waitFor()
    await page.locator('.note-bubble.open').waitFor({ state: 'detached' })
  },
  count: backend => ordersOf(backend).at(-1)?.notes.length ?? 0,
  told: /ha ricevuto la tua nota|Suonate piano/,
})

test.concurrent('the rider is followed while an order is on its way', async ({ open, backend }) => {
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  const latest = ordersOf(backend).at(-1)
  // The backend gets the option for its answers. The app is already running with what it loaded,
  // so its state is changed separately below.
  Object.assign(backend.shop.opzioni, { abilita_tracciatura_fattorini: '1' })
  // The colour is checked further down on the ring: hex b0, 00 and 20 are 176, 0 and 32.
  const options = { abilita_tracciatura_fattorini: '1', colore_app_titolo: 'b00020' }
  await inApp(page, ({ state }, options) => Object.assign(state.GRUPPO?.opzioni ?? {}, options), options)
  // Each call adds an answer without undoing the one before, and the test relies on the newest
  // being given.
  const position = (answer: object) => backend.fault('ordine_recupera_posizione.php', { body: JSON.stringify(answer) })
  // Has to come before the order page opens, so that the page's timer runs on this clock and moves
  // only with runFor.
  await page.clock.install()

  // The order can be read without a rider.
  backend.fault('ordine_recupera_posizione.php', { gone: true })
  await show(page, `ordini_dettaglio.html?id=${latest?.id}`, 'Ordine')
  await page.locator('#stato-ordine').waitFor()
  const box = page.locator('#mappaContainer')
  const posizione = { lat: '44.4990', lon: '11.3450', ultimoAggiornamento: '2026-12-20 14:05' }
  position({ esito: true, posizione, consegna: { ritardo: false, mancante: 30, passato: 10, totale: 40 } })
  await page.clock.runFor(5_000)
  await box.getByText('Ultimo aggiornamento : 20/12/2026 alle 14:05').waitFor()
  await box.getByText('30 min').waitFor()
  expect(await box.locator('svg').evaluate(ring => getComputedStyle(ring).color)).toBe('rgb(176, 0, 32)')
  const rider = page.locator('[title=Rider]')
  await rider.waitFor()

  // The marker goes but the map stays, and the text sent along replaces the name of the state.
  position({ esito: true, nascondiMarkerFattorino: true, posizione, stato: 'Quasi da te' })
  await page.clock.runFor(5_000)
  await page.getByText('Quasi da te').waitFor()
  await rider.waitFor({ state: 'hidden' })
  // A negative answer ends the tracking: the map is removed, while the state that came with it is
  // still shown.
  position({ esito: false, stato: 'Consegnato' })
  await page.clock.runFor(5_000)
  await box.waitFor({ state: 'detached' })
  expect(await page.locator('#stato-ordine').textContent()).toBe('Consegnato')

  await back(page)
  const { length } = backend.called('ordine_recupera_posizione.php')
  // Twenty seconds are four of the steps used above, so a timer left running after the page closed
  // would add calls.
  await page.clock.runFor(20_000)
  expect(backend.called('ordine_recupera_posizione.php')).toHaveLength(length)
})

test.concurrent('a push leads to its order, whose state is that of now; without notes there are two tabs', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await inApp(page, ({ state }) => Object.assign(state.GRUPPO?.opzioni ?? {}, { disableNotes: 1 }))
  const purchase = ordersOf(backend)[3]
  // Placed now and due in an hour, the order counts as received. Moving due to the present later
  // makes it delivered, which the page learns on resume.
  Object.assign(purchase, { time: Date.now(), due: Date.now() + 3_600_000 })
  const id = String(purchase.id)
  await show(page, `ordini.html?push_id_ordine=${id}`, 'Avviso')
  await page.locator('#stato-ordine').waitFor()
  expect(await page.getByRole('tab').allTextContents()).toEqual(['Dettaglio', 'Stato'])
  expect(await page.locator('#briciola_label').textContent()).toBe(`ORDINE ${id}`)
  // The order opens straight from the push: the list is never requested, though its address is the
  // one that stays above the home.
  expect([asked(backend, 'elenco').length, await urls(page)]).toEqual([0, `home.html ordini.html?push_id_ordine=${id}`])
  expect(await page.locator('#stato-ordine').textContent()).toBe('Ricevuto')
  purchase.due = Date.now()
  await page.evaluate(() => window.device?.fire('resume'))
  await soon(async () => expect(await page.locator('#stato-ordine').textContent()).toBe('Consegnato'))

  await show(page, 'ordini_dettaglio.html?id=1', 'Ordine')
  await page.locator('.nothing').waitFor()
})

test.concurrent('where one list has all orders, those from the shop windows are in it', async ({ open, backend }) => {
  // The filter behind ordersOf makes a new array, so reversing it leaves the backend's list in
  // order. The order objects are shared, so setting time does change the backend.
  const [latest, before] = ordersOf(backend).reverse()
  latest.time = Date.now()
  Object.assign(backend.shop.opzioni, { useNewSelforderUx: '1' })
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await show(page, 'ordini.html', 'I miei ordini')
  const orders = page.locator('.orders .order-number')
  await orders.first().waitFor()
  expect(await orders.allTextContents()).toEqual(expect.arrayContaining([`#${latest.id}`, `#${before.id}`]))
  await back(page)
  await show(page, 'ordini_dettaglio.html?id=ultimo_ordine', 'Ordine')
  const shown = page.locator('.order-detail')
  await shown.getByText(`#${latest.id}`).waitFor()
  for (const text of [latest.lines[0].name, latest.payment]) expect(await textOf(shown)).toContain(text)
})
