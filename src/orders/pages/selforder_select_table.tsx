/*
 * Draws nothing itself: it sets the title and passes the link's storeId and guid on to
 * SelectTableModal, which does the work.
 */
import { l, Page, redirectToNavigationService, SelectTableModal, state } from 'app'

/** A table's link leads here. */
export default class SelectTable extends Page<'storeId' | 'guid' | 'placeholder'> {
  override onShown() {
    state.ultimo_titolo = l.select_table
    const { storeId, guid } = this.request
    return redirectToNavigationService(SelectTableModal, { storeId, guid })
  }
  content() {
    return undefined
  }
}
