/*
 * Plays a stranger who keeps guessing against `refusePin`: on one card over sixty simulated days,
 * then on 3000 cards in a row, where the count they share under "rete" has to stop him.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { Instance } from '../server/registry'
import { refusePin } from './pins'

afterEach(() => vi.useRealTimers())

const MINUTE = 60_000
const DAYS = 60

test.each([5, 8, 9, 10, 12, 1000])('strangers get few tries, also if they rest for a day after %i', most => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const [who, to] = [{}, {} as Instance]
  let [all, inARow] = [0, 0]
  for (let minute = 0; minute < DAYS * 24 * 60; minute++) {
    vi.setSystemTime(minute * MINUTE)
    // A right one is refused as long as the others have to wait, and gives them no new tries.
    if (refusePin(who, true, 'rete', to)) continue
    refusePin(who, false, 'rete', to)
    all++
    if (++inARow < most) continue
    inARow = 0
    minute += 24 * 60
  }
  expect(all / DAYS).toBeLessThan(8.5)
})

test('nor do they get many by trying one card after the other', () => {
  const to = {} as Instance
  const tries = Array.from({ length: 3000 }, () => refusePin({}, false, 'rete', to))
  // The hundredth wrong try brings the shared count to 100, so it is already answered with the
  // lock text.
  expect(tries.filter(answer => answer === 'Pin errato')).toHaveLength(99)
  expect(refusePin({}, true, 'cassa', to)).toBeUndefined()
})
