/*
 * Checks `slideSize` with pictures of the ratio 0.66: on windows of several shapes it compares
 * slides per view, width and height.
 */
import { expect, test } from 'vitest'
import { slideSize } from './slideSize'

// After the name come count, window width and height, inner width and result. The small phone's
// 647 × 0.66 = 427.02 is cut to 375 × 0.6 = 225.
test.each([
  ['a phone', 5, 390, 844, 370, [1, 370, 244.2]],
  ['a phone on its side', 5, 844, 390, 824, [3, 274.67, 181.28]],
  ['a small phone on its side', 5, 667, 375, 647, [1, 647, 225]],
  ['a tablet', 5, 810, 1080, 790, [1, 790, 521.4]],
  ['a tablet with two', 2, 810, 1080, 790, [2, 395, 260.7]],
  ['a wide screen', 5, 1280, 800, 1260, [3, 420, 277.2]],
  ['a wide screen with two', 2, 1280, 800, 1260, [2, 630, 415.8]],
  ['a wide screen with one', 1, 1280, 800, 1260, [1, 1260, 480]],
  ['a wide screen with none', 0, 1280, 800, 1260, [1, 1260, 480]],
  ['the column of a desktop', 7, 1280, 800, 700, [3, 233.33, 154]],
])('slides on %s', (_, count, innerWidth, innerHeight, inner, expected) => {
  const { perView, width, height } = slideSize(count, inner, 0.66, { innerWidth, innerHeight })
  expect([perView, width, height].map(number => Math.round(100 * number) / 100)).toEqual(expected)
})
