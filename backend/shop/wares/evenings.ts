import { page } from './page'
import type { ShopWindow } from './types'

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
      serata-formaggi      35.00  Sei formaggi, sei vini: Due ore intorno al tavolo grande, il mercoledì alle 20.
      serata-sfoglia       45.00  Le mani nella farina: Si tira, si riempie, si chiude e si mangia.
      serata-vini          39.00  Rossi al buio: Cinque vini, nessuna etichetta.
      serata-olio          25.00  A scuola di olio: Come si assaggia, come si sceglie, come si tiene.
      serata-cioccolato    32.00  Cioccolato e passiti: Sei tavolette e quattro bicchierini.
      serata-tartufo       68.00  La cena del tartufo: Quattro piatti, e la grattugia passa di mano.
      serata-formaggi      35.00  Pecorini a confronto: Da venti giorni a due anni, uno dopo l’altro.
      serata-sfoglia       28.00  Tortellini con i bambini: Dai sei anni in su: grembiule compreso.
      `,
      {
        'Sei formaggi, sei vini': { season: 'Tommaso Benni' },
        'Le mani nella farina': { season: 'Ada Lorvani' },
        'Rossi al buio': { season: 'Tommaso Benni' },
        'A scuola di olio': { season: 'Irene Solmi' },
        'Cioccolato e passiti': { season: 'Irene Solmi' },
        'La cena del tartufo': { season: 'Berto Lorvani' },
        'Pecorini a confronto': { season: 'Tommaso Benni' },
        'Tortellini con i bambini': { season: 'Ada Lorvani' },
      },
    ),
  ],
}
