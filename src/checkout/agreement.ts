import type { CartDetail, Checkout } from '../cart/types'
import { ownNotes } from './draft'

const made = ({ productId, variations }: CartDetail) => [
  productId,
  variations.map(({ variationId, operator, quantity }) => [variationId, operator, quantity]),
]

/** What she says yes to. Some shops reckon the discounts in the checkout alone. */
const terms = ({ cart, deliveryPrice }: Checkout, hasPrices: boolean) => [
  hasPrices && [cart.amount, deliveryPrice],
  [cart.type, cart.storeId, cart.day, cart.deliveryMethodId || '', ownNotes(cart)],
  [cart.road, cart.houseNumber, cart.postalCode, cart.city, cart.floor, cart.doorbell, cart.apartment],
  [...cart.items]
    .sort((one, other) => (one.uuid < other.uuid ? -1 : 1))
    .map(({ productId, quantity, format, amount, details, menuItems = [] }) => [
      [productId, quantity, format, hasPrices && amount],
      details.map(made),
      menuItems.map(item => item.details.map(made)),
    ]),
]

/** What the server does not tell this time is as it was. */
function isAs(term: unknown, agreed: unknown): boolean {
  if (Array.isArray(term))
    return Array.isArray(agreed) && term.length === agreed.length && term.every((one, i) => isAs(one, agreed[i]))
  const text = String(term ?? '').trim()
  return !text || text === String(agreed ?? '').trim()
}

/** Whether a cart is still the one that she has said yes to. */
export function isAgreed(latest: Checkout, agreed: Checkout): boolean {
  const hasPrices = !agreed.options?.usePromosInCheckout
  return isAs(terms(latest, hasPrices), terms(agreed, hasPrices))
}
