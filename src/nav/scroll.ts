/** The easing of every movement, for style sheets and animations, and as a function. */
export const SWING = 'cubic-bezier(0.37, 0, 0.63, 1)'
const swing = (part: number) => 0.5 - Math.cos(part * Math.PI) / 2

const running = new WeakMap<Element, () => void>()

export const wantsNoMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches

/**
 * Scrolls in a fixed time, which browsers do not offer. Answers whether it has arrived: a newer call, or the user's own
 * hand, takes over.
 */
export function scrollInTime(element: Element, to: { left?: number; top?: number }, ms: number): Promise<boolean> {
  running.get(element)?.()
  const { scrollLeft, scrollTop } = element
  // Aimed beyond the end, the movement would stop short.
  const left = Math.max(0, Math.min(to.left ?? scrollLeft, element.scrollWidth - element.clientWidth))
  const top = Math.max(0, Math.min(to.top ?? scrollTop, element.scrollHeight - element.clientHeight))
  if (ms <= 0 || wantsNoMotion()) {
    element.scrollTo({ left, top, behavior: 'instant' })
    return Promise.resolve(true)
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
      else end(true)
    })
    const hands = ['pointerdown', 'wheel'] as const
    const stop = () => end(false)
    function end(hasArrived: boolean) {
      cancelAnimationFrame(frame)
      running.delete(element)
      for (const hand of hands) element.removeEventListener(hand, stop)
      resolve(hasArrived)
    }
    for (const hand of hands) element.addEventListener(hand, stop, { passive: true })
    running.set(element, stop)
  })
}

/** Follows a link "#name" of a text to the place that it names: an anchor of the text, or an element by its id. */
export function ancora_j(anchor: string) {
  const name = anchor.replace('#', '')
  const place = document.querySelector(`.ancora[name="${CSS.escape(name)}"]`) ?? document.getElementById(name)
  place?.scrollIntoView({ behavior: wantsNoMotion() ? 'instant' : 'smooth' })
}

/** The area that scrolls an element: the page's, a view's, or one of its own. */
export function scrollerOf(element: HTMLElement): HTMLElement | undefined {
  let area = element.parentElement
  while (area && !/auto|scroll/.test(getComputedStyle(area).overflowY)) area = area.parentElement
  return area ?? undefined
}

/** The page's own scroll area, back to its top. */
export async function scrollToTop(duration = 0) {
  const scroller = document.getElementById('page-scroller')
  if (scroller) await scrollInTime(scroller, { top: 0 }, duration)
}

/** Puts a scroll area back to where it stood. What is still sliding away stays where it is. */
export function scrollBackBy(scroller: HTMLElement, distance: number) {
  const { scrollTop, style } = scroller
  scroller.scrollTop = scrollTop + distance
  const slid = Number.parseFloat(style.getPropertyValue('--scrolled')) || 0
  style.setProperty('--scrolled', `${slid + scroller.scrollTop - scrollTop}px`)
}
