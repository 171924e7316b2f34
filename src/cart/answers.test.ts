import { expect, test } from 'vitest'
import { readAnswer } from './answers'
import type { Cart } from './types'

test('nothing, null and an empty list are the same to a screen', () => {
  const cart = (items: unknown, more?: object) => ({ cart: { items, ...more } as Cart })
  const dish = { description: 'Diavola', variations: [] }
  const complete = [{ details: [dish], menuItems: undefined }]
  for (const variations of [undefined, null, []]) {
    const items = [{ details: [{ ...dish, variations }], menuItems: variations && undefined }]
    expect(readAnswer(cart(items, { notes: null, groupedItems: [{ items }, {}] }))).toEqual(
      cart(complete, { groupedItems: [{ items: complete }, { items: [] }] }),
    )
  }
  const menu = readAnswer(cart([{ menuItems: [{ details: [{}] }, { details: null }] }])).cart.items[0]
  expect(menu).toEqual({ details: [], menuItems: [{ details: [{ variations: [] }] }, { details: [] }] })
  expect(readAnswer(cart(null)).cart.items).toEqual([])
})
