import { state } from '../kernel/state'
import { getComposedString, l } from '../kernel/texts'
import { PopupModalView } from '../nav/modal'
import '../shop/filter'
import type { AllergenEntry } from '../shop/filter'
import { PopupHeading } from '../widgets/options'

/** Whether something holds an allergen that the customer keeps out of her order. */
export const isFilteredOut = (allergens: number[]) => allergens.some(id => state.ALLERGEN_FILTER.includes(id))

/** What can be kept out, as a catalogue or a dish tells it. Nothing is taken away: it may be kept out already. */
export function offerAllergens(entries: AllergenEntry[] = []) {
  const offered = new Map(state.ALLERGEN_FILTERS?.map(entry => [entry.id, entry]))
  for (const entry of entries) offered.set(entry.id, entry)
  if (offered.size) state.ALLERGEN_FILTERS = [...offered.values()]
}

/** Asks which allergens to keep out. Closing it in any way applies what is selected. */
class SelforderCatalogFilterPopupModal extends PopupModalView<object, number[]> {
  filterList = state.ALLERGEN_FILTER

  toggleFilter({ id }: AllergenEntry) {
    this.filterList = this.filterList.includes(id)
      ? this.filterList.filter(one => one !== id)
      : [...this.filterList, id]
  }

  override closePopup() {
    return this.leave(this.filterList)
  }

  removeAppliedFilters() {
    this.filterList = []
    return this.closePopup()
  }

  tile(entry: AllergenEntry) {
    const selected = this.filterList.includes(entry.id)
    return (
      <button type="button" class={{ selected }} aria-pressed={selected} onClick={() => this.toggleFilter(entry)}>
        <span class="allergen">
          <i class={entry.icon} />
        </span>
        {getComposedString(l.no_allergen, entry.content)}
      </button>
    )
  }

  content() {
    return (
      <>
        <PopupHeading title={l.allergens} close={this.options.hideCloseButton ? undefined : this.closePopup} />
        <div class="allergen-list">{state.ALLERGEN_FILTERS?.map(this.tile)}</div>
        <p class="allergens-applied">
          <button
            type="button"
            class="text-button"
            style={{ visibility: this.filterList.length ? 'visible' : 'hidden' }}
            onClick={this.removeAppliedFilters}
          >
            {l.remove_applied_filters}
          </button>
        </p>
        <div class="allergens-apply">
          <button type="button" class="pulsante" onClick={this.closePopup}>
            {l.apply_filters}
          </button>
        </div>
      </>
    )
  }
}

/** Resolves once the choice holds, on every screen that asks `isFilteredOut`. */
export async function openAllergenFilter() {
  state.ALLERGEN_FILTER = (await new SelforderCatalogFilterPopupModal().ask()) || []
}
