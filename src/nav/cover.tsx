import { shallowRef, type VNodeChild } from 'vue'
import { Screen } from './places'

type Cover = { draw(): VNodeChild; close(): void }

/** What a feature shows over everything else until the customer closes it: its greeting, for one. */
const cover = shallowRef<Cover>()

export function setCover(next?: Cover) {
  cover.value = next
}
export const isCovered = () => !!cover.value

/** Back. Answers whether there was something to close. */
export function closeCover(): boolean {
  const shown = cover.value
  shown?.close()
  return !!shown
}

/** Stands once in the main page. */
export const Cover = () => (cover.value ? <Screen draw={cover.value.draw} /> : null)
