/*
 * Checks which selectors may stand outermost in a feature's styles: .hours passes, .hoursRow does
 * not.
 */
import { expect, test } from 'vitest'
import { isOwn } from './styles'

test.each([
  ['.hours {', true],
  ['.hours-page > p {', true],
  ['#opening_times {', true],
  ['.row {', false],
  ['.row-of-hours:has(.row) {', true],
  ['h2 {', false],
  ['.hoursRow {', false],
])('"%s" may stand outermost in the styles of the hours: %s', (selector, own) =>
  expect(isOwn('hours', selector)).toBe(own),
)
