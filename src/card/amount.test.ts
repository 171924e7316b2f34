/*
 * Pins how typed text becomes cents, with an unreadable tail cut off and zero otherwise.
 */
import { expect, test } from 'vitest'
import { readAmount } from './amount'

test.each([
  ['12,5', 1250],
  ['7abc', 700],
  ['1.000,50', 100],
  ['.5', 50],
  [' 0,29', 29],
  ['abc', 0],
  ['-3', 0],
  ['', 0],
  ['1e3', 100],
  ['9'.repeat(400), 0],
])('an amount typed as "%s"', (text, amount) => expect(readAmount(text)).toBe(amount))
