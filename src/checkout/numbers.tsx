import { ialert, iconfirmPromise } from '../kernel/dialogs'
import { parseStringAsNumber } from '../kernel/format'
import { Pulsante } from '../kernel/guard'
import { currency, getCurrencyLabel, l } from '../kernel/texts'
import { formatCurrency } from '../kernel/util'
import { ModalView } from '../nav/modal'
import { field } from '../nav/view'
import { Stepper } from '../widgets/stepper'

/** Views that ask for one number. Whoever asked closes them. */

type Covers = { bodyText?: string; coversNumber?: number; confirmCallback?(covers: number): unknown }

export class InsertCoversNumberModal extends ModalView<Covers> {
  coversNumber = Number(this.params.coversNumber) || 1

  decrement() {
    if (this.coversNumber > 1) this.coversNumber--
  }
  increment() {
    this.coversNumber++
  }

  content() {
    return (
      <div class="ask">
        <p>{this.params.bodyText}</p>
        <Stepper value={this.coversNumber} decrement={this.decrement} increment={this.increment} />
      </div>
    )
  }

  override footer() {
    return <Pulsante azione={() => this.params.confirmCallback?.(this.coversNumber)}>{l.conferma}</Pulsante>
  }
}

type Cash = {
  amount: number
  /** Gets the note for whoever brings the order; none when there is no change to bring. */
  confirmCallback(note: string | null): unknown
}

/** With how much the customer will pay at the door. */
export class SelforderCustomerCashInfoModal extends ModalView<Cash> {
  cashAmountToPay = ''
  noNeedChange = false

  private get canConfirm() {
    return this.noNeedChange !== !!this.cashAmountToPay
  }

  async confirm() {
    if (!this.canConfirm) return
    if (this.noNeedChange) return this.params.confirmCallback(null)
    if (parseStringAsNumber(this.cashAmountToPay) < Number(this.params.amount.toFixed(2)))
      return void ialert(l.cash_info_insert_more_money_error)
    return this.params.confirmCallback(`${l.pay_with} ${this.cashAmountToPay}`)
  }

  write(event: Event) {
    this.cashAmountToPay = (event.target as HTMLInputElement).value
    if (this.cashAmountToPay) this.noNeedChange = false
  }

  content() {
    const { amount } = this.params
    return (
      <form class="ask" onSubmit={event => event.preventDefault()}>
        <i class="fa fa-money" />
        <p>
          <b>{l.message_info_cash_to_pay}</b>
          <small>{l.message_info_cash_to_pay_sm}</small>
        </p>
        <label class="amount">
          <input
            type="text"
            inputmode="decimal"
            autocomplete="off"
            aria-label={l.message_info_cash_to_pay}
            placeholder={amount.toFixed(2).replace('.', ',')}
            value={this.cashAmountToPay}
            onInput={this.write}
            onKeydown={event => event.key === 'Enter' && this.confirm()}
          />
          {getCurrencyLabel()}
        </label>
        <label>
          <input
            type="checkbox"
            checked={this.noNeedChange}
            disabled={!!this.cashAmountToPay}
            onChange={event => {
              this.noNeedChange = (event.target as HTMLInputElement).checked
            }}
          />{' '}
          {l.i_have_exactly} {currency(amount)}
        </label>
      </form>
    )
  }

  override footer() {
    return (
      <Pulsante class={{ dimmed: !this.canConfirm }} azione={this.confirm}>
        {l.conferma}
      </Pulsante>
    )
  }
}

type Prepaid = {
  /** What is used of the credit now. */
  amount?: number
  maximumAmount?: number
  threshold?: number
  /** Without one, any amount will do. */
  step?: number
  confirmCallback(amount: number): unknown
}

const cents = (amount: number) => Math.round(amount * 100)

/** How much of her credit the customer uses for an order. Amounts are counted in cents. */
export class SelforderEditPrepaidAmountModal extends ModalView<Prepaid> {
  private threshold = cents(this.params.threshold ?? 0)
  private steps = this.stepValues()
  private maximum = this.steps.at(-1) ?? cents(this.params.maximumAmount ?? 0)
  amount = this.firstAmount()

  private stepValues(): number[] {
    const { maximumAmount = 0, threshold = 0, step = 0 } = this.params
    if (!(step > 0)) return []
    const count = Math.floor((cents(maximumAmount) - cents(threshold)) / cents(step)) + 1
    return Array.from({ length: Math.max(0, count) }, (_, i) => cents(threshold) + i * cents(step))
  }

  private firstAmount(): string {
    const wanted = cents(this.params.amount || this.params.maximumAmount || 0)
    const first = this.steps.length && !this.steps.includes(wanted) ? this.maximum : wanted
    return formatCurrency(first / 100)
  }

  private get typed() {
    return cents(parseStringAsNumber(this.amount))
  }

  private move(by: number) {
    const next = this.steps[this.steps.indexOf(this.typed) + by]
    if (next !== undefined) this.amount = formatCurrency(next / 100)
  }

  confirm() {
    return this.params.confirmCallback(this.typed / 100)
  }

  async remove() {
    if (await this.live(iconfirmPromise(l.are_you_sure_to_remove_prepaid_creidt))) await this.params.confirmCallback(0)
  }

  content() {
    const used = this.amount ? this.typed : this.maximum
    return (
      <div class="ask">
        <p>{l.insert_amount}</p>
        {this.params.step ? (
          <Stepper value={currency(this.typed / 100)} decrement={() => this.move(-1)} increment={() => this.move(1)} />
        ) : (
          <label class="amount">
            <input type="text" inputmode="decimal" autocomplete="off" {...field(this, 'amount')} />
            {getCurrencyLabel()}
          </label>
        )}
        <p>
          {this.threshold > 0 && (
            <>
              {l.minimum}: {currency(this.threshold / 100)}
              <br />
            </>
          )}
          {l.maximum}: {currency(this.maximum / 100)}
          <br />
          {l.remaining}: {currency(Math.max(0, this.maximum - used) / 100)}
        </p>
        <button type="button" class="text-button danger" onClick={this.remove}>
          {l.remove_used_prepaid_credit}
        </button>
      </div>
    )
  }

  override footer() {
    const used = this.amount ? this.typed : this.maximum
    return (
      <Pulsante class={{ dimmed: used < this.threshold || used > this.maximum }} azione={this.confirm}>
        {l.conferma}
      </Pulsante>
    )
  }
}
