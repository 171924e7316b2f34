import type { ShopWindow } from '../wares'
import { inDays, page } from './page'

const CHEESES = page(
  11,
  'Formaggi',
  `
  parmigiano     6.90  Parmigiano Reggiano: Vacche rosse, crosta spessa, grana che si scioglie piano.
  pecorino       8.90  Pecorino di fossa: Tre mesi sotto terra, un sapore che resta.
  burrata        4.80  Burrata del giovedì: Arriva due volte a settimana e finisce lo stesso giorno.
  gorgonzola     5.60  Gorgonzola dolce: Da mangiare col cucchiaio, su pane appena tostato.
  caprino        4.20  Caprino alle erbe: Capre di collina, timo e un filo d’olio.
  squacquerone   3.90  Squacquerone di Romagna: Fresco di stamattina, nato per la piadina.
  caciotta       7.40  Caciotta al tartufo: Latte di mucca e scorzone dell’Appennino.
  `,
  {
    'Parmigiano Reggiano': {
      sold: 1284,
      gallery: ['parmigiano-scaglie', 'tagliere'],
      variants: {
        first: 'stagionatura',
        second: 'formato',
        values: {
          '24 mesi': {
            '300 g': { price: 690 },
            '1 kg': { price: 2190 },
          },
          '36 mesi': {
            '300 g': { price: 890, picture: 'parmigiano-scaglie' },
            '1 kg': {
              price: 2790,
              picture: 'parmigiano-scaglie',
              offer: { name: 'Il chilo conviene', until: inDays(12), price: 2490 },
            },
          },
          '60 mesi': {
            '300 g': {
              price: 1450,
              description: 'Cinque anni di pazienza: cristalli, spezie e noce moscata. Da solo, a fine cena.',
            },
          },
        },
      },
    },
    'Pecorino di fossa': { offer: { name: 'Appena tornato', until: inDays(20), price: 790, card: 690 } },
    'Burrata del giovedì': { size: '250 g' },
    'Caciotta al tartufo': { offer: { name: 'Per chi ha la card', until: inDays(9), card: 640 } },
  },
)

const MEATS = page(
  12,
  'Salumi',
  `
  prosciutto     7.80  Prosciutto crudo 24 mesi: Affettato al momento, sottile come va tagliato.
  mortadella     3.60  Mortadella artigianale: Con i pistacchi e senza fretta, cotta venti ore.
  salame         6.90  Salame rosa: Il dimenticato di Bologna: cotto al vapore, tagliato a mano.
  culatello     14.50  Culatello di pianura: Diciotto mesi di nebbia e di cantina.
  prosciutto-intero 1290.00  Prosciutto intero con affettatrice: Un crudo di 36 mesi e la volano rossa per affettarlo. Te lo portiamo in due.
  `,
  {
    'Prosciutto crudo 24 mesi': {
      sold: 2310,
      variants: {
        first: 'formato',
        second: 'variante',
        values: {
          '100 g': { 'in vaschetta': { price: 780 }, 'in carta': { price: 740 } },
          '200 g': { 'in vaschetta': { price: 1490 }, 'in carta': { price: 1420 } },
        },
      },
    },
    'Mortadella artigianale': { offer: { name: 'Una fetta tira l’altra', until: inDays(6), price: 290 } },
    'Prosciutto intero con affettatrice': { size: '9 kg', pdf: 'volantino.pdf' },
  },
)

const PASTA = page(
  13,
  'Pasta fresca',
  `
  tortellini     9.80  Tortellini di Ada: Chiusi a mano uno per uno: in un cucchiaio ce ne stanno nove.
  tagliatelle    4.90  Tagliatelle all’uovo: Sfoglia ruvida, larga otto millimetri.
  tortelloni     7.60  Tortelloni di ricotta: Burro e salvia, e la cena è pronta.
  `,
  {
    'Tortellini di Ada': {
      sold: 982,
      variants: {
        first: 'formato',
        second: 'variante',
        values: {
          '250 g': { classici: { price: 980 } },
          '500 g': { classici: { price: 1890 } },
          '1 kg': { classici: { price: 3600, offer: { name: 'Per la domenica', until: inDays(15), card: 3300 } } },
        },
      },
    },
  },
)

const SAUCES = page(
  14,
  'Sughi',
  `
  ragu           7.20  Ragù della domenica: Manzo e maiale al coltello, quattro ore di fuoco basso.
  pesto          5.80  Pesto di basilico: Pestato a freddo, con i pinoli che ci vogliono.
  `,
)

const OILS = page(
  15,
  'Olio e aceto',
  `
  olio          13.50  Olio extravergine di collina: Spremuto in giornata: amaro, piccante, verde.
  balsamico     24.00  Aceto balsamico invecchiato: Due gocce sul parmigiano, e basta.
  `,
  {
    'Olio extravergine di collina': {
      pdf: 'sfoglia.pdf',
      variants: {
        first: 'formato',
        second: 'variante',
        values: {
          'bottiglia 0,5 l': { 'fruttato intenso': {}, 'fruttato leggero': { price: 1290 } },
          'latta 3 l': { 'fruttato intenso': { price: 6400, picture: 'olio-latta' } },
        },
      },
    },
  },
)

const PRESERVES = page(
  16,
  'Miele e conserve',
  `
  miele          7.50  Miele di castagno: Scuro e quasi amaro: con il pecorino è un’altra cosa.
  confettura     5.40  Confettura di fichi: Poco zucchero, tanti fichi.
  `,
)

const SWEETS = page(
  17,
  'Dolci',
  `
  certosino     16.50  Certosino di Bologna: Canditi, mandorle e spezie: si fa a novembre, si mangia a Natale.
  cantucci       5.20  Cantucci alle mandorle: Due cotture e un bicchierino accanto.
  `,
)

/** What everybody comes for. */
export const LARDER: ShopWindow = {
  id: 1,
  storeId: 0,
  hasInlineCart: true,
  searchHint: 'Cerca nella bottega',
  preview: 'Scheda',
  pages: [CHEESES, MEATS, PASTA, SAUCES, OILS, PRESERVES, SWEETS],
}
