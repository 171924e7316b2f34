import type { ShopWindow, Ware } from './types'

type More = Partial<Omit<Ware, 'id'>>

/**
 * A page of a shop window. Each line is a product: its picture, its price in euros, its name and what it is like.
 * `more` has the rest by their names, `all` what they share. Their numbers follow their order: new ones go to the end.
 */
export function page(id: number, title: string, lines: string, more: Record<string, More> = {}, all: More = {}) {
  const wares = lines
    .trim()
    .split('\n')
    .map((line, index): Ware => {
      const [, picture, price, name, description] = /^(\S+) +(\d+\.\d\d) +([^:]+): (.+)$/.exec(line.trim()) ?? []
      if (!picture || !price || !name || !description) throw new Error(`No product: ${line}`)
      const cents = Number(price.replace('.', ''))
      return named({ id: id * 100 + index + 1, name, description, price: cents, picture, ...all, ...more[name] })
    })
  for (const name of Object.keys(more))
    if (!wares.some(ware => ware.name === name)) throw new Error(`${title} has no ${name}`)
  return { id, title, wares } satisfies ShopWindow['pages'][number]
}

/** In a cart, a variant has to say what it is. */
function named(ware: Ware): Ware {
  for (const [first, seconds] of Object.entries(ware.variants?.values ?? {}))
    for (const [second, variant] of Object.entries(seconds)) variant.name ??= `${ware.name}, ${first}, ${second}`
  return ware
}

/** Offers end some days after the shop has opened. */
export const inDays = (days: number) =>
  new Date(Date.now() + days * 86_400_000).toLocaleDateString('it', { day: 'numeric', month: 'long' })
