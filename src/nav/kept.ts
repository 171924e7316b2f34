import { state } from '../kernel/state'
import { isPageEntry } from './stack'

const byEntry = new WeakMap<object, Map<string, unknown>>()

/**
 * For fields of pages: the record that `make` gives stays with the page's place in the history. A page reached again by
 * back finds it as it left it, and one that is opened anew gets its own.
 */
export function kept<T extends object>(name: string, make: () => T): T {
  const entry = state.CRONOLOGIA.findLast(isPageEntry)
  // What is opened into a part of a page belongs to it. A page without a place of its own lies over that of another.
  const isPart = !['', 'content'].includes(state.ultimo_luogo)
  if (!entry || (entry.url !== state.ultima_area && !isPart)) return make()
  const things = byEntry.get(entry) ?? new Map<string, unknown>()
  byEntry.set(entry, things)
  if (!things.has(name)) things.set(name, make())
  return things.get(name) as T
}
