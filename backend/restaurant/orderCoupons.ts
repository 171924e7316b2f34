import { CartType, CouponProductChoice, ZeltoServerError } from '../../src/kernel/enums'
import { cents, sameId } from '../../src/kernel/util'
import { euros } from '../common/money'
import type { CartLine, CouponProduct } from '../common/records'
import { type Copy, copiesOf, coupons, isExpired, makeHers, NOBODY, type Owner } from '../coupons/coupons'
import { type Account, accounts } from '../people/accounts'
import { type Instance, Refusal } from '../server/registry'
import { questionsOf } from '../shop/orderable'
import type { Asked } from './asked'
import { fill, itemOf, reduced } from './carts'
import { dishOf, productOf } from './catalogue'
import { kitchen, type StoredCart } from './kitchen'
import { asRecords, dishLine, isMade } from './lines'
import { totalsOf } from './prices'
import { guestOf, isHere } from './tables'

/** At a kiosk one guest follows the other, and a card's number is no key to what its holder has. */
export const ownerIn = ({ who, device, isKiosk }: Asked): Owner => (isKiosk ? NOBODY : { who, device })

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

const hasGift = ({ items }: StoredCart) => items.some(({ isPromo }) => isPromo)
const withoutGift = ({ items }: StoredCart) => items.filter(({ isPromo }) => !isPromo)

export function takeOff(cart: StoredCart) {
  delete cart.couponBy
  delete cart.couponBefore
  cart.items = withoutGift(cart)
  delete cart.coupon
}

/** One coupon an order: the new one takes the place of the one before. */
export function putOn(cart: StoredCart, copy: Copy | undefined, asked: Asked, to: Instance) {
  if (!asked.who && !kitchen(to).checkout.allowUnloggedCoupons && !asked.isKiosk)
    throw new Refusal('Accedi, per usare un coupon.')
  if (!copy || !isUsable(copy, to)) throw new Refusal('Questo coupon non si può più usare.')
  const { order } = copy.offer
  if (!order && !copy.credit) throw new Refusal('Questo coupon si usa solo in negozio.')
  if (order?.isBroughtFree && cart.type !== CartType.delivery)
    throw new Refusal('Questo coupon è tuo, ma vale solo per le consegne.')
  if (order?.gift && !giftsOf({ ...cart, coupon: copy }, to).length)
    throw new Refusal('Quello che regala, qui oggi è finito. Il coupon resta tuo, per la prossima volta.')
  const couponBefore = cart.coupon === copy ? cart.couponBefore : cart.coupon
  takeOff(cart)
  Object.assign(cart, { couponBefore, coupon: copy, couponBy: guestOf(cart, asked)?.uuid })
}

export const pick = (cart: StoredCart, asked: Asked, to: Instance) =>
  putOn(
    cart,
    usable(ownerIn(asked), to).find(copy => copy.id === String(asked.id)),
    asked,
    to,
  )

/** Somebody else at the table has put hers on the order. */
const isOthers = (cart: StoredCart, asked: Asked) =>
  !!cart.table && !!cart.coupon && cart.couponBy !== guestOf(cart, asked)?.uuid

export function checkCouponOwner(cart: StoredCart, asked: Asked) {
  if (isOthers(cart, asked))
    throw new Refusal('Sull’ordine c’è già il coupon di chi è al tavolo con te: può cambiarlo solo dal suo telefono.')
}

function giftsOf(cart: StoredCart, to: Instance): CouponProduct[] {
  const { dishes = [], price = 0 } = cart.coupon?.offer.order?.gift ?? {}
  return dishes
    .filter(id => isMade(id, cart, to))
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
export function chooseGift(cart: StoredCart, id: string, asked: Asked, to: Instance) {
  const [{ choice, product } = {} as Record<string, unknown>] = asRecords(asked.choices)
  if (!cart.items.length) throw new Refusal('Scegli prima un piatto.')
  if (cart.coupon?.id !== id) throw new Refusal('Questo coupon non è più sul tuo ordine.')
  // Who wants nothing of it today has it for the next time.
  if (Number(choice) !== CouponProductChoice.product) {
    const { couponBefore: coupon, couponBy } = cart
    takeOff(cart)
    if (coupon) Object.assign(cart, { coupon, couponBy })
    return
  }
  const gift = giftsOf(cart, to).find(one => sameId(one.id, Object(product).productId))
  if (!gift) throw new Refusal('Questo piatto non è più tra i regali: scegline un altro.')
  const line = dishLine({ ...(product as CartLine), quantity: 1, format: gift.forcedFormatId ?? -1 }, cart, to)
  const item = itemOf(reduced(line, cents(gift.normalPrice) - cents(gift.discountedPrice)), cart)
  fill(cart, [...withoutGift(cart), { ...item, isStatic: 1, isPromo: 1, subcartUuid: guestOf(cart, asked)?.uuid }], to)
}

/** What the checkout tells of the coupons. */
export function couponFields(cart: StoredCart, asked: Asked, to: Instance) {
  const { coupon } = cart
  const products = giftsOf(cart, to)
  const isHers = !isOthers(cart, asked)
  return {
    availableCoupons: availableCoupons(ownerIn(asked), to),
    coupons: coupon ? [{ id: coupon.id, name: coupon.offer.nome, amount: -euros(totalsOf(cart).off) }] : [],
    hasPickedCoupons: !!coupon,
    showCouponsPicker: isHers ? 1 : 0,
    ...(isHers &&
      coupon?.offer.order?.gift &&
      products.length && {
        needsToChooseForCoupon: {
          show: !hasGift(cart) && cart.items.length > 0,
          issuedCouponId: coupon.id,
          title: coupon.offer.nome,
          products,
        },
      }),
  }
}

/**
 * Somebody may have used it since, or it was never that of who orders; what one has put on a table is for all who sit there.
 * Then it comes off, and she is told.
 */
export function loseCoupon(cart: StoredCart, owner: Owner, to: Instance): string | undefined {
  const { coupon, couponBy, table } = cart
  if (!coupon) return undefined
  const isOthers = table && couponBy !== guestOf(cart, owner)?.uuid
  // Whoever put it on an order at a kiosk had its code.
  const isThere =
    isOthers || kitchen(to).kiosks.has(owner.device)
      ? coupons(to).copies.includes(coupon) && (!isOthers || isHere(cart, couponBy, to))
      : copiesOf(owner, to).includes(coupon)
  if (isThere && isUsable(coupon, to)) return undefined
  takeOff(cart)
  return `“${coupon.offer.nome}” non si può più usare: l’abbiamo tolto dall’ordine.`
}

export function checkCoupon(cart: StoredCart, asked: Asked, to: Instance) {
  const lost = loseCoupon(cart, asked, to)
  if (lost) throw new Refusal(lost, ZeltoServerError.CouponNotAvailableAnymore)
}

/** Of one that has credit on it the rest stays, and one that has given nothing stays whole. The order goes on as it was paid. */
export function spendCoupon(cart: StoredCart, who: Account | undefined, to: Instance) {
  const { coupon, couponBy, guests } = cart
  if (!coupon) return
  const { off, delivery } = totalsOf(cart)
  const isOfUse = hasGift(cart) || off > 0 || totalsOf({ ...cart, coupon: undefined }).delivery > delivery
  cart.coupon = { ...coupon }
  if (!isOfUse) return
  const guest = guests?.find(({ uuid }) => uuid === couponBy)
  makeHers(coupon, couponBy ? accounts(to).find(({ id }) => id && id === guest?.customerId) : who)
  coupon.credit -= Math.min(coupon.credit, off)
  if (!coupon.credit) coupon.used = kitchen(to).now()
}
