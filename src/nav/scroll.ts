/** The easing of every movement, for style sheets and animations, and as a function. */
export const SWING = 'cubic-bezier(0.37, 0, 0.63, 1)'
const swing = (part: number) => 0.5 - Math.cos(part * Math.PI) / 2

const running = new WeakMap<Element, () => void>()

export const wantsNoMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches

/** Scrolls in a fixed time, which browsers do not offer. A newer call, or the user's own hand, takes over. */
export function scrollInTime(element: Element, to: { left?: number; top?: number }, ms: number): Promise<void> {
  running.get(element)?.()
  const { scrollLeft, scrollTop } = element
  const { left = scrollLeft, top = scrollTop } = to
  if (ms <= 0 || wantsNoMotion()) {
    element.scrollTo({ left, top, behavior: 'instant' })
    return Promise.resolve()
  }
  return new Promise(resolve => {
    const start = performance.now()
    let frame = requestAnimationFrame(function step(now) {
      const part = swing(Math.min(1, Math.max(0, now - start) / ms))
      element.scrollTo({
        left: scrollLeft + (left - scrollLeft) * part,
        top: scrollTop + (top - scrollTop) * part,
        behavior: 'instant',
      })
      if (part < 1) frame = requestAnimationFrame(step)
      else stop()
    })
    const hands = ['pointerdown', 'wheel'] as const
    function stop() {
      cancelAnimationFrame(frame)
      running.delete(element)
      for (const hand of hands) element.removeEventListener(hand, stop)
      resolve()
    }
    for (const hand of hands) element.addEventListener(hand, stop, { passive: true })
    running.set(element, stop)
  })
}

/** The page's own scroll area, back to its top. */
export async function scrollToTop(duration = 0) {
  const scroller = document.getElementById('page-scroller')
  if (scroller) await scrollInTime(scroller, { top: 0 }, duration)
}
