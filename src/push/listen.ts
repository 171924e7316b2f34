import { host } from '../kernel/host'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { leaveForNextStart, takeFromLastStart } from '../kernel/storage'
import { parseJson } from '../kernel/util'

const TAPPED = 'tapped_push'

/** One that starts the app has to be known before its first home page. On the way there the start may begin anew. */
async function hear(push: unknown) {
  if (!state.LOAD_COMPLETE) leaveForNextStart(TAPPED, JSON.stringify(push))
  await (await import('./handler')).hear(push)
}

const device = host()
if (device?.push) {
  const left = parseJson(takeFromLastStart(TAPPED))
  if (left) void hear(left)
  device.on('push', hear)
  on('started', async () => {
    takeFromLastStart(TAPPED)
    ;(await import('./service')).pushInit()
  })
  on('customerGone', () => device.push?.clear())
}
