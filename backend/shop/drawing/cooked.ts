/*
 * Builds food as strings of SVG, where whatever is concatenated later is painted over what came
 * before. Most pieces are a dark outline with a lighter, slightly smaller copy on top. Pieces that
 * vary take the random function and hand it on to blob, strew and pick, so the order of those
 * calls decides which number goes where; the others are fixed strings made once at load. COOKED
 * pairs a piece with the count and radius for heaping it, RAW gives the uncooked look of an
 * ingredient, and the rest are single large items that a dish places itself.
 */
import { between, blob, disc, line, type Point, pick, put, type Random, shape, strew, times } from './pen'
import { far, near } from './scenes'

/** What comes out of the kitchen, piece by piece. */

const rigatone =
  line('M-15 0Q0 -4 15 0', '#bf7a2a', 21) +
  line('M-15 0Q0 -4 15 0', '#f6cf7c', 19) +
  line('M-15 -4Q0 -8 15 -4M-15 3Q0 -1 15 3', '#bf7a2a', 1.2, 'opacity=".5"') +
  '<ellipse cx="18" rx="4.4" ry="8" fill="#a85a20"/>'

/**
 * The pale stroke of 12 over the brown one of 15 leaves an edge of about 1.5 on either side. Its
 * path lies one unit higher, which makes the lower edge look thicker, like a shadow.
 */
const tortellino =
  line('M-11 6C-16 -16 16 -16 11 6', '#b97f2d', 15) +
  line('M-11 5C-16 -17 16 -17 11 5', '#f8d787', 12) +
  shape('M-11 -8Q0 -24 11 -8Q0 -1 -11 -8Z', '#fbe3a2') +
  line('M-10 -9Q0 -4 10 -9', '#c58f3c', 1.5) +
  line('M-12 8L12 9', '#e2b35c', 6)

const tortellone =
  shape('M-38 20Q-42 -6 -6 -32Q5 -36 14 -28Q42 -4 38 20Q0 34 -38 20Z', '#b97f2d') +
  shape('M-36 16Q-38 -7 -5 -30Q5 -33 13 -26Q39 -5 36 16Q0 29 -36 16Z', '#f8d98c') +
  shape('M-21 8Q-22 -8 0 -18Q22 -8 21 8Q0 17 -21 8Z', '#fff0c6') +
  line('M-30 14Q0 24 30 14', '#d7a44f', 2, 'stroke-dasharray="3 4"')

/**
 * Only the path, since it is stroked twice at different widths, both for gramigna and for raw
 * fresh pasta.
 */
const curl = 'M-10 8C-18 -12 10 -18 10 -2C10 6 0 6 -2 0'

/** A browned lump: what comes from the oven, the pan and the fryer. */
const browned = (
  random: Random,
  radius: number,
  [dark, middle, light]: readonly string[],
  flat = 0.82,
  corners = 9,
) => {
  // Shared by the two larger blobs; the highlight takes only flat and leaves the rest to blob.
  // Each blob is drawn anew, so the dark rim varies in width. With a radius of 50 the middle one
  // has 46 and moves by [-2, -3.5], the light one has 23 and moves by [-10, -12], towards the
  // upper left.
  const outline = { flat, corners, uneven: 0.09 }
  return (
    shape(blob(random, radius, outline), dark) +
    put(shape(blob(random, radius * 0.92, outline), middle), [-radius * 0.04, -radius * 0.07]) +
    put(shape(blob(random, radius * 0.46, { flat }), light, 'opacity=".8"'), [-radius * 0.2, -radius * 0.24])
  )
}
/**
 * The flat factor should be close to that of the food beneath, or the crumbs leave its outline:
 * olives use 0.8 on 0.82, the cutlet 0.74 on 0.76.
 */
const crumbs = (random: Random, count: number, radius: number, flat = 1) =>
  strew(random, count, radius, r => disc(between(r, 1.2, 2.8), pick(r, ['#ffdb90', '#a5611a', '#f2b85c'])), flat)

/**
 * Count and radius belong to the size of the piece: 90 thin curls, but only 6 pieces of chicken. A
 * dish whose base is a key here is heaped up without looking into ON_PLATE, so a key must not
 * stand in both.
 */
export const COOKED: Record<string, { count: number; radius: number; draw(random: Random): string }> = {
  rigatoni: { count: 46, radius: 90, draw: () => rigatone },
  tortelloni: { count: 13, radius: 82, draw: () => tortellone },
  tortellini: { count: 28, radius: 90, draw: () => tortellino },
  gramigna: { count: 90, radius: 94, draw: () => line(curl, '#b97f2d', 8) + line(curl, '#f8d582', 5.6) },
  gnocchi: {
    count: 46,
    radius: 90,
    draw: random =>
      browned(random, 18, ['#c08f49', '#fae3ad', '#fff6dc'], 0.78) +
      line('M-7 -9Q-4 0 -7 8M0 -10Q3 0 0 9M7 -9Q10 0 7 7', '#d0a45f', 1.8),
  },
  patate: {
    count: 40,
    radius: 90,
    // Five corners instead of the usual nine give the cut, angular look.
    draw: random =>
      browned(random, 22, ['#97540f', '#efb443', '#ffe391'], 0.9, 5) +
      line('M-13 10Q0 16 13 9', '#8a4a12', 2.4, 'opacity=".55"'),
  },
  patatine: {
    count: 60,
    radius: 72,
    draw: random => {
      // Drawn once, so that the three strokes of one chip end together. It is half the length: 30
      // gives a line from -30 to 30.
      const l = between(random, 28, 42)
      return (
        line(`M${-l} 0H${l}`, '#b97514', 12) +
        line(`M${-l} -1H${l}`, '#fbc94e', 9) +
        line(`M${-l} -3.6H${l}`, '#fff0a6', 2)
      )
    },
  },
  polpette: {
    count: 9,
    radius: 74,
    draw: random =>
      browned(random, 33, ['#421808', '#8f4a27', '#c98252'], 1, 12) +
      strew(random, 14, 26, r => shape(blob(r, 3.4), pick(r, ['#6b2f16', '#b8774a']))),
  },
  olive: {
    count: 24,
    radius: 84,
    draw: random => browned(random, 23, ['#95560f', '#df9833', '#f8c873']) + crumbs(random, 20, 18, 0.8),
  },
  crescentine: {
    count: 9,
    radius: 84,
    // With four corners the lump comes out roughly square.
    draw: random =>
      browned(random, 44, ['#a3621a', '#efbb62', '#ffe3a6'], 0.86, 4) +
      strew(random, 4, 24, r => shape(blob(r, between(r, 4, 9)), '#c98334', 'opacity=".5"')),
  },
  pollo: {
    count: 6,
    radius: 64,
    draw: random =>
      browned(random, 48, ['#7a3a10', '#d98f3c', '#fbcf83'], 0.72) +
      strew(random, 7, 30, r => shape(blob(r, 3.6), '#8a4213', 'opacity=".6"'), 0.7),
  },
}

/**
 * Takes the tones at load and the random function at drawing time. browned reads exactly three of
 * them, dark to light: a fourth would be ignored, a missing one would end up as an undefined
 * colour.
 */
const raw =
  (...tones: string[]) =>
  (random: Random) =>
    browned(random, 27, tones, 0.7, 6) + line('M-14 -4Q-2 -9 6 -2T19 0M-12 7Q0 1 10 8', '#fff', 2.2, 'opacity=".5"')

/** What is not to be seen on a plate as it came into the kitchen. */
export const RAW: Record<string, (random: Random) => string> = {
  'pasta fresca': () => line(curl, '#b97f2d', 8) + line(curl, '#f8d582', 5.6),
  'pasta di semola': () => rigatone,
  // toast is declared further down. The arrow function puts off reading it until something is
  // drawn; used directly here it would throw while the module loads. The same goes for fish below.
  pane: () => put(toast, [0, 0], 0, 0.5),
  // The factor 0.25 squeezes the sugar to about 6.5 above and below the middle, within the 10.5 of
  // the biscuit's half width.
  savoiardi: random =>
    line('M-24 0H24', '#b5762c', 21) +
    line('M-24 -1H24', '#f0c578', 17) +
    strew(random, 14, 26, () => disc(1.5, '#fff'), 0.25),
  manzo: raw('#6f1714', '#ad3330', '#d56f63'),
  vitello: raw('#b0685d', '#e0a094', '#f6cfc5'),
  maiale: raw('#a8524b', '#dc8378', '#f5b9ad'),
  pollo: raw('#c08a5c', '#f0c9a0', '#ffe9cf'),
  orata: () => put(fish, [0, 0], 0, 0.4),
  uova: () =>
    shape('M-20 0C-20 -16 2 -19 14 -13C28 -6 28 6 14 13C2 19 -20 16 -20 0Z', '#a9683c') +
    shape('M-18 -1C-18 -14 2 -17 13 -12C25 -6 25 4 13 10C2 15 -18 13 -18 -1Z', '#e2ab7f') +
    line('M-11 -6Q-4 -12 6 -11', '#fff', 3.4, 'opacity=".6"'),
}

/** A slice of bread from the grill. */
export const toast = near(
  shape('M-58 26Q-70 -8 -44 -24Q0 -42 44 -24Q70 -8 58 26Q0 42 -58 26Z', '#8e4d17') +
    shape('M-54 22Q-63 -8 -41 -21Q0 -37 41 -21Q63 -8 54 22Q0 36 -54 22Z', '#efc27a') +
    line('M-40 -14L-20 24M-12 -24L8 26M18 -22L38 20', '#a9651f', 5, 'opacity=".4"'),
)

/**
 * Seven slices fanned out from left to right, each over the one before: x runs from -78 to 78, the
 * turn from -12 to 12 degrees, and the outermost lie 9 lower than the middle one.
 */
export const steak = near(
  times(7, i =>
    put(
      shape('M-15 -48Q4 -58 17 -44Q22 0 15 46Q0 58 -17 46Q-22 0 -15 -48Z', '#41190c') +
        shape('M-11 -42Q3 -50 12 -40Q16 0 11 41Q0 49 -12 41Q-16 0 -11 -42Z', '#c4554a') +
        shape('M-6 -32Q2 -38 7 -30Q9 0 6 31Q0 36 -7 31Q-9 0 -6 -32Z', '#e58175') +
        line('M-12 -30Q-16 0 -12 30', '#8f4a2c', 2.4),
      [i * 26 - 78, Math.abs(i - 3) * 3],
      (i - 3) * 4,
    ),
  ).join(''),
)

export const cutlet = (random: Random) =>
  far(browned(random, 112, ['#8f4f0d', '#dd9838', '#f3bd62'], 0.76, 11)) + crumbs(random, 130, 100, 0.74)

/**
 * The four grill marks are joined into one path, starting at x -54, -28, -2 and 24, so a single
 * line call draws them. The eye is added last, at the head on the left.
 */
export const fish =
  far(
    shape('M-128 -2C-100 -44 -10 -58 66 -14L112 -42Q104 0 114 38L66 12C-10 54 -100 40 -128 -2Z', '#7e5a35') +
      shape('M-124 -3C-98 -40 -10 -53 64 -12L104 -34Q97 0 105 31L64 9C-10 47 -98 35 -124 -3Z', '#dcb98a') +
      shape('M-120 -6C-96 -38 -10 -51 62 -13Q-20 -26 -120 -6Z', '#a9825a') +
      line('M-84 -28Q-68 0 -84 26', '#7e5a35', 3) +
      line(times(4, i => `M${i * 26 - 54} -30l16 56`).join(''), '#6d3d17', 5, 'opacity=".65"') +
      line('M72 -12L102 -24M72 0L98 0M72 8L102 22', '#9a7048', 2.4),
  ) + put(disc(6.4, '#fffaf0') + disc(3.4, '#1f1712'), [-102, -9])

export const scoop = (random: Random, [dark, light]: readonly string[]) =>
  shape(blob(random, 50, { uneven: 0.05, corners: 14 }), dark) +
  put(shape(blob(random, 46, { uneven: 0.05, corners: 14 }), light), [-2, -3]) +
  line('M-26 -14Q-8 -30 18 -26M-30 4Q-4 -12 28 -8M-22 22Q2 8 28 14', dark, 2.6, 'opacity=".5"') +
  put(shape(blob(random, 11, { flat: 0.6 }), '#fff', 'opacity=".55"'), [-16, -22], -30)

export function cannolo(random: Random) {
  // Centred at 80 with a radius of 29, the cream reaches from about 51 to 109. The shell ends at
  // 64 and is painted later, so it hides the inner part and the cream seems to come out of it.
  const filling = (x: number) =>
    put(
      browned(random, 29, ['#dccbaa', '#fffaf0', '#ffffff'], 1) +
        strew(random, 12, 19, r => shape(blob(r, 3), pick(r, ['#7c9a3b', '#a9bf58']))),
      [x, 0],
    )
  // The butt cap ends the stroke exactly at 64. A round one would add half the width, 26 for the
  // widest, and cover the cream up to 90.
  const shell = (y: number, colour: string, width: number) =>
    line(`M-64 ${y}H64`, colour, width, 'style="stroke-linecap:butt"')
  return far(
    filling(-80) +
      filling(80) +
      shell(0, '#8a4a17', 52) +
      shell(-2, '#d18a3a', 46) +
      shell(-14, '#f6c67c', 7) +
      shape('M-20 -25Q30 -8 34 25L10 25Q2 -4 -44 -25Z', '#a9611f', 'opacity=".55"') +
      strew(random, 16, 54, r => shape(blob(r, 3), '#8a4a17', 'opacity=".6"'), 0.36),
  )
}

/** A piece cut from a tray, seen a little from the front: its top, and its layers below. */
export function slab([w, h]: Point, top: string, layers: readonly string[], thick = 9) {
  // Layers are listed from the top down; w and h are half sizes. Each band starts 8 higher than
  // its share, to leave no gap at the curved edge above. With h 64 and thick 8 the first runs from
  // 56 to 72, the second from 64 to 80.
  const front = layers.map((colour, i) =>
    shape(
      `M${-w} ${h + i * thick - 8}H${w}V${h + (i + 1) * thick}Q0 ${h + (i + 1) * thick + 3} ${-w} ${h + (i + 1) * thick}Z`,
      colour,
    ),
  )
  // The two far corners are rounded by 8, the near ones stay square to meet the front, and the
  // near edge sags a little like the layers.
  const face = `M${-w + 8} ${-h}H${w - 8}Q${w} ${-h} ${w} ${-h + 8}V${h}Q0 ${h + 4} ${-w} ${h}V${-h + 8}Q${-w} ${-h} ${-w + 8} ${-h}Z`
  // The lowest layer goes first, so each one above covers the 8 units by which the next reaches
  // up; the top face then covers those of the first.
  return far(
    front.reverse().join('') + shape(face, top) + line(`M${-w + 6} ${-h + 3}H${w - 6}`, '#fff', 2, 'opacity=".35"'),
  )
}
