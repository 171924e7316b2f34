import type { VNodeRef } from 'vue'

/** The codes in view. */
const codes = new Set<Element>()
let lock: Promise<WakeLockSentinel | undefined> | undefined

/** What a view covers, or lies beside the panel that a carousel shows, is inert. */
const isShown = (code: Element) => !code.closest('[inert]')

function follow() {
  if (!document.hidden && [...codes].some(isShown))
    // A browser refuses when its battery is low, for one.
    lock ??= navigator.wakeLock?.request('screen').catch(() => undefined)
  else {
    void lock?.then(held => held?.release())
    lock = undefined
  }
}

function watchScreen() {
  document.addEventListener('visibilitychange', follow)
  new MutationObserver(follow).observe(document, { subtree: true, attributeFilter: ['inert'] })
  return new IntersectionObserver(
    (changes, observer) => {
      for (const { target, intersectionRatio } of changes) {
        if (intersectionRatio >= 0.5) codes.add(target)
        else codes.delete(target)
        if (!target.isConnected) observer.unobserve(target)
      }
      follow()
    },
    { threshold: 0.5 },
  )
}

let observer: IntersectionObserver | undefined

/** The `ref` of a code for the till: while it can be seen, the device's screen does not go dark. */
export const keepScreenOn: VNodeRef = code => {
  if (!(code instanceof Element)) return
  observer ??= watchScreen()
  observer.observe(code)
}
