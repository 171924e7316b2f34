/*
 * Sets the clock to ten minutes before each full hour of one week and checks that every store's
 * first slot lies at least twenty minutes and less than two days ahead.
 */
import { expect, test } from 'vitest'
import { createBackend } from '../index'
import { daysOf, slotsOf } from './kitchen'

test('something can be ordered at every hour of the week', async () => {
  const { kitchen, close } = await createBackend()
  await close()
  for (let hour = 0; hour < 7 * 24; hour++) {
    // Hours above 23 roll over into the following days.
    const now = new Date(2027, 2, 25, hour, 50).getTime()
    kitchen.now = () => now
    for (const { id } of kitchen.stores) {
      const [first] = daysOf(kitchen, id)
      const [slot] = slotsOf(kitchen, id, first.day)
      const wait = new Date(`${first.day}T${slot.timeslot}`).getTime() - now
      expect(wait).toBeGreaterThanOrEqual(20 * 60_000)
      expect(wait).toBeLessThan(48 * 60 * 60_000)
    }
  }
})
