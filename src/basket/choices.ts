import { reactive } from 'vue'
import { plainText } from '../kernel/markup'
import { amount, flag, list, record, text, words } from '../kernel/records'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { isOn, l, option } from '../kernel/texts'
import type { Negozio } from '../kernel/types'
import { cents, formatCurrency, sameId } from '../kernel/util'
import { type Cart, goodsOf } from './lines'

/** A way to get an order besides the courier and the pick-up, as the server offers it. */
export type DeliveryMethod = {
  alias: string
  /** The order names it as the server does. */
  name: string
  additionalInfo: string
  /** In euros. */
  price: number
  /** Which payments go with it; all without any. */
  payments: number[]
  addresses: KnownAddress[]
  /** Ids of the zones that it reaches; everywhere without any. */
  zones: string[]
  /** Markup. */
  successMessage: string
}
export type KnownAddress = { indirizzo: string; citta: string; cap: string; name: string }

export const readMethods = record({
  data: list(
    record<DeliveryMethod>({
      alias: text,
      name: text,
      additionalInfo: words,
      price: amount,
      payments: list(amount),
      addresses: list(record<KnownAddress>({ indirizzo: words, citta: words, cap: text, name: words })),
      zones: list(text),
      successMessage: text,
    }),
  ),
})

/** The times at which she can have her order, or why there are none. */
export const readSlots = record({ esito: flag, errorMessage: text, timeslots: list(text) })

export type CartCoupon = {
  id: string
  nome: string
  /** "3" euros, or "10%" of the goods. */
  sconto: string
  /** In euros. */
  spesa_minima: number
}
export const readCoupons = record({
  message: text,
  coupon: list(record<CartCoupon>({ id: text, nome: words, sconto: text, spesa_minima: amount })),
})

/** The choices of the delivery step, by the ids of their boxes: those of further methods end in their alias. */
export const COURIER = 'radioconsegnacorriere'
export const PICKUP = 'radioconsegnaritiro'
export const boxOf = ({ alias }: DeliveryMethod) => `radioconsegna${alias}`

export const CASH = 'radiopagamentocontrassegno'
export const PREPAID = 'radiopagamentoprepagata'
/** The payments by the ids of their boxes, with the numbers that delivery methods know them by. */
export const PAYMENTS = {
  [CASH]: { id: 1, option: 'pagamento_consegna' },
  radiopagamentopaypal: { id: 7, option: 'pagamento_paypal' },
  [PREPAID]: { id: 4, option: 'pagamento_prepagata' },
}
export type Payment = keyof typeof PAYMENTS

type Address = Record<'strada' | 'citta' | 'cap' | 'campanello' | 'piano', string>

const fresh = () => ({
  methods: [] as DeliveryMethod[],
  delivery: '',
  method: undefined as DeliveryMethod | undefined,
  address: { strada: '', citta: '', cap: '', campanello: '', piano: '' },
  /** The one that stood there before one that the shop offers. */
  ownAddress: undefined as Address | undefined,
  /** Who is to prepare it, for each of the two. */
  stores: { pickup: '', delivery: '' },
  /** Those offered, and the one chosen. "appena_possibile" is one of them. */
  times: [] as string[],
  time: '',
  /** The last zone check has found the address outside, or not at all. */
  isOutside: false,

  payment: '' as Payment | '',
  coupons: [] as CartCoupon[],
  notes: '',

  /** What the server has asked to be sent along with the next try, as it stands. */
  addition: '',
  /** Why: it holds for the total that she saw then. */
  news: undefined as { text: string; total: number } | undefined,
})

/** What the customer has chosen. It stays until it is sent, or until she has gone, however often she closes her cart. */
export const choices = reactive(fresh())
export type Choices = ReturnType<typeof fresh>
export const resetChoices = () => Object.assign(choices, fresh())
on('customerGone', resetChoices)

/** The payments that the shop offers, and that go with the way in which she gets it. */
export const offeredPayments = ({ method }: Pick<Choices, 'method'> = choices) =>
  (Object.keys(PAYMENTS) as Payment[]).filter(
    name => isOn(PAYMENTS[name].option) && (!method?.payments.length || method.payments.includes(PAYMENTS[name].id)),
  )

/** A part of an amount in cents, in hundredths; halves go up. */
export const partOf = (amount: number, percent: number) => Math.round(Number(((amount * percent) / 100).toFixed(4)))

type Chosen = Pick<Choices, 'delivery' | 'method' | 'payment' | 'coupons'>

const isPickup = ({ delivery }: Pick<Choices, 'delivery'>) => delivery === PICKUP

export function courierCost(cart: Cart): number {
  const cost = Number(option('consegna_corriere_costo').replace(',', '.')) || 0
  return option('consegna_corriere_costo_tipo') === 'perc' ? partOf(goodsOf(cart), cost) : cents(cost)
}

export function deliveryCost({ delivery, method }: Chosen, cart: Cart): number {
  if (method) return cents(method.price)
  return delivery === COURIER ? courierCost(cart) : 0
}

/** Who pays at the door may pay more for it. */
export const paymentCost = (chosen: Chosen): number =>
  chosen.payment === CASH && !isPickup(chosen) ? cents(option('pagamento_consegna_costo').replace(',', '.')) : 0

export const chosenCoupon = ({ coupons }: Pick<Choices, 'coupons'>, { coupon }: Cart) =>
  coupons.find(({ id }) => sameId(id, coupon))

/** A coupon may be for larger carts only. An amount with a comma counts up to it, as it does for the server. */
export function couponDiscount({ sconto, spesa_minima }: CartCoupon, cart: Cart): number {
  if (goodsOf(cart) < cents(spesa_minima)) return 0
  const value = Number.parseFloat(sconto) || 0
  return sconto.trim().endsWith('%') ? partOf(goodsOf(cart), value) : cents(value)
}

/** What her card takes off: it may be another part when she pays with its credit. */
export function cardDiscount({ payment }: Chosen, cart: Cart) {
  const { scontistica_nome, scontistica_perc, scontistica_prep_nome, scontistica_prep_perc } = state.DATI ?? {}
  const isPrepaid = payment === PREPAID
  const name = isPrepaid ? scontistica_prep_nome : scontistica_nome
  const percent = Number(String((isPrepaid ? scontistica_prep_perc : scontistica_perc) ?? '').replace(',', '.')) || 0
  return name ? { name, percent, amount: partOf(goodsOf(cart), percent) } : undefined
}

/** All that an order costs, in cents. */
export function totalsOf(chosen: Chosen, cart: Cart) {
  const goods = goodsOf(cart)
  const coupon = chosenCoupon(chosen, cart)
  const off = (coupon ? couponDiscount(coupon, cart) : 0) + (cardDiscount(chosen, cart)?.amount ?? 0)
  const delivery = deliveryCost(chosen, cart)
  const payment = paymentCost(chosen)
  return { goods, off, delivery, payment, total: goods - off + delivery + payment }
}

/** "12,50 €": the amounts of the shop window are always in euros. */
export const euro = (amount: number) => `${formatCurrency(amount / 100)} €`

const storeKind = () => (isPickup(choices) ? 'pickup' : 'delivery')
export const rememberStore = () => {
  choices.stores[storeKind()] = state.CARRELLO.negozio
}
export const rememberedStore = () => choices.stores[storeKind()]

/** The stores that can take the order, in the shop's own order. */
export const getCurrentCartStores = (): Negozio[] =>
  (state.GRUPPO?.negozi ?? []).filter(store => flag(store[isPickup(choices) ? 'takeaway' : 'delivery']))

export const forcedStore = ({ negozio_forzato }: Cart) => (negozio_forzato === '0' ? '' : (negozio_forzato ?? ''))
/** Who gets the order. */
export const orderStore = (cart: Cart): string =>
  forcedStore(cart) || (option('scelta_negozio') === 'default' && option('scelta_negozio_default')) || cart.negozio
/** What a choice among them shows. */
export const storeOptions = (stores: Negozio[]) => stores.map(({ id, nome }) => [id, nome] as const)
export const storeById = (id: unknown) => state.GRUPPO?.negozi?.find(store => sameId(store.id, id))

export const courierName = () => option('consegna_corriere_etichetta') || l.corriere
export const cashName = () =>
  (isPickup(choices) && option('pagamento_consegna_etichetta2')) || option('pagamento_consegna_etichetta')
export function paymentName(payment: Payment) {
  if (payment === CASH) return plainText(cashName())
  return payment === PREPAID ? l.card_prepagata : 'PayPal'
}

/** Whether the way in which she gets it asks for a time. */
export const asksForTime = () =>
  !!choices.delivery && isOn(isPickup(choices) ? 'consegna_ritiro_orario' : 'consegna_corriere_orario')

/** What is missing of an address that somebody has to find. */
export function isAddressComplete({ address }: Pick<Choices, 'address'> = choices): boolean {
  const { strada, citta, cap, campanello, piano } = address
  const hasDoor = !!campanello.trim() && !!piano.trim()
  return [strada, citta, cap].every(text => text.trim()) && (!isOn('consegna_corriere_opzioni') || hasDoor)
}
