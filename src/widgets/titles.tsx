import { defineComponent, onMounted, type PropType, ref, watch } from 'vue'
import { capitalize } from '../kernel/format'
import { plainText } from '../kernel/markup'
import { scrollInTime } from '../nav/scroll'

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
  },
  setup(props) {
    const row = ref<HTMLElement>()

    function follow(ms: number) {
      const title = row.value?.children[props.active] as HTMLElement | undefined
      if (row.value && title) void scrollInTime(row.value, { left: title.offsetLeft - props.offset }, ms)
    }
    onMounted(() => follow(0))
    watch(
      () => props.active,
      () => follow(props.scrollMs),
      { flush: 'post' },
    )

    function onKeydown(event: KeyboardEvent) {
      const step = event.key === 'ArrowRight' ? 1 : event.key === 'ArrowLeft' ? -1 : 0
      const next = row.value?.children[props.active + step] as HTMLElement | undefined
      if (!step || !next) return
      event.preventDefault()
      next.focus()
      next.click()
    }

    return () => (
      <div
        ref={row}
        class={['tabTitlesWrapper', 'momentum', { two: props.titles.length === 2 }]}
        role="tablist"
        onKeydown={onKeydown}
      >
        {props.titles.map((title, index) => (
          <button
            type="button"
            role="tab"
            class={index === props.active ? 'tabSelected' : 'tabTitleBlur'}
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
