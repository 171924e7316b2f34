/*
 * Taps on the choices of a dish and compares what DishChoices then holds, costs and offers. The
 * dish comes from one answer that readProduct reads; choose turns a string of taps into calls, and
 * chosen writes the result back in a similar notation. The big table covers limits, free places,
 * formats and filters, and sends each result through a cart line and back. The allergen filter and
 * the texts live in shared state, which is reset before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { buildCartItemDetailFromDetails } from '../cart/lines'
import type { Id, Variation } from '../cart/types'
import { VariationStatus, VariationType } from '../kernel/enums'
import { resetState, state } from '../kernel/state'
import { readProduct } from './answers'
import { DishChoices, newItem } from './variations'

const COUNTED = { type: VariationType.addableInQuantity }
/**
 * The filter holds it as a number, while variation 11 carries it as a string and still has to be
 * found.
 */
const MILK = 7

/** The second format costs half as much again. */
const variation = (id: number, addPrice: number, more: { removePrice?: number; [field: string]: unknown } = {}) => {
  // Not scaled by format, unlike addPrice. Variation 21 has -0.5, so leaving it out brings 10 down
  // to 9.5.
  const { removePrice = 0, ...rest } = more
  const prices = [1, 2].map(format => ({
    format,
    addPrice: addPrice * (format === 2 ? 1.5 : 1),
    removePrice,
  }))
  return { id, nome: `v${id}`, type: VariationType.boolean, prices, ...rest }
}

/**
 * The categories stand in the order 2, 1, 3, which lets the test of minimums tell the lowest id
 * from the first one listed. Ingredient 21 belongs to category 1, so leaving it out takes up a
 * place there.
 */
const answer = {
  id: 201,
  nome: 'Margherita',
  prices: [
    { format: 1, price: 10 },
    { format: 2, price: 15 },
  ],
  variations: {
    ingredients: [
      variation(21, 2, { variazioneGruppoId: 1, removePrice: -0.5, allergens: [MILK] }),
      variation(22, 1, { isAddable: false }),
      variation(23, 1, { isRemovable: 0 }),
      variation(24, 1, { ...COUNTED, isRemovable: true }),
      variation(25, 1, COUNTED),
    ],
    addable: [
      {
        id: 2,
        description: 'Salse',
        config: { maximumFreeNumber: 1, minimumNumber: 1 },
        items: [variation(5, 1, { variazioneGruppoId: '2' }), variation(3, 1.5, { variazioneGruppoId: 2 })],
      },
      {
        id: 1,
        description: 'Verdure',
        config: { maximumNumber: 2, minimumNumber: 1 },
        items: [
          variation(11, 1, { variazioneGruppoId: 1, allergens: [String(MILK)] }),
          variation(12, 1.5, { variazioneGruppoId: 1, formatAvailability: ['1'] }),
          variation(13, 0.5, { variazioneGruppoId: 1, ...COUNTED }),
          variation(14, 1, { formatAvailability: [] }),
        ],
      },
      {
        id: 3,
        description: 'Gusti',
        config: { maximumFreeNumber: 2 },
        items: [
          variation(31, 0.5, { variazioneGruppoId: 3, ...COUNTED, maxQuantity: 3 }),
          variation(32, 2, { variazioneGruppoId: 3 }),
        ],
      },
    ],
  },
}
const product = readProduct(answer)

const find = (dish: DishChoices, id: Id) => dish.findOriginalVariationById(id) as Variation

/** "+5 -21 f2 no7": taps on plus and minus, a change of the format, an allergen kept out. */
function choose(taps: string, { quantity = 1, discount = 0 } = {}) {
  const dish = new DishChoices(product, { ...newItem(), quantity, discount })
  dish.changeFormat(1)
  // The id is a string here while the fixture has numbers, so formats and variations have to be
  // matched across both types.
  for (const [, sign, id] of taps.matchAll(/([+-]|f|no)(\d+)/g)) {
    if (sign === 'f') dish.changeFormat(id)
    else if (sign === 'no') {
      state.ALLERGEN_FILTER = [Number(id)]
      dish.evaluateVariationsShowing()
    } else dish.editVariation(VariationStatus[sign === '+' ? 'added' : 'removed'], find(dish, id))
  }
  return dish
}

/** "2x31(1)": two of which one is free. */
const chosen = ({ item }: DishChoices) =>
  Object.values(item.variations)
    .filter(({ status }) => status !== VariationStatus.none)
    .map(({ status, quantity, freeQuantity, originalVariation: { id } }) => {
      // Object.values gives integer keys in ascending order, so the taps +5 +3 are expected as +3
      // +5(1).
      const count = quantity > 1 ? `${quantity}x` : ''
      return `${status === VariationStatus.added ? '+' : '-'}${count}${id}${freeQuantity ? `(${freeQuantity})` : ''}`
    })
    .join(' ')

beforeEach(resetState)

// From a price of 10, -21 +11 +12 ends at 10.5: leaving out 21 and adding 11 fill the two places
// of category 1, and 12 is refused. With +5 +3 the first is free and 3 pays 1.5; giving up 5
// passes the free place to 3, back to 10. Four taps on 31 stop at its maxQuantity of 3, two of
// them free, so one pays 0.5.
test.each([
  // A category takes no more than its maximum, and what is left out of the dish counts too.
  ['+11 +12 +13', '+11 +12', 12.5],
  ['-21 +11 +12', '+11 -21', 10.5],
  ['+11 +12 -21', '+11 +12', 12.5],
  ['+13 +13 +13', '+2x13', 11],
  // An ingredient is in the dish, doubled or left out; each way back leads through the middle.
  ['-21', '-21', 9.5],
  ['-21 +21', '', 10],
  ['-21 +21 +21', '+21', 12],
  ['+21 +21', '+21', 12],
  ['+21 -21', '', 10],
  ['+22', '', 10],
  ['-22 +22 +22', '', 10],
  ['-23', '', 10],
  ['+23 -23 -23', '', 10],
  // In a quantity: only what says so can be taken out.
  ['-25', '', 10],
  ['+25 +25 -25', '+25', 11],
  ['-24', '-24', 10],
  ['-24 +24', '', 10],
  ['-24 +24 +24', '+24', 11],
  ['+24 -24', '', 10],
  ['+31 +31 +31 +31', '+3x31(2)', 10.5],
  // What was taken while it was free stays free; a place that is given up goes to the lowest id that pays.
  ['+5 +3', '+3 +5(1)', 11.5],
  ['+5 +3 -5', '+3(1)', 10],
  ['+31 +32 +31', '+2x31(1) +32(1)', 10.5],
  ['+31 +32 +31 -31', '+31(1) +32(1)', 10],
  ['+31 +31 +32 -31', '+31(1) +32(1)', 10],
  // What the format does not offer, or the filter keeps out, is no longer chosen; ingredients always stay.
  ['+11 +12 f2', '+11', 16.5],
  ['+12 f2 f1', '', 10],
  ['+11 +21 no7', '+21', 12],
] as const)('%s leaves %s for %d €', (taps, expected, price) => {
  // After f2 the dish costs 15 and variation 11 costs 1.5, giving 16.5; 12 exists for format 1
  // only and does not return with f1.
  const dish = choose(taps)
  expect([chosen(dish), dish.item.amount]).toEqual([expected, price])

  // A line of the cart brings back the same dish.
  const line = buildCartItemDetailFromDetails(dish.item, product)
  // Starts without variations and with an amount of 0, so the price can match only if it is worked
  // out anew.
  const again = new DishChoices(product, { ...dish.item, variations: {}, amount: 0 })
  again.buildWorkingVariationsFromItem([line])
  expect([chosen(again), again.item.amount]).toEqual([expected, price])
})

test('an allergen that is kept out is no addition, also where the dish has it already', () => {
  const cheese = variation(41, 2, { allergens: [MILK] })
  // The same variation is in the dish and on offer. The filter undoes doubling it but keeps it
  // left out when that was chosen.
  const variations = { ingredients: [cheese], addable: [{ id: 4, items: [cheese] }] }
  const both = readProduct({ ...answer, variations })
  const [ingredient, addition] = [both.variations.ingredients[0], both.variations.addable[0].items[0]]
  state.ALLERGEN_FILTER = [MILK]
  for (const [status, left] of [
    [VariationStatus.added, ''],
    [VariationStatus.removed, '-41'],
  ] as const) {
    const dish = new DishChoices(both, newItem())
    dish.editVariation(status, ingredient)
    dish.evaluateVariationsShowing()
    expect([chosen(dish), dish.isVisible(ingredient), dish.isOffered(addition)]).toEqual([left, true, false])
  }
})

test('the discount is taken once, and nobody is paid for eating', () => {
  const shown = (discount: number) => {
    const { amount, amountToShow } = choose('+5 +3', { quantity: 2, discount }).item
    return [amount, amountToShow]
  }
  // (10 + 1.5) x 2 makes the amount 23, before any discount. Taking 1 off the line, not off each
  // piece, shows 22; 30 stops at 0.
  expect([shown(1), shown(30)]).toEqual([
    [23, 22],
    [23, 0],
  ])
})

test('buttons that would do nothing are dimmed', () => {
  const dimmed = (taps: string) => {
    const dish = choose(taps)
    const { ingredients, addable } = product.variations
    return [
      ...ingredients.filter(one => dish.getRemoveIngredientButtonIsDisabled(one)).map(({ id }) => `-${id}`),
      ...ingredients.filter(one => dish.getAddIngredientButtonIsDisabled(one)).map(({ id }) => `+${id}`),
      ...addable.flatMap(({ items }) =>
        items.filter(one => dish.needsToDisableAddButton(one)).map(({ id }) => `+${id}`),
      ),
    ].join(' ')
  }
  // Neither 23 nor 25 can be left out, and 22 cannot be doubled.
  expect(dimmed('')).toBe('-23 -25 +22')
  // Category 1 is full with 21 left out and 11 added, so 11, 12 and 13 are dimmed. The plus of 22
  // works again, since it brings the ingredient back.
  expect(dimmed('-21 +11 -22 +23')).toBe('-21 -22 -25 +23 +11 +12 +13')
  expect(dimmed('+31 +31 +31')).toBe('-23 -25 +22 +31')
})

test('a row tells what it costs, or would cost now', () => {
  const prices = (taps: string) => {
    const dish = choose(taps)
    return [21, 22, 3, 5, 31].map(id => dish.getRowPrice(find(dish, id)))
  }
  expect(prices('')).toEqual([2, undefined, 0, 0, 0])
  // 5 holds the one free place of its category, so 3 would cost 1.5; of three pieces of 31 two are
  // free and one pays 0.5.
  expect(prices('-21 -22 +5 +31 +31 +31')).toEqual([-0.5, undefined, 1.5, 0, 0.5])
})

test('a minimum that is not reached is named, the lowest category first', () => {
  state.LINGUA = { need_to_reach_min_variations_number: '%1% di %2%' } as never
  const missing = (taps: string) => {
    try {
      choose(taps).checkForMinimumVariationsNumber()
      return undefined
    } catch (failure) {
      return (failure as { message: string }).message
    }
  }
  // Leaving out 21 counts as a choice in category 1, so category 2 is named next; 5 settles that,
  // and category 3 has no minimum.
  expect([missing(''), missing('-21'), missing('-21 +5')]).toEqual(['1 di Verdure', '1 di Salse', undefined])
})

test('a line with something that is no longer offered says what', () => {
  // The dish has no variation 99, so the message has to take the name from the line's own
  // description.
  const gone = { variationId: 99, operator: 1, quantity: 1, freeQuantity: 0, description: '+ Tartufo', price: 5 }
  const dish = choose('')
  expect(() =>
    dish.buildWorkingVariationsFromItem([
      { description: '', productId: 201, portion: 0, price: 10, variations: [gone] },
    ]),
  ).toThrow(expect.objectContaining({ message: expect.stringContaining('+ Tartufo') }))
})
