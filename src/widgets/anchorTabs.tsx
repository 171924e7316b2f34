import { defineComponent, onBeforeUnmount, onMounted, type PropType, ref, type VNodeChild } from 'vue'
import { l } from '../kernel/texts'
import { distanceIn, scrollerOf, scrollInTime } from '../nav/scroll'
import { type SearchOptions, setupSearch } from './listSearch'
import { drawElement, type TabElement, TabTitles } from './titles'

export type AnchorElement = TabElement & {
  /** Of a section that the screen draws itself, in an element with the id "category-container" and this one. */
  id?: string | number
}

type Options = SearchOptions & {
  skipSearch?: boolean
  /** Whether the search has left nothing to show. */
  noResults?(): boolean
  /** Runs when another section has become the active one. */
  afterMoveCallback?(element: AnchorElement, index: number): void
}

const SCROLL_MS = 300
const SPY_MS = 200

let TAB_IDS = 0

/**
 * One long list in sections, with their titles in the row under the breadcrumb: a tap on a title scrolls there, and
 * scrolling moves the highlight. A screen draws `header()` in its `briciola_extension` and `content()` in its content.
 */
export function setupAnchorTabs(elements: AnchorElement[], options: Options = {}) {
  const tabId = ++TAB_IDS
  const activeTab = ref(0)
  const { search, onModalOpen, isSearching, isBarShown, forget, SearchBar, SearchButton } = setupSearch(options)

  const list = ref<HTMLElement>()
  let scroller: Element | undefined
  let moves = 0
  let blockTabFocusAnimation = false
  /** Where a tap, or the start, has put the list: until it moves on, the chosen title stays, however short its section. */
  let putAt = ''
  let timer: ReturnType<typeof setTimeout> | undefined

  const idOf = (index: number) => `category-container${elements[index]?.id ?? `${tabId}-${index}`}`
  const sectionOf = (index: number) => list.value?.querySelector(`#${CSS.escape(idOf(index))}`)
  const position = () => `${scroller?.scrollTop} ${scroller?.scrollHeight}`

  function focusTab(index: number) {
    if (elements.length < 2) return
    activeTab.value = index
    options.afterMoveCallback?.(elements[index], index)
  }

  async function tabLoadPage(index = 0) {
    focusTab(index)
    const section = sectionOf(index)
    const area = scroller
    if (!section || !area) return
    const move = ++moves
    blockTabFocusAnimation = true
    const aim = () => ({ top: area.scrollTop + distanceIn(area, section) - 10 })
    const hasArrived = await scrollInTime(area, aim, SCROLL_MS)
    if (move !== moves) return
    blockTabFocusAnimation = false
    if (hasArrived) putAt = position()
    // The hand that took over may have moved the list already.
    else spySoon()
  }

  /** The section that fills most of the view becomes the active one; of equal ones, the first. */
  function handleScrollEnded() {
    // Under a view, the list may be moved by others than its reader.
    if (!scroller || blockTabFocusAnimation || position() === putAt || list.value?.closest('[inert]')) return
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

  function spySoon() {
    timer ??= setTimeout(() => {
      timer = undefined
      handleScrollEnded()
    }, SPY_MS)
  }
  /** A search moves the sections without any scrolling. */
  const observer = new ResizeObserver(spySoon)

  function attach() {
    if (!list.value) return
    scroller = scrollerOf(list.value)
    scroller?.addEventListener('scroll', spySoon, { passive: true })
    observer.observe(list.value)
    putAt = position()
    focusTab(activeTab.value)
  }

  function detach() {
    scroller?.removeEventListener('scroll', spySoon)
    observer.disconnect()
    clearTimeout(timer)
    forget()
  }

  const NoResults = () => (
    <p id="noContentText" class="nothing titoli colore_titolo_articolo" role="status" hidden={!options.noResults?.()}>
      {l.no_products_found}
    </p>
  )

  const List = defineComponent({
    props: { draw: { type: Function as PropType<() => VNodeChild>, default: undefined } },
    setup(props) {
      onMounted(attach)
      onBeforeUnmount(detach)
      return () => (
        <div ref={list} class="anchorTabs">
          {!options.skipSearch && <SearchButton />}
          {props.draw
            ? props.draw()
            : elements.map((element, index) => (
                <section key={index} id={idOf(index)}>
                  {drawElement(element)}
                </section>
              ))}
          <NoResults />
        </div>
      )
    },
  })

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
      (elements.length > 1 || isBarShown.value) && (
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
          <SearchBar />
        </>
      ),

    /** `draw` is for a screen that draws the sections itself. */
    content: (draw?: () => VNodeChild) => <List draw={draw} />,
  }
}

export type AnchorTabs = ReturnType<typeof setupAnchorTabs>
