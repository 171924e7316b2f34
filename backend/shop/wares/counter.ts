import type { ShopWindow } from '../wares'
import { inDays, page } from './page'

const SANDWICHES = page(
  21,
  'Panini',
  `
  panino-crudo   6.50  Crudo e burrata: Pane di oggi, prosciutto di 24 mesi, burrata di stamattina.
  panino-mortadella 5.00  Mortadella e pistacchio: Quello che a Bologna si mangia in piedi.
  panino-verdure 5.50  Ortolano: Verdure alla griglia, pecorino e salsa verde.
  panino-acqua   2.00  Pane e olio: Come dalla nonna, senza domande.
  `,
  {
    'Crudo e burrata': { attributes: 1, sold: 3402 },
    'Mortadella e pistacchio': { attributes: 1, offer: { name: 'Pausa pranzo', until: inDays(25), price: 450 } },
    Ortolano: { attributes: 1 },
  },
)

const PLATTERS = page(
  22,
  'Taglieri',
  `
  tagliere      18.00  Tagliere dell’oste: Quattro salumi, tre formaggi, una mostarda. Per due.
  tagliere-formaggi 16.00  Tagliere del casaro: Cinque formaggi dal più fresco al più vecchio.
  `,
  {
    'Tagliere dell’oste': {
      attributes: 2,
      variants: {
        first: 'formato',
        second: 'variante',
        values: {
          'per due': { 'con salumi': {}, 'senza maiale': { price: 1900 } },
          'per quattro': { 'con salumi': { price: 3400 }, 'senza maiale': { price: 3600 } },
        },
      },
    },
    'Tagliere del casaro': { attributes: 2 },
  },
)

/** What the store in the centre makes to order. */
export const COUNTER: ShopWindow = {
  id: 2,
  storeId: 1,
  hasInlineCart: true,
  searchHint: 'Cerca al banco',
  preview: '',
  pages: [SANDWICHES, PLATTERS],
}
