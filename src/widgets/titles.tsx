import { defineComponent, onMounted, type PropType, ref, type VNodeChild, watch } from 'vue'
import { capitalize } from '../kernel/format'
import { plainText } from '../kernel/markup'
import { Screen } from '../nav/places'
import { Nothing } from '../nav/results'
import { scrollInTime } from '../nav/scroll'
import { arrowStep } from './carousel'

export type TabElement = {
  title: string
  /** Draws what belongs to the title. One without it says that there is nothing yet. */
  content?: () => VNodeChild
}

export const drawElement = ({ content }: TabElement) => (content ? <Screen draw={content} /> : <Nothing />)

/**
 * The titles of tabs, for the row under the breadcrumb. Two share the width; more scroll sideways, so that the active one
 * stands `offset` px from the left edge.
 */
export const TabTitles = defineComponent({
  props: {
    titles: { type: Array as PropType<string[]>, required: true },
    active: { type: Number, required: true },
    onPick: { type: Function as PropType<(index: number) => void>, required: true },
    offset: { type: Number, default: 0 },
    scrollMs: { type: Number, default: 300 },
    /** What the ids of the titles begin with, before their number. */
    titleId: { type: String, default: 'tabTitle' },
    /** The classes of the active title and of the others. */
    classes: { type: Array as PropType<string[]>, default: () => ['tabSelected', 'tabTitleBlur'] },
  },
  setup(props) {
    const row = ref<HTMLElement>()

    function follow(ms: number) {
      const title = row.value?.children[props.active] as HTMLElement | undefined
      if (!row.value || !title) return
      void scrollInTime(row.value, { left: title.offsetLeft - props.offset }, ms)
    }
    onMounted(() => follow(0))
    watch(
      () => props.active,
      () => follow(props.scrollMs),
      { flush: 'post' },
    )

    function onKeydown(event: KeyboardEvent) {
      const step = arrowStep(event)
      const next = row.value?.children[props.active + step] as HTMLElement | undefined
      if (!step || !next) return
      event.preventDefault()
      next.focus({ preventScroll: true })
      next.click()
    }

    /** A mouse cannot drag the row. */
    function onWheel(event: WheelEvent) {
      if (!row.value || event.deltaX || event.ctrlKey) return
      const before = row.value.scrollLeft
      row.value.scrollLeft += event.deltaY
      if (row.value.scrollLeft !== before) event.preventDefault()
    }

    return () => (
      <div
        ref={row}
        class={['tabTitlesWrapper', 'momentum', { two: props.titles.length === 2 }]}
        role="tablist"
        onKeydown={onKeydown}
        onWheel={onWheel}
      >
        {props.titles.map((title, index) => (
          <button
            type="button"
            role="tab"
            id={`${props.titleId}${index}`}
            class={props.classes[index === props.active ? 0 : 1]}
            aria-selected={index === props.active}
            tabindex={index === props.active ? 0 : -1}
            onClick={() => props.onPick(index)}
          >
            {capitalize(plainText(title))}
          </button>
        ))}
      </div>
    )
  },
})
