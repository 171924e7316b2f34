import { markRaw } from 'vue'
import { addState } from '../kernel/state'
import type { Categoria, Evento, Gallery } from './records'

declare module '../kernel/state' {
  interface State {
    /** The events that the home screen has shown last. */
    EVENTI: Evento[] | null
    /** What the shop tells, by alias, as far as this run has read it, and the aliases that can be read offline. */
    ARTICOLI: Record<string, Categoria>
    GALLERY: Record<string, Gallery>
    cms_offline: { articoli: string[]; gallery: string[] }
  }
}

/** Links name aliases too, so that no name may be there from the beginning. */
const byAlias = () => markRaw(Object.create(null))

addState(() => ({
  EVENTI: null,
  ARTICOLI: byAlias(),
  GALLERY: byAlias(),
  cms_offline: { articoli: [], gallery: [] },
}))
