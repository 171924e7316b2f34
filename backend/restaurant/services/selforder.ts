import type { CartLine } from '../../../src/cart/types'
import { cents, isYes } from '../../../src/kernel/util'
import { couponOf } from '../../coupons/codes'
import { ownerOf } from '../../coupons/coupons'
import { type Instance, Refusal } from '../../server/registry'
import { api } from '../../service'
import {
  addItem,
  addItems,
  cartOf,
  changeCart,
  changeItem,
  changeQuantity,
  cloneOf,
  newCart,
  openCartOf,
  refresh,
  removeItem,
  useCredit,
} from '../carts'
import { choicesOf, compositionsOf, coursesOf, menuOf, productOf, showcaseOf } from '../catalogue'
import { checkoutOf } from '../checkout'
import { couponAtKiosk } from '../kiosk'
import type { StoredCart } from '../kitchen'
import { countOf } from '../lines'
import { checkCouponOwner, chooseGift, pick, putOn, takeOff } from '../orderCoupons'
import { ordersOf, takeOrder, validate, withdraw } from '../orders'
import { addFromPromo, choosePromo, findPromo, promoRecord } from '../promos'
import { checkOwner, layTable, signItems } from '../tables'

type Fields = Record<string, unknown>
const API = 'out/selforder/'
const COUPONS = `${API}cart/coupons`

/** What can be ordered. */
const read = (path: string, answer: (id: string, fields: Fields, to: Instance) => unknown) =>
  api('GET', API + path, 'anybody', (fields, to, _who, { id }) => ({ data: answer(id, fields, to) }))

read('showcases/:id', (id, { onlyMenuCategoriesMainDishes: only }, to) => showcaseOf(id, to, Number(only) === 1))
read('products/:id', (id, fields, to) => productOf(id, to, fields))
read('categories/:id/options', (id, _, to) => compositionsOf(id, to))
read('web-categories/:id', choicesOf)
read('menus/:id', (id, _, to) => ({ menu: menuOf(id, to) }))
read('categories-menu-map', (_id, _, to) => ({ categoriesMap: coursesOf(to) }))

/** A service that changes the open cart, and answers all of it. */
const cartService = (
  method: 'GET' | 'POST' | 'PUT' | 'DELETE',
  path: string,
  change: (cart: StoredCart, fields: Fields, to: Instance, path: Record<string, string>) => void = () => {},
) =>
  api(method, path, 'anybody', (fields, to, _who, names) => {
    const cart = openCartOf(fields, to)
    const isOther = refresh(cart, fields, to)
    if (names.uuid) checkOwner(cart, names.uuid, fields)
    if (path.startsWith(COUPONS)) checkCouponOwner(cart, fields)
    change(cart, fields, to, names)
    signItems(cart, fields)
    // A payment page that is still open asks for what the cart was.
    if (isOther || method !== 'GET') withdraw(cart, to)
    const data = checkoutOf(cart, fields, to, method === 'GET' && path === `${API}checkout`)
    // The app shows messages only where it has just read the cart.
    if (method !== 'GET') return { data }
    const { notice: message } = cart
    delete cart.notice
    return { data, message }
  })

api('POST', `${API}cart`, 'anybody', (fields, to) => ({ data: checkoutOf(newCart(fields, to), fields, to) }))

api('POST', `${API}carts/:id/clones`, 'anybody', (fields, to, _who, { id }) => {
  const order = ordersOf(fields, to).find(({ cart }) => String(cart.id) === id)
  if (!order) throw new Refusal('Questo ordine non si può ripetere.')
  return { data: checkoutOf(cloneOf(order.cart, to), fields, to) }
})

cartService('GET', `${API}cart`)
cartService('GET', `${API}checkout`)
cartService('PUT', `${API}checkout/cart`, changeCart)

const LINES = `${API}cart/items`
cartService('POST', LINES, (cart, fields, to) => {
  const line = fields as CartLine
  if (line.oneTimeOfferId) addFromPromo(cart, line, to)
  else addItem(cart, line, to)
})
cartService('POST', `${API}cart/bulk-items`, (cart, { items, generateGroupKey }, to) =>
  addItems(cart, items, to, Number(generateGroupKey) === 1),
)
cartService('PUT', `${LINES}/:uuid`, (cart, fields, to, { uuid }) => changeItem(cart, uuid, fields as CartLine, to))
cartService('DELETE', `${API}checkout/cart/items/:uuid`, (cart, _fields, _to, { uuid }) => removeItem(cart, uuid))

const MENUS = `${API}cart/menu-items`
cartService('POST', MENUS, (cart, fields, to) => addItem(cart, fields as CartLine, to))
cartService('PUT', `${MENUS}/:uuid`, (cart, fields, to, { uuid }) => changeItem(cart, uuid, fields as CartLine, to))
cartService('PUT', `${API}cart/composed-menu-items/:uuid`, (cart, fields, to, { uuid }) =>
  changeQuantity(cart, uuid, fields, to),
)

cartService('PUT', `${API}cart/prepaid-discount`, (cart, fields, to) =>
  useCredit(cart, cents(fields.amount), fields, to),
)

cartService('POST', COUPONS, pick)
cartService('POST', `${COUPONS}/code`, (cart, fields, to) =>
  putOn(
    cart,
    couponAtKiosk(cart, fields, to) ?? couponOf(fields.code, ownerOf(fields.customerToken, fields.deviceUuid, to), to),
    fields,
    to,
  ),
)
cartService('DELETE', `${COUPONS}/:id`, takeOff)
cartService('POST', `${COUPONS}/:id/choice`, (cart, fields, to, { id }) => chooseGift(cart, id, fields, to))

cartService('POST', `${API}cart/table-service-choice`, (cart, { choice, coversNumber }) =>
  layTable(cart, isYes(choice) ? countOf(coversNumber || 1, 'Coperti') : 0),
)

api('GET', 'out/one-time-offers/:id', 'anybody', (_fields, to, _who, { id }) => ({
  data: promoRecord(findPromo(id, to), to),
}))
cartService('POST', 'out/one-time-offers/:id/choice', (cart, fields, to, { id }) => choosePromo(cart, id, fields, to))

api('POST', `${API}cart/validate-checkout`, 'anybody', (fields, to) => {
  validate(openCartOf(fields, to), fields, to)
  return { data: null }
})
// An order that is sent twice, because its answer was lost, is one order.
api('POST', `${API}checkout`, 'anybody', (fields, to) => ({ data: takeOrder(cartOf(fields, to), fields, to) }))
