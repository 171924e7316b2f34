import { state } from '../kernel/state'
import { isPageEntry } from './stack'

const byEntry = new WeakMap<object, Map<string, unknown>>()

/**
 * For fields of pages: the record that `make` gives stays with the page's place in the history. A page reached again by
 * back finds it as it left it, and one that is opened anew gets its own.
 */
export function kept<T extends object>(name: string, make: () => T): T {
  const entry = state.CRONOLOGIA.findLast(isPageEntry)
  // A page without a place of its own lies over that of another.
  if (entry?.url !== state.ultima_area) return make()
  const things = byEntry.get(entry) ?? new Map<string, unknown>()
  byEntry.set(entry, things)
  if (!things.has(name)) things.set(name, make())
  return things.get(name) as T
}
