import { expect, test } from 'vitest'
import { readAnswer, readProduct, readShowcase } from './answers'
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

test('what is reckoned with is a number, and a no is a no', () => {
  const variation = {
    id: '07',
    nome: '5',
    isAddable: '0',
    maxQuantity: '3',
    prices: [{ format: '1', addPrice: '0.50' }],
  }
  const answer = { id: '201', codice: '0201', prices: null, variations: { ingredients: [variation], addable: null } }
  expect(readProduct(answer as never)).toEqual({
    ...{ id: '201', codice: '0201', prices: [] },
    variations: {
      ingredients: [{ ...variation, isAddable: 0, maxQuantity: 3, prices: [{ format: '1', addPrice: 0.5 }] }],
      addable: [],
    },
  })
  expect(readProduct({} as never).variations).toEqual({ ingredients: [], addable: [] })
  const categorie = [{ id: '1', products: [{ normalPrice: '7.50', descrizione: null }] }, { products: null }]
  expect(readShowcase({ style: '1', categorie } as never)).toEqual({
    style: 1,
    categorie: [{ id: '1', products: [{ normalPrice: 7.5 }] }, { products: [] }],
  })
})
