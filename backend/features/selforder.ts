/*
 * Connects the app's ordering requests to the catalogue, carts, checkout and orders. Routes that
 * read or change the open cart go through `cartService`, which finds it, refreshes it, applies one
 * change and answers with the whole checkout. Starting, cloning, validating and sending a cart are
 * registered directly, because they work differently.
 */
import type { CartLine } from '../../src/cart/types'
import { cents } from '../../src/kernel/util'
import {
  addItem,
  addItems,
  cartOf,
  changeCart,
  changeItem,
  cloneOf,
  newCart,
  openCartOf,
  refresh,
  removeItem,
  useCredit,
} from '../carts'
import { productOf, showcaseOf } from '../catalogue'
import { checkoutOf } from '../checkout'
import type { StoredCart } from '../kitchen'
import { ordersOf, takeOrder, validate, withdraw } from '../orders'
import { api, type Instance, Refusal } from '../registry'

api('GET', 'out/selforder/showcases/:id', (_fields, to, _call, { id }) => ({ data: showcaseOf(id, to) }))
api('GET', 'out/selforder/products/:id', (_fields, to, _call, { id }) => ({ data: productOf(id, to) }))

type Fields = Record<string, unknown>
const API = 'out/selforder/'

/** A service that changes the open cart, and answers all of it. */
const cartService = (
  method: 'GET' | 'POST' | 'PUT' | 'DELETE',
  path: string,
  change: (cart: StoredCart, fields: Fields, to: Instance, path: Record<string, string>) => void = () => {},
) =>
  api(method, API + path, (fields, to, _call, names) => {
    const cart = openCartOf(fields, to)
    // Refreshing comes before the change, and its result counts below: it can make even a plain
    // GET withdraw a payment.
    const isOther = refresh(cart, fields, to)
    change(cart, fields, to, names)
    // A payment page that is still open asks for what the cart was.
    if (isOther || method !== 'GET') withdraw(cart, to)
    // Taken before the deletion below, which would lose it. After a POST, PUT or DELETE the notice
    // stays on the cart, for a later GET to deliver once.
    const { notice: message } = cart
    // The app shows messages only where it has just read the cart.
    if (method === 'GET') delete cart.notice
    return { data: checkoutOf(cart, fields, to), ...(method === 'GET' && { message }) }
  })

api('POST', `${API}cart`, (fields, to) => ({ data: checkoutOf(newCart(fields, to), fields, to) }))

api('POST', `${API}carts/:id/clones`, (fields, to, _call, { id }) => {
  // The id in the path is that of the order's cart, not of the order.
  const order = ordersOf(fields, to).find(({ cart }) => String(cart.id) === id)
  if (!order) throw new Refusal('Questo ordine non si può ripetere.')
  return { data: checkoutOf(cloneOf(order.cart, to), fields, to) }
})

// Without a `change` the default does nothing, but the cart is still refreshed.
cartService('GET', 'cart')
cartService('GET', 'checkout')
cartService('PUT', 'checkout/cart', changeCart)

cartService('POST', 'cart/items', (cart, fields, to) => addItem(cart, fields as CartLine, to))
cartService('POST', 'cart/bulk-items', (cart, { items }, to) => addItems(cart, items, to))
cartService('PUT', 'cart/items/:uuid', (cart, fields, to, { uuid }) => changeItem(cart, uuid, fields as CartLine, to))
cartService('DELETE', 'checkout/cart/items/:uuid', (cart, _fields, _to, { uuid }) => removeItem(cart, uuid))
cartService('PUT', 'cart/prepaid-discount', (cart, fields, to) => useCredit(cart, cents(fields.amount), fields, to))

api('POST', `${API}cart/validate-checkout`, (fields, to) => {
  // Its result is not used, so an objection can stop the request only by being thrown.
  validate(openCartOf(fields, to), fields, to)
  return { data: null }
})
// An order that is sent twice, because its answer was lost, is one order.
api('POST', `${API}checkout`, (fields, to) => ({ data: takeOrder(cartOf(fields, to), fields, to) }))
