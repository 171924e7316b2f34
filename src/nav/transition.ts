import { reactive } from 'vue'
import { host } from '../kernel/host'
import { wantsNoMotion } from './scroll'

export type Direction = 'left' | 'right' | 'no'

const SLIDE_MS = 350

/** The movement now on screen. Style sheets draw it; the change itself never waits for it. */
export const transition = reactive({ direction: 'no' as Direction })

let timer: ReturnType<typeof setTimeout> | undefined

/** Lets the next change of the page, or of the views above it, slide; in a browser nothing does, nor for who wants no motion. */
export function slide_view(direction: Direction = 'left') {
  if (!host() || wantsNoMotion()) return
  clearTimeout(timer)
  transition.direction = direction
  timer = setTimeout(() => {
    transition.direction = 'no'
  }, SLIDE_MS)
}
