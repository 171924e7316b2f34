import { OtoPromoType, OtoQuantityAddToCartType } from '../../src/kernel/enums'
import { cents, sameId } from '../../src/kernel/util'
import { euros, money } from '../common/money'
import type { CartItem, CartLine } from '../common/records'
import { type Instance, Refusal } from '../server/registry'
import type { Promo } from '../shop/promos'
import type { Asked } from './asked'
import { CHANGED, fill, itemOf, reduced } from './carts'
import { dishOf, productOf } from './catalogue'
import { kitchen, type StoredCart } from './kitchen'
import { asRecords, dishLine, isMade } from './lines'
import { totalsOf } from './prices'
import { guestOf } from './tables'

const isOver = ({ minutes }: Promo, { promo }: StoredCart, to: Instance) =>
  !!minutes && !!promo && kitchen(to).now() > promo.shown + minutes * 60_000

/** What she has ordered at the usual price, in cents. */
const ownDishes = (cart: StoredCart) =>
  totalsOf({ ...cart, items: cart.items.filter(item => !item.oneTimeOfferId) }).dishes

/** The order may have shrunk since: what was cheaper with it goes, and she is told. */
export function dropOutgrown(cart: StoredCart, to: Instance) {
  // What the shop no longer offers was hers in time.
  const fromOf = ({ oneTimeOfferId: id }: CartItem) =>
    (id && kitchen(to).promos.find(one => sameId(one.id, id))?.from) || 0
  const gone = cart.items.find(item => ownDishes(cart) < fromOf(item))
  if (!gone) return
  cart.items = cart.items.filter(item => item.oneTimeOfferId !== gone.oneTimeOfferId)
  const from = money(fromOf(gone))
  throw new Refusal(`${gone.description}: l’offerta va con gli ordini da ${from}, e l’abbiamo tolta.`, CHANGED)
}

/** The promotion that goes with an order, as long as it lasts. */
function promoOf(cart: StoredCart, to: Instance): Promo | undefined {
  const { promos } = kitchen(to)
  const { type, promo } = cart
  const dishes = ownDishes(cart)
  const found = promos.find(one => (promo ? one.id === promo.id : one.types.includes(type) && dishes >= one.from))
  if (!found || isOver(found, cart, to)) return undefined
  return found.products.every(({ id }) => isMade(id, cart, to)) ? found : undefined
}

export function findPromo(id: unknown, to: Instance): Promo {
  const found = kitchen(to).promos.find(one => sameId(one.id, id))
  if (!found) throw new Refusal('Questa offerta non c’è più.')
  return found
}

export function promoRecord(promo: Promo, to: Instance) {
  const { id, promoType, quantityAddToCartType, availableQuantity, minutes, text, reopenText, products } = promo
  return {
    ...{ id, promoType, quantityAddToCartType, availableQuantity, reopenText },
    limitMinutesNumberOffer: minutes,
    showTimeExpiredOffer: 1,
    popupContent: text,
    allowReopenPopup: 1,
    showFreeShippingThresholdUpsell: 1,
    products: products.map(({ id: productId, price }) => {
      const [{ format, price: originalPrice }] = productOf(productId, to).prices
      return {
        ...{ productId, format, originalPrice, discountedPrice: euros(price) },
        description: dishOf(productId, to).nome,
        miniatureImageUrl: `${to.url}/shop/dishes/${productId}.webp`,
      }
    }),
  }
}

/** A dish of the promotion, at its price. */
function promoItem(line: CartLine, promo: Promo, cart: StoredCart, to: Instance): CartItem {
  const offered = promo.products.find(({ id }) => sameId(id, line.productId))
  if (!offered) throw new Refusal('Questo piatto non è in offerta.')
  const [{ price }] = productOf(line.productId, to).prices
  const item = itemOf(reduced(dishLine(line, cart, to), cents(price) - offered.price), cart)
  return { ...item, oneTimeOfferId: promo.id }
}

/** Takes the lines, as far as the promotion goes. */
function fillWith(cart: StoredCart, promo: Promo, items: CartItem[], to: Instance) {
  const { promoType, quantityAddToCartType, availableQuantity } = promo
  const isUnlimited = quantityAddToCartType === OtoQuantityAddToCartType.unlimitedQuantity
  const count = items.filter(isFrom(promo)).reduce((sum, { quantity }) => sum + quantity, 0)
  if (promoOf(cart, to) !== promo) throw new Refusal('Spiacenti, l’offerta è terminata.')
  if (promoType === OtoPromoType.chooseProduct && !isUnlimited && count > availableQuantity)
    throw new Refusal(`Di questa offerta puoi averne ${availableQuantity}.`)
  fill(cart, items, to)
}

const isFrom = (promo: Promo) => (item: CartItem) => sameId(item.oneTimeOfferId, promo.id)

/** One more, of an offer from which she takes dishes as from the menu. */
export function addFromPromo(cart: StoredCart, line: CartLine, to: Instance) {
  const promo = findPromo(line.oneTimeOfferId, to)
  fillWith(cart, promo, [...cart.items, promoItem(line, promo, cart, to)], to)
}

/** Takes the dishes that she has chosen in place of those before. As long as it lasts she can come back to it. */
export function choosePromo(cart: StoredCart, id: unknown, asked: Asked, to: Instance) {
  const promo = findPromo(id, to)
  const sent = asRecords(asked.choices)
  const own = guestOf(cart, asked)?.uuid
  const before = cart.items.filter(item => isFrom(promo)(item) && item.subcartUuid === own)
  const others = cart.items.filter(item => !before.includes(item))
  if (!sent.length) {
    // What she has taken in time is hers.
    if (!isOver(promo, cart, to)) cart.items = others
    return
  }
  const chosen = sent.flatMap(one =>
    // What the cart has told her that she has already comes back without its details.
    one.details
      ? [promoItem(one as CartLine, promo, cart, to)]
      : before.filter(item => sameId(item.productId, one.productId)),
  )
  fillWith(cart, promo, [...others, ...chosen], to)
}

/** What the checkout tells of it. The first time she sees it, her time begins. */
export function promoFields(cart: StoredCart, isShown: boolean, to: Instance) {
  const promo = promoOf(cart, to)
  if (!promo) return {}
  const isFirst = isShown && !cart.promo
  if (isFirst) cart.promo = { id: promo.id, shown: kitchen(to).now() }
  return { oneTimeOfferId: promo.id, isFirstOneTimeOffer: isFirst }
}

/** What the cart remembers of it, for the app. */
export const trackOf = ({ promo, items }: StoredCart) => ({
  ...(promo && { one_time_offer_shown_date_time: new Date(promo.shown).toISOString() }),
  one_time_offer_product_choices: items
    .filter(({ oneTimeOfferId }) => oneTimeOfferId)
    .map(({ productId, quantity }) => ({ productId, quantity })),
})
