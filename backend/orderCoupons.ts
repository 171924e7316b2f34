/*
 * Puts coupons on an order, offers the gifts they bring and uses them up. A cart holds at most one
 * coupon, together with the customer's answer about its gift. Checkout shows couponFields and
 * takes the answer through chooseGift. checkCoupon has to run before spendCoupon, which replaces
 * the cart's coupon with a copy that the check would no longer recognise.
 */
import type { CartLine, CouponProduct } from '../src/cart/types'
import { CouponProductChoice, ZeltoServerError } from '../src/kernel/enums'
import { cents, sameId } from '../src/kernel/util'
import { fill, itemOf, reduced } from './carts'
import { dishOf, productOf } from './catalogue'
import { type Copy, copiesOf, isExpired, type Owner, ownerOf } from './coupons'
import { kitchen, type StoredCart } from './kitchen'
import { asRecords, priced } from './lines'
import { euros, totalsOf } from './prices'
import { type Instance, Refusal } from './registry'
import { questionsOf } from './shop/orderable'

type Fields = Record<string, unknown>

const ownerIn = ({ customerToken, deviceUuid }: Fields, to: Instance) => ownerOf(customerToken, deviceUuid, to)

const isUsable = (copy: Copy, to: Instance) => !copy.used && !isExpired(copy, to)

/** What she has that does something for an order. */
const usable = (owner: Owner, to: Instance) =>
  copiesOf(owner, to).filter(copy => (copy.offer.order || copy.credit) && isUsable(copy, to))

export const availableCoupons = (owner: Owner, to: Instance) =>
  usable(owner, to).map(({ id, offer, credit }) => ({
    id,
    coupon: { nome: offer.nome },
    creditoCaricato: euros(credit),
  }))

const withoutGift = ({ items }: StoredCart) => items.filter(({ isPromo }) => !isPromo)

/**
 * The answer about the gift goes too, or the next coupon would not ask for one.
 */
export function takeOff(cart: StoredCart) {
  cart.items = withoutGift(cart)
  delete cart.coupon
  delete cart.gift
}

/** One coupon an order: the new one takes the place of the one before. */
export function putOn(cart: StoredCart, copy: Copy | undefined, to: Instance) {
  // Both refusals come before anything is taken off, so a coupon that cannot be used leaves the
  // earlier one in place.
  if (!copy || !isUsable(copy, to)) throw new Refusal('Questo coupon non si può più usare.')
  if (!copy.offer.order && !copy.credit) throw new Refusal('Questo coupon si usa solo in negozio.')
  takeOff(cart)
  cart.coupon = copy
}

/**
 * Looks only among what the sender can use: the id of somebody else's coupon finds nothing, and
 * putOn refuses it.
 */
export const pick = (cart: StoredCart, { id, ...fields }: Fields, to: Instance) =>
  putOn(
    cart,
    usable(ownerIn(fields, to), to).find(copy => copy.id === String(id)),
    to,
  )

function giftsOf({ coupon }: StoredCart, to: Instance): CouponProduct[] {
  const { dishes = [], price = 0 } = coupon?.offer.order?.gift ?? {}
  const { menu, stock } = kitchen(to)
  const offered = new Set(menu.flatMap(category => category.dishes.map(({ id }) => id)))
  // Only a stock of exactly 0 removes a dish; one without a count stays.
  return dishes
    .filter(id => offered.has(id) && stock[String(id)] !== 0)
    .map(id => {
      const dish = dishOf(id, to)
      const [{ format, price: normalPrice }] = productOf(id, to).prices
      return {
        ...{ id, nome: dish.nome, descrizione: dish.descrizione, normalPrice, discountedPrice: euros(price) },
        miniatureImageUrl: `${to.url}/shop/dishes/${id}.webp`,
        variationGroups: questionsOf(dish),
        forcedFormatId: format,
        forcedQuantity: 1,
      }
    })
}

/** What the customer chooses of a coupon that gives one of several dishes. */
export function chooseGift(cart: StoredCart, id: string, { choices }: Fields, to: Instance) {
  const [{ choice, product } = {} as Fields] = asRecords(choices)
  if (cart.coupon?.id !== id) throw new Refusal('Questo coupon non è più sul tuo ordine.')
  // Anything but the choice of a product declines the gift, an empty list of choices included.
  if (Number(choice) !== CouponProductChoice.product) {
    cart.items = withoutGift(cart)
    cart.gift = 'declined'
    return
  }
  const gift = giftsOf(cart, to).find(one => sameId(one.id, Object(product).productId))
  if (!gift) throw new Refusal('Questo piatto non è più tra i regali: scegline un altro.')
  // Quantity and format come after what the customer sent and override it, so a gift stays one
  // dish in its set format.
  const line = priced({ ...(product as CartLine), quantity: 1, format: gift.forcedFormatId ?? -1 }, cart, to)
  // A dish of 8.50 offered at 1.00 takes 750 cents off its line.
  const item = itemOf(reduced(line, cents(gift.normalPrice) - cents(gift.discountedPrice)), cart)
  // The new gift replaces an earlier one, so choosing twice does not give two.
  fill(cart, [...withoutGift(cart), { ...item, isStatic: 1, isPromo: 1 }], to)
  cart.gift = 'taken'
}

/** What the checkout tells of the coupons. */
export function couponFields(cart: StoredCart, fields: Fields, to: Instance) {
  const { coupon, gift } = cart
  const products = giftsOf(cart, to)
  return {
    availableCoupons: availableCoupons(ownerIn(fields, to), to),
    coupons: coupon ? [{ id: coupon.id, name: coupon.offer.nome, amount: -euros(totalsOf(cart).off) }] : [],
    hasPickedCoupons: !!coupon,
    showCouponsPicker: 1,
    ...(coupon?.offer.order?.gift &&
      products.length && {
        needsToChooseForCoupon: { show: !gift, issuedCouponId: coupon.id, title: coupon.offer.nome, products },
      }),
  }
}

/** Somebody may have used it since, or it was never that of who orders. */
export function checkCoupon(cart: StoredCart, fields: Fields, to: Instance) {
  const { coupon } = cart
  // Compares the objects themselves, not their ids, so the cart has to hold the owner's own copy.
  if (!coupon || usable(ownerIn(fields, to), to).includes(coupon)) return
  // Comes before the refusal, so that the cart no longer has the coupon when the customer tries
  // again.
  takeOff(cart)
  throw new Refusal(
    `“${coupon.offer.nome}” non si può più usare: l’abbiamo tolto dall’ordine.`,
    ZeltoServerError.CouponNotAvailableAnymore,
  )
}

/** Of one that has credit on it the rest stays. The order goes on as it was paid. */
export function spendCoupon(cart: StoredCart, now: number) {
  const { coupon } = cart
  if (!coupon) return
  // The order keeps a copy with the credit from before, so its totals stay as paid. With 2000
  // cents of credit and 1250 off, the owner's coupon keeps 750; at 0, or if it never had credit,
  // it counts as used.
  cart.coupon = { ...coupon }
  coupon.credit -= Math.min(coupon.credit, totalsOf(cart).off)
  if (!coupon.credit) coupon.used = now
}
