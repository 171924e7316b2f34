import { number_format } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { getCurrencyHtml, isOn, l, option } from '../kernel/texts'

/** This shop's credit is no money. */
const CREDIT_SHOP = '495'
export const isCreditShop = () => String(state.GRUPPO?.pid) === CREDIT_SHOP

type Balance = { id: string; label: string; amount: string; unit?: string }

function balances(): Balance[] {
  const { saldo_punti = 0, saldo_credito = 0, saldo_credito_alt = 0 } = state.DATI ?? {}
  const points = {
    id: 'dc_saldo_punti',
    label: isCreditShop() ? 'Points' : l.saldo_punti,
    amount: number_format(saldo_punti, 0, ',', '.'),
  }
  const credit = {
    id: 'dc_saldo_credito',
    label: isCreditShop() ? 'Credit LEI' : l.saldo_credito,
    amount: number_format(saldo_credito, 2, ',', '.'),
    unit: isCreditShop() ? '' : getCurrencyHtml(),
  }
  const other = {
    id: 'dc_saldo_credito_alt',
    label: option('valuta_alt_html'),
    amount: number_format(saldo_credito_alt, 2, ',', '.'),
  }
  const hasCredit = isOn('mostra_credito')
  return [
    ...(isOn('mostra_punti') ? [points] : []),
    ...(hasCredit ? [credit] : []),
    ...(hasCredit && option('valuta_alt_abilitata') && !isCreditShop() ? [other] : []),
  ]
}

/** Who is signed in, with her card and its balances; the shop says which ones it shows. */
export function CustomerSummary() {
  if (!state.DATI) return null
  const { nome, cognome, codice_chiaro, tipo_card, card_scadenza } = state.DATI
  return (
    <section id="dati_cliente" class="scheda">
      <strong id="dc_nominativo">
        {cognome} {nome}
      </strong>
      <div class="dc-card">
        <span id="dc_numero_card">card n. {codice_chiaro}</span>
        <span id="dc_tipo_card">{tipo_card}</span>
        <span id="card_scadenza">
          {l.scadenza}: {card_scadenza}
        </span>
      </div>
      {balances().map(({ id, label, amount, unit }) => (
        <div class="dc-balance">
          <Markup {...{ id: `${id}_txt` }} tag="span" text={label} />
          <strong id={id}>
            {amount}
            {unit && <Markup tag="span" text={`&nbsp;${unit}`} />}
          </strong>
        </div>
      ))}
    </section>
  )
}
