import { afterAll, beforeAll, expect, test } from 'vitest'
import { readCheckout } from '../../src/cart/answers'
import { buildItemFromDetails } from '../../src/cart/lines'
import type { Variation } from '../../src/cart/types'
import { readProduct } from '../../src/catalogue/answers'
import { DishChoices, newItem } from '../../src/catalogue/variations'
import { CartType, VariationStatus } from '../../src/kernel/enums'
import { cents } from '../../src/kernel/util'
import type { CartItem } from '../common/records'
import { type Backend, createBackend } from '../index'
import { client } from '../testClient'
import { totalsOf } from './prices'

type Sums = [delivery: number, toPay: number, missingForFreeDelivery: number, points: number]

test.each<[type: keyof typeof CartType, dishes: number[], credit: number, sums: Sums]>([
  ['takeAway', [], 5, [0, 0, 0, 0]],
  ['takeAway', [0.1, 0.2, 15.69], 0, [0, 15.99, 0, 15]],
  ['takeAway', [15.99], 7.3, [0, 8.69, 0, 15]],
  ['takeAway', [15], 18.5, [0, 0, 0, 15]],
  ['delivery', [17, 7.99], 0, [2.5, 27.49, 0.01, 24]],
  ['delivery', [25], 0, [0, 25, 0, 25]],
  // What is missing for a free delivery is a matter of dishes, not of how they are paid.
  ['delivery', [25], 10, [0, 15, 0, 25]],
  // Credit buys dishes, not their way.
  ['delivery', [15], 18.5, [2.5, 2.5, 10, 15]],
])('%s of %j with a credit of %d', (type, dishes, credit, sums) => {
  const items = dishes.map(amount => ({ amount }) as CartItem)
  const totals = totalsOf({ type: CartType[type], items, prepaid: cents(credit) })
  const { delivery, toPay, missingForFreeDelivery, points } = totals
  expect([delivery, toPay, missingForFreeDelivery, points * 100]).toEqual(sums.map(cents))
})

let backend: Backend
beforeAll(async () => {
  backend = await createBackend()
})
afterAll(() => backend.close())

type Choice = { format?: number; quantity?: number; crossSellProductId?: number; answers?: number[] }

// The phone and the server price by their own code: what was shown on the button is what the cart asks for.
test.each<[dish: number, taps: string, price: number, choice?: Choice]>([
  [201, '', 7.5],
  [201, '−Basilico +Funghi +Speck', 10.5],
  [201, '+Mozzarella +Cipolla +Burrata', 19.5, { format: 2 }],
  [201, '+Cornicione ripieno +Bufala', 37, { format: 2, quantity: 2 }],
  // Who leaves the expensive part out pays less.
  [203, '−Bufala +Mozzarella', 31.5, { quantity: 3 }],
  [301, '−Burrata', 16, { format: 2 }],
  // One sauce is free, whichever was taken first.
  [602, '+Ketchup +Ketchup +Maionese +Senape −Ketchup', 16.5, { quantity: 3 }],
  [602, '+Senape +Ketchup −Senape', 4.5],
  [706, '+Crema +Fragola +Pistacchi +Cioccolato −Crema', 6],
  [405, '+Peperoncino +Parmigiano', 15],
  // An answer that costs something, one that does not, and one that is the dish as it is.
  [808, '', 3.6, { answers: [512], quantity: 2 }],
  [502, '−Rucola', 19, { answers: [502] }],
  [808, '', 1.5, { answers: [] }],
  // Recommended with another dish, a drink costs the same.
  [802, '', 7, { crossSellProductId: 201, quantity: 2 }],
])('%i with "%s" is %d € on the phone and in the cart', async (id, taps, price, choice = {}) => {
  const { answers = [], format, quantity = 1, crossSellProductId } = choice
  const { call, open } = client(backend)
  const product = readProduct((await call('GET', `products/${id}`)).data)
  const { ingredients, addable } = product.variations
  const all = [...ingredients, ...addable.flatMap(({ items }) => items)]

  const dish = new DishChoices(product, { ...newItem(), productId: id, quantity, crossSellProductId })
  dish.loadVariationsToAdd(answers)
  dish.changeFormat(format ?? product.prices[0].format)
  for (const [, sign, name] of taps.matchAll(/([+−])([^+−]+)/g)) {
    const status = sign === '+' ? VariationStatus.added : VariationStatus.removed
    dish.editVariation(status, all.find(({ nome }) => nome === name.trim()) as Variation)
  }
  expect(cents(dish.item.amount)).toBe(cents(price))

  await open(CartType.takeAway)
  const lines = async (asked: ReturnType<typeof call>) => readCheckout((await asked).data).cart.items
  const [kept] = await lines(call('POST', 'cart/items', buildItemFromDetails(dish.item, product)))
  expect(cents(kept.amount)).toBe(cents(price))

  // Opened from the cart and sent back untouched, it stays what it was.
  const again = new DishChoices(product, { ...newItem(), ...kept, discount: 0, variations: {} })
  again.buildWorkingVariationsFromItem(kept.details)
  expect(cents(again.item.amount)).toBe(cents(price))
  const sent = buildItemFromDetails(again.item, product)
  const [changed] = await lines(call('PUT', `cart/items/${kept.uuid}`, sent))
  expect(changed).toEqual(kept)
})
