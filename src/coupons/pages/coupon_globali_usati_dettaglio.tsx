import { CouponFront, type OwnCouponDetail, OwnCouponPage, TillCode } from 'app'

/** A coupon of another shop that the customer has used here, to be shown there. */
export default class CouponGlobaliUsatiDettaglio extends OwnCouponPage {
  service = 'coupon_globali.php'

  protected drawCoupon(coupon: OwnCouponDetail) {
    return [<CouponFront coupon={coupon} />, <TillCode coupon={coupon} kind="barcode" isOver={this.isOver(coupon)} />]
  }

  protected panel(coupon: OwnCouponDetail) {
    return this.status(this.endText(coupon))
  }
}
