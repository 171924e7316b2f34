import {
  addToList,
  apri,
  area2titolo,
  askForOperator,
  type CouponAnswer,
  CouponFront,
  capitalize,
  data_ita,
  getDateString,
  iconfirmPromise,
  isOn,
  l,
  listOption,
  Markup,
  noteUse,
  type OwnCouponDetail,
  OwnCouponPage,
  Pulsante,
  signInFirst,
  state,
  success_text,
  TillCode,
  usesHere,
} from 'app'

const NOT_CHECKED = 'Connessione a internet assente...\nControllare di essere connessi e riprovare.'

/** A coupon of the customer's: she shows it at the till, where it is used once. */
export default class CouponNewAssegnatiDettaglio extends OwnCouponPage<'categoria' | 'davetrina'> {
  service = 'coupon_new.php'
  private hasSent = false

  protected override async open() {
    const { id = '' } = this.request
    const uses = await this.live(usesHere())
    this.isInDoubt ||= uses[id] === 'asked'
    await super.open()
  }

  protected override async take(coupon: OwnCouponDetail | null) {
    await super.take(coupon)
    if (!coupon) return
    if (coupon.bruciato || coupon.scaduto) return noteUse(coupon.id, 'used')
    // What was sent from here may still be on its way.
    if (!this.hasSent) await noteUse(coupon.id)
    await this.live(addToList(coupon))
  }

  async use(coupon: OwnCouponDetail) {
    const { id, login_obbligatorio } = coupon
    if (!this.isInTime(coupon)) return
    if (login_obbligatorio && !state.LOGIN) return signInFirst()
    const question = state.GRUPPO?.mess_conferma_coupon
    if (question && !(await this.live(iconfirmPromise(question)))) return
    const codice = isOn('coupon_codice_operatore') ? await this.live(askForOperator(NOT_CHECKED)) : ''
    if (codice !== undefined) await this.send('coupon_new_usa.php', { coupon: id, codice }, l.coupon_err2)
  }

  protected override noteSent() {
    this.hasSent = true
    return noteUse(this.request.id ?? '', 'asked')
  }

  protected override noteRefused({ message }: CouponAnswer) {
    this.hasSent = false
    if (message === 'no_coupon') this.coupon = null
    return noteUse(this.request.id ?? '')
  }

  protected override isDone({ bruciato }: OwnCouponDetail) {
    return !!bruciato
  }

  protected override doubt() {
    return l.coupon_perhaps_used
  }

  protected override async finish() {
    const { coupon } = this
    if (coupon) await this.take({ ...coupon, bruciato: coupon.bruciato || data_ita(getDateString()) })
    success_text(state.GRUPPO?.mess_coupon_usato || capitalize(l.coupon_used), { onContinue: this.openUsed })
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
      this.countdown(coupon.timestamp_scadenza),
      <Pulsante azione={this.action(() => this.use(coupon))}>
        <Markup tag="span" text={state.GRUPPO?.mess_text_usa || l.coupon_use} />
      </Pulsante>,
    ]
  }
}
