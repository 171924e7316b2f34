import { l, Nothing, OutsideCoupon, Page, zeltoServerGet } from 'app'

type Coupon = { nome: string; tempo?: string; img?: { src: string } }

/** The coupons that the customer has on another platform: here they can only be looked at. */
export default class ExternalPlatFormCouponsList extends Page {
  coupons?: Coupon[]

  override async onShown() {
    const { data } = await this.load(zeltoServerGet<{ list?: Coupon[] }>('out/coupons/assigned'))
    this.coupons = data.list ?? []
  }

  getTime({ tempo }: Coupon) {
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
