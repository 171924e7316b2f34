/*
 * Draws an offer with a word on what is left and, unless it is sold out, a countdown and a button.
 * The button runs obtain, which checks time and sign-in before it asks for the coupon the free
 * way, and refreshes the page when none was got.
 */
import {
  type CouponDetail,
  CouponFront,
  capitalize,
  carica_home,
  getCoupon,
  l,
  needsSignIn,
  OfferPage,
  Pulsante,
  signInFirst,
} from 'app'

/** An offer of the shop that one tap brings, as older links open it. */
export default class CouponDettaglio extends OfferPage<'categoria'> {
  async obtain(coupon: CouponDetail) {
    if (!this.isInTime(coupon)) return
    if (needsSignIn(coupon)) return signInFirst({ text: l.coupon_need_login })
    const goHome = () => carica_home()
    const got = await getCoupon({ coupon, way: 'free', page: this, open: goHome, failure: l.coupon_err })
    if (!got) await this.refresh()
  }

  protected drawCoupon(coupon: CouponDetail) {
    const { qnt } = coupon
    // "infiniti" gives an empty text, which ?? keeps; "0" gives sold out; "7" is no key here and
    // so counts as limited.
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
