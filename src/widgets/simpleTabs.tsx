import { defineComponent, type PropType, ref, useId, type VNodeChild, watch } from 'vue'
import { Screen } from '../nav/places'
import { TabTitles } from './titles'

type SimpleTab = { title: string; content: () => VNodeChild }

/** Tabs within a page. All stay drawn, so that a form keeps what has been written; `start` counts from 1. */
export const SimpleTabs = defineComponent({
  props: {
    tabs: { type: Array as PropType<SimpleTab[]>, required: true },
    start: { type: Number, default: 1 },
  },
  setup(props) {
    const id = `${useId()}-`
    const active = ref(0)
    const pick = (index: number) => {
      active.value = index
    }
    watch(
      () => props.start,
      start => pick((start || 1) - 1),
      { immediate: true },
    )
    return () => (
      <div class="simpleTabs">
        <TabTitles
          titles={props.tabs.map(({ title }) => title)}
          active={active.value}
          onPick={pick}
          titleId={id}
          classes={['tab_h label_on', 'tab_h label_off']}
        />
        {props.tabs.map(({ content }, index) => (
          <div
            key={index}
            class="tab_c"
            role="tabpanel"
            aria-labelledby={`${id}${index}`}
            hidden={index !== active.value}
          >
            <Screen draw={content} />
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
