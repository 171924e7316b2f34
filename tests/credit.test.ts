/*
 * Follows the second kind of credit and the points as they move between cards: by transfer, from a
 * receipt, as a donation, and in the list of friends' cards. The tests work through the forms and
 * then read the balances from the backend's own account objects, which change in place. Refusals
 * are tried before the successful request, so the final balance also shows that none of them moved
 * anything. Two actions are handed to `happensOnce` as well, with counts that turn a balance into
 * a number of successes.
 */
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import type { Account } from '../backend/people/accounts'
import { back, button, choice, inApp, KINDS, label, onward, said, show, soon, test, textOf } from './app'
import { signIn, who } from './customers'
import { happensOnce } from './once'

/**
 * Returns the live account, so a balance read later is the current one. The cast hides a name that
 * does not exist; such a mistake shows up at the first property that is read.
 */
const named = ({ accounts }: Backend, name: string) => accounts.find(({ nome }) => nome === name) as Account

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a customer passes on her other credit', async ({ open, backend }) => {
    const [giulia, marco] = [named(backend, 'Giulia'), named(backend, 'Marco')]
    const page = await open(kind)
    await signIn(page, giulia, kind)
    await show(page, 'trasferisci_credito_alternativo.html')
    await button(page, 'Conferma').click()
    expect(await said(page)).toBe('Inserire una card destinataria')
    await page.locator('#card').fill(giulia.codice_chiaro)
    await button(page, 'Conferma').click()
    expect(await said(page)).toContain('la tua card')
    await page.locator('#card').fill(marco.codice_chiaro)
    await button(page, 'Conferma').click()
    await button(page, 'Trasferisci').click()
    expect(await said(page)).toBe('Inserire un importo da trasferire')
    // A text that comes at once has its commission, too.
    await page.locator('#importo').fill('12,5')
    await page.getByText('0,25 €').waitFor()
    await button(page, 'Trasferisci').click()
    expect(await said(page, 'No')).toMatch(/trasferire 12,50 Brezo alla card\s+2700010010021, .* di 0,25 €\?/)
    // The question was answered with No, so nothing may have been sent up to here.
    expect(backend.called('trasferisci_credito_alternativo.php')).toEqual([])
    await button(page, 'Trasferisci').click()
    await choice(page, 'Sì').click()
    expect(await textOf(page.locator('.result .descrizione'))).toContain('12,50 Brezo+')
    const sent = Object.fromEntries(backend.called('trasferisci_credito_alternativo.php')[0]?.fields ?? [])
    // Typed as 12,5 with a comma, sent as 12.5 with a point.
    expect(sent).toMatchObject({ importoDaTrasferire: '12.5', numeroCardDestinataria: marco.codice_chiaro })
    // The two balances pay for different things: 12.50 leaves the other credit, 32.00 to 19.50,
    // and the commission of 0.25, which is 2 % of it, leaves the ordinary one, 18.50 to 18.25.
    expect(giulia).toMatchObject({ saldo_credito: '18.25', saldo_credito_alt: '19.50' })
    expect(marco.saldo_credito_alt).toBe('12.50')
  })

  test('a receipt becomes credit, for who is not signed in as well', async ({ open, backend }) => {
    const marco = named(backend, 'Marco')
    const page = await open(kind)
    await show(page, 'eco_brezo.html')
    await page.locator('#card').fill(marco.codice_chiaro)
    await page.locator('#pin').fill('1')
    await button(page, 'Continua').click()
    expect(await said(page)).toBe('Il PIN inserito non è corretto')
    await page.locator('#pin').fill(marco.pin)
    await button(page, 'Continua').click()
    await page.getByRole('button', { name: 'Ines Tarvello' }).click()
    await page.getByText('Ciao Marco!').waitFor()
    await page.locator('#barcode').fill('123')
    await button(page, 'Continua').click()
    expect(await said(page)).toContain('non è di uno scontrino')
    await page.locator('#barcode').fill('8002700100037')
    // The first answer arrives broken, yet the page has to end with the credit. A balance of 4.80
    // and not 9.60 shows that the receipt was counted once.
    backend.fault('ecocompattatori/check_barcode.php', { cut: 2, times: 1 })
    await button(page, 'Continua').click()
    await page.getByText('4,80').waitFor()
    expect(named(backend, 'Ines').saldo_credito_alt).toBe('4.80')
    const sent = backend.called('ecocompattatori/check_barcode.php').at(-1)?.fields ?? []
    const { card_autore_id, ecotoken, token } = Object.fromEntries(sent)
    // While nobody is signed in, ecotoken and token carry the same value.
    expect([card_autore_id, ecotoken]).toEqual(['502', token])
    // What lets him collect for her opens nothing else of hers.
    expect([marco.token, named(backend, 'Ines').token]).not.toContain(token)
    expect(await who(page)).toBe(false)

    // Servers that read the last one know who collects.
    await signIn(page, marco, kind)
    await show(page, 'eco_brezo.html')
    await page.getByRole('button', { name: 'Ines Tarvello' }).click()
    await page.locator('#barcode').fill('8002700100037')
    await button(page, 'Continua').click()
    expect(await said(page)).toContain('già stato usato')
    // Kept as pairs, because token occurs twice and an object would hold just the last one. The
    // order matters too: the last is Marco's own, now that he is signed in.
    const tokens = backend
      .called('ecocompattatori/check_barcode.php')
      .at(-1)
      ?.fields.filter(([key]) => /token/.test(key))
    expect(tokens?.map(([key]) => key)).toEqual(['ecotoken', 'token', 'token'])
    expect(tokens?.at(-1)?.[1]).toBe(marco.token)
  })
})

test('a card that may get something stays, with what that costs', async ({ open, backend }) => {
  const marta = named(backend, 'Marta')
  const page = await open('app')
  await signIn(page, named(backend, 'Giulia'))
  await show(page, 'trasferisci_credito_alternativo.html')
  // The handler must stand before the click that opens the browser's prompt. What it accepts is
  // taken for the scanned code.
  page.once('dialog', dialog => dialog.accept(marta.codice_chiaro))
  await button(page, 'Inquadra il QR code').click()
  // Gives back the text of the question, having answered it as told. An answer of Sì sends the
  // transfer, and one of No leaves everything as it was.
  const transfer = async (amount: string, answer: string) => {
    await page.locator('#importo').fill(amount)
    await button(page, 'Trasferisci').click()
    return said(page, answer)
  }
  // Whoever works for the shop gets all of it. A refusal has the page read again.
  expect(await transfer('900', 'Sì')).toContain('di 0,00 €?')
  expect(await said(page)).toBe('Non hai abbastanza Brezo+.')
  // One request for the options came before the refusal and one after it.
  await soon(() => expect(backend.called('opzioni_trasferimento_credito_alternativo.php').length).toBe(2))
  await show(page, 'transazioni.html')
  await back(page)
  await page.getByText(`N. card destinataria: ${marta.codice_chiaro}`).waitFor()
  // The commission is still zero after a visit to another page, so what applies to Marta's card
  // has come back along with its number.
  expect(await transfer('10', 'No')).toContain('di 0,00 €?')
})

happensOnce('a receipt for the card of somebody else', {
  service: 'ecocompattatori/check_barcode.php',
  by: 'Marco',
  async ask(page) {
    await show(page, 'eco_brezo.html')
    await page.getByRole('button', { name: 'Ines Tarvello' }).click()
    await page.locator('#barcode').fill('8002700100037')
    await button(page, 'Continua').click()
  },
  // One receipt is worth 4.80, so that balance counts as 1. The same receipt is refused when it
  // comes again, hence `isUnique`.
  count: backend => Number(named(backend, 'Ines').saldo_credito_alt) / 4.8,
  told: '4,80',
  isUnique: true,
})

happensOnce('a transfer', {
  service: 'trasferisci_credito_alternativo.php',
  by: 'Giulia',
  async ask(page, backend) {
    await show(page, 'trasferisci_credito_alternativo.html')
    await page.locator('#card').fill(named(backend, 'Marco').codice_chiaro)
    await button(page, 'Conferma').click()
    await page.locator('#importo').fill('5')
    await button(page, 'Trasferisci').click()
    await choice(page, 'Sì').click()
  },
  // Marco has none of this credit at first, so 5.00 counts as one transfer and 10.00 as two.
  count: backend => Number(named(backend, 'Marco').saldo_credito_alt) / 5,
  told: 'trasferiti alla card',
})

test('a donation reaches an association, and nobody else', async ({ open, backend }) => {
  const giulia = named(backend, 'Giulia')
  const page = await open('app')
  await signIn(page, giulia)
  // No id, an id that nobody has, and one that belongs to no association. Each has to end on the
  // home page after its message, without a form for an amount.
  for (const [query, text] of [
    ['', 'Qualcosa non ha funzionato'],
    ['?associazioneCardId=77', 'Qualcosa non ha funzionato'],
    ['?associazioneCardId=502', "un'aassociazione"],
  ]) {
    await show(page, `donazione_associazione.html${query}`)
    expect(await said(page)).toContain(text)
    await page.locator('#home_container').waitFor()
  }
  await show(page, 'donazione_associazione.html?associazioneCardId=0901')
  await page.locator('#importo').fill('40')
  await button(page, 'Dona').click()
  await choice(page, 'Sì').click()
  // She has 32.00, so 40 is refused and the form stays open for another amount. The 5,50 given
  // afterwards leaves 26.50.
  expect(await said(page)).toBe('Non hai abbastanza Brezo+.')
  await page.locator('#importo').fill('5,5')
  await button(page, 'Dona').click()
  expect(await said(page, 'Sì')).toBe("Sicuro di voler donare 5,50 Brezo all'associazione Orti di Via Larga?")
  await onward(page).click()
  expect(giulia.saldo_credito_alt).toBe('26.50')
})

test('friends and their points come from the service that knows them', async ({ open, backend }) => {
  // Numbers come as strings and as numbers. The card shows 120 less 35.5, which is 84.5, and then
  // 15: the points of the first transaction, not the 24 of both.
  const friend = {
    CAR_VCH_CODICECARTACHIARO: '27000',
    CLI_VCH_COGNOME: '<u>Rossi</u>',
    CLI_VCH_NOME: 'Ada',
    TIP_VCH_DESCRIZIONE: 'Oro',
    CAR_INT_PUNTICARICATI: '120',
    CAR_INT_PUNTIUTILIZZATI: '35.5',
    numero_transazioni: 1,
    transazioni: [
      { datat: '01/12/2026', TRA_INT_PUNTI: 1500, maturato_punti: '15' },
      { datat: '01/11/2026', TRA_INT_PUNTI: 9, maturato_punti: 9 },
    ],
  }
  // Who has never bought anything has no points yet.
  const points = { CAR_INT_PUNTICARICATI: null, CAR_INT_PUNTIUTILIZZATI: '', transazioni: [{ maturato_punti: null }] }
  // The later spread wins, so this card keeps the friend's name but has null and an empty string
  // for its points. Both must be shown as 0.
  const other = { ...friend, ...points, CAR_VCH_CODICECARTACHIARO: '27001' }
  // The pattern covers pos.php as well as pos_Verdalia.php, which the last page of this test asks.
  backend.fault(/^pos/, { body: JSON.stringify({ numero_cardslave: 2, card_slave: [friend, other] }) })
  const page = await open('app')
  await signIn(page, named(backend, 'Giulia'))
  await show(page, 'transazioni.html')
  await page.getByRole('tab', { name: 'La mia community' }).click()
  await page.getByRole('heading', { name: 'Le card dei tuoi amici (2)' }).waitFor()
  expect(await textOf(page.locator('.card-movement').last())).toMatch(/27001\n.*\n.*\n0\n.*\n0$/)
  expect(await textOf(page.locator('.card-movement').first())).toMatch(
    /<u>Rossi<\/u> Ada\n.*27000\n.*Oro\n.*\n84.5\n.*\n15$/,
  )
  expect(Object.fromEntries(backend.called('pos.php')[0]?.fields ?? [])).toMatchObject({ areaclientiapp: '27' })
  await page.locator('button.movement-what').first().click()
  await page.getByText('1.500').waitFor()
  expect(await page.locator('.card-movement').count()).toBe(2)
  expect(await label(page)).toBe('Movimenti')
  await show(page, 'transazioni_amico_Verdalia.html')
  await page.getByRole('heading', { name: 'Elenco CARD Amici' }).waitFor()
  await soon(() => expect(backend.called('pos_Verdalia.php').length).toBe(1))
  expect(await inApp(page, ({ state }) => state.LOGIN)).toBe(true)
})
