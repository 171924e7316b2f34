/*
 * Checks the builders and readers of cart lines against one pizza and a handful of variations. The
 * helpers make a variation, a choice of it and the details of a line, and the builders turn these
 * into what the cart gets. Nothing is mocked: what depends on the cart, such as subcarts, stock
 * and ordered pieces, is read from `cartRecord`, so a test sets its fields before it calls the
 * functions.
 */
import { beforeEach, expect, test } from 'vitest'
import { readProduct } from '../catalogue/answers'
import * as lines from './lines'
import { cartRecord } from './record'
import type { Cart, Checkout, ItemDetails, Variation, WorkingVariation } from './types'

const variation = (id: number, nome: string) => ({ id, nome, type: 1, plusText: '+', minusText: 'senza' }) as Variation
const [basil, olives, speck, unknown] = [
  variation(1, 'Basilico'),
  variation(2, 'Olive'),
  variation(3, 'Speck'),
  variation(9, 'Oro'),
]

/**
 * Olives are both an ingredient and addable, so the product lists their id twice. Its order is
 * olives, basil, speck.
 */
const pizza = readProduct({
  id: 201,
  nome: 'Margherita',
  prices: [{ format: 1, price: 7.5 }],
  // What is on the dish already can be had twice.
  variations: { ingredients: [olives, basil], addable: [{ id: 5, description: 'Salumi', items: [speck, olives] }] },
  repartoId: 4,
  aliquotaIva: 10,
  categoriaId: 2,
  codice: 'T201',
})

const choice = (
  originalVariation: Variation,
  status: number,
  more: Partial<WorkingVariation> = {},
): WorkingVariation => ({
  ...{ quantity: 1, freeQuantity: 0, price: 0.5, status, originalVariation },
  ...more,
})

/**
 * The choices are keyed by the id of their variation, so a second choice of the same one would
 * replace the first.
 */
const details = (chosen: WorkingVariation[] = [], more: Partial<ItemDetails> = {}): ItemDetails => ({
  ...{ price: 7.5, description: 'Normale Margherita', discount: 0, productId: 201, quantity: 2 },
  ...{ format: 1, composition: -1, portion: 0, amount: 0 },
  variations: Object.fromEntries(chosen.map(one => [one.originalVariation.id, one])),
  ...more,
})

beforeEach(() => {
  // The record is one object shared by all tests: a cart left from one would put a subcart into
  // the lines of the next.
  Object.assign(cartRecord, { cart: null, checkout: null, stockAvailability: null })
})

test('a line has what was chosen, in the order of the dish', () => {
  // Olives drop out for their status 0, and id 9 because the pizza does not list it. The other two
  // follow the pizza, basil before speck.
  const chosen = [
    choice(speck, 1, { quantity: 2, variationGroupId: 5 }),
    choice(olives, 0),
    choice(basil, 2),
    choice(unknown, 1),
  ]
  expect(lines.buildItemFromDetails(details(chosen), pizza)).toEqual({
    productId: 201,
    description: 'Normale Margherita',
    quantity: 2,
    price: 7.5,
    departementId: 4,
    vatPercentage: 10,
    categoryId: 2,
    productCode: 'T201',
    format: 1,
    composition: -1,
    oneTimeOfferId: null,
    details: [
      {
        description: 'Normale Margherita',
        productId: 201,
        portion: 0,
        price: 7.5,
        variations: [
          { variationId: 1, operator: 2, quantity: 1, freeQuantity: 0, description: 'senza Basilico', price: 0.5 },
          {
            variationId: 3,
            operator: 1,
            quantity: 2,
            freeQuantity: 0,
            description: '+ Speck',
            price: 0.5,
            variationGroupId: 5,
          },
        ],
      },
    ],
  })
  // Without the removal of repeated ids, the one choice of olives would come out twice.
  const twice = lines.buildItemFromDetails(details([choice(olives, 1)]), pizza).details[0]
  expect(twice?.variations).toHaveLength(1)
  const offered = lines.buildItemFromDetails(details([], { crossSellProductId: '12' }), pizza, { oneTimeOfferId: 3 })
  expect(offered).toMatchObject({ crossSellProductId: 12, oneTimeOfferId: 3 })
})

test('at a shared table everybody has her own lines', () => {
  // The line is built anew at each call, so it carries the subcart of the cart set at that moment
  // unless `line` overrides it.
  const mayEdit = (line: object) =>
    lines.isItemEditableByCurrentCustomer({ ...lines.buildCartItemFromDetails(details(), pizza), ...line })
  // Without a cart there is no subcart to compare with, and even a foreign uuid passes.
  expect(mayEdit({ subcartUuid: 'b' })).toBe(true)
  cartRecord.cart = { subcarts: [{ id: 7 }, { id: 8 }] } as Cart
  expect(lines.buildItemFromDetails(details(), pizza)).toMatchObject({ subcartId: 7 })
  expect([mayEdit({}), mayEdit({ subcartId: '7' }), mayEdit({ subcartId: 8 })]).toEqual([true, true, false])
  // Once the subcart has a uuid, that alone decides: the second line still has subcartId 7 and is
  // refused.
  cartRecord.cart = { subcarts: [{ id: 7, uuid: 'a' }] } as Cart
  expect([mayEdit({}), mayEdit({ subcartUuid: 'b' })]).toEqual([true, false])
})

test('prices on the phone', () => {
  const taken = { price: 1, quantity: 0, freeQuantity: 0 }
  // A quantity of 0 counts as one: 5 + 1 × 1 + 1 × 2 = 8.
  const line = { details: [{ price: 5, variations: [taken, { ...taken, quantity: 2 }] }] } as never
  expect(lines.getCartItemAmount(line)).toBe(8)
  const price = (price: number, quantity: number, freeQuantity = 0) =>
    lines.getVariationFinalPrice({ price, quantity, freeQuantity })
  // 0.5 × (3 − 1) = 1, 0.5 × 2 = 1 as the sign is ignored, and 0.5 × 1 for a quantity of 0.
  expect([price(0.5, 3, 1), price(0.5, -2), price(0.5, 0)]).toEqual([1, 1, 0.5])
  expect([0, 1, 2].map(quantity => lines.getVariationPrefix({ quantity }))).toEqual(['', '', '2x '])
})

test('a menu of single choices sends only what was chosen', () => {
  const item = lines.buildCartItemFromDetails(details(), pizza)
  const groups = [{ id: 1, item }, { id: 2 }, { id: 3, item }]
  const build = (type: number) => lines.buildMenuItem({ quantity: 2, amount: 30 }, { id: 4, type, groups })
  expect(build(1)).toEqual({ menuId: 4, quantity: 2, price: 30, groups: [groups[0], groups[2]] })
  expect(build(2).groups.map(({ id }) => id)).toEqual([1, 2, 3])
})

type Stock = { left?: number; alarm?: number }
test.each<[Stock, number | null]>([
  [{ left: 0 }, 1],
  [{ left: 0, alarm: 3 }, 1],
  [{ left: 1, alarm: 3 }, 2],
  [{ left: 3, alarm: 3 }, 3],
  [{ left: 4, alarm: 3 }, null],
  [{ left: 1 }, null],
  [{ alarm: 3 }, null],
])('stock %o', ({ left, alarm }, status) => {
  const dish = { stockProductId: 8, stockLevelAlarmInApp: alarm }
  // Null as long as no stock has been loaded, whatever the alarm.
  expect(lines.getProductStockStatus(dish)).toBe(null)
  const labels = [{ selforder_code: '3', content: 'Ancora {{quantita}}' }]
  cartRecord.stockAvailability = { stock: left === undefined ? {} : { 8: left }, labels }
  expect(lines.getProductStockStatus(dish)).toBe(status)
  // The only label has the code '3', which matches the number 3, so the other statuses find none.
  expect(lines.getProductStockLabel(status, dish)?.content).toBe(status === 3 ? 'Ancora 3' : undefined)
})

test('pieces of a dish are counted in all its forms', () => {
  const line = (productId: number, quantity: number) => ({ quantity, details: [{ productId }] })
  // The count reads the cart of the checkout, not `cartRecord.cart`: 2 + 1 pieces of 201, without
  // the 5 of 202.
  cartRecord.checkout = { cart: { items: [line(201, 2), line(202, 5), line(201, 1)] } } as unknown as Checkout
  expect(lines.getOrderedProductNumber('201')).toBe(3)
})
