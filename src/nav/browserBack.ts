import { watch } from 'vue'
import { iconfirmPromise } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { leaveWithoutQuestion } from './wait'

/**
 * The web version has an entry in the browser's history for every press of back that it has an answer to. At the first
 * one, which the shop was opened with, the browser's back leaves the shop.
 */
let level = 0
/** The highest entry that the browser still has: back leaves those above it in their place. */
let highest = 0
/** Since the last press of back. Browsers pass over all entries of a page that adds some without a tap. */
let isTapped = true
/** The browser is on its way to the entry that we have asked for. */
let isMoving = false
let isEnded = false

/** Only the first entry says who is signed in: the others may be copied, and stay behind when she signs out. */
const address = () => [location.pathname, state.MAIN_QUERY_STRING].filter(Boolean).join('?')

const entry = () => (history.state as { level?: number } | null)?.level ?? 0

function moveTo(to: number) {
  const steps = to - entry()
  level = to
  // No step at all would load the page anew.
  isMoving = steps !== 0
  if (isMoving) history.go(steps)
}

/** `depth` tells how many presses of back there is an answer to, and `back` is that answer. */
export function followBrowserBack(depth: () => number, back: () => void) {
  function agree() {
    if (isMoving || isEnded) return
    const wanted = isTapped ? depth() : Math.min(depth(), highest)
    if (level > wanted || !isTapped) return moveTo(wanted)
    while (level < wanted) {
      highest = ++level
      history.pushState({ level }, '', address())
    }
  }
  function onTap() {
    isTapped = true
    agree()
  }
  addEventListener('click', onTap, true)
  addEventListener('keydown', onTap, true)
  addEventListener('popstate', () => {
    if (!isMoving) isTapped = false
    isMoving = false
    // What has been closed does not come back.
    if (entry() > level) return moveTo(level)
    for (; level > entry(); level--) back()
    agree()
  })
  watch(depth, agree)
}

/** Before the main page gives way to another, or starts anew: what it left in the history would lie under the new one. */
export async function toFirstEntry(): Promise<void> {
  isEnded = true
  leaveWithoutQuestion()
  if (!entry()) return
  await new Promise(resolve => {
    addEventListener('popstate', resolve, { once: true })
    moveTo(0)
  })
}

/** The web version begins anew, from the entry that says who is signed in. */
export async function startWebAnew() {
  await toFirstEntry()
  location.reload()
}

/** For what only a new start can bring. */
export async function offerNewStart(why: string) {
  if (await iconfirmPromise(why, capitalize(l.warning), [l.retry, l.annulla])) await startWebAnew()
}
