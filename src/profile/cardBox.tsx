/*
 * Draws a button that leads to the card, with its number and the balances that the shop shows.
 * Without a number, or with one that begins with "temp", it offers the request of a card instead,
 * or nothing where the shop has that switched off.
 */
import { run } from '../kernel/actions'
import { number_format } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { getCurrencyHtml, isOn, l } from '../kernel/texts'

/** Leads the signed-in customer to her card, or to the request of one where the shop gives it out on request. */
export function CardBox() {
  const { codice_chiaro = '', saldo_punti, saldo_credito } = state.DATI ?? {}
  if (!codice_chiaro || codice_chiaro.startsWith('temp'))
    return isOn('paginarichiedi') ? (
      <button
        type="button"
        class="pulsante secondario"
        onClick={() => run({ do: 'page', url: 'card.html?richiedicard=si', title: l.richiesta_card })}
      >
        {l.richiedi_card}
      </button>
    ) : null
  // A balance that is switched off leaves `false`, which the filter drops, so no stray dash
  // appears. Unknown balances count as 0, and 1250 points read "1.250".
  const balances = [
    isOn('mostra_punti') && `<small>${l.pti}</small> ${number_format(saldo_punti ?? 0, 0, ',', '.')}`,
    isOn('mostra_credito') && `<small>${getCurrencyHtml()}</small> ${number_format(saldo_credito ?? 0, 2, ',', '.')}`,
  ].filter(Boolean)
  return (
    <button
      type="button"
      class="card-box scheda colore2"
      onClick={() => run({ do: 'page', url: 'card.html', title: 'CARD' })}
    >
      <span>
        <small>CARD n. </small>
        {codice_chiaro}
      </span>
      {balances.length > 0 && <Markup tag="span" text={balances.join(' - ')} />}
      <i class="fa fa-angle-right" />
    </button>
  )
}
