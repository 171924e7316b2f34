import type { VNodeChild } from 'vue'
import { AmountField, readAmount } from '../card/amount'
import { ialert, iconfirmPromise } from '../kernel/dialogs'
import { inputWarn } from '../kernel/guard'
import { Markup, plainText } from '../kernel/markup'
import { amount } from '../kernel/records'
import { state } from '../kernel/state'
import { l, option } from '../kernel/texts'
import { formatCurrency } from '../kernel/util'
import { Page } from '../nav/page'
import { apri_briciola } from '../nav/pages'
import { isForCustomer } from '../profile/customerData'
import { focusField } from '../widgets/form'
import type { Gift } from './changes'

export type Balances = { saldoCredito: number; saldoCreditoAlternativo: number }
export const BALANCES = { saldoCredito: amount, saldoCreditoAlternativo: amount }

/** Gives away some of the signed-in customer's other credit. */
export abstract class CreditPage<K extends string = never> extends Page<K> {
  balances?: Balances
  importo = ''
  readonly firstField: string = 'importo'
  /** What the shop says of it. */
  abstract intro: `mess_${string}`
  /** What the amount is for. */
  abstract purpose: string

  /** Gives nothing when there is nothing to be done here: then the way leads back. */
  abstract read(): Promise<Balances | undefined>
  abstract form(): VNodeChild

  override async onShown() {
    if (!isForCustomer()) return
    this.balances = await this.load(this.read())
    void focusField(this.firstField)
  }

  async giveUp(text = l.servizio_non_disponibile) {
    void ialert(text)
    await apri_briciola()
    return undefined
  }

  /** In cents; nothing, and a word to her, when there is none. */
  readAmount(): number | undefined {
    const amount = readAmount(this.importo)
    if (amount > 0) return amount
    const field = document.getElementById('importo')
    if (field) inputWarn(field)
    void ialert(`Inserire un importo da ${this.purpose}`)
    return undefined
  }

  /** Does it, when she agrees to it. */
  async give(change: (gift: Gift) => Promise<unknown>, question: string, gift: Gift) {
    if (!(await this.live(iconfirmPromise(question)))) return
    // She may have less by now than she sees.
    if (!(await change(gift))) void this.refresh()
  }

  content() {
    if (!this.balances) return undefined
    const { saldoCredito, saldoCreditoAlternativo } = this.balances
    return (
      <div class="credit-page">
        <Markup text={state.GRUPPO?.[this.intro]} />
        <div class="scheda credit-balances">
          <div>
            <span>{l.saldo_credito}</span>
            <strong>{formatCurrency(saldoCredito)} €</strong>
          </div>
          <div>
            <Markup tag="span" text={option('valuta_alt_html')} />
            <strong>{formatCurrency(saldoCreditoAlternativo)}</strong>
          </div>
        </div>
        {this.form()}
      </div>
    )
  }

  amountField() {
    const label = `Importo ${plainText(option('valuta_alt_html'))} da ${this.purpose}`
    return <AmountField view={this} name="importo" label={label} />
  }
}
