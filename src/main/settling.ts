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

/** A server that is back says so to nobody. */
const AGAIN_S = [5, 10, 20, 40, 60, 120, 240]
let tries = 0
let timer: ReturnType<typeof setTimeout> | undefined

/** Tells her what has become of what she asked for before the app was closed, or the network went. */
async function settle() {
  clearTimeout(timer)
  // Nobody hears of it who has still to prove who she is, or looks at another window.
  if (document.hidden || mustEnterPin() || !(await keptEntries()).length) return
  const once = await import('../once/change')
  await once.settle(kind => changesOf(kind.split('.')[0]))
  if ((await keptEntries()).length && tries < AGAIN_S.length) timer = setTimeout(settle, 1000 * AGAIN_S[tries++])
}

function begin() {
  tries = 0
  return settle()
}

for (const name of ['started', 'homeShown', 'customerChanged', 'unsettled'] as const) on(name, begin)
on('started', keepRoom)
window.addEventListener('online', begin)
document.addEventListener('visibilitychange', begin)
