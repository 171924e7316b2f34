/*
 * The services through which the app reads the menu, fills a cart and sends it as an order. Nearly
 * all that touches the open cart goes through cartService, which opens and refreshes it, checks
 * who may change it, makes the one change, signs the lines and answers the whole checkout. The
 * services for a new cart, a repeated order, the validation and the final order stand apart, as
 * they do not change the open cart in that way. What is refused is thrown as an error from
 * wherever it is found.
 */
import { cents, isYes } from '../../../src/kernel/util'
import type { CartLine } from '../../common/records'
import { couponOf } from '../../coupons/codes'
import { type Instance, Refusal } from '../../server/registry'
import { api } from '../../service'
import { type Asked, askedBy } from '../asked'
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
import { checkCouponOwner, chooseGift, ownerIn, pick, putOn, takeOff } from '../orderCoupons'
import { ordersOf, takeOrder, validate, withdraw } from '../orders'
import { addFromPromo, choosePromo, findPromo, promoRecord } from '../promos'
import { checkOwner, layTable, signItems } from '../tables'

type Fields = Record<string, unknown>
const API = 'out/selforder/'
const COUPONS = `${API}cart/coupons`

/** What can be ordered. */
const read = (path: string, answer: (id: string, fields: Fields, to: Instance) => unknown) =>
  api('GET', API + path, 'anybody', (fields, to, _who, { id }) => ({ data: answer(id, fields, to) }))

// The flag may come as text or as a number, so it is compared as a number.
read('showcases/:id', (id, { onlyMenuCategoriesMainDishes: only }, to) => showcaseOf(id, to, Number(only) === 1))
read('products/:id', (id, fields, to) => productOf(id, to, fields))
read('categories/:id/options', (id, _, to) => compositionsOf(id, to))
read('web-categories/:id', choicesOf)
read('menus/:id', (id, _, to) => ({ menu: menuOf(id, to) }))
read('categories-menu-map', (_id, _, to) => ({ categoriesMap: coursesOf(to) }))

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'
/**
 * The parts of a path that begin with a colon, by name: ':uuid' arrives as names.uuid.
 */
type Names = Record<string, string>

/** Who orders is known by more than her sign-in. */
const ordering = (method: Method, path: string, answer: (asked: Asked, to: Instance, names: Names) => object) =>
  api(method, path, 'anybody', (fields, to, who, names) => answer(askedBy(who, fields, to), to, names))

/** A service that changes the open cart, and answers all of it. */
const cartService = (
  method: Method,
  path: string,
  change: (cart: StoredCart, asked: Asked, to: Instance, names: Names) => void = () => {},
) =>
  ordering(method, path, (asked, to, names) => {
    // The order of these steps matters. The cart is refreshed before the change, so that the
    // change works on its present state, and the owner is checked before anything is changed at
    // her request. An error in any step leaves out all those after it.
    const cart = openCartOf(asked, to)
    const isOther = refresh(cart, asked, to)
    // Only paths with ':uuid' name a line of the cart, so only they need the owner of that line.
    // Call the parameter something else in a new path and this check does not run.
    if (names.uuid) checkOwner(cart, names.uuid, asked)
    // Goes by how the path begins, so a new coupon service is covered as long as it is built on
    // COUPONS.
    if (path.startsWith(COUPONS)) checkCouponOwner(cart, asked)
    change(cart, asked, to, names)
    // After the change, so that lines just added are signed too.
    signItems(cart, asked)
    // A payment page that is still open asks for what the cart was.
    if (isOther || method !== 'GET') withdraw(cart, to)
    // The last argument is true for the GET of the checkout alone, and not for a plain read of the
    // cart or for a change.
    const data = checkoutOf(cart, asked, to, method === 'GET' && path === `${API}checkout`)
    // The app shows messages only where it has just read the cart.
    if (method !== 'GET') return { data }
    // Taken out of the cart as it is answered, so each notice is told once. After a change it
    // stays in the cart until the next GET.
    const { notice: message } = cart
    delete cart.notice
    return { data, message }
  })

// Makes a cart instead of opening one, so it goes past cartService and its refresh.
ordering('POST', `${API}cart`, (asked, to) => ({ data: checkoutOf(newCart(asked, to), asked, to) }))

ordering('POST', `${API}carts/:id/clones`, (asked, to, { id }) => {
  // The id in the path is that of the order's cart, not of the order, and it is sought only among
  // the orders of the asker.
  const order = ordersOf(asked, to).find(({ cart }) => String(cart.id) === id)
  if (!order) throw new Refusal('Questo ordine non si può ripetere.')
  return { data: checkoutOf(cloneOf(order.cart, to), asked, to) }
})

// Without a change of its own, it still refreshes the cart and hands over the notice.
cartService('GET', `${API}cart`)
cartService('GET', `${API}checkout`)
cartService('PUT', `${API}checkout/cart`, changeCart)

/** It is read as it was sent, and priced anew. */
const lineIn = (fields: Fields) => fields as CartLine

const LINES = `${API}cart/items`
cartService('POST', LINES, (cart, fields, to) => {
  const line = lineIn(fields)
  // A line that names an offer is priced and limited by the promotion; any other is added as from
  // the menu.
  if (line.oneTimeOfferId) addFromPromo(cart, line, to)
  else addItem(cart, line, to)
})
cartService('POST', `${API}cart/bulk-items`, (cart, { items, generateGroupKey }, to) =>
  addItems(cart, items, to, Number(generateGroupKey) === 1),
)
cartService('PUT', `${LINES}/:uuid`, (cart, fields, to, { uuid }) => changeItem(cart, uuid, lineIn(fields), to))
// Removing has a path of its own below the checkout, and serves for plain lines and menus alike,
// as both are known by their uuid.
cartService('DELETE', `${API}checkout/cart/items/:uuid`, (cart, _fields, _to, { uuid }) => removeItem(cart, uuid))

const MENUS = `${API}cart/menu-items`
cartService('POST', MENUS, (cart, fields, to) => addItem(cart, lineIn(fields), to))
cartService('PUT', `${MENUS}/:uuid`, (cart, fields, to, { uuid }) => changeItem(cart, uuid, lineIn(fields), to))
// For a composed menu only the quantity is changed here; its dishes are left to the service above.
cartService('PUT', `${API}cart/composed-menu-items/:uuid`, (cart, fields, to, { uuid }) =>
  changeQuantity(cart, uuid, fields, to),
)

// The amount is turned into cents at the door, as the totals are reckoned in cents throughout.
cartService('PUT', `${API}cart/prepaid-discount`, (cart, asked) => useCredit(cart, cents(asked.amount), asked))

cartService('POST', COUPONS, pick)
// A coupon found by way of the kiosk goes first. Only when there is none is the code looked up,
// for the owner who is asking.
cartService('POST', `${COUPONS}/code`, (cart, asked, to) =>
  putOn(cart, couponAtKiosk(asked, to) ?? couponOf(asked.code, ownerIn(asked), to), asked, to),
)
cartService('DELETE', `${COUPONS}/:id`, takeOff)
cartService('POST', `${COUPONS}/:id/choice`, (cart, asked, to, { id }) => chooseGift(cart, id, asked, to))

// A yes without a number, or with 0, counts as one cover. A no lays the table for 0, whatever
// number came with it.
cartService('POST', `${API}cart/table-service-choice`, (cart, { choice, coversNumber }) =>
  layTable(cart, isYes(choice) ? countOf(coversNumber || 1, 'Coperti') : 0),
)

// Only reads the offer, without a cart, and refuses an id that the shop does not have.
api('GET', 'out/one-time-offers/:id', 'anybody', (_fields, to, _who, { id }) => ({
  data: promoRecord(findPromo(id, to), to),
}))
// Sends the whole choice and not one more dish: what she had of the offer is replaced, and an
// empty choice takes it out while the offer lasts.
cartService('POST', 'out/one-time-offers/:id/choice', (cart, fields, to, { id }) => choosePromo(cart, id, fields, to))

ordering('POST', `${API}cart/validate-checkout`, (asked, to) => {
  // The result is not looked at: a cart that cannot be ordered has to be refused by an error, and
  // reaching the answer means that it passed.
  validate(openCartOf(asked, to), asked, to)
  return { data: null }
})
// An order that is sent twice, because its answer was lost, is one order.
ordering('POST', `${API}checkout`, (asked, to) => ({ data: takeOrder(cartOf(asked, to), asked, to) }))
