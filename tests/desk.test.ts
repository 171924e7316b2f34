/*
 * Plays an operator at the shop's desk who finds a customer's card, tops it up and charges it,
 * mostly to prove that money moves exactly once. The helpers walk from the search for a card
 * through amount, method and PIN to the result, and ended leads back home, where the next
 * operation can start. Faults set on the backend make requests or answers go missing, and the
 * tests then compare what the operator is told with the balance on the server. Accounts are the
 * backend's own objects, so their balances can be read directly after an operation. The last test
 * covers the PIN an account asks for at the start, over which nothing may open.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import type { Account } from '../backend/people/accounts'
import {
  back,
  button,
  home,
  inApp,
  KINDS,
  type Kind,
  onward,
  restart,
  said,
  settled,
  show,
  soon,
  test,
  textOf,
  urls,
} from './app'
import { signIn, signOut } from './customers'
import { happensOnce, keepsNoNames } from './once'

/**
 * Returns the account object the backend itself works on, so that a balance read later is the
 * current one. The cast hides a name that does not exist, which then shows as undefined at the
 * first use.
 */
const named = ({ accounts }: Backend, name: string) => accounts.find(({ nome }) => nome === name) as Account

/** Opens a page of the desk as the server's links do. */
const desk = (page: Page, url: string) => inApp(page, ({ apri_remoto }, url) => apri_remoto(url), url)

/** Goes on with a card to a page of the desk. */
async function withCard(page: Page, next: string, card: string, more = '') {
  // The next page is given without its ending. Whatever is in more lands directly behind it in the
  // same query, so it has to begin with an ampersand.
  await desk(page, `cerca_per_card.html?pagSuccessiva=${next}.html${more}`)
  await page.locator('#card').fill(card)
  await page.keyboard.press('Enter')
}

/** What has come of an operation. */
async function ended(page: Page) {
  // Read before going on, as the result is gone after that. Waiting for home also checks that
  // every finished operation leads there.
  const text = await textOf(page.locator('.result .descrizione'))
  await onward(page).click()
  await home(page)
  return text
}

async function pay(page: Page, { codice_chiaro, pin }: Account, amount: string, method: string) {
  await withCard(page, 'pagamento_importo', codice_chiaro)
  // Digits are typed one by one because the field moves them in as cents: 500 becomes 5.00 and
  // 1000 becomes 10.00.
  await page.locator('#importo').pressSequentially(amount)
  await page.keyboard.press('Enter')
  // The attribute in the selector makes the click wait until the method is really on offer, which
  // depends on the amount and the card's balance.
  await page.locator(`#${method}[aria-disabled=false]`).click()
  await page.locator('#pin').fill(pin)
  await page.keyboard.press('Enter')
}

/**
 * Stops after pressing the button and does not look at the outcome, because callers expect a
 * result in some cases and a message in others. Unlike a payment, it takes no PIN.
 */
const topUp = async (page: Page, { codice_chiaro }: Account, amount: string) => {
  await withCard(page, 'card_ricarica', codice_chiaro)
  await page.locator('#importo').pressSequentially(amount)
  await button(page, 'Effettua Ricarica').click()
}

async function atTheDesk(open: (kind: Kind) => Promise<Page>, backend: Backend, kind: Kind = 'app') {
  const page = await open(kind)
  await signIn(page, named(backend, 'Marta'), kind)
  // Only the app shows a page with this button after signing in.
  if (kind === 'app') await page.getByRole('button', { name: 'Vai alla home' }).click()
  // The shop has other things for her than for its guests.
  await button(page, 'Incassa').waitFor()
  return page
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a card is activated, topped up and charged in every way', async ({ open, backend }) => {
    const page = await atTheDesk(open, backend, kind)
    // Looked up by its state before the activation. The reference stays good afterwards, when the
    // state may no longer match.
    const nadia = backend.accounts.find(({ stato }) => stato === 'card') as Account
    await withCard(page, 'card_attiva', nadia.codice_chiaro, '&tipo=attiva')
    await page.locator('#nome').fill('Nadia')
    await page.locator('#cognome').fill('Bo')
    await button(page, 'Attiva Card').click()
    // A surname of two letters is refused, and the second of the messages has to show that.
    expect(await page.locator('.problem').nth(1).isVisible()).toBe(true)
    // The markup has to come through as text, both in the result here and in the list of movements
    // at the end.
    await page.locator('#cognome').fill('<i>Bosi</i>')
    await button(page, 'Attiva Card').click()
    expect(await ended(page)).toContain('Nadia <i>Bosi</i>')

    // These digits mean 0,99, which is less than the minimum of 1,00.
    await topUp(page, nadia, '99')
    await page.getByText('Scrivi almeno 1,00.').waitFor()
    // The field still holds 99, so the two further digits make it 9901, which is 99,01.
    await page.locator('#importo').pressSequentially('01')
    await button(page, 'Effettua Ricarica').click()
    expect(await ended(page)).toContain('99,01 €')
    await withCard(page, 'carica_manuale_credito', nadia.codice_chiaro)
    await page.locator('#importo').pressSequentially('1000')
    await button(page, 'Effettua Transazione').click()
    expect(await ended(page)).toContain('10,00 Brezo+')

    // The ways to pay run one after the other on the same card, so each one starts from the
    // balances that the last one has left.
    for (const [method, text] of [
      ['euro_contanti', '10,00 € in contanti'],
      ['credito_alternativo', '2,00 € in Brezo+ e 8,00 € dal credito della card'],
      ['euro_da_card', '10,00 € dal credito della card'],
      ['credito_alt_contanti', '2,00 € in Brezo+ e 8,00 € in contanti'],
    ] as const) {
      await pay(page, nadia, '1000', method)
      expect(await ended(page)).toContain(text)
    }
    // The credit was 99,01 and has lost 8,00 and 10,00, which leaves 81,01. The other credit was
    // 10,00 and has lost 2,00 twice, which leaves 6,00. Payment in cash touches neither.
    expect(nadia).toMatchObject({ saldo_credito: '81.01', saldo_credito_alt: '6.00' })

    await restart(page)
    await show(page, 'transazioni_operatore.html')
    await page.getByText('Devi a Tarvello 129,51 €').waitFor()
    await page.getByText('Tot.: 16').first().waitFor()
    // Customers are named by themselves: what they are called is text.
    expect(await page.locator('.card-movement').first().innerText()).toContain('Nadia <i>Bosi</i>, card n.')
  })
})

describe.concurrent('at the counter', () => {
  test('a customer is found by her name, and shows her balances with her PIN', async ({ open, backend }) => {
    const page = await atTheDesk(open, backend)
    const giulia = named(backend, 'Giulia')
    await desk(page, 'cerca_card_per_nome_cognome.html?pagSuccessiva=card_ricarica.html')
    await page.locator('#cerca').pressSequentially('ferr')
    // Four letters have not sent any search yet; with the fifth, the customer can be picked.
    expect(backend.called('cerca_card_da_cliente.php')).toEqual([])
    await page.locator('#cerca').pressSequentially('i')
    await page.locator('.desk-name').click()
    await button(page, 'Mostra saldo').click()
    await page.locator('#pin_cliente').fill('0000')
    await page.keyboard.press('Enter')
    expect(await said(page)).toBe('Pin errato')
    // A refused PIN must not leave any balance on the page.
    expect(await page.locator('.dc-balance').count()).toBe(0)
    // Some servers say no like this.
    backend.fault('operazioni/card_controlla_pin.php', { body: '{"esito":false}', times: 1 })
    await settled(page)
    await button(page, 'Mostra saldo').click()
    await page.locator('#pin_cliente').fill('0000')
    await page.keyboard.press('Enter')
    expect(await said(page)).toBe('Pin errato')
    await settled(page)
    await button(page, 'Mostra saldo').click()
    await page.locator('#pin_cliente').fill(giulia.pin)
    await page.keyboard.press('Enter')
    await page.getByText('18,50').waitFor()
    await back(page)
    // Going back has to bring the results again without another search being typed.
    await page.getByText('1 Risultati trovati').waitFor()
    // While the next search is on its way, nobody of the last one can be taken.
    backend.fault('cerca_card_da_cliente.php', { silent: true })
    await page.locator('#cerca').fill('belli')
    await soon(async () => expect(await page.locator('.desk-name').count()).toBe(0))
  })

  test('whatever is no card of a customer says so', async ({ open, backend }) => {
    const page = await atTheDesk(open, backend)
    const marta = named(backend, 'Marta')
    // The page stays open after each refusal, so the cards in the list can be tried on it one by
    // one.
    await desk(page, 'cerca_per_card.html?pagSuccessiva=card_ricarica.html')
    for (const [card, text] of [
      ['123', 'Impossibile riconoscere la card'],
      [marta.codice_chiaro, 'Non puoi agganciare la tua card'],
      ['2700010010076', 'La card non è attiva'],
    ]) {
      await page.locator('#card').fill(card)
      await page.keyboard.press('Enter')
      expect(await said(page)).toBe(text)
    }
    const scan = async (text: string) => {
      // The text given to the dialog stands for what the camera would read. The handler must be
      // there before the click, since Playwright dismisses dialogs nobody listens to, and once
      // keeps it from answering the next scan as well.
      page.once('dialog', dialog => dialog.accept(text))
      await button(page, 'Inquadra il QR code').click()
    }
    await scan('https://elsewhere.example/?1_2_3')
    expect(await said(page)).toBe('Il QRcode letto non è di una nostra card')
    const giulia = named(backend, 'Giulia')
    // The link is made by the app itself out of number and PIN, so the test needs no knowledge of
    // its form.
    await scan(await inApp(page, ({ cardLink }, { codice_chiaro, pin }) => cardLink(codice_chiaro, pin), giulia))
    await page.getByText('Ferri Giulia').waitFor()
    // The code contains the PIN, but the address of the page it leads to must not.
    expect(await urls(page)).not.toContain(giulia.pin)
  })
})

describe.concurrent('money moves once', () => {
  // The faults on this service differ in what happens to the money: with cut the server has done
  // its work and only the answer is lost, while with gone nothing is booked. A fault given times
  // ends by itself; the others last until the function that fault returns is called.
  const SERVICE = 'operazioni/transazione_effettua.php'

  test('however often the button is pressed', async ({ open, backend }) => {
    const page = await atTheDesk(open, backend)
    const giulia = named(backend, 'Giulia')
    // The slow answer keeps the first request under way while the others are attempted.
    backend.fault(SERVICE, { delay: 300 })
    await withCard(page, 'card_ricarica', giulia.codice_chiaro)
    await page.locator('#importo').pressSequentially('500')
    // Runs inside the page so that both clicks and the submission of the form happen in one go,
    // before the app can redraw or disable anything. Separate clicks by Playwright would leave it
    // time to do so.
    await button(page, 'Effettua Ricarica').evaluate((button: HTMLElement) => {
      button.click()
      button.click()
      button.closest('form')?.requestSubmit()
    })
    expect(await ended(page)).toContain('5,00 €')
    expect(backend.called(SERVICE).length).toBe(1)
    // The balance was 18,50, so one top-up of 5,00 makes 23,50; a second one would show as 28,50.
    expect(giulia.saldo_credito).toBe('23.50')
  })

  test('when the answer gets lost, and the operator is told that it has', async ({ open, backend }) => {
    const page = await atTheDesk(open, backend)
    keepsNoNames(backend)
    const giulia = named(backend, 'Giulia')
    backend.fault(SERVICE, { cut: 3, times: 1 })
    await topUp(page, giulia, '500')
    // The answer never arrived whole, so the result has to come from the list of movements, and
    // the text says so.
    expect(await ended(page)).toMatch(/Lo dicono i movimenti:\s+Ricarica del credito: 5,00\s+Giulia Ferri/)
    expect(giulia.saldo_credito).toBe('23.50')
  })

  test('when it has not come to the server, or nobody knows', async ({ open, backend, context }) => {
    const page = await atTheDesk(open, backend)
    keepsNoNames(backend)
    const giulia = named(backend, 'Giulia')
    // Browsers try again by themselves, once.
    const mended = backend.fault(SERVICE, { gone: true })
    await topUp(page, giulia, '500')
    // With no answer at all the operator must hear that the outcome is unknown, and not that it
    // has failed.
    expect(await said(page)).toContain('non sappiamo')
    mended()
    // Without a connection the app can be definite, so the message differs from the one before.
    await context.setOffline(true)
    await button(page, 'Effettua Ricarica').click()
    expect(await said(page)).toContain('Non riusciamo a collegarci')
    await context.setOffline(false)
    // An error page from something in between proves nothing about the transaction, so she is told
    // to check before repeating it.
    backend.fault(SERVICE, { status: 502, body: '<h1>Bad gateway</h1>', times: 1 })
    await button(page, 'Effettua Ricarica').click()
    expect(await said(page)).toContain('Controlla prima di ripeterla')

    // It is done, but neither its answer nor the movements come.
    await page.locator('#importo').pressSequentially('0')
    backend.fault(SERVICE, { cut: 3, times: 1 })
    // With the movements out of reach as well, the app cannot find out by itself what has become
    // of the top-up.
    const heard = backend.fault('operazioni/transazioni_operatore.php', { gone: true })
    await button(page, 'Effettua Ricarica').click()
    expect(await said(page)).toContain('non sappiamo')
    await button(page, 'Effettua Ricarica').click()
    // Pressing again has to lead to a question that names operation, amount and card. She
    // declines, so nothing further may be sent.
    expect(await said(page, 'No')).toMatch(/Ricarica, 50,00 €, card n. 2700010010014[^?]*vuoi ripeterla\?/)
    heard()
    // She hears of it in place of the form, which would do it again.
    expect(await ended(page)).toMatch(/Lo dicono i movimenti:\s+Ricarica del credito: 50,00\s+Giulia Ferri/)
    // 18,50 and 50,00 make 68,50. The three attempts at 5,00 have moved nothing, and the one whose
    // answer was lost counts once.
    expect(giulia.saldo_credito).toBe('68.50')
  })

  test('when what has come is no answer', async ({ open, backend }) => {
    const page = await atTheDesk(open, backend)
    keepsNoNames(backend)
    const giulia = named(backend, 'Giulia')
    await withCard(page, 'card_ricarica', giulia.codice_chiaro)
    await page.locator('#importo').pressSequentially('500')
    // Both are valid JSON, and the second even says OK, but neither tells enough about a
    // transaction to pass for its result.
    for (const body of ['{}', '{"tipo":"OK"}']) {
      backend.fault(SERVICE, { body, times: 1 })
      await button(page, 'Effettua Ricarica').click()
      expect(await said(page)).toContain('non sappiamo')
    }
    // The amount stays in the form, so that the next press repeats the same operation.
    expect(await page.locator('#importo').inputValue()).toBe('5.00')
    await button(page, 'Effettua Ricarica').click()
    await ended(page)
    const names = backend.called(SERVICE).map(({ fields }) => Object.fromEntries(fields).richiesta)
    // Attempts at one operation must all go out with the same richiesta. A set of one value shows
    // that no attempt differed from the others.
    expect(new Set(names).size).toBe(1)
  })

  test('for every customer, and again when she pays the same once more', async ({ open, backend }) => {
    const page = await atTheDesk(open, backend)
    keepsNoNames(backend)
    const [giulia, marco] = [named(backend, 'Giulia'), named(backend, 'Marco')]
    backend.fault(SERVICE, { cut: 3, times: 1 })
    const heard = backend.fault('operazioni/transazioni_operatore.php', { gone: true })
    await topUp(page, giulia, '500')
    expect(await said(page)).toContain('non sappiamo')
    heard()
    // She hears of it as soon as anybody can tell.
    await show(page, 'home.html')
    expect(await said(page)).toContain('Ricarica del credito: 5,00')
    // Another customer's top-up comes in between and must neither be held up by the earlier
    // uncertainty nor be taken for it.
    await topUp(page, marco, '700')
    expect(await ended(page)).toContain('Marco')
    // The same amount for the same customer is a new top-up this time, because she has already
    // been told how the first one ended. It must go through without being mistaken for a
    // repetition.
    await topUp(page, giulia, '500')
    expect(await ended(page)).toContain('in più')
    // Giulia had 18,50 and got 5,00 twice; Marco had 5,00 and got 7,00 once.
    expect([giulia.saldo_credito, marco.saldo_credito]).toEqual(['28.50', '12.00'])
  })

  test('when a colleague tries again', async ({ open, backend }) => {
    const page = await atTheDesk(open, backend)
    keepsNoNames(backend)
    const giulia = named(backend, 'Giulia')
    // Spares Tommaso the PIN at the start, so that he reaches the desk directly after signing in.
    Object.assign(named(backend, 'Tommaso'), { pin_avvio_richiesto: false })
    backend.fault(SERVICE, { cut: 3, times: 1 })
    // Never mended in this test, so nobody can find out whether the first payment went through.
    backend.fault('operazioni/transazioni_operatore.php', { gone: true })
    await pay(page, giulia, '500', 'euro_da_card')
    expect(await said(page)).toContain('non sappiamo')
    await signOut(page)
    await signIn(page, named(backend, 'Tommaso'))
    await page.getByRole('button', { name: 'Vai alla home' }).click()
    // He chooses another method than his colleague did, and the warning has to come all the same.
    await pay(page, giulia, '500', 'euro_contanti')
    expect(await said(page, 'No')).toContain('Un collega')
    // One payment of 5,00 from 18,50 leaves 13,50: the first one has been booked, though its
    // answer was lost.
    expect(giulia.saldo_credito).toBe('13.50')
  })

  happensOnce('a top-up', {
    service: SERVICE,
    by: 'Marta',
    enter: page => button(page, 'Vai alla home').click(),
    ask: (page, backend) => topUp(page, named(backend, 'Giulia'), '500'),
    // Turns the balance into a number of top-ups: 23,50 gives 1, and 28,50 would give 2.
    count: backend => (Number(named(backend, 'Giulia').saldo_credito) - 18.5) / 5,
    told: 'in più sulla card',
  })

  test('and not at all with a wrong PIN, a locked card, or too little on it', async ({ open, backend }) => {
    const page = await atTheDesk(open, backend)
    const marco = named(backend, 'Marco')
    await withCard(page, 'pagamento_importo', marco.codice_chiaro)
    // These digits mean 6,00, and Marco's card holds only 5,00. Every method that draws on the
    // card has to drop out, which leaves cash.
    await page.locator('#importo').pressSequentially('600')
    await page.keyboard.press('Enter')
    await page.getByText('non c’è abbastanza').waitFor()
    expect(await page.locator('.desk-method strong').allInnerTexts()).toEqual(['Euro (da contanti)'])
    await page.locator('#euro_contanti').click()
    // Four wrong PINs are each answered as wrong. The fifth, in the loop below, finds the card
    // locked.
    for (let i = 0; i < 4; i++) {
      await page.locator('#pin').fill('0000')
      await page.keyboard.press('Enter')
      expect(await said(page)).toBe('Pin errato')
    }
    // Once the card is locked, the right PIN has to be refused as well, with the same message as
    // the wrong one.
    for (const pin of ['0000', marco.pin]) {
      await page.locator('#pin').fill(pin)
      await page.keyboard.press('Enter')
      expect(await said(page)).toContain('la card è bloccata')
    }
    // No transaction has been asked for at all, so the PIN is settled before the service for money
    // is called.
    expect(backend.called(SERVICE)).toEqual([])
    // The app's history is searched as text, so the PIN would be found in whatever entry it had
    // been kept.
    expect(await inApp(page, ({ state }) => JSON.stringify(state.CRONOLOGIA))).not.toContain(marco.pin)
  })

  test('after a question where a link asks for it', async ({ open, backend }) => {
    const page = await atTheDesk(open, backend)
    const { codice_chiaro, pin } = named(backend, 'Giulia')
    // Opens the page as a link within the app would. The void drops what run returns, so that the
    // test does not wait for it inside the page.
    const follow = (fields: string) =>
      inApp(
        page,
        ({ run }, url) => void run({ do: 'page', url }),
        `transazione_esegui.html?codice_chiaro=${codice_chiaro}&${fields}`,
      )
    // What the shop says about its card stands over what is typed, and not over what is only agreed to.
    await inApp(page, ({ state }) => void Object.assign(state.GRUPPO ?? {}, { mess_area_card: 'La card' }))
    await desk(page, `card_ricarica.html?codice_chiaro=${codice_chiaro}`)
    expect(await textOf(page.locator('.desk'))).toMatch(/^La card\s+Ferri Giulia/)
    await back(page)
    await home(page)
    await follow('tipo=ricarica&importo=99.5')
    // The pattern is anchored at the start, which proves that the shop's own text is missing here.
    // The link's 99.5 is shown as 99,50.
    expect(await textOf(page.locator('.desk'))).toMatch(/^Ferri Giulia\s+Ricarica\s+99,50 €\s+card n. 2700010010014/)
    await back(page)
    await home(page)
    // Opening the question and leaving it again must not move anything.
    expect(backend.called(SERVICE)).toEqual([])
    // No link brings a customer's PIN along.
    await follow(`tipo=contanti&importo=5.00&pin=${pin}`)
    await page.getByText('Errore nel passaggio dei parametri').waitFor()
    // It may say more of what is to be done, and nothing of who does it.
    await follow('tipo=ricarica&importo=2.00&negozio=3&causale=festa&token=another')
    await button(page, 'Conferma').click()
    expect(await ended(page)).toContain('2,00 €')
    const sent = backend.called(SERVICE)[0]?.fields
    expect(Object.fromEntries(sent)).toMatchObject({ negozio: '3', causale: 'festa' })
    // Fields are sent as pairs, and a key could occur twice, which an object made from them would
    // hide. The filter shows that there is exactly one token, and that it is Marta's and not the
    // link's.
    expect(sent.filter(([key]) => key === 'token')).toEqual([['token', named(backend, 'Marta').token]])
  })
})

test.for(KINDS)('nothing opens over the PIN of an account in the %s', async (kind, { open, backend }) => {
  const tommaso = named(backend, 'Tommaso')
  const page = await open(kind)
  // The home page that everybody else would see does not come.
  await inApp(page, ({ login }, typed) => void login(typed), { email: tommaso.email, password: tommaso.password })
  const pin = page.getByText('Per motivi di sicurezza')
  await pin.waitFor()
  await settled(page)
  // Counts instead of waiting, so the page has to be settled first; otherwise something that opens
  // late would go unnoticed.
  expect(await page.locator('#img_login_wrapper, #info_rivenditore, #sponsor, #banner_br button').count()).toBe(0)
  // Asked for while the PIN is still due. It must not open now, but neither may it be forgotten,
  // as the check after the right PIN shows.
  await inApp(page, ({ run }) => void run({ do: 'page', url: 'transazioni_operatore.html', title: 'Cassa' }))
  if (kind === 'app') {
    // The phone has to be registered as allowed before a message is pushed to it, and that happens
    // some time after signing in.
    await soon(() => expect(backend.phones[0]).toMatchObject({ isAllowed: true }))
    backend.push({ message: 'Guarda', azione: 'eventi.html' } as never)
    expect(await said(page)).toBe('Guarda')
  }
  // Tries the header too, as one more way that could lead out of the page.
  await page.locator('#header-label').click()
  await settled(page)
  // No arrow leads past it, and the browser's own goes nowhere.
  await (kind === 'app' ? back(page) : page.evaluate(() => history.back()))
  await settled(page)
  await pin.waitFor()
  await page.locator('#pin').fill('0000')
  await page.keyboard.press('Enter')
  expect(await said(page)).toBe('Pin errato')
  await page.locator('#pin').fill(tommaso.pin)
  await page.keyboard.press('Enter')
  // What was asked for meanwhile comes now.
  await page.getByText('Sei in pari').waitFor()
  await show(page, 'home.html')
  await home(page)
  // Loading the app anew has to ask for the PIN again, though it was given correctly a moment ago.
  await page.reload()
  await pin.waitFor()
})
