import type { ShopWindow } from '../wares'
import { inDays, page } from './page'

const REDS = page(
  31,
  'Rossi',
  `
  vino-rosso    11.50  Sangiovese del Cerro: Ciliegia e terra bagnata: il rosso di tutti i giorni.
  vino-rosso2   14.90  Barbera dei Colli: Vivace, viola, fatta per il bollito.
  `,
  {
    'Sangiovese del Cerro': {
      pdf: 'sfoglia.pdf',
      offer: { name: 'Sei al prezzo di cinque', until: inDays(18), price: 990 },
    },
  },
)

const WHITES = page(
  32,
  'Bianchi',
  `
  vino-bianco    9.80  Pignoletto delle Lame: Mela verde e una punta di sale.
  `,
)

/** Bottles want to be looked at first: nothing here is bought from the list. */
export const CELLAR: ShopWindow = {
  id: 3,
  storeId: 0,
  hasInlineCart: false,
  searchHint: 'Cerca una bottiglia',
  preview: 'Scheda di assaggio',
  pages: [REDS, WHITES],
}
