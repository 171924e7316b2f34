import { defineComponent, onMounted, onUpdated, ref } from 'vue'
import { scrollInTime } from '../nav/scroll'

const SCROLL_MS = 200

/** Buttons of which one is chosen, in a row that scrolls. The chosen one, or else the first that can be, stays in sight. */
export const Chips = defineComponent((_, { slots }) => {
  const row = ref<HTMLElement>()
  let shown: HTMLElement | null
  let shownAt = 0

  /** Moves the row only: the page stays where the customer has it. */
  function follow(ms: number) {
    if (!row.value) return
    const chip =
      row.value.querySelector<HTMLElement>('[aria-pressed=true]') ?? row.value.querySelector<HTMLElement>(':enabled')
    if (!chip || (chip === shown && chip.offsetLeft === shownAt)) return
    shown = chip
    shownAt = chip.offsetLeft
    void scrollInTime(row.value, { left: shownAt - (row.value.clientWidth - chip.offsetWidth) / 2 }, ms)
  }
  onMounted(() => follow(0))
  onUpdated(() => follow(SCROLL_MS))

  return () => (
    <div ref={row} class="chips">
      {slots.default?.()}
    </div>
  )
})
