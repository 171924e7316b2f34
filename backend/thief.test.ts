import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Backend, createBackend } from './index'
import type { Account } from './people/accounts'
import { serviceNames } from './server/registry'
import { RECEIPTS } from './shop/desk'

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

/** What an app gets that signs in with this password. */
const signIn = async (email: string, password: string, more = {}) => {
  const answer = await ask('login.php', { email, password, ...more })
  return answer.startsWith('{') ? JSON.parse(answer) : answer
}
const facebook = async (nome: string, password: string): Promise<string> =>
  JSON.parse(await ask('identita.php', { nome, password })).accessToken
const [CHIARA, DAVIDE] = [
  ['chiara.rinaldi@example.com', 'gelato al fico'],
  ['3331002004', 'liquirizia'],
] as const
const newPassword = () => String(backend.letters[0]?.text.split(' ').at(-1))

/** What a thief tries, and what it must not bring. */
const TRICKS: Record<string, () => Promise<void>> = {
  async 'names what every record inherits'() {
    const forged = { rights: ['ricarica'], line: 1e9, done: [] }
    const fields = { x: {}, [`x[constructor][prototype][${giulia.id}]`]: forged }
    await ask('POST out/totem/register', fields as never)
    await ask('GET out/shop/gifts', { 'x[0]': '1', 'x[constructor][prototype][zz]': '1', 'y[length]': '4e9' })
    for (const all of [{}, []]) expect(Object.keys(Object.getPrototypeOf(all))).toEqual([])
    const pay = { tipo: 'ricarica', importo: '900.00', codice_chiaro: marco.codice_chiaro, token: String(giulia.token) }
    expect(await ask('operazioni/transazione_effettua.php', pay)).toContain('KO')
  },

  async 'is many customers by one account elsewhere'() {
    const dati = JSON.stringify({ accessToken: await facebook(...CHIARA) })
    const { loginInfo } = JSON.parse(await ask('postFacebookCustomerV2.php', { dati })).data
    const additionalCustomerAttributes = JSON.stringify(loginInfo.additionalCustomerAttributes)
    const { length } = backend.accounts
    for (const n of [1, 2, 3]) {
      const formOutput = JSON.stringify([2, 3, 6, 7].map(id => ({ id, value: `${n}${id}@example.com` })))
      await ask('dynamic_customer_data_edit_V3.php', { formOutput, additionalCustomerAttributes })
    }
    expect(backend.accounts).toHaveLength(length + 1)
  },

  async 'types the address of somebody who comes later'() {
    const [email] = CHIARA
    expect(await ask('salva_dati.php', { token: String(marco.token), email })).toBe('ok')
    const dati = JSON.stringify({ accessToken: await facebook(...CHIARA) })
    expect(await ask('postFacebookCustomerV2.php', { dati })).not.toContain(marco.token)
    marco.email = 'marco.bellini@example.com'
    const typed = { email, cellulare: '3400001', nome: 'D', accessToken: await facebook(...DAVIDE) }
    const { cliente } = JSON.parse(await ask('login_fb_1.1.php', typed))
    const before = await signIn(email, cliente.password)
    expect(await ask('postFacebookCustomerV2.php', { dati })).not.toContain(before.token)
    // She gets in by a letter, and he is out.
    await ask('recupera_password.php', { email })
    const hers = await signIn(email, newPassword())
    expect([hers.token, hers.pin]).not.toContain(before.token)
    expect(await ask('dati_cliente_full.php', { token: before.token })).toBe('unexisting_customer')
    expect(await ask('login.php', { card: before.codice_chiaro, pin: before.pin })).not.toContain(hers.token)
    const again = { ...typed, cellulare: '3400002', email: 'd@example.com' }
    expect(await ask('login_fb_1.1.php', again)).toContain('d@example.com')
  },

  async 'asks for a new password of hers'() {
    const { email, password, token } = giulia
    await ask('recupera_password.php', { email })
    expect(await signIn(email, password)).toMatchObject({ token })
    // Another letter changes nothing for who has the first one in her hand.
    const first = newPassword()
    await ask('recupera_password.php', { email })
    // It ends the sign-in on the phone that she has lost, which knows the number of her card and the PIN, too.
    const { codice_chiaro: card, pin } = giulia
    const { token: latest } = await signIn(email, first)
    expect(latest).not.toBe(token)
    expect(await signIn(email, password, { token })).toBe('unexisting_customer')
    expect(await ask('login.php', { card, pin })).not.toContain(latest)
  },

  async 'tries passwords until nobody gets in'() {
    const { email, password } = giulia
    await signIn(email, password, { uuid: 'web', deviceUuid: 'her browser' })
    for (let n = 0; n < 5; n++) await signIn(email, `x${n}`, { uuid: 'web', deviceUuid: `${n}` })
    expect(await signIn(email, password, { uuid: 'web', deviceUuid: 'her browser' })).toMatchObject({ nome: 'Giulia' })
    // Elsewhere she is not told that her password is wrong, and a new one helps at once.
    expect(await signIn(email, password, { uuid: 'web' })).toBe('riprova')
    await ask('recupera_password.php', { email })
    expect(await signIn(email, newPassword(), { uuid: 'web' })).toMatchObject({ nome: 'Giulia' })
  },

  async 'sends her a link to Google'() {
    const redirect_uri = `${backend.url}/app/webservice/postGoogleCustomer.php`
    const typed = { nome: giulia.email, password: 'margherita' }
    const page = await ask('google.php', { state: 'customerUuid=thief', redirect_uri, ...typed })
    const back = /url=([^"]+)/.exec(page)?.[1].replaceAll('&#38;', '&') ?? ''
    expect(await (await fetch(back)).text()).toContain('Vuoi entrare')
    expect(await ask('getGoogleCustomer.php', { customerUuid: 'thief' })).toBe('no_customer')
  },

  async 'has a proof made for a service of his own'() {
    const forged = `${Buffer.from(JSON.stringify({ id: '7', email: giulia.email })).toString('base64url')}=`
    const [nome, password] = CHIARA
    const answer = await ask('identita.php', { nome, password, servizio: `facebook ${forged}` })
    const accessToken = `${forged} ${JSON.parse(answer.replace(/^no$/, '{}')).accessToken}`
    expect(await ask('postFacebookCustomerV2.php', { dati: JSON.stringify({ accessToken }) })).not.toContain(
      giulia.token,
    )
  },

  async 'counts through the codes that are worth money'() {
    const token = String(marco.token)
    const tries = ['2', '3', '4', '5', '6'].map(barcode => ask('ecocompattatori/check_barcode.php', { barcode, token }))
    await Promise.all(tries)
    const [barcode] = Object.keys(RECEIPTS)
    expect(await ask('ecocompattatori/check_barcode.php', { barcode, token })).toContain('Troppi codici')
    expect(await ask('coupon_brucia_carica_credito.php', { codice: 'BUONO-10', token })).toContain('Troppi codici')
  },

  async 'learns the name of a request'() {
    const card = backend.accounts.find(({ stato }) => stato === 'card') as Account
    const person = { nome: 'Bea', cognome: 'Zoli', email: 'bea@example.com', telefono: '3499', password: 'segreta' }
    const fields = {
      ...person,
      consenso_privacy: '1',
      stringacard: `${card.codice_chiaro}_${card.pin}`,
      richiesta: 'M',
    }
    expect(await ask('register_allinone_attiva_card.php', fields)).toContain(card.pin)
    expect(await ask('esito_richiesta.php', { nome: 'M' })).toMatch(/ok_attivata\|"/)
    const { email, password } = giulia
    const registered = await ask('register_allinone.php', { email, password, richiesta: 'N' })
    expect(registered).toContain(giulia.pin)
    for (const token of ['', String(marco.token)])
      expect(await ask('esito_richiesta.php', { nome: 'N', token })).toContain('"loginInfo":null')
  },

  async 'guesses names by the codes of friends'() {
    const isKnown = async (codice: string, fields = {}) =>
      (await ask('coupon_new_check_codice.php', { couponUuid: 'offerta-105', codice, ...fields })).includes('"ok"')
    const right = `Giulia-${giulia.id}`
    for (const fields of [{}, { token: String(marco.token) }]) {
      expect(await isKnown(right, fields)).toBe(true)
      for (const name of ['Anna', 'Sara', 'Elena', 'Ines', 'Paola']) await isKnown(`${name}-${giulia.id}`, fields)
      expect(await isKnown(right, fields)).toBe(false)
    }
    const referral = { referralCode: right, customerToken: String(marco.token) }
    expect(await ask('POST out/customer/bring-a-friend/referral', referral)).not.toContain('Giulia')
  },
}

test.each(Object.keys(TRICKS))('a thief gets nothing who %s', name => TRICKS[name]())

test('no two customers have one number, wherever they have become customers', async () => {
  const card = backend.accounts.find(({ stato }) => stato === 'card')
  const activate = { tipo: 'attiva_card', codice_chiaro: String(card?.codice_chiaro), nome: 'Bruna', cognome: 'S' }
  const before = Math.max(...backend.accounts.map(({ id }) => Number(id)))
  await ask('operazioni/transazione_effettua.php', { ...activate, token: String(marta.token) })
  const fields = { nome: 'T', email: 't@example.com', telefono: '35', password: 'abcde', consenso_privacy: '1' }
  await ask('register.php', fields)
  const [first, second] = [card, backend.accounts.at(-1)].map(one => Number(one?.id))
  expect([first > before, second]).toEqual([true, first + 1])
})
