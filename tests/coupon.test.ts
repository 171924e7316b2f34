/*
 * Follows coupons from the offer to their use at the till, in a page that talks to a backend whose
 * offers, copies and customers a test can read and change directly. The first group runs for each
 * of `KINDS`, the later ones in the app. Much of it is about answers that are lost, odd or late: a
 * coupon must be given, paid for and used once, and the customer must hear of it. For that,
 * `happensOnce` is handed the request, a way to count its effect and the words that report
 * success. A fault has to be set before the tap whose request it is to hit.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import texts from '../public/lingua/it.lang.json'
import { button, choice, fill, KINDS, onward, restart, said, settled, show, soon, test } from './app'
import { customers, everythingKept, record, signIn, signOut } from './customers'
import { happensOnce, isWritten, keepsNoNames } from './once'

const offer = (page: Page, id: string) => show(page, `coupon_new_dettaglio.html?id=${id}`, 'Dettaglio')
const panel = (page: Page) => page.locator('.coupon-panel')

/** What was sent as a code, each time. */
const codes = (backend: Backend, service: string) =>
  backend.called(service).map(({ fields }) => Object.fromEntries(fields).codice)

/**
 * Answers the dialog that asks for a code. It serves for the codes of offers and friends as well
 * as for the one given at the till.
 */
async function type(page: Page, code: string) {
  await page.locator('.dialog input').fill(code)
  await choice(page, 'OK').click()
}

/** Signs in with the form on screen; the web version then starts anew. */
async function signInHere(page: Page, { email = '', password = '' }) {
  await button(page, /e-mail/i).click()
  await fill(page, { email, password })
  await button(page, 'LOGIN').click()
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a customer signs in for a coupon, gets it by its code, and has it used once', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open(kind)
    await offer(page, '103')
    await button(page, 'Lo voglio').click()
    expect(await said(page)).toContain('è necessario effettuare il login')
    await signInHere(page, giulia)

    // Signing in does not carry on with the coupon by itself, so the button is pressed again.
    await button(page, 'Lo voglio').click()
    // A code with spaces and an "&" would fall apart if it were sent unescaped; the backend must
    // receive it whole.
    await type(page, 'gerani & co')
    expect(await said(page)).toContain('Questo codice non va bene')
    expect(codes(backend, 'coupon_new_check_codice.php')).toEqual(['gerani & co'])
    await button(page, 'Lo voglio').click()
    await type(page, 'GLICINE')
    await onward(page).click()

    // The newest copy stands first, so this is the one she has just been given.
    const [{ id, code }] = backend.coupons.copies
    await page.locator('.till-code').getByText(code).waitFor()
    expect(await page.locator('.till-code .bars').boundingBox()).toMatchObject({ height: 130 })
    await button(page, 'Usa adesso').click()
    await choice(page, 'No').click()
    await button(page, 'Usa adesso').click()
    await choice(page, 'Sì').click()
    // A wrong till code is turned down in the page: the service has not been called at all by
    // then.
    await type(page, '0000')
    await said(page)
    expect(backend.called('coupon_new_usa.php')).toEqual([])
    await button(page, 'Usa adesso').click()
    await choice(page, 'Sì').click()
    await type(page, '7391')
    await onward(page).click()
    await page.getByText('La parola della settimana').waitFor()
    expect(codes(backend, 'coupon_new_usa.php')).toEqual(['7391'])

    // Opened anew, the used coupon shows its date and has no button left to use it again.
    await show(page, `coupon_new_assegnati_dettaglio.html?id=${id}`)
    await panel(page)
      .getByText(/^Usato il \d\d\//)
      .waitFor()
    expect(await panel(page).getByRole('button').count()).toBe(0)
  })

  test('a payment counts, though its window was closed by hand', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open(kind)
    await signIn(page, giulia, kind)
    await offer(page, '104')
    await button(page, 'ACQUISTA').click()
    const pay = async () => {
      // The wait for the popup begins before the click, or a window that opens at once would be
      // missed.
      const popup = page.waitForEvent('popup')
      await button(page, 'Carta o PayPal').click()
      if (kind === 'web') await button(page, 'Prosegui').click()
      const bank = await popup
      await button(bank, /Paga/).waitFor()
      return bank
    }
    // The first window is closed without paying. That must leave the offer open for a second
    // attempt.
    await (await pay()).close()
    const bank = await pay()
    // Pays with a request from the bank's page, using the parameters of its own address. "Paga" is
    // not pressed, so the window stays where it is and can be closed by hand with the payment
    // already made.
    await bank.evaluate(url => fetch(url, { method: 'POST', body: new URL(url).searchParams }), bank.url())
    await bank.close()
    await onward(page).click()
    await page.getByText('Cena per due, in due').waitFor()
    expect(backend.coupons.copies.filter(({ offer }) => offer.id === '104')).toHaveLength(1)
  })

  test('credit that is spent on a coupon is gone from every screen', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open(kind)
    await signIn(page, giulia, kind)
    await offer(page, '104')
    await button(page, 'ACQUISTA').click()
    await button(page, 'Prepagato').click()
    expect(await said(page)).toContain('Il credito della tua card non basta')
    // Changed on the backend alone, after the first refusal; the page is not told of it.
    giulia.saldo_credito = '60'
    await button(page, 'Prepagato').dblclick()
    await onward(page).click()
    await page.locator('.till-code').waitFor()
    // The coupon costs 49, so 60 leaves 11, and a double tap may not charge it again. `record`
    // reads the customer as the page has it, which may take a moment to catch up.
    await soon(async () => expect((await record(page))?.saldo_credito).toBe(11))
  })

  test('a friend’s code waits for the sign-in, and brings something to both', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await open(kind)
    await offer(page, '105')
    await button(page, 'Lo voglio').click()
    await type(page, 'MARCO-1002')
    await said(page)
    await signInHere(page, giulia)
    await button(page, 'Lo voglio').click()
    await onward(page).click()
    await page.locator('.till-code').waitFor()
    expect(marco.saldo_punti).toBe('1335')
    // The code was checked once, before the sign-in. Afterwards she isn't asked for it again, and
    // the list kept in `localStorage` is empty once the coupon is hers.
    expect(codes(backend, 'coupon_new_check_codice.php')).toEqual(['MARCO-1002'])
    expect(await page.evaluate(() => localStorage.coupon_autenticati)).toBe('[]')
  })
})

describe.concurrent('a coupon', () => {
  test('comes with the registration that it was the reason for', async ({ open, backend }) => {
    const [, marco] = customers(backend)
    backend.shop.opzioni.paginarichiedi = '1'
    const page = await open('app')
    await offer(page, '105')
    await button(page, 'Lo voglio').click()
    // In small letters here, while the other tests write it in capitals; the friend gets his
    // points either way.
    await type(page, 'marco-1002')
    await said(page)
    await button(page, 'Accedi con la tua card').click()
    await page.locator('#amico').waitFor()
    // The names of these two are those of the form's fields, so that they can be passed on in
    // short form.
    const [nuova_password, email] = ['lasagne', 'nadia.serra@example.com']
    await fill(page, { nome: 'Nadia', cognome: 'Serra', telefono: '3331234567', email, nuova_password })
    await fill(page, { ripeti_password: nuova_password })
    for (const box of await page.getByRole('checkbox').all()) await box.check()
    await page.locator('button[type=submit]:visible').click()
    await onward(page).waitFor()
    const hers = () => backend.coupons.copies.filter(({ offer }) => offer.id === '105')
    // Registering alone brings no coupon yet. It comes when the link in the letter is opened, and
    // the friend's points are there by then too.
    expect(hers()).toEqual([])
    // Without a letter the address is empty, `fetch` rejects it, and the test fails here.
    await fetch(backend.letters[0]?.link ?? '')
    expect(hers()).toHaveLength(1)
    expect(marco.saldo_punti).toBe('1335')
  })

  test('that she cannot have says why, and leaves the button to her', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    await offer(page, '101')
    // `message` decides the text, but `message_alert` is shown in its place for `err_paypal` if
    // the server sends one. An unknown message gets the general text, and an answer that is not
    // JSON gets `coupon_err4`.
    const answers: [answer: object | string, text: string][] = [
      [{ message: 'no_cliente' }, texts.servizio_non_disponibile],
      [{ message: 'no_qnt' }, texts.coupon_esaurito],
      [{ message: 'no_sesso_f' }, 'Questo coupon è per le signore.'],
      [{ message: 'no_sesso_m' }, 'Questo coupon è per i signori.'],
      [{ message: 'err_paypal', message_alert: 'Paga alla cassa.' }, 'Paga alla cassa.'],
      [{ message: 'err_paypal' }, texts.servizio_non_disponibile],
      [{ message: 'chissà' }, texts.servizio_non_disponibile],
      ['<h1>Manutenzione</h1>', texts.coupon_err4],
    ]
    for (const [answer, text] of answers) {
      const body = typeof answer === 'string' ? answer : JSON.stringify(answer)
      // Each fault serves for one answer, so the next round of the loop meets its own.
      backend.fault('coupon_new_ottieni.php', { body, times: 1 })
      await button(page, 'Lo voglio').click()
      expect(await said(page)).toBe(text)
    }
    // Eight refusals later the button is still there. From here on the backend answers for itself,
    // with nothing left of the offer.
    await button(page, 'Lo voglio').waitFor()
    Object.assign(backend.coupons.offers[0], { left: 0 })
    await button(page, 'Lo voglio').click()
    expect(await said(page)).toBe(texts.coupon_esaurito)
    await page.locator('.coupon-ribbon.esaurito').waitFor()
    expect(await panel(page).count()).toBe(0)
    // An empty body and a JSON `null` both have to read as a coupon that is gone. Going home first
    // makes the page open the offer anew.
    for (const body of ['', 'null']) {
      backend.fault('coupon_new.php', { body, times: 1 })
      await show(page, 'home.html')
      await offer(page, '101')
      await page.getByText(texts.coupon_gone).waitFor()
    }
  })

  test('leaves nothing on the device of who signs out', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    // The friend's code is typed before signing in, so that it is kept on the device and there is
    // something for the sign-out to remove.
    await offer(page, '105')
    await button(page, 'Lo voglio').click()
    await type(page, 'MARCO-1002')
    await said(page)
    await signIn(page, giulia)
    await page.locator('.coupon-front').waitFor()
    const { id, code } = backend.coupons.copies[0]
    await show(page, `coupon_new_assegnati_dettaglio.html?id=${id}`)
    // Both codes must be found before the sign-out, or their absence afterwards would prove
    // nothing. Saving may lag behind the screen, hence `soon`.
    await soon(async () => expect(await everythingKept(page)).toContain(code))
    expect(await everythingKept(page)).toContain('MARCO-1002')
    await signOut(page)
    expect(await everythingKept(page)).not.toMatch(new RegExp(`${code}|MARCO-1002`))
  })

  test('that is to come can be had from its moment on', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    const coming = backend.coupons.offers.find(({ id }) => id === '107')
    // `arrives` counts from the moment the coupons opened, so the time passed since then is added
    // to the ten minutes still to go.
    Object.assign(coming ?? {}, { arrives: Date.now() - backend.coupons.opened + 600_000 })
    // Installed before the offer is opened, so that its countdown runs on the clock that is wound
    // forward below.
    await page.clock.install()
    await offer(page, '107')
    await panel(page)
      .getByText(/^00:09:\d\d$/)
      .waitFor()
    expect(await panel(page).getByRole('button').count()).toBe(0)
    // `runFor` moves the page's time and not the backend's. The backend goes ahead first, so that
    // it already grants the coupon when the page's countdown ends.
    backend.coupons.now = () => Date.now() + 600_000
    await page.clock.runFor(600_000)
    await button(page, 'Lo voglio').click()
    await onward(page).waitFor()
  })
})

/** Hers, by the offers that they are of. */
const hers = ({ coupons }: Backend, ids: string[]) =>
  coupons.copies.filter(({ offer, customer }) => customer === '1001' && ids.includes(offer.id))

/** The first that she does not have yet. */
const next = (backend: Backend, ids: string[]) => ids.find(id => !hers(backend, [id]).length) ?? ''

/**
 * Goes through with the use of the coupon on screen; the code is the one that the till accepts.
 */
async function use(page: Page) {
  await button(page, 'Usa adesso').click()
  await choice(page, 'Sì').click()
  await type(page, '7391')
}

describe.concurrent('whatever becomes of the answer,', () => {
  // Two offers, because `ask` takes the first that she does not have yet and can thus be called a
  // second time on the same backend.
  const free = ['101', '102']
  happensOnce('a free coupon', {
    service: 'coupon_new_ottieni.php',
    by: 'Giulia',
    async ask(page, backend) {
      await offer(page, next(backend, free))
      await button(page, 'Lo voglio').click()
    },
    count: backend => hers(backend, free).length,
    told: 'È tuo!',
  })

  const sold = ['104', '203']
  happensOnce('a coupon for credit', {
    service: 'coupon_acquista_prepagato.php',
    by: 'Giulia',
    async ask(page, backend) {
      // Both offers are marked as sold and the credit is filled up at every call, so that a second
      // purchase does not fail for want of either.
      for (const one of backend.coupons.offers) if (sold.includes(one.id)) Object.assign(one, { isSold: true })
      customers(backend)[0].saldo_credito = '100'
      await offer(page, next(backend, sold))
      await button(page, 'ACQUISTA').click()
      await button(page, 'Prepagato').click()
    },
    count: backend => hers(backend, sold).length,
    told: 'È tuo!',
  })

  happensOnce('the use of a coupon', {
    service: 'coupon_new_usa.php',
    by: 'Giulia',
    async ask(page, { coupons: { copies } }) {
      const id = `copia${copies.length}`
      // Puts a fresh copy in front at every call. The one it is made from may be used already, so
      // `used` is cleared; the id comes from the length of the list, which grows each time: with 3
      // copies it is `copia3`.
      copies.unshift({ ...copies[0], id, customer: '1001', used: undefined })
      await show(page, `coupon_new_assegnati_dettaglio.html?id=${id}`)
      await use(page)
    },
    count: ({ coupons }) => coupons.copies.filter(({ used }) => used).length,
    told: 'Buon appetito!',
  })

  const elsewhere = ['301', '302']
  happensOnce('the use of another shop’s coupon', {
    service: 'coupon_globali_usa.php',
    by: 'Giulia',
    async ask(page, backend) {
      await show(page, `coupon_globali_dettaglio.html?id=${next(backend, elsewhere)}`)
      await use(page)
    },
    // Nothing is handed out beforehand here: a copy appears among hers when the coupon is used, so
    // copies are counted and not their `used`.
    count: backend => hers(backend, elsewhere).length,
    told: 'Buon appetito!',
  })

  test('a coupon that is paid for is told, though the app has died at the bank', async ({ open, backend }) => {
    const page = await open('app')
    await signIn(page, customers(backend)[0])
    await offer(page, '104')
    await button(page, 'ACQUISTA').click()
    const popup = page.waitForEvent('popup')
    await button(page, 'Carta o PayPal').click()
    const bank = await popup
    await button(bank, /Paga/).waitFor()
    await bank.evaluate(url => fetch(url, { method: 'POST', body: new URL(url).searchParams }), bank.url())
    // The app loses all it had in memory while the bank's window is open, and must still find out
    // that the payment was made.
    await page.reload()
    expect(await said(page)).toContain('È tuo!')
    // That she has been told must be saved before the restart, or the message could come up a
    // second time.
    await isWritten(page)
    await restart(page)
    await settled(page)
    expect(await page.locator('.dialog').count()).toBe(0)
    expect(hers(backend, ['104'])).toHaveLength(1)
  })
})

test('a coupon whose use nobody has heard of says so, also after a restart, and is used once', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  const { id, code } = backend.coupons.copies[0]
  const own = `coupon_new_assegnati_dettaglio.html?id=${id}`
  await show(page, own)
  await page.locator('.till-code').waitFor()
  backend.fault('coupon_new_usa.php', { cut: 0, times: 1 })
  // With both services gone the page cannot find out what became of the use. Each `fault` returns
  // a function that ends it, and these are kept for later.
  const mended = ['coupon_new.php', 'esito_richiesta.php'].map(service => backend.fault(service, { gone: true }))
  await use(page)
  expect(await said(page)).toContain('Non è ancora arrivata nessuna risposta')
  await panel(page).getByText('forse questo coupon è già stato usato').waitFor()
  await restart(page)
  await show(page, own)
  // After the restart the code is still shown, together with the warning, as the coupon may just
  // as well be unused.
  await page.locator('.till-code').getByText(code).waitFor()
  await panel(page).getByText('forse questo coupon è già stato usato').waitFor()
  for (const mend of mended) mend()
  // The page takes this event as the sign to ask again. It learns the outcome without repeating
  // the use, so the service is called once in all.
  await page.evaluate(() => dispatchEvent(new Event('online')))
  expect(await said(page)).toContain('Buon appetito!')
  await panel(page)
    .getByText(/^Usato il/)
    .waitFor()
  expect(backend.called('coupon_new_usa.php')).toHaveLength(1)
})

test('a coupon that her other phone has used cannot be used here', async ({ open, backend }) => {
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  const [copy] = backend.coupons.copies
  await show(page, `coupon_new_assegnati_dettaglio.html?id=${copy.id}`)
  // The page must have shown the coupon as unused before the other phone uses it; otherwise there
  // would be no button to press.
  await button(page, 'Usa adesso').waitFor()
  copy.used = Date.now()
  backend.fault('coupon_new_usa.php', { cut: 0, times: 1 })
  await use(page)
  // The answer is lost here too, but a use made elsewhere may not be reported as a success of this
  // one.
  expect(await said(page)).toBe(texts.coupon_err3)
  await panel(page)
    .getByText(/^Usato il/)
    .waitFor()
})

test('a server that keeps no names is asked for the coupon', async ({ open, backend }) => {
  keepsNoNames(backend)
  const [giulia] = customers(backend)
  giulia.saldo_credito = '60'
  const page = await open('app')
  await signIn(page, giulia)
  await offer(page, '104')
  await button(page, 'ACQUISTA').click()
  const popup = page.waitForEvent('popup')
  await button(page, 'Carta o PayPal').click()
  // Closed without paying, so the purchase by credit that follows is the one that counts.
  await (await popup).close()
  backend.fault('coupon_acquista_prepagato.php', { cut: 0, times: 1 })
  await button(page, 'Prepagato').click()
  await onward(page).click()
  // The answer to the purchase was cut off, yet the new copy is the first in the list. The next
  // cut hits its use.
  await show(page, `coupon_new_assegnati_dettaglio.html?id=${backend.coupons.copies[0].id}`)
  backend.fault('coupon_new_usa.php', { cut: 0, times: 1 })
  await use(page)
  await page.getByText('Buon appetito!').waitFor()
  // 60 less 49, taken once although the answer was lost. The backend keeps the credit as text with
  // two decimals.
  expect(giulia.saldo_credito).toBe('11.00')
})
