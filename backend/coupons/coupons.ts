import { randomInt, randomUUID } from 'node:crypto'
import { cents } from '../../src/kernel/util'
import { givePoints, spendCredit } from '../card/movements'
import type { Account } from '../people/accounts'
import { friendOf, guessFriend } from '../people/friends'
import { refusePin } from '../people/pins'
import { type Instance, perInstance } from '../server/registry'
import { GIVEN, GLOBAL_OFFERS, OFFERS, type Offer, OPERATORS, PAPER_CODES } from '../shop/coupons'

/**
 * A coupon that somebody has. Who has no account has it on her device: whoever signs in there finds it, and it is hers once
 * she uses it. One that was redeemed at a kiosk is on no device, but that of who knows its code.
 */
export type Copy = {
  id: string
  offer: Offer
  customer?: string
  /** By these the shop knows again who has it, when she has deleted her account. */
  marks?: string[]
  device: string
  got: number
  ends?: number
  used?: number
  /** In cents, of one that is spent little by little. */
  credit: number
  /** What the till reads. */
  code: string
}

/** `price` is what she has seen, in cents. */
type Purchase = { key: string; offer: Offer; price: number; code: string; owner: Owner; copy?: Copy }

/** The coupons of one back end. Tests may change all of it. */
export const coupons = perInstance(() => {
  const now = Date.now()
  const offers = structuredClone(OFFERS)
  return {
    now: () => Date.now(),
    opened: now,
    offers,
    global: structuredClone(GLOBAL_OFFERS),
    copies: GIVEN.flatMap(({ customer, offer: id, got, used }) => {
      const offer = offers.find(one => one.id === id)
      if (!offer) return []
      const copy = { ...newCopy(offer, now - got), customer, device: '' }
      return [{ ...copy, used: used && now - used }]
    }) as Copy[],
    operators: [...OPERATORS],
    /** When an operator has last typed her code for somebody. */
    seenByOperator: new Map<string, number>(),
    paper: structuredClone(PAPER_CODES),
    /** What somebody wants to have with her registration, by her id. */
    wishes: new Map<Account['id'], { offer: Offer; code: string }>(),
    purchases: [] as Purchase[],
  }
})
export type Coupons = ReturnType<typeof coupons>

let count = 4000

const newCopy = (offer: Offer, time: number): Omit<Copy, 'customer' | 'device'> => ({
  id: String(++count),
  offer,
  got: time,
  ends: offer.lasts && time + offer.lasts,
  credit: offer.credit ?? 0,
  code: String(randomInt(1e9, 1e10)),
})

export type Owner = { who?: Account; device: string }

export const NOBODY: Owner = { device: '' }

/** The name that all browsers have for the older services. */
const ANY_BROWSER = 'web'

export const ownerOf = (who: Account | undefined, device: unknown): Owner => ({
  who,
  device: device === ANY_BROWSER ? '' : String(device ?? ''),
})

/** The latest first. Nobody has more of an offer because she was a guest on several devices. */
export function copiesOf({ who, device }: Owner, to: Instance) {
  const { copies } = coupons(to)
  const hers = copies.filter(({ customer }) => customer && customer === String(who?.id))
  const isLeftHere = (copy: Copy) =>
    !copy.customer &&
    !!device &&
    copy.device === device &&
    !hers.some(({ offer }) => offer.id === copy.offer.id) &&
    !hasHad(who, copy.offer.id, to)
  return copies.filter(copy => hers.includes(copy) || isLeftHere(copy))
}

/** Who uses what a guest has left on her device has had it. */
export function makeHers(copy: Copy, who: Account | undefined) {
  if (copy.device && who && !copy.customer) Object.assign(copy, holderOf({ who, device: copy.device }))
}

const marksOf = ({ email_provata, facebook, apple, google }: Partial<Account> = {}) =>
  [email_provata?.toLowerCase(), facebook, apple, google].flatMap(mark => mark || [])

/** Whether she has had it, perhaps by an account that is no more. */
export const hasHad = (who: Account | undefined, offer: string, to: Instance) =>
  coupons(to).copies.some(copy => copy.offer.id === offer && marksOf(who).some(mark => copy.marks?.includes(mark)))

export type State = 'disponibile' | 'esaurito' | 'ottenuto' | 'in arrivo'

/** When an offer begins and ends. */
export const timesOf = ({ arrives, ends }: Offer, to: Instance) => {
  const { opened } = coupons(to)
  return { arrives: arrives && opened + arrives, ends: ends && opened + ends }
}

export function stateOf(offer: Offer, owner: Owner, to: Instance): State {
  const now = coupons(to).now()
  const { arrives = 0, ends = now } = timesOf(offer, to)
  if (copiesOf(owner, to).some(copy => copy.offer === offer)) return 'ottenuto'
  if (arrives > now) return 'in arrivo'
  return offer.left === 0 || ends < now ? 'esaurito' : 'disponibile'
}

export const isExpired = ({ ends, used }: Copy, to: Instance) => !used && !!ends && ends <= coupons(to).now()

export function isCodeOf(offer: Offer, code: string, owner: Owner, to: Instance): boolean {
  if (offer.code !== 'friend') return code.trim().toUpperCase() === offer.code
  const friend = guessFriend(code, owner.who, to)
  return !!friend && friend !== owner.who
}

export const holderOf = ({ who, device }: Owner) => ({
  customer: who && String(who.id),
  marks: marksOf(who),
  device,
})

/** Gives somebody a coupon, whatever it takes otherwise. */
export function give(offer: Offer, owner: Owner, to: Instance): Copy {
  const { copies, now } = coupons(to)
  const copy = { ...newCopy(offer, now()), ...holderOf(owner) }
  copies.unshift(copy)
  return copy
}

/** Why somebody cannot have a coupon, in the words that the app knows. */
function refusal(offer: Offer | undefined, code: string, owner: Owner, to: Instance) {
  if (!offer) return 'no_coupon'
  const { who } = owner
  if (!who && (!owner.device || offer.needsLogin || offer.isSold || offer.code === 'friend')) return 'no_cliente'
  if (offer.for && who?.sesso !== offer.for) return `no_sesso_${offer.for.toLowerCase()}`
  if (offer.code && !isCodeOf(offer, code, owner, to)) return 'no_coupon'
  const state = stateOf(offer, owner, to)
  if (state === 'esaurito' || (!offer.isSold && hasHad(who, offer.id, to))) return 'no_qnt'
  return state === 'in arrivo' ? 'no_coupon' : undefined
}

const FRIEND_POINTS = 20

/** Who asks again, because the answer got lost, has the one that she had got. */
export function obtain(offer: Offer | undefined, code: string, owner: Owner, to: Instance): Copy | string {
  const had = copiesOf(owner, to).find(copy => copy.offer === offer)
  if (had) return had
  const word = refusal(offer, code, owner, to)
  if (word || !offer) return word ?? 'no_coupon'
  if (offer.left) offer.left--
  const friend = offer.code === 'friend' && friendOf(code, to)
  if (friend) givePoints(to, friend, FRIEND_POINTS, { note: `Grazie per averci portato ${owner.who?.nome}` })
  return give(offer, owner, to)
}

/** Whoever registers for the sake of a coupon has it as soon as she has confirmed. */
export function wish(who: Account, coupon: string | undefined, code = '', to: Instance) {
  const { offers, global, wishes } = coupons(to)
  const offer = [...offers, ...global].find(({ id, isSold }) => id === coupon && !isSold)
  if (offer) wishes.set(who.id, { offer, code })
  if (!who.stato) grantWish(who, to)
}

export function grantWish(who: Account, to: Instance) {
  const { wishes } = coupons(to)
  const wanted = wishes.get(who.id)
  wishes.delete(who.id)
  if (wanted) obtain(wanted.offer, wanted.code, { who, device: '' }, to)
}

/** In cents. */
export const priceOf = ({ reduced, price = 0 }: Offer) => reduced ?? price

export function buyWithCredit(offer: Offer | undefined, code: string, owner: Owner, to: Instance): Copy | string {
  const had = copiesOf(owner, to).find(copy => copy.offer === offer)
  if (had) return had
  const word = refusal(offer, code, owner, to)
  if (word || !offer || !owner.who) return word ?? 'no_coupon'
  const price = priceOf(offer)
  if (cents(owner.who.saldo_credito) < price) return 'err_credito_insufficiente'
  spendCredit(to, owner.who, price, { note: `Coupon “${offer.nome}”` })
  return obtain(offer, code, owner, to)
}

/** Begins a payment. Who has the coupon already has nothing to pay. */
export function purchase(offer: Offer | undefined, code: string, owner: Owner, to: Instance): Purchase | Copy | string {
  const had = copiesOf(owner, to).find(copy => copy.offer === offer)
  const word = had ?? refusal(offer, code, owner, to)
  if (word || !offer) return word ?? 'no_coupon'
  const begun = { key: randomUUID(), offer, price: priceOf(offer), code, owner }
  coupons(to).purchases.push(begun)
  return begun
}

/** What she has paid for. Without a payment there will be none: its page takes no money any more. */
export function endPurchase(purchase: Purchase, to: Instance): Copy | undefined {
  const all = coupons(to)
  if (!purchase.copy) all.purchases = all.purchases.filter(one => one !== purchase)
  return purchase.copy
}

/** What the payment page has to know of a coupon. */
export function couponPayment(key: string | undefined, to: Instance) {
  const found = coupons(to).purchases.find(one => one.key === key)
  if (!found) return undefined
  const { offer, price, code, owner } = found
  return {
    isPaid: !!found.copy,
    amount: price,
    payee: to.shop.nome_gruppo,
    reason: offer.nome,
    /** Answers the query of the page that ends the payment; nobody pays for what is gone, or for what she has already. */
    pay() {
      if (!found.copy && !refusal(offer, code, owner, to) && stateOf(offer, owner, to) === 'disponibile')
        found.copy = obtain(offer, code, owner, to) as Copy
      return found.copy && `?coupon=${found.copy.id}`
    },
  }
}

const SEEN_MS = 300_000
const signOf = ({ who, device }: Owner) => (who ? `card ${who.id}` : device)

function isOperator(code: string, { who }: Owner, to: Instance) {
  const at = coupons(to)
  return !refusePin(
    who?.email_provata ? who : at,
    at.operators.some(({ codice }) => codice === code),
    'operatore',
    to,
  )
}

/** Answers whether it is an operator who looks at the coupon on a customer's screen. */
export function see(code: string, owner: Owner, to: Instance) {
  const { seenByOperator, now } = coupons(to)
  const isRight = isOperator(code, owner, to)
  if (isRight) seenByOperator.set(signOf(owner), now())
  return isRight
}

export function isSeen(owner: Owner, to: Instance) {
  const { seenByOperator, now } = coupons(to)
  return !!signOf(owner) && now() - (seenByOperator.get(signOf(owner)) ?? 0) < SEEN_MS
}

/** Marks a coupon as used. Answers the word for it. */
export function use(copy: Copy | undefined, operator: string, owner: Owner, to: Instance) {
  if (!copy) return 'no_coupon'
  const needsOperator = String(to.shop.opzioni.coupon_codice_operatore) === '1'
  const isOpen = !copy.used && !isExpired(copy, to)
  if (!isOpen || (needsOperator && !isOperator(operator, owner, to))) return 'non_usabile'
  copy.used = coupons(to).now()
  makeHers(copy, owner.who)
  return 'ok'
}
