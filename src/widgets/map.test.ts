/*
 * Checks where a map starts when no place is named, with the stores put into the shared state
 * before each call.
 */
import { afterEach, expect, test } from 'vitest'
import { resetState, state } from '../kernel/state'
import type { Gruppo } from '../kernel/types'
import { MapsHelper } from './map'

afterEach(resetState)

const store = (gps_coordinate: string, isDefault = '1') => ({ id: '', nome: '', default: isDefault, gps_coordinate })
const ITALY = { lat: 41.87194, lon: 12.56738 }

// The last main store with readable coordinates wins: in the second case the empty one leaves 45,
// 12 standing.
test.each([
  ['the main store', [store('44.5, 11.25'), store('45,12', '0')], { lat: 44.5, lon: 11.25 }],
  ['the later of two', [store('44.5,11.25'), store('45,12'), store('')], { lat: 45, lon: 12 }],
  ['no main store', [store('44.5,11.25', '0')], ITALY],
  ['a main store without coordinates', [store('')], ITALY],
  ['no stores', undefined, ITALY],
])('a map starts at %s', (_, negozi, place) => {
  state.GRUPPO = { negozi } as Gruppo
  expect(MapsHelper.getDefaultLocalization()).toEqual(place)
})
