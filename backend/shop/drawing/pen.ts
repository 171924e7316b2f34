export type Random = () => number
export type Point = [x: number, y: number]

/** The same name always gives the same numbers: a picture never changes. */
export function randomOf(name: string): Random {
  let state = 2166136261
  for (const sign of name) state = Math.imul(state ^ sign.charCodeAt(0), 16777619)
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}

export const between = (random: Random, low: number, high: number) => low + random() * (high - low)
export const pick = <T>(random: Random, all: readonly T[]) => all[Math.floor(random() * all.length)]
export const times = <T>(count: number, make: (index: number) => T) => Array.from({ length: count }, (_, i) => make(i))

const short = (value: number) => String(Math.round(value * 10) / 10)
export const at = ([x, y]: Point) => `${short(x)} ${short(y)}`
const middle = ([x1, y1]: Point, [x2, y2]: Point): Point => [(x1 + x2) / 2, (y1 + y2) / 2]

/** A closed outline that passes softly by its points. */
export function soft(points: Point[]): string {
  const start = middle(points[points.length - 1], points[0])
  return `M${at(start)}${points.map((p, i) => `Q${at(p)} ${at(middle(p, points[(i + 1) % points.length]))}`).join('')}Z`
}

/** An uneven round shape. `flat` below 1 presses it together from above. */
export const blob = (random: Random, radius: number, { uneven = 0.14, corners = 9, flat = 1 } = {}) =>
  soft(
    times(corners, i => {
      const angle = (i / corners) * 2 * Math.PI
      const r = radius * (1.06 + between(random, -uneven, uneven))
      return [Math.cos(angle) * r, Math.sin(angle) * r * flat]
    }),
  )

export const shape = (d: string, fill: string, more = '') => `<path d="${d}" fill="${fill}" ${more}/>`
export const line = (d: string, stroke: string, width: number, more = '') =>
  `<path d="${d}" fill="none" stroke="${stroke}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" ${more}/>`
export const disc = (r: number, fill: string, more = '') => `<circle r="${short(r)}" fill="${fill}" ${more}/>`

export const put = (drawing: string, [x, y]: Point, turn = 0, size = 1) =>
  `<g transform="translate(${short(x)} ${short(y)})rotate(${Math.round(turn)})scale(${Math.round(size * 100) / 100})">${drawing}</g>`

export const onCircle = (radius: number, degrees: number): Point => [
  radius * Math.cos((degrees * Math.PI) / 180),
  radius * Math.sin((degrees * Math.PI) / 180),
]

/** Places inside a circle, far from each other, and further still from their own kind: as a cook would spread them. */
export function spread(random: Random, count: number, radius: number, kind = (_index: number): unknown => 0): Point[] {
  const chosen: Point[] = []
  const room = ([x, y]: Point) =>
    Math.min(...chosen.map(([a, b], i) => Math.hypot(a - x, b - y) * (kind(i) === kind(chosen.length) ? 0.3 : 1)), 1e9)
  while (chosen.length < count) {
    const tries = times(24, () => onCircle(radius * Math.sqrt(random()), random() * 360))
    const rooms = tries.map(room)
    chosen.push(tries[rooms.indexOf(Math.max(...rooms))])
  }
  return chosen
}

/** Many of a kind inside a circle, each turned its own way; `flat` makes the circle an ellipse. */
export const strew = (random: Random, count: number, radius: number, draw: (random: Random) => string, flat = 1) =>
  spread(random, count, radius)
    .map(([x, y]) => put(draw(random), [x, y * flat], random() * 360))
    .join('')
