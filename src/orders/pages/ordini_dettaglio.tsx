/*
 * Sends an order's id on to `purchase.html` or, with `useNewSelforderUx` on, to the detail modal.
 */
import { l, option, Page, redirect, redirectToNavigationService, SelforderOrderDetailModal, state } from 'app'

/** One order, by its id; `ultimo_ordine` is the latest. */
export default class OrderDetail extends Page<'id'> {
  override onShown() {
    const { id = '' } = this.request
    if (!option('useNewSelforderUx')) return this.load(redirect(`purchase.html?id=${encodeURIComponent(id)}`))
    // The title is set before the redirect, which carries only the id.
    state.ultimo_titolo = l.dettagli
    return redirectToNavigationService(SelforderOrderDetailModal, { id: this.request.id })
  }
  content() {
    return undefined
  }
}
