import type { FunctionalComponent, VNodeChild } from 'vue'
import type { CatalogueProduct, Id } from '../cart/types'
import { l } from '../kernel/texts'
import { isFilteredOut } from './allergens'
import { DishCard } from './dishCard'

/** Whether a dish is what was searched for, in lower case. */
export const isFound = ({ nome = '', descrizione = '' }: CatalogueProduct, text: string) =>
  !text || nome.toLowerCase().includes(text) || descrizione.toLowerCase().includes(text)

type Section = {
  /** The end of its element's id. */
  id: Id
  title?: string | false
  products: CatalogueProduct[]
  searched: string
  /** Of a long list only the first dishes are there at once. */
  drawn?: number
  onOpen(product: CatalogueProduct, card: HTMLElement): unknown
  /** How many of a dish are chosen, where the cart does not tell it. */
  countOf?(id: Id): number
  /** What stands under a dish. */
  under?(product: CatalogueProduct): VNodeChild
}

/** The dishes of one category, as far as they are searched for and nothing in them is kept out. */
export const DishSection: FunctionalComponent<Section> = props => {
  const { id, title, products, searched, drawn, onOpen, countOf, under } = props
  const found = products.filter(product => isFound(product, searched))
  const shown = new Set(found.filter(({ allergens }) => !isFilteredOut(allergens)))
  return (
    <section
      id={`category-container${id}`}
      class="catalogue-category"
      style={{ '--dishes': products.length }}
      hidden={!!searched && !found.length}
    >
      {title && <h2>{title}</h2>}
      {found.length > 0 && !shown.size && <p>{l.all_filtered_out}</p>}
      <div class="dishes">
        {products.slice(0, drawn).flatMap(product => [
          <div key={product.id} class={`product${product.id}`} hidden={!shown.has(product)}>
            <DishCard product={product} onOpen={onOpen} countOf={countOf} />
          </div>,
          ...(shown.has(product) && under ? [under(product)] : []),
        ])}
      </div>
    </section>
  )
}
DishSection.props = ['id', 'title', 'products', 'searched', 'drawn', 'onOpen', 'countOf', 'under']
