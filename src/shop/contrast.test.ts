/*
 * Asks `readable` for a shade and measures it with `contrast` on each ground, so that a colour
 * returned unchanged has to reach 4.5, too.
 */
import { expect, test } from 'vitest'
import { type Colour, contrast, readable } from './contrast'

const WHITE: Colour = [255, 255, 255]
const YELLOW: Colour = [255, 212, 0]
const RED: Colour = [181, 45, 28]
const CREAM: Colour = [251, 245, 234]

// White on yellow has a contrast of about 1.4; being lighter than its ground, it becomes black at
// once.
test.for<[name: string, text: Colour, grounds: Colour[], isKept: boolean]>([
  ['white on red', WHITE, [RED], true],
  ['white on yellow', WHITE, [YELLOW], false],
  ['yellow on light grounds', YELLOW, [WHITE, CREAM], false],
  ['red on dark', RED, [[20, 20, 20]], false],
])("%s can be read, in the shop's own colour if that will do", ([, text, grounds, isKept]) => {
  const shade = readable(text, grounds)
  for (const ground of grounds) expect(contrast(shade, ground)).toBeGreaterThanOrEqual(4.5)
  expect(String(shade) === String(text)).toBe(isKept)
})
