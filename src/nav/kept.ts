import { state } from '../kernel/state'
import type { Page } from './page'
import { isPageEntry } from './stack'
import { typedInto } from './view'

const byEntry = new WeakMap<object, Map<unknown, unknown>>()

/**
 * For fields of pages: the record that `make` gives stays with the page's place in the history. A page reached again by
 * back finds it as it left it, and one that is opened anew gets its own.
 */
export function kept<T extends object>(name: string | object, make: () => T): T {
  const entry = state.CRONOLOGIA.findLast(isPageEntry)
  // What is opened into a part of a page belongs to it. A page without a place of its own lies over that of another.
  const isPart = !['', 'content'].includes(state.ultimo_luogo)
  if (!entry || (entry.url !== state.ultima_area && !isPart)) return make()
  const things = byEntry.get(entry) ?? new Map<unknown, unknown>()
  byEntry.set(entry, things)
  if (!things.has(name)) things.set(name, make())
  return things.get(name) as T
}

/** Who comes back to a page finds in its fields what she has typed. Other records that fields are tied to need `kept`. */
export function keepTyped(page: Page) {
  const texts = kept(page.constructor, () => ({}))
  Object.assign(page, texts)
  page.atEnd(() => Object.assign(texts, typedInto(page)))
}
