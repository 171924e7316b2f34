/*
 * Pins down the age limit up to which a package counts as new.
 */
import { expect, test } from 'vitest'
import { checkBuildTime } from './constants'

// Exactly seven days still passes; an unparsable date gives NaN, and `NaN <= 7` is false.
test.each([
  ['2027-01-01T10:00:00', '2027-01-08T10:00:00', true],
  ['2027-01-01T10:00:00', '2027-01-08T10:00:01', false],
  ['1 gennaio', '2027-01-01T10:00:00', false],
])('a package built at %s is new enough at %s: %s', (built, now, isNew) =>
  expect(checkBuildTime(built, Date.parse(now))).toBe(isNew),
)
