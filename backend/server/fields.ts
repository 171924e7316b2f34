type Node = Record<string, unknown>

/** Whoever sends names chooses them freely, and so they must mean nothing yet. */
const empty = (): Node => Object.create(null)

/** What has the names 0, 1, 2 … is a list. */
function withLists(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  const entries = Object.entries(value).map(([name, one]): [string, unknown] => [name, withLists(one)])
  const isList = entries.every(([name], i) => name === String(i))
  return isList ? entries.map(([, one]) => one) : Object.fromEntries(entries)
}

/** The pairs of a query as a record: "k[]=v" makes a list, "k[sub]=v" a record inside. */
export function nested(pairs: Iterable<[key: string, value: string]>): Node {
  const all = empty()
  for (const [key, value] of pairs) {
    const path = key.replaceAll(']', '').split('[')
    const last = path.pop()
    let node = all
    for (const name of path) {
      const child = name || Object.keys(node).length
      if (typeof node[child] !== 'object') node[child] = empty()
      node = node[child] as Node
    }
    node[last || Object.keys(node).length] = value
  }
  return Object.fromEntries(Object.entries(all).map(([name, value]) => [name, withLists(value)]))
}

/** The first value with content counts: the app sends some keys twice, the later one empty. */
export function firstValues(pairs: [key: string, value: unknown][]) {
  const all: Partial<Record<string, string>> = Object.create(null)
  for (const [key, value] of pairs) all[key] ||= String(value)
  return all
}
