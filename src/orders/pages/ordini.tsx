import { option, Page, redirect, redirectToNavigationService, SelforderOrdersListModal } from 'app'

/** The customer's orders, or the one that a push is about. */
export default class Orders extends Page<'push_id_ordine'> {
  override onShown() {
    const { push_id_ordine: id } = this.request
    if (id) return redirect(`ordini_dettaglio.html?id=${encodeURIComponent(id)}`, `ORDINE ${id}`)
    if (option('useNewSelforderUx')) return redirectToNavigationService(SelforderOrdersListModal)
    return this.load(redirect('purchases.html'))
  }
  content() {
    return undefined
  }
}
