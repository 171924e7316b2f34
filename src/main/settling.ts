import { mustEnterPin } from '../customer/signIn'
import { on } from '../kernel/signals'
import { keptEntries } from '../once/entries'

/** What changes something on the server, by feature: the first part of the name of each kind. */
const FEATURES = import.meta.glob('../*/changes.ts')

/** Tells her what has become of what she asked for before the app was closed, or the network went. */
async function settle() {
  // Nobody hears of it who has still to prove who she is, or looks at another window.
  if (document.hidden || mustEnterPin() || !(await keptEntries()).length) return
  const once = await import('../once/change')
  await once.settle(kind => FEATURES[`../${kind.split('.')[0]}/changes.ts`]?.())
}

for (const name of ['started', 'homeShown', 'customerChanged'] as const) on(name, settle)
window.addEventListener('online', settle)
document.addEventListener('visibilitychange', settle)
