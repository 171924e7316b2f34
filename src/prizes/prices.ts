import { number_format } from '../kernel/format'
import { id, type Known, number, type Read, record, text, words } from '../kernel/records'
import { l } from '../kernel/texts'

/** The digits at the beginning. */
const whole: Read<number> = value => Number.parseInt(String(value), 10) || 0
/** How many are left; nothing where there is no end of them. */
export const pieces: Read<number | undefined> = value => (value === '' ? 0 : number(value))

/** What the shop gives for points. Name and description may hold markup. */
export const readPrize = record({
  id,
  nome: text,
  img: text,
  punti: whole,
  /** A second price, which counts only with the text that goes with it. */
  punti2: whole,
  punti2_descri: text,
  quantita: pieces,
  codice: words,
  valido_dal: words,
  valido_al: words,
  descrizione: text,
})
export type Prize = Known<typeof readPrize>

export const CAN_PAY = '#00A54F'
export const CANNOT = '#EE1D23'

export const isGone = ({ quantita }: Prize) => quantita === 0
const hasSecond = ({ punti2, punti2_descri }: Prize) => punti2 !== 0 && !!punti2_descri

/** In points, and what she pays at the till besides. */
export type Price = { points: number; more?: string }

/** What a customer with so many points pays: with too few for the first price, the second one. */
export function priceFor(prize: Prize, balance: number): Price {
  const { punti, punti2, punti2_descri: more } = prize
  return punti > balance && hasSecond(prize) && punti2 <= balance ? { points: punti2, more } : { points: punti }
}

export const priceInWords = ({ points, more = '' }: Price) =>
  `${number_format(points, 0, ',', '.')} ${l.pti} ${more}`.trim()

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
