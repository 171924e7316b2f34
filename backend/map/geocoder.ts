import type { GeocodedAddress } from '../../src/widgets/geo'
import { type Spot, STREETS, type Street, TOWNS } from './places'

/** House numbers stand this far apart, from the beginning of their street. */
const METRES_A_NUMBER = 5
/** Further from every street there is no address. */
const FAR = 300

const METRES: Spot = [111_200, 79_400]
const distance = (from: Spot, to: Spot) => Math.hypot(...from.map((n, axis) => (to[axis] - n) * METRES[axis]))
const between = (from: Spot, to: Spot, part: number) => from.map((n, axis) => n + part * (to[axis] - n)) as Spot

/** "Via+dei+Tigli+12,+40124" is "via dei tigli 12 40124". */
const words = (text: string) =>
  text
    .toLowerCase()
    .split(/[^\p{L}\d]+/u)
    .join(' ')

function address({ name, cap }: Street, [lat, lon]: Spot, houseNumber?: number | string): GeocodedAddress {
  return {
    ...(houseNumber && { houseNumber: String(houseNumber) }),
    road: name,
    city: 'Bologna',
    province: 'BO',
    nation: 'Italia',
    postalCode: cap,
    formattedAddress: `${name}${houseNumber ? `, ${houseNumber}` : ''}, ${cap} Bologna BO, Italia`,
    lat,
    lon,
  }
}

/** A house number that its street does not have leads to the street alone. */
export function findAddress(text: string): GeocodedAddress | undefined {
  const asked = words(text)
  const street = STREETS.find(({ name }) => asked.includes(words(name)))
  if (!street) return undefined
  const number = Number(/^ (\d{1,3})(?!\d)/.exec(asked.split(words(street.name))[1])?.[1])
  // "10/A" is another door.
  const door = /\d(?: ?\/ ?)?([a-z])\b/i.exec(text)?.[1]?.toUpperCase()
  let left = number * METRES_A_NUMBER
  for (const [i, to] of street.spots.slice(1).entries()) {
    const from = street.spots[i]
    const length = distance(from, to)
    if (left <= length) return address(street, between(from, to, left / length), door ? `${number}/${door}` : number)
    left -= length
  }
  return address(street, street.spots[Math.floor(street.spots.length / 2)])
}

/** Whether it names another town, where streets have the same names. */
const isElsewhere = (text: string) =>
  /\b(?!40)\d{5}\b/.test(text) || (!/bologna/i.test(text) && TOWNS.some(([town]) => words(text).includes(words(town))))

/** An address that somebody has typed whole. */
export const findDoor = (text: string) => (isElsewhere(text) ? undefined : findAddress(text))

/** The same in the form of the online maps. */
export function geocoded(text = '') {
  const found = findDoor(text)
  if (!found) return { status: 'ZERO_RESULTS', results: [] }
  const { lat, lon, formattedAddress } = found
  const result = { formatted_address: formattedAddress, geometry: { location: { lat, lng: lon } } }
  return { status: 'OK', results: [result] }
}

/** The nearest house. */
export function findPlace(spot: Spot): GeocodedAddress | undefined {
  let nearest: { away: number; street: Street; at: Spot; number: number } | undefined
  for (const street of STREETS) {
    let before = 0
    for (const [i, to] of street.spots.slice(1).entries()) {
      const from = street.spots[i]
      const length = distance(from, to)
      const houses = Math.floor(length / METRES_A_NUMBER)
      for (let house = 0; house <= houses; house++) {
        const at = between(from, to, (house * METRES_A_NUMBER) / length)
        const away = distance(spot, at)
        const number = Math.round(before / METRES_A_NUMBER) + house || 1
        if (away < (nearest?.away ?? FAR)) nearest = { away, street, at, number }
      }
      before += length
    }
  }
  return nearest && address(nearest.street, nearest.at, nearest.number)
}

/** What somebody may mean who has begun to type, the nearest first. The id of a place is its address. */
export function predictions(text: string, near?: Spot) {
  const number = /\D(\d{1,3}(?: ?\/ ?)?[a-z]?)\b/i.exec(text)?.[1]
  const asked = words(text.replace(/\d+(?: ?\/ ?)?[a-z]?\b/gi, '')).trim()
  if (!asked) return []
  const away = ({ spots }: Street) => Math.min(...spots.map(spot => distance(spot, near ?? spot)))
  return STREETS.filter(({ name }) => words(name).includes(asked) || asked.startsWith(words(name)))
    .sort((one, other) => away(one) - away(other))
    .slice(0, 5)
    .map(({ name, cap }) => {
      const house = number && findAddress(`${name} ${number}`)?.houseNumber
      const description = `${name}${house ? ` ${house}` : ''}, ${cap} Bologna BO, Italia`
      return { description, place_id: description }
    })
}
