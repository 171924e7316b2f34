import { expect, test } from 'vitest'
import { isWithin, type Spot } from './area'

/** A square with a notch that is cut into it from the east. */
const NOTCHED: Spot[] = [
  [0, 0],
  [0, 4],
  [2, 1],
  [4, 4],
  [4, 0],
]

test.each<[Spot, Spot[], boolean]>([
  [[1, 1], NOTCHED, true],
  [[2, 0.5], NOTCHED, true],
  [[2, 3], NOTCHED, false],
  [[5, 1], NOTCHED, false],
  [[2, -1], NOTCHED, false],
  [[1, 1], [...NOTCHED].reverse(), true],
  [[1, 1], [], false],
])('%j', (spot, area, expected) => {
  expect(isWithin(spot, area)).toBe(expected)
})
