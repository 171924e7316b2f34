import { isWithin } from '../../src/kernel/area'
import { flag } from '../../src/kernel/records'
import { cents, parseJson, sameId } from '../../src/kernel/util'
import { dayOf, timeOf } from '../common/clock'
import { MOST, money } from '../common/money'
import { findDoor } from '../map/geocoder'
import type { Account } from '../people/accounts'
import { kitchen } from '../restaurant/kitchen'
import { stamp } from '../server/pictures'
import { type Instance, Refusal } from '../server/registry'
import { nameOf } from '../server/stores'
import type { Delivery } from '../shop/deliveries'
import type { PurchaseLine } from './purchase'
import { purchases, SOON, timesOf, vouchersOf } from './purchases'
import { attributesPrice, findArticle, pictureOf, priceOf } from './wares'

/** An order as the app sends it. Whatever it says of money is only what the customer has seen. */
export type SentOrder = {
  prodotti: Record<string, unknown>[]
  spedizione?: Partial<Record<string, string>>
  pagamento?: Partial<Record<string, string>>
  coupon?: unknown
  sconto_card?: unknown
  indirizzo?: unknown
  negozio?: unknown
  negozio_forzato?: unknown
  note?: unknown
}

const texts = (record?: object) =>
  record && Object.fromEntries(Object.entries(record).map(([name, value]) => [name, String(value ?? '')]))

/** What was removed from a cart may have left gaps in it. */
export function readOrder(text: string | undefined): SentOrder {
  const order: SentOrder = Object(parseJson(text))
  return {
    ...order,
    prodotti: Array.isArray(order.prodotti) ? order.prodotti.filter(Boolean) : [],
    spedizione: texts(order.spedizione),
    pagamento: texts(order.pagamento),
  }
}

/** "1.200,50", "5,5" and "5.5" are amounts in euros. */
function centsOf(text: unknown) {
  const written = String(text ?? '').trim()
  return cents(written.includes(',') ? written.replaceAll('.', '').replace(',', '.') : written)
}

/** A part of an amount, in hundredths as the shop has written them; halves go up. */
function partOf(amount: number, percent: unknown) {
  const hundredths = Math.round(Number(String(percent).replace(',', '.')) * 100) || 0
  return Math.floor((amount * hundredths + 5_000) / 10_000)
}

const optionOf = (to: Instance, name: string) => String(to.shop.opzioni[name] ?? '')
const isOn = (to: Instance, name: string) => optionOf(to, name) === '1'

/** In cents. */
const MOST_GOODS = 300_000
const TOO_MUCH = 'Per un ordine così grande è meglio sentirci: chiamaci.'

type Line = PurchaseLine & { storeId: number }

/** The lines as the shop sells them now, and what is no longer as it was when they came into the cart. */
function linesOf({ prodotti }: SentOrder, who: Account, to: Instance) {
  const changes: string[] = []
  const lines: Line[] = []
  if (prodotti.length > MOST) throw new Refusal(TOO_MUCH)
  for (const sent of prodotti) {
    const quantity = Math.trunc(Number(sent.qnt)) || 0
    // A line without pieces stays in the cart until it is removed.
    if (quantity <= 0) continue
    const article = findArticle(sent.id, to)
    const extra = article && attributesPrice(article.attributes, sent.attributi_elenco, to)
    if (!article || extra === undefined) {
      changes.push(article ? `${article.name}: non si può più avere così.` : `${sent.nome}: non c’è più.`)
      continue
    }
    const { id, name, picture, window } = article
    if (quantity > MOST) throw new Refusal(`${name}: al massimo ${MOST} per ordine. Per averne di più chiamaci.`)
    const price = Math.max(0, priceOf(article, who) + extra)
    const seen = centsOf(sent.prezzo) + centsOf(sent.prezzo_attributi)
    if (price !== seen) changes.push(`${name}: il prezzo è ora ${money(price)} (prima ${money(seen)}).`)
    const choice = Object.values(Object(sent.attributi_elenco)).filter(Boolean).join(' ')
    lines.push({ id, name, picture: pictureOf(picture, to), choice, quantity, price, storeId: window.storeId })
  }
  return { lines, changes }
}

/** How it gets to her, where, and what that costs. */
function deliveryOf({ spedizione, indirizzo }: SentOrder, goods: number, to: Instance) {
  const { consegna_nome, consegna_pdv, consegna_method_nome } = spedizione ?? {}
  if (!consegna_nome) {
    // The short way to order knows an address and no more, and costs no more than the goods.
    const address = String(indirizzo ?? '')
    if (isOn(to, 'consegna') && !address) throw new Refusal('Scegli in che modo preferisci ottenere il tuo ordine')
    if (address) checkReach(address, undefined, to)
    return { isPickup: false, cost: 0, address }
  }
  if (consegna_pdv || consegna_nome.endsWith(' PDV')) {
    if (!isOn(to, 'consegna_ritiro')) throw new Refusal('Il ritiro in negozio non c’è più: scegli un’altra consegna.')
    return { isPickup: true, cost: 0, address: '' }
  }
  const method = purchases(to).deliveries.find(({ name }) => name === consegna_method_nome)
  if (consegna_method_nome ? !method : !isOn(to, 'consegna_corriere'))
    throw new Refusal(`${consegna_method_nome || consegna_nome}: non c’è più. Scegli un’altra consegna.`)
  const address = addressOf(spedizione ?? {}, to)
  checkReach(address, method, to)
  if (method) return { isPickup: false, cost: method.price, address, method }

  const minimum = centsOf(optionOf(to, 'spesa_minima'))
  if (goods < minimum)
    throw new Refusal(`Per concludere l’ordine bisogna raggiungere una spesa minima di ${money(minimum)}`)
  const cost = optionOf(to, 'consegna_corriere_costo')
  const isPart = optionOf(to, 'consegna_corriere_costo_tipo') === 'perc'
  return { isPickup: false, cost: isPart ? partOf(goods, cost) : centsOf(cost), address }
}

function addressOf(sent: Partial<Record<string, string>>, to: Instance) {
  const { consegna_indirizzo, consegna_cap, consegna_citta, consegna_campanello, consegna_piano } = sent
  const door = isOn(to, 'consegna_corriere_opzioni') ? [consegna_campanello, consegna_piano] : []
  if (![consegna_indirizzo, consegna_cap, consegna_citta, ...door].every(text => text?.trim()))
    throw new Refusal('Mancano campi obbligatori..')
  return `${consegna_indirizzo}, ${consegna_cap} ${consegna_citta}`
}

/** Where the app checks the address, too. */
function checkReach(address: string, method: Delivery | undefined, to: Instance) {
  const { courierArea, areas } = purchases(to)
  const own = areas.filter(({ id }) => method?.areas.includes(id)).map(({ area }) => area)
  const isChecked = method ? own.length : isOn(to, 'consegna_corriere_opzioni') && !!to.shop.opzioni.kml
  if (!isChecked) return
  const found = findDoor(address)
  if (!found || !(method ? own : [courierArea]).some(area => isWithin([found.lat, found.lon], area)))
    throw new Refusal('Indirizzo fuori dalla zona di consegna')
}

/** The store that prepares it. */
function storeFor({ spedizione, negozio }: SentOrder, lines: Line[], isPickup: boolean, to: Instance) {
  const stores = (to.shop.negozi ?? []).filter(store => flag(store[isPickup ? 'takeaway' : 'delivery']))
  const only = lines.find(({ storeId }) => storeId)?.storeId
  const asked = isPickup ? stores.find(({ nome }) => nome === spedizione?.consegna_pdv) : undefined
  const store =
    asked ??
    (negozio ? stores.find(({ id }) => sameId(id, negozio)) : stores.find(({ id }) => !only || sameId(id, only)))
  if (!store) throw new Refusal('Questo negozio non prende più ordini: scegline un altro.')
  const other = lines.find(({ storeId }) => storeId && !sameId(storeId, store.id))
  if (other) throw new Refusal(`${other.name}: ce l’ha soltanto ${nameOf(to, other.storeId)}.`)
  return Number(store.id)
}

/** The word by which the app knows that nobody can order now. */
export const CLOSED = 'no_orario'

function dueAt(wanted: string | undefined, isPickup: boolean, storeId: number, to: Instance) {
  const now = kitchen(to).now()
  const { da, a } = Object(to.shop.opzioni.orario_disponibile_ordini)
  const time = timeOf(now)
  // The hours may go on after midnight.
  if (da && a && (da <= a ? time < da || time > a : time < da && time > a)) throw new Refusal(CLOSED)
  const { minutes } = purchases(to)
  // Who has chosen a time may look at her order for a while before she sends it.
  if (wanted && !timesOf(isPickup, storeId, to, minutes / 2).includes(wanted)) {
    const when = wanted === SOON ? 'adesso' : `per le ${wanted}`
    throw new Refusal(`${nameOf(to, storeId)} non può prepararlo ${when}: scegli un altro orario.`)
  }
  const first = wanted || timesOf(isPickup, storeId, to)[0]
  if (!first || first === SOON) return now + minutes * 60_000
  const due = new Date(`${dayOf(now)}T${first}`)
  // A time that is over today is tomorrow's.
  if (due.getTime() < now) due.setDate(due.getDate() + 1)
  return due.getTime()
}

export const PAYPAL = 'paypal'
const PREPAID = 'prepagata'
/** By the numbers that the ways of delivery know them by. */
const PAYMENTS: Record<string, { number: number; option: string; shown: string }> = {
  [PAYPAL]: { number: 7, option: 'pagamento_paypal', shown: 'PayPal' },
  [PREPAID]: { number: 4, option: 'pagamento_prepagata', shown: 'Credito della card' },
}
/** The shop gives it names of its own, for the door and for the counter. */
const CASH = { number: 1, option: 'pagamento_consegna' }
const CASH_NAMES = ['pagamento_consegna_etichetta', 'pagamento_consegna_etichetta2']

/** What the payment itself costs. */
function paymentCost(
  { spedizione, pagamento }: SentOrder,
  isPickup: boolean,
  method: Delivery | undefined,
  to: Instance,
) {
  const name = pagamento?.pagamento_nome
  if (!name && spedizione?.consegna_nome && isOn(to, 'pagamento'))
    throw new Refusal('Scegli in che modo preferisci pagare il tuo ordine')
  if (!name) return 0
  const payment = PAYMENTS[name] ?? (CASH_NAMES.some(option => optionOf(to, option) === name) ? CASH : undefined)
  if (!payment || !isOn(to, payment.option) || !(method?.payments?.includes(payment.number) ?? true))
    throw new Refusal('Così non si può pagare questo ordine: scegli un altro modo.')
  return payment === CASH && !isPickup ? centsOf(optionOf(to, 'pagamento_consegna_costo')) : 0
}

function cardPercent(
  { scontistica_nome, scontistica_perc, scontistica_prep_nome, scontistica_prep_perc }: Account,
  isPrepaid: boolean,
) {
  const [name, percent] = isPrepaid
    ? [scontistica_prep_nome, scontistica_prep_perc]
    : [scontistica_nome, scontistica_perc]
  return name ? percent : 0
}

/**
 * What an order is by the shop's own rules and prices, and what of that is otherwise than the customer has seen it.
 * Refuses what cannot be had. All money is in cents.
 */
export function judge(order: SentOrder, who: Account, to: Instance) {
  const { spedizione, pagamento, coupon, sconto_card, note } = order
  const { lines, changes } = linesOf(order, who, to)
  if (!lines.length) throw new Refusal(changes.join(' ') || 'Non hai ordinato nessun prodotto')
  const goods = lines.reduce((sum, { quantity, price }) => sum + quantity * price, 0)
  if (goods > MOST_GOODS) throw new Refusal(TOO_MUCH)
  const { isPickup, cost, address, method } = deliveryOf(order, goods, to)
  const storeId = storeFor(order, lines, isPickup, to)
  const due = dueAt(spedizione?.consegna_orario, isPickup, storeId, to)
  const payment = paymentCost(order, isPickup, method, to)
  const isPrepaid = pagamento?.pagamento_nome === PREPAID
  const isPaid = isPrepaid || pagamento?.pagamento_nome === PAYPAL
  const ofCard = partOf(goods, cardPercent(who, isPrepaid))

  const voucher = coupon ? vouchersOf(who, to).find(({ id }) => sameId(id, coupon)) : undefined
  if (voucher && goods < voucher.minimum)
    throw new Refusal(`Per usare questo coupon devi effettuare una spesa minima di ${money(voucher.minimum)}`)
  const ofVoucher = (voucher?.amount ?? 0) + partOf(goods, voucher?.percent ?? 0)
  const total = goods - ofCard - ofVoucher + cost + payment
  if (total < 0) throw new Refusal('Impossibile completare un ordine con un totale negativo.')
  if (isPrepaid && cents(who.saldo_credito) < total)
    throw new Refusal(`Il tuo credito non basta: hai ${money(cents(who.saldo_credito))}.`)

  // Parts of the goods follow from their prices: who has been told of those needs to hear no more.
  const isSameGoods = !changes.length
  if (coupon && !voucher) changes.push('Il tuo coupon non vale più.')
  if (isSameGoods && spedizione && centsOf(spedizione.consegna_costo) !== cost)
    changes.push(`La consegna costa ora ${money(cost)}.`)
  if (pagamento && centsOf(pagamento.pagamento_costo) !== payment)
    changes.push(`Il pagamento costa ora ${money(payment)}.`)
  if (isSameGoods && sconto_card !== undefined && cents(sconto_card) !== ofCard)
    changes.push(`Lo sconto della tua card è ora di ${money(ofCard)}.`)

  const more = [
    { name: `Pagamento: ${pagamento?.pagamento_nome}`, price: payment },
    { name: `Coupon: ${voucher?.name}`, price: -ofVoucher },
    { name: 'Sconto della tua card', price: -ofCard },
  ].filter(({ price }) => price)
  const how = isPickup ? 'Ritiro' : `${method?.name ?? spedizione?.consegna_nome ?? 'Consegna'}, ${address}`
  more.unshift({
    name: `${how}, ${dayOf(due) === dayOf(kitchen(to).now()) ? '' : 'domani '}alle ${timeOf(due)}`,
    price: cost,
  })
  const judged = {
    ...{ lines, more, goods, storeId, isPickup, due, address, voucher, isPrepaid, isPaid, total },
    payment: PAYMENTS[pagamento?.pagamento_nome ?? '']?.shown ?? pagamento?.pagamento_nome ?? '',
    note: String(note ?? '').trim(),
  }
  /** Who sends it along has seen just these changes. */
  return { judged, changes, sign: stamp([changes, total]) }
}
export type Judged = ReturnType<typeof judge>['judged']
