import { apri_remoto, CouponLists, l, offerRow, usedTab } from 'app'

const open = (page: string) => (id: string) => apri_remoto(`${page}.html?id=${encodeURIComponent(id)}`, l.dettaglio)

/** What the shops of the circle offer to each other's customers, and what she has used of it. */
export default class CouponGlobali extends CouponLists {
  override look = 'coupon-lists alone global-coupon'
  override onShown() {
    this.showLists('coupon_globali.php', [
      { title: l.disponibili, fields: { tipo: 'disponibili' }, ...offerRow(open('coupon_globali_dettaglio')) },
      usedTab('usati', open('coupon_globali_usati_dettaglio')),
    ])
  }
}
