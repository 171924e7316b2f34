import {
  addToList,
  apri,
  area2titolo,
  askForOperator,
  CouponFront,
  dropFromList,
  iconfirmPromise,
  isOn,
  l,
  listOption,
  Markup,
  type OwnCouponDetail,
  OwnCouponPage,
  Pulsante,
  perhapsUsed,
  signInFirst,
  state,
  TillCode,
  useCoupon,
} from 'app'

const NOT_CHECKED = 'Connessione a internet assente...\nControllare di essere connessi e riprovare.'

/** A coupon of the customer's: she shows it at the till, where it is used once. */
export default class CouponNewAssegnatiDettaglio extends OwnCouponPage<'categoria' | 'davetrina'> {
  service = 'coupon_new.php'
  /** She has asked for its use, and nobody knows what has become of that. */
  isInDoubt = false

  protected override async read() {
    this.isInDoubt = (await this.live(perhapsUsed())).includes(this.request.id ?? '')
    await super.read()
  }

  protected override async take(coupon: OwnCouponDetail | null) {
    // Also when she leaves at once: an old coupon must not look like a new one at the till.
    const listed = coupon && (coupon.bruciato || coupon.scaduto ? dropFromList(coupon.id) : addToList(coupon))
    await super.take(coupon)
    await this.live(Promise.resolve(listed))
  }

  async use(coupon: OwnCouponDetail) {
    if (!this.isInTime(coupon)) return
    if (coupon.login_obbligatorio && !state.LOGIN) return signInFirst()
    const question = state.GRUPPO?.mess_conferma_coupon
    if (question && !(await this.live(iconfirmPromise(question)))) return
    const codice = isOn('coupon_codice_operatore') ? await this.live(askForOperator(NOT_CHECKED)) : ''
    if (codice === undefined) return
    if (!(await useCoupon({ coupon, codice, page: this, open: this.openUsed }))) await this.refresh()
  }

  /** The list that she came from, where the used ones are. */
  openUsed() {
    const { davetrina, categoria = '' } = this.request
    const [page, tab] =
      davetrina === '1'
        ? (['coupon_new_redirect.html', 2] as const)
        : (['coupon_new_assegnati_redirect.html', 1] as const)
    const tile = listOption<{ url?: string; descrizione?: string }>('collegamenti_home_loggato').find(
      ({ url }) => url === page,
    )
    return apri(`${page}?pag=${tab}&id=${encodeURIComponent(categoria)}`, tile?.descrizione ?? area2titolo(page))
  }

  protected drawCoupon(coupon: OwnCouponDetail) {
    return [
      <TillCode coupon={coupon} kind={coupon.cou_tipo_code} isOver={this.isOver(coupon)} />,
      <CouponFront coupon={coupon} />,
    ]
  }

  protected panel(coupon: OwnCouponDetail) {
    const ended = this.endText(coupon)
    if (ended || !coupon.bruciabile) return this.status(ended)
    return [
      this.isInDoubt ? this.status(l.coupon_perhaps_used) : this.countdown(coupon.timestamp_scadenza),
      <Pulsante azione={this.action(() => this.use(coupon))}>
        <Markup tag="span" text={state.GRUPPO?.mess_text_usa || l.coupon_use} />
      </Pulsante>,
    ]
  }
}
