import { ref, shallowRef } from 'vue'
import { Carousel } from './carousel'
import { drawElement, type TabElement, TabTitles } from './titles'

type Options = {
  /** Runs after every move to a tab, by a tap or a swipe. */
  afterMoveCallback?(element: TabElement, index: number): void
}

/**
 * Full pages side by side, swiped or chosen by the titles in the row under the breadcrumb. A page draws `header()` in its
 * `briciola_extension` and `content()` in its content. One that keeps its tabs for the next visit gives them their new
 * elements with `init`, and finds them where they were.
 */
export function setupTabs(elements: TabElement[] = [], options: Options = {}) {
  const tabs = shallowRef<TabElement[]>([])
  const activeTab = ref(0)
  let afterMoveCallback: Options['afterMoveCallback']

  function init(elements: TabElement[], options: Options = {}) {
    tabs.value = elements
    activeTab.value = Math.min(activeTab.value, Math.max(0, elements.length - 1))
    afterMoveCallback = options.afterMoveCallback
  }
  init(elements, options)

  const tabLoadPage = (index: number) => {
    activeTab.value = index
  }

  function moved(index: number) {
    activeTab.value = index
    afterMoveCallback?.(tabs.value[index], index)
  }

  const panel = (index: number) => (
    <div class="tabPanel momentum" role="tabpanel" aria-labelledby={`tabTitle${index}`}>
      {tabs.value[index] && drawElement(tabs.value[index])}
    </div>
  )

  const Panels = (_: { class?: string }) => (
    <div class="swipeTabs">
      {tabs.value.length > 1 ? (
        <Carousel count={tabs.value.length} index={activeTab.value} panel={panel} onMoved={moved} />
      ) : (
        panel(0)
      )}
    </div>
  )

  return {
    get activeTab() {
      return activeTab.value
    },
    init,
    tabLoadPage,
    header: () =>
      tabs.value.length > 1 && (
        <TabTitles titles={tabs.value.map(({ title }) => title)} active={activeTab.value} onPick={tabLoadPage} />
      ),
    /** A class gives the panels a look of their own. */
    content: (look?: { class: string }) => <Panels {...look} />,
  }
}

export type Tabs = ReturnType<typeof setupTabs>
