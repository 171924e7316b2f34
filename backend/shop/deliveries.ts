import { CITY, line, type Spot } from '../map/places'
import type { Hours } from './orderable'

/** A way to get an order besides the courier and the pick-up. All money is in cents. */
export type Delivery = {
  alias: string
  name: string
  about: string
  price: number
  /** The payments that go with it: 1 cash, 4 the card's credit, 7 PayPal. All without a list. */
  payments?: number[]
  /** Where it can be left, besides her own door. */
  points?: { name: string; street: string; city: string; postalCode: string }[]
  /** Ids of `AREAS`; everywhere without any. */
  areas: number[]
  thanks: string
}

export const DELIVERIES: Delivery[] = [
  {
    alias: 'bici',
    name: 'In bicicletta',
    about: 'Dentro i viali, senza far rumore',
    price: 350,
    payments: [1, 4],
    areas: [1],
    thanks: '<h2>Grazie!</h2><p>Appena è pronto saliamo in sella.</p>',
  },
  {
    alias: 'armadietto',
    name: 'Senza incontrarci',
    about: 'In un nostro armadietto al fresco, o davanti alla tua porta',
    price: 150,
    payments: [7, 4],
    points: [
      { name: 'Portico di Via Zamboni', street: 'Via Zamboni 33', city: 'Bologna', postalCode: '40126' },
      { name: 'Giardini delle Magnolie', street: 'Viale delle Magnolie 7', city: 'Bologna', postalCode: '40136' },
    ],
    areas: [2],
    thanks: '<h2>Grazie!</h2><p>Appena l’abbiamo lasciato lì ti scriviamo.</p>',
  },
]

/** Where the van goes. */
export const COURIER_AREA: Spot[] = CITY

export const AREAS: { id: number; area: Spot[] }[] = [
  { id: 1, area: line('44499 11324, 44507 11340, 44507 11349, 44500 11360, 44484 11358, 44482 11348, 44488 11327') },
  { id: 2, area: CITY },
]

/** Of every day. Where a store is not named, nobody prepares anything. */
export const COUNTERS: { storeId: number; hours: Hours }[] = [
  { storeId: 1, hours: [['08:00', '22:30']] },
  {
    storeId: 2,
    hours: [
      ['08:30', '13:30'],
      ['16:00', '20:00'],
    ],
  },
  { storeId: 3, hours: [['10:00', '19:00']] },
]

/** What a customer may take off one order. */
export type Voucher = { id: number; name: string; amount?: number; percent?: number; minimum: number }

export const VOUCHERS: Voucher[] = [
  { id: 1, name: 'Benvenuto in bottega', amount: 300, minimum: 0 },
  { id: 2, name: 'Dispensa piena', percent: 10, minimum: 4000 },
  { id: 3, name: 'Per la tavola della domenica', amount: 800, minimum: 6000 },
]
