/*
 * Lets her choose a payment and a coupon, and asks for the balance of her card when paying from it
 * is offered. On arrival the payment is settled first, because the balance may afterwards take it
 * back; the coupons load alongside and nothing waits for them. Payment and coupons live in the
 * shared choices, the chosen coupon's id in the cart, and the balance on the page. The footer's
 * buttons are hidden while the balance is awaited and stay so after a failure, until a retry
 * succeeds or she arrives without that payment on offer.
 */
import {
  atStep,
  CASH,
  type CartCoupon,
  cents,
  choices,
  chosenCoupon,
  couponDiscount,
  deliveryCost,
  euro,
  Failure,
  flag,
  formatCurrency,
  getComposedString,
  goodsOf,
  ialert,
  l,
  number,
  offeredPayments,
  option,
  Page,
  type Payment,
  PREPAID,
  paymentCost,
  paymentName,
  Radio,
  Radios,
  readCoupons,
  record,
  SALVA_CARRELLO,
  SelectField,
  setFooter,
  state,
  webserviceAsync,
} from 'app'

/** As the shop's configuration names them. */
const DEFAULTS: Partial<Record<string, Payment>> = {
  contrassegno: CASH,
  paypal: 'radiopagamentopaypal',
  prepagata: PREPAID,
}
const ROWS = { [CASH]: 'tr_consegna', radiopagamentopaypal: 'tr_paypal', [PREPAID]: 'tr_prepagata' }

const readBalance = record({ saldo_credito: number, syncFailed: flag })
const CREDIT_TIMEOUT_MS = 30_000

/** How she pays, and a coupon that makes it less. */
export default class OrdineCheckoutPagamenti extends Page {
  /** What is on her card, in cents. Before it is known it counts as enough. */
  credit = Number.POSITIVE_INFINITY
  isChecking = false
  hasFailed = false
  /**
   * The number of the newest check. An answer to an older one is dropped; arrive raises it as well
   * when prepaid is not offered, so that a late answer changes nothing.
   */
  private checks = 0
  /**
   * The further way of delivery at the last settling, by which settlePayment notices a change. It
   * is undefined for the courier and for a pick-up.
   */
  private method = choices.method?.alias

  override onShown() {
    atStep(this, 'payment', this.arrive)
  }

  arrive() {
    this.settlePayment()
    void this.carica_coupon_carrello()
    if (offeredPayments().includes(PREPAID)) return this.controlla_credito_prepagato()
    // It may have been offered a moment ago.
    this.checks++
    this.isChecking = this.hasFailed = false
    setFooter('payment', 'buttons')
  }

  /** Further ways of delivery have payments of their own: when she changes to one, she chooses anew. */
  private settlePayment() {
    const offered = offeredPayments()
    const method = choices.method?.alias
    // From here on the payment is either one that is offered or empty.
    if (method !== this.method || !offered.includes(choices.payment as Payment)) choices.payment = ''
    this.method = method
    // With a further way of delivery nothing is chosen for her, so the payment can stay empty.
    if (method || choices.payment) return
    // The shop's default goes first, then cash. With paypal as the default and only cash offered,
    // it is cash; with neither offered, the payment stays empty.
    const preferred = DEFAULTS[option('pagamento_default')]
    choices.payment = [preferred, CASH].find((one): one is Payment => !!one && offered.includes(one as Payment)) ?? ''
  }

  private hasCard() {
    return !!state.DATI?.codice_chiaro
  }

  /** Coupons and what the card takes off do not count: they may be gone by the time that the order is paid. */
  private isCreditEnough() {
    // Goods of 1800 and a delivery of 300 need 2100, so a balance of 2000 is too little even when
    // a coupon would bring the order below it.
    return goodsOf(state.CARRELLO) + deliveryCost(choices, state.CARRELLO) <= this.credit
  }

  private isPayable(payment: Payment) {
    return payment !== PREPAID || (this.hasCard() && this.isCreditEnough())
  }

  /**
   * Runs on arrival and as the retry after a failure. Without a card there is nothing to ask: the
   * buttons come at once, and prepaid gives way to another payment.
   */
  async controlla_credito_prepagato() {
    const check = ++this.checks
    this.hasFailed = false
    if (this.hasCard()) {
      this.isChecking = true
      setFooter('payment', 'hidden')
      const { codice_chiaro, password } = state.DATI ?? {}
      const fields = { updateTransactions: 1, email: '', card: codice_chiaro, password }
      const asked = webserviceAsync('login.php', fields, { json: true, timeout: CREDIT_TIMEOUT_MS })
      // A request that fails becomes undefined and goes the same way as an answer without content.
      const answer = await this.live(asked.catch(() => undefined))
      // A newer check, or an arrival without prepaid, has taken over and looks after the flags and
      // the footer itself.
      if (check !== this.checks) return
      this.isChecking = false
      const { saldo_credito, syncFailed } = readBalance(answer?.responseJSON)
      this.hasFailed = syncFailed || saldo_credito === undefined
      // The credit keeps its former value, and content() shows the failure with its retry.
      if (this.hasFailed) return
      this.credit = cents(saldo_credito)
    }
    setFooter('payment', 'buttons')
    // Prepaid may have been settled on before the balance was known. If it cannot pay after all,
    // the last other payment offered takes its place, or none.
    if (choices.payment !== PREPAID || this.isPayable(PREPAID)) return
    // The nearest one above it.
    choices.payment = offeredPayments().findLast(one => one !== PREPAID) ?? ''
  }

  seleziona_pagamenti(payment: Payment) {
    if (payment === PREPAID && !this.hasCard()) return ialert(l.no_card_to_pay, { title: 'CARD' })
    // A refused tap leaves the payment that was chosen before.
    if (payment === PREPAID && !this.isCreditEnough())
      return ialert(l.alert_credito_prepagato_insufficiente, { title: 'CARD' })
    choices.payment = payment
  }

  /** Without an answer, the coupons that she has seen stay. */
  async carica_coupon_carrello() {
    const asked = webserviceAsync('carrello_coupon.php', {}, { json: true })
    const answer = await this.live(asked.catch(() => undefined))
    const { message, coupon } = readCoupons(answer?.responseJSON)
    if (message !== 'ok') return
    choices.coupons = coupon
    // A set id that finds no coupon is emptied and not replaced. With no id, or with a coupon that
    // has lost its worth, the first worthy one in the list is taken, or none.
    const chosen = chosenCoupon(choices, state.CARRELLO)
    // One that is no longer offered is no choice, nor is one that has lost its worth with what has left the cart.
    if (this.coupon && !chosen) this.coupon = ''
    else if (!chosen || !this.isWorth(chosen)) this.coupon = choices.coupons.find(this.isWorth)?.id ?? ''
  }

  /** Nor does anybody want one that takes off more than there is. */
  private isWorth(coupon: CartCoupon) {
    // With goods of 1000, a coupon that takes off 1000 will do; one of 1200 or of 0 will not.
    const off = couponDiscount(coupon, state.CARRELLO)
    return off > 0 && off <= goodsOf(state.CARRELLO)
  }

  /**
   * The select is bound to this pair by the name "coupon", so her pick goes straight into the cart
   * and is saved without being waited for.
   */
  get coupon() {
    return state.CARRELLO.coupon ?? ''
  }
  set coupon(id: string) {
    state.CARRELLO.coupon = id
    void SALVA_CARRELLO()
  }

  coupons() {
    const { coupons } = choices
    if (!coupons.length) return
    const chosen = chosenCoupon(choices, state.CARRELLO)
    // A chosen coupon that takes off 0 is shown with the minimum that it asks for, in place of a
    // discount.
    const off = chosen ? couponDiscount(chosen, state.CARRELLO) : 0
    return (
      <section class="coupons">
        <h3>{l.coupon_discount}</h3>
        <SelectField
          view={this}
          name="coupon"
          id="carrello_coupon_select"
          label={l.choose_coupon}
          options={[['', l.no_coupon], ...coupons.map(({ id, nome }) => [id, nome] as const)]}
        />
        {off > 0 && (
          <p class="off" role="status">
            - {euro(off)}
          </p>
        )}
        {chosen && !off && (
          <p class="lack" role="status">
            {getComposedString(l.coupon_minimum, formatCurrency(chosen.spesa_minima))}
          </p>
        )}
      </section>
    )
  }

  private noteOf(payment: Payment): string | undefined {
    // A copy with this row's payment, so that the cost is that of the row and not of the payment
    // chosen now.
    const cost = paymentCost({ ...choices, payment })
    if (cost) return `(${l.costo_aggiuntivo}: ${euro(cost)})`
    if (payment !== PREPAID) return undefined
    if (!this.hasCard()) return `(${l.nessuna_card})`
    // Still infinite means that no balance has come, so there is no amount to show.
    if (!Number.isFinite(this.credit)) return undefined
    return `(${this.isCreditEnough() ? l.credito_disponibile : l.credito_insufficiente}: ${euro(this.credit)})`
  }

  content() {
    if (this.hasFailed) return <Failure reason={{ message: l.cannot_load }} retry={this.controlla_credito_prepagato} />
    if (this.isChecking) return <div class="preloader" role="status" aria-label={l.caricamento_in_corso} />
    return (
      <div class="purchase-payment">
        {this.coupons()}
        <Radios title={l.metodo_di_pagamento}>
          <h3>{l.metodo_di_pagamento}</h3>
          {offeredPayments().map(payment => (
            <div id={ROWS[payment]} key={payment} class={{ lacking: !this.isPayable(payment) }}>
              <Radio
                id={payment}
                isChosen={choices.payment === payment}
                choose={() => this.seleziona_pagamenti(payment)}
                note={this.noteOf(payment)}
              >
                {paymentName(payment)}
              </Radio>
            </div>
          ))}
        </Radios>
      </div>
    )
  }
}
