import { state } from '../kernel/state'
import { viewUnderHeader } from '../nav/modal'
import { currentPage } from '../nav/page'

/** A new order begins with the whole menu. */
export function resetAllergenFilters() {
  state.ALLERGEN_FILTER = []
}

export function FilterButton() {
  const screen = viewUnderHeader() ?? currentPage()
  if (!screen?.apriFilter || !state.ALLERGEN_FILTERS) return null
  return (
    <button type="button" id="sharing" aria-label="Allergeni" onClick={screen.apriFilter}>
      <i class={`fa6-solid ${state.ALLERGEN_FILTER.length ? 'fa6-filter-circle-xmark' : 'fa6-filter-list'}`} />
    </button>
  )
}
