/*
 * Makes finished orders for the first customer from a short list of meals. Each meal goes through
 * newCart and addItem like an order of today, then gets its day, payment and order number. The ids
 * of dishes and the names of ingredients have to exist in the shop's menu.
 */
import type { CartVariation } from '../src/cart/types'
import { CartType, VariationStatus } from '../src/kernel/enums'
import { accounts } from './accounts'
import { addItem, CASH, newCart } from './carts'
import { dayOf, kitchen, type StoredOrder } from './kitchen'
import { type Instance, perInstance } from './registry'
import { INGREDIENTS } from './shop/menu'

const DAY = 24 * 60 * 60_000

/**
 * Without a quantity it is one; without a format, -1. What is added is the name of an ingredient.
 */
type Dish = { id: number; quantity?: number; format?: number; added?: string }

/** Dishes that are always there, so that they can be ordered again. */
const MEALS: { id: number; daysAgo: number; time: string; storeId: number; dishes: Dish[] }[] = [
  {
    id: 3871,
    daysAgo: 16,
    time: '13:00',
    storeId: 2,
    dishes: [
      { id: 202, format: 1 },
      { id: 802, quantity: 2 },
    ],
  },
  {
    id: 3954,
    daysAgo: 5,
    time: '20:15',
    storeId: 1,
    dishes: [{ id: 201, format: 1, added: 'Funghi' }, { id: 401 }, { id: 701, quantity: 2 }],
  },
]

function variationOf(name: string): CartVariation {
  // 'Funghi' is looked up as 'funghi', while the description keeps its capital. A name that is not
  // found gets id 0.
  const variationId = INGREDIENTS.find(one => one.name === name.toLowerCase())?.id ?? 0
  return {
    variationId,
    operator: VariationStatus.added,
    quantity: 1,
    freeQuantity: 0,
    description: `+ ${name}`,
    price: 0,
  }
}

/** What the first of the demo shop's customers had before the back end started. */
export const pastOrders = perInstance((to: Instance) =>
  MEALS.map(({ id, daysAgo, time, storeId, dishes }): StoredOrder => {
    // Counts back from the kitchen's clock, so the meals stay 16 and 5 days old whenever the demo
    // runs.
    const day = dayOf(kitchen(to).now() - daysAgo * DAY)
    const cart = newCart({ storeId, type: CartType.takeAway }, to)
    for (const { id: productId, quantity = 1, format = -1, added } of dishes) {
      const variations = added ? [variationOf(added)] : []
      const detail = { description: '', productId, portion: 0, price: 0, variations }
      addItem(cart, { productId, description: '', quantity, price: 0, format, composition: -1, details: [detail] }, to)
    }
    Object.assign(cart, { day, deliveryTime: time, cartPaymentId: CASH, placed: { order: { id } } })
    return {
      id,
      cart,
      customer: accounts(to)[0].id,
      device: '',
      time: new Date(`${day}T${time}`).getTime(),
      paid: true,
      key: '',
    }
  }),
)
