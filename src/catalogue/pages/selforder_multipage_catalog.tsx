/*
 * Shows the categories handed over in the request object and decides where the tapped one leads. A
 * category without dishes opens this same page again with its subcategories; one with dishes opens
 * the catalogue page with that single category in it. Deeper levels are marked as poppable, and
 * those marks let the history be shortened before the dishes open. Where several showcases are
 * handed over, the customer can also switch to another catalogue.
 */
import {
  apri,
  type CatalogueCategory,
  CategoryRow,
  type Id,
  l,
  OptionsPopupModal,
  openPage,
  Page,
  sameId,
  state,
} from 'app'
import { markRaw, toRaw } from 'vue'

type Handed = {
  categories: CatalogueCategory[]
  /** Of a deeper level: the way back from its dishes skips it. */
  isPoppable: boolean
  categoriesMenuMode?: string
  goBackOnProductAdd?: boolean
  /** On the first level, the catalogues that she can switch to, and the page that shows them. */
  showcases?: { id: Id; description: string }[]
  showcaseId?: Id
  showcasePageUrl?: string
}

/** One level of a catalogue that is walked category by category. */
export default class SelforderCategoryList extends Page<never, Handed> {
  override needsCart = true

  private openCategory(category: CatalogueCategory) {
    const { categoriesMenuMode, goBackOnProductAdd } = this.requestObject
    const { nome, categories, hasProducts } = toRaw(category)
    if (!hasProducts)
      return apri('selforder_multipage_catalog.html', nome, {
        force: true,
        requestObject: { categories, isPoppable: true, categoriesMenuMode, goBackOnProductAdd },
      })
    // Looks at the end of the history only, so it runs before apri can add to it.
    this.cleanHistory()
    return apri(`selforder_catalog.html${categoriesMenuMode ? '?categoriesMenuMode=1' : ''}`, nome, {
      force: true,
      requestObject: {
        catalog: markRaw({ categorie: [toRaw(category)] }),
        doublePop: !!goBackOnProductAdd,
        goBackOnProductAdd,
      },
    })
  }

  /** Back from the dishes leads to the first level. */
  private cleanHistory() {
    // Only the unbroken run at the end goes: first level, poppable, poppable becomes first level.
    // Object() lets a null requestObject count as not poppable.
    const isPoppable = (entry?: object) => !!entry && 'requestObject' in entry && Object(entry.requestObject).isPoppable
    while (isPoppable(state.CRONOLOGIA.at(-1))) state.CRONOLOGIA.pop()
  }

  private async handleCatalogSwitcherClick() {
    const { showcases: rows = [], showcaseId, showcasePageUrl = '' } = this.requestObject
    const chosen = await this.live(new OptionsPopupModal({ rows }, { title: l.change_showcase }).ask())
    if (!chosen || sameId(chosen.id, showcaseId)) return
    // Swaps just the value: ?catalogId=3&a=1 becomes ?catalogId=8&a=1 for showcase 8. A url
    // without catalogId stays as it is.
    const url = showcasePageUrl.replace(/(?<=[?&]catalogId=)[^&]*/, () => encodeURIComponent(chosen.id))
    await openPage({ url, redirectMode: true, transition_direction: 'no' })
  }

  content() {
    const { categories = [], showcases = [], showcaseId } = this.requestObject
    return (
      <div class="catalogue-tree">
        {showcases.length > 1 && (
          <header class="catalogue-heading">
            <button type="button" id="catalogSwitcherLabel" onClick={this.handleCatalogSwitcherClick}>
              {showcases.find(({ id }) => sameId(id, showcaseId))?.description} <i class="fa fa-angle-down" />
            </button>
          </header>
        )}
        {categories.map(category => (
          <CategoryRow category={category} open={() => this.openCategory(category)} />
        ))}
      </div>
    )
  }
}
