/*
 * Checks that the cash phrase goes from the notes together with its amount, while the customer's
 * other words stay.
 */
import { expect, test } from 'vitest'
import { state } from '../kernel/state'
import { withoutCashNote } from './cashNote'

// The amount ends at a space, so "50 2 campanelli" keeps its 2; without a digit nothing is cut.
test.each([
  ['PAGO CON 50', ''],
  ['PAGO CON 50 Suonare forte', 'Suonare forte'],
  ['Suonare forte pago con 1.234,56', 'Suonare forte'],
  ['Terzo piano PAGO CON 20 scala B', 'Terzo piano scala B'],
  ['PAGO CON 50 2 campanelli', '2 campanelli'],
  ['Pago con la carta', 'Pago con la carta'],
  [undefined, ''],
])('%s', (notes, left) => {
  state.LINGUA = { pay_with: 'PAGO CON' }
  expect(withoutCashNote(notes)).toBe(left)
})
