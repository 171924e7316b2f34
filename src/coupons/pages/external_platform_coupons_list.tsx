/*
 * Loads the customer's coupons from another platform and draws each with its picture and remaining
 * time, without any action on it. onShown fills the list that content draws.
 */
import { type Known, l, list, Nothing, OutsideCoupon, Page, record, text, words, zeltoServerGet } from 'app'

const readCoupon = record({ nome: text, tempo: words, img: record({ src: text }) })
type Coupon = Known<typeof readCoupon>
const readAnswer = record({ list: list(readCoupon) })

/** The coupons that the customer has on another platform: here they can only be looked at. */
export default class ExternalPlatFormCouponsList extends Page {
  /**
   * Undefined until the answer has been read, and then nothing is drawn; an empty list draws the
   * notice instead.
   */
  coupons?: Coupon[]

  override async onShown() {
    const { data } = await this.load(zeltoServerGet('out/coupons/assigned'))
    this.coupons = readAnswer(data).list
  }

  getTime({ tempo }: Coupon) {
    // An empty tempo is shown as an expired coupon.
    return tempo ? `${l.tempo_rimasto}: ${tempo}` : l.coupon_scaduto
  }

  content() {
    if (!this.coupons) return undefined
    if (!this.coupons.length) return <Nothing text={l.nessun_coupon} />
    return (
      <div class="coupon-grid">
        {this.coupons.map(coupon => (
          <OutsideCoupon nome={coupon.nome} picture={coupon.img} time={this.getTime(coupon)} />
        ))}
      </div>
    )
  }
}
