type Node = Record<string, unknown>

/** Form pairs as a record: "k[]=v" makes a list, "k[sub]=v" a record inside. */
export function nested(pairs: [key: string, value: unknown][]): Node {
  const all: Node = Object.create(null)
  for (const [key, value] of pairs) {
    if (key.includes('__proto__')) continue
    const path = key.replaceAll(']', '').split('[')
    const last = path.pop() as string
    let node = all
    path.forEach((name, i) => {
      const child = name || String(Object.keys(node).length)
      node[child] ??= /^\d*$/.test(path[i + 1] ?? last) ? [] : Object.create(null)
      node = node[child] as Node
    })
    node[last || String(Object.keys(node).length)] = value
  }
  return all
}

/** The first value with content counts: the app sends some keys twice, the later one empty. */
export function firstValues(pairs: [key: string, value: unknown][]) {
  const all: Partial<Record<string, string>> = Object.create(null)
  for (const [key, value] of pairs) all[key] ||= String(value)
  return all
}
