import {
  type CouponDetail,
  CouponFront,
  capitalize,
  dati_cliente_online,
  l,
  needsSignIn,
  OfferPage,
  Pulsante,
  signInFirst,
  state,
  success_text,
} from 'app'

/** An offer of the shop that one tap brings, as older links open it. */
export default class CouponDettaglio extends OfferPage<'categoria'> {
  async obtain(coupon: CouponDetail) {
    if (!this.isInTime(coupon)) return
    if (needsSignIn(coupon)) return signInFirst({ text: l.coupon_need_login })
    await this.send('coupon_new_ottieni.php', { couponUuid: coupon.uuid }, l.coupon_err)
  }

  protected override finish() {
    void dati_cliente_online()
    success_text(state.GRUPPO?.mess_coupon_ottenuto || l.coupon_yours)
  }

  protected drawCoupon(coupon: CouponDetail) {
    const { qnt = 'infiniti' } = coupon
    const left = { infiniti: '', 0: l.esaurito }[qnt] ?? l.disponibilita_limitata
    return <CouponFront coupon={coupon} left={left} />
  }

  protected panel(coupon: CouponDetail) {
    const { qnt, timestamp_scadenza } = coupon
    if (qnt === '0') return undefined
    return [
      this.countdown(timestamp_scadenza, { days: l.giorni, over: 'scaduto' }),
      <Pulsante azione={this.action(() => this.obtain(coupon))}>{capitalize(l.ottieni)}</Pulsante>,
    ]
  }
}
