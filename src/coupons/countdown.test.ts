/*
 * Checks timeTo around its borders: a full day, one second less, the last second and the moment
 * itself.
 */
import { expect, test } from 'vitest'
import { timeTo } from './countdown'

const [DAY, HOUR, MINUTE] = [86_400, 3_600, 60]

test.each([
  [DAY + 2 * HOUR + 3 * MINUTE + 4, '1 giorni 02:03:04'],
  [3 * DAY + 4 * HOUR, '3 giorni 04:00:00'],
  [DAY, '1 giorni 00:00:00'],
  [DAY - 1, '23:59:59'],
  [2 * HOUR + 3, '02:00:03'],
  [1, '00:00:01'],
  [0, undefined],
  [-HOUR, undefined],
])('%i seconds before a moment, the countdown reads %s', (left, text) => {
  // The 999 milliseconds must be dropped: now counts as second 1,000.
  expect(timeTo(1_000 + left, 'giorni', 1_000_999)).toBe(text)
})
