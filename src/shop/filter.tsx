import { watch } from 'vue'
import { keepText, keptText } from '../kernel/files'
import { on } from '../kernel/signals'
import { addState, state } from '../kernel/state'
import { l } from '../kernel/texts'
import { storedJson } from '../kernel/util'
import { screenUnderHeader } from '../nav/modal'

/** An allergen that dishes can be filtered by. */
export type AllergenEntry = { id: number; icon: string; content: string }

declare module '../kernel/state' {
  interface State {
    /** The allergens that can be kept out of an order, once the server has named some, and the ids of those that are. */
    ALLERGEN_FILTERS: AllergenEntry[] | null
    ALLERGEN_FILTER: number[]
  }
}

addState(() => ({ ALLERGEN_FILTERS: null, ALLERGEN_FILTER: [] }))

const fileName = () => `allergens_${state.AREA_CLIENTI}`
type Kept = { offered: AllergenEntry[] | null; excluded: number[] }

// Signing in starts the web version anew, and phones close apps: an order that goes on then still keeps out what it did.
on('configured', async () => {
  const { offered = null, excluded } = storedJson<Kept>(await keptText(fileName())) ?? {}
  if (state.ALLERGEN_FILTER.length || !Array.isArray(excluded) || !excluded.length) return
  state.ALLERGEN_FILTERS = offered
  state.ALLERGEN_FILTER = excluded
})

let written: Promise<unknown> | undefined
watch(
  () => state.ALLERGEN_FILTER,
  excluded => {
    const kept: Kept = { offered: state.ALLERGEN_FILTERS, excluded }
    written = keepText(fileName(), JSON.stringify(kept)).catch(console.warn)
  },
  { flush: 'sync' },
)

on('customerGone', () => {
  resetAllergenFilters()
  return written
})

/** A new order begins with the whole menu. */
export function resetAllergenFilters() {
  state.ALLERGEN_FILTER = []
}

export function FilterButton() {
  const screen = screenUnderHeader()
  if (!screen?.apriFilter || !state.ALLERGEN_FILTERS) return null
  const isActive = state.ALLERGEN_FILTER.length > 0
  return (
    <button type="button" id="sharing" aria-label={l.allergens} aria-pressed={isActive} onClick={screen.apriFilter}>
      <i class={`fa6-solid ${isActive ? 'fa6-filter-circle-xmark' : 'fa6-filter-list'}`} />
      <span>{l.allergens}</span>
    </button>
  )
}
