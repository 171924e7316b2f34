/*
 * Gives the first account of each back end two paid take-away orders from before it started, so
 * that her list is not empty. Each meal becomes a real cart through newCart and addItems, and is
 * then marked as ordered. ordersOf puts these before the kitchen's own orders and reverses the
 * whole, so the meals must stand oldest first.
 */
import { CartType, VariationStatus } from '../../src/kernel/enums'
import { dayOf } from '../common/clock'
import { accounts } from '../people/accounts'
import { type Instance, perInstance } from '../server/registry'
import { INGREDIENTS } from '../shop/menu'
import { CASH } from '../shop/orderable'
import { askedBy } from './asked'
import { addItems, newCart } from './carts'
import { kitchen, type StoredOrder } from './kitchen'

const DAY = 24 * 60 * 60_000

/**
 * Passing more replaces the default altogether, so it has to bring its own format.
 */
const dish = (productId: number, quantity = 1, more: object = { format: -1 }) => ({
  productId,
  quantity,
  composition: -1,
  ...more,
})
const mushrooms = {
  variationId: INGREDIENTS.find(({ name }) => name === 'funghi')?.id,
  operator: VariationStatus.added,
  description: '+ Funghi',
}

/** Dishes that are always there, so that they can be ordered again. */
const MEALS = [
  { id: 3871, daysAgo: 16, time: '13:00', storeId: 2, dishes: [dish(202, 1, { format: 1 }), dish(802, 2)] },
  {
    id: 3954,
    daysAgo: 5,
    time: '20:15',
    storeId: 1,
    dishes: [dish(201, 1, { format: 1, details: [{ variations: [mushrooms] }] }), dish(401), dish(701, 2)],
  },
]

/** What the first of the demo shop's customers had before the back end started. */
export const pastOrders = perInstance((to: Instance) =>
  MEALS.map(({ id, daysAgo, time, storeId, dishes }): StoredOrder => {
    const day = dayOf(kitchen(to).now() - daysAgo * DAY)
    const cart = newCart(askedBy(undefined, { storeId, type: CartType.takeAway }, to), to)
    addItems(cart, dishes, to)
    // With ordered set, takeOrder would answer this reply instead of taking the cart again.
    Object.assign(cart, { day, deliveryTime: time, cartPaymentId: CASH, ordered: { order: { id } } })
    // ordersOf shows paid orders only, and customer ties them to the first account.
    return {
      id,
      cart,
      customer: accounts(to)[0].id,
      device: '',
      time: new Date(`${day}T${time}`).getTime(),
      paid: true,
      toPay: 0,
      key: '',
      items: [],
      language: 'it',
    }
  }),
)
