import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Checkout } from '../src/cart/types'
import { CartType } from '../src/kernel/enums'
import { type Backend, createBackend } from './index'
import type { Account } from './people/accounts'
import { TERMINAL } from './restaurant/kiosk'
import { serviceNames } from './server/registry'
import { CASH, ONLINE } from './shop/orderable'
import { client } from './testClient'

const [RAGU, WATER, TIRAMISU, BUFALA, PROSCIUTTO] = [401, 801, 701, 203, 202]
const KIOSK = 'kiosk at the door'

let backend: Backend
let [giulia, marco]: Account[] = []
beforeEach(async () => {
  backend = await createBackend()
  ;[giulia, marco] = backend.accounts
  const evening = new Date().setHours(20, 0, 0, 0)
  backend.kitchen.now = () => evening
  backend.kitchen.kiosks.set(KIOSK, 'Ingresso')
})
afterEach(() => backend.close())

type App = ReturnType<typeof client>
type Reply = Partial<Checkout> & { order?: { id: number }; paymentUrl?: string; successUrl?: string }

function app(who?: Partial<Account>, device?: string) {
  const one = client(backend, who as Account)
  if (device) Object.assign(one.common, { deviceUuid: device })
  return one
}
const add = (to: App, productId = RAGU, more: object = {}) =>
  to.call('POST', 'cart/items', { productId, quantity: 1, format: -1, composition: -1, details: [], ...more })
const order = (from: App, cartPaymentId = CASH, more: object = {}) =>
  from.call<Reply | undefined>('POST', 'checkout', { deliveryTime: '20:30', cartPaymentId, placeholder: '7', ...more })
const useCode = (at: App, code: string) => at.call('POST', 'cart/coupons/code', { code })

async function legacy(service: string, fields: Record<string, string>) {
  const body = new URLSearchParams(fields)
  return (await fetch(`${backend.url}/app/webservice/${service}`, { method: 'POST', body })).text()
}

/** A new order at the kiosk. */
async function atKiosk() {
  const kiosk = app(undefined, KIOSK)
  Object.assign(kiosk.common, { isTotem: 1, isWindowsTotem: 1 })
  await kiosk.open(CartType.counter)
  return kiosk
}
const holdCard = (kiosk: App, search = giulia.codice_chiaro) =>
  kiosk.call<{ list: Account[] }>('GET', '../../pos/clienti', { search })

test('no service tells or gives a thief anything who knows every number', async () => {
  const [hers, kiosk, table] = [app(giulia), await atKiosk(), app(giulia)]
  await hers.open(CartType.delivery)
  await add(hers, RAGU, { quantity: 2 })
  await hers.call('PUT', 'checkout/cart', { notes: 'Suona Ferri', doorbell: 'Ferri' })
  await order(hers, CASH, { notes: 'Suona Ferri' })
  await hers.open(CartType.takeAway)
  await add(hers)
  await table.call('POST', 'cart', {
    ...{ type: CartType.table, storeId: 1, subcarts: [{ customerName: 'Giulia Ferri' }] },
    tableUuid: backend.kitchen.tables[0].guid,
  })
  await add(kiosk)
  await order(kiosk, TERMINAL, { placeholder: 'Giulia' })

  const ofHers = () =>
    JSON.stringify([
      giulia,
      [...backend.kitchen.carts.values()].filter(({ uuid }) => uuid === hers.common.currentCartUuid),
      backend.kitchen.orders.filter(({ customer, device }) => customer === giulia.id || device === KIOSK),
      backend.purchases.list.filter(({ customer }) => customer === giulia.id),
      backend.coupons.copies.filter(({ customer }) => customer === giulia.id),
      [...backend.kitchen.kiosks],
    ])
  const before = ofHers()
  const { carts, orders } = backend.kitchen
  const own = [carts.get(hers.common.currentCartUuid), ...orders, ...backend.purchases.list.slice(-1)]
  const coupon = backend.coupons.copies.find(({ customer }) => customer === giulia.id)
  const numbers = [...own, coupon, giulia].map(one => String(one?.id)).concat(giulia.codice_chiaro, 'ultimo_ordine')
  const kinds = ['', 'elenco', 'dettaglio', 'nota', 'assegnati', 'usati', 'mio']
  const secrets = [giulia.token, giulia.cognome, giulia.cellulare, giulia.codice_chiaro, 'posPrinterToken', KIOSK]
  const told = new Set<string>()

  async function ask(service: string, token: string, number: string, tipo: string) {
    const [method, path] = service.split(' ')
    const name = path.replace(/:\w+/g, number)
    const fields = {
      ...{ token, customerToken: token, uuid: 'web', deviceUuid: 'thief', clientUuid: 'thief', name: 'Ingresso' },
      ...{ tipo, cartPaymentId: String(TERMINAL) },
    }
    for (const key of ['id', 'ordine', 'dettaglio', 'coupon', 'search', 'chiave', 'codice', 'currentCartUuid', 'nota'])
      Object.assign(fields, { [key]: number })
    const isOld = method === 'legacy'
    const isRead = method === 'GET'
    const root = `${backend.url}/${isOld ? 'app/webservice' : 'zelto-server/public/api'}/`
    const query = new URLSearchParams(fields)
    const answer = await fetch(root + name + (isRead ? `?${query}` : ''), {
      method: isRead ? 'GET' : 'POST',
      headers: isOld ? {} : { 'X-HTTP-Method-Override': method },
      body: isRead ? undefined : isOld ? query : JSON.stringify(fields),
    })
    const text = await answer.text()
    // What she has asked with is no news.
    const news = secrets.filter(secret => secret && secret !== number && text.includes(String(secret)))
    if (news.length || answer.status >= 500) told.add(`${name} ${tipo} ${answer.status}: ${news}`)
  }
  // Who has deleted his own account is no customer any more.
  for (const token of ['', 'undefined', String(marco.token)])
    for (const service of serviceNames().filter(name => !name.includes('customer.delete')))
      await Promise.all(
        numbers.flatMap(number =>
          (/ordine_web|coupon/.test(service) ? kinds : ['']).map(kind => ask(service, token, number, kind)),
        ),
      )
  expect([...told]).toEqual([])
  expect(ofHers()).toBe(before)
})

async function sit(customerName: string) {
  const guest = app()
  const at = { type: CartType.table, storeId: 1, tableUuid: backend.kitchen.tables[1].guid }
  const { cart } = (await guest.call('POST', 'cart', { ...at, subcarts: [{ customerName }] })).data
  guest.common.currentCartUuid = cart.uuid
  return guest
}

/** What a thief tries, and what it must not bring. */
const TRICKS: Record<string, () => Promise<void>> = {
  async 'pays from her phone at the terminal of a kiosk'() {
    const phone = app(marco)
    Object.assign(phone.common, { isTotem: 1, isWindowsTotem: 1 })
    await phone.open(CartType.counter)
    await add(phone)
    expect((await order(phone, TERMINAL)).data).toBeNull()
  },

  async 'tells that the terminal has taken the money'() {
    const kiosk = await atKiosk()
    await add(kiosk)
    const { successUrl = '' } = (await order(kiosk, TERMINAL)).data ?? {}
    const tell = (by: App) => by.call('GET', successUrl.replace('out/selforder/', ''))
    backend.kitchen.kiosks.set('kiosk at the bar', 'Bar')
    for (const other of [app(), app(marco), app(undefined, 'kiosk at the bar')])
      expect((await tell(other)).data).toBeNull()
    expect(backend.kitchen.orders.at(-1)?.paid).toBe(false)
    expect((await tell(kiosk)).data).toMatchObject({ tallon: {} })
  },

  async 'calls her device a kiosk'() {
    const own = app(marco)
    await own.call('POST', '../totem/register', { name: 'Ingresso', clientUuid: own.common.deviceUuid })
    expect(await own.call('GET', '../totem/config')).toMatchObject({ data: { isWaiting: true } })
    await own.open(CartType.counter)
    expect((await holdCard(own)).data).not.toHaveProperty('list')
    expect(await legacy('negozio.php', { totem: own.common.deviceUuid, chiave: 'x' })).not.toContain('Ingresso')
    expect(backend.kitchen.kiosks.has(own.common.deviceUuid)).toBe(false)
  },

  async 'takes along what a kiosk knows of a card'() {
    giulia.saldo_credito = '50'
    const kiosk = await atKiosk()
    await add(kiosk)
    const [{ token, nome }] = (await holdCard(kiosk)).data.list
    expect(nome).toBe('Giulia')
    const withToken = (one: App) => Object.assign(one.common, { customerToken: token }) && one
    withToken(kiosk)
    // Points are all that it is good for.
    expect(await kiosk.call('PUT', 'cart/prepaid-discount', { amount: 12 })).toMatchObject({ status: 422 })
    expect((await kiosk.call('GET', 'checkout')).data.availableCoupons).toEqual([])
    expect((await kiosk.call<{ list: [] }>('GET', 'orders')).data.list).toEqual([])
    const phone = withToken(app())
    phone.common.currentCartUuid = kiosk.common.currentCartUuid
    expect((await phone.call<{ list: [] }>('GET', 'orders')).data.list).toEqual([])
    expect(await legacy('ordine_web.php', { tipo: 'elenco', token: String(token) })).toBe('')
    const next = withToken(await atKiosk())
    await add(next)
    await order(next)
    expect(backend.kitchen.orders.at(-1)?.customer).toBeUndefined()
    await order(kiosk)
    expect(backend.kitchen.orders.at(-1)?.customer).toBe(giulia.id)
  },

  async 'eats for a voucher that nobody has paid'() {
    const gift = { name: 'Marco', wrapping: 1, delivery: 'ritiro' }
    const buy = (amount: unknown) => app().call<{ code: string }>('POST', '../shop/gifts', { ...gift, amount })
    for (const amount of ['1e400', 1e9, 'tanto', -50, null]) expect((await buy(amount)).data).toBeNull()
    const { code } = (await buy(20)).data
    const phone = app(marco)
    await phone.open(CartType.takeAway)
    await add(phone)
    expect(await useCode(phone, code)).toMatchObject({ status: 422 })
    await legacy('negozio.php', { chiave: backend.key, buono: code })
    await useCode(phone, code)
    expect((await phone.call('GET', 'checkout')).data.availableCoupons).toMatchObject([{ creditoCaricato: 20 }])
  },

  async 'is welcome again and again'() {
    const codes: unknown[] = []
    for (const device of ['one', 'two', 'three']) {
      await app(undefined, device).call('POST', '../coupons/redeem', { code: 'TARVELLO10' })
      const phone = app(marco, device)
      await phone.open(CartType.takeAway)
      await add(phone)
      await useCode(phone, 'TARVELLO10')
      codes.push((await phone.call('GET', 'checkout')).data.cart.amount)
      await order(phone)
    }
    expect(codes).toEqual([2, 12, 12])
    expect(await useCode(await atKiosk(), 'TARVELLO10')).toMatchObject({ status: 422 })
  },

  async 'stands at a kiosk after somebody with a coupon'() {
    const first = await atKiosk()
    await add(first)
    await useCode(first, 'GLICINE')
    const next = await atKiosk()
    await add(next)
    expect((await next.call('GET', 'checkout')).data).toMatchObject({ availableCoupons: [], coupons: [] })
  },

  async 'signs in for a moment on the phone of a guest'() {
    await app(undefined, 'her phone').call('POST', '../coupons/redeem', { code: 'PORTICO15' })
    const { email, password } = marco
    await legacy('login.php', { email, password, uuid: 'her phone' })
    const listOf = async (who: Partial<Account>, device: string) =>
      (await app(who, device).call<{ list: [] }>('GET', '../coupons/assigned')).data.list.map(({ nome }) => nome)
    await listOf(marco, 'her phone')
    expect(await listOf({}, 'her phone')).toEqual(['Il 15% sotto i portici'])
    expect(await listOf(marco, 'his phone')).not.toContain('Il 15% sotto i portici')
    expect(await listOf({}, 'web')).toEqual([])
  },

  async 'leaves out so much that a dish costs nothing'() {
    const phone = app(marco)
    await phone.open(CartType.takeAway)
    const { variations } = (
      await phone.call<{ variations: { ingredients: { id: number; nome: string }[] } }>('GET', `products/${BUFALA}`)
    ).data
    const bufala = variations.ingredients.find(({ nome }) => /bufala/i.test(nome))
    const less = { variationId: bufala?.id, operator: 2, description: '<button>' }
    const wanted = (count: number) => ({ format: 1, details: [{ variations: Array(count).fill(less) }] })
    expect(await add(phone, BUFALA, wanted(9))).toMatchObject({ status: 422 })
    const { cart } = (await add(phone, BUFALA, wanted(1))).data
    expect(cart.amount).toBeGreaterThan(5)
    // Others at a table read it.
    expect(JSON.stringify(cart)).not.toContain('<button>')
  },

  async 'makes a glass of water of a menu, and keeps its dishes'() {
    const phone = app(marco)
    await phone.open(CartType.takeAway)
    const one = (productId: number) => ({ quantity: 1, details: [{ productId, variations: [] }] })
    const groups = [
      { id: 11, item: one(RAGU) },
      { id: 12, item: one(504) },
    ]
    const [{ uuid }] = (await phone.call('POST', 'cart/menu-items', { menuId: 1, quantity: 1, groups })).data.cart.items
    const water = { productId: WATER, quantity: 1, format: -1, composition: -1, details: [] }
    const { cart } = (await phone.call('PUT', `cart/items/${uuid}`, water)).data
    expect(cart.items[0].menuItems).toBeUndefined()
  },

  async 'leaves out what was never in a dish'() {
    const phone = app(marco)
    await phone.open(CartType.takeAway)
    const never = [33, 34, 67].map(variationId => ({ variationId, operator: 2 }))
    expect(await add(phone, PROSCIUTTO, { format: 1, details: [{ variations: never }] })).toMatchObject({ status: 422 })
  },

  async 'plays a kiosk'() {
    const play = async (type: number, who?: Account) => {
      const phone = app(who)
      Object.assign(phone.common, { isTotem: 1 })
      await phone.open(type)
      await add(phone, RAGU, { quantity: 2 })
      return phone
    }
    // Who stands at the till pays there; a door has to be somebody's.
    expect((await order(await play(CartType.counter))).data).toMatchObject({ order: {} })
    expect((await order(await play(CartType.delivery))).data).toBeNull()
    expect(await useCode(await play(CartType.counter), 'PORTICO15')).toMatchObject({ status: 422 })
    const used: boolean[] = []
    for (const _ of [1, 2]) {
      const phone = await play(CartType.counter, marco)
      used.push(!!(await useCode(phone, 'PORTICO15')).data)
      await order(phone)
    }
    expect(used).toEqual([true, false])
  },

  async 'uses a coupon elsewhere while the terminal waits for her card'() {
    const copy = backend.coupons.copies.find(({ customer, used }) => customer === giulia.id && !used)
    const coffee = { choices: [{ choice: 1, product: { productId: 808, details: [] } }] }
    const kiosk = await atKiosk()
    await add(kiosk)
    await useCode(kiosk, String(copy?.code))
    await kiosk.call('POST', `cart/coupons/${copy?.id}/choice`, coffee)
    const { successUrl = '' } = (await order(kiosk, TERMINAL)).data ?? {}
    const phone = app(giulia)
    await phone.open(CartType.takeAway)
    await add(phone)
    await phone.call('POST', 'cart/coupons', { id: copy?.id })
    await phone.call('POST', `cart/coupons/${copy?.id}/choice`, coffee)
    await order(phone)
    expect(await kiosk.call('GET', successUrl.replace('out/selforder/', ''))).toMatchObject({ status: 422 })
    expect(backend.kitchen.refunds).toHaveLength(1)
  },

  async 'orders much and fetches nothing'() {
    const phone = app(marco)
    await phone.open(CartType.takeAway)
    await add(phone, RAGU, { quantity: 40 })
    const { saldo_punti } = marco
    expect((await order(phone)).data).toMatchObject({ order: {} })
    const { now } = backend.kitchen
    backend.kitchen.now = () => now() + 24 * 60 * 60_000
    await legacy('transazioni.php', { token: String(marco.token) })
    expect(marco.saldo_punti).toBe(saldo_punti)
  },

  async 'names a guest whom nobody can read'() {
    const [thief, guest] = [await sit('Ivo'), await sit('Sara')]
    const quickRegisterCustomerId = { toString: 1 }
    await thief.call('PUT', 'checkout/cart', { sessionData: { quickRegisterCustomerId } }).catch(() => {})
    expect(await guest.call('GET', 'cart')).toMatchObject({ data: { cart: {} } })
  },

  async 'says that a far address is near'() {
    const ferrara = { road: 'Corso Giovecca', houseNumber: '1', city: 'Ferrara', lat: 44.4955, lon: 11.3495 }
    const at = { storeId: 1, type: CartType.delivery }
    expect(await app(marco).call('POST', 'cart', { ...at, ...ferrara })).toMatchObject({ status: 28 })
    const milan = { ...ferrara, road: 'Via Zamboni', city: 'Milano' }
    expect(await app(marco).call('POST', 'cart', { ...at, ...milan })).toMatchObject({ status: 28 })
    const phone = app(marco)
    await phone.open(CartType.delivery)
    expect(await phone.call('PUT', 'checkout/cart', { city: 'Milano' })).toMatchObject({ status: 28 })
  },

  async 'deletes her account and comes again'() {
    const paid: unknown[] = []
    for (const telefono of ['3501', '3502']) {
      const person = { nome: 'T', email: 't@example.com', telefono, password: 'abcde', consenso_privacy: '1' }
      await legacy('register.php', person)
      await fetch(backend.letters[0]?.link ?? '')
      const phone = app(JSON.parse(await legacy('login.php', { email: person.email, password: person.password })))
      await phone.open(CartType.takeAway)
      await add(phone)
      await useCode(phone, 'TARVELLO10')
      await order(phone)
      paid.push(backend.kitchen.orders.at(-1)?.toPay)
      await phone.call('POST', '../customer/delete')
    }
    expect(paid).toEqual([200, 1200])
  },

  async 'takes off what others at the table have chosen'() {
    const [sara, thief] = [await sit('Sara'), await sit('Thief')]
    await add(sara, RAGU, { quantity: 2 })
    await add(sara, 806, { oneTimeOfferId: 72 })
    expect((await thief.call('POST', '../one-time-offers/72/choice', { choices: [] })).data.cart.items).toHaveLength(2)
  },

  async 'covers the screens of a table with her name'() {
    const thief = await sit(`<button class="pulsante">${'x'.repeat(1e4)}`)
    const friend = await sit('Sara')
    const [{ uuid }] = (await add(thief, TIRAMISU)).data.cart.items
    const { message = '' } = await friend.call('DELETE', `checkout/cart/items/${uuid}`)
    expect(message).toContain('button')
    expect(message).not.toContain('<')
    expect(message.length).toBeLessThan(300)
  },

  async 'orders without paying at the bank'() {
    const phone = app(marco)
    await phone.open(CartType.takeAway)
    await add(phone)
    const { data } = await order(phone, ONLINE)
    expect(data?.paymentUrl).toContain('paga.php')
    expect(backend.kitchen.orders.at(-1)?.paid).toBe(false)
    expect((await phone.call<{ list: { id: number }[] }>('GET', 'orders')).data.list[0]?.id).not.toBe(data?.order?.id)
  },
}

test.each(Object.keys(TRICKS))('a thief gets nothing who %s', name => TRICKS[name]())
