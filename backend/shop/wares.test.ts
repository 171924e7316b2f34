/*
 * Checks the hand-written shop windows as data: ids, pictures, attribute sets and offers. Every
 * test collects what is wrong and compares it with an empty list, so a failure names the products
 * at fault.
 */
import { expect, test } from 'vitest'
import { picture } from '../server/pictures'
import { ATTRIBUTES, WINDOWS } from './wares'
import type { Variant, Ware } from './wares/types'

const wares = WINDOWS.flatMap(({ pages }) => pages.flatMap(({ wares }) => wares))
const variantsOf = ({ variants }: Ware) => Object.values(variants?.values ?? {}).flatMap(Object.values) as Variant[]
/**
 * Gives each repeat after the first, so [7, 8, 7] gives [7], and an empty result means that all
 * are different.
 */
const twice = <T>(all: T[]) => all.filter((one, at) => all.indexOf(one) !== at)

test('every product of the shop windows can be shown and ordered', () => {
  expect(twice(wares.map(({ id }) => id))).toEqual([])
  expect(twice(WINDOWS.flatMap(({ id, pages }) => [`window ${id}`, ...pages.map(page => page.id)]))).toEqual([])

  const missing = wares.flatMap(ware => {
    const { pdf, attributes } = ware
    // Variants may bring pictures of their own, so they are looked up along with those of the
    // product.
    const shown = [ware, ...variantsOf(ware)].flatMap(({ picture, gallery = [] }) => [picture, ...gallery])
    return [
      ...shown.filter(name => name && !picture(`wares/${name}.webp`)),
      ...(pdf && !picture(pdf) ? [pdf] : []),
      ...(attributes && !ATTRIBUTES.some(({ id }) => id === attributes) ? [`attributes ${attributes}`] : []),
      ...Object.entries(ware.variants?.values ?? {}).flatMap(([first, seconds]) =>
        Object.keys(seconds).length ? [] : [`${ware.name}, ${first}`],
      ),
    ]
  })
  expect(missing).toEqual([])
})

test('no offer costs more than the product itself, and none is without an effect', () => {
  const odd = wares.flatMap(ware =>
    [ware, ...variantsOf(ware).map(variant => ({ ...ware, ...variant }))].filter(({ price, offer }) => {
      if (!offer) return false
      // A card price alone is measured against the normal price: 550 against 620 passes, while 620
      // against 620 would be odd.
      const general = offer.price ?? price
      return offer.price === undefined && offer.card === undefined
        ? true
        : general > price || (offer.card ?? 0) >= general
    }),
  )
  expect(odd.map(({ name }) => name)).toEqual([])
})

test('what can be added and left out has ids of its own', () => {
  for (const { removals, additions } of ATTRIBUTES)
    expect(
      twice(
        [removals, additions]
          .flatMap(Object.values)
          .flat()
          .map(({ id }) => id),
      ),
    ).toEqual([])
})
