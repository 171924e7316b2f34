/*
 * Describes the window of bottles in five pages, from red wine to spirits. Each page is a table
 * with one product to a row, and a few products get more by name: a pdf, an offer or variants. The
 * pages are built once, when the module loads, and CELLAR lists them in order. No page names an
 * attribute set, so nothing can be added to a bottle or left out.
 */
import { inDays, page } from './page'
import type { ShopWindow } from './types'

/**
 * The table has prices in euros, but an offer has them in cents: 990 stands against 11.50 in the
 * row. The pdf must be a file that the pictures of the server know, or the test of the wares
 * reports it. inDays is given a number of days and is called while the module loads, so the end of
 * the offer is not a date written here.
 */
const REDS = page(
  31,
  'Rossi',
  `
  vino-rosso           11.50  Sangiovese del Cerro: Ciliegia e terra bagnata: il rosso di tutti i giorni.
  vino-rosso2          14.90  Barbera dei Colli: Vivace, viola, fatta per il bollito.
  vino-rosso3          18.50  Sangiovese riserva: Due anni di rovere grande, tabacco e prugna.
  vino-rosso4           9.40  Rosso della bottega: Quello che beviamo noi a pranzo.
  vino-rosso2          26.00  Cabernet di collina: Scuro, dritto, da aprire un’ora prima.
  vino-rosso           13.20  Negretto antico: Un’uva che non pianta quasi più nessuno.
  vino-rosso3          34.00  Nebbiolo delle Nebbie: Rosa secca e liquirizia.
  vino-rosso4          12.60  Merlot del Fosso: Morbido, per chi dice che il rosso è troppo.
  vino-rosso2          16.40  Centesimino: Profuma di rosa e non lo nasconde.
  vino-rosso           21.00  Montepulciano di costa: Sole, ciliegia nera, un po’ di sale.
  vino-rosso3          45.00  Rosso dei Tre Gelsi: Duemila bottiglie, numerate a mano.
  vino-rosso4          10.80  Sangiovese senza solfiti: Sincero, da bere in fretta.
  vino-rosso2          62.00  Amarone del Colle: Uve appassite quattro mesi: per una sera lunga.
  vino-rosso           11.90  Bonarda vivace: Schiuma viola e salame.
  `,
  {
    'Sangiovese del Cerro': {
      pdf: 'sangiovese.pdf',
      offer: { name: 'Sei al prezzo di cinque', until: inDays(18), price: 990 },
    },
  },
)

/**
 * Four pictures serve all the rows, and that is fine because only ids have to be unique. A
 * description may hold a colon of its own, as Pagadebit does; the name is what stands before the
 * first one.
 */
const WHITES = page(
  32,
  'Bianchi',
  `
  vino-bianco           9.80  Pignoletto delle Lame: Mela verde e una punta di sale.
  vino-bianco2         12.40  Albana secca: Albicocca e un finale amaro.
  vino-bianco3         15.80  Trebbiano macerato: Arancione, tannico, curioso.
  vino-rosato          10.90  Rosato di Sangiovese: Fragola e terrazza.
  vino-bianco          13.60  Sauvignon dei Colli: Salvia, pompelmo, un bicchiere ancora.
  vino-bianco2         11.20  Pagadebit: Biancospino: si chiama così perché rendeva sempre.
  vino-bianco3         19.90  Chardonnay in legno: Burro e nocciola, con l’arrosto bianco.
  vino-bianco          10.40  Vermentino di scoglio: Per il pesce, o per far finta di essere al mare.
  vino-rosato          13.80  Rosato di Barbera: Più serio di quello che sembra.
  vino-bianco2         16.20  Riesling di quota: Ottocento metri, lime e pietra.
  vino-bianco3          9.20  Bianco della bottega: Fresco, onesto, sempre in frigo.
  `,
)

/**
 * Variants go from size to kind, and the innermost object holds only what differs from the
 * product. So the bottle in brut, with {}, keeps 16.90, while the magnum costs 34.00. There is no
 * magnum in extra dry, because only listed pairs exist. The Metodo classico shows the order that
 * prices must keep: 26.00 with the card is below the offer of 28.00, which is below the normal
 * 32.00.
 */
const SPARKLING = page(
  33,
  'Bollicine',
  `
  spumante             16.90  Pignoletto spumante: Secco, sottile, per cominciare.
  lambrusco             8.90  Lambrusco di Sorbara: Chiaro, acido, fatto per la mortadella.
  spumante-rosato      18.40  Rosé brut: Lampone e crosta di pane.
  spumante             32.00  Metodo classico 36 mesi: Tre anni sui lieviti, nessuna fretta di uscire.
  lambrusco             9.60  Lambrusco Grasparossa: Viola, pieno, da tortellini.
  spumante             12.80  Pignoletto sui lieviti: Torbido: si capovolge prima di aprire.
  spumante-rosato      14.20  Rosato frizzante: Per il pranzo che diventa cena.
  spumante             48.00  Magnum della festa: Un litro e mezzo, per quando siete in tanti.
  `,
  {
    'Pignoletto spumante': {
      sold: 540,
      variants: {
        first: 'formato',
        second: 'variante',
        values: {
          'bottiglia 0,75 l': { brut: {}, 'extra dry': {} },
          'magnum 1,5 l': { brut: { price: 3400 } },
        },
      },
    },
    'Metodo classico 36 mesi': { offer: { name: 'Per brindare', until: inDays(22), price: 2800, card: 2600 } },
  },
)

/**
 * A picture name stands for wares/ plus the name plus .webp, and the test looks each one up. A new
 * row therefore needs a picture that is already there, or a new file.
 */
const BEERS = page(
  34,
  'Birre',
  `
  birra                 4.80  Bionda del Pratello: Malto chiaro e un luppolo che sa di fiori.
  birra-scura           5.20  Scura di castagne: Con le castagne affumicate dell’Appennino.
  birra                 5.40  Ambrata al miele: Finisce più asciutta di come comincia.
  birra                 4.90  Bianca di frumento: Coriandolo e arancia, per l’estate.
  birra-scura           6.20  Stout al caffè: Con il caffè della bottega.
  `,
)

/**
 * The first word of a row is the picture and not the kind of drink: Nocino borrows "amaro", and
 * the laurel liqueur borrows "limoncello".
 */
const SPIRITS = page(
  35,
  'Dopo cena',
  `
  limoncello           14.50  Limoncello: Scorze e basta: tienilo in freezer.
  amaro                17.80  Amaro delle erbe: Ventidue erbe, una ricetta in cassaforte.
  passito              22.00  Albana passita: Per i cantucci e per i formaggi blu.
  grappa               24.00  Grappa di Sangiovese: Trasparente, diretta, pulita.
  amaro                18.90  Nocino: Noci verdi raccolte la notte di San Giovanni.
  grappa               31.00  Grappa invecchiata: Diciotto mesi in una botte di ciliegio.
  passito              28.50  Vino santo: Sette anni in soffitta.
  limoncello           13.90  Liquore di alloro: Verde scuro, come lo faceva lo zio.
  `,
)

/** Bottles want to be looked at first: nothing here is bought from the list. */
export const CELLAR: ShopWindow = {
  id: 3,
  storeId: 0,
  hasInlineCart: false,
  searchHint: 'Cerca una bottiglia',
  preview: 'Scheda di assaggio',
  pages: [REDS, WHITES, SPARKLING, BEERS, SPIRITS],
}
