/*
 * Draws the price of an offer and the ribbon for its state, and builds the line that says when a
 * coupon was used. Wordings of the shop in state.GRUPPO come first; as they are joined with ||, an
 * empty one falls back to the built-in text.
 */
import type { FunctionalComponent } from 'vue'
import { capitalize } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { formatCurrency } from '../kernel/util'
import './offer.css'
import type { Coupon } from './types'

/** What an offer costs, after what it is worth. Coupons are always in euro. */
export const CouponPrice: FunctionalComponent<{ coupon: Pick<Coupon, 'prezzo' | 'prezzo2'> }> = ({ coupon }) => {
  const { prezzo, prezzo2 } = coupon
  // Without a positive prezzo nothing is drawn, even if prezzo2 is set.
  if (prezzo <= 0) return null
  // With prezzo 10 and prezzo2 8, the 10 is struck through and the 8 stands as the price. A
  // prezzo2 of 0 counts as a price, too.
  const now = <strong>{formatCurrency(prezzo2 ?? prezzo)}&nbsp;€</strong>
  return (
    <span class="coupon-price">
      {prezzo2 !== undefined && [<s>{formatCurrency(prezzo)}&nbsp;€</s>, ' ']}
      {now}
    </span>
  )
}

/** The state of an offer, across the corner of its picture. */
export const Ribbon: FunctionalComponent<{ stato?: string }> = ({ stato = '' }) => {
  const texts: Partial<Record<string, string>> = {
    disponibile: l.disponibile,
    esaurito: l.esaurito_diag,
    ottenuto: state.GRUPPO?.mess_text_ottenuto || l.coupon_yours,
    'in arrivo': state.GRUPPO?.mess_text_in_arrivo || l.coupon_coming,
  }
  const text = texts[stato]
  // The class takes a hyphen for the first space, so "in arrivo" becomes in-arrivo. A state that
  // has no text gets no ribbon.
  return text ? <Markup tag="span" class={['coupon-ribbon', stato.replace(' ', '-')]} text={text} /> : null
}

export const usedText = (when: string) => `${capitalize(state.GRUPPO?.mess_text_usato || l.coupon_used)} ${when}`
