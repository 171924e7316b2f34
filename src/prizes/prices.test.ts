/*
 * Checks how prices are coloured, how the number of pieces is read and which price a customer
 * pays. Small builders make prizes from the few fields that these rules read, so a row of a table
 * names little more than what matters to it.
 */
import { expect, test } from 'vitest'
import { CAN_PAY, CANNOT, type Prize, pieces, priceColours, priceFor } from './prices'

const prize = (punti: number, punti2 = 0, punti2_descri = 'e 3 €', quantita?: Prize['quantita']) =>
  ({ punti, punti2, punti2_descri, quantita }) as Prize
const gone = (quantita: Prize['quantita'], punti2 = 0) => prize(50, punti2, 'e 3 €', quantita)

// A second price within reach makes the first one look payable as well: with 100 points, prices of
// 120 and 80 give `true` twice. Being sold out blocks the first price, but not the second.
test.each<[string, Prize, balance: number | undefined, first: boolean, second?: boolean]>([
  ['enough', prize(100), 100, true],
  ['too few', prize(120), 100, false],
  ['enough for the second price', prize(120, 80), 100, true, true],
  ['too few for both', prize(160, 150), 100, false, false],
  ['enough for the first of two', prize(90, 150), 100, true, false],
  ['a second price without a text', prize(120, 80, ''), 100, false],
  ['sold out', gone(0), 100, false],
  ['the last one', gone(1), 100, true],
  ['sold out, with a second price', gone(0, 40), 100, true, true],
  ['a guest', prize(9000, 8000), undefined, true, true],
  ['a guest, sold out', gone(0, 40), undefined, true, true],
])('%s', (_, prize, balance, first, second) => {
  // `toEqual` takes a key that holds `undefined` for a missing one, so rows without `second` match
  // a result that has no `punti2`.
  const colour = (can?: boolean) => (can === undefined ? undefined : can ? CAN_PAY : CANNOT)
  expect(priceColours(prize, balance)).toEqual({ punti: colour(first), punti2: colour(second) })
})

test.each([
  ['infinita', undefined],
  [undefined, undefined],
  ['', 0],
  ['0', 0],
  [0, 0],
  ['3', 3],
])('of %j pieces %s are left', (said, left) => expect(pieces(said)).toBe(left))

test('a guest learns from the page of a prize that it is sold out', () => {
  expect(priceColours(gone(0, 40), undefined, true)).toEqual({ punti: CANNOT, punti2: CANNOT })
  expect(priceColours(gone(3), undefined, true)).toEqual({ punti: CAN_PAY })
})

test.each<[balance: number, points: number, more?: string]>([
  [120, 120],
  [119, 80, 'e 3 €'],
  // Too few for either: the server says so.
  [79, 120],
])('with %i points she pays %i', (balance, points, more) => {
  expect(priceFor(prize(120, 80), balance)).toEqual({ points, more })
})
