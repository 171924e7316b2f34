/** The easing of every movement, for style sheets and animations, and as a function. */
export const SWING = 'cubic-bezier(0.37, 0, 0.63, 1)'
const swing = (part: number) => 0.5 - Math.cos(part * Math.PI) / 2

const topOf = (element: Element) => element.getBoundingClientRect().top

/** How far an element stands below the upper edge of what scrolls it. */
export const distanceIn = (scroller: Element, element: Element) => topOf(element) - topOf(scroller)

const running = new WeakMap<Element, () => void>()

export const wantsNoMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches

/** Until the browser draws what has come into view and was left out before. Its height may then be another one. */
const FRAMES_TO_DRAW = 4

type Aim = { left?: number; top?: number }

/**
 * Scrolls in a fixed time, which browsers do not offer. Answers whether it has arrived: a newer call, or the user's own
 * hand, takes over. The aim may be a function: in a long list nobody knows how far the way is before it has been drawn.
 */
export function scrollInTime(element: Element, to: Aim | (() => Aim), ms: number): Promise<boolean> {
  running.get(element)?.()
  const { scrollLeft, scrollTop } = element
  const isFixed = typeof to === 'object'
  const isAtOnce = ms <= 0 || wantsNoMotion()

  /** Goes a part of the way, and tells where that leads. */
  function go(part: number): string {
    const aim = isFixed ? to : to()
    // Aimed beyond the end, the movement would stop short.
    const left = Math.max(0, Math.min(aim.left ?? scrollLeft, element.scrollWidth - element.clientWidth))
    const top = Math.max(0, Math.min(aim.top ?? scrollTop, element.scrollHeight - element.clientHeight))
    element.scrollTo({
      left: scrollLeft + (left - scrollLeft) * part,
      top: scrollTop + (top - scrollTop) * part,
      behavior: 'instant',
    })
    return isFixed ? '' : `${left} ${top} ${element.scrollHeight}`
  }
  let place = isAtOnce ? go(1) : ''
  let still = 0
  if (isAtOnce && isFixed) return Promise.resolve(true)

  return new Promise(resolve => {
    const start = performance.now()
    let frame = requestAnimationFrame(function step(now) {
      const part = isAtOnce ? 1 : swing(Math.min(1, Math.max(0, now - start) / ms))
      const before = place
      place = go(part)
      still = place === before ? still + 1 : 0
      if (part < 1 || (!isFixed && still < FRAMES_TO_DRAW)) frame = requestAnimationFrame(step)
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

/** Scrolls until an element stands so far below the upper edge. */
export async function bringTo(scroller: HTMLElement, element: Element, distance: number) {
  for (let frame = 0; frame < 2 * FRAMES_TO_DRAW; frame++) {
    scrollBackBy(scroller, distanceIn(scroller, element) - distance)
    await new Promise(requestAnimationFrame)
  }
}
