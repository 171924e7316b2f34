import type { Azione } from '../kernel/actions'
import type { HistoryEntry } from '../kernel/types'
import { pageModule } from './load'
import { apri } from './pages'
import type { Direction } from './transition'

/** What the address of a banner or a notification opens: a page, else a place outside. A crafted one opens nothing. */
export function addressAction(address?: string | null, title?: string): Azione | undefined {
  const url = String(address ?? '').trim()
  if (pageModule(url)) return { do: 'page', url, title }
  return /^https?:/i.test(url) ? { do: 'external', url } : undefined
}

/** Pages that several features open, by the records of the server that name them. */

/** A position among the events of the home screen, or "id:" and the id of one that comes from the server. */
export const carica_eventi_dettaglio = (
  evento: string | number,
  vetrina = '',
  titolo = '',
  slide?: Direction,
  replaces?: HistoryEntry,
) =>
  apri(`eventi_dettaglio.html?evento=${encodeURIComponent(evento)}&vetrina=${vetrina}`, titolo, {
    transition_direction: slide,
    replaces,
  })

/** The id of an article, or with "id:" before it that of its record. */
export function carica_articoli_dettaglio(id: string | number, alias: string, titolo = '', slide?: Direction) {
  const text = String(id)
  const key = text.startsWith('id:') ? 'articolo_id' : 'articolo'
  const query = `alias=${encodeURIComponent(alias)}&${key}=${encodeURIComponent(text.replace(/^id:/, ''))}`
  return apri(`articoli_dettaglio.html?${query}`, titolo, { transition_direction: slide })
}
