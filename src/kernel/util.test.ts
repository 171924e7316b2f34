/*
 * Pins down the helpers for failures, records, walks, durations and queries, mostly at their
 * edges: empty input, repeated keys, early stops and malformed data.
 */
import { expect, test, vi } from 'vitest'
import { array2qstring, buildActionUrl, qstring2array, urlToJson } from './query'
import { exception, fillDefault, foreach, formatCurrency, getHumanTimeDifference } from './util'

test('extras lie over the fields of an exception', () => {
  expect(exception('m', 49)).toEqual({ message: 'm', status: 49, data: undefined })
  expect(exception('m', 49, null, { status: 2, httpStatus: 500 })).toEqual({
    message: 'm',
    status: 2,
    data: null,
    httpStatus: 500,
  })
})

test('foreach stops at exactly false', () => {
  const visit = vi.fn((value: number) => (value === 3 ? false : undefined))
  expect(foreach([0, 3, 5], visit)).toBe(true)
  // Keys are texts even for an array. The 5 is not visited, yet the answer is true because there
  // was something to walk.
  expect(visit.mock.calls.map(([value, key]: unknown[]) => [value, key])).toEqual([
    [0, '0'],
    [3, '1'],
  ])
  expect(foreach(null, visit)).toBe(false)
})

test('fillDefault fills the record in place', () => {
  const record = { a: null, b: undefined }
  expect(fillDefault(record, { a: 1, b: 2, c: 3 })).toBe(record)
  // A key that exists counts as filled even when its value is null or undefined; only the third
  // argument changes that.
  expect(record).toEqual({ a: null, b: undefined, c: 3 })
  expect(fillDefault(record, { a: 1, b: 2 }, true)).toEqual({ a: 1, b: 2, c: 3 })
})

// 90 gives one hour and a rest of 30. A full hour keeps the space behind "h", and zero gives an
// empty text.
test.each([
  [90, '1h 30min.'],
  [120, '2h '],
  [61, '1h 1min.'],
  [45, '45min.'],
  [0, ''],
])('%d minutes are "%s"', (minutes, text) => {
  expect(getHumanTimeDifference(minutes)).toBe(text)
})

test('queries', () => {
  expect(formatCurrency(1234.5)).toBe('1.234,50')
  // The last "a" wins, "b" without a sign lands under the empty key, and values stay encoded.
  // "__proto__" has to become an ordinary entry, and the fragment stays on the last value.
  const map = qstring2array('page.html?a=1&b&a=3&c=x%20y=z&__proto__=1#end')
  expect(Object.entries(map)).toEqual([
    ['a', '3'],
    ['', 'b'],
    ['c', 'x%20y=z'],
    ['__proto__', '1#end'],
  ])
  expect(Object.keys(qstring2array('page.html'))).toEqual([])
  // Empty texts and zeros drop out of the query.
  expect(array2qstring({ a: 1, b: '', c: 0, d: 'x' })).toBe('a=1&d=x')
  expect(buildActionUrl({ azione: 'page.html', storeId: 3, type: 2 })).toBe('page.html?storeId=3&type=2')
  expect(buildActionUrl({ azione: 'page.html' })).toBe('page.html')
})

test('urlToJson decodes twice', () => {
  const data = { text: 'è 100% & più' }
  const twice = encodeURIComponent(encodeURIComponent(JSON.stringify(data)))
  expect(urlToJson(`https://a.it/chiudi.html?data=${twice}`)).toEqual(data)
  // The data has to be the sole parameter: one before or after it gives null, as do a broken
  // escape and a missing query.
  for (const bad of [`x?a=1&data=${twice}`, `x?data=${twice}&b=1`, 'x?data=%', 'x']) expect(urlToJson(bad)).toBeNull()
})
