/*
 * Shows two buttons that both open selforder_catalog.html for the requested catalogue and differ
 * only in whether categoriesMenuMode=1 goes along.
 */
import { apri, l, Page, state } from 'app'

/** A whole menu, or single dishes? */
export default class MenuChoice extends Page<'catalogId'> {
  override needsCart = true

  /**
   * The mode is put in front of catalogId as it stands, so it has to be empty or end in an
   * ampersand.
   */
  private open(mode: string) {
    const catalogId = encodeURIComponent(this.request.catalogId ?? '')
    return apri(`selforder_catalog.html?${mode}catalogId=${catalogId}`, state.ultimo_titolo, {
      requestObject: { isPoppable: true },
    })
  }

  content() {
    return (
      <div class="catalogue-choice no_scroll_h">
        <button type="button" class="scheda" onClick={() => this.open('categoriesMenuMode=1&')}>
          <img src="images/menu.svg" alt="" />
          {l.selforder_menu_choice_menu}
        </button>
        <button type="button" class="scheda" onClick={() => this.open('')}>
          <img src="images/dish.svg" alt="" />
          {l.selforder_menu_choice_dish}
        </button>
      </div>
    )
  }
}
