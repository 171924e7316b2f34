/*
 * Two text tables become the gift pages of one shop window while the module loads. `page` parses
 * each row into a product with cents and a number, then lays the settings from the objects below
 * the table over it by product name. A row it can't parse, or a name without a row, throws and so
 * stops the import. The finished pages end up in the exported window.
 */
import { inDays, page } from './page'
import type { ShopWindow } from './types'

/**
 * The last argument gives every product here attribute set 6, and the entries by name are spread
 * after it, so they win: `Cesta della nonna` and `Cesta delle feste` get 3, `Buono regalo` gets 0.
 * Dropping that 0 would bring back 6. The empty 25 € variants cost the row's 2500 cents, the
 * others state their own price.
 */
const HAMPERS = page(
  41,
  'Ceste',
  `
  cesta                49.00  Cesta della nonna: Tortellini, ragù, parmigiano e una bottiglia di Barbera.
  cesta-grande       1450.00  Cesta per l’azienda: Venti ceste, e venti biglietti con il nome giusto.
  cesta-vini           58.00  Cesta dell’enoteca: Due rossi, un bianco, un cavatappi serio.
  cesta-dolci          36.00  Cesta dei golosi: Cantucci, torrone, miele e caffè.
  cesta-colazione      32.00  Cesta del buongiorno: Pane, burro, due confetture e un biglietto.
  scatola              29.00  Scatola verde: Tre vasetti e un formaggio, scelti da noi.
  scatola-rossa        45.00  Scatola rossa: Cotechino, lenticchie e una bottiglia che fa il botto.
  buono                25.00  Buono regalo: Sceglie chi lo riceve. Vale un anno.
  cesta                89.00  Cesta delle feste: Pandolce, spumante, culatello e tutto il resto.
  cesta-vini          120.00  Cesta delle riserve: Tre bottiglie che non troverai altrove.
  cesta-dolci          42.00  Cesta del cioccolato: Fondente, al latte, con il sale, con il cucchiaio.
  scatola              39.00  Scatola dell’aperitivo: Olive, grissini, salamini e bollicine.
  cesta                64.00  Cesta vegetariana: Formaggi, conserve, pasta e un olio nuovo.
  `,
  {
    'Cesta della nonna': { attributes: 3, pdf: 'ceste.pdf', sold: 389 },
    'Cesta per l’azienda': { pdf: 'ceste.pdf', size: '20 ceste', gallery: ['cesta', 'scatola'] },
    'Cesta delle feste': { attributes: 3 },
    'Scatola rossa': { offer: { name: 'Dopo le feste', until: inDays(10), price: 3600 } },
    'Buono regalo': {
      attributes: 0,
      variants: {
        first: 'formato',
        second: 'variante',
        values: {
          '25 €': { 'da stampare': {}, 'di carta': {} },
          '50 €': { 'da stampare': { price: 5000 }, 'di carta': { price: 5000 } },
          '100 €': { 'da stampare': { price: 10000 }, 'di carta': { price: 10000 } },
        },
      },
    },
  },
  { attributes: 6 },
)

/**
 * No shared settings here, so these products have no `attributes`. The apron costs 2400 in S and M
 * and 2600 in L, where both colours must repeat the price. S has no `senape` key, so that pair
 * can't be chosen.
 */
const BOOKS = page(
  42,
  'Libri e attrezzi',
  `
  libro                22.00  La sfoglia non ha fretta: Cento ricette, un mattarello e molte macchie di farina.
  grembiule            24.00  Grembiule di lino: Verde bottega, con la tasca per il canovaccio.
  mattarello           28.00  Mattarello da sfoglia: Faggio, novanta centimetri, mai lavarlo.
  libro-formaggi       26.00  Atlante dei formaggi: Centoventi forme raccontate da chi le fa.
  tagliere-legno       34.00  Tagliere di ciliegio: Un pezzo solo, con il foro per appenderlo.
  coltello             42.00  Coltelli da salumi: Uno lungo e uno corto, affilati in bottega.
  libro-conserve       19.50  Sotto vetro: L’estate in ottanta barattoli.
  grattugia            16.00  Grattugia della nonna: Quattro lati, e uno non si sa a che serva.
  pentola              68.00  Casseruola di coccio: Per il ragù, che vuole un fuoco basso.
  libro-pane           21.00  Pane di tutti i giorni: Un lievito, sette farine, trenta forme.
  coltello             24.00  Coltello da parmigiano: A mandorla: non taglia, spacca.
  `,
  {
    'La sfoglia non ha fretta': { author: 'Ada Lorvani', sold: 410, pdf: 'sfoglia.pdf' },
    'Atlante dei formaggi': { author: 'Tommaso Benni', sold: 96 },
    'Sotto vetro': { author: 'Irene Solmi', offer: { name: 'Ultime copie', until: inDays(40), price: 1500 } },
    'Pane di tutti i giorni': { author: 'Berto Lorvani' },
    'Tagliere di ciliegio': { size: '40 × 24 cm' },
    'Mattarello da sfoglia': { size: '90 cm' },
    'Grembiule di lino': {
      gallery: ['grembiule-senape'],
      variants: {
        first: 'taglia',
        second: 'variante',
        values: {
          S: { verde: {} },
          M: { verde: {}, senape: { picture: 'grembiule-senape' } },
          L: { verde: { price: 2600 }, senape: { price: 2600, picture: 'grembiule-senape' } },
        },
      },
    },
  },
)

/**
 * Product numbers come from the page ids, not from this 4: page 41 starts at 4101 and has room for
 * 100 rows, as a 101st would take 4201 from page 42.
 */
export const GIFTS: ShopWindow = {
  id: 4,
  storeId: 0,
  hasInlineCart: true,
  searchHint: 'Cerca un regalo',
  preview: 'Guarda dentro',
  pages: [HAMPERS, BOOKS],
}
