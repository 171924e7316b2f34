/*
 * Puts the single windows together in the order of the list, and can make one of any size by
 * repeating their products.
 */
import { BAKERY } from './wares/bakery'
import { CELLAR } from './wares/cellar'
import { COUNTER } from './wares/counter'
import { EVENINGS } from './wares/evenings'
import { GIFTS } from './wares/gifts'
import { LARDER } from './wares/larder'
import type { ShopWindow, Ware } from './wares/types'

export { ATTRIBUTES } from './wares/attributes'

export const WINDOWS: ShopWindow[] = [LARDER, COUNTER, CELLAR, GIFTS, BAKERY, EVENINGS]

/** A window as large as one likes, to see how long its lists take. */
export function manyWares(count: number, id = 90): ShopWindow {
  const all = WINDOWS.flatMap(({ pages }) => pages.flatMap(({ wares }) => wares))
  const wares = Array.from({ length: count }, (_, index) => {
    // Starts again from the first product when all are used up; the new id and the number in the
    // name keep the copies apart.
    const { name, ...ware } = all[index % all.length] as Ware
    return { ...ware, id: id * 100_000 + index, name: `${name} ${index + 1}` }
  })
  return { ...LARDER, id, pages: [{ id: id * 100, title: 'Tutto', wares }] }
}
