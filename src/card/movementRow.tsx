import { number_format } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { l } from '../kernel/texts'
import type { Movement } from './movements'
import { isCreditShop } from './summary'

type Props = {
  movement: Movement
  hasPoints: boolean
  hasAmount: boolean
  /** Markup; the blank before it, if there is one, is part of it. */
  currency: string
  /** What stands before the amount. */
  sign?: string
  /** Under the whole row, or among what it says. */
  note?: 'below' | 'inside'
}

/** One movement as every list shows it. */
export function MovementRow({ movement, hasPoints, hasAmount, currency, sign = '', note: notePlace }: Props) {
  const { data, tipo, negozio, punti, importo, note } = movement
  return (
    <div class="card-movement">
      <div class="movement-what">
        <Markup tag="span" text={data} />
        <Markup tag="b" text={tipo} />
        <Markup tag="span" text={notePlace === 'inside' ? note : negozio} />
      </div>
      {hasPoints && (
        <div class="movement-value">
          <span>{l.punti}</span>
          <b>{number_format(punti, 0, ',', '.')}</b>
        </div>
      )}
      {hasAmount && (
        <div class="movement-value">
          <Markup tag="span" text={isCreditShop() ? 'LEI' : l.importo + currency} />
          <b>{sign + number_format(importo, 2, ',', '.')}</b>
        </div>
      )}
      {notePlace === 'below' && note && <Markup class="movement-note" text={note} />}
    </div>
  )
}
