/*
 * Turns the cart and the customer's choices into the record that goes to the server, and tells
 * what still keeps that record from going. Both halves read the shared choices at the moment of
 * the call, so the same cart gives another order once a choice has changed. The sums worked out
 * here are in cents and become euros as they are written or shown. Open steps are reported apart
 * from the rest: missingChoice looks at delivery and payment, lacksOf at goods, address, zone,
 * coupon and total.
 */
import { capitalize } from '../kernel/format'
import { getComposedString, l, option } from '../kernel/texts'
import { cents, formatCurrency } from '../kernel/util'
import {
  asksForTime,
  CASH,
  type Choices,
  cardDiscount,
  cashName,
  choices,
  chosenCoupon,
  courierName,
  deliveryCost,
  isAddressComplete,
  offeredPayments,
  orderStore,
  PICKUP,
  PREPAID,
  paymentCost,
  storeById,
  totalsOf,
} from './choices'
import { type Cart, goodsOf, toSend } from './lines'
import { type Step, steps } from './steps'

/** With a comma and without points: every reader takes it for the same. */
const inEuros = (amount: number) => (amount ? (amount / 100).toFixed(2).replace('.', ',') : '')

/**
 * The address may still hold what she typed before she changed to a pick-up. It goes out empty
 * then, as it does while nothing is chosen.
 */
function deliveryRecord(cart: Cart) {
  const { delivery, method, address, time } = choices
  const isPickup = delivery === PICKUP
  const { strada, citta, cap, campanello, piano } = address
  const isBrought = !!delivery && !isPickup
  const at = (text: string) => (isBrought ? text.trim() : '')
  // A cost of 350 goes out as "3,50", and one of 0 as an empty string.
  return {
    consegna_nome: isPickup ? `${l.ritiro} PDV` : delivery && courierName(),
    consegna_costo: inEuros(deliveryCost(choices, cart)),
    consegna_indirizzo: at(strada),
    consegna_citta: at(citta),
    consegna_cap: at(cap),
    consegna_campanello: at(campanello),
    consegna_piano: at(piano),
    consegna_orario: asksForTime() ? time : '',
    consegna_pdv: (isPickup && storeById(cart.negozio)?.nome) || '',
    consegna_method_nome: method?.name ?? '',
  }
}

/**
 * Functions, so that the name of cash is asked for when an order is made and not when the module
 * loads.
 */
const PAYMENT_NAMES = {
  [CASH]: cashName,
  radiopagamentopaypal: () => 'paypal',
  [PREPAID]: () => 'prepagata',
}

/** The cart with all that the customer has chosen for it, as the server gets it. */
export function orderOf(cart: Cart): Cart {
  const { payment, notes } = choices
  const discount = cardDiscount(choices, cart)
  // What comes after toSend replaces its fields of the same name, so the order matters. The card's
  // discount goes out as a number, 250 cents as 2.5, unlike the delivery cost, which is text.
  return {
    ...toSend(cart),
    negozio: orderStore(cart),
    coupon: chosenCoupon(choices, cart)?.id ?? '',
    sconto_card: (discount?.amount ?? 0) / 100,
    sconto_card_nome: discount?.name ?? '',
    note: notes,
    spedizione: deliveryRecord(cart),
    pagamento: {
      pagamento_nome: payment && PAYMENT_NAMES[payment](),
      pagamento_costo: paymentCost(choices) ? option('pagamento_consegna_costo') : '',
    },
  }
}

/** Something that keeps an order from being sent, and where it can be put right. */
export type Lack = { text: string; title?: string; step: Step; field?: string }

/**
 * The first blank one in the order of the form; spaces alone count as blank.
 */
const missingField = ({ address }: Pick<Choices, 'address'>) =>
  (['strada', 'citta', 'cap', 'campanello', 'piano'] as const).find(name => !address[name].trim())

/** The step that she has gone past without a choice. */
export function missingChoice(): Lack | undefined {
  const { delivery, payment } = choices
  if (steps.all.includes('delivery') && !delivery) return { text: l.choose_delivery, step: 'delivery' }
  // A payment that she chose earlier counts as none once it is no longer offered.
  const isPayable = !!payment && offeredPayments().includes(payment)
  return steps.all.includes('payment') && !isPayable ? { text: l.choose_payment, step: 'payment' } : undefined
}

/** Everything else that an order lacks. */
export function lacksOf(cart: Cart): Lack[] {
  const isBrought = !!choices.delivery && choices.delivery !== PICKUP
  if (!cart.articoli) return [{ text: l.ordine_nessun_prodotto, title: capitalize(l.carrello), step: 'cart' }]
  // The zone is told only when the address is complete, and for a pick-up neither is looked at.
  const lacks: Lack[] = []
  if (isBrought && !isAddressComplete())
    lacks.push({
      text: l.mancano_campi_obbligatori,
      title: capitalize(l.consegna),
      step: 'delivery',
      field: `indirizzo_${missingField(choices)}`,
    })
  else if (isBrought && choices.isOutside)
    lacks.push({ text: l.out_of_zone, step: 'summary', field: 'msgConsegnaFuoriZona' })

  const minimum = cents(chosenCoupon(choices, cart)?.spesa_minima)
  // The goods alone must reach the minimum: with 20 euros asked for and goods of 1850, 1850 < 2000
  // and the coupon is a lack.
  if (goodsOf(cart) < minimum)
    lacks.push({ text: getComposedString(l.coupon_minimum, formatCurrency(minimum / 100)), step: 'summary' })
  // A total of exactly 0 can be sent.
  if (totalsOf(choices, cart).total < 0) lacks.push({ text: l.negative_total, step: 'summary' })
  return lacks
}
