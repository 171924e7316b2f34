export type SlideSize = { perView: number; width: number; height: number }

const MOST = 3
/** Of a window: on a phone on its side, and with a single slide on a wide screen, the home would begin below it. */
const HIGHEST = 0.6

/**
 * How many of the slides stand side by side, and how large each is. Windows of phones show one; `inner` is the width that
 * the page has in them, `ratio` that of a picture's height to its width.
 */
export function slideSize(
  count: number,
  inner: number,
  ratio: number,
  { innerWidth, innerHeight }: Pick<Window, 'innerWidth' | 'innerHeight'> = window,
): SlideSize {
  const fitting = Math.min(MOST, Math.max(1, count))
  const isNarrow = innerWidth <= 768 || (fitting === MOST && innerHeight > innerWidth)
  const perView = isNarrow ? 1 : fitting
  const width = inner / perView
  return { perView, width, height: Math.min(width * ratio, innerHeight * HIGHEST) }
}
