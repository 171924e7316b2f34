type Factors = Record<string, readonly string[]>
export type Mix<F extends Factors> = { [K in keyof F]: F[K][number] }

/** The fewest mixes that a simple search finds in which each two values of different factors meet. */
export function inPairs<F extends Factors>(factors: F): Mix<F>[] {
  const names = Object.keys(factors)
  const pairOf = (one: string, other: string) => [one, other].sort().join(' · ')
  const values = (name: string) => factors[name].map(value => `${name}: ${value}`)
  const open = new Set(
    names.flatMap((name, at) =>
      names.slice(at + 1).flatMap(other => values(name).flatMap(one => values(other).map(two => pairOf(one, two)))),
    ),
  )
  const mixes: Mix<F>[] = []
  while (open.size) {
    const [first] = open
    const chosen = new Map(first.split(' · ').map(value => [value.slice(0, value.indexOf(':')), value]))
    for (const name of names) {
      if (chosen.has(name)) continue
      const news = (value: string) => [...chosen.values()].filter(other => open.has(pairOf(value, other))).length
      // Where all are as good, one takes its turn that has been used less.
      const [best] = values(name).sort((one, other) => news(other) - news(one) || mixes.length % 2 || 0)
      chosen.set(name, best)
    }
    const all = [...chosen.values()]
    all.forEach((one, at) => {
      for (const other of all.slice(at + 1)) open.delete(pairOf(one, other))
    })
    mixes.push(Object.fromEntries([...chosen].map(([name, value]) => [name, value.slice(name.length + 2)])) as Mix<F>)
  }
  return mixes
}
