import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Backend, createBackend } from './index'
import type { Account } from './people/accounts'
import { serviceNames } from './server/registry'

let backend: Backend
let giulia: Account
let marco: Account
let marta: Account
beforeEach(async () => {
  backend = await createBackend()
  const named = (name: string) => backend.accounts.find(({ nome }) => nome === name) as Account
  ;[giulia, marco, marta] = ['Giulia', 'Marco', 'Marta'].map(named)
})
afterEach(() => backend.close())

async function ask(name: string, fields: Record<string, string> = {}): Promise<string> {
  const [method, path] = name.includes(' ') ? name.split(' ') : ['legacy', name]
  const isLegacy = method === 'legacy'
  const root = isLegacy ? '/app/webservice/' : '/zelto-server/public/api/'
  const isGet = method === 'GET'
  const answer = await fetch(`${backend.url}${root}${path}${isGet ? `?${new URLSearchParams(fields)}` : ''}`, {
    method: isGet ? 'GET' : 'POST',
    ...(!isLegacy && { headers: { 'X-HTTP-Method-Override': method, 'Content-Type': 'application/json' } }),
    body: isGet ? undefined : isLegacy ? new URLSearchParams(fields) : JSON.stringify(fields),
  })
  return answer.text()
}

/** What a thief may know of somebody, under every name that a service has for it. */
function knownOf({ codice_chiaro: card, email, id, carta_id }: Account): Record<string, string> {
  const names = {
    [card]: ['card', 'codice_chiaro', 'codChiaro', 'cod_carta', 'codiceCarta', 'numeroCardDestinataria', 'cardNumber'],
    [email]: ['email', 'emailvecchia'],
    [String(id)]: ['cliid', 'id', 'a'],
  }
  const fields = Object.entries(names).flatMap(([value, names]) => names.map(name => [name, value]))
  return {
    ...Object.fromEntries(fields),
    username: card,
    cardpadre: card,
    associazioneCardId: String(carta_id),
    lettura: `http://card.localhost/?27_${card}_0000`,
    stringacard: `${card}_0000`,
    dati: JSON.stringify({ id: '10159', user: '001', email }),
    additionalCustomerAttributes: JSON.stringify({ facebook: '10159' }),
    uuid: 'her device',
    cerca: '',
    creditLimit: '0',
    azione: 'portaUnAmico',
    password: '0000',
    pin: '0000',
    tipo: 'ricarica',
    importo: '1.00',
  }
}

test('nobody finds anything of somebody else in any service, or changes it', async () => {
  const secrets = ['nome', 'cognome', 'cellulare', 'password', 'pin', 'token', 'indirizzo', 'codice_scuro'] as const
  const victims = [giulia, marta]
  for (const who of victims) for (const key of secrets) who[key] = `${key} of ${who.id}`
  const before = structuredClone(victims)
  const found: string[] = []
  for (const token of ['', 'undefined', crypto.randomUUID(), String(marco.token)])
    for (const service of serviceNames())
      for (const who of victims)
        for (const file of ['', 'transazioni']) {
          // A letter goes to its owner, whoever asks for it; and who has deleted his own account is no customer any more.
          if (/recupera_password|customer.delete/.test(service)) continue
          const answer = await ask(service, { ...knownOf(who), file, token, customerToken: token, ecotoken: token })
          if (/ of (1001|0011)/.test(answer)) found.push(`${service} ${answer.slice(0, 200)}`)
        }
  expect(found).toEqual([])
  expect(await ask('dati_cliente_full.php', { token: String(giulia.token) })).toContain('cognome of 1001')
  expect(victims).toEqual(before)
})

test('no PIN falls by trying, whatever the way in and the name of the device', async () => {
  const card = marta.codice_chiaro
  const link = (pin: string) => `http://card.localhost/?${backend.shop.pid}_${card}_${pin}`
  const ways: [service: string, fields: (pin: string) => Record<string, string>][] = [
    ['login.php', pin => ({ card, pin })],
    ['login.php', password => ({ email: marta.email, password })],
    ['login.php', password => ({ card, password })],
    ['qrcode_card.php', pin => ({ lettura: link(pin) })],
    ['register_allinone.php', password => ({ email: marta.email, password })],
    ['pos.php', password => ({ azione: 'portaUnAmico', username: card, password })],
    ['operazioni/card_controlla_pin.php', pin => ({ codice_chiaro: card, pin, token: String(marco.token) })],
  ]
  // Who has got her card at the till has no password but her PIN.
  marta.password = marta.pin
  let device = 0
  const attempt = ([service, fields]: (typeof ways)[0], pin: string) =>
    ask(service, { ...fields(pin), uuid: `device ${++device}`, deviceUuid: `device ${device}` })
  for (const way of ways) await attempt(way, '0000')
  for (const way of ways) expect(await attempt(way, marta.pin), way[0]).not.toMatch(/Marta|"ok"|card_slave/)
  const pay = { tipo: 'contanti', importo: '1.00', codice_chiaro: giulia.codice_chiaro, token: String(marta.token) }
  const atTheTill = (pin: string) => ask('operazioni/transazione_effettua.php', { ...pay, pin })
  for (let i = 0; i < 5; i++) await ask('login.php', { card: giulia.codice_chiaro, pin: '0000', uuid: `${i}` })
  expect(await atTheTill(giulia.pin)).toContain('"tipo":"OK"')
})

test('who says that she comes from elsewhere has to prove it', async () => {
  const proof = async (servizio: string, fields: Record<string, string>) =>
    JSON.parse((await ask('identita.php', { servizio, ...fields })).replace(/^no$/, '{}')).accessToken
  const { email } = giulia
  const person = JSON.stringify({ id: '7', email, user: '7' })
  expect(await proof('facebook', { dati: person, chiave: 'x' })).toBeUndefined()
  expect(await proof('facebook', { nome: email, password: 'x' })).toBeUndefined()
  const chiara = await proof('facebook', { nome: 'chiara.rinaldi@example.com', password: 'gelato al fico' })
  const state = 'customerUuid=thief'
  for (const accessToken of ['', 'x.y', chiara]) {
    const dati = JSON.stringify({ id: '7', user: '7', email, accessToken, identityToken: accessToken })
    expect(await ask('postFacebookCustomerV2.php', { dati })).not.toContain(giulia.token)
    expect(await ask('postAppleCustomerV2.php', { dati })).not.toContain(giulia.token)
    expect(await ask('fb_controlla_dati_obbligatori.php', { dati })).not.toContain(giulia.cellulare)
    expect(await ask('login_fb_1.1.php', { idFB: '10159', email, accessToken })).not.toContain(giulia.password)
    await ask('postGoogleCustomer.php', { code: accessToken || email, state })
    expect(await ask('getGoogleCustomer.php', { customerUuid: 'thief' })).toBe('no_customer')
  }
  const own = await proof('facebook', { nome: email, password: 'margherita' })
  expect(await ask('postFacebookCustomerV2.php', { dati: JSON.stringify({ accessToken: own }) })).toContain(
    giulia.token,
  )
})

test('what somebody calls himself is text on the screens of others', async () => {
  const name = '<a href="#" onclick="logout()">x</a>'
  Object.assign(marco, { nome: name, saldo_credito_alt: '20.00', saldo_credito: '20.00' })
  const [hers, martas] = [String(giulia.token), String(marta.token)]
  const fields = { numeroCardDestinataria: giulia.codice_chiaro, importoDaTrasferire: '5' }
  await ask('trasferisci_credito_alternativo.php', { ...fields, token: String(marco.token) })
  const pay = { codice_chiaro: marco.codice_chiaro, tipo: 'euro_da_card', token: martas, pin: marco.pin }
  const referral = { referralCode: `${name}-${marco.id}`, customerToken: hers }
  // Whose friend has got a coupon with her code reads his name, too.
  const friendly = { couponUuid: 'offerta-105', codice: `Giulia-${giulia.id}` }
  expect(await ask('coupon_new_ottieni.php', { ...friendly, token: String(marco.token) })).toContain('"ok"')
  const answers = [
    await ask('transazioni.php', { token: hers }),
    await ask('operazioni/transazione_effettua.php', { ...pay, importo: '1.00' }),
    await ask('operazioni/transazione_effettua.php', { ...pay, importo: '900.00' }),
    await ask('operazioni/card_metodo_pagamento.php', { ...pay, importo: '900.00' }),
    await ask('operazioni/transazioni_operatore.php', { token: martas }),
    await ask('POST out/customer/bring-a-friend/referral', referral),
  ]
  for (const answer of answers) {
    expect(answer).toContain('&#60;a href')
    expect(answer).not.toContain('<a href')
  }
})

test('the pages of whoever runs the shop are closed to others', async () => {
  for (const page of ['posta.php', 'push.php', 'push_tocca.php', 'dispositivi.php'])
    for (const chiave of ['', 'undefined', String(marta.token)])
      expect(await ask(page, { chiave, token: chiave })).toBe('Questa pagina è del negozio.')
})
