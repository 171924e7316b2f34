import type { Articolo, Categoria } from '../kernel/types'

/** An entry of the server's list of what a category now holds. */
export type Change = { id: string | number; foto?: unknown; ultima_modifica: string | number }

type Identity = Pick<Change, 'id' | 'foto'>
const key = ({ id, foto }: Identity) => `${foto ? 'article' : 'category'} ${id}`
const byKey = <T extends Identity>(items: T[]) => new Map(items.map(item => [key(item), item]))

/** The entries whose items are new or have changed. */
export function changedEntries(local: Articolo[], list: Change[]): Change[] {
  const known = byKey(local)
  return list.filter(entry => String(known.get(key(entry))?.ultima_modifica) !== String(entry.ultima_modifica))
}

/** New items take the place of old ones; those that the server no longer lists are removed. */
export function merge(local: Articolo[], news: Articolo[], list: Change[]) {
  const items = byKey([...local, ...news])
  const listed = byKey(list)
  const dati: Articolo[] = []
  const removed: Articolo[] = []
  for (const [name, item] of items) (listed.has(name) ? dati : removed).push(item)
  return { dati, removed }
}

/** Items by slots: each category at its own position, the articles after the last category. Some slots stay empty. */
function slots(items: (Articolo | null)[]): (Articolo | null)[] {
  const list: (Articolo | null)[] = []
  const put = (item: Articolo, after = 0) => {
    const position = Number.parseInt(String(item.posizione), 10)
    if (position >= 0) list[after + position] = item
  }
  const present = items.filter(item => !!item)
  // Of several categories in one place the first stays, of several articles the last.
  for (const item of present.filter(({ foto }) => !foto).reverse()) put(item)
  const after = list.length
  for (const item of present.filter(({ foto }) => foto)) put(item, after)
  return Array.from(list, item => item ?? null)
}

/** Puts an answer, or a bare list of items, into display order. The answer itself is changed. */
export function articoli_ordina<T extends Categoria | (Articolo | null)[] | undefined>(answer: T): T {
  if (Array.isArray(answer)) return slots(answer) as T
  if (answer) answer.dati = slots(answer.dati)
  return answer
}
