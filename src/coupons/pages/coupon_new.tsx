import {
  apri,
  apri_briciola,
  CouponLists,
  checkIfAppCanUseAndShowMessage,
  kept,
  l,
  offerRow,
  ownTabs,
  parseJson,
  state,
  webserviceAsync,
} from 'app'

type Category = { pagine?: { id: string; titolo: string }[] }

/** The offers of a category. Where they fill one page only, the customer's own coupons stand beside them. */
export default class CouponNew extends CouponLists<'id'> {
  override look = 'coupon-lists alone'
  category = kept('category', (): Category => ({}))

  async readPages() {
    const fields = { tipo: 'categoria', categoria: this.request.id }
    const answer = await this.load(webserviceAsync('coupon_new.php', fields))
    // Of a category that is no more nothing is answered.
    const category = parseJson<Category>(answer.responseText || '{}')
    if (!category) throw answer
    return category.pagine ?? []
  }

  override async onShown() {
    if (!checkIfAppCanUseAndShowMessage('coupons_area', apri_briciola)) return
    this.category.pagine ??= await this.readPages()
    const pages = this.category.pagine.filter(({ id }) => id)
    const isSingle = pages.length === 1
    const open = (page: string, more: string) => (id: string) =>
      apri(
        `${page}.html?categoria=${encodeURIComponent(this.request.id ?? '')}&${more}id=${encodeURIComponent(id)}`,
        l.dettaglio,
      )
    const offer = offerRow(open('coupon_new_dettaglio', isSingle ? 'single_item_mode=1&' : ''))
    this.showLists('coupon_new.php', [
      ...pages.map(({ id, titolo }) => ({ title: titolo, fields: { tipo: 'pagina', pagina: id }, row: offer })),
      ...(isSingle
        ? ownTabs(
            state.GRUPPO?.mess_text_ottenuti || l.imieicoupon,
            open('coupon_new_assegnati_dettaglio', 'davetrina=1&'),
          )
        : []),
    ])
  }
}
