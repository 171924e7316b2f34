/*
 * Drives the three number views without drawing them: each test builds one from its params, calls
 * the methods that buttons and fields would call, and compares what reached confirmCallback.
 * Amounts go in and out in whole currency, while maximum and remaining are in cents, so the tests
 * divide those by 100.
 */
import { expect, test } from 'vitest'
import { state } from '../kernel/state'
import { InsertCoversNumberModal, SelforderCustomerCashInfoModal, SelforderEditPrepaidAmountModal } from './numbers'

/** The answers that a view gives, and the way to give it back to the test. */
function answers<T>() {
  const given: T[] = []
  return { given, confirmCallback: (answer: T) => void given.push(answer) }
}

test.each([
  [undefined, 1],
  [0, 1],
  [3, 3],
])('covers start from %s as %i, and never go below one', (coversNumber, first) => {
  const { given, confirmCallback } = answers<number>()
  const view = new InsertCoversNumberModal({ coversNumber, confirmCallback })
  view.confirm()
  view.increment()
  view.confirm()
  // From 4 covers three steps down reach 1; the other two must leave it there.
  for (let i = 0; i < 5; i++) view.decrement()
  view.confirm()
  expect(given).toEqual([first, first + 1, 1])
})

// 2349 cents are refused and 2350 pass. A word such as "ciao" has to be parsed to a number below
// that, since NaN < 2350 is false and would let a note through.
test.each<[typed: string, isExact: boolean, note: (string | null)[]]>([
  ['', false, []],
  ['', true, [null]],
  ['20', false, []],
  ['23,49', false, []],
  ['23,50', false, ['PAGO CON 23,50']],
  ['23.5', false, ['PAGO CON 23.5']],
  ['50 ', false, ['PAGO CON 50 ']],
  ['1.000,00', false, ['PAGO CON 1.000,00']],
  ['ciao', false, []],
])('with 23.50 to pay, "%s" in cash and "exactly" %s give the notes %j', (typed, isExact, notes) => {
  state.LINGUA = { pay_with: 'PAGO CON' }
  const { given, confirmCallback } = answers<string | null>()
  const view = new SelforderCustomerCashInfoModal({ amount: 23.5, confirmCallback })
  view.noNeedChange = isExact
  view.write(typed)
  view.confirm()
  expect(given).toEqual(notes)
})

test('an amount that is typed takes the place of the exact one', () => {
  const { given, confirmCallback } = answers<string | null>()
  const view = new SelforderCustomerCashInfoModal({ amount: 10, confirmCallback })
  view.noNeedChange = true
  view.write('2')
  // 2 is less than the 10 to pay, yet complete: the amounts are compared only in confirm.
  expect([view.noNeedChange, view.isComplete()]).toEqual([false, true])
  view.write('')
  expect([view.noNeedChange, view.isComplete()]).toEqual([false, false])
  expect(given).toEqual([])
})

type Credit = { amount?: number; maximumAmount?: number; threshold?: number; step?: number }

// With 17 of credit, a threshold of 5 and steps of 5, the choices are 5, 10 and 15, so 12 starts
// at 15. In the last case the credit is below the threshold: there are no steps, and neither
// button moves the amount.
test.each<[Credit, shown: string, maximum: number, less: number, more: number]>([
  [{ amount: 12, maximumAmount: 17, threshold: 5, step: 5 }, '15,00', 15, 10, 15],
  [{ amount: 10, maximumAmount: 17, threshold: 5, step: 5 }, '10,00', 15, 5, 10],
  [{ maximumAmount: 17, threshold: 5, step: 5 }, '15,00', 15, 10, 15],
  // As fractions, the three steps would come out above the maximum.
  [{ maximumAmount: 0.3, step: 0.1 }, '0,30', 0.3, 0.2, 0.3],
  [{ amount: 5, maximumAmount: 3, threshold: 5, step: 5 }, '5,00', 3, 5, 5],
])('credit in steps: %j starts at %s of %d, then %d, then %d', (credit, shown, maximum, less, more) => {
  const { given, confirmCallback } = answers<number>()
  const view = new SelforderEditPrepaidAmountModal({ ...credit, confirmCallback })
  expect([view.amount, view.maximum / 100]).toEqual([shown, maximum])
  view.decrement()
  view.confirm()
  view.increment()
  view.confirm()
  expect(given).toEqual([less, more])
})

// An empty field counts as all 17 while it is open, but sends 0.
test.each<[typed: string, remaining: number, isAllowed: boolean, sent: number]>([
  ['12,5', 4.5, true, 12.5],
  ['12.5', 4.5, true, 12.5],
  ['', 0, true, 0],
  ['4', 13, false, 4],
  ['20', -3, false, 20],
])('of a credit of 17, "%s" leaves %d, is within the limits: %s, and sends %d', (typed, remaining, isAllowed, sent) => {
  const { given, confirmCallback } = answers<number>()
  const view = new SelforderEditPrepaidAmountModal({ maximumAmount: 17, threshold: 5, confirmCallback })
  expect(view.amount).toBe('17,00')
  view.write(typed)
  expect([view.remaining / 100, view.isComplete()]).toEqual([remaining, isAllowed])
  view.confirm()
  expect(given).toEqual([sent])
})
