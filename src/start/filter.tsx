import { ref } from 'vue'
import { state } from '../kernel/state'
import { registerOnLeaveCallback } from '../nav/bar'

const shown = ref(false)
let apri_filter: (() => unknown) | undefined

/** What a tap on the breadcrumb's filter button does. */
export function setAllergenFilterCallback(action: () => unknown) {
  apri_filter = action
}
export function unbindAllergenFilterCallback() {
  apri_filter = undefined
}

export function resetAllergenFilters() {
  state.ALLERGEN_FILTER = []
}

export function hideFilterOnCurrentPage() {
  shown.value = false
}

/** The button stays until the page is left. */
export function showFilterOnCurrentPage() {
  shown.value = true
  registerOnLeaveCallback(hideFilterOnCurrentPage)
}

/** Whatever shows the button later, the next page starts without it. */
export function hideSharingOnCurrentPage() {
  hideFilterOnCurrentPage()
  registerOnLeaveCallback(hideFilterOnCurrentPage)
}

export const FilterButton = () =>
  shown.value ? (
    <button type="button" id="sharing" aria-label="condividi" onClick={() => apri_filter?.()}>
      <i class={`fa6-solid ${state.ALLERGEN_FILTER.length ? 'fa6-filter-circle-xmark' : 'fa6-filter-list'}`} />
    </button>
  ) : null
