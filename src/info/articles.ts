import type { Articolo, Categoria, Change } from './records'

type Identity = Pick<Articolo | Change, 'id' | 'foto'>
const key = ({ id, foto }: Identity) => `${foto ? 'article' : 'category'} ${id}`
const byKey = <T extends Identity>(items: T[]) => new Map(items.map(item => [key(item), item]))

/** The entries whose items are new or have changed. */
export function changedEntries(local: Articolo[], list: Change[]): Change[] {
  const known = byKey(local)
  return list.filter(entry => known.get(key(entry))?.ultima_modifica !== entry.ultima_modifica)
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

/** Where a shop says 99999999 it means "last": nobody waits for so many empty slots. */
const FARTHEST = 10_000

/** Items by their position. Some slots stay empty. */
function lay(items: Articolo[]): (Articolo | null)[] {
  const list: Articolo[] = []
  const last: Articolo[] = []
  for (const item of items) {
    const position = Math.trunc(item.posizione ?? -1)
    if (position >= FARTHEST) last.push(item)
    else if (position >= 0) list[position] = item
  }
  return [...Array.from(list, item => item ?? null), ...last]
}

/** The articles come after the last category. */
function slots(items: (Articolo | null)[]): (Articolo | null)[] {
  const present = items.filter(item => !!item)
  // Of several categories in one place the first stays, of several articles the last.
  return [...lay(present.filter(({ foto }) => !foto).reverse()), ...lay(present.filter(({ foto }) => foto))]
}

/** Puts an answer, or a bare list of items, into display order. The answer itself is changed. */
export function articoli_ordina<T extends Categoria | (Articolo | null)[] | undefined>(answer: T): T {
  if (Array.isArray(answer)) return slots(answer) as T
  if (answer) answer.dati = slots(answer.dati)
  return answer
}
