import { amount, type Known, list, record, text, words } from '../kernel/records'
import { formatCurrency } from '../kernel/util'

/** What the shop offers, as the first apps were told. */
const readOldCoupon = record({
  id: text,
  nome: text,
  foto: text,
  /** "nuovo", "usato", "esaurito" or "scaduto". */
  stato: text,
  prezzo: amount,
  /** "20%", or so many euro less. */
  sconto: text,
  /** The time or the pieces that are left, in words. */
  manca: words,
})
export type OldCoupon = Known<typeof readOldCoupon>

export const readOldCoupons = list(readOldCoupon)

/** The two lines that tell what it costs. */
export function oldPrice({ prezzo, sconto }: Pick<OldCoupon, 'prezzo' | 'sconto'>) {
  const less = Number(sconto.replace('%', '')) || 0
  if (!less) return { now: prezzo ? `€ ${formatCurrency(prezzo)}` : '' }
  const now = sconto.includes('%') ? `- ${sconto.replace('%', ' %')}` : `€ ${formatCurrency(prezzo - less)}`
  return { before: `€ ${formatCurrency(prezzo)}`, now }
}
