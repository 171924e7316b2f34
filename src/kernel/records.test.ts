/*
 * Checks that the readers turn whatever a server writes into the promised type, and that a partial
 * answer changes only what it names.
 */
import { expect, test } from 'vitest'
import { amount, changesOf, flag, id, idOrNone, list, number, optional, record, text, unlessNo } from './records'

const NOTHING = [undefined, null, '', false]

test.each([
  ['number', number, undefined],
  ['amount', amount, 0],
  ['flag', flag, false],
  ['text', text, ''],
  ['id', id, ''],
  ['idOrNone', idOrNone, undefined],
  ['list', list(text), []],
  ['optional', optional(list(text)), undefined],
])('%s reads nothing, however it is written, as %j', (_, read, nothing) => {
  expect(NOTHING.map(value => read(value) as unknown)).toEqual(NOTHING.map(() => nothing))
})

// 6.9 and 1e3 pass Number as they are; the amounts with commas or signs need WRITTEN, which allows
// one run of digits, so a date with slashes is no number.
test.each([
  ['6.9', 6.9],
  ['6,90', 6.9],
  ['€ 6,90', 6.9],
  ['&euro; 1.234,50', 1234.5],
  ['-3,5 €', -3.5],
  ['1e3', 1000],
  ['a richiesta', undefined],
  ['12/05/2026', undefined],
  [{}, undefined],
])('%j is the number %j', (written, read) => {
  expect(number(written)).toBe(read)
})

test('an answer is laid over what is known as far as it says something', () => {
  // The missing note would read as an empty text, but changesOf drops it; a null name was said, so
  // it stays.
  const read = record({ name: text, isOpen: unlessNo, places: amount, note: text })
  expect(changesOf(read)({ name: null, places: '4', isOpen: 0 })).toEqual({ name: '', places: 4, isOpen: false })
})
