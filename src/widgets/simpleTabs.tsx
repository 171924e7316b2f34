import { defineComponent, type PropType, ref, useId, watch } from 'vue'
import { drawElement, type TabElement, TabTitles } from './titles'

/**
 * Tabs within a page. All stay drawn, so that a form keeps what has been written. `start` counts from 1, as does what
 * `onPick` hears: a page that is to come back to the same tab keeps it.
 */
export const SimpleTabs = defineComponent({
  props: {
    tabs: { type: Array as PropType<TabElement[]>, required: true },
    start: { type: Number, default: 1 },
    onPick: { type: Function as PropType<(start: number) => void>, default: undefined },
  },
  setup(props) {
    const id = `${useId()}-`
    const active = ref(0)
    watch(
      () => props.start,
      start => {
        active.value = (start || 1) - 1
      },
      { immediate: true },
    )
    function pick(index: number) {
      active.value = index
      props.onPick?.(index + 1)
    }
    return () => (
      <div class="simpleTabs">
        <TabTitles
          titles={props.tabs.map(({ title }) => title)}
          active={active.value}
          onPick={pick}
          titleId={id}
          classes={['tab_h label_on', 'tab_h label_off']}
        />
        {props.tabs.map((tab, index) => (
          <div
            key={index}
            class="tab_c"
            role="tabpanel"
            aria-labelledby={`${id}${index}`}
            hidden={index !== active.value}
          >
            {drawElement(tab)}
          </div>
        ))}
      </div>
    )
  },
})

/**
 * The same for markup of the shop: titles and their lines of the classes `tab_h` and `tab_b`, contents of the class
 * `tab_c`, tied together by their attribute `tab`. Shows one of them, and lets taps on the titles do so from then on.
 */
export function tabInit(start?: number | string, root: ParentNode = document) {
  const chosen = String(Number(start) || 1)
  for (const title of root.querySelectorAll<HTMLElement>('.tab_h[tab], .tab_b[tab]')) {
    const tab = title.getAttribute('tab') ?? ''
    title.classList.toggle('label_on', tab === chosen)
    title.classList.toggle('label_off', tab !== chosen)
    title.onclick = () => tabInit(tab, root)
    if (title.matches('.tab_h')) {
      title.role = 'button'
      title.tabIndex = 0
    }
  }
  for (const content of root.querySelectorAll<HTMLElement>('.tab_c[tab]'))
    content.hidden = content.getAttribute('tab') !== chosen
}
