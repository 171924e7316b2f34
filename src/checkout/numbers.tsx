/*
 * Lets a customer enter one number in a modal: the covers at a table, the cash she will pay with,
 * or the prepaid credit to use. The shared base draws a form around the question and a button that
 * calls confirm, and each view keeps its own value and hands it to the confirmCallback it was
 * given. Amounts are typed and shown as text, compared in cents, and given back as a note for cash
 * or as a number in whole currency for credit. askForCash wraps the cash view in a promise that
 * settles when the view is left.
 */
import type { VNodeChild } from 'vue'
import { ialert, iconfirmPromise } from '../kernel/dialogs'
import { parseStringAsNumber } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { currency, getCurrencyLabel, l } from '../kernel/texts'
import { cents, formatCurrency } from '../kernel/util'
import { ModalView } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { Pulsante } from '../widgets/pulsante'
import { Stepper } from '../widgets/stepper'

/** Asks for one number. Whoever asked closes the view. */
abstract class NumberModal<P extends object> extends ModalView<P> {
  private form = `number${this.currentModalCount}`

  abstract question(): VNodeChild
  abstract confirm(): unknown

  /**
   * Here it only dims the button. A view that must refuse an answer has to check again in its own
   * confirm.
   */
  isComplete() {
    return true
  }

  content() {
    return (
      <form id={this.form} class="ask number-form" onSubmit={event => event.preventDefault()}>
        {this.question()}
      </form>
    )
  }

  /** Belongs to the form, so that Enter presses it. */
  override footer() {
    // The button stands outside the form element, so the form's id ties the two together.
    return (
      <Pulsante type="submit" {...{ form: this.form }} class={{ dimmed: !this.isComplete() }} azione={this.confirm}>
        {l.conferma}
      </Pulsante>
    )
  }
}

type AmountProps = { label: string; value: string; placeholder?: string; write(text: string): void }

/**
 * A text field, because a number field would not accept a value with a comma, such as 15,00.
 */
const AmountField = ({ label, value, placeholder, write }: AmountProps) => (
  <label class="amount">
    <input
      type="text"
      inputmode="decimal"
      autocomplete="off"
      autofocus
      aria-label={label}
      placeholder={placeholder}
      value={value}
      // Whoever wants another amount types it over the one that is there.
      onFocus={event => (event.target as HTMLInputElement).select()}
      onInput={event => write((event.target as HTMLInputElement).value)}
    />
    {getCurrencyLabel()}
  </label>
)

type Covers = {
  /** Markup. */
  bodyText?: string
  coversNumber?: number
  confirmCallback?(covers: number): unknown
}

export class InsertCoversNumberModal extends NumberModal<Covers> {
  /**
   * Zero counts as not given, so it starts at 1 as well.
   */
  coversNumber = this.params.coversNumber || 1

  decrement() {
    if (this.coversNumber > 1) this.coversNumber--
  }
  increment() {
    this.coversNumber++
  }

  confirm() {
    return this.params.confirmCallback?.(this.coversNumber)
  }

  question() {
    return (
      <>
        <Markup text={this.params.bodyText} />
        <Stepper
          value={this.coversNumber}
          decrement={this.decrement}
          increment={this.increment}
          isLeast={this.coversNumber <= 1}
        />
      </>
    )
  }
}

type Cash = {
  amount: number
  /** Gets the note for whoever brings the order; none when there is no change to bring. */
  confirmCallback(note: string | null): unknown
}

/** With how much the customer will pay at the door. */
export class SelforderCustomerCashInfoModal extends NumberModal<Cash> {
  /**
   * Kept exactly as typed, because the note repeats it. Through the form, an amount and the tick
   * below exclude each other: entering one clears the other.
   */
  cashAmountToPay = ''
  noNeedChange = false

  override isComplete() {
    return this.noNeedChange || !!this.cashAmountToPay
  }

  confirm() {
    if (!this.isComplete()) return
    if (this.noNeedChange) return this.params.confirmCallback(null)
    // The button is free again while the message is read.
    if (cents(parseStringAsNumber(this.cashAmountToPay)) < cents(this.params.amount))
      return void ialert(l.cash_info_insert_more_money_error)
    // By now the amount covers the order: with 23.50 to pay, 23,49 has stopped above and 23,50
    // gets here.
    return this.params.confirmCallback(`${l.pay_with} ${this.cashAmountToPay}`)
  }

  write(text: string) {
    this.cashAmountToPay = text
    // Emptying the field does not set the tick back; only a real amount does.
    if (text) this.noNeedChange = false
  }

  question() {
    const { amount } = this.params
    return (
      <>
        <i class="fa fa-wallet" />
        <p>
          <b>{l.message_info_cash_to_pay}</b>
          <small>{l.message_info_cash_to_pay_sm}</small>
        </p>
        <AmountField
          label={l.message_info_cash_to_pay}
          value={this.cashAmountToPay}
          placeholder={amount.toFixed(2).replace('.', ',')}
          write={this.write}
        />
        <label class="check">
          <input
            type="checkbox"
            checked={this.noNeedChange}
            onChange={event => {
              this.noNeedChange = (event.target as HTMLInputElement).checked
              if (this.noNeedChange) this.cashAmountToPay = ''
            }}
          />
          {l.i_have_exactly} {currency(amount)}
        </label>
      </>
    )
  }
}

/** Gives the note for whoever brings the order. Nothing comes back when the customer leaves without an answer. */
export const askForCash = (amount: number) =>
  new Promise<string | null | undefined>((resolve, reject) => {
    // Stays undefined unless the customer confirms; null is an answer too, and means the exact
    // amount.
    let answer: string | null | undefined
    // Declared for each call, so that onLeft can reach this promise. It resolves however the view
    // is left, and not already at the confirmation.
    class Cash extends SelforderCustomerCashInfoModal {
      override onLeft() {
        resolve(answer)
      }
    }
    const confirmCallback = (note: string | null) => {
      answer = note
      return NavigationService.pop()
    }
    // If the view cannot be opened, onLeft may never come, so the failure has to settle the
    // promise.
    NavigationService.push(Cash, l.pay_with, { amount, confirmCallback }).catch(reject)
  })

type Prepaid = {
  /** What is used of the credit now. */
  amount?: number
  maximumAmount?: number
  threshold?: number
  /** Without one, any amount will do. */
  step?: number
  confirmCallback(amount: number): unknown
}

/** How much of her credit the customer uses for an order. Amounts are counted in cents. */
export class SelforderEditPrepaidAmountModal extends NumberModal<Prepaid> {
  /**
   * These four fields build on each other and are filled from top to bottom, so their order
   * matters: the steps need the threshold, the maximum needs the steps, and the first amount needs
   * both.
   */
  readonly threshold = cents(this.params.threshold)
  private steps = this.stepValues()
  /**
   * The highest step rather than the whole credit: 1500 cents of 1700 with a threshold and steps
   * of 500. Without steps it is the credit itself.
   */
  readonly maximum = this.steps.at(-1) ?? cents(this.params.maximumAmount)
  amount = this.firstAmount()

  private stepValues(): number[] {
    const step = cents(this.params.step)
    if (step <= 0) return []
    // Both ends count, hence the 1: (1700 - 500) / 500 is rounded down to 2, which gives the three
    // values 500, 1000 and 1500. A credit of 300 gives -1 + 1, so none.
    const count = Math.floor((cents(this.params.maximumAmount) - this.threshold) / step) + 1
    return Array.from({ length: Math.max(0, count) }, (_, i) => this.threshold + i * step)
  }

  private firstAmount(): string {
    // When nothing is used yet, the whole credit is proposed.
    const wanted = cents(this.params.amount) || cents(this.params.maximumAmount)
    // An amount between two steps goes to the maximum, not to the nearest step: 12 becomes 15. The
    // buttons can then find it in the list.
    const isAllowed = !this.steps.length || this.steps.includes(wanted)
    return formatCurrency((isAllowed ? wanted : this.maximum) / 100)
  }

  private get typed() {
    return cents(parseStringAsNumber(this.amount))
  }
  /** An empty field stands for everything, until it is confirmed. */
  private get used() {
    return this.amount ? this.typed : this.maximum
  }
  /**
   * Falls below zero when more is typed than there is: 20 of 17 leaves -3.
   */
  get remaining() {
    return this.maximum - this.used
  }

  decrement() {
    this.move(-1)
  }
  increment() {
    this.move(1)
  }
  private move(by: number) {
    // Past either end the index finds nothing, and the amount stays. A negative index does not
    // count from the end here, as it would with at().
    const next = this.steps[this.steps.indexOf(this.typed) + by]
    if (next !== undefined) this.write(formatCurrency(next / 100))
  }

  write(text: string) {
    this.amount = text
  }

  override isComplete() {
    return this.used >= this.threshold && this.used <= this.maximum
  }

  /** Whatever the amount: the server judges it. */
  confirm() {
    // Back from cents to whole currency, the unit of the params.
    return this.params.confirmCallback(this.typed / 100)
  }

  async remove() {
    // Giving back 0 is what takes the credit off the order.
    if (await this.live(iconfirmPromise(l.are_you_sure_to_remove_prepaid_creidt))) await this.params.confirmCallback(0)
  }

  question() {
    // All in cents, divided by 100 only when drawn. A threshold of zero limits nothing and gets no
    // line.
    const lines = [
      ...(this.threshold > 0 ? [[l.minimum, this.threshold] as const] : []),
      [l.maximum, this.maximum] as const,
      [l.remaining, this.remaining] as const,
    ]
    return (
      <>
        <p>{l.insert_amount}</p>
        {this.params.step ? (
          <Stepper value={currency(this.typed / 100)} decrement={this.decrement} increment={this.increment} />
        ) : (
          <AmountField label={l.insert_amount} value={this.amount} write={this.write} />
        )}
        <p>
          {lines.map(([label, amount]) => (
            <span class="limit">
              {label}: {currency(amount / 100)}
            </span>
          ))}
        </p>
        {!!this.params.amount && (
          <button type="button" class="text-button danger" onClick={this.remove}>
            {l.remove_used_prepaid_credit}
          </button>
        )}
      </>
    )
  }
}
