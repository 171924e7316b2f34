import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildItemFromDetails } from '../src/cart/lines'
import type { Checkout, Product, Variation } from '../src/cart/types'
import { DishChoices, newItem } from '../src/catalogue/variations'
import { CartType, VariationStatus } from '../src/kernel/enums'
import { type Backend, createBackend } from './index'

let backend: Backend
beforeAll(async () => {
  backend = await createBackend()
})
afterAll(() => backend.close())

async function call<T>(method: string, path: string, fields?: object): Promise<T> {
  const answer = await fetch(`${backend.url}/zelto-server/public/api/out/selforder/${path}`, {
    method: method === 'GET' ? method : 'POST',
    headers: { 'Content-Type': 'application/json', 'X-HTTP-Method-Override': method },
    body: fields && JSON.stringify(fields),
  })
  const { data, message } = await answer.json()
  if (!answer.ok) throw new Error(message)
  return data
}

const cents = (amount: number) => Math.round(amount * 100)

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
  const product = await call<Product>('GET', `products/${id}`)
  const { ingredients, addable } = product.variations
  const all = [...ingredients, ...addable.flatMap(({ items = [] }) => items)]

  const dish = new DishChoices(product, { ...newItem(), productId: id, quantity, crossSellProductId })
  dish.loadVariationsToAdd(answers)
  dish.changeFormat(format ?? product.prices[0].format)
  for (const [, sign, name] of taps.matchAll(/([+−])([^+−]+)/g)) {
    const status = sign === '+' ? VariationStatus.added : VariationStatus.removed
    dish.editVariation(status, all.find(({ nome }) => nome === name.trim()) as Variation)
  }
  expect(cents(dish.item.amount)).toBe(cents(price))

  const { cart } = await call<Checkout>('POST', 'cart', { storeId: 1, type: CartType.takeAway })
  const own = { currentCartUuid: cart.uuid }
  const line = buildItemFromDetails(dish.item, product)
  const [kept] = (await call<Checkout>('POST', 'cart/items', { ...line, ...own })).cart.items
  expect(cents(kept.amount)).toBe(cents(price))

  // Opened from the cart and sent back untouched, it stays what it was.
  const again = new DishChoices(product, { ...newItem(), ...kept, discount: 0, variations: {} })
  again.buildWorkingVariationsFromItem(kept.details)
  expect(cents(again.item.amount)).toBe(cents(price))
  const sent = { ...buildItemFromDetails(again.item, product), ...own }
  const [changed] = (await call<Checkout>('PUT', `cart/items/${kept.uuid}`, sent)).cart.items
  expect(changed).toEqual(kept)
})
