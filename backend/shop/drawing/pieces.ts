/*
 * Draws ingredients as SVG markup, looked up by name: an entry holds a piece count and a function
 * that returns one piece. A piece is built near 0 0 in its own coordinates, so whoever places it
 * can move and turn it as a whole. Later markup paints over earlier, hence the helpers' way from
 * dark to light. The random source is shared state: adding, dropping or reordering a draw from it
 * changes everything drawn afterwards. A name without an entry gives undefined, which the Record
 * type does not show.
 */
import {
  between,
  blob,
  disc,
  line,
  onCircle,
  type Point,
  pick,
  put,
  type Random,
  shape,
  soft,
  spread,
  times,
} from './pen'

type Tones = readonly [dark: string, middle: string, light: string]

/** A soft lump with its shade below and its light above. */
function lump(random: Random, radius: number, [dark, middle, light]: Tones, options?: Parameters<typeof blob>[2]) {
  // The three outlines are drawn separately, so they differ: with the default nine corners a lump
  // takes 27 random numbers, with `corners: 6` it takes 18. The upper two are moved up and left,
  // which leaves the dark one showing at the lower right. At a radius of 20 the middle one moves
  // by -1 and -1.6.
  return (
    shape(blob(random, radius, options), dark) +
    put(shape(blob(random, radius * 0.92, options), middle), [-radius * 0.05, -radius * 0.08]) +
    put(shape(blob(random, radius * 0.42, options), light, 'opacity=".75"'), [-radius * 0.22, -radius * 0.3])
  )
}

/** A leaf from its stalk at 0 0 to its tip, one half in the shade. */
function leaf(length: number, width: number, [dark, middle, light]: Tones) {
  const [l, w] = [length, width]
  // This is the upper edge, since y grows downwards in SVG. `width` is the reach of the control
  // points and not the painted width: the curve gets to about 0.71 of it, so a leaf of width 15
  // spreads some 10.7 to either side.
  const half = `C${l * 0.2} ${-w} ${l * 0.7} ${-w * 0.9} ${l} 0`
  const veins = [0.3, 0.5, 0.7].map(p => `M${l * p} 0l${l * 0.13} ${-w * 0.42}M${l * p} 0l${l * 0.13} ${w * 0.4}`)
  // The middle tone fills the whole leaf, then the dark one covers the lower half. Its inner edge
  // and the midrib bend by the same 0.15 of the width, so the rib hides the seam; change both
  // together.
  return (
    shape(`M0 0${half}C${l * 0.7} ${w * 0.9} ${l * 0.2} ${w} 0 0Z`, middle) +
    shape(`M0 0C${l * 0.2} ${w} ${l * 0.7} ${w * 0.9} ${l} 0Q${l * 0.5} ${w * 0.15} 0 0Z`, dark) +
    line(`M0 0Q${l * 0.5} ${w * 0.15} ${l * 0.94} 0${veins.join('')}`, light, 0.9, 'opacity=".7"')
  )
}

/** A round slice: rind, flesh, and what grows inside. */
const slice = (r: number, rind: string, flesh: string, inside = '') =>
  disc(r, rind) +
  disc(r * 0.88, flesh) +
  inside +
  line(`M${-r * 0.6} ${-r * 0.4}A${r * 0.75} ${r * 0.75} 0 0 1 ${r * 0.1} ${-r * 0.72}`, '#fff', 1.6, 'opacity=".5"')

/**
 * All places are chosen before the first speck is drawn, at 48 random numbers a place; then a
 * speck takes ten, one for its size and nine for its corners. `radius` bounds the centres, so a
 * speck near the edge can reach past it.
 */
const specks = (random: Random, count: number, radius: number, colour: string, size = 2) =>
  spread(random, count, radius)
    .map(place => put(shape(blob(random, between(random, 0.6, 1.2) * size), colour), place))
    .join('')

/** A thin slice of ham, thrown on in folds. */
function ribbon(random: Random, length: number, [dark, middle, light]: Tones, fat: string) {
  // Five points run from left to right, the odd ones pushed up and the even ones down, which makes
  // the wave. With a length of 52 they stand about 11.8 apart, from -23.6 to 23.6.
  const folds = times(
    5,
    i => [(i - 2) * (length / 4.4), i % 2 ? between(random, -9, -5) : between(random, 3, 8)] as Point,
  )
  const edge = (lift: number) => folds.map(([x, y]) => [x, y + lift] as Point)
  // The lower edge is reversed because `soft` joins the points in the order given: along the top
  // to the right, then back along the bottom. Without that the outline would cross itself.
  const band = (up: number, down: number) => soft([...edge(-up), ...edge(down).reverse()])
  // The bands share their upper edge, 12 above the folds. The middle tone ends 5 short of the dark
  // one, which leaves a shaded hem. A negative `down` puts the fat's lower edge 8 above the folds,
  // so it is a strip 4 thick.
  return (
    shape(band(12, 12), dark) +
    shape(band(12, 7), middle) +
    shape(band(12, -8), fat, 'opacity=".9"') +
    line(`M${folds[1].join(' ')}q6 7 2 13M${folds[3].join(' ')}q-5 7 -1 12`, light, 1.6, 'opacity=".65"')
  )
}

const strip = (random: Random, length: number, width: number, [dark, middle, light]: Tones) => {
  const bend = between(random, -10, 10)
  const d = `M${-length / 2} 0Q0 ${bend} ${length / 2} 0`
  return (
    line(d, dark, width) +
    put(line(d, middle, width * 0.72), [0, -width * 0.1]) +
    put(line(d, light, width * 0.16, 'opacity=".7"'), [0, -width * 0.26])
  )
}

const GREEN: Tones = ['#3f7331', '#5d9440', '#b9d78c']
const DARK_GREEN: Tones = ['#1f4420', '#346b2e', '#7faa58']
const MILK: Tones = ['#d9b27c', '#fbecce', '#fffdf6']

/** How each ingredient looks on a plate, about 40 wide, and how many pieces of it a pizza gets. */
export const PIECES: Record<string, { count: number; draw(random: Random): string }> = {
  mozzarella: {
    count: 13,
    draw: random =>
      lump(random, between(random, 17, 26), MILK, { uneven: 0.22 }) + specks(random, 3, 14, '#e3a655', 2.8),
  },
  bufala: { count: 9, draw: random => lump(random, between(random, 22, 27), ['#d8c3a0', '#fdf6e8', '#ffffff']) },
  burrata: {
    count: 1,
    // A low `uneven` keeps it nearly round: `blob` puts the corners at 1.02 to 1.10 times the
    // radius, here 46.9 to 50.6 from the centre.
    draw: random =>
      lump(random, 46, ['#cfc0a4', '#fbf5ea', '#ffffff'], { uneven: 0.04 }) +
      put(lump(random, 19, ['#e9dcc2', '#fffdf5', '#ffffff'], { uneven: 0.3 }), [7, 6]) +
      line('M-3 -9q9 -9 20 1M-12 9q-1 11 9 17', '#d6c8ab', 1.6),
  },
  squacquerone: {
    count: 9,
    draw: random => lump(random, between(random, 13, 20), ['#ddcfae', '#fffaf0', '#fff'], { uneven: 0.3 }),
  },
  ricotta: {
    count: 9,
    draw: random => lump(random, between(random, 10, 15), ['#dccfb4', '#fffaf0', '#fff'], { uneven: 0.25 }),
  },
  gorgonzola: {
    count: 9,
    draw: random =>
      lump(random, 16, ['#c9b583', '#f6ebc9', '#fffdf0'], { uneven: 0.22, corners: 6 }) +
      specks(random, 5, 11, '#5b7f86', 2.2),
  },
  fontina: { count: 9, draw: random => lump(random, between(random, 14, 20), ['#cf9a3d', '#f6cf72', '#fff0bd']) },
  brie: {
    count: 7,
    // Nothing here is random: pieces of this kind are identical and differ just by where and how
    // they are put. The same holds for the other entries whose `draw` takes no argument.
    draw: () =>
      shape('M-20 10L-14 -12Q0 -20 16 -12L20 10Q0 16 -20 10Z', '#cdbb92') +
      shape('M-18 6L-13 -10Q0 -17 15 -10L18 6Q0 11 -18 6Z', '#fbeec6') +
      line('M-13 -11Q0 -18 15 -11', '#fff', 3.4),
  },
  parmigiano: {
    count: 11,
    draw: random => {
      // `b` is half the length of a shard and `a` about half its thickness. With `a` 8 and `b` 20
      // the corners fall at -20 2, -8 -8, 20 -4 and 10 8.
      const [a, b] = [between(random, 5, 9), between(random, 16, 24)]
      const d = `M${-b} 2L${-b * 0.4} ${-a}L${b} ${-a * 0.5}L${b * 0.5} ${a}Z`
      return (
        shape(d, '#c9973f') +
        put(shape(d, '#f8dd95'), [-0.6, -1.6]) +
        put(line(`M${-b * 0.5} -2L${b * 0.6} -2`, '#fff4cf', 1.2), [0, -1])
      )
    },
  },
  'olio extravergine': {
    count: 16,
    draw: random => disc(between(random, 2.5, 6), '#f6b830', 'opacity=".6"') + put(disc(1.3, '#fff'), [-1.2, -1.4]),
  },
  'salsa tonnata': {
    count: 5,
    draw: random => lump(random, between(random, 22, 34), ['#cfae74', '#f4e0b4', '#fff8e4'], { uneven: 0.3 }),
  },
  basilico: { count: 6, draw: random => leaf(between(random, 34, 44), 15, GREEN) },
  salvia: { count: 7, draw: random => leaf(between(random, 34, 42), 10, ['#6f8c5e', '#93ac7c', '#d5e2bd']) },
  menta: { count: 3, draw: () => put(leaf(26, 12, GREEN), [0, 0], -35) + put(leaf(24, 11, GREEN), [0, 0], 30) },
  spinaci: { count: 9, draw: random => put(leaf(between(random, 36, 46), 17, DARK_GREEN), [-20, 0]) },
  rucola: {
    count: 12,
    draw: random => {
      const d =
        'M-24 0L-8 -1Q-9 -9 -3 -10Q0 -6 1 -3Q4 -12 11 -11Q13 -5 12 -4Q22 -8 26 0Q20 8 12 4Q13 9 9 12Q2 10 1 3Q-1 9 -6 9Q-9 4 -8 1Z'
      return put(
        shape(d, '#3f7a2e') + shape('M-8 0Q0 -8 11 -5Q20 -7 26 0Z', '#65a042') + line('M-24 0L22 0', '#c3dd95', 1.2),
        [0, 0],
        random() * 20,
      )
    },
  },
  lattuga: {
    count: 12,
    draw: random =>
      lump(random, between(random, 26, 34), ['#4f8a35', '#86b84e', '#cfe38f'], { uneven: 0.3, corners: 13 }) +
      line('M0 22Q2 0 -4 -18M1 8l12 -10M0 2l-13 -9', '#e3f0bb', 2, 'opacity=".8"'),
  },
  radicchio: {
    count: 10,
    draw: random =>
      lump(random, between(random, 17, 24), ['#551029', '#8f2347', '#c4597b'], { uneven: 0.32, corners: 11 }) +
      line('M0 16Q3 0 -2 -14M1 5l9 -8M0 0l-9 -6', '#f6dfe3', 2.2),
  },
  friarielli: {
    count: 10,
    draw: random =>
      line('M-20 6Q-4 2 14 -6', '#6f9a44', 4) +
      times(4, i => put(leaf(24, 9, DARK_GREEN), [i * 5 - 8, -i * 2 + 2], between(random, -70, 60))).join('') +
      specks(random, 6, 8, '#86ad45', 2.4),
  },
  prezzemolo: { count: 14, draw: random => specks(random, 5, 9, pick(random, ['#3f7331', '#5d9440']), 3) },
  rosmarino: {
    count: 10,
    draw: () =>
      line('M-20 0Q0 -4 20 0', '#5c5233', 1.6) +
      line(times(8, i => `M${i * 5 - 18} -1l5 -8M${i * 5 - 18} -1l6 7`).join(''), '#53763f', 2.4),
  },
  origano: { count: 30, draw: random => specks(random, 3, 7, '#5b7236', 1.5) },
  pomodorini: {
    count: 9,
    draw: random =>
      slice(
        15,
        '#a51f12',
        '#e2452b',
        put(shape(blob(random, 6), '#f4a05b'), [-5, 0]) +
          put(shape(blob(random, 6), '#f4a05b'), [5, 1]) +
          specks(random, 6, 9, '#ffe0a0', 1.4),
      ),
  },
  'pomodoro fresco': {
    count: 7,
    // Six chambers at steps of 60 degrees close the circle. A corner lies at most 6.5 times 1.2,
    // or 7.8, from its chamber's middle, so with the ring at 16 they reach 23.8 and stay within
    // the flesh, whose radius is 26.4.
    draw: random =>
      slice(
        30,
        '#a9200f',
        '#e5512f',
        times(6, i =>
          put(shape(blob(random, 6.5), '#f0874b') + specks(random, 2, 4, '#ffe6a6', 1.7), onCircle(16, i * 60)),
        ).join('') + disc(6, '#f2a273'),
      ),
  },
  aglio: {
    count: 9,
    draw: () =>
      shape('M-8 4Q-9 -6 0 -8Q9 -6 8 4Q0 8 -8 4Z', '#c9a660') + shape('M-6 3Q-7 -5 0 -6Q7 -5 6 3Q0 5 -6 3Z', '#fff3d2'),
  },
  cipolla: {
    count: 10,
    draw: random => {
      // The arcs shrink by 4, so `r` has to stay above 8: at its smallest they measure 12, 8 and
      // 4. An arc ends a little lower than it starts, which makes its chord longer than twice the
      // radius, and SVG then enlarges the radius to fit.
      const r = between(random, 12, 20)
      return times(3, i =>
        line(`M${-r + i * 4} 0A${r - i * 4} ${r - i * 4} 0 0 1 ${r - i * 4} ${3 - i}`, i ? '#eec3d2' : '#9c3f68', 3),
      ).join('')
    },
  },
  funghi: {
    count: 10,
    draw: () =>
      shape('M-21 2C-22 -18 22 -18 21 2Q14 7 6 4L7 17Q0 21 -7 17L-6 4Q-14 7 -21 2Z', '#8a6342') +
      shape('M-18 0C-18 -15 18 -15 18 0Q12 3 5 1L5 15Q0 18 -5 15L-5 1Q-12 3 -18 0Z', '#f0dcbd') +
      line('M-13 -1Q0 -9 13 -1', '#a67c58', 2.6),
  },
  carciofi: {
    count: 8,
    draw: () =>
      shape('M0 20C-20 14 -20 -8 0 -22C20 -8 20 14 0 20Z', '#5e6a34') +
      shape('M0 17C-15 12 -15 -6 0 -17C15 -6 15 12 0 17Z', '#a9ac62') +
      shape('M0 15C-7 9 -7 -2 0 -9C7 -2 7 9 0 15Z', '#e9e2ac') +
      line('M-9 8Q-10 -4 0 -16Q10 -4 9 8', '#6c7a3c', 1.8),
  },
  'olive nere': {
    count: 9,
    draw: () =>
      disc(10, '#1d1420') + disc(8.4, '#43324a') + disc(3.8, '#150c13') + line('M-6 -4A7 7 0 0 1 0 -7', '#a793b0', 1.8),
  },
  'olive verdi': {
    count: 9,
    draw: () =>
      disc(11, '#5d6a22') + disc(9.4, '#98a43c') + disc(3.6, '#c23a22') + line('M-6 -4A7 7 0 0 1 0 -7', '#e8edb0', 1.8),
  },
  capperi: {
    count: 14,
    draw: random =>
      disc(5.4, '#46591f') + put(disc(4.2, '#7f9440'), [-0.6, -0.8]) + specks(random, 1, 2, '#cfdb92', 1.2),
  },
  acciughe: {
    count: 6,
    draw: () =>
      shape('M-30 0C-14 -10 12 -9 32 -2C14 9 -14 9 -30 0Z', '#7d3f2a') +
      shape('M-28 -1C-13 -9 12 -8 29 -2C13 3 -13 4 -28 -1Z', '#c07a5c') +
      line('M-22 -2Q2 -6 24 -2', '#f6e3d3', 2.6, 'opacity=".85"'),
  },
  tonno: {
    count: 11,
    draw: random =>
      lump(random, 14, ['#a0664a', '#dfa98a', '#f7dcc6'], { uneven: 0.28, corners: 6 }) +
      line('M-8 2Q0 -5 9 0M-6 7Q2 2 9 6', '#b87b5d', 1.4),
  },
  'salame piccante': {
    count: 11,
    draw: random => slice(19, '#6e140b', '#b52a18', specks(random, 11, 14, '#ef9f7c', 2.2)),
  },
  salame: { count: 8, draw: random => slice(23, '#7a2a25', '#b9474a', specks(random, 16, 18, '#f7dcd2', 2.4)) },
  mortadella: {
    count: 10,
    draw: random =>
      lump(random, 31, ['#cf8583', '#f2b5ac', '#ffdcd3'], { uneven: 0.12 }) +
      specks(random, 7, 22, '#fff3ea', 3.6) +
      specks(random, 4, 20, '#8a9a3c', 2) +
      line('M-18 8Q-2 -4 4 -22M0 24Q8 8 24 4', '#c97b7a', 1.8, 'opacity=".7"'),
  },
  'prosciutto cotto': { count: 9, draw: random => ribbon(random, 52, ['#c4706c', '#f0a89e', '#ffd9cf'], '#fbe6da') },
  'prosciutto crudo': { count: 8, draw: random => ribbon(random, 64, ['#8d2a27', '#cf5a4f', '#f3a08f'], '#f9e3d3') },
  speck: { count: 8, draw: random => ribbon(random, 56, ['#5f1a18', '#a63a35', '#dc7f6c'], '#f3d6c0') },
  bresaola: {
    count: 8,
    draw: random =>
      lump(random, 28, ['#5d1118', '#98262c', '#cb5c55'], { uneven: 0.08 }) +
      line('M-14 -6Q0 0 6 14M-2 -18Q6 -6 18 -2', '#e8aa96', 1.3, 'opacity=".7"'),
  },
  salsiccia: {
    count: 13,
    draw: random =>
      lump(random, between(random, 9, 14), ['#5d2a15', '#a65a35', '#dd9a6b'], { uneven: 0.26 }) +
      specks(random, 3, 7, '#f0c9a4', 1.5),
  },
  peperoni: {
    count: 12,
    // The arguments fix the order of the random numbers: length, then colours, then the bend
    // inside `strip`. The colours are picked as a whole set, so tones of the two sets never mix.
    draw: random =>
      strip(
        random,
        between(random, 32, 46),
        9,
        pick(random, [
          ['#9c1a10', '#dc3a22', '#ff9f7d'],
          ['#c98409', '#f7bd2e', '#fff0a8'],
        ]),
      ),
  },
  zucchine: {
    count: 11,
    draw: random =>
      slice(
        16,
        '#2f5f27',
        '#d5df9d',
        specks(random, 7, 8, '#f4f3cd', 2) + line('M-9 5L8 7M-10 -3L10 -1', '#8c6b2d', 2.2, 'opacity=".55"'),
      ),
  },
  melanzane: {
    count: 10,
    draw: random =>
      slice(
        21,
        '#2b1230',
        '#cba066',
        specks(random, 9, 13, '#8f6431', 1.8) +
          line('M-14 6L12 9M-16 -3L15 0M-12 -11L12 -9', '#5f3a1a', 2.6, 'opacity=".6"'),
      ),
  },
  patate: {
    count: 12,
    draw: random =>
      lump(random, between(random, 16, 21), ['#b0741c', '#f4cf6d', '#fff0b5'], { uneven: 0.08 }) +
      specks(random, 3, 13, '#b9792a', 2),
  },
  zucca: {
    count: 12,
    draw: random => lump(random, 13, ['#b4560c', '#f08b25', '#ffc876'], { corners: 5, uneven: 0.16 }),
  },
  'fiori di zucca': {
    count: 6,
    // The petals fan out at -68, -34, 0, 34 and 68 degrees, each off by at most 6, so neighbours
    // stay 22 to 46 degrees apart. They all start at 0 0, where the green blob, painted last,
    // hides the joint.
    draw: random =>
      times(5, i =>
        put(leaf(34, 11, ['#d97c0b', '#fbb02d', '#ffe69a']), [0, 0], i * 34 - 68 + between(random, -6, 6)),
      ).join('') + put(shape(blob(random, 7), '#7e9c3d'), [-2, 0]),
  },
  noci: {
    count: 9,
    draw: random =>
      lump(random, 13, ['#6d4320', '#bd8549', '#e9c08b'], { uneven: 0.25, corners: 10 }) +
      line('M0 -11Q2 0 0 11M-8 -3q5 2 7 0M8 4q-5 -2 -7 0', '#6d4320', 1.5),
  },
  pistacchi: { count: 26, draw: random => specks(random, 3, 8, pick(random, ['#7c9a3b', '#a9bf58', '#5f7a2e']), 3) },
  vongole: {
    count: 9,
    draw: () =>
      shape('M-22 4C-20 -18 20 -18 22 4C14 16 -14 16 -22 4Z', '#7b6247') +
      shape('M-20 2C-18 -16 18 -16 20 2C12 12 -12 12 -20 2Z', '#e6d3b1') +
      line('M-15 3C-13 -8 13 -8 15 3M-9 4C-8 -3 8 -3 9 4', '#a98a63', 1.6) +
      shape('M-11 7C-6 0 6 0 11 7C6 12 -6 12 -11 7Z', '#eda35a'),
  },
  calamari: {
    count: 10,
    draw: random =>
      disc(17, '#a3661b') +
      put(disc(15.6, '#efb04b'), [-0.8, -1.2]) +
      disc(7.6, '#7c4a14') +
      specks(random, 9, 14, '#ffdc8a', 1.8),
  },
  gamberi: {
    count: 7,
    draw: () =>
      line('M-14 10C-22 -14 14 -20 16 4', '#c9512a', 13) +
      line('M-14 9C-21 -14 13 -19 15 3', '#f79a6b', 9) +
      line('M-17 -1l9 2M-10 -10l6 6M1 -13l1 8M11 -8l-5 6', '#fff0e2', 2.4) +
      shape('M16 4l9 6l-5 -10Z', '#d95f33'),
  },
  limone: {
    count: 3,
    // Eight segments times 45 degrees make 360, so change the two together. A segment starts 3
    // from the centre, spans about 35 degrees and ends near 17, inside the flesh of 19.4, which
    // leaves pale gaps between and around them.
    draw: () =>
      slice(
        22,
        '#d9a40c',
        '#fff3b0',
        times(8, i => put(shape('M3 0L16 -5Q18 0 16 5Z', '#f7d64a'), [0, 0], i * 45)).join(''),
      ),
  },
  arancia: {
    count: 2,
    draw: () =>
      slice(
        26,
        '#d96a0a',
        '#ffe2ae',
        times(9, i => put(shape('M4 0L19 -6Q22 0 19 6Z', '#f9983a'), [0, 0], i * 40)).join(''),
      ),
  },
  'frutti di bosco': {
    count: 8,
    // The first random number decides between two kinds of berry, and neither branch takes
    // another. In the first, discs 0 to 6 form the outer ring at steps of 52 degrees, close to a
    // seventh of a circle; discs 7 to 10 lie further in and are painted on top.
    draw: random =>
      random() < 0.5
        ? times(11, i =>
            put(
              disc(4.4, i % 2 ? '#d3285a' : '#b3184a') + put(disc(1.3, '#ffb3c8'), [-1.2, -1.4]),
              onCircle(i < 7 ? 8.6 : 3.6, i * 52),
            ),
          ).join('')
        : disc(11, '#232a56') +
          put(disc(9.6, '#46538f'), [-1, -1.2]) +
          disc(3, '#1a1f42') +
          line('M-7 -3A8 8 0 0 1 -1 -8', '#aebbe8', 2),
  },
  cioccolato: {
    count: 9,
    draw: random =>
      lump(random, between(random, 5, 10), ['#2c140b', '#5a2d18', '#9a6240'], { corners: 5, uneven: 0.3 }),
  },
  peperoncino: {
    count: 6,
    draw: () =>
      line('M-16 4Q2 -10 17 2', '#8f1410', 7) +
      line('M-15 3Q2 -11 14 1', '#df3520', 4) +
      line('M-16 4l-6 3', '#4e7a30', 3.4),
  },
  carote: { count: 9, draw: random => slice(between(random, 9, 12), '#c4560b', '#f58e2c', disc(3.6, '#ffb763')) },
  crostini: {
    count: 8,
    // An outline bends towards its corners without touching them. With four it passes at about
    // three quarters of their distance, so a radius of 11 draws a piece some 17 wide.
    draw: random => lump(random, 11, ['#a2631d', '#e5ae5a', '#ffdf9e'], { corners: 4, uneven: 0.08 }),
  },
}
