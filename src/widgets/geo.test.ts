/*
 * Checks the helpers of geo that need neither network nor device: distances and their wording,
 * places read from text, sorting by nearness, and the reading of a geocoder's result. Input is
 * handed in as literals, and the cases share no state.
 */
import { expect, test } from 'vitest'
import { convertGeocodeResult, humanDistance, LatLongDistance, nearestFirst, toPoint } from './geo'

// One degree along the equator is 6,371,000 × π / 180 = 111,194.93 metres, and opposite points lie
// π × 6,371,000 apart. Strings count as numbers.
test.each<[(number | string)[], number]>([
  [[0, 0, 0, 0], 0],
  [[0, 0, 0, 1], 111_194.93],
  [['44.4938', '11.3426', '44.5084', '11.3447'], 1_631.98],
  [[30, 10, -30, -170], 20_015_086.8],
])('from %j it is %d metres', ([lat1, lon1, lat2, lon2], metres) => {
  expect(LatLongDistance(lat1, lon1, lat2, lon2)).toBeCloseTo(metres, 1)
})

// The unit is chosen before rounding: 999.6 is under 1000, so it stays in metres and reads "1000
// m".
test.each([
  [10, '10 m'],
  ['999.6', '1000 m'],
  [1000, '1 km'],
  [1500, '1.5 km'],
  [1234.567, '1.23 km'],
])('%s metres are written "%s"', (metres, text) => expect(humanDistance(metres)).toBe(text))

test.each([
  ['44.4938, 11.3426', { lat: 44.4938, lon: 11.3426 }],
  ['-1.5,2', { lat: -1.5, lon: 2 }],
  ['', undefined],
  [undefined, undefined],
  ['44.4938', undefined],
])('the place "%s"', (text, point) => expect(toPoint(text)).toEqual(point))

test('the nearest come first, those without a place last and in their order', () => {
  const items = ['', '0,3', '0,1', 'nowhere', '0,2'].map(at => ({ at, distanza: 0 }))
  const coords = { latitude: 0, longitude: 0 } as GeolocationCoordinates
  expect(nearestFirst(items, item => item.at, { coords }).map(item => item.at)).toEqual([
    '0,1',
    '0,2',
    '0,3',
    '',
    'nowhere',
  ])
  // Distances are written into the items themselves, but a copy is sorted, so the signs follow the
  // order given above.
  expect(items.map(item => Math.sign(item.distanza))).toEqual([-1, 1, 1, -1, 1])
})

test('an address of the online maps becomes one of ours', () => {
  const part = (types: string[], long_name: string, short_name = long_name) => ({ types, long_name, short_name })
  const result = {
    formatted_address: 'Via dei Tigli, 12, Bologna',
    geometry: { location: { lat: () => 44.5, lng: () => 11.25 } },
    address_components: [
      part(['street_number'], '12'),
      part(['route'], 'Via dei Tigli'),
      part(['locality', 'political'], 'Borgo'),
      part(['administrative_area_level_3', 'political'], 'Bologna'),
      part(['administrative_area_level_2', 'political'], 'Città metropolitana di Bologna', 'BO'),
      part(['administrative_area_level_1', 'political'], 'Emilia-Romagna'),
      part(['country', 'political'], 'Italia', 'IT'),
      part(['postal_code'], '40124'),
    ],
  }
  // "Borgo" gives way to "Bologna", since both fill the city and the later component wins. The
  // province takes the short name; the region is left out.
  expect(convertGeocodeResult(result)).toEqual({
    houseNumber: '12',
    road: 'Via dei Tigli',
    city: 'Bologna',
    province: 'BO',
    nation: 'Italia',
    postalCode: '40124',
    formattedAddress: 'Via dei Tigli, 12, Bologna',
    lat: 44.5,
    lon: 11.25,
  })
  expect(() => convertGeocodeResult({ ...result, address_components: undefined })).toThrow(
    expect.objectContaining({ message: 'Error in parsing geocode result: no address_components provided' }),
  )
})
