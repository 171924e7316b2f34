import type { Address } from '../../src/cart/types'
import { line, type Spot } from '../map/places'
import type { Hours } from './orderable'

/** Where a store brings an order to. All money is in cents. */
export type Zone = {
  id: number
  storeId: number
  name: string
  area: Spot[]
  fee: number
  /** Dishes for as much, and the way costs nothing. */
  freeFrom: number
  minimum: number
  /** When somebody brings it, on the days on which the store is open. */
  hours: Hours
  /** Nobody comes to the door here: who orders meets us at this address. */
  point?: Required<Pick<Address, 'road' | 'houseNumber' | 'city' | 'province' | 'postalCode'>> & {
    lat: number
    lon: number
    message: string
    checkoutMessage: string
  }
}

const DINNER: Hours = [['18:30', '22:30']]
const LUNCH_AND_DINNER: Hours = [['12:00', '15:00'], ...DINNER]
const BOLOGNA = { city: 'Bologna', province: 'BO' }

/** Where several reach a place, the first one counts. */
export const ZONES: Zone[] = [
  {
    id: 1,
    storeId: 1,
    name: 'Centro',
    area: line('44499 11324, 44507 11340, 44507 11349, 44500 11360, 44484 11358, 44482 11348, 44488 11327'),
    fee: 250,
    freeFrom: 2500,
    minimum: 1500,
    hours: LUNCH_AND_DINNER,
  },
  {
    id: 2,
    storeId: 1,
    name: 'Fuori porta',
    area: line('44499 11280, 44499 11324, 44488 11327, 44482 11348, 44472 11352, 44474 11282'),
    fee: 400,
    freeFrom: 3500,
    minimum: 2000,
    hours: DINNER,
  },
  {
    id: 3,
    storeId: 2,
    name: 'Bolognina',
    area: line('44499 11330, 44499 11355, 44512 11376, 44534 11372, 44534 11330'),
    fee: 200,
    freeFrom: 2000,
    minimum: 1200,
    hours: [['11:30', '21:30']],
  },
  {
    id: 11,
    storeId: 1,
    name: 'Chiosco ai Giardini',
    area: line('44487 11358, 44489 11374, 44468 11376, 44468 11352, 44482 11352'),
    fee: 0,
    freeFrom: 0,
    minimum: 1000,
    hours: LUNCH_AND_DINNER,
    point: {
      ...{ ...BOLOGNA, road: 'Viale delle Magnolie', houseNumber: '7', postalCode: '40136' },
      ...{ lat: 44.484, lon: 11.3568 },
      message: '<p>Sotto le magnolie, accanto alla fontana. <b>La strada la offriamo noi.</b></p>',
      checkoutMessage: '<p>Ci trovi sotto le magnolie: cerca la bici rossa.</p>',
    },
  },
  {
    id: 12,
    storeId: 1,
    name: 'Portineria dell’Università',
    area: line('44498 11350, 44498 11353, 44496 11353, 44496 11350'),
    fee: 100,
    freeFrom: 2000,
    minimum: 800,
    hours: LUNCH_AND_DINNER,
    point: {
      ...{ ...BOLOGNA, road: 'Via Zamboni', houseNumber: '33', postalCode: '40126' },
      ...{ lat: 44.497, lon: 11.3514 },
      message: '<p>Nell’atrio, fino alle 22. Basta dire il tuo nome.</p>',
      checkoutMessage: '<p>Lasciamo tutto in portineria, con il tuo nome sul sacchetto.</p>',
    },
  },
]
