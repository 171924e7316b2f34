/*
 * Tests the cart over HTTP, against a back end started afresh for each test. The helpers send
 * requests as the app would, and common carries the open cart and the customer's token from one
 * call to the next. To set a scene, tests also reach into the running back end and change its
 * clock, stock, menu or accounts directly, which the next call then sees.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Checkout } from '../src/cart/types'
import { CartType } from '../src/kernel/enums'
import { type Backend, createBackend } from './index'

/**
 * The hundreds of an id are its category: 201 is in 2, 702 and 701 are in 7.
 */
const [MARGHERITA, PANNA_COTTA, TIRAMISU] = [201, 702, 701]
const NORMAL = 1

let backend: Backend
/** What every call carries: the open cart, and who is signed in. */
let common: { currentCartUuid?: string; customerToken?: string }

// Stock, clock and balances are changed in place by the tests, so a shared back end would carry
// them from one test into the next.
beforeEach(async () => {
  backend = await createBackend()
  common = {}
})
afterEach(() => backend.close())

type Answer = { data: Checkout; message?: string; status?: number }

/**
 * Reads put everything in the query. Other methods travel as POST, with the real one in the
 * override header and the fields in a JSON body, where common wins over a field of the same name.
 */
async function call(method: string, path: string, fields: object = {}): Promise<Answer> {
  const query = method === 'GET' ? `?${new URLSearchParams({ ...common, ...fields })}` : ''
  const answer = await fetch(`${backend.url}/zelto-server/public/api/out/selforder/${path}${query}`, {
    method: method === 'GET' ? 'GET' : 'POST',
    headers: { 'X-HTTP-Method-Override': method, 'Content-Type': 'application/json' },
    body: method === 'GET' ? undefined : JSON.stringify({ ...fields, ...common }),
  })
  return answer.json()
}

async function open(type: number = CartType.takeAway, storeId = 1) {
  const { data } = await call('POST', 'cart', { storeId, type })
  // From here on, every call is about this cart, until another is opened or common is replaced.
  common.currentCartUuid = data.cart.uuid
  return data
}

/**
 * The price of 0.01 is wrong on purpose: the sums below come out right only if the server works
 * out prices itself.
 */
const dish = (productId: number, quantity = 1, more: object = {}) => ({
  ...{ productId, quantity, price: 0.01, format: productId < 400 ? NORMAL : -1, composition: -1, details: [] },
  ...more,
})
const add = (...line: Parameters<typeof dish>) => call('POST', 'cart/items', dish(...line))

/**
 * Makes no call: it only puts the account's token into common. It returns the back end's own
 * record, so assigning to it changes the real balance.
 */
const signIn = (index = 0) => {
  const customer = backend.accounts[index]
  common.customerToken = customer?.token
  return customer as NonNullable<typeof customer>
}

test('every sum is right to the cent, the delivery and the credit used among them', async () => {
  Object.assign(signIn(), { saldo_credito: '18.50' })
  await open(CartType.delivery)
  const { data } = await add(MARGHERITA, 2)
  // Two at 7.50 are 15, and 2.50 for the delivery makes 17.50.
  expect(data.cart).toMatchObject({ amountWithoutShipping: 15, amount: 17.5, totalQuantity: 2 })
  expect(data.options.freeDeliveryUpsellMessage).toContain('10,00 €')

  const pay = (amount: unknown) => call('PUT', 'cart/prepaid-discount', { amount })
  const used = (await pay(7.3)).data
  expect(used).toMatchObject({
    cart: { amountWithoutShipping: 7.7, amount: 10.2, totalQuantity: 2 },
    deliveryPrice: 2.5,
  })
  // What is missing for a free delivery is a matter of dishes, not of how they are paid.
  expect(used.options.freeDeliveryUpsellMessage).toContain('10,00 €')
  // The credit comes last among the items, with a negative amount, and is not counted in
  // totalQuantity, which stays 2.
  expect(used.cart.items.at(-1)).toMatchObject({ isPrepaidDiscount: 1, amount: -7.3 })
  // The most she can use is the lower of her credit, 18.50, and the dishes, 15.
  expect(used.options).toMatchObject({ currentPrepaidAmount: 7.3, maxPrepaidAmountAvailable: 15 })
  // More than she has, or than the dishes cost, cannot be used.
  for (const much of [15.01, 1e300]) expect((await pay(much)).data.options.currentPrepaidAmount).toBe(15)
  // An amount that cannot be used counts as zero, which also takes back the 15 used just before.
  for (const nothing of [-5, 'tutto', null, {}]) expect((await pay(nothing)).data.cart.amount).toBe(17.5)

  await pay(10)
  // Spent at the counter meanwhile.
  Object.assign(signIn(), { saldo_credito: '4' })
  // The 10 she chose is cut to the 4 she has left. As the total is no longer the one she saw, the
  // order is refused once instead of going through.
  expect(await call('POST', 'checkout')).toMatchObject({ status: 422, message: expect.stringContaining('credito') })
  // 15 and 2.50, less the 4 of credit.
  expect((await call('GET', 'checkout')).data.cart.amount).toBe(13.5)
  // With another customer signed in, the credit of the first no longer pays for anything.
  signIn(2)
  expect((await call('GET', 'checkout')).data.cart.amount).toBe(17.5)
  // Four pizzas are 30, past the 25 from which delivery costs nothing.
  const free = (await add(MARGHERITA, 2)).data
  expect(free).toMatchObject({ cart: { amount: 30 }, deliveryPrice: 0 })
})

test('a cart is forgotten a day after its last use', async () => {
  await open()
  await add(MARGHERITA)
  const now = Date.now()
  backend.kitchen.now = () => now + 23 * 3_600_000
  expect((await call('GET', 'cart')).data.cart.totalQuantity).toBe(1)
  // Each use starts the day anew: 46 hours is only 23 after the last call, while 71 is 25 after
  // this one, and too late.
  backend.kitchen.now = () => now + 46 * 3_600_000
  expect((await call('GET', 'cart')).data.cart.totalQuantity).toBe(1)
  backend.kitchen.now = () => now + 71 * 3_600_000
  expect(await add(MARGHERITA)).toMatchObject({ status: 49 })
  // An unknown cart gets the same status as an expired one, so the app can treat them alike.
  common.currentCartUuid = 'nobody’s'
  expect(await call('GET', 'checkout')).toMatchObject({ status: 49 })
})

test('nonsense is refused, and the cart stays as it was', async () => {
  for (const fields of [{}, { storeId: 99, type: 4 }, { storeId: 1, type: 'x' }, { storeId: [1, 2], type: 4 }])
    expect(await call('POST', 'cart', fields)).toMatchObject({ status: 422 })
  await open()
  await add(MARGHERITA)
  const lines = [
    {},
    dish(99_999),
    ...[0, -1, 100, 1e300, 'tanti', null].map(quantity => dish(MARGHERITA, 1, { quantity })),
    dish(MARGHERITA, 1, { format: 'XXL' }),
    dish(MARGHERITA, 1, { details: [{ variations: [null] }] }),
    dish(MARGHERITA, 1, { details: [{ variations: [{ variationId: { $ne: 1 }, operator: 1 }] }] }),
  ]
  // The message must have at least one character, so that the customer is told something.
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
  // Details that cannot be read count as none, so these four go in. With the first pizza that
  // makes 5, at 7.50 each 37.50, which also shows that nothing refused above was kept.
  for (const details of [null, 'x', [null], 7]) await add(MARGHERITA, 1, { details })
  expect((await call('GET', 'cart')).data.cart).toMatchObject({ totalQuantity: 5, amount: 37.5 })
})

test('a dish that is sold out, or made elsewhere, does not come into the cart', async () => {
  backend.kitchen.stock = { [PANNA_COTTA]: 2 }
  await open()
  await add(PANNA_COTTA, 2)
  // The limit covers the whole cart: 2 are in it already, so a third is too many though the line
  // asks for just 1.
  expect(await add(PANNA_COTTA)).toMatchObject({ status: 42, message: expect.stringContaining('ancora 2') })
  await open(CartType.takeAway, 2)
  const { categories } = backend.kitchen.stores[1] as (typeof backend.kitchen.stores)[number]
  expect(categories).not.toContain(7)
  // The second store does not offer category 7, so this is refused for the store and not for the
  // stock, hence another status.
  expect(await add(PANNA_COTTA)).toMatchObject({ status: 422 })
})

test('the same order again has what is still there, says what is not, and is the customer’s own', async () => {
  const giulia = signIn()
  await open()
  // A dish with no entry in the stock is not limited.
  backend.kitchen.stock = {}
  await add(MARGHERITA, 2)
  await add(PANNA_COTTA, 3)
  await add(TIRAMISU)
  await call('PUT', 'cart/prepaid-discount', { amount: 5 })
  const cart = backend.kitchen.carts.get(common.currentCartUuid ?? '') as NonNullable<
    ReturnType<typeof backend.kitchen.carts.get>
  >
  cart.notes = 'Pago con 50 €'
  // Puts the order in place without a checkout: the cart's id and the customer are what this test
  // needs.
  backend.kitchen.orders.push({ id: 1, cart, customer: giulia.id ?? '', time: 0, paid: true, key: '', device: '' })
  const again = () => call('POST', `carts/${cart.id}/clones`)

  common = {}
  // Neither a stranger nor, below, another customer can repeat her order.
  expect(await again()).toMatchObject({ status: 422 })
  signIn(1)
  expect(await again()).toMatchObject({ status: 422 })

  signIn()
  backend.kitchen.stock = { [PANNA_COTTA]: 1, [TIRAMISU]: 0 }
  const { data } = await again()
  // Two pizzas and the one Panna cotta left make 3. The notes were for the first order and do not
  // come along.
  expect(data.cart).toMatchObject({ totalQuantity: 3, notes: '', storeId: 1, type: CartType.takeAway })
  expect([data.cart.id, data.cart.uuid]).not.toEqual([cart.id, cart.uuid])
  expect(cart.items).toHaveLength(3)
  common.currentCartUuid = data.cart.uuid
  // Of three Panna cotta one is left, so 2 are missing, and the only Tiramisù. This is told once:
  // the next read has no message.
  expect((await call('GET', 'checkout')).message).toMatch(/2 Panna cotta.*, 1 Tiramisù/)
  expect((await call('GET', 'checkout')).message).toBeUndefined()

  // Without a menu no line can be taken, and the whole clone is refused rather than made empty.
  backend.kitchen.menu = []
  expect(await again()).toMatchObject({ status: 422, message: expect.stringContaining('niente') })
})
