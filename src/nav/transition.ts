import { reactive } from 'vue'
import { host } from '../kernel/host'

export type Direction = 'left' | 'right' | 'no'

const SLIDE_MS = 350

/** The movement now on screen. Style sheets draw it; the change itself never waits for it. */
export const transition = reactive({ direction: 'no' as Direction, running: false })

let timer: ReturnType<typeof setTimeout> | undefined

/** Lets the next change of the page, or of the views above it, slide. One slide at a time, and none in a browser. */
export function slide_view(direction: Direction = 'left') {
  if (!host() || transition.running) return
  transition.direction = direction
  if (direction === 'no') return
  transition.running = true
  clearTimeout(timer)
  timer = setTimeout(() => {
    transition.running = false
    transition.direction = 'no'
  }, SLIDE_MS)
}
