/*
 * Checks the sizes of tiles, the names of their pictures and the rows of central buttons. Options
 * come from `state.GRUPPO`, which `configure` replaces and the reset before each test clears.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetState, state } from '../kernel/state'
import { centralButtons, columns, tilePicture, tileSize } from './tiles'

beforeEach(resetState)
const configure = (opzioni: Record<string, unknown>) => {
  state.GRUPPO = { opzioni } as never
}

test('tiles share the width of a row', () => {
  // (360 - 2 * 5) / 3 is 116.67, cut to 116, less 1 is 115; an unknown size has the factor 1. Two
  // columns give 177 - 1 = 176, and "large" makes the height 176 * 1.25 = 220.
  expect(tileSize(360, 3, '')).toEqual({ width: 115, height: 115 })
  expect(tileSize(360, 2, 'large')).toEqual({ width: 176, height: 220 })
  for (const [option, count] of [
    [undefined, 2],
    ['1', 2],
    ['3', 3],
    ['x', 2],
  ]) {
    configure({ num_colonne_home: option })
    expect(columns()).toBe(count)
  }
})

test('one tile list serves both layouts', () => {
  for (const name of ['sfondo_menu.svg', 'sfondo_classico_menu.svg']) {
    expect(tilePicture(name, true)).toBe('images/metro/sfondo_menu.svg')
    expect(tilePicture(name, false)).toBe('images/classico/sfondo_classico_menu.svg')
  }
})

test('a central button without its partner has the row for itself', () => {
  const slots = ['a', 'b', 'c', 'd'].map(url => ({ ce: '1', url }))
  const rows = (hidden: string, layout = '1') => {
    const shown = slots.map(slot => (hidden.includes(slot.url) ? { ...slot, ce: '0' } : slot))
    configure({ layout_centrali: layout, collegamenti_centrali: JSON.stringify(shown) })
    return centralButtons().map(row => row.map(({ url }) => url).join(''))
  }
  expect(rows('')).toEqual(['ab', 'cd'])
  // The pairs are fixed before hidden buttons are dropped, so b and c do not move together into
  // one row.
  expect(rows('ad')).toEqual(['b', 'c'])
  expect(rows('ab')).toEqual(['cd'])
  expect(rows('', '0')).toEqual([])
})
