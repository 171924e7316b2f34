/*
 * Shows the offers of one category, with a list for each of its pages. onShown first makes sure of
 * the pages, through readPages if none are kept, and then hands showLists one entry per page,
 * adding the customer's own coupons when there is just one.
 */
import {
  apri,
  apri_briciola,
  CouponLists,
  checkIfAppCanUseAndShowMessage,
  type Known,
  kept,
  l,
  list,
  offerRow,
  ownTabs,
  parseJson,
  record,
  state,
  text,
  webserviceAsync,
} from 'app'

const readCategory = record({ pagine: list(record({ id: text, titolo: text })) })

/** The offers of a category. Where they fill one page only, the customer's own coupons stand beside them. */
export default class CouponNew extends CouponLists<'id'> {
  override look = 'coupon-lists alone'
  category = kept('category', (): Partial<Known<typeof readCategory>> => ({}))

  async readPages() {
    const fields = { tipo: 'categoria', categoria: this.request.id }
    const answer = await this.load(webserviceAsync('coupon_new.php', fields))
    // Of a category that is no more nothing is answered.
    const category = parseJson(answer.responseText || '{}')
    // Throwing here leaves category.pagine unset, so the next showing asks again.
    if (typeof category !== 'object') throw answer
    return readCategory(category).pagine
  }

  override async onShown() {
    if (!checkIfAppCanUseAndShowMessage('coupons_area', apri_briciola)) return
    // Pages that are already kept are not asked for again.
    this.category.pagine ??= await this.readPages()
    // A page without an id cannot be asked for, and must not count for isSingle either.
    const pages = this.category.pagine.filter(({ id }) => id)
    const isSingle = pages.length === 1
    // The text in more is empty or ends with "&", because id follows it directly: category 7 with
    // "davetrina=1&" and coupon 42 gives ?categoria=7&davetrina=1&id=42.
    const open = (page: string, more: string) => (id: string) =>
      apri(
        `${page}.html?categoria=${encodeURIComponent(this.request.id ?? '')}&${more}id=${encodeURIComponent(id)}`,
        l.dettaglio,
      )
    const offer = offerRow(open('coupon_new_dettaglio', isSingle ? 'single_item_mode=1&' : ''))
    this.showLists('coupon_new.php', [
      ...pages.map(({ id, titolo }) => ({ title: titolo, fields: { tipo: 'pagina', pagina: id }, ...offer })),
      ...(isSingle
        ? ownTabs(
            state.GRUPPO?.mess_text_ottenuti || l.imieicoupon,
            open('coupon_new_assegnati_dettaglio', 'davetrina=1&'),
          )
        : []),
    ])
  }
}
