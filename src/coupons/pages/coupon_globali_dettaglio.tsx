import {
  askForOperator,
  type CouponDetail,
  CouponFront,
  capitalize,
  codeFor,
  forget,
  iconfirmPromise,
  isOn,
  l,
  Markup,
  needsSignIn,
  OfferPage,
  openElsewhere,
  Pulsante,
  signInFirst,
  state,
  useElsewhere,
} from 'app'

/** An offer of another shop: who uses it gets the code to show there. */
export default class CouponGlobaliDettaglio extends OfferPage<'login_redirect'> {
  override service = 'coupon_globali.php'

  async use(coupon: CouponDetail) {
    const { id } = coupon
    if (!this.isInTime(coupon)) return
    if (needsSignIn(coupon)) return signInFirst()
    const question = state.GRUPPO?.mess_conferma_coupon
    if (question && !(await this.live(iconfirmPromise(question)))) return
    const codice = await this.live(
      isOn('coupon_codice_operatore') ? askForOperator() : codeFor(coupon, { coupon: id }, this.live),
    )
    if (codice === undefined) return
    // The server knows that an operator has just been here: her own code goes no further.
    const sent = isOn('coupon_codice_operatore') ? '' : codice
    if (!(await useElsewhere({ coupon, codice: sent, page: this, open: this.openCode }))) await this.refresh()
  }

  /** Back does not lead to an offer that she has used. */
  private openCode(id?: string) {
    const own = state.CRONOLOGIA.at(-1)
    if (own) forget(own)
    return openElsewhere(id)
  }

  protected drawCoupon(coupon: CouponDetail) {
    return (
      <div class="global-coupon">
        <CouponFront coupon={coupon} stato={coupon.stato} />
      </div>
    )
  }

  protected panel(coupon: CouponDetail) {
    const { stato, timestamp_scadenza } = coupon
    if (stato !== 'disponibile')
      return this.status(this.endText(coupon) || (stato === 'esaurito' ? capitalize(l.esaurito) : ''))
    return [
      this.countdown(timestamp_scadenza),
      <Pulsante azione={this.action(() => this.use(coupon))}>
        <Markup tag="span" text={state.GRUPPO?.mess_text_usa || l.coupon_use} />
      </Pulsante>,
    ]
  }
}
