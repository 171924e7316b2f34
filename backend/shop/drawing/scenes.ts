/*
 * Builds the layers of a dish picture as SVG strings and joins them into one `svg`. `table` gives
 * the ground, `plate` and `board` paint themselves and then the food handed to them, and `scene`
 * sets ground and drawing over the shared definitions. Shadows are found by id, so what `near` and
 * `far` wrap needs a `scene` around it. The random source is shared, so the order of calls decides
 * how a picture comes out.
 */
import { at, between, blob, disc, line, onCircle, pick, put, type Random, shape, spread, times } from './pen'

/** What everything stands on, seen from above. */
const CLOTHS = {
  verde: ['#5f9a50', '#2b5a2b'],
  rosso: ['#cf4a2f', '#8c1f12'],
  blu: ['#41598c', '#1d2943'],
  ocra: ['#f0b95c', '#c07f27'],
  terra: ['#dd8f5c', '#a4532a'],
  rosa: ['#eab5a2', '#c07a68'],
} as const
export type Surface = keyof typeof CLOTHS | 'legno' | 'notte'

function wood(random: Random) {
  // Top edges of planks 98 high. They reach the next edge or pass it, so no strip of ground is
  // left between them, and the last one runs to 202, cut off by the picture's edge at 180.
  const planks = [-180, -84, 6, 104]
  const grain = times(46, () => {
    const [x, y, length] = [between(random, -260, 160), between(random, -180, 180), between(random, 50, 190)]
    return `M${at([x, y])}q${at([length / 2, between(random, -4, 4)])} ${at([length, 0])}`
  })
  return (
    shape('M-240 -180h480v360h-480z', '#4a2d1e') +
    planks.map((y, i) => shape(`M-240 ${y}h480v98h-480z`, i % 2 ? '#5d3a27' : '#3a2116', 'opacity=".6"')).join('') +
    line(grain.slice(0, 26).join(''), '#1b0c06', 1.5, 'opacity=".45"') +
    line(grain.slice(26).join(''), '#9a6a48', 1.1, 'opacity=".35"') +
    line(planks.map(y => `M-240 ${y}h480`).join(''), '#160904', 3, 'opacity=".8"')
  )
}

function cloth([light, dark]: readonly [string, string]) {
  const stripes = [-206, -190, 172, 188].map(x => `M${x} -180v360`)
  // The stripes already get a `stroke-linecap` attribute from `line`. A second one would be a
  // duplicate, which XML forbids, so the butt ends come through `style`, which also wins over the
  // attribute. The weave goes last, over ground and stripes.
  return (
    `<radialGradient id="cloth" cx=".3" cy=".2" r="1"><stop stop-color="${light}"/><stop offset="1" stop-color="${dark}"/></radialGradient>` +
    '<pattern id="weave" width="6" height="6" patternUnits="userSpaceOnUse"><path d="M0 0h6M0 0v6" stroke="#000" stroke-width="1" opacity=".13"/></pattern>' +
    shape('M-240 -180h480v360h-480z', 'url(#cloth)') +
    line(stripes.join(''), '#fff', 7, 'opacity=".13" style="stroke-linecap:butt"') +
    shape('M-240 -180h480v360h-480z', 'url(#weave)')
  )
}

const DEFS =
  '<filter id="near" x="-20%" y="-20%" width="140%" height="140%"><feDropShadow dx="1.2" dy="2.6" stdDeviation="1.5" flood-color="#260b03" flood-opacity=".55"/></filter>' +
  '<filter id="far" x="-20%" y="-20%" width="150%" height="150%"><feDropShadow dx="6" dy="12" stdDeviation="9" flood-color="#140601" flood-opacity=".6"/></filter>' +
  '<linearGradient id="light" x1=".1" y1="0" x2=".8" y2="1"><stop stop-color="#fff6dc" stop-opacity=".26"/><stop offset=".45" stop-color="#fff6dc" stop-opacity="0"/><stop offset=".65" stop-color="#240b02" stop-opacity="0"/><stop offset="1" stop-color="#240b02" stop-opacity=".38"/></linearGradient>'

export const near = (drawing: string) => `<g filter="url(#near)">${drawing}</g>`
export const far = (drawing: string) => `<g filter="url(#far)">${drawing}</g>`

/**
 * `wood` takes 184 random numbers and `cloth` none, so another surface changes whatever is drawn
 * later from the same source. The type keeps out 'notte', which has no ground here.
 */
export const table = (random: Random, surface: Exclude<Surface, 'notte'>) =>
  surface === 'legno' ? wood(random) : cloth(CLOTHS[surface])

/**
 * The point 0 0 is the middle of the picture. The ground is not scaled but the drawing is: a plate
 * of radius 162 becomes 175, just inside the half height of 180. The light lies over everything.
 */
export function scene(ground: string, drawing: string) {
  const light = shape('M-240 -180h480v360h-480z', 'url(#light)')
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-240 -180 480 360" width="960" height="720">${DEFS}${ground}<g transform="scale(1.08)">${drawing}</g>${light}</svg>`
}

const RIMS = [
  ['#4f74ad', '#e3a03c'],
  ['#4d7d45', '#c8452b'],
  ['#b9432b', '#e0a548'],
]

/** The house's plates: white, with a painted rim. */
export function plate(random: Random, food: string, radius = 162) {
  const [main, second] = pick(random, RIMS)
  const ring = radius * 0.87
  const beads = (shift: number) =>
    `stroke-dasharray="15 ${((2 * Math.PI * ring) / 26 - 15).toFixed(3)}" stroke-dashoffset="${shift}"`
  // Both rows hold 26 marks, and the step is the circumference divided by 26, so they close
  // without a cut mark. For a radius of 162 the step is 34.06: a dash of 15 and a gap of 19.06.
  // The second row's offset of -24.53 is the middle of that gap, and its dashes of 0.1 become dots
  // through the round caps.
  return (
    '<radialGradient id="china"><stop stop-color="#fffdf8"/><stop offset=".68" stop-color="#f7efe0"/><stop offset=".72" stop-color="#d9cbb4"/><stop offset=".76" stop-color="#fffaf0"/><stop offset="1" stop-color="#eee1cb"/></radialGradient>' +
    far(disc(radius, 'url(#china)')) +
    `<g fill="none"><circle r="${radius - 4}" stroke="${main}" stroke-width="3.4"/><circle r="${radius * 0.77}" stroke="${main}" stroke-width="1.6"/>` +
    `<circle r="${ring}" stroke="${main}" stroke-width="9" stroke-linecap="round" opacity=".85" ${beads(0)}/>` +
    `<circle r="${ring}" stroke="${second}" stroke-width="6" stroke-linecap="round" stroke-dasharray=".1 ${((2 * Math.PI * ring) / 26 - 0.1).toFixed(3)}" stroke-dashoffset="${(-15 - (2 * Math.PI * ring) / 26) / 2}"/></g>` +
    food
  )
}

/** A wooden board with a handle. */
export const board = (random: Random, food: string) => {
  const grain = times(
    16,
    i =>
      `M${between(random, -190, -120).toFixed(0)} ${i * 15 - 112}q150 ${between(random, -7, 7).toFixed(0)} ${between(random, 260, 330).toFixed(0)} 0`,
  )
  return (
    far(
      shape(
        'M-196 -118Q-204 -136 -180 -138L168 -138Q190 -136 188 -112L188 -34Q196 -22 226 -22Q236 0 226 22Q196 22 188 34L188 112Q190 136 168 138L-180 138Q-204 136 -196 118Z',
        '#a8672f',
      ),
    ) +
    shape(
      'M-192 -116Q-198 -132 -178 -134L166 -134Q185 -132 184 -112L184 106Q185 128 166 129L-178 129Q-198 128 -192 112Z',
      '#cd8d4d',
    ) +
    line(grain.join(''), '#9a5c29', 1.6, 'opacity=".6"') +
    food
  )
}

const scorches = (
  random: Random,
  count: number,
  inner: number,
  outer: number,
  colours: readonly string[],
  size: number,
) =>
  times(count, () => {
    const place = onCircle(between(random, inner, outer), random() * 360)
    // `blob` is flattened in height here, so its long side has to be turned along the rim: a place
    // at 150 0 gives 90 degrees, one at 0 150 gives 180.
    const turn = (Math.atan2(place[1], place[0]) * 180) / Math.PI + 90
    return put(
      shape(blob(random, between(random, 0.5, 1) * size, { flat: 0.6, uneven: 0.3 }), pick(random, colours)),
      place,
      turn,
    )
  }).join('')

/** The dough as it comes out of the wood oven, with sauce or without. */
export function dough(random: Random, isRed: boolean) {
  const sauce = isRed ? ['#d24a29', '#bd3419', '#98230e'] : ['#fbe3ae', '#f3cf8d', '#d99f52']
  // `pick` takes one number whatever the length of its list, so red and white dough from the same
  // source have the same outlines. The scorches must come before the sauce, which covers the inner
  // ends of those that reach under it.
  return (
    '<radialGradient id="crust"><stop offset=".78" stop-color="#dd9746"/><stop offset=".87" stop-color="#f6cf89"/><stop offset=".94" stop-color="#e6a855"/><stop offset=".985" stop-color="#b66d2a"/><stop offset="1" stop-color="#8a4b1b"/></radialGradient>' +
    `<radialGradient id="sauce"><stop stop-color="${sauce[0]}"/><stop offset=".72" stop-color="${sauce[1]}"/><stop offset="1" stop-color="${sauce[2]}"/></radialGradient>` +
    far(shape(blob(random, 164, { uneven: 0.02, corners: 22 }), 'url(#crust)')) +
    scorches(random, 44, 143, 163, ['#fbe0a8', '#f9d591'], 10) +
    scorches(random, 46, 142, 166, ['#a4601f', '#8d4a1c', '#6b3312'], 6.5) +
    scorches(random, 20, 146, 164, ['#3f1d0d'], 4) +
    shape(blob(random, 141, { uneven: 0.025, corners: 17 }), '#f2b45f', 'opacity=".7"') +
    shape(blob(random, 136, { uneven: 0.03, corners: 17 }), 'url(#sauce)') +
    spread(random, 26, 122)
      .map(place =>
        put(
          shape(
            blob(random, between(random, 5, 15), { uneven: 0.4 }),
            pick(random, isRed ? ['#ea6a3d', '#7d1b0a'] : ['#fff3d0', '#dc9f4c', '#fff8e2']),
            'opacity=".42"',
          ),
          place,
        ),
      )
      .join('')
  )
}

/** Heaped up: what lies in the middle lies on top. */
export const heap = (random: Random, count: number, radius: number, draw: (random: Random) => string) =>
  near(
    spread(random, count, radius)
      .sort((a, b) => Math.hypot(...b) - Math.hypot(...a))
      .map(place => put(draw(random), place, random() * 360))
      .join(''),
  )

/** Long pasta, turned into a nest. */
export function nest(random: Random, width: number) {
  const [dark, light] = ['#c58a32', '#f7d88b']
  // Thinner pasta gets more strands over the same span: a width of 10 gives 42, with radii from
  // 104 down to about 10. `width` must be above zero.
  const strands = times(Math.round(420 / width), i => {
    const r = 104 - (i * width * 96) / 420
    const [x, y] = onCircle(between(random, 0, 14), random() * 360)
    const [from, to] = [random() * 360, between(random, 170, 320)]
    const [flat, turn] = [between(random, 0.82, 1), random() * 180]
    const start = onCircle(r, from)
    const end = onCircle(r, from + to)
    // `to` is the sweep and not the end angle: 200 degrees from 30 ends at 230. Being over 180, it
    // needs the large-arc flag, or SVG would draw the shorter arc between the same points.
    const d = `M${at(start)}A${r.toFixed(1)} ${r.toFixed(1)} 0 ${to > 180 ? 1 : 0} 1 ${at(end)}`
    // The dark stroke is 2.2 wider, which leaves an edge of 1.1 on both sides and keeps crossing
    // strands apart.
    const strand =
      line(d, dark, width + 2.2) + line(d, light, width) + line(d, '#fff6d6', width * 0.22, 'opacity=".75"')
    return `<g transform="translate(${at([x, y])})rotate(${turn.toFixed(0)})scale(1 ${flat.toFixed(2)})">${strand}</g>`
  })
  return near(shape(blob(random, 104, { uneven: 0.04 }), dark) + strands.join(''))
}

/** A puddle of sauce, with its shine. */
export const puddle = (random: Random, radius: number, colour: string, shine = '#fff') =>
  shape(blob(random, radius, { uneven: 0.1, corners: 13 }), '#3a1206', 'opacity=".22"') +
  put(shape(blob(random, radius * 0.97, { uneven: 0.09, corners: 13 }), colour), [-1, -2]) +
  spread(random, 9, radius * 0.8)
    .map(place =>
      put(shape(blob(random, between(random, 4, 11), { flat: 0.5, uneven: 0.3 }), shine, 'opacity=".22"'), place),
    )
    .join('')
