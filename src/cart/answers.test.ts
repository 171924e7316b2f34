import { expect, test } from 'vitest'
import { readCheckout, readProduct, readShowcase } from './answers'

test('nothing, null and an empty list are the same to a screen', () => {
  const dish = { description: 'Diavola', variations: [] }
  const complete = [{ details: [dish] }]
  for (const variations of [undefined, null, []]) {
    const items = [{ details: [{ ...dish, variations }], menuItems: variations && undefined }]
    const cart = { items, notes: null, groupedItems: [{ items }, {}] }
    expect(readCheckout({ cart })).toEqual({
      cart: { items: complete, groupedItems: [{ items: complete }, { items: [] }] },
      options: {},
    })
  }
  const menuItems = [{ details: [{}] }, { details: null }]
  expect(readCheckout({ cart: { items: { 1: { menuItems } } } }).cart.items).toEqual([
    { details: [], menuItems: [{ details: [{ variations: [] }] }, { details: [] }] },
  ])
})

test('what is reckoned with is a number, a no is a no, and a text stays a text', () => {
  const options = { deliveryPriceDescription: '3', maxNotesCharacters: '90', requireAddress: '0', askForCashToPay: '1' }
  const cart = { id: '7', type: '3', amount: '7.50', notes: '12', floor: '2', isSlave: '0', items: [] }
  expect(readCheckout({ cart, options, deliveryPrice: '' })).toEqual({
    cart: { ...cart, type: 3, amount: 7.5, isSlave: false },
    options: { deliveryPriceDescription: '3', maxNotesCharacters: 90, requireAddress: false, askForCashToPay: true },
  })

  const variation = { id: '07', nome: '5', isAddable: '0', maxQuantity: '3' }
  const answer = { id: '201', codice: '0201', prices: null, variations: { ingredients: [variation], addable: null } }
  expect(readProduct(answer)).toEqual({
    ...answer,
    prices: [],
    variations: { ingredients: [{ ...variation, isAddable: false, maxQuantity: 3, prices: [] }], addable: [] },
  })
  expect(readProduct(undefined).variations).toEqual({ ingredients: [], addable: [] })

  const dish = {
    normalPrice: '7.50',
    descrizione: null,
    isComposition: '0',
    forcedFormatId: '0',
    crossSellingProducts: [{ normalPrice: '2' }],
  }
  expect(readShowcase({ style: '1', categorie: [{ id: '1', products: [dish] }, { products: null }] })).toEqual({
    style: 1,
    categorie: [
      { id: '1', products: [{ normalPrice: 7.5, isComposition: false, crossSellingProducts: [{ normalPrice: 2 }] }] },
      { products: [] },
    ],
  })
})
