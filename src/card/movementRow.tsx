import { number_format } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { isOn, l } from '../kernel/texts'
import type { Movement } from './movements'
import { isCreditShop } from './summary'

type Props = {
  movement: Movement
  /** Markup; the blank before it, if there is one, is part of it. */
  currency: string
  /** What stands before the amount. */
  sign?: string
  showNote: boolean
}

/** One movement as every list shows it; the shop says whether with points, amount and note. */
export function MovementRow({ movement, currency, sign = '', showNote }: Props) {
  const { data, tipo, negozio, punti, importo, note } = movement
  return (
    <div class="card-movement">
      <div class="movement-what">
        <Markup tag="span" text={data} />
        <Markup tag="b" text={tipo} />
        <Markup tag="span" text={negozio} />
      </div>
      {isOn('showTransactionPoints') && (
        <div class="movement-value">
          <span>{l.punti}</span>
          <b>{number_format(punti, 0, ',', '.')}</b>
        </div>
      )}
      {isOn('showTransactionAmount') && (
        <div class="movement-value">
          <Markup tag="span" text={isCreditShop() ? 'LEI' : l.importo + currency} />
          <b>{sign + number_format(importo, 2, ',', '.')}</b>
        </div>
      )}
      {showNote && note && <Markup class="movement-note" text={note} />}
    </div>
  )
}
