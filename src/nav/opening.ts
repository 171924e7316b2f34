import { shallowRef } from 'vue'
import type { View } from './view'

type Opening = { view: View; undo(): void }

const opening = shallowRef<Opening>()

/** A view or a popup is on its way, and may have to read something first. */
export const isOpening = (but?: View) => !!opening.value && opening.value.view !== but
export const openingView = () => opening.value?.view

/** Nothing under the view takes a tap until it is there. Back gives it up: `undo` runs then, and this never resolves. */
export async function whileOpening<T>(view: View, work: () => Promise<T>, undo: () => void): Promise<T> {
  const own = { view, undo }
  opening.value = own
  try {
    return await view.live(work())
  } catch (reason) {
    view.end()
    throw reason
  } finally {
    if (opening.value === own) opening.value = undefined
  }
}

/** Answers whether there was something on its way. */
export function giveUpOpening(): boolean {
  const given = opening.value
  if (!given) return false
  opening.value = undefined
  given.view.end()
  given.undo()
  return true
}
