/*
 * Feeds the readers of a dish and of a showcase with loose input, such as numbers as texts, flags
 * as '0' or '', null and absent lists, and checks the typed records that come out. The matching is
 * partial, so a field that is not named in an expectation may hold anything.
 */
import { expect, test } from 'vitest'
import { VariationType } from '../kernel/enums'
import { readProduct, readShowcase } from './answers'

test('a dish has what can be chosen for it, whatever the server leaves out', () => {
  expect(readProduct(undefined).variations).toMatchObject({ ingredients: [], addable: [] })
  const { addableInQuantity, boolean } = VariationType
  // The last two both end as not removable, for different reasons: an empty text is a no, and what
  // is counted needs an explicit yes.
  const ingredients = [
    { id: '07', nome: 5, isAddable: '0', maxQuantity: '3', prices: null, allergens: ['7'] },
    { type: String(boolean), isRemovable: '' },
    { type: addableInQuantity },
  ]
  const { variations, prices } = readProduct({ prices: { 1: { price: '7.50' } }, variations: { ingredients } })
  expect(prices).toMatchObject([{ price: 7.5 }])
  expect(variations.ingredients).toMatchObject([
    { id: '07', nome: '5', isAddable: false, isRemovable: true, maxQuantity: 3, prices: [], allergens: [7] },
    { isAddable: true, isRemovable: false },
    { isAddable: true, isRemovable: false },
  ])
  // An absent limit stays absent, since 0 would read as a limit of none.
  expect(variations.ingredients[2].maxQuantity).toBeUndefined()
})

test('a menu has dishes with the dishes that go with them, and 0 is no size', () => {
  const dish = { normalPrice: '7.50', isComposition: '0', forcedFormatId: '0', formatId: 2 }
  const categorie = [{ id: '1', products: [{ ...dish, crossSellingProducts: [{ normalPrice: '2' }] }] }, {}]
  const showcase = readShowcase({ style: '1', categorie, stockAvailability: { stock: { 7: '3', 8: null } } })
  // Checked apart from the sizes that stay: '0' is dropped, while the 2 of `formatId` is kept.
  expect(showcase.categorie[0].products[0].forcedFormatId).toBeUndefined()
  expect(showcase).toMatchObject({
    style: 1,
    stockAvailability: { stock: { 7: 3 } },
    categorie: [
      {
        id: '1',
        products: [
          {
            ...{ normalPrice: 7.5, isComposition: false, formatId: 2 },
            crossSellingProducts: [{ normalPrice: 2, crossSellingProducts: [] }],
          },
        ],
      },
      { products: [] },
    ],
  })
})
