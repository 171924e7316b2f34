/*
 * Checks the rules that may hold back an order: opening hours, the time the shop needs beforehand,
 * and the minimum spend. The tests put options into the shared `state` and `choices`, which the
 * checks read, so both are set back around each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { state } from '../kernel/state'
import { checkTempoMinimoAttesa, ecommerceCheckSpesaMinima, isFarEnough, isOpenAt, orderingHours } from './checks'
import { choices, PICKUP, resetChoices } from './choices'

/**
 * Without a zone this is local time, which `getHours` reads back.
 */
const at = (time: string) => new Date(`2027-01-02T${time}`)
const shopWith = (opzioni: object) => {
  state.GRUPPO = { opzioni } as never
}

beforeEach(() => shopWith({}))
afterEach(() => {
  resetChoices()
  vi.useRealTimers()
})

// In the first row 22:00 is minute 1320 and 02:00 minute 120, so the hours pass midnight. Seconds
// are dropped: 02:00:59 is still open.
test.each([
  ['22:00', '02:00', ['22:00:00', '01:30:00', '02:00:59'], ['02:01:00', '21:59:59']],
  ['09:00', '09:00', ['09:00:30'], ['08:59:59', '09:01:00']],
  ['11:00', '15:00', ['11:00:00', '15:00:59'], ['10:59:59', '15:01:00', '23:00:00']],
])('orders from %s to %s', (da, a, open, closed) => {
  expect(open.filter(time => !isOpenAt({ da, a }, at(time)))).toEqual([])
  expect(closed.filter(time => isOpenAt({ da, a }, at(time)))).toEqual([])
})

test.each([undefined, { da: '', a: '22:00' }, { da: '00:00', a: '23:59' }])('a shop open all day: %o', hours => {
  shopWith({ orario_disponibile_ordini: hours })
  expect(orderingHours()).toBeUndefined()
})

// The seconds of now carry over: 12:30 becomes 12:30:20, exactly thirty minutes away, which is
// enough.
test.each([
  ['12:30', true],
  ['12:29', false],
  ['12:00', false],
  // Tomorrow's.
  ['11:00', true],
])('half an hour before %s', (time, expected) => {
  expect(isFarEnough(time, 30, at('12:00:20'))).toBe(expected)
})

test('only a chosen time can be too soon', () => {
  vi.useFakeTimers({ now: at('12:00:20') })
  shopWith({ tempo_obiettivo_ordine: '30', consegna_ritiro_orario: '1' })
  const check = (chosen: Partial<typeof choices>) => {
    Object.assign(choices, chosen)
    return checkTempoMinimoAttesa()
  }
  // No delivery is chosen yet, so no time is asked for.
  expect(check({ time: '12:10' })).toBe(true)
  expect(check({ delivery: PICKUP })).toBe(false)
  expect(check({ time: 'appena_possibile' })).toBe(true)
})

test.each([
  ['15', 14.99, false],
  ['15', 15, true],
  ['15,50', 15.49, false],
  ['0', 0, true],
  ['', 0, true],
])('a minimum of "%s" for goods of %f', (spesa_minima, totale, expected) => {
  shopWith({ spesa_minima })
  expect(ecommerceCheckSpesaMinima({ totale })).toBe(expected)
})
