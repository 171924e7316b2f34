import { Page, redirect, state } from 'app'

/** The catalogue of a store that begins with whole menus. */
export default class ForceMenu extends Page<'catalogId'> {
  override onShown() {
    const catalogId = encodeURIComponent(this.request.catalogId ?? '')
    return redirect(`selforder_catalog.html?categoriesMenuMode=1&catalogId=${catalogId}`, state.ultimo_titolo)
  }
  content() {
    return undefined
  }
}
