import { nextTick, ref, Transition } from 'vue'
import { l } from '../kernel/texts'
import { focusPage, setInnerStep } from '../nav/page'

export type SearchOptions = {
  /** The search is reported by Enter alone. */
  submitOnlyOnEnter?: boolean
  /** Gets what is searched for; nothing when the search has been closed. */
  searchCallback?(text: string): void
}

const TYPING_MS = 500
const FADE_MS = 300
/** For the search to close, and the keyboard with it. */
const CLOSING_MS = 800

/** A round button over a list, and the bar that it opens in the row under the breadcrumb. */
export function setupSearch({ submitOnlyOnEnter, searchCallback }: SearchOptions) {
  const isSearching = ref(false)
  /** The bar fades for a moment after the search. */
  const isBarShown = ref(false)
  const text = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined

  const field = () => document.querySelector<HTMLInputElement>('#anchorsTabsSearchInput')
  const forget = () => clearTimeout(timer)

  function reportSoon() {
    forget()
    timer = setTimeout(() => searchCallback?.(text.value), TYPING_MS)
  }

  /** Opens the search, or closes it and shows everything again. */
  async function search() {
    isSearching.value = !isSearching.value
    setInnerStep(isSearching.value ? search : undefined)
    if (isSearching.value) {
      isBarShown.value = true
      await nextTick()
      field()?.focus({ preventScroll: true })
      return
    }
    forget()
    field()?.blur()
    focusPage()
    text.value = ''
    searchCallback?.('')
    setTimeout(() => {
      isBarShown.value = isSearching.value
    }, FADE_MS)
  }

  /** To be awaited before a view opens over the list that must not find it searched. */
  async function onModalOpen() {
    if (!isSearching.value) return
    void search()
    await new Promise(resolve => setTimeout(resolve, CLOSING_MS))
  }

  function onInput(event: Event) {
    text.value = (event.target as HTMLInputElement).value
    if (!submitOnlyOnEnter) reportSoon()
  }

  function onKeydown(event: KeyboardEvent) {
    if (event.key === 'Escape') void search()
    if (event.key !== 'Enter' || event.isComposing) return
    event.preventDefault()
    if (submitOnlyOnEnter) reportSoon()
  }

  const Field = () => (
    <div class="list-search titoli">
      <input
        id="anchorsTabsSearchInput"
        type="search"
        autocomplete="off"
        enterkeyhint="search"
        placeholder={l.search_placeholder}
        aria-label={l.search_placeholder}
        value={text.value}
        onInput={onInput}
        onKeydown={onKeydown}
      />
    </div>
  )

  return {
    isSearching,
    isBarShown,
    search,
    onModalOpen,
    forget,

    SearchBar: () => <Transition name="fade">{() => isSearching.value && <Field />}</Transition>,

    SearchButton: () => (
      <div class="fab-place">
        <button
          type="button"
          class="fab-button selected colore_testo3"
          aria-label={isSearching.value ? l.chiudi : l.search_placeholder}
          onClick={search}
        >
          <Transition name="swap" mode="out-in">
            {() => <i key={String(isSearching.value)} class={`fa fa-${isSearching.value ? 'times' : 'search'}`} />}
          </Transition>
        </button>
      </div>
    ),
  }
}
