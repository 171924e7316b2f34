/*
 * Builds the answer that follows a change of a cart: the cart itself, the options of the checkout
 * page, the payments, the delivery price and, on request, days and times. checkoutOf puts these
 * parts together. Both shownCart and optionsOf work out the totals afresh from the stored cart
 * through totalsOf, so no computed sum is stored here. Amounts are cents until euros turns them
 * into what is sent.
 */
import type { CartItem, Checkout, CheckoutOptions } from '../src/cart/types'
import { CartType } from '../src/kernel/enums'
import { customerOf } from './accounts'
import { CREDIT, creditOf } from './carts'
import { daysOf, guestOf, kitchen, nameOf, type StoredCart, slotsOf } from './kitchen'
import { euros, money, totalsOf } from './prices'
import type { Instance } from './registry'
import { FORMATS, PAYMENTS } from './shop/orderable'

type Fields = Record<string, unknown>

function creditLine(amount: number): CartItem {
  // The price is negative, so that the credit reads as a line that takes something off: 500 cents
  // give -5.
  const [description, price] = ['Credito della card', -euros(amount)]
  return {
    id: 1,
    uuid: CREDIT,
    productId: 0,
    description,
    quantity: 1,
    price,
    format: -1,
    composition: -1,
    isPrepaidDiscount: 1,
    details: [{ description, productId: 0, portion: 0, price, variations: [] }],
    amount: price,
  }
}

/** A cart, or what has become of it, as the app shows it. */
export function shownCart(cart: StoredCart, to: Instance) {
  // The fields named before the rest are left out of the answer, because only kept is spread into
  // it.
  const { prepaid, ordered, touched, notice, deliveryTime, ...kept } = cart
  const { dishes, credit, toPay } = totalsOf(cart)
  // The credit line goes into a new array, so it never gets into the stored cart. The total
  // quantity is counted from cart.items for the same reason: credit is not a piece.
  const items = credit ? [...cart.items, creditLine(credit)] : cart.items
  return {
    ...kept,
    store: { nome: nameOf(to, cart.storeId) },
    items,
    groupedItems: [{ name: '', items }],
    amount: euros(toPay),
    amountWithoutShipping: euros(dishes - credit),
    totalQuantity: cart.items.reduce((sum, { quantity }) => sum + quantity, 0),
  }
}

function optionsOf(cart: StoredCart, fields: Fields, to: Instance): CheckoutOptions {
  const customer = customerOf(fields.customerToken, to)
  const isDelivery = cart.type === CartType.delivery
  const { dishes, credit, missingForFreeDelivery, points } = totalsOf(cart)
  // Credit can cover no more than the dishes: with 2000 cents of credit and dishes for 1250, the
  // most is 1250, sent as 12.5. At 0 the prepaid payment is switched off. The kitchen's own
  // checkout settings are spread last below and win over options of the same name.
  const most = Math.min(creditOf(fields, to), dishes)
  return {
    formats: FORMATS,
    storeSelforderAction: { azione: 'selforder_catalog.html', catalogId: cart.storeId },
    requireAddress: isDelivery,
    showDaysPicker: 1,
    requireTimeslots: 1,
    deliveryPriceDescription: 'Consegna',
    enableFreeDeliveryUpsell: missingForFreeDelivery > 0,
    freeDeliveryUpsellMessage: `Ti mancano ${money(missingForFreeDelivery)} per la consegna gratuita`,
    cashbackMessage: customer && points ? `Punti che raccogli con questo ordine: <b>${points}</b>` : '',
    maxNotesCharacters: 200,
    enablePrepaidPayment: most > 0,
    maxPrepaidAmountAvailable: euros(most),
    currentPrepaidAmount: euros(credit),
    prepaidCreditUseThreshold: 0,
    prepaidCreditUseStep: 0,
    askForPlaceHolder: cart.type === CartType.counter,
    mandatoryPlaceHolder: cart.type === CartType.counter,
    showConfirmButton: 1,
    confirmOrderButtonText: 'ordina',
    confirmOrderText: 'Mandiamo il tuo ordine in cucina?',
    askForCashToPay: isDelivery,
    needsToQuickRegister: !customer && !guestOf(kitchen(to), cart),
    ...kitchen(to).checkout,
  }
}

/**
 * Splits the slots of the cart's day by soldOut, so each slot lands in just one of the two lists.
 * The days depend on the store alone.
 */
function timesOf({ storeId, day }: StoredCart, to: Instance) {
  const at = kitchen(to)
  const slots = slotsOf(at, storeId, day)
  return {
    availableDays: daysOf(at, storeId),
    parsedTimeslots: slots.filter(({ soldOut }) => !soldOut),
    soldOutTimeslots: slots.filter(({ soldOut }) => soldOut),
  }
}

/** The whole answer to every change of a cart. Days and times come only to those who ask for them. */
export const checkoutOf = (cart: StoredCart, fields: Fields, to: Instance): Checkout => ({
  cart: shownCart(cart, to),
  options: optionsOf(cart, fields, to),
  payments: PAYMENTS,
  deliveryPrice: euros(totalsOf(cart).delivery),
  ...(Number(fields.getTimeslots) === 1 && timesOf(cart, to)),
})
