import { cents } from '../../src/kernel/util'
import { type Instance, perInstance, Refusal } from '../server/registry'
import type { Offer, OrderCoupon } from '../shop/coupons'
import { type Copy, copiesOf, coupons, give, hasHad, holderOf, isExpired, type Owner } from './coupons'

export const normal = (code: unknown) =>
  String(code ?? '')
    .trim()
    .toUpperCase()

export const offerOf = (nome: string, more: Partial<Offer> = {}): Offer => ({
  id: nome,
  nome,
  descrizione: '',
  foto: 'event-calici.webp',
  ...more,
})

type Code = {
  nome: string
  credito: number
  left: number
  order?: OrderCoupon
  /** Everybody can have it once. */
  isWelcome?: boolean
  /** What the shop has to know of a voucher that it has not been paid for. Until then it is worth nothing. */
  unpaid?: string
}

/** Codes that the shop has printed or sold, and how often each can still be redeemed. */
const codes = perInstance(
  () =>
    new Map<string, Code>([
      [
        'GLICINE',
        {
          nome: 'Un dolce a scelta',
          credito: 0,
          left: 500,
          order: { gift: { dishes: [701, 702, 705, 706], price: 0 } },
        },
      ],
      ['TARVELLO10', { nome: 'Dieci euro di benvenuto', credito: 10, left: 500, isWelcome: true }],
      ['PORTICO15', { nome: 'Il 15% sotto i portici', credito: 0, left: 500, order: { percent: 15 } }],
      ['FERRAGOSTO', { nome: 'Anguria per tutto il tavolo', credito: 0, left: 0 }],
    ]),
)

export const orderVoucher = (to: Instance, code: string, credito: number, unpaid: string) =>
  codes(to).set(code, { nome: 'Buono regalo', credito, left: 1, unpaid })

export const unpaidVouchers = (to: Instance) =>
  [...codes(to)].flatMap(([code, { unpaid }]) => (unpaid ? [{ code, unpaid }] : []))

/** The shop has the money for it. */
export function payVoucher(code: string, to: Instance) {
  delete codes(to).get(code)?.unpaid
}

/** It was redeemed at a kiosk, where nobody could keep it. */
const leftAtKiosk = (name: string, to: Instance) =>
  coupons(to).copies.find(
    copy => copy.offer.id === name && !copy.customer && !copy.device && !copy.used && !isExpired(copy, to),
  )

/** Gives what a code is worth. One that she has redeemed and not used yet is still hers. */
export function redeem(code: unknown, owner: Owner, to: Instance): Copy {
  const name = normal(code)
  const found = codes(to).get(name)
  if (!found) throw new Refusal('Non conosciamo questo codice. Controlla di averlo scritto bene.')
  if (copiesOf(owner, to).some(({ offer }) => offer.id === name) || hasHad(owner.who, name, to))
    throw new Refusal('Hai già riscattato questo codice.')
  if (found.isWelcome && !owner.who && !owner.device)
    throw new Refusal('Questo codice è uno a testa: usalo dalla nostra app.')
  if (found.unpaid) throw new Refusal('Questo buono vale da quando è pagato: chiedi a chi te lo regala.')
  if (!found.left) {
    const copy = leftAtKiosk(name, to)
    if (!copy) throw new Refusal('Questo codice è già stato usato.')
    return Object.assign(copy, holderOf(owner))
  }
  found.left--
  const { nome, credito, order } = found
  return give(offerOf(nome, { id: name, credit: cents(credito), order }), owner, to)
}

/** The coupon of a code that was typed at the checkout. */
export const couponOf = (code: unknown, owner: Owner, to: Instance): Copy =>
  copiesOf(owner, to).find(copy => copy.offer.id === normal(code) && !copy.used && !isExpired(copy, to)) ??
  redeem(code, owner, to)
