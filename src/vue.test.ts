import { expect, test } from 'vitest'
import { jsx } from './vue'

test('a child draws nothing unless it is something', () => {
  for (const nothing of [false, true, null, undefined]) expect(jsx('p', { children: nothing }).children).toBeNull()
  expect(jsx('p', { children: 0 }).children).toBe('0')
  const { key, props } = jsx('p', { id: 'a', key: 1 }, 2)
  expect([key, props?.id, jsx('p', { key: 1 }).key]).toEqual([2, 'a', 1])
})
