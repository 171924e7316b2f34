/*
 * Follows a customer from the registration form to a card of her own: registering for a new card,
 * activating one from the counter, or exchanging a provisional one. Most tests fill the form with
 * `NADIA`, send it, and compare three things: what the page says, where it leads, and what the
 * backend has stored or sent. Faults on single services stand for refusals, broken answers and
 * lost connections. `happensOnce` is given the service, the way to ask, and a count, for the three
 * requests that must not take effect twice. Shop options are set before the page opens.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Fault } from '../backend/index'
import texts from '../public/lingua/it.lang.json'
import { drawBarcode, drawQrCode } from '../src/widgets/cardCodes'
import { back, button, fill, home, inApp, pageSource, restart, said, settled, show, soon, test, urls } from './app'
import { customers, record, signIn, waitForCustomer, who } from './customers'
import { happensOnce, isWritten, keepsNoNames, warns } from './once'

/**
 * The keys are the ids of the form's fields. The values carry an apostrophe, an ampersand, a
 * percent sign, a plus, quotes and outer spaces, so that wrong encoding or trimming shows when the
 * stored account is compared.
 */
const NADIA = {
  nome: 'Nadia',
  cognome: "D'Amico & figli",
  telefono: '3331112223',
  email: 'nadia@example.com',
  nuova_password: ' 100% +="è" ',
  ripeti_password: ' 100% +="è" ',
}

/**
 * Decoded, so that an e-mail in the query can be compared as plain text.
 */
const address = (page: Page) => inApp(page, ({ state }) => decodeURIComponent(state.ultima_area))
const agree = (page: Page) => page.locator('#consenso_privacy').check()
/**
 * `:visible` passes over submit buttons that are in the document but not shown.
 */
const send = (page: Page) => page.locator('button[type=submit]:visible').click()
const result = (page: Page) => page.locator('.result .descrizione').innerText()

const REQUEST = 'richiedi_card_allinone.html?pag=richiesta_card'
const FAILED = 'Non è stato possibile effettuare la registrazione.\nControllare la connessione ad internet e riprovare.'

test.concurrent('a card request ends as the shop says', async ({ open, backend }) => {
  // The part before the bar is the question, with `[app_email]` replaced by the address typed in;
  // the part after it appears once the customer has said yes.
  backend.shop.mess_recupera_password = 'Mandiamo una nuova password a [app_email]?|Guarda la posta.'
  const page = await open('app')
  const fails = { says: FAILED }
  const resend = (says: string, way: string) => ({
    says,
    opens: `reinoltra_${way}_registrazione.html?email=${NADIA.email}`,
  })
  // A string is the body that the service answers with; an object is the fault itself. `says` is a
  // dialog, `shows` a result in place of the form, and `opens` the address the app goes to.
  // `ok_attivata` belongs to the activation of a card, so here it counts as a failure like any
  // unknown answer.
  const cases: [answer: Fault | string, { says?: string; shows?: string; opens?: string }][] = [
    ['ok_manuale', { shows: texts.ok_manuale }],
    ['ok_auto_sms', { shows: texts.ok_auto_sms }],
    ['ok_auto_email', { shows: texts.ok_auto_email }],
    ['no_unique_cell', { says: texts.no_unique_cell }],
    ['no_amico', { says: texts.no_amico }],
    ['err', { says: texts.servizio_non_disponibile }],
    ['no_attivo', resend(texts.login_clicca_sul_link, 'email')],
    ['no_attivo_sms', resend(texts.login_clicca_sul_link_sms, 'sms')],
    ['ok_attivata|27_1_2', fails],
    ['{"user":null}', fails],
    ['<h1>Manutenzione</h1>', fails],
    [{ status: 500 }, fails],
    [{ gone: true }, fails],
  ]
  for (const [answer, expected] of cases) {
    // Who has to try again finds what she wrote.
    if (!(await page.locator('#nome').count())) {
      await show(page, REQUEST)
      await fill(page, NADIA)
      await agree(page)
    }
    const undo = backend.fault('register_allinone.php', typeof answer === 'string' ? { body: answer } : answer)
    await send(page)
    if (expected.says) expect(await said(page)).toBe(expected.says)
    if (expected.shows) expect(await result(page)).toBe(expected.shows)
    if (expected.opens) await soon(async () => expect(await address(page)).toBe(expected.opens))
    // The next round looks for `#nome` to decide whether to fill the form again, so the change of
    // page has to be over first.
    if (expected.opens || expected.shows) await settled(page)
    undo()
  }
  // The first fourteen fields of each request are compared as text. One distinct value for all
  // cases means that a form left standing after a failure sends the same as one filled in afresh.
  const sent = backend.called('register_allinone.php').map(({ fields }) => JSON.stringify(fields.slice(0, 14)))
  expect(new Set(sent).size).toBe(1)

  const [giulia] = customers(backend)
  await show(page, REQUEST)
  // The e-mail already has an account and the password is not that account's, so the shop's
  // question appears. Saying no sends no letter, saying yes sends exactly one.
  await fill(page, { ...NADIA, email: giulia.email })
  await agree(page)
  await send(page)
  expect(await said(page, texts.no)).toBe(`Mandiamo una nuova password a ${giulia.email}?`)
  expect(backend.letters).toEqual([])
  await send(page)
  await said(page, texts.si)
  expect(await result(page)).toBe('Guarda la posta.')
  expect(backend.letters.map(letter => letter.to)).toEqual([giulia.email])

  // With her own password she need not register again.
  await show(page, REQUEST)
  await fill(page, { ...NADIA, email: giulia.email, nuova_password: giulia.password, ripeti_password: giulia.password })
  await agree(page)
  await send(page)
  await waitForCustomer(page, 'Giulia')
})

happensOnce('a registration with a card', {
  service: 'register_allinone.php',
  async ask(page, { accounts }) {
    const { length } = accounts
    await show(page, REQUEST)
    await fill(page, { ...NADIA, email: `nadia${length}@example.com`, telefono: `333 ${length}` })
    await agree(page)
    await send(page)
  },
  // Counted by first name, because the e-mail changes with each request.
  count: ({ accounts }) => accounts.filter(({ nome }) => nome === 'Nadia').length,
  told: /Ci siamo quasi|Per completare/,
})

test.concurrent('what is missing is marked, and nothing is sent', async ({ open, backend }) => {
  // With `paginarichiedicodatt` set, an empty `amico` is marked as missing too.
  Object.assign(backend.shop.opzioni, { paginarichiedicodatt: 'si', richiedi_card_tipo: '' })
  const page = await open('web')
  // The ids come in document order, so the expected strings also fix the order of the fields.
  const marked = () => page.locator('.inputWarn:visible').evaluateAll(all => all.map(one => one.id).join(' '))
  const SHORT = 'La password deve essere lunga almeno 5 caratteri'
  const PRIVACY = 'Accettare i termini e le condizioni riguardo il trattamento dei dati personali.'
  await show(page, REQUEST)
  await send(page)
  // The array is evaluated from left to right, so the length of the password is complained of
  // first and the missing consent second.
  expect([await said(page), await said(page)]).toEqual([SHORT, PRIVACY])
  expect(await marked()).toBe('amico nome cognome telefono email nuova_password ripeti_password consenso_privacy')

  // Five characters satisfy the minimum length, so only the mismatch is reported. `amico` stays
  // marked because it is still empty.
  await fill(page, { ...NADIA, email: 'nadia@', nuova_password: '12345', ripeti_password: '1234' })
  await agree(page)
  await send(page)
  expect(await said(page)).toBe('Le password inserite non coincidono.')
  expect(await marked()).toBe('amico email ripeti_password')
  expect(backend.called('register_allinone.php')).toEqual([])

  // A code counts only when it is somebody's.
  await fill(page, { ...NADIA, amico: '99' })
  await send(page)
  expect(await said(page)).toBe(texts.no_amico)
  // Fills this one field only; the others keep what was typed before.
  await fill(page, { amico: '2700010010014' })
  await send(page)
  await page.getByText('Per completare la registrazione').waitFor()
})

test.concurrent('a registration waits for its confirmation, which can be sent again', async ({
  open,
  backend,
  addPage,
}) => {
  backend.shop.opzioni.richiedi_card_tipo = ''
  const page = await open('app')
  await addPage('card', pageSource('Card'))
  const { accounts, letters } = backend
  await show(page, 'richiedi_card_allinone.html?amico=2700010010014&tipologia=7&coupon_pendente_codice=X')
  expect(await page.locator('#amico').inputValue()).toBe('2700010010014')
  await fill(page, NADIA)
  await agree(page)
  // The delay keeps the first request open while the second tap arrives.
  const undo = backend.fault('register_allinone.php', { delay: 500 })
  // Faster than any finger: the second tap must not register her twice.
  await page.locator('button[type=submit]:visible').evaluate((button: HTMLElement) => {
    button.click()
    button.click()
  })
  await page.getByText('Per completare la registrazione cliccare sul link inviato alla sua email').waitFor()
  undo()
  const [call, ...others] = backend.called('register_allinone.php')
  expect(others).toEqual([])
  const fields = Object.fromEntries(call?.fields ?? [])
  // `tipologia=7` from the address travels on as `tipologia_id`, while the pending coupon code X
  // is not sent: both coupon fields stay empty.
  expect(fields).toMatchObject({ amicoobbligo: 'no', automobile: '0', tipologia_id: '7', consenso_newsletter: '0' })
  expect([fields.coupon_ottenuto, fields.coupon_codice]).toEqual(['', ''])
  const nadia = accounts.at(-1)
  const { nome, cognome, telefono: cellulare, email, nuova_password: password } = NADIA
  // The phone is stored as `cellulare`. The password must arrive with its spaces and quotes
  // unchanged, and `stato` is 'indirizzo' as long as the link in the letter has not been followed.
  expect(nadia).toMatchObject({ nome, cognome, cellulare, email, password, stato: 'indirizzo' })
  expect(await urls(page)).toBe('home.html')
  // It leads home, not out of the app.
  await back(page)
  await home(page)
  // After the restart the app must still know which e-mail waits for confirmation, so this has to
  // come first.
  await isWritten(page)

  await restart(page)
  await show(page, 'richiedi_card_allinone.html')
  await page.getByText(NADIA.email).waitFor()
  await button(page, 'Se non hai ricevuto la mail clicca qui').click()
  expect(await result(page)).toBe(texts.istruzioni_completa_reg)
  expect(letters.map(letter => letter.to)).toEqual([email, email])

  // The link is followed outside the browser, so the app can learn of the confirmation only by
  // asking the server.
  await fetch(letters[0]?.link ?? '')
  // Counted before the page opens, so that the wait is for a new question and not satisfied by an
  // earlier one.
  const asked = backend.called('register_controlla.php').length
  await show(page, 'richiedi_card_allinone.html')
  await backend.waitFor('register_controlla.php', asked + 1)
  await fill(page, { ncard: nadia?.codice_chiaro, password })
  expect(await page.getByText(NADIA.email).count()).toBe(0)
  await page.locator('#password').press('Enter')
  await waitForCustomer(page, 'Nadia')
  await soon(async () => expect(await urls(page)).toBe('home.html card.html'))
})

const CARD = { card: '2700010010076', pin: '7350' }

happensOnce('a card from the counter', {
  service: 'register_allinone_attiva_card.php',
  async ask(page) {
    // The parameter is card number and pin, joined by an underscore.
    await show(page, `attiva_card.html?daattivare=${CARD.card}_${CARD.pin}`)
    await fill(page, NADIA)
    await send(page)
  },
  // Both card number and name must match: the number alone would also count a card that has gone
  // to somebody else.
  count: ({ accounts }) =>
    accounts.filter(({ nome, codice_chiaro }) => codice_chiaro === CARD.card && nome === 'Nadia').length,
  told: texts.card_attivata,
  isUnique: true,
})

happensOnce('a card request', {
  service: 'richiedi_card.php',
  by: 'Sara',
  // These options make the request page available and let it end at once with an SMS, which is why
  // the letters can be counted below.
  prepare: ({ shop }) => Object.assign(shop.opzioni, { paginarichiedi: 'si', richiedi_card_tipo: 'automatico' }),
  async ask(page) {
    await show(page, 'richiedi_card.html')
    await button(page, texts.richiedi_card).click()
  },
  count: ({ letters }) => letters.length,
  told: texts.ok_auto_sms,
  isUnique: true,
})

describe.concurrent('a card from the counter', () => {
  test('becomes that of who scans and activates it', async ({ open, backend, addPage }) => {
    const page = await open('app')
    await addPage('card', pageSource('Card'))
    // The app itself builds the link that the scanner then returns, so the scanned text has the
    // form the app expects. The scanner must be replaced before its button is clicked.
    await inApp(
      page,
      ({ cardLink }, { card, pin }) => {
        const link = cardLink(card, pin)
        if (window.device) window.device.scan = () => ({ text: link, format: 'QR_CODE' })
      },
      CARD,
    )
    await show(page, 'richiedi_card_allinone.html')
    await button(page, texts.leggi_qrcode).click()
    await page.getByText(`card n°: ${CARD.card}`).waitFor()
    await settled(page)
    // Three characters are enough here, although the registration form demands five.
    await fill(page, { ...NADIA, nuova_password: 'abc', ripeti_password: 'abc' })
    await send(page)
    await page.getByRole('heading', { name: 'Card', exact: true }).waitFor()
    expect(await urls(page)).toBe('home.html card.html')
    // All three consents are stored as 1 although the test ticks no box on this form.
    expect(backend.accounts.filter(one => one.codice_chiaro === CARD.card)).toMatchObject([
      { nome: 'Nadia', password: 'abc', consenso_privacy: 1, consenso_newsletter: 1, consenso_trasferimento: 1 },
    ])
    await back(page)
    await home(page)
    await restart(page)
    expect(await who(page)).toBe('Nadia')
  })

  test('is activated in the web version that a wallet has opened with it', async ({ open }) => {
    const page = await open('web', {
      query: `da_attivare_card=${CARD.card}&da_attivare_pin=${CARD.pin}`,
      // The app opens on the activation and not on its home page, so readiness is told by the
      // card's number.
      ready: page => page.getByText(`card n°: ${CARD.card}`).waitFor(),
    })
    await settled(page)
    await fill(page, NADIA)
    await send(page)
    await page.waitForURL(/numerocarta=2700010010076/)
    await home(page)
    await waitForCustomer(page, 'Nadia')
    // She has seen it: nobody tells her when she signs out.
    await isWritten(page)
    // Left in the address, the parameters would lead to the activation again at the next reload.
    expect(page.url()).not.toContain('da_attivare')
  })

  test('that holds coupons leads to them', async ({ open, backend }) => {
    const page = await open('app')
    await show(page, 'attiva_card.html?daattivare=2700010010076_7350')
    await fill(page, NADIA)
    const [{ codice_chiaro, pin }] = customers(backend)
    // The answer has three parts: the outcome, the card as prefix, number and pin, and `carnet`,
    // which leads to the coupons. It names Giulia's card, so she is the one signed in, although
    // the form says Nadia.
    backend.fault('register_allinone_attiva_card.php', { body: `ok_attivata|27_${codice_chiaro}_${pin}|carnet` })
    await send(page)
    await soon(async () => expect(await address(page)).toBe('coupon_new_assegnati.html'))
    expect(await who(page)).toBe('Giulia')
  })

  test('is no failure when the answer gets lost, where the server keeps no names', async ({ open, backend }) => {
    const page = await open('app')
    keepsNoNames(backend)
    // The answer to the first request is lost, and only that one. Nadia must end up signed in
    // without a failure being reported.
    backend.fault('register_allinone_attiva_card.php', { cut: 0, times: 1 })
    await show(page, `attiva_card.html?daattivare=${CARD.card}_${CARD.pin}`)
    await fill(page, NADIA)
    await send(page)
    await waitForCustomer(page, 'Nadia')
  })

  test('is hers even when no word of it comes back', async ({ open, backend }) => {
    const page = await open('app')
    await show(page, 'attiva_card.html?daattivare=2700010010076_7350')
    await fill(page, NADIA)
    // The activation succeeds, but the service behind the sign-in that follows cannot be reached.
    // So the app reports the activation and leads to the login, where e-mail and new password show
    // that the card is hers.
    backend.fault('qrcode_card.php', { gone: true })
    await send(page)
    expect(await said(page)).toBe(texts.card_attivata)
    await soon(async () => expect(await urls(page)).toBe('home.html login.html'))
    await signIn(page, { email: NADIA.email, password: NADIA.nuova_password })
    expect((await record(page))?.codice_chiaro).toBe(CARD.card)
  })
})

test.concurrent('a customer with a provisional card asks for a real one, once', async ({ open, backend }) => {
  Object.assign(backend.shop.opzioni, { paginarichiedi: 'si', richiedi_card_tipo: 'automatico' })
  const page = await open('app')
  const [, marco, sara] = customers(backend)
  // A locator looks for its element anew at each use, so this one serves for all the pages opened
  // below.
  const request = button(page, texts.richiedi_card)
  const ask = async () => {
    await show(page, 'richiedi_card.html')
    await request.click()
  }
  await signIn(page, sara)
  // Refusals by the shop take the place of the page as a result; the lost connection further down
  // is told in a dialog.
  for (const [body, words] of [
    ['no_credit', 'Non è stato possibile richiedere una card. Riprovare in un secondo momento.'],
    [
      'err_limite',
      'Siamo spiacenti la disponibilità giornaliera di card è esaurita.\nSi prega di riprovare un altro giorno.',
    ],
  ]) {
    const undo = backend.fault('richiedi_card.php', { body })
    await ask()
    expect(await result(page)).toBe(words)
    undo()
  }
  const undo = backend.fault('richiedi_card.php', { gone: true })
  await ask()
  expect(await said(page)).toMatch(/^Non è stato possibile inoltrare la richiesta della card/)
  undo()
  await warns(page, 'richiedi_card.php')
  // After the lost connection the page is still there, so the button is pressed again without
  // opening it anew.
  await request.click()
  expect(await result(page)).toBe(texts.ok_auto_sms)
  expect(backend.letters[0]).toMatchObject({ by: 'sms', to: sara.cellulare })
  // The provisional number has given way to a real one: 27 and eleven more digits, thirteen in
  // all.
  expect(sara.codice_chiaro).toMatch(/^27\d{11}$/)

  // The backend changes its account first, and the copy in the app follows, hence the polling.
  await soon(async () => expect((await record(page))?.codice_chiaro).toBe(sara.codice_chiaro))

  await show(page, 'richiedi_card.html')
  await page.getByText(texts.richiesta_card_gia_effettuata).waitFor()
  expect(await request.count()).toBe(0)
  // What she has asked for says nothing of the next customer.
  await signIn(page, marco)
  await show(page, 'richiedi_card.html')
  await request.waitFor()
})

test.concurrent('the web version knows her by the card that she had before, and that she has asked for one', async ({
  open,
  backend,
}) => {
  Object.assign(backend.shop.opzioni, { paginarichiedi: 'si', richiedi_card_tipo: 'automatico' })
  const [, , sara] = customers(backend)
  const page = await open('web')
  await signIn(page, sara, 'web')
  await show(page, 'richiedi_card.html')
  await button(page, texts.richiedi_card).click()
  expect(await result(page)).toBe(texts.ok_auto_sms)
  await restart(page)
  // The request has changed the number in the backend's account. The restarted page starts from
  // the old one and has to arrive at the new.
  expect((await record(page))?.codice_chiaro).toBe(sara.codice_chiaro)
  await show(page, 'richiedi_card.html')
  await page.getByText(texts.richiesta_card_gia_effettuata).waitFor()
})

test.concurrent('the codes of a card are drawn as they are', async ({ open, addPage }) => {
  const page = await open('web')
  const LINK = 'http://card.example/?27_2700010010014_4821'
  // Replaces the one-line `content()` of the page. The barcode takes its number from `DATI`, so
  // that has to be set before it is drawn, while the QR code gets its text directly.
  const body = `content() {
    app.state.DATI = { codice_chiaro: '2700010010014' }
    return [h(app.QrCode, { text: '${LINK}', size: 100 }), h(app.CardBarcode, { height: 170 })]
  }`
  await addPage('codes', pageSource('').replace(/content\(\).*/, body))
  await show(page, 'codes.html')
  const drawn = (selector: string) => page.locator(`${selector} path`).getAttribute('d')
  // The same functions run here, outside the browser, and their paths must equal the drawn ones
  // exactly.
  const [link, number] = await Promise.all([drawQrCode(LINK), drawBarcode('2700010010014')])
  await soon(async () => expect(await drawn('.qr-code')).toBe(link.path))
  await soon(async () => expect(await drawn('.barcode')).toBe(number.path))
  expect(await page.locator('.qr-code').boundingBox()).toMatchObject({ width: 100, height: 100 })
  // Of the 170 asked for, the bars take 100: the height is not that of the svg alone.
  expect(await page.locator('.barcode svg').boundingBox()).toMatchObject({ height: 100 })
  expect(await page.locator('.barcode').innerText()).toBe('2700010010014')
})
