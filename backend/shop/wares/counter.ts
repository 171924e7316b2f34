/*
 * Describes the window of the counter in four pages: sandwiches, platters, ready dishes and
 * salads. The products stand in tables, and what is special about one of them follows under its
 * name. Three of the pages name a set of attributes for their products, which lets a customer add
 * or leave out ingredients; a product can step out of it with 0. The sets themselves are in
 * ATTRIBUTES and are found by id.
 */
import { inDays, page } from './page'
import type { ShopWindow } from './types'

/**
 * Shows both kinds of offer. The mortadella goes from 5.00 to 4.50 for everybody, while the
 * porchetta has only a card price, 5.50, and stays at 6.20 without a card. An offer with neither
 * price would fail the test. "Pane e olio" has attributes 0, so it takes none of the breads,
 * cheeses and sauces of set 1.
 */
const SANDWICHES = page(
  21,
  'Panini',
  `
  panino-crudo          6.50  Crudo e burrata: Pane di oggi, prosciutto di 24 mesi, burrata di stamattina.
  panino-mortadella     5.00  Mortadella e pistacchio: Quello che a Bologna si mangia in piedi.
  panino-verdure        5.50  Ortolano: Verdure alla griglia, pecorino e salsa verde.
  panino-acqua          2.00  Pane e olio: Come dalla nonna, senza domande.
  panino-cotto          5.20  Cotto e formaggio: Scaldato sulla piastra, il formaggio fa il resto.
  panino-porchetta      6.20  Porchetta: Crosta compresa, verdure amare sotto.
  panino-salame         5.00  Salame e pecorino: Si sente da un tavolo all’altro.
  panino-tonno          5.80  Tonno e carciofini: Il tonno è a filetti, non è crema.
  piadina               5.90  Piadina squacquerone e rucola: Calda, piegata in due, subito.
  panino-crudo          5.80  Burro & acciughe: Tre cose sole, ma quelle giuste.
  panino-verdure        5.90  Melanzane e scamorza: Filante, con il basilico.
  panino-mortadella     6.40  Mortadella, burrata e limone: La scorza grattata all’ultimo momento.
  piadina               6.20  Piadina con prosciutto crudo: Prosciutto di 24 mesi, e niente che lo copra.
  panino-porchetta      6.80  Bollito e salsa verde: Manzo sfilacciato, come al mercato.
  panino-acqua          4.60  Frittata e cipolla: Cipolla cotta un’ora intera.
  panino-tonno          6.60  Salmone e aneto: Con un velo di stracchino.
  panino-salame         6.90  Il tutto compreso: Tre salumi, due formaggi. Ci vogliono due mani.
  `,
  {
    'Crudo e burrata': { sold: 3402 },
    'Mortadella e pistacchio': { offer: { name: 'Pausa pranzo', until: inDays(25), price: 450 }, sold: 5120 },
    'Pane e olio': { attributes: 0 },
    Porchetta: { offer: { name: 'Per chi ha la card', until: inDays(17), card: 550 } },
  },
  { attributes: 1 },
)

/**
 * The keys must match the names in the table to the letter, down to the curved apostrophe in
 * "dell’oste". Its gallery adds two pictures to the one in the row. For two people, the platter
 * with cold cuts keeps its 18.00 because {} changes nothing, and the one without pork costs 19.00;
 * for four they cost 34.00 and 36.00. Variant prices are whole prices in cents, not surcharges.
 */
const PLATTERS = page(
  22,
  'Taglieri',
  `
  tagliere             18.00  Tagliere dell’oste: Quattro salumi, tre formaggi, una mostarda. Per due.
  tagliere-formaggi    16.00  Tagliere del casaro: Cinque formaggi dal più fresco al più vecchio.
  tagliere-salumi      17.00  Tagliere del norcino: Cinque salumi affettati adesso.
  tagliere              9.50  Tagliere per uno: Un po’ di tutto, e nessuno con cui dividerlo.
  tagliere-formaggi    19.00  Tagliere dei blu: Quattro erborinati, miele e pere.
  tagliere-salumi      28.00  Tagliere con tigelle: Dodici tigelle calde e il pesto di lardo.
  tagliere             46.00  Tagliere della compagnia: Per otto: portate solo il vino.
  `,
  {
    // Without meat there is nothing to leave out.
    'Tagliere del casaro': { attributes: 0 },
    'Tagliere dei blu': { attributes: 0 },
    'Tagliere dell’oste': {
      gallery: ['tagliere-salumi', 'tagliere-formaggi'],
      variants: {
        first: 'formato',
        second: 'variante',
        values: {
          'per due': { 'con salumi': {}, 'senza maiale': { price: 1900 } },
          'per quattro': { 'con salumi': { price: 3400 }, 'senza maiale': { price: 3600 } },
        },
      },
    },
  },
  { attributes: 2 },
)

/**
 * These dishes are sold as they are: no attribute set, no offers, no variants. Pictures are shared
 * beyond the page too, as "torta-salata" also stands in the bakery and "insalata-russa" among the
 * salads.
 */
const DISHES = page(
  23,
  'Piatti pronti',
  `
  lasagna               8.50  Lasagne verdi: Sette strati, ragù e besciamella. Da scaldare dieci minuti.
  polpette              7.80  Polpette al sugo: Cinque, con il pane per la scarpetta.
  arrosto               9.80  Arrosto di vitello: Con il suo fondo e le patate.
  insalata-russa        4.90  Insalata russa: Maionese montata stamattina.
  verdure-ripiene       6.90  Verdure ripiene: Zucchine, peperoni e cipolle, anche fredde.
  torta-salata          4.80  Erbazzone: Bietole, cipollotto e tanto parmigiano.
  cappelletti          10.50  Tortellini in brodo: Il brodo viaggia a parte, bollente.
  ravioli               8.90  Tortelloni burro e salvia: Pronti in vaschetta, con il burro già sciolto.
  arrosto              11.20  Brasato al Barbera: Quattro ore: si taglia con la forchetta.
  polpette              7.40  Friggione con salsiccia: Cipolle bianche e pomodoro, cotti piano.
  torta-salata          4.60  Torta di patate: Crosta dorata, porro e formaggio.
  lasagna               7.90  Parmigiana di melanzane: Fritte una per una, poi al forno.
  `,
)

/**
 * Set 4 holds for the whole page, so leaving out the cheese makes a salad 1.00 cheaper, and tuna
 * adds 1.80. The empty object only fills the place of the exceptions, so that the attributes are
 * not taken for a product name.
 */
const SALADS = page(
  24,
  'Insalate',
  `
  insalata              6.50  Insalata dell’orto: Quello che c’è oggi, appena lavato.
  insalata-farro        6.90  Farro e verdure: Pomodorini, zucchine e olive.
  insalata-russa        7.20  Pollo e sedano: Con la nostra maionese, poca.
  insalata              7.80  Pere, noci e pecorino: Il contadino lo sapeva già.
  insalata-farro        7.20  Riso venere e gamberi: Profuma di pane, sa di mare.
  insalata              7.40  Radicchio e gorgonzola: Con il miele, per fare la pace.
  `,
  {},
  { attributes: 4 },
)

/** What the store in the centre makes to order. */
export const COUNTER: ShopWindow = {
  id: 2,
  storeId: 1,
  hasInlineCart: true,
  searchHint: 'Cerca al banco',
  preview: '',
  pages: [SANDWICHES, PLATTERS, DISHES, SALADS],
}
