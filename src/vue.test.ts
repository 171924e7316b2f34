/*
 * Calls jsx directly and reads the vnode it returns, so nothing has to be mounted.
 */
import { expect, test } from 'vitest'
import { jsx } from './vue'

test('a child draws nothing unless it is something', () => {
  for (const nothing of [false, true, null, undefined]) expect(jsx('p', { children: nothing }).children).toBeNull()
  expect(jsx('p', { children: 0 }).children).toBe('0')
  // The third argument wins over a key among the props, so 2 replaces 1; without it, the default
  // takes the key from the props.
  const { key, props } = jsx('p', { id: 'a', key: 1 }, 2)
  expect([key, props?.id, jsx('p', { key: 1 }).key]).toEqual([2, 'a', 1])
})

test('a picture is asked for anew, whoever draws it', () => {
  const sourceOf = (src: string) => jsx('img', { src }).props?.src
  const fresh = sourceOf('https://shop.test/a.webp?w=2')
  expect(fresh).toMatch(/^https:\/\/shop\.test\/a\.webp\?w=2&var=\d+$/)
  for (const own of [fresh, 'images/card.svg', 'data:,', 'blob:https://shop.test/1']) expect(sourceOf(own)).toBe(own)
})
