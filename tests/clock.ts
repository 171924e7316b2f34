import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { STORES } from '../backend/shop/orderable'

/**
 * Tests begin on a Thursday at noon, when every store is open, whatever the day on which they run.
 * `CLOCK=2026-10-18T12:00 npm test` tries a Sunday. It lies before the build: an app package grows old within a week.
 */
const offset = Date.parse(process.env.CLOCK ?? '2026-10-15T12:00') - Date.now()

/** Runs in pages too, which have nothing but what it is given. */
function shift(offset: number) {
  const { now } = Date
  Date.now = () => now() + offset
  globalThis.Date = new Proxy(Date, {
    construct: (date, values, type) => Reflect.construct(date, values.length ? values : [date.now()], type),
    apply: date => new date(date.now()).toString(),
  })
  Object.defineProperty(performance, 'timeOrigin', { value: performance.timeOrigin + offset })
}

shift(offset)

// On other days the stores close for lunch, or altogether.
for (const { hours } of STORES) hours.fill(hours[4])

type Scripted = { addInitScript(script: typeof shift, offset: number): Promise<unknown> }

/** Sets the clock of all pages that a browser opens from now on. */
export const setClock = (context: Scripted) => context.addInitScript(shift, offset)

/** Lets a page's time fly until something has happened. Its `clock` was installed before. */
export async function hurry<T>(page: Page, end: Promise<T>): Promise<T> {
  let isOver = false
  const over = () => {
    isOver = true
  }
  end.then(over, over)
  while (!isOver) {
    await page.clock.runFor(1_000).catch(() => {})
    await wait(20)
  }
  return end
}
