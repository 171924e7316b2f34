import { mustEnterPin } from '../customer/signIn'
import { env } from '../kernel/env'
import { on } from '../kernel/signals'
import { loadPage } from '../nav/load'
import { keepRoom, keptEntries } from '../once/entries'

/** What changes something on the server, by feature: the first part of the name of each kind. */
const FEATURES = import.meta.glob('../*/changes.ts')

/** Pages that come from the server have theirs in themselves. */
const changesOf = (feature: string) =>
  FEATURES[`../${feature}/changes.ts`]?.() ?? loadPage(`${env.ROOT_APP_REMOTA}${feature}.html`).catch(console.warn)

/** Tells her what has become of what she asked for before the app was closed, or the network went. */
async function settle() {
  // Nobody hears of it who has still to prove who she is, or looks at another window.
  if (document.hidden || mustEnterPin() || !(await keptEntries()).length) return
  const once = await import('../once/change')
  await once.settle(kind => changesOf(kind.split('.')[0]))
}

for (const name of ['started', 'homeShown', 'customerChanged'] as const) on(name, settle)
on('started', keepRoom)
window.addEventListener('online', settle)
document.addEventListener('visibilitychange', settle)
