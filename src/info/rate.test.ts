/*
 * Plays the daily check of `./rate` through chosen days of March 2027 and compares the days on
 * which the question came. Each test starts with empty modules, storage and clock, since the count
 * of days lives in storage.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { testHost, testStorage } from '../../tests/unit'

const iconfirm = vi.hoisted(() => vi.fn())
vi.mock('../kernel/dialogs', () => ({ iconfirm }))

beforeEach(() => {
  // Only the date is faked; timers stay real, so that the awaited imports and answers can go on.
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.stubGlobal('localStorage', testStorage())
  vi.stubGlobal('window', { host: testHost() })
  vi.resetModules()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** The days of March on which the question came. Answers: 1 now, 2 never, 3 later. */
async function questions(days: number[], answers: number[], androidUrl = 'https://store.example/tarvello') {
  const { state } = await import('../kernel/state')
  const { reminder_rate_app_check } = await import('./rate')
  state.GRUPPO = { pid: '27', nome_gruppo: '', lingua: 'it', androidUrl, opzioni: {} }
  const asked: number[] = []
  for (const day of days) {
    vi.setSystemTime(new Date(2027, 2, day, 12))
    // `push` answers the new length, so the first question takes `answers[0]`, and a day without a
    // question uses up none.
    iconfirm.mockImplementation(async () => ({ answer: answers[asked.push(day) - 1] }))
    await reminder_rate_app_check()
  }
  return asked
}

test('the question comes on the second day after the first, and on every other until it is answered', async () => {
  // Day 1 only stores the date, day 2 counts 1, day 3 counts 2 and asks. The 2 given on day 9
  // silences days 10 and 11.
  expect(await questions([1, 1, 2, 3, 3, 4, 9, 10, 11], [3, 3, 2])).toEqual([3, 4, 9])
})
test('who rates is not asked again', async () => {
  expect(await questions([1, 2, 3, 4, 5], [1])).toEqual([3])
})
test('a shop without an app in the store does not ask', async () => {
  expect(await questions([1, 2, 3, 4], [1], '')).toEqual([])
})
