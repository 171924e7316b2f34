import { nextTick, ref, Transition, type VNodeChild } from 'vue'
import { l } from '../kernel/texts'
import { focusPage } from '../nav/page'
import { scrollerOf, scrollInTime } from '../nav/scroll'
import { drawElement, type TabElement, TabTitles } from './titles'

export type AnchorElement = TabElement & {
  /** Of a section that the screen draws itself, in an element with the id "category-container" and this one. */
  id?: string | number
}

type Options = {
  skipSearch?: boolean
  /** The search is reported by Enter alone. */
  submitOnlyOnEnter?: boolean
  /** Gets what is searched for; nothing when the search has been closed. */
  searchCallback?(text: string): void
  /** Whether the search has left nothing to show. */
  noResults?(): boolean
  /** Runs when another section has become the active one. */
  afterMoveCallback?(element: AnchorElement, index: number): void
}

const SCROLL_MS = 300
const SPY_MS = 200
const SEARCH_MS = 500
/** For the search to close, and the keyboard with it. */
const CLOSING_MS = 800

let TAB_IDS = 0

/**
 * One long list in sections, with their titles in the row under the breadcrumb: a tap on a title scrolls there, and
 * scrolling moves the highlight. A screen draws `header()` in its `briciola_extension` and `content()` in its content.
 */
export function setupAnchorTabs(elements: AnchorElement[], options: Options = {}) {
  const tabId = ++TAB_IDS
  const activeTab = ref(0)
  const isSearching = ref(false)
  const searched = ref('')

  let list: HTMLElement | undefined
  let scroller: Element | undefined
  let moves = 0
  let blockTabFocusAnimation = false
  /** Where a tap, or the start, has put the list: until it moves on, the chosen title stays, however short its section. */
  let putAt = ''
  let spyTimer: ReturnType<typeof setTimeout> | undefined
  let searchTimer: ReturnType<typeof setTimeout> | undefined

  const idOf = (index: number) => `category-container${elements[index]?.id ?? `${tabId}-${index}`}`
  const sectionOf = (index: number) => list?.querySelector(`#${CSS.escape(idOf(index))}`)
  const position = () => `${scroller?.scrollTop} ${scroller?.scrollHeight}`

  const observer = new ResizeObserver(spySoon)

  /** Vue calls it after every drawing, and with null when the list goes. */
  function attach(element: unknown) {
    if (element === (list ?? null)) return
    scroller?.removeEventListener('scroll', spySoon)
    observer.disconnect()
    clearTimeout(spyTimer)
    clearTimeout(searchTimer)
    spyTimer = undefined
    list = (element as HTMLElement | null) ?? undefined
    scroller = list && scrollerOf(list)
    if (!list || !scroller) return
    scroller.addEventListener('scroll', spySoon, { passive: true })
    observer.observe(list)
    putAt = position()
  }

  function focusTab(index: number) {
    if (elements.length < 2) return
    activeTab.value = index
    options.afterMoveCallback?.(elements[index], index)
  }

  async function tabLoadPage(index = 0) {
    const section = sectionOf(index)
    focusTab(index)
    if (!section || !scroller) return
    const move = ++moves
    blockTabFocusAnimation = true
    const top = section.getBoundingClientRect().top - scroller.getBoundingClientRect().top + scroller.scrollTop
    await scrollInTime(scroller, { top: top - 10 }, SCROLL_MS)
    if (move !== moves) return
    blockTabFocusAnimation = false
    putAt = position()
  }

  function spySoon() {
    spyTimer ??= setTimeout(() => {
      spyTimer = undefined
      handleScrollEnded()
    }, SPY_MS)
  }

  /** The section that fills most of the view becomes the active one; of equal ones, the first. */
  function handleScrollEnded() {
    // Under a view, the list may be moved by others than its reader.
    if (!scroller || blockTabFocusAnimation || position() === putAt || list?.closest('[inert]')) return
    putAt = ''
    const view = scroller.getBoundingClientRect()
    let winner = 0
    let most = 0
    elements.forEach((_, index) => {
      const box = sectionOf(index)?.getBoundingClientRect()
      const visible = box ? Math.min(box.bottom, view.bottom) - Math.max(box.top, view.top) : 0
      if (visible > most) [winner, most] = [index, visible]
    })
    if (winner !== activeTab.value) focusTab(winner)
  }

  const report = (text: string) => options.searchCallback?.(text)

  function reportSoon() {
    clearTimeout(searchTimer)
    const text = searched.value
    searchTimer = setTimeout(() => report(text), SEARCH_MS)
  }

  const field = () => document.querySelector<HTMLInputElement>('#anchorsTabsSearchInput')

  /** Opens the search, or closes it and shows everything again. */
  async function search() {
    isSearching.value = !isSearching.value
    if (isSearching.value) {
      await nextTick()
      field()?.focus({ preventScroll: true })
      return
    }
    clearTimeout(searchTimer)
    field()?.blur()
    focusPage()
    searched.value = ''
    report('')
  }

  /** To be awaited before a view opens over the list that must not find it searched. */
  async function onModalOpen() {
    if (!isSearching.value) return
    void search()
    await new Promise(resolve => setTimeout(resolve, CLOSING_MS))
  }

  function onInput(event: Event) {
    searched.value = (event.target as HTMLInputElement).value
    if (!options.submitOnlyOnEnter) reportSoon()
  }

  function onKeydown(event: KeyboardEvent) {
    if (event.key === 'Escape') void search()
    if (event.key !== 'Enter' || event.isComposing) return
    event.preventDefault()
    if (options.submitOnlyOnEnter) reportSoon()
  }

  const SearchBar = () => (
    <div class="anchorTabsSearch titoli">
      <input
        id="anchorsTabsSearchInput"
        type="search"
        autocomplete="off"
        enterkeyhint="search"
        placeholder={l.search_placeholder}
        aria-label={l.search_placeholder}
        value={searched.value}
        onInput={onInput}
        onKeydown={onKeydown}
      />
    </div>
  )

  const SearchButton = () => (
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
  )

  const NoResults = () => (
    <p id="noContentText" class="titoli" role="status" hidden={!options.noResults?.()}>
      {l.no_products_found}
    </p>
  )

  return {
    get activeTab() {
      return activeTab.value
    },
    get isSearching() {
      return isSearching.value
    },
    tabLoadPage,
    search,
    onModalOpen,

    header: () =>
      (elements.length > 1 || isSearching.value) && (
        <>
          {elements.length > 1 && (
            <TabTitles
              key={tabId}
              titleId={`tabTitle${tabId}-`}
              titles={elements.map(({ title }) => title)}
              active={activeTab.value}
              onPick={tabLoadPage}
              offset={50}
              scrollMs={SPY_MS}
            />
          )}
          <Transition name="fade">{() => isSearching.value && <SearchBar />}</Transition>
        </>
      ),

    /** `draw` is for a screen that draws the sections itself. */
    content: (draw?: () => VNodeChild) => (
      <div ref={attach} class="anchorTabs">
        {draw
          ? draw()
          : elements.map((element, index) => (
              <section key={index} id={idOf(index)}>
                {drawElement(element)}
              </section>
            ))}
        <NoResults />
        {!options.skipSearch && <SearchButton />}
      </div>
    ),
  }
}

export type AnchorTabs = ReturnType<typeof setupAnchorTabs>
