/*
 * Draws the evening scene: a wall with blurred lights, a counter, and a drink standing on it.
 * DRINKS holds a recipe for each kind, most of which call glass with a shape, a level, a colour
 * and two strings of extras, one kept within the glass and one free to stick out. Everything
 * shares one set of coordinates with y growing downwards: the counter starts at 112 and feet and
 * bottoms end near 126, so drinks appear to stand on it. The gradient and clip ids are fixed,
 * which works as long as a picture has one bar and one glass.
 */
import { between, blob, disc, line, type Point, put, type Random, shape, spread, times } from './pen'
import { PIECES } from './pieces'
import { far, near } from './scenes'

/** The bar in the evening: lights, and the counter that the glasses stand on. */
export const bar = (random: Random) =>
  '<linearGradient id="wall" x2="0" y2="1"><stop stop-color="#18213a"/><stop offset="1" stop-color="#46507e"/></linearGradient>' +
  '<linearGradient id="counter" x2="0" y2="1"><stop stop-color="#a4683a"/><stop offset=".16" stop-color="#6d3f22"/><stop offset="1" stop-color="#2c150b"/></linearGradient>' +
  shape('M-240 -180h480v360h-480z', 'url(#wall)') +
  spread(random, 22, 250)
    .map(([x, y]) =>
      put(disc(between(random, 7, 24), '#ff9a3a', `opacity="${between(random, 0.14, 0.42).toFixed(2)}"`), [
        x,
        y * 0.62 - 40,
      ]),
    )
    .join('') +
  shape('M-240 112h480v68h-480z', 'url(#counter)')

/**
 * Closed outlines, because each serves as clip for the contents, as fill and as contour. The first
 * two are bowls only and get their foot from glass; the others reach down to the counter.
 */
const GLASSES = {
  calice: 'M-50 -138C-68 -64 -54 -6 0 0C54 -6 68 -64 50 -138Z',
  ballon: 'M-56 -120C-84 -50 -60 6 0 12C60 6 84 -50 56 -120Z',
  alto: 'M-48 -118L-40 116Q-39 126 -28 126L28 126Q39 126 40 116L48 -118Z',
  pinta: 'M-54 -122C-62 -66 -42 -34 -38 116Q-37 126 -26 126L26 126Q37 126 38 116C42 -34 62 -66 54 -122Z',
}

/**
 * The level is the y of the surface, so a smaller number means a fuller glass: -86 is fuller than
 * -50. What is passed as inside is cut off at the bowl, while above is painted later and uncut.
 */
function glass(kind: keyof typeof GLASSES, level: number, drink: string, inside = '', above = '') {
  const bowl = GLASSES[kind]
  // Where the bowl ends: 0 for calice, 12 for ballon. The foot starts 3 higher, so that no gap
  // shows between them.
  const stem = kind === 'calice' ? 0 : 12
  const foot =
    kind === 'calice' || kind === 'ballon'
      ? shape(
          `M-4 ${stem - 3}L-3 118Q-40 121 -46 127Q0 135 46 127Q40 121 3 118L4 ${stem - 3}Z`,
          '#dfe8f2',
          'opacity=".62"',
        )
      : ''
  // The drink is a plain rectangle 300 high, far larger than needed; the clip gives it the shape
  // of the glass. The contour and the gleams come last and lie over drink and extras alike.
  return far(
    `<clipPath id="bowl"><path d="${bowl}"/></clipPath>` +
      foot +
      shape(bowl, '#e8f0f8', 'opacity=".2"') +
      `<g clip-path="url(#bowl)">${shape(`M-100 ${level}h200v300h-200z`, drink)}${shape(`M14 ${level}h90v300h-90z`, '#1b0603', 'opacity=".16"')}${inside}<ellipse cy="${level}" rx="80" ry="5" fill="#fff" opacity=".4"/></g>` +
      above +
      line(bowl, '#fff', 2.6, 'opacity=".75"') +
      line('M-38 -96Q-48 -52 -32 -18', '#fff', 7, 'opacity=".6"') +
      line('M40 -84Q46 -56 38 -30', '#fff', 3, 'opacity=".5"'),
  )
}

/**
 * The circle of 110 is squeezed to the tall shape of a glass, about 46 to either side and 99 up
 * and down. Bubbles beyond the bowl are cut by its clip.
 */
const bubbles = (random: Random, count: number) =>
  spread(random, count, 110)
    .map(([x, y]) => put(disc(between(random, 1, 2.8), '#fff', 'opacity=".65"'), [x * 0.42, y * 0.9]))
    .join('')

const ice = (random: Random, places: Point[]) =>
  places
    .map(place =>
      put(
        shape('M-18 -16Q0 -21 18 -16Q22 0 17 17Q0 21 -17 17Q-21 0 -18 -16Z', '#fff', 'opacity=".42"') +
          line('M-11 -9Q0 -13 10 -10', '#fff', 3, 'opacity=".8"'),
        place,
        between(random, -30, 30),
      ),
    )
    .join('')

/**
 * Meant for the above of a glass, where a slice can hang over the rim.
 */
const fruit = (random: Random, name: string, place: Point, size = 1) =>
  near(put(PIECES[name].draw(random), place, 20, size))

/** What stands on the bar, by the kind of drink. */
export const DRINKS: Record<string, (random: Random, colour: string) => string> = {
  // Compares text, which for lower-case hex colours means the first digit of the red part:
  // '#e8d27a' gets bubbles, '#7a1c2c' does not. Upper-case letters sort before '#c' and would
  // leave a pale wine still.
  vino: (random, colour) => glass('calice', -72, colour, colour > '#c' ? bubbles(random, 40) : ''),
  spritz: (random, colour) =>
    glass(
      'ballon',
      -84,
      colour,
      ice(random, [
        [-22, -62],
        [18, -54],
        [-4, -22],
      ]) + bubbles(random, 24),
      fruit(random, 'arancia', [44, -112], 1.25),
    ),
  // The factor 0.42 and the shift by 96 press the foam into a band from about -114 to -78, just
  // where the beer begins. Passed as above, it may swell over the rim.
  birra: (random, colour) =>
    glass(
      'pinta',
      -78,
      colour,
      bubbles(random, 70),
      near(
        spread(random, 26, 44)
          .map(([x, y]) => put(shape(blob(random, between(random, 11, 18)), '#fff8e6'), [x * 1.05, y * 0.42 - 96]))
          .join(''),
      ),
    ),
  // The straw comes before the glass and so stands behind it, rising to -160, well over the rim at
  // -118.
  bibita: (random, colour) =>
    put(line('M10 -160L-8 90', '#c8371e', 8), [0, 0]) +
    glass(
      'alto',
      -86,
      colour,
      ice(random, [
        [-18, -66],
        [20, -50],
        [-12, -18],
        [16, 8],
      ]) + bubbles(random, 36),
      fruit(random, 'limone', [46, -112], 1.1),
    ),
  // Two slices of lemon are part of the inside and are cut at the glass; the mint goes on top,
  // uncut.
  limonata: (random, colour) =>
    glass(
      'alto',
      -86,
      colour,
      ice(random, [
        [-18, -62],
        [18, -34],
      ]) +
        put(PIECES.limone.draw(random), [8, 20], 30, 1.2) +
        put(PIECES.limone.draw(random), [-14, 74], 80, 1.1),
      fruit(random, 'menta', [-6, -92], 1.5),
    ),
  // Only the small glass uses the clip; the bottle is drawn by hand beside it. At 0.66 its bottom
  // of 126 becomes about 83, and the shift by 44 brings it to 127, level with the bottle.
  acqua: (random, colour) =>
    put(
      far(
        shape(
          'M-15 -150L15 -150L16 -104C20 -76 40 -74 40 -44L38 116Q37 126 26 126L-26 126Q-37 126 -38 116L-40 -44C-40 -74 -20 -76 -16 -104Z',
          colour,
          'opacity=".62"',
        ) +
          shape('M-17 -160h34v16h-34z', '#1d2943') +
          shape('M-39 -14h78v64h-78z', '#fffaf0') +
          line('M-24 34Q-12 4 0 26Q10 -4 24 34', '#4f74ad', 4) +
          line('M-29 -44L-29 -24M-29 60L-28 104', '#fff', 6, 'opacity=".75"') +
          line(
            'M-16 -104C-20 -76 -40 -74 -40 -44L-38 116Q-37 126 -26 126L26 126Q37 126 38 116L40 -44C40 -74 20 -76 16 -104',
            '#fff',
            2.4,
            'opacity=".7"',
          ),
      ),
      [-52, 0],
    ) + put(glass('alto', -50, colour, bubbles(random, 12)), [62, 44], 0, 0.66),
  // Needs no random numbers, so each espresso differs only in the colour of the coffee. The handle
  // is painted before the cup, which hides its ends, and the three wisps of steam rise at x -26, 0
  // and 26.
  espresso: (_, colour) =>
    far(
      '<ellipse cy="112" rx="116" ry="19" fill="#e6dac5"/><ellipse cy="107" rx="112" ry="17" fill="#fffaf0"/><ellipse cy="106" rx="64" ry="9" fill="#cdbfa6"/>' +
        line('M66 -2C118 -14 112 66 50 56', '#f3e8d4', 14) +
        shape('M-72 -26C-72 60 -46 104 0 104C46 104 72 60 72 -26Z', '#fffaf0') +
        shape('M20 -26L72 -26C72 60 46 104 0 104C26 86 30 30 20 -26Z', '#b9a98d', 'opacity=".3"') +
        line('M-69 0Q0 16 69 0', '#4f74ad', 4) +
        `<ellipse cy="-26" rx="72" ry="17" fill="#e9dcc6"/><ellipse cy="-24" rx="62" ry="13" fill="${colour}"/><ellipse cy="-23" rx="54" ry="9.5" fill="#b87333"/><ellipse cx="-14" cy="-25" rx="25" ry="4" fill="#e0a564"/>`,
    ) + line(times(3, i => `M${i * 26 - 26} -62q-12 -18 0 -34t0 -36`).join(''), '#fff', 6, 'opacity=".3"'),
}
