import { watch } from 'vue'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { getLocalStorageItem, setLocalStorageItem } from '../kernel/storage'
import type { AllergenEntry } from '../kernel/types'
import { screenUnderHeader } from '../nav/modal'

const KEPT = 'allergens'
type Kept = { offered: AllergenEntry[] | null; excluded: number[] }

// Signing in starts the web version anew, and phones close apps: an order that goes on then still keeps out what it did.
on('configured', () => {
  const { offered = null, excluded } = getLocalStorageItem<Kept>(KEPT) ?? {}
  if (!Array.isArray(excluded) || !excluded.length) return
  state.ALLERGEN_FILTERS = offered
  state.ALLERGEN_FILTER = excluded
})
watch(
  () => state.ALLERGEN_FILTER,
  excluded => setLocalStorageItem(KEPT, { offered: state.ALLERGEN_FILTERS, excluded } satisfies Kept),
)

/** A new order begins with the whole menu. */
export function resetAllergenFilters() {
  state.ALLERGEN_FILTER = []
}

export function FilterButton() {
  const screen = screenUnderHeader()
  if (!screen?.apriFilter || !state.ALLERGEN_FILTERS) return null
  const isActive = state.ALLERGEN_FILTER.length > 0
  return (
    <button type="button" id="sharing" aria-label="Allergeni" aria-pressed={isActive} onClick={screen.apriFilter}>
      <i class={`fa6-solid ${isActive ? 'fa6-filter-circle-xmark' : 'fa6-filter-list'}`} />
      <span>Allergeni</span>
    </button>
  )
}
