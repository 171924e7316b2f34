/*
 * Drives a whole back end over its API, through small helpers that fill carts, use coupons, order
 * and pay, to see who may use a coupon or credit and when it is spent. All tests share one back
 * end. The clock, orders, promotions and carts are set anew before each test, while accounts and
 * stock carry over, so each test that needs a customer makes a fresh one. The last test is about
 * delivery addresses instead.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { CartType } from '../../src/kernel/enums'
import { type Backend, createBackend } from '../index'
import type { Account } from '../people/accounts'
import { CASH, ONLINE } from '../shop/orderable'
import { client } from '../testClient'

let backend: Backend
beforeAll(async () => {
  backend = await createBackend()
})
afterAll(() => backend.close())
beforeEach(() => {
  // At eight the slot of 20:30, which `order` asks for, is still more than the twenty minutes of
  // lead away. Without promotions the amounts depend on dishes, coupon and credit alone.
  const evening = new Date().setHours(20, 0, 0, 0)
  Object.assign(backend.kitchen, { now: () => evening, orders: [], promos: [] })
  backend.kitchen.carts.clear()
})

const [RAGU, TIRAMISU] = [401, 701]
type App = ReturnType<typeof client>

/** A customer of her own, with credit on her card. */
function somebody(saldo_credito = '0'): Account {
  const id = crypto.randomUUID()
  // The rest is copied from the first account. Id, mail and token must be new, or the customers of
  // different tests would share coupons and credit.
  const who = { ...backend.accounts[0], id, email_provata: id, token: crypto.randomUUID(), saldo_credito }
  backend.accounts.push(who)
  return who
}
const add = (app: App, productId = RAGU, quantity = 1) =>
  app.call('POST', 'cart/items', { productId, quantity, format: -1, composition: -1, details: [] })
const use = (app: App, code: string) => app.call('POST', 'cart/coupons/code', { code })
const order = (app: App, cartPaymentId = CASH) =>
  app.call<{ paymentUrl?: string }>('POST', 'checkout', { deliveryTime: '20:30', cartPaymentId })
const hers = async (app: App) => (await app.call('GET', 'checkout')).data.availableCoupons?.length

async function pay(url = '') {
  // The payment page is answered as its form would do it, with the order's key taken from its own
  // address.
  const ordine = new URL(url).searchParams.get('ordine') ?? ''
  return (await fetch(url, { method: 'POST', body: new URLSearchParams({ ordine }) })).text()
}

// Two windows, and both payment pages are open.
test.each(['TARVELLO10', 'PORTICO15', 'GLICINE'])('%s pays for one order', async code => {
  const who = somebody()
  const urls: (string | undefined)[] = []
  // Neither order is paid yet while the carts are filled, so the same code is accepted in both.
  for (const _ of [1, 2]) {
    const app = client(backend, who)
    await app.open(CartType.takeAway)
    await add(app)
    const { needsToChooseForCoupon: gift } = (await use(app, code)).data
    const choices = [{ choice: 1, product: { productId: TIRAMISU, details: [] } }]
    if (gift) await app.call('POST', `cart/coupons/${gift.issuedCouponId}/choice`, { choices })
    urls.push((await order(app, ONLINE)).data.paymentUrl)
  }
  expect(await pay(urls[0])).toContain('Pagamento riuscito')
  // The first payment has used up the coupon, so the second order may not be charged at the price
  // it promised and stays unpaid.
  expect(await pay(urls[1])).toContain('Non ti abbiamo addebitato nulla')
  expect(backend.kitchen.orders.filter(({ paid }) => paid)).toHaveLength(1)
})

test('a coupon that has given nothing stays hers', async () => {
  const app = client(backend, somebody())
  await app.open(CartType.takeAway)
  await add(app)
  backend.kitchen.stock[TIRAMISU] = 5
  const { needsToChooseForCoupon: gift } = (await use(app, 'GLICINE')).data
  const choose = (choice: number) =>
    app.call('POST', `cart/coupons/${gift?.issuedCouponId}/choice`, {
      choices: [{ choice, product: { productId: TIRAMISU, details: [] } }],
    })
  // The gift goes with the last dish, and is asked for again with the next.
  await choose(1)
  const { items } = (await app.call('GET', 'cart')).data.cart
  await app.call('DELETE', `checkout/cart/items/${items[0].uuid}`)
  // The coupon itself has stayed on the cart without its gift, so the next dish brings the
  // question back.
  expect((await add(app)).data.needsToChooseForCoupon?.show).toBe(true)
  // Whoever declines the gift takes the coupon off the cart, which is why the order after it
  // cannot spend it.
  await choose(0)
  await order(app)
  await app.open(CartType.takeAway)
  expect(await hers(app)).toBe(1)
  // Where nothing can come of it, it is not taken.
  await app.open(CartType.takeAway, 2)
  expect(await use(app, 'GLICINE')).toMatchObject({ status: 422 })
})

/** The code of the first table leads to it, whatever store is named beside it. */
async function sit(who?: Account, app = client(backend, who)) {
  const [{ guid: tableUuid }] = backend.kitchen.tables
  const fields = { type: CartType.table, storeId: 2, tableUuid, subcarts: [{ customerName: 'x' }] }
  // The client sends this cart's id with its later calls, so each phone that sits down works on
  // the cart it was given.
  app.common.currentCartUuid = (await app.call('POST', 'cart', fields)).data.cart.uuid
  return app
}

test('who leaves a table, or her phone there, pays for nobody', async () => {
  const giulia = somebody('18.5')
  const hers = await sit(giulia)
  await add(hers, RAGU, 2)
  await hers.call('PUT', 'cart/prepaid-discount', { amount: 18.5 })
  await use(hers, 'PORTICO15')
  const his = await sit()
  const amount = async (app: App) => (await app.call('GET', 'checkout')).data.cart.amount
  // Two dishes at 12 make 24; 15 % off leaves 20.4, and her credit of 18.5 leaves 1.9.
  expect(await amount(his)).toBe(1.9)
  // Her phone stays silent for long.
  const later = backend.kitchen.now() + 20 * 60_000
  backend.kitchen.now = () => later
  // Her credit no longer counts once she is silent, but the coupon is still taken off the amount.
  // Only the attempt to order removes it, and then the full 24 are due.
  expect(await amount(his)).toBe(20.4)
  expect((await order(his)).message).toContain('non si può più usare')
  expect(await amount(his)).toBe(24)
  // The next one on it is not she.
  await hers.call('PUT', 'cart/prepaid-discount', { amount: 10 })
  expect(await amount(his)).toBe(14)
  // Without her token the same phone is no longer hers, so the 10 that she has just offered are
  // not counted.
  hers.common.customerToken = ''
  expect(await amount(hers)).toBe(24)
})

test('at a table everybody orders for all, and pays with her own', async () => {
  const [giulia, marco] = [somebody('18.5'), somebody('5')]
  const [table] = backend.kitchen.tables
  const [hers, his, guest] = [await sit(giulia), await sit(marco), await sit()]
  await add(hers, RAGU, 2)
  await add(his)
  await use(hers, 'PORTICO15')
  await hers.call('PUT', 'cart/prepaid-discount', { amount: 18.5 })
  // Three dishes at 12 make 36, less 15 % is 30.6, and less the credit 12.1. All three phones must
  // see this sum, and the table's own store instead of the one that was sent.
  const toPay = 36 * 0.85 - 18.5
  for (const app of [hers, his, guest]) {
    const { cart } = (await app.call('GET', 'checkout')).data
    expect(cart).toMatchObject({ storeId: table.storeId, amount: Math.round(toPay * 100) / 100 })
  }
  // What she has offered is not for the others to change.
  expect(await his.call('PUT', 'cart/prepaid-discount', { amount: 5 })).toMatchObject({ status: 422 })
  expect(await use(his, 'TARVELLO10')).toMatchObject({ status: 422 })

  // Who has chosen it may have left: it does not keep the others from their dinner.
  backend.kitchen.stock[TIRAMISU] = 1
  await add(his, TIRAMISU)
  backend.kitchen.stock[TIRAMISU] = 0
  // Two, one, the dessert and this one make five: the sold-out dish does not block adding. It
  // comes off at the first attempt to order, which is refused with a message, and the second goes
  // through.
  expect(await add(hers)).toMatchObject({ data: { cart: { totalQuantity: 5 } } })
  expect((await order(hers)).message).toContain('l’abbiamo tolto')
  expect((await order(his)).data).toMatchObject({ order: {} })
  // Marco sends the order, yet the credit that Giulia has offered is spent, and his own is left as
  // it was.
  expect([giulia.saldo_credito, marco.saldo_credito]).toEqual(['0.00', '5'])

  // From a photo of the code nobody orders at night.
  const night = new Date().setHours(3, 0, 0, 0)
  backend.kitchen.now = () => night
  // No cart comes back at three in the morning, so `sit` rejects, and the rejection becomes the
  // word that is compared.
  expect(await sit().catch(() => 'closed')).toBe('closed')
})

test('an order goes where somebody brings it, or to a meeting point', async () => {
  const app = client(backend)
  const home = {
    road: 'Via Zamboni',
    houseNumber: '10',
    city: 'Bologna',
    lat: 44.4955,
    lon: 11.3495,
    doorbell: 'Ferri',
  }
  const { data } = await app.call('POST', 'cart', { storeId: 1, type: CartType.delivery, ...home })
  app.common.currentCartUuid = data.cart.uuid
  const move = (fields: object) => app.call('PUT', 'checkout/cart', fields)
  expect(await move({ city: 'Milano', lat: 45.46, lon: 9.19 })).toMatchObject({ status: 28 })
  // The address of the meeting point wins over the one sent along with it, and the doorbell, which
  // belongs to the home, is emptied.
  expect((await move({ ...home, deliveryZone: 11 })).data.cart).toMatchObject({
    ...{ road: 'Viale delle Magnolie', doorbell: '', zone: { isPickupPoint: 1 } },
  })
})
