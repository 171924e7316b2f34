/*
 * Draws the prices of a prize, each with an icon and its points, and a button that opens the
 * document of a prize. The colours from `priceColours` settle the rest: the icon and the words for
 * screen readers both come from comparing the colour with `CAN_PAY`, so the two cannot disagree.
 */
import type { VNodeChild } from 'vue'
import { apri_pdf } from '../info/pdf'
import { number_format } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { CAN_PAY, isGone, type Prize, priceColours } from './prices'
import './prizes.css'

type Props = { prize: Prize; isDetail?: boolean }

/** Both prices of a prize; what stands in the slot comes between them. */
export function PrizePrices({ prize, isDetail }: Props, { slots }: { slots: { default?(): VNodeChild } }) {
  // A signed-in customer without a known balance counts as having 0 points, while `undefined`
  // marks a guest, who gets no spoken words about reach.
  const balance = state.LOGIN ? (state.DATI?.saldo_punti ?? 0) : undefined
  const { punti, punti2 } = priceColours(prize, balance, isDetail)
  const price = (points: number, colour: string, more?: string) => (
    <span class="prize-price" style={{ '--price': colour }}>
      <i class={`fa ${colour === CAN_PAY ? 'fa-check-circle' : 'fa-times-circle'}`} aria-hidden="true" />
      {balance !== undefined && (
        <span class="spoken">{colour === CAN_PAY ? l.prize_within_reach : l.prize_out_of_reach}</span>
      )}
      <small>{l.punti}</small>
      <b>{number_format(points, 0, ',', '.')}</b>
      {more && <Markup tag="small" text={more} />}
    </span>
  )
  // `punti2` has no colour when the second price does not count, and its block is then left out.
  return (
    <span class="prize-prices">
      {price(prize.punti, punti, isGone(prize) ? l.esaurito : undefined)}
      {slots.default?.()}
      {punti2 && price(prize.punti2, punti2, prize.punti2_descri)}
    </span>
  )
}

/** What goes with a prize on paper. */
export const PrizeDocument = ({ address }: { address: string }) => (
  <button type="button" class="text-button" onClick={() => apri_pdf(address)}>
    <i class="fa fa-file-pdf-o" />
    PDF
  </button>
)
