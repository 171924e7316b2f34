import { l, Page, redirectToNavigationService, SelforderOrderDetailModal, state } from 'app'

/** One order, by its id; `ultimo_ordine` is the latest. */
export default class OrderDetail extends Page<'id'> {
  override onShown() {
    state.ultimo_titolo = l.dettagli
    return redirectToNavigationService(SelforderOrderDetailModal, { id: this.request.id })
  }
  content() {
    return undefined
  }
}
