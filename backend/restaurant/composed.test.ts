/*
 * Checks composed pizzas, menus and coupons against a running backend, with the phone's own
 * composers on one side and the server's cart on the other. One backend serves the whole run,
 * while the phone's storage and cart start anew before each test. The first tests build dishes as
 * a customer would, compare the price on the phone with a fixed sum, confirm, and look for the
 * same sum in `cartRecord`. The later ones speak to the server directly, to see what it refuses
 * and whether a coupon comes to the same amount in checkout and order.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { buildCartItemDetailFromDetails } from '../../src/cart/lines'
import { cartRecord } from '../../src/cart/record'
import { CartService } from '../../src/cart/service'
import type { CartItem, ItemDetails } from '../../src/cart/types'
import { readProduct } from '../../src/catalogue/answers'
import { DishChoices, newItem } from '../../src/catalogue/variations'
import { SelforderMenuComposerModal } from '../../src/composed/menuComposer'
import { SelforderDishTastesSelector } from '../../src/composed/tastes'
import { CartType, VariationStatus } from '../../src/kernel/enums'
import { env } from '../../src/kernel/env'
import { handleCanaryOverride, zeltoServerGet } from '../../src/kernel/jsonApi'
import { cents } from '../../src/kernel/util'
import { testStorage } from '../../tests/unit'
import { type Backend, createBackend } from '../index'
import { CASH } from '../shop/orderable'
import { client } from '../testClient'

let backend: Backend
beforeAll(async () => {
  backend = await createBackend()
  // A fixed instant, 11:00 local time today, so that the delivery at 12:30 further down lies ahead
  // at whatever hour the tests run.
  const noon = new Date().setHours(11, 0, 0, 0)
  backend.kitchen.now = () => noon
})
afterAll(() => backend.close())
beforeEach(async () => {
  // Fresh storage keeps one test's cart from the next. The address has to be in `env` before the
  // new cart is requested, and is known only once the backend is up.
  vi.stubGlobal('localStorage', testStorage())
  vi.stubGlobal('window', {})
  Object.assign(env, { ZELTO_SERVER_BASE_URL: `${backend.url}/zelto-server/public/api` })
  handleCanaryOverride()
  await CartService.requestNewCart(1, CartType.takeAway)
})

type Taps = [dish: number, taps?: string]
type Within = { format?: number; composition?: number; menuGroupId?: number }

/** A dish as the customer puts it together on her phone, for something larger. */
async function dish([id, taps = '']: Taps, { format = -1, ...within }: Within) {
  // Asked for with its surroundings, since a dish may be offered differently as part of a pizza or
  // a menu group. A `format` of -1 stands for none chosen.
  const product = readProduct((await zeltoServerGet(`out/selforder/products/${id}`, { format, ...within })).data)
  const { ingredients, addable } = product.variations
  // Taps name an ingredient without saying whether it belongs to the dish or can be added, so both
  // kinds are searched as one list.
  const all = [...ingredients, ...addable.flatMap(({ items }) => items)]
  const { composition = -1 } = within
  const choices = new DishChoices(product, { ...newItem(), productId: id, composition, description: product.nome })
  choices.changeFormat(format)
  // '+Funghi −Basilico' gives ('+', 'Funghi ') and ('−', 'Basilico'), hence the trim. The minus is
  // the typographic one; a plain hyphen would count as part of a name.
  for (const [, sign, name] of taps.matchAll(/([+−])([^+−]+)/g)) {
    // Names must match `nome` exactly, because one that is not found is passed over without an
    // error.
    const variation = all.find(({ nome }) => nome === name.trim())
    if (variation) choices.editVariation(sign === '+' ? VariationStatus.added : VariationStatus.removed, variation)
  }
  const details: ItemDetails = choices.item
  // In the order `handleBuiltCartItemDetail` takes them after the slot or group, so callers can
  // spread the result. `as const` keeps it a tuple, which that spread needs.
  return [buildCartItemDetailFromDetails(details, product), details, product] as const
}

/**
 * The newest line, taken from the phone's copy of the cart; it is there only after a confirmation
 * has been awaited.
 */
const inCart = () => cartRecord.cart?.items.at(-1) as CartItem

// The phone and the server price by their own code. A kiosk uses the same composers without showing them.
test.each<[format: number, tastes: Taps[], quantity: number, price: number]>([
  [1, [[201], [204]], 1, 8.25],
  [
    1,
    [
      [201, '+Funghi −Basilico'],
      [301, '−Burrata'],
    ],
    3,
    28.5,
  ],
  [2, [[201], [204], [301]], 2, 28.66],
  [
    2,
    [
      [203, '−Bufala +Mozzarella'],
      [208, '+Cornicione ripieno'],
    ],
    1,
    16.75,
  ],
])(
  'a pizza of format %i with %j, %i times, is %d € on the phone and in the cart',
  async (format, tastes, more, price) => {
    // The number of tastes serves as id, parts and portion at once: two tastes make composition 2
    // of halves.
    const composition = { id: tastes.length, description: '', parts: tastes.length, basePortionId: tastes.length }
    const composer = new SelforderDishTastesSelector({
      ...{ format: { id: format, name: '', compositions: [] }, composition, compositeProductId: 290 },
    })
    for (const [i, taste] of tastes.entries()) {
      // Looked at before each taste is added, so a pizza with even one part open must not be
      // confirmable.
      expect(composer.canConfirm).toBe(false)
      composer.handleBuiltCartItemDetail(i, ...(await dish(taste, { format, composition: composition.id })))
    }
    // The composer starts at one piece, so three take two taps.
    for (let one = 1; one < more; one++) composer.incrementQuantity()
    // Compared in cents, because sums in euros may carry a binary remainder. This is the phone's
    // own price; the server's is checked after confirming.
    expect(cents(composer.cartItem.amount)).toBe(cents(price))
    await composer.confirmTastes()
    expect(inCart()).toMatchObject({ amount: price, quantity: more })
    // Four characters hold a share such as '1/2 ' with its blank, which works as long as the
    // number of tastes has one digit.
    expect(inCart().details.map(({ description }) => description.slice(0, 4))).toEqual(
      tastes.map(() => `1/${tastes.length} `),
    )
  },
)

// Dishes are keyed by the menu group they fill. A price of undefined marks a choice that must not
// be confirmable.
test.each<[dishes: Record<number, Taps>, quantity: number, price: number | undefined]>([
  [{ 11: [401], 12: [504] }, 1, 20],
  [{ 11: [401, '+Peperoncino +Olio extravergine'], 12: [501], 13: [701] }, 3, 73.5],
  // Without the second course it is no menu.
  [{ 11: [401], 13: [701] }, 1, undefined],
])('a menu of %j, %i times, is %d €', async (dishes, more, price) => {
  const composer = new SelforderMenuComposerModal({ menuId: 1, quantity: more })
  await composer.onShown()
  // Groups without a dish in the row stay empty. The first row leaves out 13 and still has a
  // price, so that group is optional, while 12 is not.
  for (const group of composer.menu?.groups ?? []) {
    const chosen = dishes[Number(group.id)]
    const built = chosen && (await dish(chosen, { menuGroupId: Number(group.id) }))
    if (built) composer.handleBuiltCartItemDetail(group, ...built)
  }
  expect(composer.canConfirm).toBe(price !== undefined)
  // Called even when `canConfirm` is false, to show that an incomplete menu does not reach the
  // cart.
  await composer.confirmTastes()
  if (price === undefined) return expect(cartRecord.cart?.items).toEqual([])
  expect([composer.cartItem.amount, inCart().amount]).toEqual([price, price])

  // Opened from the cart and sent back with one less, it is the same menu.
  const { menuItems, uuid, menuId = '' } = inCart()
  // Opened with one more than ordered, so that the single decrement ends at the old quantity and
  // the price must come out unchanged.
  const again = new SelforderMenuComposerModal({ menuId, menuCartItemUuid: uuid, items: menuItems, quantity: more + 1 })
  await again.onShown()
  again.decrementQuantity()
  await again.confirmTastes()
  // One line with the old uuid shows that the menu was replaced and not added a second time.
  expect(cartRecord.cart?.items).toHaveLength(1)
  expect(inCart()).toMatchObject({ amount: price, uuid, menuItems: menuItems?.map(({ details }) => ({ details })) })
})

test('menus hold what they are made of, and no more', async () => {
  const { call, open } = client(backend)
  await open(CartType.takeAway)
  const one = (productId: number, quantity = 1) => ({ quantity, details: [{ productId, variations: [] }] })
  // Posted directly, past the composers and their `canConfirm`, so the server has to judge by
  // itself. Among them are menu 1 with nothing for group 12, dish 501 in group 11, and a
  // composition of 2 with a single detail.
  const refused: [path: string, fields: object][] = [
    ['menu-items', { menuId: 1, quantity: 1, groups: [{ id: 11, item: one(401) }] }],
    [
      'menu-items',
      {
        menuId: 1,
        quantity: 1,
        groups: [
          { id: 11, item: one(501) },
          { id: 12, item: one(501) },
        ],
      },
    ],
    ['menu-items', { menuId: 2, quantity: 1, groups: [{ id: 21, items: [one(101, 6)] }] }],
    [
      'menu-items',
      {
        menuId: 2,
        quantity: 1,
        groups: [
          { id: 21, items: [one(101, 5)] },
          { id: 22, items: [one(806, 4)] },
        ],
      },
    ],
    ['menu-items', { menuId: 2, quantity: 1, groups: [] }],
    ['menu-items', { menuId: 99, quantity: 1 }],
    ['items', { productId: 201, quantity: 1, format: 1, composition: 2, details: one(201).details }],
    [
      'items',
      { productId: 201, quantity: 1, format: 1, composition: 2, details: [...one(201).details, ...one(701).details] },
    ],
  ]
  // The body goes along as the message, so a failure tells which of the requests was let through.
  for (const [path, fields] of refused)
    expect(await call('POST', `cart/${path}`, fields), JSON.stringify(fields)).toMatchObject({ status: 422 })
  // Refusing must leave nothing half stored: after the whole series the cart is still empty.
  expect((await call('GET', 'cart')).data.cart.items).toEqual([])
})

/**
 * In euros, the coupon as a negative number. 15 % of 25.50 is 3.825, rounded to 3.83, which leaves
 * 21.67. A coupon of 10 on dishes of 7 takes off only 7, so the sum stops at 0.
 */
type Sums = [coupon: number, toPay: number]

// What is said of a coupon, the sum of the cart and that of the order are one sum.
test.each<[code: string, dishes: Record<number, number>, type: keyof typeof CartType, sums: Sums]>([
  ['PORTICO15', { 401: 1, 602: 3 }, 'takeAway', [-3.83, 21.67]],
  ['PORTICO15', { 804: 1, 802: 1, 803: 1 }, 'takeAway', [-1.88, 10.62]],
  ['TARVELLO10', { 401: 1 }, 'takeAway', [-10, 2]],
  ['TARVELLO10', { 802: 2 }, 'takeAway', [-7, 0]],
  ['GLICINE', { 401: 2 }, 'takeAway', [0, 24]],
  ['TARVELLO10', { 401: 2 }, 'delivery', [-10, 16.5]],
])('%s on %j for %s', async (code, dishes, type, [off, toPay]) => {
  // Each row gets an account of its own, copied from the first with a new id and token. A coupon
  // spent in one row would otherwise be missing in the next that uses the same code.
  const id = crypto.randomUUID()
  const who = { ...backend.accounts[0], id, email_provata: id, token: crypto.randomUUID() }
  backend.accounts.push(who)
  const { call, open } = client(backend, who)
  // Orders of earlier rows are cleared, so they cannot influence this one.
  backend.kitchen.orders = []
  await open(CartType[type])
  const items = Object.entries(dishes).map(([productId, quantity]) => ({ productId, quantity, format: -1 }))
  await call('POST', 'cart/bulk-items', { items })
  // Filled only when the coupon gives a dish that has yet to be chosen; other coupons skip the
  // next step.
  const { needsToChooseForCoupon: gift } = (await call('POST', 'cart/coupons/code', { code })).data
  if (gift) {
    // Nine are asked for on purpose: the cart must still hold a single one, at no charge.
    const product = { productId: 702, quantity: 9, details: [] }
    await call('POST', `cart/coupons/${gift.issuedCouponId}/choice`, { choices: [{ choice: 1, product }] })
  }
  const { cart, coupons, deliveryPrice = 0 } = (await call('GET', 'checkout')).data
  // Added up in cents. The cart is not ordered yet, so the coupon is not among these lines and is
  // added separately below.
  const lines = cart.items.reduce((sum, { amount }) => sum + cents(amount), 0)
  expect(cart.items.filter(({ isPromo }) => isPromo)).toMatchObject(gift ? [{ quantity: 1, amount: 0 }] : [])
  // Adding 0 turns a -0 into 0, which `toEqual` would otherwise tell apart from the 0 expected for
  // a gift.
  expect(coupons?.map(({ amount = 0 }) => amount + 0)).toEqual([off])
  // For the delivery row: 2400 - 1000 + 250 = 1650, both from the parts and as the cart's own
  // amount.
  expect([lines + cents(off) + cents(deliveryPrice), cents(cart.amount)]).toEqual([cents(toPay), cents(toPay)])
  // Rows with nothing to pay end here, so ordering and the spent coupon are checked only for the
  // others.
  if (!toPay) return
  const { order } = (
    await call<{ order: { id: number } }>('POST', 'checkout', { deliveryTime: '12:30', cartPaymentId: CASH })
  ).data
  // Read back from the stored order and not from the answer to the checkout, so it is the sum that
  // was kept.
  expect((await call<{ order: { totale: number } }>('GET', `orders/${order.id}`)).data.order.totale).toBe(toPay)
  // A coupon is spent with the order.
  await open(CartType.takeAway)
  // Needs a new cart, since the previous one has become the order. An empty list means that the
  // account has no other coupon left to offer either.
  expect((await call('GET', 'checkout')).data.availableCoupons).toEqual([])
})
