import type { VNodeChild } from 'vue'
import { apri_pdf } from '../info/pdf'
import { number_format } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import type { Prize } from './prizes'
import './prizes.css'

const CAN_PAY = '#00A54F'
const CANNOT = '#EE1D23'

const isGone = ({ quantita }: Prize) => quantita !== 'infinita' && Number(quantita) === 0
const hasSecond = ({ punti2, punti2_descri }: Prize) => punti2 !== 0 && !!punti2_descri

type Colours = { punti: string; punti2?: string }

/**
 * Whether a customer with so many points can pay a prize now, by the colours of its prices. Guests have no balance: the
 * list invites them to every prize, and the page of one tells whether there are any left.
 */
export function priceColours(prize: Prize, balance?: number, isDetail = false): Colours {
  const colour = (canPay: boolean) => (canPay ? CAN_PAY : CANNOT)
  const isGuest = balance === undefined
  const canPayFirst = isGuest ? !isDetail || !isGone(prize) : prize.punti <= balance && !isGone(prize)
  if (!hasSecond(prize)) return { punti: colour(canPayFirst) }
  const canPaySecond = isGuest ? canPayFirst : prize.punti2 <= balance
  return { punti: colour(canPayFirst || canPaySecond), punti2: colour(canPaySecond) }
}

type Props = { prize: Prize; isDetail?: boolean }

/** Both prices of a prize; what stands in the slot comes between them. */
export function PrizePrices({ prize, isDetail }: Props, { slots }: { slots: { default?(): VNodeChild } }) {
  const balance = state.LOGIN ? Number(state.DATI?.saldo_punti) || 0 : undefined
  const { punti, punti2 } = priceColours(prize, balance, isDetail)
  const price = (points: number, colour: string, more?: string) => (
    <span class="prize-price" style={{ '--price': colour }}>
      <i class={`fa ${colour === CAN_PAY ? 'fa-check-circle' : 'fa-times-circle'}`} />
      <small>{l.punti}</small>
      <b>{number_format(points, 0, ',', '.')}</b>
      {more && <Markup tag="small" text={more} />}
    </span>
  )
  return (
    <span class="prize-prices">
      {price(prize.punti, punti)}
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
