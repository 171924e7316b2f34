/*
 * Draws a button that depends on the card number of the signed-in customer. A real number opens
 * the card and shows the balances that the shop has switched on; a missing or provisional one,
 * which begins with "temp", leads to the request, or to no button where the shop offers none.
 */
import { run } from '../kernel/actions'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { getCurrencyHtml, l, option } from '../kernel/texts'

/** Leads the signed-in customer to her card, or to the request of one where the shop gives it out on request. */
export function CardBox() {
  const { codice_chiaro = '', saldo_punti, saldo_credito } = state.DATI ?? {}
  if (!codice_chiaro || codice_chiaro.startsWith('temp'))
    return option('paginarichiedi') === 'si' ? (
      <button
        type="button"
        class="pulsante secondario"
        onClick={() => run({ do: 'page', url: 'card.html?richiedicard=si', title: l.richiesta_card })}
      >
        {l.richiedi_card}
      </button>
    ) : null
  const points = option('mostra_punti') === '1' && `${l.pti} ${saldo_punti}`
  // The dash is there only between two balances; credit alone starts with the currency.
  const credit = option('mostra_credito') === '1' && `${points ? ' - ' : ''}${getCurrencyHtml()} ${saldo_credito}`
  return (
    <button type="button" class="card-box scheda" onClick={() => run({ do: 'page', url: 'card.html', title: 'CARD' })}>
      <span>
        <small>CARD n. </small>
        {codice_chiaro}
      </span>
      {(points || credit) && <Markup class="balances" text={`${points || ''}${credit || ''}`} />}
    </button>
  )
}
