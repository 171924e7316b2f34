/*
 * Tests the operator's desk over HTTP: payments, refusals, PIN locks, repeated requests and what
 * an operator may read. One back end is started for the whole file and keeps its state from test
 * to test, so order matters: the first test counts on the balances at the start, and the third
 * leaves Giulia's card locked. Requests go through one helper, while balances are read straight
 * from the accounts of the running back end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Movement, OperatorMovements } from '../../src/card/movements'
import { cents } from '../../src/kernel/util'
import { type Backend, createBackend } from '../index'
import type { Account } from '../people/accounts'

let backend: Backend
beforeAll(async () => {
  backend = await createBackend()
})
afterAll(() => backend.close())

/**
 * The account is the back end's own object, so its balances can be read again after a request
 * without looking it up anew.
 */
const named = (name: string) => backend.accounts.find(({ nome }) => nome === name) as Account

async function ask(service: string, who: Account, fields: Record<string, string> = {}) {
  const body = new URLSearchParams({ token: who.token, ...fields })
  const answer = await (await fetch(`${backend.url}/app/webservice/${service}`, { method: 'POST', body })).text()
  // An empty body is read as null, which is what a refused customer gets from `dati_cliente.php`
  // in the last test.
  return JSON.parse(answer || 'null')
}

const operate = (who: Account, tipo: string, to: Account, importo: string, more = {}) =>
  ask('operazioni/transazione_effettua.php', who, { tipo, codice_chiaro: to.codice_chiaro, importo, ...more })

const desk = (who: Account): Promise<OperatorMovements> => ask('operazioni/transazioni_operatore.php', who)
/**
 * Made into numbers in a new array, in the order credit, other credit, points, so a result kept
 * from before does not change with the account.
 */
const balances = ({ saldo_credito, saldo_credito_alt, saldo_punti }: Account) =>
  [saldo_credito, saldo_credito_alt, saldo_punti].map(Number)

test('every way to pay moves what it says, on both sides', async () => {
  const [marta, giulia] = [named('Marta'), named('Giulia')]
  const pin = { pin: giulia.pin }
  expect(await desk(marta)).toMatchObject({
    saldo: { classe: 'label_negativo', testo: 'Devi a Tarvello 48,50\u00a0€' },
  })
  // The rows build on each other, so one cannot be moved or dropped alone. Take 10.01 with
  // `valuta_alternativa`: 2 go from Giulia's other credit to Marta's (32 to 30, 250 to 252), and
  // the remaining 8.01 leave the card (26.16 to 18.15) and Marta's debt (56.16 to 48.15). Points
  // grow by the whole euros paid otherwise, here 8.
  for (const [tipo, importo, customer, operator, debt] of [
    ['ricarica', '20.00', [38.5, 32, 240], 250, '68,50'],
    ['contanti', '10.50', [38.5, 32, 250], 250, '68,50'],
    ['euro_da_card', '12.34', [26.16, 32, 262], 250, '56,16'],
    // A fifth in the other credit.
    ['valuta_alternativa', '10.01', [18.15, 30, 270], 252, '48,15'],
    ['valuta_alternativa_contanti', '5.00', [18.15, 29, 274], 253, '48,15'],
    ['trasferisci_credito', '0.01', [18.15, 29.01, 274], 252.99, '48,15'],
  ] as const) {
    expect(await operate(marta, tipo, giulia, importo, pin), tipo).toMatchObject({ tipo: 'OK' })
    expect(balances(giulia), tipo).toEqual(customer)
    expect(Number(marta.saldo_credito_alt), tipo).toBe(operator)
    const { saldo, transazioni } = await desk(marta)
    expect(saldo?.testo, tipo).toBe(`Devi a Tarvello ${debt}\u00a0€`)
    expect(transazioni[0].note, tipo).toBe('Giulia Ferri, card n. 2700010010014')
    const own: Movement[] = await ask('transazioni.php', giulia)
    // The customer's newest movement and the operator's must show the same amount; comparing cents
    // ignores how it is written.
    expect(cents(own[0].importo), tipo).toBe(cents(transazioni[0].importo))
  }
})

test('what is not allowed, or not covered, changes nothing', async () => {
  const [marta, tommaso, marco] = [named('Marta'), named('Tommaso'), named('Marco')]
  const pin = { pin: marco.pin }
  const before = balances(marco)
  const waiting = backend.accounts.find(({ stato }) => stato === 'card') as Account
  // A row names who acts, the operation, the card, the amount and the words expected, with fields
  // of its own where the right PIN will not do. The amounts include text that JavaScript would
  // accept as a number: '1e3' is 1000, and 400 nines become Infinity.
  for (const [who, tipo, to, importo, testo, more] of [
    [marco, 'ricarica', named('Giulia'), '10.00', /per chi sta alla cassa/],
    [tommaso, 'ricarica', marco, '10.00', /non permette/],
    [marta, 'ricarica', marta, '10.00', /la tua card/],
    [marta, 'ricarica', named('Sara'), '10.00', /non ha ancora una card/],
    [marta, 'ricarica', named('Anna'), '10.00', /scaduta/],
    [marta, 'ricarica', waiting, '10.00', /non è ancora attiva/],
    [marta, 'ricarica', marco, '-10.00', /non va bene/],
    [marta, 'ricarica', marco, '1e3', /non va bene/],
    [marta, 'contanti', marco, '9'.repeat(400), /non va bene/],
    [marta, 'ricarica', marco, '900.00', /versa prima/],
    [marta, 'euro_da_card', marco, '5.01', /non c’è abbastanza/],
    [marta, 'valuta_alternativa', marco, '1.00', /non c’è abbastanza/],
    [marta, 'contanti', marco, '1.00', /Pin errato/, { pin: '0000' }],
    [marta, 'contanti', marco, '1.00', /Pin errato/, { pin: '' }],
    [marta, 'attiva_card', marco, '', /già attiva/],
    [marta, 'regala', marco, '10.00', /per chi sta alla cassa/],
  ] as [Account, string, Account, string, RegExp, object?][]) {
    // A row's own fields replace the PIN altogether, so the row with an empty PIN really sends an
    // empty one.
    const answer = await operate(who, tipo, to, importo, more ?? pin)
    expect(answer, `${tipo} ${testo}`).toMatchObject({ tipo: 'KO', testo: expect.stringMatching(testo) })
  }
  // Marco is the customer in the rows where the amount or the PIN is at fault, so his balances are
  // the ones compared.
  expect(balances(marco)).toEqual(before)
})

test('a card locks after five wrong PINs, and a request that comes again is done once', async () => {
  const [marta, giulia] = [named('Marta'), named('Giulia')]
  const check = (pin: string) =>
    ask('operazioni/card_controlla_pin.php', marta, { codice_chiaro: giulia.codice_chiaro, pin })
  // Four wrong PINs stay below the limit, and the right one after them starts the count again.
  // Otherwise the first wrong PIN of the next five would already lock the card.
  for (let i = 0; i < 4; i++) expect(await check('0000')).toEqual({ esito: 'ko', alert: 'Pin errato' })
  expect(await check(giulia.pin)).toEqual({ esito: 'ok' })
  for (let i = 0; i < 5; i++) await check('0000')
  // Now even the right PIN is refused, and the payment below shows that the lock holds there as
  // well.
  expect(await check(giulia.pin)).toMatchObject({ esito: 'ko', alert: expect.stringContaining('bloccata') })
  expect(await operate(marta, 'contanti', giulia, '1.00', { pin: giulia.pin })).toMatchObject({ tipo: 'KO' })
  // Strangers lock out each other, whatever they call themselves, but neither her own device nor the till.
  const signIn = async (uuid: string, pin: string) => {
    const body = new URLSearchParams({ card: giulia.codice_chiaro, pin, uuid })
    return (await fetch(`${backend.url}/app/webservice/login.php`, { method: 'POST', body })).text()
  }
  // Signs in before the wrong attempts, so that this device has already given the right PIN when
  // they begin.
  expect(await signIn('hers', giulia.pin)).toContain('"nome":"Giulia"')
  // Each attempt has another `uuid`, yet they add up: the next stranger is turned away even with
  // the right PIN.
  for (let i = 0; i < 5; i++) await signIn(`thief ${i}`, '0000')
  expect(await signIn('another thief', giulia.pin)).toBe('riprova')
  expect(await signIn('hers', giulia.pin)).toContain('"nome":"Giulia"')
  // Uses Marco's card, as Giulia's is locked at the till by the PINs tried above.
  expect(await operate(marta, 'contanti', named('Marco'), '1.00', { pin: named('Marco').pin })).toMatchObject({
    tipo: 'OK',
  })

  const before = Number(giulia.saldo_credito)
  // No PIN is sent, and the top-up goes through although her card is locked. The second request
  // carries the same `richiesta`, so it gets the first answer back and the credit grows by 7, not
  // 14.
  const first = await operate(marta, 'ricarica', giulia, '7.00', { richiesta: 'a' })
  expect(await operate(marta, 'ricarica', giulia, '7.00', { richiesta: 'a' })).toMatchObject(first)
  expect(Number(giulia.saldo_credito)).toBe(before + 7)
})

test('an operator never gets to know what would let her in as a customer', async () => {
  const [marta, giulia] = [named('Marta'), named('Giulia')]
  // The link holds the PIN itself, so this also checks that reading a card's code does not hand
  // the PIN back as a field.
  const link = `http://card.localhost/?27_${giulia.codice_chiaro}_${giulia.pin}`
  for (const found of [
    await ask('cerca_card_da_codice.php', marta, { codChiaro: giulia.codice_chiaro, creditLimit: 'null' }),
    await ask('qrcode_card.php', marta, { lettura: link, creditLimit: 'null' }),
    await ask('operazioni/dati_cliente.php', marta, { codice_chiaro: giulia.codice_chiaro }),
  ]) {
    expect(found).toMatchObject({ nome: 'Giulia', codice_chiaro: giulia.codice_chiaro })
    for (const secret of ['token', 'pin', 'password']) expect(found).not.toHaveProperty(secret)
  }
  // The same searches made by a customer find nothing: one answers with an error, the other with
  // null.
  expect(await ask('cerca_card_da_codice.php', giulia, { codChiaro: '2700010010021' })).toMatchObject({ error: true })
  expect(await ask('operazioni/dati_cliente.php', giulia, { codice_chiaro: '2700010010021' })).toBeNull()
})
