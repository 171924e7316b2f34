/*
 * Describes the window of the bakery as three pages, each written as a table of picture, price,
 * name and description. What a row cannot say is passed after the table, by product name or for
 * the page as a whole.
 */
import { page } from './page'
import type { ShopWindow } from './types'

/**
 * Pictures repeat, as "pane" does for two loaves, so exceptions go by the name before the colon
 * and must repeat it exactly. The brioche has attributes 0, which refers to no set, while the page
 * names set 5.
 */
const BREAD = page(
  51,
  'Pane',
  `
  pane                  3.80  Pane di montagna: Lievito madre, crosta scura, dura quattro giorni.
  pane-noci             4.60  Pane alle noci: Per i formaggi, e per la colazione del giorno dopo.
  pane-semi             4.20  Pane ai sei semi: Lino, sesamo, girasole e compagnia.
  filone                2.60  Filone di semola: Giallo, croccante, da ragù.
  rosette               2.20  Rosette soffiate: Vuote dentro, per farci stare la mortadella.
  pane-segale           4.40  Pane di segale: Scuro e compatto, una settimana buono.
  grissini              3.40  Grissini stirati a mano: Lunghi quanto il braccio di chi li tira.
  pane                  4.90  Pagnotta da un chilo: Per una famiglia, o per un toscano.
  filone                2.80  Filone integrale: Macinato a pietra, con tutta la crusca.
  brioche               1.60  Brioche sfogliata: Burro, e quaranta pieghe.
  `,
  { 'Pane di montagna': { sold: 1904 }, 'Brioche sfogliata': { attributes: 0 } },
  { attributes: 5 },
)

/**
 * No product needs an exception, but the empty object has to stay: it keeps the attributes in the
 * fifth place.
 */
const FOCACCIA = page(
  52,
  'Focacce',
  `
  focaccia              4.20  Focaccia al rosmarino: Alta due dita, unta il giusto.
  crescenta             3.90  Crescenta con i ciccioli: Si mangia camminando sotto i portici.
  focaccia-pomodoro     4.60  Focaccia ai pomodorini: Schiacciati con le dita, origano sopra.
  focaccia-cipolla      4.40  Focaccia alle cipolle: Cipolle rosse, dolci, quasi bruciate.
  focaccia-olive        4.50  Focaccia alle olive: Taggiasche intere, attenzione al nocciolo: non c’è.
  torta-salata          4.80  Erbazzone del forno: Sfoglia sottile, strutto e bietole.
  focaccia              4.90  Focaccia ripiena: Prosciutto cotto e stracchino, chiusa ai bordi.
  `,
  {},
  { attributes: 5 },
)

/**
 * Names no attribute set, so slicing, warming and gift wrapping from set 5 are not asked for here.
 */
const TO_WARM = page(
  53,
  'Da scaldare',
  `
  piadine               3.90  Piadine all’olio: Cinque, larghe come un piatto.
  tigelle               4.60  Tigelle: Dodici, cotte tra due ferri.
  crescentine           5.20  Crescentine da friggere: Si gonfiano da sole: tu pensa ai salumi.
  piadine               4.20  Piadine allo strutto: Come in Romagna, senza chiedere permesso.
  `,
)

/** The oven stands in the other store. */
export const BAKERY: ShopWindow = {
  id: 5,
  storeId: 2,
  hasInlineCart: true,
  searchHint: 'Cerca nel forno',
  preview: '',
  pages: [BREAD, FOCACCIA, TO_WARM],
}
