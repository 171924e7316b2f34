/*
 * Pins down what the helpers for numbers, texts and dates answer, mostly in tables of input and
 * expected result. The clock is the only state involved: the test of dates fakes it, and it is set
 * back after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import * as f from './format'

afterEach(() => vi.useRealTimers())

// Halves follow the binary value: 1.005 is stored slightly below the half and gives 1,00, while
// 0.005 lies slightly above and gives 0,01. A text is read up to its comma, so "1.234,56" counts
// as 1.234.
test.each([
  [[1234.5, 2, ',', '.'], '1.234,50'],
  [[0.005, 2, ',', '.'], '0,01'],
  [[1.005, 2, ',', '.'], '1,00'],
  [[999.999, 2, ',', '.'], '1.000,00'],
  [[-1234.567, 2, ',', '.'], '-1.234,57'],
  [['1.234,56', 2, ',', '.'], '1,23'],
  [['abc', 2, ',', '.'], '0,00'],
  [[1234, 0, '', '.'], '1.234'],
  [[1_000_001, 0, '', '.'], '1.000.001'],
  [[-2.5, 0, '', '.'], '-2'],
  [[-123, 0, '', '.'], '-123'],
  [[1234.5, 2], '1,234.50'],
] as [Parameters<typeof f.number_format>, string][])('number_format %j gives %s', (args, result) => {
  expect(f.number_format(...args)).toBe(result)
})

// With both signs present the last one is the decimal sign; a single one is always decimal, so
// "1,234" is 1.234.
test.each([
  ['1.234,56', 1234.56],
  ['1,234.56', 1234.56],
  ['12,5', 12.5],
  ['€ -3,20', -3.2],
  ['1.234.567', 1.234],
  ['1,234', 1.234],
  ['12-3', 123],
  [undefined, 0],
])('parseStringAsNumber %j gives %d', (text, result) => {
  expect(f.parseStringAsNumber(text)).toBe(result)
})

// These calls run while the table is built, before any test starts: one that throws fails the
// whole file.
test.each([
  [f.arrotonda(2.5), 3],
  [f.arrotonda(-2.5), -2],
  [f.arrotonda(1.234, 2), 1.23],
  [f.text2float('1.234,50 &euro;'), 1234.5],
  [f.text2float(''), 0],
  [f.capitalize('è vero'), 'È vero'],
  [f.trim(' \n a \n\n b\n'), 'a\n\nb'],
  [f.trim(''), undefined],
  [f.htmlEntities(`<b>"x" & 'y'</b>`), `&lt;b&gt;&quot;x&quot; &amp; 'y'&lt;/b&gt;`],
  [f.double_json('{"a":1}{"b":"}{"}'), '{"a":1}{"b":"}{"}'],
  [f.double_json('{"a":1}{"b":2}'), '{"b":2}'],
  [f.double_json('[1'), '[1'],
  [f.data_ita('2024-03-05'), '05/03/2024'],
  [f.data_usa('05/03/2024'), '2024-03-05'],
  [f.italianDateTime('2024-03-05 09:07'), '05/03/2024 09:07'],
])('%j is %j', (result, expected) => {
  expect(result).toBe(expected)
})

test('checkJSON takes every JSON value but null', () => {
  const texts = ['ok', '123', 'true', '{"a":1}', '[1', '  ', '', 'null', null]
  expect(texts.filter(f.checkJSON)).toEqual(['123', 'true', '{"a":1}'])
})

test('disegnaStelle', () => {
  // A half star counts as empty, and a maximum of 0 falls back to five stars.
  const kinds = (...args: [number, number?]) => f.disegnaStelle(...args).match(/fa-star(-o)?/g)
  const [full, empty] = ['fa-star', 'fa-star-o']
  expect(kinds(3.5)).toEqual([full, full, full, empty, empty])
  expect(kinds(1, 2)).toEqual([full, empty])
  expect(kinds(0, 0)).toHaveLength(5)
})

test('validEmail', () => {
  const good = ['anna@posta.it', 'a.b-c@x.y.com', '"anna b"@posta.it', 'a@[127.0.0.1]']
  const bad = ['anna@posta', 'anna@posta.i', 'a..b@posta.it', 'a b@posta.it', 'anna', 'a@b@posta.it', '@posta.it']
  // Equality with the whole list demands both that no good address is dropped and that no bad one
  // passes.
  expect([...good, ...bad].filter(f.validEmail)).toEqual(good)
})

test('dates are told from now', () => {
  // Months count from 0: this is Friday, 14 June 2024.
  vi.useFakeTimers({ now: new Date(2024, 5, 14, 12, 30, 9) })
  const ago = (days: number, hour = 12) => new Date(2024, 5, 14 - days, hour, 5).getTime()
  expect(f.humanDate(ago(0, 9))).toBe('09:05')
  // Yesterday at 23:05 is only some 13 hours ago: the calendar day decides.
  expect(f.humanDate(ago(1, 23))).toBe('Ieri')
  expect(f.humanDate(ago(3) / 1000, false)).toBe('Martedì')
  expect(f.humanDate(String(ago(8)))).toBe('06/06/2024')
  expect(f.timeToDate()).toBe('14/06/2024 12:30:09')
  expect(f.getDateString(172_800)).toBe('2024-06-16')
  // The birthday is tomorrow, so the age is still 23; two days later it is 24.
  expect(f.calcolaEta('15/06/2000')).toBe(23)
  vi.setSystemTime(new Date(2024, 5, 16, 12))
  expect(f.calcolaEta('2000-06-15')).toBe(24)
})
