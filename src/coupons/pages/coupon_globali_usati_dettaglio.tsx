import { CouponFront, l, type OwnCouponDetail, OwnCouponPage, TillCode } from 'app'
import type { VNode } from 'vue'

/** The code is what she has come for, and stands below all the rest. The bars under the page take their room first. */
const showDetails = ({ el }: VNode) =>
  requestAnimationFrame(() => (el as HTMLElement).scrollIntoView({ block: 'nearest' }))

/** A coupon of another shop that the customer has used here, to be shown there. */
export default class CouponGlobaliUsatiDettaglio extends OwnCouponPage {
  service = 'coupon_globali.php'

  protected drawCoupon(coupon: OwnCouponDetail) {
    return [
      <CouponFront coupon={coupon} />,
      <section class="coupon-details" {...{ onVnodeMounted: showDetails }}>
        <h2 class="titoli">{l.dettagli}</h2>
        <TillCode coupon={coupon} kind="barcode" isOver={this.isOver(coupon)} />
      </section>,
    ]
  }

  protected panel(coupon: OwnCouponDetail) {
    return this.status(this.endText(coupon))
  }
}
