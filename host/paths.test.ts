/*
 * Tables of sample paths pin down which ones count as staying inside a folder, and which marker
 * name a downloaded file gets.
 */
import { expect, test } from 'vitest'
import { checkname, isSafePath, safePath } from './paths'

test.each([
  ['a.js', true],
  ['.tarvello/cards/card_0/', true],
  ['foto di casa/più..foto.png', true],
  ['', false],
  ['/', false],
  ['/etc/passwd', false],
  ['a//b', false],
  ['../cards.json', false],
  ['a/../../b', false],
  ['a/./b', false],
  ['a/..', false],
  ['..\\b', false],
  ['c:/b', false],
  ['https://x/y', false],
  ['a\0.js', false],
])('the path %j is safe: %s', (path, safe) => {
  expect(isSafePath(path)).toBe(safe)
  // Just the one final slash goes: '.tarvello/cards/card_0/' comes back as
  // '.tarvello/cards/card_0'.
  if (safe) expect(safePath(path)).toBe(path.replace(/\/$/, ''))
  else expect(() => safePath(path)).toThrow(expect.objectContaining({ code: 'refused' }))
})

// The dot is sought after the last slash, so the one in 'v1.2' does not count.
test.each([
  ['downloads/header.png', 'downloads/header.dlog'],
  ['a/b.tar.gz', 'a/b.tar.dlog'],
  ['downloads/LOGO', 'downloads/.dlog'],
  ['v1.2/LOGO', 'v1.2/.dlog'],
])('%s is marked complete by %s', (file, marker) => expect(checkname(file)).toBe(marker))
