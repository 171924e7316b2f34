import { apri_remoto, CouponLists, l, ownTabs } from 'app'

/** The coupons of the customer: those that she can use, and those that she has used. */
export default class CouponNewAssegnati extends CouponLists {
  override onShown() {
    const open = (id: string) =>
      apri_remoto(`coupon_new_assegnati_dettaglio.html?id=${encodeURIComponent(id)}`, l.dettaglio)
    this.showLists('coupon_new.php', ownTabs(l.disponibili, open))
  }
}
