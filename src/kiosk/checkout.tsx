/*
 * Takes an order from its review to the payment, one screen at a time. `steps` holds the order of
 * the screens, `move` walks along it, and `screens` finds what to draw for the current `step`. A
 * tap on a payment stores it and sends the cart; `fail` leads back to the review when the server
 * has objected, and `thank` prints the receipt and clears cart and customer for whoever comes
 * next. The offer still to be shown is remembered outside the class, by the cart's uuid, so it
 * outlives a single checkout view.
 */
import type { VNodeChild } from 'vue'
import { CartLineView, cartLines } from '../cart/lineView'
import { cartRecord } from '../cart/record'
import { CartService } from '../cart/service'
import type { CartItem, Checkout, Payment } from '../cart/types'
import { SelforderCheckoutModal } from '../checkout/checkout'
import { totalOf } from '../checkout/draft'
import { printReceipt, successMessageOf } from '../checkout/receipt'
import { foundOrder, type Reply } from '../checkout/sending'
import { ialert } from '../kernel/dialogs'
import { ZeltoServerError } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { oneAtATime } from '../kernel/guard'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { currency, l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { wait } from '../kernel/util'
import { focusView } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { drawn } from '../once/telling'
import { focusField } from '../widgets/form'
import { TotemModal } from './frame'
import { postponeTotemUsageTimeout } from './idle'
import { KeyboardField } from './keyboard'
import { TotemFullScreenMessageModal } from './message'
import { TotemCouponProductController } from './product'
import { setTotemCustomer, totemSettings, unsetTotemUsageTimeout } from './runtime'

/**
 * Each name is also a key of `screens` and part of a CSS class. A new step needs a place in
 * `steps` too, or it is never reached.
 */
type Step = 'review' | 'table' | 'placeholder' | 'payment'

/** The order whose offer nobody has seen yet: it came while she was looking for a coupon. */
let offerFor = ''

/**
 * Compared with a payment's `paymentId` to pick its icon, and used for nothing else here.
 */
const CASH = 1
const DOUBLE_TAP_MS = 400

/** The checkout of the app, one step after the other. A tap on a payment orders. */
export class TotemCheckoutModal<P extends object = object> extends TotemModal(SelforderCheckoutModal) {
  /**
   * With `declare` this narrows the type and creates no field, so it cannot overwrite the value
   * set by the base class.
   */
  declare readonly params: P
  protected override CouponController = TotemCouponProductController
  override askForCheckoutConfirm = false
  step: Step = 'review'
  /** Whether a laid table is a step of its own. */
  private asksForTable = false
  /**
   * Whether the last attempt to send the table choice failed.
   */
  private isTableRefused = false
  /**
   * Whether the list of gifts was closed without a choice; `due` then stops asking for it.
   */
  private isGiftLeft = false
  /**
   * Kept in a field so that all payment buttons share one guard. A guard made anew in each call
   * would know nothing of the tap before.
   */
  private once = oneAtATime().unique_click

  override async onShown() {
    // Fixed while the order is reviewed and left alone afterwards. If the table step dropped out
    // of `steps` while it was on screen, `indexOf` would give -1, and moving on by 1 would land on
    // index 0, the review.
    if (this.step === 'review') this.asksForTable = !!cartRecord.checkout?.tableServiceDialog?.show
    await super.onShown()
  }

  override setCheckout(checkout: Checkout, forced?: boolean) {
    // The flag is rewritten before the base class sees it. If the checkout of cart A brings an
    // offer, A is remembered, and a later checkout of A without the flag still gets it. A checkout
    // of cart B does not match and gets false, unless it brings an offer of its own.
    const { uuid } = state.cart
    if (checkout.isFirstOneTimeOffer) offerFor = uuid
    checkout.isFirstOneTimeOffer = offerFor === uuid
    // Nobody signs in here.
    Object.assign(checkout.options, { allowUnloggedOrders: true, needsToQuickRegister: false })
    super.setCheckout(checkout, forced)
  }

  override async selectOtoProducts() {
    // Forgotten before the offer opens, so that a checkout arriving meanwhile does not count as a
    // first offer on the strength of the old one.
    offerFor = ''
    await super.selectOtoProducts()
  }

  /** The second of two quick taps is no answer to the step that the first has led to. */
  private async settle() {
    // Set before the first `await`, hence already in force when the caller goes on to change the
    // step.
    state.blockingLayer = true
    await wait(DOUBLE_TAP_MS)
    state.blockingLayer = false
    await focusView()
  }

  private get steps(): Step[] {
    return this.asksForTable ? ['review', 'table', 'placeholder', 'payment'] : ['review', 'placeholder', 'payment']
  }

  private move(by: 1 | -1) {
    postponeTotemUsageTimeout()
    // Without a table, the review at index 0 leads to index 1, the placeholder. Backwards from the
    // review gives index -1 and no step, so the whole view is left. Forwards from the payment also
    // finds no step, and nothing changes.
    const step = this.steps[this.steps.indexOf(this.step) + by]
    void this.settle()
    if (step) this.step = step
    else if (by < 0) return this.goBack()
    if (step === 'placeholder') return focusField('placeholder')
  }

  previousStep() {
    return this.move(-1)
  }

  nextStep(): unknown {
    postponeTotemUsageTimeout()
    // The table step is left forwards through its two answers; the button in the footer merely
    // asks for one.
    if (this.step === 'table') return ialert(l.totem_select_option)
    // Blanks alone do not count as an answer. Where the placeholder is not mandatory, an empty one
    // passes.
    if (this.step === 'placeholder' && this.draft.options.mandatoryPlaceHolder && !this.draft.placeholder.trim()) {
      void focusField('placeholder')
      return ialert(l.error_insert_placeholder)
    }
    return this.move(1)
  }

  private async answerTable(choice: boolean) {
    const isTaken = await this.sendTableServiceChoice(choice)
    // What fails again keeps nobody from eating.
    if (isTaken || this.isTableRefused) this.move(1)
    // Written after the test above, which needs the result of the attempt before. First failure:
    // the flag is still false, so the step stays and the flag becomes true. Second failure: the
    // flag is true, so it moves on. A success clears it.
    this.isTableRefused = !isTaken
  }
  selectYesTableService() {
    return this.answerTable(true)
  }
  selectNoTableService() {
    return this.answerTable(false)
  }

  /** What is offered with an order belongs to its dishes. */
  protected override due() {
    // Outside the review no question is due. On it, a gift that was left is skipped, while the
    // other questions of the base class pass unchanged.
    const question = this.step === 'review' ? super.due() : undefined
    return question === 'gift' && this.isGiftLeft ? undefined : question
  }

  /** Who closes the list goes on with her order. The coupon's line opens it again. */
  override async handleCouponChoice() {
    const isTaken = await super.handleCouponChoice()
    // Taking a gift later clears the mark again.
    this.isGiftLeft = !isTaken
    return isTaken
  }

  /** Without a payment, the server decides. */
  setPaymentAndCheckout(payment?: Payment) {
    return this.once(async () => {
      // A payment that could not be set stops here, and the cart is not sent. With no payment
      // there is nothing to set, and the cart goes out directly.
      if (!payment || (await this.setPayment(payment))) await this.checkoutCart()
    })
  }

  /** The catalogue lies right under it. */
  override addMoreProducts() {
    return this.goBack()
  }

  /** There is no credit to pay with here. */
  override editPrepaidAmount() {
    // The cast only satisfies the return type of the overridden method.
    return undefined as never
  }

  protected override editComposedItem(item: CartItem) {
    if (item.details.length > 1)
      return ialert(l.selforder_cant_edit_composite_dish, { title: l.selforder_composite_dish })
    return super.editComposedItem(item)
  }

  /** An earlier try may have become her order after all: there is no list of them here. */
  override async fail(failure: ExceptionRecord) {
    // A missing status becomes NaN, which is falsy like 0: such a failure is reported and the
    // current step stays, so the payment can be tapped again.
    const status = Number(failure.status)
    const isGone = status === ZeltoServerError.CartExpiredException
    // Asked only for an expired cart. If an order is found, the failure is treated as a success
    // and ends in `finish`; otherwise the usual report follows.
    const fate = isGone && (await this.whatBecame())
    if (fate && 'order' in fate) return this.finish(foundOrder(fate.order))
    if (status === ZeltoServerError.MandatoryDataMissing) await ialert(failure.message ?? '')
    else await super.fail(failure)
    // What the server minds is in the order, not in the payment.
    if (!status) return
    this.step = 'review'
    await focusView()
  }

  /** Nobody here can look after the connection. */
  override ask() {
    return super.ask(l.totem_answer_lost)
  }

  /** The receipt, a good-bye, and then the next customer. */
  override async thank(reply: Reply) {
    // The idle timeout goes first, so that it cannot strike while the receipt is printing or the
    // message is coming up. Cart and customer are cleared last, after the message has been drawn.
    unsetTotemUsageTimeout()
    await printReceipt(reply)
    await NavigationService.push(TotemFullScreenMessageModal, '', { message: successMessageOf(reply) })
    await drawn()
    // Not before she has her number: the next start would have to tell her.
    await CartService.resetCart()
    setTotemCustomer()
  }

  override content() {
    const { checkout } = this.draft
    // Until a checkout has arrived, nothing is drawn.
    return checkout && <div class={['totem-checkout', `totem-${this.step}`]}>{this.screens[this.step](checkout)}</div>
  }

  private get screens(): Record<Step, (checkout: Checkout) => unknown> {
    return { review: this.review, table: this.table, placeholder: this.name, payment: this.payments }
  }

  private review({ cart, coupons = [], options }: Checkout) {
    // Without a gift in the draft, the coupon lines are plain information: disabled and with no
    // word for changing them.
    const { gift } = this.draft
    return (
      <>
        {this.canReopenOto && (
          <button type="button" class="scheda totem-reopen" onClick={this.selectOtoProducts}>
            <i class="fa fa-gift" /> <Markup tag="span" text={this.getOtoReopenText()} />
          </button>
        )}
        <h2>{l.totem_check_your_order}</h2>
        {cartLines(cart, this.line)}
        {coupons.map(({ id, name, amount }) => (
          <button key={id} type="button" class="scheda totem-coupon" disabled={!gift} onClick={this.couponClicked}>
            <i class="fa fa-tag" />
            <span>
              Coupon <b>{name}</b>
            </span>
            {!!amount && <b>{currency(amount)}</b>}
            {gift && <u>{capitalize(l.modifica)}</u>}
          </button>
        ))}
        {options.cashbackMessage && <Markup class="totem-cashback" text={options.cashbackMessage} />}
      </>
    )
  }

  private line(item: CartItem) {
    const picture = (item.details[0] as { totemImageUrl?: string } | undefined)?.totemImageUrl
    // The quantity is hidden for a single piece that costs nothing. One paid piece shows it, and
    // so do two free ones. Static lines get no buttons for changing or removing them.
    const { quantity, amount, isStatic, uuid } = item
    // With the option on, a quantity of 2 gives "2x "; a missing quantity counts as 0 and gives
    // nothing.
    const prefix = ({ quantity = 0 }) =>
      this.draft.options.showMenuItemsQuantity && quantity > 0 ? `${quantity}x ` : ''
    return (
      <div key={uuid} class="scheda totem-line">
        {picture && <img src={picture} alt="" />}
        <CartLineView item={item} showQuantity={quantity !== 1 || amount !== 0} menuItemPrefix={prefix} />
        {!isStatic && this.mayEdit(item) && (
          <span class="totem-line-tools">
            <button type="button" class="pulsante secondario" onClick={() => this.editItem(item)}>
              {capitalize(l.modifica)}
            </button>
            <button type="button" class="pulsante secondario" onClick={() => this.saveRemoveItem(item)}>
              {capitalize(l.rimuovi)}
            </button>
          </span>
        )}
      </div>
    )
  }

  private table({ tableServiceDialog }: Checkout) {
    const { message = '', yesButton, noButton } = tableServiceDialog ?? {}
    return (
      <>
        <h2>{message}</h2>
        <div class="totem-kinds">
          <button type="button" class="pulsante totem-tile" onClick={this.selectYesTableService}>
            <i class="fa fa-check" /> {yesButton}
          </button>
          <button type="button" class="pulsante secondario totem-tile" onClick={this.selectNoTableService}>
            <i class="fa fa-times" /> {noButton}
          </button>
        </div>
      </>
    )
  }

  private name({ options }: Checkout) {
    // Hiding the keyboard's next button only makes its `confirm` do nothing; the button in the
    // footer still leads on.
    const { askOnlyNumbersInTotemTablePlaceholder, hideNextButtonOnPlaceholderKeyboard } = totemSettings()
    // A text from the options replaces the usual title, and the hint inside the field is then left
    // out.
    const title = options.placeholderText || l.placeholder
    return (
      <>
        <h2>{title}</h2>
        <KeyboardField
          view={this.draft}
          name="placeholder"
          label={title}
          placeholder={options.placeholderText ? undefined : l.placeholder_placeholder}
          confirm={() => !hideNextButtonOnPlaceholderKeyboard && this.nextStep()}
          onlyNumbers={askOnlyNumbersInTotemTablePlaceholder}
          typedOnly
        />
      </>
    )
  }

  /** One tap here takes the money: what it is stands right above. */
  private payments(checkout: Checkout) {
    const { payments = [], firstAvailableSlot } = checkout
    // When there is nothing to pay or no payment to choose, a single button confirms the order.
    // Two payments and a total of 0 give one button that sends the first of them; a total of 12.50
    // gives two. With no payments at all, the button passes undefined, which
    // `setPaymentAndCheckout` accepts.
    const isGiven = !payments.length || totalOf(checkout) <= 0
    return (
      <>
        {firstAvailableSlot && (
          <p class="totem-time">
            <i class="fa fa-clock-o" /> {l.totem_time_est_checkout} <b>{firstAvailableSlot}</b>
          </p>
        )}
        <p class="totem-time">
          {l.totale} <b>{currency(totalOf(checkout))}</b>
        </p>
        {!isGiven && <h2>{l['totem_selforder_payment-selection']}</h2>}
        <div class="totem-kinds">
          {(isGiven ? [payments[0]] : payments).map((payment?: Payment) => (
            <button
              key={payment?.id}
              type="button"
              class="pulsante totem-tile"
              onClick={() => this.setPaymentAndCheckout(payment)}
            >
              <i class={`fa fa-${isGiven ? 'check' : payment?.paymentId === CASH ? 'money' : 'credit-card'}`} />
              {isGiven ? l.conferma : payment?.description}
            </button>
          ))}
        </div>
      </>
    )
  }

  override footer(): VNodeChild {
    // On the payment step only the way back remains, as the payment tiles lead on themselves. The
    // same holds while there is no checkout.
    const { checkout } = this.draft
    return (
      <div class="totem-steps">
        <button type="button" class="pulsante secondario totem-back" onClick={this.previousStep}>
          {l.go_back}
        </button>
        {checkout && this.step !== 'payment' && (
          <>
            <span class="totem-total">
              {l.totale}
              <b>
                {checkout.cart.totalQuantity}
                {l.totem_pieces} | {currency(totalOf(checkout))}
              </b>
            </span>
            <button type="button" class="pulsante" onClick={this.nextStep}>
              {l.next}
            </button>
          </>
        )}
      </div>
    )
  }
}
