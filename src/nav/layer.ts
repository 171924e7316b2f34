import { reactive, shallowRef, type VNodeChild } from 'vue'
import { on } from '../kernel/signals'
import { wait } from '../kernel/util'

/** What the layer over the whole app shows: a sheet, pictures or the shop window's cart, one at a time. */
interface LayerContent {
  draw(): VNodeChild
  close(): void
  /** For content with steps of its own: back and Escape close the last one of them first. */
  steps?(): number
  stepBack?(): void
}

export type Movement = 'slide' | 'fade'

const content = shallowRef<LayerContent & { id: number }>()
let count = 0
export const movement = reactive({ name: 'slide' as Movement, ms: 300 })
let leaving = false

export const layerContent = () => content.value
export const isLayerShown = () => !!content.value

function moved(name: Movement, ms: number) {
  Object.assign(movement, { name, ms })
  return wait(ms)
}

/** Resolves when the layer stands. One that is already there changes its content in place, at once. */
export async function showLayer(next: LayerContent, name: Movement, ms = 300) {
  const isOpen = isLayerShown()
  content.value = { ...next, id: ++count }
  if (!isOpen) await moved(name, ms)
}

export async function hideLayer(name: Movement, ms = 300) {
  if (!isLayerShown()) return
  content.value = undefined
  leaving = true
  await moved(name, ms)
  leaving = false
}

const stepsWithin = () => content.value?.steps?.() ?? 0

/** How many presses of back it takes. */
export const layerDepth = () => (isLayerShown() ? 1 + stepsWithin() : 0)

/** Answers whether there was something to close. What is still on its way out counts: a second press is no step back. */
export function closeLayer(): boolean {
  if (stepsWithin()) content.value?.stepBack?.()
  else content.value?.close()
  return isLayerShown() || leaving
}

// The layer belongs to the screen that it covers.
on('pageOpening', () => content.value?.close())
