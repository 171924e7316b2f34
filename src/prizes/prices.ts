import type { Prize } from './prizes'

export const CAN_PAY = '#00A54F'
export const CANNOT = '#EE1D23'

export const isGone = ({ quantita }: Prize) => quantita !== 'infinita' && Number(quantita) === 0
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
