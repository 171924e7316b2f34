import type { FunctionalComponent } from 'vue'
import type { CatalogueCategory } from '../cart/types'
import { nocache } from '../kernel/http'
import { ModalView } from '../nav/modal'

/** A category that leads on to others, or to its dishes. */
export const CategoryRow: FunctionalComponent<{ category: CatalogueCategory; open(): unknown }> = ({
  category: { image, nome },
  open,
}) => (
  <button type="button" class="scheda" onClick={open}>
    {image && <img src={nocache(image, 1)} alt="" />}
    <b>{nome}</b>
    <i class="fa fa-angle-right" />
  </button>
)
CategoryRow.props = ['category', 'open']

type ListParams = { categories: CatalogueCategory[]; confirmCallback(category: CatalogueCategory): unknown }

/** Lets her choose a category, for pages of the server. */
export class SelforderCategoryListModal extends ModalView<ListParams> {
  content() {
    const { categories, confirmCallback } = this.params
    return (
      <div class="catalogue-tree">
        {categories.map(category => (
          <CategoryRow category={category} open={() => confirmCallback(category)} />
        ))}
      </div>
    )
  }
}
