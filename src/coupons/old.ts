import { list, number, record, text } from '../kernel/records'
import { formatCurrency } from '../kernel/util'

/** What the shop offers, as the first apps were told: "nuovo", "usato", "esaurito" or "scaduto". */
export type OldCoupon = {
  id: string
  nome: string
  foto: string
  stato: string
  prezzo: number
  /** "20%", or so many euro less. */
  sconto?: string
  /** The time or the pieces that are left, in words. */
  manca?: string
}

export const readOldCoupons = list(record<OldCoupon>({ id: String, prezzo: value => number(value) ?? 0, sconto: text }))

/** The two lines that tell what it costs. */
export function oldPrice({ prezzo, sconto = '' }: Pick<OldCoupon, 'prezzo' | 'sconto'>) {
  const less = Number(sconto.replace('%', '')) || 0
  if (!less) return { now: prezzo ? `€ ${formatCurrency(prezzo)}` : '' }
  const now = sconto.includes('%') ? `- ${sconto.replace('%', ' %')}` : `€ ${formatCurrency(prezzo - less)}`
  return { before: `€ ${formatCurrency(prezzo)}`, now }
}
