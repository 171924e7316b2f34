/*
 * Judges, takes and tracks the orders of the shop windows. judge recomputes lines, delivery,
 * store, time, payment and discounts from the shop's data; it throws a Refusal for what cannot be
 * done and collects in changes what merely differs from what the customer saw. takePurchase then
 * stores the judged order and books voucher, credit and points. Both share the state in purchases,
 * one for each instance. Amounts are in cents and times in milliseconds; steps and answers to
 * notes are worked out from the clock when read, not stored.
 */
import type { Id } from '../src/cart/types'
import { CartType } from '../src/kernel/enums'
import { flag } from '../src/kernel/records'
import { cents, parseJson, sameId } from '../src/kernel/util'
import type { Account } from './accounts'
import { nextId } from './carts'
import { dayOf, kitchen, nameOf, storeOf, timeOf } from './kitchen'
import { findAddress } from './map/geocoder'
import { givePoints, spendCredit } from './movements'
import { pastPurchases } from './pastPurchases'
import { stamp } from './pictures'
import { money } from './prices'
import { billOf, partOf } from './purchasePrices'
import { type Instance, perInstance, Refusal } from './registry'
import { AREAS, COUNTERS, COURIER_AREA, DELIVERIES, type Delivery, VOUCHERS } from './shop/deliveries'
import { attributesPrice, centsOf, findArticle, pictureOf, priceOf } from './wares'
import { escaped } from './web'
import { isWithin } from './zones'

const MINUTE = 60_000

export type PurchaseLine = {
  id: string
  name: string
  picture: string
  /** What has been added and left out, in words. */
  choice: string
  quantity: number
  /** Of one, in cents. */
  price: number
}

export type Purchase = {
  id: number
  customer?: Id
  /** The name that her app has given it: however often it is sent, it is one. */
  richiesta: string
  /**
   * When it was taken, in milliseconds; due is when it should be ready or delivered.
   */
  time: number
  due: number
  storeId: number
  isPickup: boolean
  lines: PurchaseLine[]
  total: number
  /** Where it is brought, on one line. */
  address: string
  notes: { time: number; text: string }[]
}

/** What the shop windows have sold, and how it gets to the customers. Tests may change all of it. */
export const purchases = perInstance(to => ({
  deliveries: structuredClone(DELIVERIES),
  courierArea: COURIER_AREA,
  areas: structuredClone(AREAS),
  counters: structuredClone(COUNTERS),
  vouchers: structuredClone(VOUCHERS),
  /** Whose they were, and which: "1001 2". */
  usedVouchers: new Set<string>(),
  /** How long an order takes that is wanted at once, in minutes. */
  minutes: 45,
  /** The latest last. */
  list: pastPurchases(to),
}))
export type Purchases = ReturnType<typeof purchases>

export const purchasesOf = (who: Account | undefined, to: Instance) =>
  who ? purchases(to).list.filter(({ customer }) => sameId(customer, who.id)) : []

/** "ultimo_ordine" is her latest one. */
export function findPurchase(id: string | undefined, who: Account | undefined, to: Instance) {
  const own = purchasesOf(who, to)
  // The latest is the last in the list, which holds because takePurchase appends.
  return id === 'ultimo_ordine' ? own.at(-1) : own.find(one => sameId(one.id, id))
}

export const vouchersOf = (who: Account | undefined, to: Instance) =>
  who ? purchases(to).vouchers.filter(({ id }) => !purchases(to).usedVouchers.has(`${who.id} ${id}`)) : []

export const SOON = 'appena_possibile'
const STEP = 15

/** The times of today at which an order can still be had; while somebody is there, as soon as possible too. */
export function timesOf(isPickup: boolean, storeId: number | undefined, to: Instance): string[] {
  const { counters, minutes } = purchases(to)
  const now = kitchen(to).now()
  const open = counters.filter(counter => {
    const store = storeOf(to, counter.storeId)
    // Without a storeId the counters of all stores count, as long as the store offers this way of
    // getting the order.
    return (!storeId || counter.storeId === storeId) && flag(store?.[isPickup ? 'takeaway' : 'delivery'])
  })
  const hours = open.flatMap(counter => counter.hours)
  // Times are compared as text, which works because hours and minutes have two digits. At 18:50
  // with 45 minutes the soonest is 19:35, so the first slot is 19:45.
  const soonest = timeOf(now + minutes * MINUTE)
  // At 23:30 the soonest would be 00:15, which as text comes before nearly every slot of today.
  // Once it falls on tomorrow, no slot is offered.
  const isLate = dayOf(now + minutes * MINUTE) !== dayOf(now)
  const all = Array.from({ length: (24 * 60) / STEP }, (_, i) => {
    const minute = i * STEP
    return [Math.floor(minute / 60), minute % 60].map(part => String(part).padStart(2, '0')).join(':')
  })
  const times = all.filter(time => !isLate && time >= soonest && hours.some(([from, to]) => from <= time && time <= to))
  // The closing minute still counts as a slot to choose, but no longer as being open, so SOON
  // disappears exactly then.
  const isOpen = hours.some(([from, to]) => from <= timeOf(now) && timeOf(now) < to)
  return isOpen ? [SOON, ...times] : times
}

/** What the app sends as an order: all of it is only what the customer has seen. */
export type SentOrder = {
  prodotti: Record<string, unknown>[]
  spedizione?: Record<string, string>
  pagamento?: Record<string, string>
  coupon?: unknown
  sconto_card?: unknown
  indirizzo?: unknown
  negozio?: unknown
  note?: unknown
}

export function readOrder(text: string | undefined): SentOrder {
  // Object turns null or undefined into an empty object, so such input becomes an order without
  // products, which judge refuses.
  const order = Object(parseJson(text)) as SentOrder
  // What was removed from the cart has left gaps.
  const prodotti = Array.isArray(order.prodotti) ? order.prodotti.filter(Boolean) : []
  return { ...order, prodotti }
}

const MOST = 99

/** The lines as the shop sells them now, and what has changed since they came into the cart. */
function linesOf({ prodotti }: SentOrder, who: Account, to: Instance) {
  const changes: string[] = []
  const lines = prodotti.flatMap((sent): (PurchaseLine & { storeId: number })[] => {
    const quantity = Math.trunc(Number(sent.qnt))
    // Written this way round, the test also drops NaN, from a missing or unreadable quantity. Such
    // lines vanish without a note in changes.
    if (!(quantity > 0)) return []
    // The name comes from the app and ends up in messages that are joined with HTML, hence the
    // escaping.
    const name = escaped(String(sent.nome ?? ''))
    if (quantity > MOST) throw new Refusal(`${name}: per più di ${MOST} chiamaci, e ci mettiamo d’accordo.`)
    const article = findArticle(sent.id, to)
    const extra = article && attributesPrice(article.attributes, sent.attributi_elenco, to)
    // A line that can no longer be sold is left out and noted, while the rest of the order goes
    // on. The extra must be compared with undefined, because 0 is a valid surcharge.
    if (!article || extra === undefined) {
      changes.push(article ? `${name}: quello che hai scelto non c’è più.` : `${name} non c’è più.`)
      return []
    }
    const price = priceOf(article, who) + extra
    // The sent prices serve only for this comparison. If she saw 12 € plus 1,50 € and it now costs
    // 14 €, the line carries 1400 and the change is noted.
    if (price !== centsOf(sent.prezzo) + centsOf(sent.prezzo_attributi))
      changes.push(`${name} adesso costa ${money(price)}.`)
    const choice = Object.values(Object(sent.attributi_elenco)).filter(Boolean).join(' ')
    const { id, name: current, picture, window } = article
    return [{ id, name: current, picture: pictureOf(picture, to), choice, quantity, price, storeId: window.storeId }]
  })
  return { lines, changes }
}

const MISSING = 'Mancano campi obbligatori..'
const OUTSIDE = 'Indirizzo fuori dalla zona di consegna'

/**
 * Only 1, as a number or as text, switches an option on; true becomes "true" and counts as off.
 */
const isOn = (to: Instance, name: string) => String(to.shop.opzioni[name] ?? '') === '1'
const optionOf = (to: Instance, name: string) => String(to.shop.opzioni[name] ?? '')

/** How it gets to her, what that costs, and where it goes. */
function deliveryOf({ spedizione, indirizzo }: SentOrder, goods: number, to: Instance) {
  // The short way to order knows no more than an address, and costs no more than the goods.
  if (!spedizione?.consegna_nome) {
    if (isOn(to, 'consegna') && !indirizzo) throw new Refusal('Scegli in che modo preferisci ottenere il tuo ordine')
    return { isPickup: false, cost: 0, address: String(indirizzo ?? '') }
  }
  const { consegna_nome, consegna_pdv, consegna_method_nome } = spedizione
  // Either a named pickup store or a delivery name ending in " PDV" makes it a pickup, which needs
  // no address and costs nothing.
  if (consegna_pdv || / PDV$/.test(consegna_nome)) {
    if (!isOn(to, 'consegna_ritiro')) throw new Refusal('Da oggi non si può più ritirare in negozio.')
    return { isPickup: true, cost: 0, address: '' }
  }
  const at = purchases(to)
  const method = at.deliveries.find(({ name }) => name === consegna_method_nome)
  // A delivery method that is named must still exist; without a name it is the courier, who must
  // be switched on.
  if (consegna_method_nome ? !method : !isOn(to, 'consegna_corriere'))
    throw new Refusal(
      `${escaped(consegna_method_nome || consegna_nome)}: da oggi non c’è più. Scegli un’altra consegna.`,
    )
  const address = addressOf(spedizione, method, to)
  // A named method has its own fixed price and skips the minimum spend, which holds for the
  // courier alone.
  if (method) return { isPickup: false, cost: method.price, address, method }
  const minimum = centsOf(optionOf(to, 'spesa_minima'))
  if (goods < minimum)
    throw new Refusal(`Per concludere l'ordine bisogna raggiungere una spesa minima di ${money(minimum)}`)
  // The setting may have a decimal comma: "4,90" becomes 490 cents. As a percentage, "10" on goods
  // of 2500 gives 250.
  const cost = optionOf(to, 'consegna_corriere_costo').replace(',', '.')
  const isPart = optionOf(to, 'consegna_corriere_costo_tipo') === 'perc'
  return { isPickup: false, cost: isPart ? partOf(goods, Number(cost)) : cents(cost), address }
}

function addressOf(sent: Record<string, string>, method: Delivery | undefined, to: Instance) {
  const { consegna_indirizzo, consegna_cap, consegna_citta, consegna_campanello, consegna_piano } = sent
  const needsDoor = isOn(to, 'consegna_corriere_opzioni')
  const needed = [
    consegna_indirizzo,
    consegna_citta,
    consegna_cap,
    ...(needsDoor ? [consegna_campanello, consegna_piano] : []),
  ]
  // Text made of spaces alone counts as missing. Bell and floor are asked for only when the option
  // needs them, whichever delivery was chosen.
  if (!needed.every(text => text?.trim())) throw new Refusal(MISSING)
  const { courierArea, areas } = purchases(to)
  // A method is checked if it lists areas. The courier is checked only when the door details are
  // required and the shop has a kml setting.
  const isChecked = method ? method.areas.length : needsDoor && !!to.shop.opzioni.kml
  const reached = method ? areas.filter(({ id }) => method.areas.includes(id)).map(({ area }) => area) : [courierArea]
  const address = `${consegna_indirizzo}, ${consegna_cap} ${consegna_citta}`
  const found = findAddress(address)
  // An address that the geocoder does not find counts as outside, but only where the area is
  // checked at all.
  if (isChecked && !(found && reached.some(area => isWithin([found.lat, found.lon], area)))) throw new Refusal(OUTSIDE)
  return address
}

/** The store that prepares it. */
function storeFor(order: SentOrder, lines: { storeId: number }[], isPickup: boolean, to: Instance) {
  const stores = (to.shop.negozi ?? []).filter(store => flag(store[isPickup ? 'takeaway' : 'delivery']))
  const byName = isPickup && stores.find(({ nome }) => nome === order.spedizione?.consegna_pdv)
  // The pickup name goes first, then the id in negozio. The first store steps in only when no id
  // was sent, so an id that does not match is refused and not silently replaced.
  const chosen = byName || stores.find(({ id }) => sameId(id, order.negozio)) || (!order.negozio && stores[0])
  if (!chosen) throw new Refusal('Questo negozio oggi non prende ordini: scegline un altro.')
  // A line with a falsy storeId can come from any store; one with a store ties the whole order to
  // it.
  const other = lines.find(({ storeId }) => storeId && !sameId(storeId, chosen.id))
  if (other) throw new Refusal(`${nameOf(to, other.storeId)} è l’unico ad avere una parte del tuo ordine.`)
  return Number(chosen.id)
}

/** The word that the app knows for it. */
export const CLOSED = 'no_orario'

function dueAt(order: SentOrder, isPickup: boolean, storeId: number, to: Instance) {
  const now = kitchen(to).now()
  const { da, a } = Object(to.shop.opzioni.orario_disponibile_ordini)
  // With hours from 18:00 to 02:00, 23:00 is open and 03:00 is closed, being both before 18:00 and
  // after 02:00. If either end is missing, there is no limit.
  const time = timeOf(now)
  // The hours may go on after midnight.
  if (da && a && (da <= a ? time < da || time > a : time < da && time > a)) throw new Refusal(CLOSED)
  const wanted = order.spedizione?.consegna_orario
  const soon = now + purchases(to).minutes * MINUTE
  // Without a wanted time the counters' hours are not looked at.
  if (!wanted) return soon
  // The slots are worked out anew, so one that was offered earlier can have run out by now. For a
  // delivery the counters of all stores count, for a pickup only those of the chosen one.
  if (!timesOf(isPickup, isPickup ? storeId : undefined, to).includes(wanted))
    throw new Refusal(
      wanted === SOON
        ? 'Per adesso abbiamo chiuso: scegli un altro orario.'
        : `Per le ${escaped(wanted)} non facciamo più in tempo: scegli un altro orario.`,
    )
  // Slots are always of today, so the day of now completes them. Without an offset the text is
  // read in the local time zone of the process.
  return wanted === SOON ? soon : new Date(`${dayOf(now)}T${wanted}`).getTime()
}

const PREPAID = 'prepagata'
export const PAYPAL = 'paypal'
const NUMBERS: Record<string, number> = { [PAYPAL]: 7, [PREPAID]: 4 }

function paymentOf({ pagamento }: SentOrder, isPickup: boolean, method: Delivery | undefined, to: Instance) {
  const name = pagamento?.pagamento_nome
  if (!name) return 0
  // A name that is not in NUMBERS counts as 1, paying on delivery, and so depends on the option
  // pagamento_consegna.
  const number = NUMBERS[name] ?? 1
  const option = { 1: 'pagamento_consegna', 4: 'pagamento_prepagata', 7: 'pagamento_paypal' }[number] ?? ''
  // A method without a list of payments accepts every number; the shop's own option must be on in
  // either case.
  if (!isOn(to, option) || !(method?.payments?.includes(number) ?? true))
    throw new Refusal('Così non si può più pagare: scegli un altro modo.')
  // Only paying at the door costs extra, and only when the order is brought there.
  return number === 1 && !isPickup ? centsOf(optionOf(to, 'pagamento_consegna_costo')) : 0
}

/**
 * What an order is by the shop's own prices and rules. Refuses what it cannot make, and says what is otherwise than the
 * customer has seen it.
 */
export function judge(order: SentOrder, who: Account, to: Instance) {
  const { lines, changes } = linesOf(order, who, to)
  if (!lines.length) throw new Refusal(changes.join('<br>') || 'Non hai ordinato nessun prodotto')
  // The order of these steps matters: delivery needs the goods for its minimum and percentage, the
  // store needs to know whether it is a pickup, and the due time needs both.
  const goods = lines.reduce((sum, { quantity, price }) => sum + quantity * price, 0)
  const { isPickup, cost, address, method } = deliveryOf(order, goods, to)
  const storeId = storeFor(order, lines, isPickup, to)
  const due = dueAt(order, isPickup, storeId, to)
  const payment = paymentOf(order, isPickup, method, to)
  const isPrepaid = order.pagamento?.pagamento_nome === PREPAID
  const { scontistica_nome, scontistica_perc, scontistica_prep_nome, scontistica_prep_perc } = who
  // The percentage counts only when the discount has a name too; otherwise it is 0. Paying with
  // prepaid credit uses its own pair of fields.
  const cardPercent =
    Number(isPrepaid ? scontistica_prep_nome && scontistica_prep_perc : scontistica_nome && scontistica_perc) || 0
  // Only unused vouchers are searched, so a spent or unknown one is not found. That does not stop
  // the order; it costs more and is noted below.
  const voucher = vouchersOf(who, to).find(({ id }) => sameId(id, order.coupon))
  if (voucher && goods < voucher.minimum)
    throw new Refusal(`Per usare questo coupon devi effettuare una spesa minima di ${money(voucher.minimum)}`)
  // Goods of 2000 with a 10 percent card, a voucher of 500 and delivery at 300 come to 2000 - 200
  // - 500 + 300 = 1600.
  const { card, total } = billOf({ lines, delivery: cost, payment, voucher, cardPercent })
  if (total < 0) throw new Refusal('Impossibile completare un ordine con un totale negativo.')
  if (isPrepaid && cents(who.saldo_credito) < total)
    throw new Refusal(`Il tuo credito non basta: hai ${money(cents(who.saldo_credito))}.`)

  if (order.coupon && !voucher) changes.push('Il tuo coupon non vale più.')
  if (order.spedizione && centsOf(order.spedizione.consegna_costo) !== cost)
    changes.push(`La consegna adesso costa ${money(cost)}.`)
  if (order.pagamento && centsOf(order.pagamento.pagamento_costo) !== payment)
    changes.push(`Il pagamento adesso costa ${money(payment)}.`)
  // Any other change can move the discount as well, so a different discount is reported only when
  // it stands alone.
  if (order.sconto_card !== undefined && !changes.length && cents(order.sconto_card) !== card)
    changes.push(`Lo sconto della tua card adesso è di ${money(card)}.`)
  const purchase = {
    ...{ lines, storeId, isPickup, due, total, address },
    notes: String(order.note ?? ''),
    voucher,
    isPrepaid,
  }
  /** Whoever sends this along has seen just that. */
  return { purchase, changes, sign: stamp([changes, total]) }
}
export type Judged = ReturnType<typeof judge>['purchase']

/** Takes an order, once for each name that the app gives it. */
export function takePurchase(judged: Judged, richiesta: string, who: Account, to: Instance): Purchase {
  // These three are taken out so that the rest can be spread into the stored purchase; the notes
  // come back below as a list with times.
  const { voucher, isPrepaid, notes, ...order } = judged
  const at = purchases(to)
  const time = kitchen(to).now()
  const purchase: Purchase = {
    ...order,
    ...{ id: nextId(), customer: who.id, richiesta, time },
    notes: notes.trim() ? [{ time, text: notes }] : [],
  }
  // Appending keeps the latest last, on which "ultimo_ordine" depends.
  at.list.push(purchase)
  if (voucher) at.usedVouchers.add(`${who.id} ${voucher.id}`)
  const about = { note: `Ordine #${purchase.id}`, negozio: nameOf(to, order.storeId), richiesta }
  if (isPrepaid && order.total) spendCredit(to, who, order.total, about)
  // One point for each whole euro of goods, before discounts and without delivery: 2590 gives 25.
  const points = Math.floor(order.lines.reduce((sum, { quantity, price }) => sum + quantity * price, 0) / 100)
  if (points) givePoints(to, who, points, about)
  return purchase
}

/**
 * takePurchase appends without looking for the same richiesta, so this has to be asked first.
 * Without a richiesta nothing is found.
 */
export const alreadyTaken = (richiesta: string | undefined, who: Account, to: Instance) =>
  richiesta ? purchasesOf(who, to).find(one => one.richiesta === richiesta) : undefined

/** Back and forth in time: what an order has been through by now. */
export function stepsOf({ time, due, isPickup }: Purchase, to: Instance) {
  // Preparation starts 40 minutes before it is due, but at least 2 after it came in. Taken at
  // 12:00 and due at 12:45 it starts at 12:05; due at 12:30, at 12:02.
  const steps: [at: number, name: string][] = [
    [time, 'Ricevuto'],
    [Math.max(time + 2 * MINUTE, due - 40 * MINUTE), 'In preparazione'],
    ...((isPickup
      ? [
          [due - 5 * MINUTE, 'Pronto per il ritiro'],
          [due + 30 * MINUTE, 'Ritirato'],
        ]
      : [
          [due - ON_THE_WAY, 'In consegna'],
          [due, 'Consegnato'],
        ]) as [number, string][]),
  ]
  return steps.filter(([at]) => at <= kitchen(to).now()).map(([at, name]) => ({ at, name }))
}

/** How long before, somebody sets out with it. */
export const ON_THE_WAY = 15 * MINUTE

const ANSWER_MS = 4_000
const ANSWERS = [
  'Ciao! Ce lo siamo segnato, ci pensiamo noi.',
  'Va benissimo, grazie di avercelo scritto.',
  'Perfetto, a presto!',
]

/** What the customer has written, and what the shop has answered a moment later. */
export function notesOf({ notes }: Purchase, to: Instance) {
  const now = kitchen(to).now()
  return notes.flatMap(({ time, text }, i) => {
    const at = time + ANSWER_MS
    // A note followed by another within four seconds gets no answer of its own. With notes at 0
    // and 3 seconds, only the second is answered, at 7; after the last note the comparison with
    // undefined is false, so it counts as answered once the time has come.
    const isAnswered = at <= now && !(notes[i + 1]?.time < at)
    return [
      { time, text, isShop: false },
      ...(isAnswered ? [{ time: at, text: ANSWERS[i % ANSWERS.length], isShop: true }] : []),
    ]
  })
}

/**
 * Gives true for takeaway and false otherwise; a missing type becomes NaN and so gives false.
 */
export const cartTypeOf = (type: string | undefined) => Number(type) === CartType.takeAway
