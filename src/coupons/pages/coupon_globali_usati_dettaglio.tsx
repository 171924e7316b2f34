import { CouponFront, l, type OwnCouponDetail, OwnCouponPage, TillCode } from 'app'
import type { VNode } from 'vue'

/** After a code was typed, the bars under the page come back so late. */
const BARS_MS = 500

/** A coupon of another shop that the customer has used here, to be shown there. */
export default class CouponGlobaliUsatiDettaglio extends OwnCouponPage {
  service = 'coupon_globali.php'

  /** The code is what she has come for, and stands below all the rest. */
  showDetails({ el }: VNode) {
    const show = () => (el as HTMLElement).scrollIntoView({ block: 'nearest' })
    requestAnimationFrame(show)
    this.after(BARS_MS, show)
  }

  protected drawCoupon(coupon: OwnCouponDetail) {
    return [
      <CouponFront coupon={coupon} />,
      <section class="coupon-details" {...{ onVnodeMounted: this.showDetails }}>
        <h2 class="titoli">{l.dettagli}</h2>
        <TillCode coupon={coupon} kind="barcode" isOver={this.isOver(coupon)} />
      </section>,
    ]
  }

  protected panel(coupon: OwnCouponDetail) {
    return this.status(this.endText(coupon))
  }
}
