import type { ShopWindow } from '../wares'
import { page } from './page'

/** A single page. */
export const EVENINGS: ShopWindow = {
  id: 6,
  storeId: 0,
  hasInlineCart: true,
  searchHint: 'Cerca una serata',
  preview: '',
  pages: [
    page(
      61,
      'Serate di assaggio',
      `
      serata-formaggi 35.00  Sei formaggi, sei vini: Due ore intorno al tavolo grande, il mercoledì alle 20.
      serata-sfoglia  45.00  Le mani nella farina: Si tira, si riempie, si chiude e si mangia.
      `,
      {
        'Sei formaggi, sei vini': { season: 'Tommaso Benni' },
        'Le mani nella farina': { season: 'Ada Lorvani' },
      },
    ),
  ],
}
