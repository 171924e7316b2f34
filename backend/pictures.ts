import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { readInside } from './content'
import { drawDish, drawIngredient } from './shop/drawing/dishes'
import { DISHES, INGREDIENTS } from './shop/menu'

const shop = fileURLToPath(new URL('shop', import.meta.url))

const drawn = new Map<string, string>()

/** "dish-201.svg", "ingredient-7.svg": drawn when first asked for. */
function draw(name: string): Buffer | undefined {
  const [, kind, id] = /^(dish|ingredient)-(\d+)\.svg$/.exec(name) ?? []
  const dish = kind === 'dish' && DISHES.get(Number(id))
  const ingredient = kind === 'ingredient' && INGREDIENTS[Number(id) - 1]
  const picture = drawn.get(name) ?? (dish ? drawDish(dish) : ingredient ? drawIngredient(ingredient) : undefined)
  if (picture) drawn.set(name, picture)
  return picture ? Buffer.from(picture) : undefined
}

/** A picture or a document of the demo shop. */
export const picture = (name: string) =>
  readInside(`${shop}/pictures`, name) ?? readInside(`${shop}/documents`, name) ?? draw(name)

/** The shop's colours, and the styles that stand beside its own pages. */
export function theme() {
  const styles = readdirSync(`${shop}/pages`).filter(name => name.endsWith('.css'))
  const files = ['theme.css', ...styles.sort().map(name => `pages/${name}`)]
  return files.map(name => readFileSync(`${shop}/${name}`, 'utf8')).join('\n')
}

/** Changes whenever the value does, and never otherwise. */
export const stamp = (value: unknown) =>
  createHash('sha256')
    .update(value instanceof Uint8Array ? value : JSON.stringify(value))
    .digest('hex')
    .slice(0, 12)
