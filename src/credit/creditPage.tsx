import type { VNodeChild } from 'vue'
import { AmountField, readAmount } from '../card/amount'
import { downloadTransactions } from '../card/movements'
import { doOnce, tellDone, tellWithoutAnswer } from '../card/once'
import { dati_cliente } from '../customer/refresh'
import { ialert, iconfirmPromise } from '../kernel/dialogs'
import { inputWarn } from '../kernel/guard'
import { Markup, plainText } from '../kernel/markup'
import { state } from '../kernel/state'
import { l, option } from '../kernel/texts'
import { formatCurrency, isYes } from '../kernel/util'
import { Page } from '../nav/page'
import { apri_briciola } from '../nav/pages'
import { isForCustomer } from '../profile/customerData'
import { focusField } from '../widgets/form'

export type Balances = { saldoCredito: number | string; saldoCreditoAlternativo: number | string }
type Answer = { data?: { esito?: unknown; message?: string } }

const MOVEMENTS = 'transazioni.html'

type Gift = {
  service: string
  fields: Record<string, string>
  /** What it does, for her to agree to. */
  question: string
  /** The same in short. */
  about: string
}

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

  async give({ service, fields, question, about }: Gift) {
    if (!(await this.live(iconfirmPromise(question)))) return
    const ending = await doOnce<Answer>({
      service,
      fields,
      same: [state.DATI?.id, ...Object.values(fields)],
      about,
      live: this.live,
      movements: () => downloadTransactions(),
      page: MOVEMENTS,
      outcomeOf: ({ data }) => (!data?.message ? undefined : isYes(data.esito) ? 'done' : 'refused'),
    })
    if (!ending) return
    void dati_cliente()
    if (!('answer' in ending)) return tellWithoutAnswer(ending)
    const { esito, message = '' } = ending.answer.data ?? {}
    if (!message) return tellWithoutAnswer({ isSent: true, text: '', page: MOVEMENTS })
    if (!isYes(esito)) {
      // She may have less by now than she sees.
      void this.refresh()
      return ialert(message)
    }
    tellDone(message)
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
