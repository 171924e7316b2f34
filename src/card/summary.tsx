import type { VNodeChild } from 'vue'
import { number_format } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { getCurrencyHtml, isOn, l, option } from '../kernel/texts'
import type { Dati } from '../kernel/types'

/** This shop's credit is no money. */
const CREDIT_SHOP = '495'
export const isCreditShop = () => String(state.GRUPPO?.pid) === CREDIT_SHOP

/** What a summary shows of a customer and her card. */
export type CardHolder = Pick<
  Dati,
  | 'nome'
  | 'cognome'
  | 'codice_chiaro'
  | 'tipo_card'
  | 'card_scadenza'
  | 'saldo_punti'
  | 'saldo_credito'
  | 'saldo_credito_alt'
>

type Balance = { id: string; label: string; amount: string; unit?: string }

function balancesOf(of: CardHolder): Balance[] {
  const { saldo_punti = 0, saldo_credito = 0, saldo_credito_alt = 0 } = of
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
  // That shop's customers know of one credit.
  const hasOther = hasCredit && !!option('valuta_alt_abilitata') && !(isCreditShop() && of === state.DATI)
  return [...(isOn('mostra_punti') ? [points] : []), ...(hasCredit ? [credit] : []), ...(hasOther ? [other] : [])]
}

const drawBalance = ({ id, label, amount, unit }: Balance) => (
  <div class="dc-balance">
    <Markup {...{ id: `${id}_txt` }} tag="span" text={label} />
    <strong id={id}>
      {amount}
      {unit && <Markup tag="span" text={`&nbsp;${unit}`} />}
    </strong>
  </div>
)

type SummaryProps = {
  of: CardHolder
  /** Her name alone. */
  isShort?: boolean
  /** What stands in the place of the balances until they may be seen. */
  cover?: VNodeChild
}

/** A customer with her card and its balances; the shop says which ones it shows. */
export const CardSummary = ({ of, isShort, cover }: SummaryProps) => (
  <section id="dati_cliente" class="scheda">
    <strong id="dc_nominativo">
      {of.cognome} {of.nome}
    </strong>
    {!isShort && (
      <>
        <div class="dc-card">
          <span id="dc_numero_card">card n. {of.codice_chiaro}</span>
          <span id="dc_tipo_card">{of.tipo_card}</span>
          <span id="card_scadenza">
            {l.scadenza}: {of.card_scadenza}
          </span>
        </div>
        {cover ?? balancesOf(of).map(drawBalance)}
      </>
    )}
  </section>
)

/** The same of who is signed in. */
export const CustomerSummary = () => (state.DATI ? <CardSummary of={state.DATI} /> : null)
