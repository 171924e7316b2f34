/*
 * Draws square SVG map tiles from the lists of places. Each request makes a projection for its
 * zoom, column and row, turns coordinates into pixels of that tile, cuts the shapes to its
 * neighbourhood and joins them in painting order. Nothing is kept between calls, so neighbouring
 * tiles fit only because they compute the same shapes from the same data.
 */
import { CITY, HILLS, ISLANDS, MOTORWAYS, PARKS, RAILWAYS, RIVERS, SEA, type Spot, STREETS, TOWNS } from './places'

const SIZE = 256
/** Lines are cut this far outside a tile: no stroke and no label reaches further. */
const MARGIN = 128

const COLOURS = {
  land: '#f6efe1',
  hills: '#e3e8cd',
  water: '#b9d7e2',
  park: '#c6dcae',
  block: '#eadcc5',
  street: '#fffcf5',
  edge: '#dccbb0',
  motorway: '#f0c67c',
  railway: '#b8a99a',
  text: '#5f4c40',
}

type Pixel = [x: number, y: number]

const radians = (degrees: number) => (degrees * Math.PI) / 180

/**
 * The Web Mercator projection: the world is a square of 256 pixels at zoom 0 and doubles with each
 * zoom. Pixels count from the tile's upper left corner, so a spot outside is below 0 or above 256.
 * Latitude 0, longitude 0 at zoom 1 is pixel 0, 0 of column 1, row 1.
 */
function projection(zoom: number, column: number, row: number) {
  const world = SIZE * 2 ** zoom
  return ([lat, lon]: Spot): Pixel => [
    ((lon + 180) / 360) * world - column * SIZE,
    ((1 - Math.asinh(Math.tan(radians(lat))) / Math.PI) / 2) * world - row * SIZE,
  ]
}

/** Cuts a line or an area to the neighbourhood of a tile: far corners would be too large numbers for a picture. */
function cut(pixels: Pixel[], closed: boolean): Pixel[] {
  let left = pixels
  // Cuts along the four borders in turn, each working on what the one before has left. The sign
  // makes the depth positive inside. A line that leaves and comes back is joined along the border,
  // which the margin keeps out of sight.
  for (const [axis, limit, sign] of [
    [0, -MARGIN, 1],
    [0, SIZE + MARGIN, -1],
    [1, -MARGIN, 1],
    [1, SIZE + MARGIN, -1],
  ]) {
    const depth = (pixel: Pixel) => sign * (pixel[axis] - limit)
    left = left.flatMap((pixel, i) => {
      // The first point of an area follows its last one; the first point of an open line has
      // nothing before it.
      const before = i || closed ? left.at(i - 1) : undefined
      const kept = depth(pixel) >= 0 ? [pixel] : []
      if (!before || depth(before) >= 0 === depth(pixel) >= 0) return kept
      // Where the side crosses the border: depths of 30 and -10 put the new point 30/40, or 0.75,
      // of the way. One depth is negative and the other is not, so the divisor is never zero.
      const part = depth(before) / (depth(before) - depth(pixel))
      return [[0, 1].map(of => before[of] + part * (pixel[of] - before[of])) as Pixel, ...kept]
    })
  }
  return left
}

const round = (n: number) => Math.round(n * 10) / 10
const path = (pixels: Pixel[], closed: boolean) => {
  const kept = cut(pixels, closed)
  return kept.length > 1 ? `M${kept.map(([x, y]) => `${round(x)} ${round(y)}`).join('L')}${closed ? 'Z' : ''}` : ''
}

/**
 * Gives false when every path is empty, and tile() filters that out.
 */
const draw = (paths: string[], style: string) => paths.some(Boolean) && `<path d="${paths.join('')}" ${style}/>`

const isNear = (pixel: Pixel, reach: number) => pixel.every(n => n > -reach && n < SIZE + reach)

/**
 * Counts the sides that a ray towards greater longitudes crosses: an odd number means inside. The
 * first test also rules out sides of constant latitude, which would divide by zero.
 */
function isInside([lat, lon]: Spot, area: Spot[]) {
  let inside = false
  area.forEach(([toLat, toLon], i) => {
    const [fromLat, fromLon] = area.at(i - 1) as Spot
    if (toLat > lat !== fromLat > lat && lon < toLon + ((lat - toLat) / (fromLat - toLat)) * (fromLon - toLon))
      inside = !inside
  })
  return inside
}

/** The crossings of the small streets, a little out of line as in any old town. */
const BLOCK = { lat: 0.00068, lon: 0.00112 }
/**
 * Depends on nothing but i and j, so neighbouring blocks and tiles get the same corner. Anything
 * random here would tear them apart.
 */
const crossing = (i: number, j: number): Spot => [
  44.494 + BLOCK.lat * (j + 0.25 * Math.sin(i * 0.9 + j * 0.3) - 0.18 * i),
  11.343 + BLOCK.lon * (i + 0.25 * Math.sin(j * 0.8 - i * 0.4) + 0.12 * j),
]

/** Blocks of houses between small streets; seen from far away, several make one. */
function blocks(zoom: number, project: (spot: Spot) => Pixel) {
  // From zoom 15 on the step is 1. At zoom 13 it is 4, so 4 by 4 small blocks are drawn as one.
  const step = 2 ** Math.max(0, 15 - zoom)
  const gap = 1 - (zoom > 15 ? 0.11 : 0.16)
  // Grows with the size of a block in pixels, so that one whose middle lies outside the tile is
  // still drawn where it reaches in: about 34 pixels up to zoom 15, 67 at zoom 16.
  const reach = (step * SIZE * 2 ** zoom) / 250_000
  const streets: string[] = []
  const houses: string[] = []
  const gardens: string[] = []
  for (let i = -60; i < 80; i += step)
    for (let j = -70; j < 70; j += step) {
      const corners = [crossing(i, j), crossing(i + step, j), crossing(i + step, j + step), crossing(i, j + step)]
      const middle = [0, 1].map(axis => corners.reduce((sum, spot) => sum + spot[axis] / 4, 0)) as Spot
      if (!isNear(project(middle), reach) || !isInside(middle, CITY)) continue
      streets.push(path(corners.map(project), true))
      // The corners move towards the middle, to 0.84 or 0.89 of their distance, and the street
      // colour below shows in the gap. About one block in 23 becomes a garden.
      const inset = corners.map(spot => project(spot.map((n, axis) => middle[axis] + gap * (n - middle[axis])) as Spot))
      ;((i * 7 + j * 13) % 23 ? houses : gardens).push(path(inset, true))
    }
  return [
    draw(streets, `fill="${COLOURS.street}" stroke="${COLOURS.street}"`),
    draw(houses, `fill="${COLOURS.block}"`),
    draw(gardens, `fill="${COLOURS.park}"`),
  ]
}

const label = ([x, y]: Pixel, text: string, size: number, turn = 0) =>
  `<text transform="translate(${round(x)} ${round(y)}) rotate(${round(turn)})" font-size="${size}">${text}</text>`

/** A name stands on every part of its street that is long enough, whichever tile shows it. */
function streetNames(project: (spot: Spot) => Pixel) {
  return STREETS.flatMap(({ name, spots }) =>
    spots.slice(1).map((spot, i) => {
      const [fromX, fromY] = project(spots[i])
      const [toX, toY] = project(spot)
      const middle: Pixel = [(fromX + toX) / 2, (fromY + toY) / 2]
      const length = Math.hypot(toX - fromX, toY - fromY)
      // Allows 8 pixels a letter: a name of 10 letters needs a part 80 pixels long, and is drawn
      // if its middle is within 50 pixels of the tile.
      if (length < name.length * 8 || !isNear(middle, name.length * 5)) return ''
      // The arctangent stays between -90 and 90 degrees, so no name stands upside down, whichever
      // way its street runs.
      const turn = (Math.atan((toY - fromY) / (toX - fromX)) * 180) / Math.PI
      return label(middle, name, 12, turn)
    }),
  )
}

/** One square of the demo's map. */
export function tile(zoom: number, column: number, row: number): string {
  const project = projection(zoom, column, row)
  const shape = (spots: Spot[], closed: boolean) => path(spots.map(project), closed)
  const areas = (all: Spot[][], colour: string) =>
    draw(
      all.map(spots => shape(spots, true)),
      `fill="${colour}"`,
    )
  const lines = (all: Spot[][], colour: string, width: number, more = '') =>
    draw(
      all.map(spots => shape(spots, false)),
      `stroke="${colour}" stroke-width="${round(width)}"${more}`,
    )

  // Pixels for one metre, about 0.29 at zoom 15: a motorway of 30 metres is then nearly 9 pixels
  // wide.
  const metre = (SIZE * 2 ** zoom) / 28_600_000
  const isTown = zoom > 12
  const towns = TOWNS.map(([name, from, size, ...spot]) => ({ name, from, size, at: project(spot) })).filter(
    ({ size, at }) => isNear(at, 100 + size * 700 * metre),
  )
  // Later entries paint over earlier ones. The edges of all streets come before their surfaces, so
  // that crossings stay open; motorways do the same. An entry that its zoom leaves out is false
  // and is filtered out below.
  const drawing = [
    areas([SEA], COLOURS.water),
    areas(ISLANDS, COLOURS.land),
    areas(HILLS, COLOURS.hills),
    towns
      .filter(({ name }) => zoom > 7 && name !== 'Bologna')
      .map(
        ({ size, at: [x, y] }) =>
          `<circle cx="${round(x)}" cy="${round(y)}" r="${round(size * 700 * metre)}" fill="${COLOURS.block}"/>`,
      ),
    isTown ? blocks(zoom, project) : areas([CITY], COLOURS.block),
    isTown && areas(PARKS, COLOURS.park),
    zoom > 5 && lines(RIVERS, COLOURS.water, Math.max(1.5, 45 * metre)),
    zoom > 10 && lines(RAILWAYS, COLOURS.railway, Math.max(1, 5 * metre), ' stroke-dasharray="6 3"'),
    zoom > 11 &&
      STREETS.map(({ width, spots }) => lines([spots], COLOURS.edge, Math.max(zoom - 10, width * 1.3 * metre) + 1.5)),
    zoom > 11 &&
      STREETS.map(({ width, spots }) => lines([spots], COLOURS.street, Math.max(zoom - 10, width * 1.3 * metre))),
    zoom > 6 && lines(MOTORWAYS, COLOURS.edge, Math.max(2.5, 30 * metre + 1.5)),
    zoom > 6 && lines(MOTORWAYS, COLOURS.motorway, Math.max(1.5, 30 * metre)),
    zoom > 14 && streetNames(project),
    zoom < 14 &&
      towns.filter(({ from }) => zoom >= from).map(({ name, size, at }) => label(at, name, size > 2.5 ? 14 : 12)),
  ]
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${SIZE} ${SIZE}" width="${SIZE}" height="${SIZE}">
<rect width="100%" height="100%" fill="${COLOURS.land}"/>
<g fill="none" stroke-linecap="round" stroke-linejoin="round">${drawing.flat(2).filter(Boolean).join('')}</g>
<style>text{font-family:system-ui,sans-serif;font-weight:600;text-anchor:middle;dominant-baseline:central;fill:${COLOURS.text};stroke:${COLOURS.land};stroke-width:3px;paint-order:stroke}</style>
</svg>`
}
