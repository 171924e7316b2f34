/*
 * Offers gift vouchers and takes orders for them. One route lists the wrappings and the ways of
 * delivery; the other checks the choice against the same tables, works out the price and orders
 * the voucher under a new code. It takes no money: the customer is told when to pay, and that the
 * voucher counts from then on.
 */
import { cents } from '../../../src/kernel/util'
import { newCode } from '../../common/ids'
import { lineOf } from '../../common/markup'
import { euros, money } from '../../common/money'
import { Refusal } from '../../server/registry'
import { api } from '../../service'
import { orderVoucher } from '../codes'

const MINIMUM = 10
const MAXIMUM = 300

const WRAPPINGS = [
  { id: 1, nome: 'Busta di carta paglia', addPrice: 0 },
  { id: 2, nome: 'Cartolina dipinta a mano', addPrice: 1.5 },
  { id: 3, nome: 'Scatola di latta con i taralli', addPrice: 4.5 },
  { id: 4, nome: 'Sacchetto della nostra farina', addPrice: 6 },
]

/**
 * `poi` is left out of the list of choices and comes back as `next` once the order is placed.
 */
const DELIVERIES = [
  {
    value: 'ritiro',
    label: 'Lo ritiro in pizzeria',
    poi: 'È pronto da stasera: lo paghi alla cassa quando passi a ritirarlo, e da allora vale.',
  },
  {
    value: 'tavolo',
    label: 'A sorpresa, insieme al dolce',
    poi: 'La sera che siete da noi lo portiamo con il dolce: lo trovi nel conto, e da allora vale.',
  },
  {
    value: 'ordine',
    label: 'Con la mia prossima consegna',
    poi: 'Arriva insieme alla tua prossima cena a casa: lo paghi alla consegna, e da allora vale.',
  },
]

api('GET', 'out/shop/gifts', 'anybody', () => ({
  data: {
    wrapping: { description: 'Come lo confezioniamo?', variations: WRAPPINGS },
    deliveries: DELIVERIES.map(({ value, label }) => ({ value, label })),
  },
}))

api('POST', 'out/shop/gifts', 'anybody', ({ amount, name, wrapping, delivery, total }, to) => {
  const value = euros(cents(amount))
  // Compared strictly, so the id must arrive as a number; the text "1" finds no wrapping and the
  // order is refused.
  const wrapped = WRAPPINGS.find(one => one.id === wrapping)
  const delivered = DELIVERIES.find(one => one.value === delivery)
  // Written as a negation so that NaN is refused too, since both comparisons are false for it.
  // Exactly 10 and exactly 300 are allowed.
  if (!(value >= MINIMUM && value <= MAXIMUM)) throw new Refusal(`Un buono va da ${MINIMUM} a ${MAXIMUM} euro.`)
  if (!String(name ?? '').trim() || !wrapped || !delivered) throw new Refusal('Manca ancora qualcosa.')
  const price = money(cents(value + wrapped.addPrice))
  // Both sides are compared as formatted money: 25 in the tin box must come to 29.50. A missing
  // total is accepted.
  if (total !== undefined && money(cents(total)) !== price)
    throw new Refusal(`Nel frattempo il prezzo è cambiato: ora è ${price}.`)
  const code = `REGALO-${newCode()}`
  // The voucher is ordered for `value`, without the wrapping; the full price stands in the text.
  orderVoucher(to, code, value, `${price} per ${lineOf(name)}. ${delivered.label}`)
  return { data: { code, name, next: delivered.poi } }
})
