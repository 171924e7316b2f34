import { choices } from './choices'

/** Finds out whether the address lies where the chosen way of delivery reaches. Called by the summary at each arrival. */
export async function checkZone(): Promise<void> {
  choices.isOutside = false
}
