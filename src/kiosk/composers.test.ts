import { expect, test } from 'vitest'
import { nextPlace } from './composers'

test.each([
  // What is chosen, the place that was chosen last, and where it goes on.
  ['x..', 0, 1],
  ['.x.', 1, 2],
  ['.x', 1, 1],
  ['x.x', 2, 1],
  ['xxx', 1, 2],
  ['xxx', 2, 2],
])('with "%s" chosen, after place %d comes %d', (places, at, next) =>
  expect(
    nextPlace(
      [...places].map(one => ({ item: one === 'x' })),
      at,
    ),
  ).toBe(next),
)
