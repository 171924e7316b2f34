import type { ShopWindow } from '../wares'
import { page } from './page'

const HAMPERS = page(
  41,
  'Ceste',
  `
  cesta         49.00  Cesta della nonna: Tortellini, ragù, parmigiano e una bottiglia di Barbera.
  cesta-grande 1450.00  Cesta per l’azienda: Venti ceste uguali, venti biglietti con il nome giusto. Consegna compresa.
  `,
  {
    'Cesta della nonna': { attributes: 3 },
    'Cesta per l’azienda': { attributes: 3, pdf: 'volantino.pdf', size: '20 ceste' },
  },
)

const BOOKS = page(
  42,
  'Libri e attrezzi',
  `
  libro         22.00  La sfoglia non ha fretta: Cento ricette, un mattarello e molte macchie di farina.
  grembiule     24.00  Grembiule di lino: Verde bottega, con la tasca per il canovaccio.
  `,
  {
    'La sfoglia non ha fretta': { author: 'Ada Lorvani', sold: 410, pdf: 'sfoglia.pdf' },
    'Grembiule di lino': {
      variants: { first: 'taglia', second: 'variante', values: { S: { verde: {} }, M: { verde: {}, senape: {} } } },
    },
  },
)

export const GIFTS: ShopWindow = {
  id: 4,
  storeId: 0,
  hasInlineCart: true,
  searchHint: 'Cerca un regalo',
  preview: 'Guarda dentro',
  pages: [HAMPERS, BOOKS],
}
