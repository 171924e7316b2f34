/*
 * Sends a running backend the calls of a customer's app and checks what the cart becomes. The
 * tests open a cart through `client`, fill it and read it back from the answers. In between they
 * change credit, clock or stock directly on the backend, as a counter, time or a kitchen would.
 * The sums rest on a margherita at 7.50.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { CartType } from '../../src/kernel/enums'
import { type Backend, createBackend } from '../index'
import { INGREDIENTS } from '../shop/menu'
import { client } from '../testClient'

const [MARGHERITA, PANNA_COTTA] = [201, 702]
const HOUR = 60 * 60_000

let backend: Backend
// Tests overwrite accounts, clock and stock in place, so none may inherit the backend of another.
beforeEach(async () => {
  backend = await createBackend()
})
afterEach(() => backend.close())

/**
 * The price of 0.01 is a false one on purpose: the totals below show that the backend reckons with
 * its own. `more` is spread last, so it can overwrite any field with nonsense.
 */
const dish = (productId: number, quantity = 1, more: object = {}) => ({
  ...{ productId, quantity, price: 0.01, format: productId < 400 ? 1 : -1, composition: -1, details: [] },
  ...more,
})

test('credit pays for no more than the dishes, and only as much as she who has offered it has', async () => {
  const [giulia, marco] = backend.accounts
  giulia.saldo_credito = '18.50'
  const { call, common, open } = client(backend, giulia)
  await open(CartType.takeAway)
  await call('POST', 'cart/items', dish(MARGHERITA, 2))
  const pay = async (amount: unknown) => (await call('PUT', 'cart/prepaid-discount', { amount })).data

  // Two pizzas make 15.00, less 7.30 leaves 7.70. The credit shows up as a line of its own, yet
  // does not count as a third piece.
  const { cart, options } = await pay(7.3)
  expect(cart).toMatchObject({ amount: 7.7, totalQuantity: 2 })
  expect(cart.items.at(-1)).toMatchObject({ isPrepaidDiscount: 1, amount: -7.3 })
  expect(options).toMatchObject({ currentPrepaidAmount: 7.3, maxPrepaidAmountAvailable: 15 })
  // She has 18.50, but the dishes cost 15.00, and that is the lower limit.
  for (const much of [15.01, 1e300]) expect((await pay(much)).options.currentPrepaidAmount).toBe(15)
  for (const nothing of [-5, 'tutto', null, {}]) expect((await pay(nothing)).cart.amount).toBe(15)

  await pay(10)
  // Spent at the counter meanwhile.
  giulia.saldo_credito = '4'
  // Of the 10.00 offered, 4.00 are still there, so 15.00 - 4.00 remain to be paid.
  expect((await call('GET', 'checkout')).data.cart.amount).toBe(11)
  Object.assign(marco, { saldo_credito: '1' })
  common.customerToken = marco.token ?? ''
  // Marco has 1.00 himself. The full 15.00 shows that neither her credit nor his is used when
  // another customer takes over the cart.
  expect((await call('GET', 'checkout')).data.cart.amount).toBe(15)
})

test('a cart goes on with the days, and is forgotten one after its last use', async () => {
  const { kitchen } = backend
  const noon = new Date().setHours(12, 0, 0, 0)
  const at = (hours: number) => {
    kitchen.now = () => noon + hours * HOUR
  }
  at(0)
  const { call, common, open } = client(backend)
  await open(CartType.takeAway)
  await call('POST', 'cart/items', dish(MARGHERITA))
  const read = () => call('GET', 'checkout', { getTimeslots: 1 })
  const today = (await read()).data.cart.day
  // Eleven the next morning: the cart is still alive, but its day has gone by and moves to the
  // first one available.
  at(23)
  const { cart, availableDays, parsedTimeslots } = (await read()).data
  expect(cart.totalQuantity).toBe(1)
  expect(cart.day).not.toBe(today)
  expect(cart.day).toBe(availableDays?.[0].day)
  expect(parsedTimeslots).not.toEqual([])
  at(46)
  // This reading is itself a use, so the day of grace starts again at hour 46. Hour 71 is then 25
  // hours later, one too many.
  expect((await read()).status).toBeUndefined()
  at(71)
  expect(await call('POST', 'cart/items', dish(MARGHERITA))).toMatchObject({ status: 49 })
  common.currentCartUuid = 'nobody’s'
  expect(await read()).toMatchObject({ status: 49 })
})

test('nonsense is refused, and the cart stays as it was', async () => {
  const { call, open } = client(backend)
  for (const fields of [{}, { storeId: 99, type: 4 }, { storeId: 1, type: 'x' }, { storeId: [1, 2], type: 4 }])
    expect(await call('POST', 'cart', fields)).toMatchObject({ status: 422 })
  await open(CartType.takeAway)
  await call('POST', 'cart/items', dish(MARGHERITA))
  // Every one of these must fail before the cart is touched, or the total at the end would differ.
  const lines = [
    {},
    dish(99_999),
    ...[0, -1, 100, 1e300, 'tanti', null].map(quantity => dish(MARGHERITA, 1, { quantity })),
    dish(MARGHERITA, 1, { format: 'XXL' }),
    dish(MARGHERITA, 1, { details: [{ variations: [null] }] }),
    dish(MARGHERITA, 1, { details: [{ variations: [{ variationId: { $ne: 1 }, operator: 1 }] }] }),
  ]
  for (const line of lines) {
    const answer = await call('POST', 'cart/items', line)
    expect(answer, JSON.stringify(line)).toMatchObject({ status: 422, message: expect.stringMatching(/./) })
  }
  // Of many, all or none.
  expect(await call('POST', 'cart/bulk-items', { items: [dish(MARGHERITA), dish(99_999)] })).toMatchObject({
    status: 422,
  })
  expect(await call('PUT', 'cart/items/no-such', dish(MARGHERITA))).toMatchObject({ status: 422 })
  expect(await call('PUT', 'checkout/cart', { day: 'ieri' })).toMatchObject({ status: 422 })
  // Unreadable details, unlike an unreadable quantity of the dish, do not make a line fail. Four
  // more pizzas come in: five at 7.50 are 37.50, and the mushrooms add 1.00.
  const { id: variationId } = INGREDIENTS.find(({ name }) => name === 'funghi') as { id: number }
  const mushrooms = { variationId, operator: 1, quantity: 'tanti', freeQuantity: 'tutti' }
  for (const details of [null, 'x', [null], [{ variations: [mushrooms] }]])
    await call('POST', 'cart/items', dish(MARGHERITA, 1, { details }))
  expect((await call('GET', 'cart')).data.cart).toMatchObject({ totalQuantity: 5, amount: 38.5 })
})

test('a dish that is sold out, or made elsewhere, does not come into the cart', async () => {
  backend.kitchen.stock = { [PANNA_COTTA]: 2 }
  const { call, open } = client(backend)
  await open(CartType.takeAway)
  const { data } = await call('POST', 'cart/items', dish(PANNA_COTTA, 2))
  // The message names the whole stock of 2, not what is left beside the cart, which is nothing.
  const refused = { status: 42, message: expect.stringContaining('ancora 2') }
  expect(await call('POST', 'cart/items', dish(PANNA_COTTA))).toMatchObject(refused)
  // The changed line takes the place of the old one, so 3 are measured against 2, not 5.
  expect(await call('PUT', `cart/items/${data.cart.items[0].uuid}`, dish(PANNA_COTTA, 3))).toMatchObject(refused)
  expect((await call('GET', 'cart')).data.cart.totalQuantity).toBe(2)
  await open(CartType.takeAway, 2)
  expect(backend.kitchen.stores[1].categories).not.toContain(7)
  // The new cart is empty and 2 are in stock, so it is the store that refuses here, with another
  // status than a dish that is sold out.
  expect(await call('POST', 'cart/items', dish(PANNA_COTTA))).toMatchObject({ status: 422 })
})
