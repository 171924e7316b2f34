/*
 * Seven text tables are turned into the pages of the main shop window, once, while the module
 * loads. Each goes through `page`, which reads one product per row, numbers it by its position and
 * adds the extras listed under its name; variants also get a full name for the cart there.
 * `inDays` runs in the same pass, so the end of an offer is a finished piece of Italian text that
 * stays as it is until the module is loaded again. Any row or name that doesn't fit throws, and
 * then nothing that imports the window can start. The window at the end only collects the pages in
 * the order of its list.
 */
import { inDays, page } from './page'
import type { ShopWindow } from './types'

/**
 * Extras are found by the exact product name, never by the picture: `Quadrello di valle` has the
 * picture `taleggio`, and the two `burrata` rows are separate products, 1103 and 1121. An offer
 * may lower the price for everybody, for card holders or for both: `Pecorino di fossa` goes from
 * 890 to 790, or 690 with a card, while `Caciotta al tartufo` has only a card price, 640 instead
 * of 740. The offer on the Parmigiano belongs to one variant, 36 months and 1 kg, from 2790 to
 * 2490; on the product it would count for all variants without their own. At 60 months there is
 * only the 300 g piece.
 */
const CHEESES = page(
  11,
  'Formaggi',
  `
  parmigiano            6.90  Parmigiano Reggiano: Vacche rosse, crosta spessa, grana che si scioglie piano.
  pecorino              8.90  Pecorino di fossa: Tre mesi sotto terra, un sapore che resta.
  burrata               4.80  Burrata del giovedì: Arriva due volte a settimana e finisce lo stesso giorno.
  gorgonzola            5.60  Gorgonzola dolce: Da mangiare col cucchiaio, su pane appena tostato.
  caprino               4.20  Caprino alle erbe: Capre di collina, timo e un filo d’olio.
  squacquerone          3.90  Squacquerone di Romagna: Fresco di stamattina, nato per la piadina.
  caciotta              7.40  Caciotta al tartufo: Latte di mucca e scorzone dell’Appennino.
  mozzarella            3.40  Fior di latte: Tre bocconi nel loro latte, ancora tiepidi.
  pecorino-fresco       6.20  Pecorino di primo sale: Venti giorni appena: dolce, elastico, da colazione.
  erborinato            8.40  Blu di grotta: Sei mesi al buio, poi nel vino dolce.
  stracchino            4.30  Stracchino di malga: Si spalma da solo.
  pecorino-pepe         7.90  Pecorino al pepe nero: Ogni tanto un grano intero, e ci si sveglia.
  ricotta               2.90  Ricotta di pecora: Nel suo cestino, con un cucchiaio di miele.
  taleggio              6.80  Quadrello di valle: Crosta arancione, cuore che cola.
  provolone             9.20  Provolone piccante: Appeso dodici mesi: pizzica come deve.
  robiola               4.90  Robiola dei tre latti: Mucca, capra e pecora che vanno d’accordo.
  montagna              8.10  Montagna grande: Latte d’estate, buchi piccoli, sapore di fieno.
  crosta-fiorita        5.70  Crosta fiorita: Bianca fuori, crema dentro: lasciala un’ora sul tavolo.
  scamorza              4.60  Scamorza affumicata: Legno di faggio e una padella ben calda.
  parmigiano-scaglie    5.20  Scaglie da aperitivo: Spaccate a mano, mai tagliate.
  burrata               5.90  Burrata affumicata: Un’ora sulla paglia: dentro resta panna.
  caprino               4.70  Caprino al pepe rosa: Piccolo, fresco e un po’ vanitoso.
  pecorino             10.80  Pecorino sotto cenere: Un anno intero, cenere di quercia e pazienza.
  gorgonzola            6.10  Gorgonzola piccante: Per chi non ha paura del blu.
  caciotta              5.90  Caciotta di Ada: Quella di tutti i giorni, che non stanca mai.
  mozzarella            6.80  Bufala da 500 g: Arriva il martedì e il venerdì, alle undici.
  montagna              9.60  Alpeggio di agosto: Solo cento forme: latte di trenta vacche e un prato.
  robiola               5.30  Tomino da piastra: Due minuti per lato, poi subito a tavola.
  squacquerone          3.20  Crescenza morbida: Con il pane caldo sparisce in un attimo.
  erborinato            9.80  Erborinato al cacao: Si mangia per ultimo, al posto del dolce.
  crosta-fiorita        6.40  Tomella al fieno: Riposa tra i fiori secchi e ne prende il profumo.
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
    'Quadrello di valle': { offer: { name: 'Fine settimana', until: inDays(4), price: 590 } },
    'Provolone piccante': { sold: 268 },
    'Montagna grande': { offer: { name: 'Di malga', until: inDays(30), price: 750, card: 690 } },
    'Caciotta al tartufo': { offer: { name: 'Per chi ha la card', until: inDays(9), card: 640 } },
  },
)

/**
 * The row's price and the variants' prices are kept by hand and nothing compares them. `Prosciutto
 * crudo 24 mesi` says 7.80, which is its 100 g in a tray, although 100 g in paper costs less, 740.
 * Since all four variants state a price, changing the row alone would leave them as they are.
 * `size` is plain text and takes no part in the price: the whole ham with its slicer is one
 * product of 129000 cents. Renaming a product means renaming its key below as well, or `page`
 * throws; the new name then also shows in its variants, as in `Prosciutto crudo 24 mesi, 100 g, in
 * carta`.
 */
const MEATS = page(
  12,
  'Salumi',
  `
  prosciutto            7.80  Prosciutto crudo 24 mesi: Affettato al momento, sottile come va tagliato.
  mortadella            3.60  Mortadella artigianale: Con i pistacchi e senza fretta, cotta venti ore.
  salame-rosa           6.90  Salame rosa: Il dimenticato di Bologna: cotto al vapore, tagliato a mano.
  culatello            14.50  Culatello di pianura: Diciotto mesi di nebbia e di cantina.
  prosciutto-intero  1290.00  Prosciutto intero con affettatrice: Un crudo di 36 mesi e la macchina rossa a volano.
  salame-intero        13.80  Salame gentile intero: Grana grossa e un budello che profuma di cantina.
  coppa                 5.90  Coppa di testa bassa: Venata, dolce, sei mesi appesa.
  prosciutto-cotto      4.20  Prosciutto cotto al forno: Cotto piano con l’osso, affettato spesso.
  speck                 5.40  Speck di montagna: Ginepro, fumo leggero, aria fredda.
  pancetta              3.90  Pancetta arrotolata: Sul pane tostato, senza altro.
  bresaola              7.60  Bresaola di manzo: Limone, olio e due scaglie di parmigiano.
  salame                4.40  Salame all’aglio: Poco aglio, molto vino rosso.
  lardo                 4.80  Lardo al rosmarino: Trasparente su una fetta calda.
  salamini              6.50  Salamini da merenda: Quattro in fila, per la gita di domenica.
  cotechino             8.90  Cotechino della vigilia: Già cotto: venti minuti in pentola, lenticchie a parte.
  salsiccia             5.70  Salsiccia passita: Tre settimane ad asciugare, da tagliare in obliquo.
  ciccioli              3.20  Ciccioli croccanti: Uno, poi ancora uno.
  mortadella-intera    38.00  Mortadella intera da 2 kg: Per una festa, o per una settimana molto felice.
  culatello            16.90  Culatello riserva: Ventiquattro mesi, centoventi pezzi l’anno.
  prosciutto-cotto      4.60  Cotto alle erbe: Timo, alloro e una crosta sottile.
  salame-rosa           5.10  Spalla cotta: Tiepida, come la servono in pianura.
  salame                4.90  Salame al finocchio: Semi selvatici raccolti a settembre.
  speck                 6.20  Fiocco affumicato: Magro, morbido, appena dolce.
  bresaola              8.40  Carne secca di cavallo: Scura e saporita: basta mezzo etto.
  pancetta              4.30  Guanciale stagionato: Per la carbonara, e per chi la fa sul serio.
  salame-intero        15.20  Salame di Mora: Razza antica, grasso che sa di noci.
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
    'Salame gentile intero': { size: '800 g' },
    'Cotechino della vigilia': {
      offer: { name: 'Dopo le feste', until: inDays(13), price: 690, card: 590 },
      sold: 731,
    },
    'Mortadella intera da 2 kg': { size: '2 kg', gallery: ['mortadella', 'panino-mortadella'] },
    'Prosciutto intero con affettatrice': {
      size: '9 kg',
      pdf: 'prosciutto.pdf',
      gallery: ['prosciutto', 'tagliere-salumi'],
    },
  },
)

/**
 * `values` needs two levels even where only the first offers a choice, so each weight of
 * `Tortellini di Ada` holds the single key `classici`, and the kilo is called `Tortellini di Ada,
 * 1 kg, classici`. Prices per weight are written out, not calculated: four times 250 g makes 3920,
 * the kilo costs 3600, and 3300 with a card. That offer has no `price`, so it sets nothing for
 * customers without one. `Tortellini senza glutine` shares the picture but not the name, and
 * therefore gets none of these variants.
 */
const PASTA = page(
  13,
  'Pasta fresca',
  `
  tortellini            9.80  Tortellini di Ada: Chiusi a mano uno per uno: in un cucchiaio ce ne stanno nove.
  tagliatelle           4.90  Tagliatelle all’uovo: Sfoglia ruvida, larga otto millimetri.
  tortelloni            7.60  Tortelloni di ricotta: Burro e salvia, e la cena è pronta.
  ravioli               8.40  Ravioli di magro: Ricotta, spinaci e un’ombra di noce moscata.
  gnocchi               4.20  Gnocchi di patate: Patate vecchie e poca farina: per questo stanno leggeri.
  garganelli            5.60  Garganelli al pettine: Rigati uno per uno, per tenere il ragù.
  passatelli            5.90  Passatelli: Pane, parmigiano e uova: il brodo lo metti tu.
  lasagne               4.80  Sfoglia verde per lasagne: Agli spinaci, già della misura della teglia.
  cappelletti           9.20  Cappelletti di Romagna: Ripieni di formaggio, come vuole la nonna di là dal fiume.
  strozzapreti          4.60  Strozzapreti: Acqua, farina e una rotolata tra le mani.
  ravioli-zucca         8.80  Tortelli di zucca: Dolci e amari insieme, con gli amaretti.
  tagliatelle-verdi     5.20  Tagliatelle verdi: Spinaci freschi e trenta tuorli al chilo.
  pappardelle           5.10  Pappardelle: Larghe due dita: chiamano il cinghiale.
  tortelloni            8.20  Tortelloni al radicchio: Appena amari, con un filo di burro.
  ravioli              10.40  Ravioli al tartufo: Scorzone grattato dentro, non l’olio.
  tagliatelle           4.70  Tagliolini sottili: Un minuto in brodo e sono pronti.
  gnocchi               4.90  Gnocchi di castagne: Farina dell’Appennino, burro e salvia.
  garganelli            5.80  Maccheroncini all’uovo: Corti e ruvidi, piacciono ai bambini.
  tortellini           10.90  Tortellini senza glutine: Fatti in una cucina a parte, il lunedì.
  cappelletti           9.60  Anolini in brodo: Piccoli come un bottone, ripieni di stracotto.
  strozzapreti          4.80  Pici di grano duro: Lunghi, grossi, imperfetti.
  lasagne               4.40  Sfoglia gialla: Da tagliare come ti pare.
  ravioli-zucca         9.40  Ravioli di baccalà: Con patate e prezzemolo, il venerdì.
  pappardelle           5.60  Maltagliati: Quello che resta della sfoglia, ed è il meglio.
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

/**
 * Without extras, `more` falls back to an empty object: the lookup by name finds nothing,
 * spreading that adds nothing, and the check for unknown names has nothing to go through. The
 * three `ragu` rows are numbers 1401, 1410 and 1414. Grouping them would renumber their
 * neighbours: with `Ragù bianco` moved up to second place, it becomes 1402 and the eight rows from
 * `Pesto di basilico` to `Brodo di cappone` each go up by one. Whatever has kept the old number
 * would then point to a different sauce, without an error. Changing a price, a picture or a
 * description in place keeps the number.
 */
const SAUCES = page(
  14,
  'Sughi',
  `
  ragu                  7.20  Ragù della domenica: Manzo e maiale al coltello, quattro ore di fuoco basso.
  pesto                 5.80  Pesto di basilico: Pestato a freddo, con i pinoli che ci vogliono.
  pomodoro              4.20  Pomodoro e basilico: Pomodori di agosto, aperti a gennaio.
  boscaiola             6.90  Sugo ai funghi: Porcini secchi e prataioli, senza panna.
  arrabbiata            4.60  Arrabbiato: Tre peperoncini interi: li puoi togliere.
  noci                  6.20  Salsa di noci: Per i ravioli, e per il cucchiaio.
  cinghiale             8.40  Ragù di cinghiale: Una notte nel vino, un giorno sul fuoco.
  salsiccia-sugo        6.40  Salsiccia e finocchio: Con i garganelli è amore.
  brodo                 5.90  Brodo di cappone: Sei ore, poi colato due volte.
  ragu                  7.80  Ragù bianco: Senza pomodoro, con un goccio di latte.
  pesto                 6.40  Pesto di pistacchi: Verde, denso, un po’ dolce.
  pomodoro              4.80  Sugo della vigilia: Tonno, capperi e prezzemolo.
  boscaiola             7.20  Crema di porcini: Sui crostini, o dentro le lasagne.
  ragu                  7.40  Ragù d’anatra: Arancia e alloro, per le pappardelle.
  brodo                 5.20  Brodo di verdure: Carote, sedano e niente fretta.
  arrabbiata            5.10  Sugo di ’nduja: Rosso, lucido, piccante sul serio.
  pesto                 5.60  Salsa verde: Prezzemolo e acciughe, per il bollito.
  cinghiale             8.90  Ragù di lepre: Scuro, con un pezzetto di cioccolato.
  `,
)

/**
 * An empty variant is still a real choice: the half-litre bottle with `fruttato intenso` takes
 * 1350 and the picture from the row. The mild one sets only its price, 1290, and the three-litre
 * tin sets 6400 and the picture `olio-latta`, which the separate product 1509 also uses. If the
 * row rose to 14.00, only the empty variant would follow. The tin has no mild kind, as that key is
 * absent. Variant names are joined with commas and `bottiglia 0,5 l` has one of its own, so
 * splitting such a name at commas would not give the parts back.
 */
const OILS = page(
  15,
  'Olio e aceto',
  `
  olio                 13.50  Olio extravergine di collina: Spremuto in giornata: amaro, piccante, verde.
  balsamico            24.00  Aceto balsamico invecchiato: Due gocce sul parmigiano, e basta.
  olio-limone           9.80  Olio al limone: Limoni interi macinati con le olive.
  olio-peperoncino      8.90  Olio piccante: Due gocce sulla pizza. Due.
  aceto-vino            6.40  Aceto di Sangiovese: Botti piccole, tre anni di attesa.
  sale                  4.50  Sale alle erbe: Rosmarino, salvia e aglio, asciugati al sole.
  olio                 16.80  Olio novello: Di novembre: verde, torbido, impaziente.
  balsamico            58.00  Balsamico tradizionale 12 anni: Cinque legni diversi, una boccetta sola.
  olio-latta           29.00  Olio di famiglia: La latta da tenere vicino ai fornelli.
  aceto-vino            5.90  Aceto di mele: Chiaro e leggero, per i cavoli e le insalate.
  balsamico            11.50  Condimento bianco: Mosto d’uva, più dolce che aspro.
  sale                  5.20  Sale al tartufo: Su un uovo fritto cambia la giornata.
  olio-limone           9.40  Olio al basilico: L’estate in un filo.
  balsamico           120.00  Balsamico extravecchio: Venticinque anni: si serve col cucchiaino.
  olio                 12.20  Olio monovarietale: Una sola oliva, dieci ettari, un mulino.
  `,
  {
    'Olio extravergine di collina': {
      pdf: 'olio.pdf',
      sold: 655,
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

/**
 * The first colon of a row ends the name, and later ones belong to the description: `Savor: Mosto,
 * mele cotogne e noci: la marmellata di novembre.` gives the name `Savor`. A name can therefore
 * never contain a colon. The price needs a point and exactly two decimals; dropping the point
 * turns 7.50 into 750 cents with no fractions to round, while 7.5 or 7,50 would throw. The spaces
 * that line up the columns don't matter as long as there is at least one, but an empty line
 * between two rows counts as a broken product. Taking a row out lowers the numbers of all rows
 * after it.
 */
const PRESERVES = page(
  16,
  'Miele e conserve',
  `
  miele                 7.50  Miele di castagno: Scuro e quasi amaro: con il pecorino è un’altra cosa.
  confettura            5.40  Confettura di fichi: Poco zucchero, tanti fichi.
  giardiniera           6.80  Giardiniera croccante: Sei verdure, aceto gentile.
  albicocche            5.20  Confettura di albicocche: Raccolte mature, cotte in mezz’ora.
  miele-acacia          7.20  Miele di acacia: Chiaro, liquido, per il tè e per i bambini.
  olive                 4.90  Olive condite: Arancia, finocchio e peperoncino.
  ciliegie              8.60  Ciliegie sotto spirito: Una alla volta, dopo cena.
  carciofini            7.40  Carciofini sott’olio: Puliti a mano la mattina della raccolta.
  mostarda              6.90  Mostarda di mele: Sale al naso e poi si fa perdonare.
  pomodori-secchi       5.80  Pomodori secchi: Tre giorni di sole, poi olio e capperi.
  tonno                 8.20  Filetti di tonno: Pescati a canna, un anno in olio.
  funghi                8.80  Porcini sott’olio: Piccoli e interi, della Val di Taro.
  acciughe              9.40  Acciughe del canale: Sotto sale da otto mesi, pulite da noi.
  confettura            5.60  Confettura di prugne: Per la crostata, o dal barattolo.
  miele                 8.40  Miele di melata: Quasi nero, sa di bosco e di malto.
  mostarda              7.40  Savor: Mosto, mele cotogne e noci: la marmellata di novembre.
  giardiniera           5.90  Cipolline in agrodolce: Aceto balsamico e un cucchiaio di zucchero.
  albicocche            5.40  Marmellata di arance amare: Scorze sottili, per il burro salato.
  olive                 5.20  Olive nere al forno: Rugose, con l’aglio e l’origano.
  ciliegie              6.90  Amarene sciroppate: Sul gelato, sulla ricotta, sul dito.
  pomodori-secchi       4.80  Pelati interi: Di un campo solo, messi in vetro a mano.
  carciofini            6.60  Melanzane a filetti: Sott’olio con la menta.
  miele-acacia          9.80  Favo di miele: Si mastica, e la cera si lascia nel piatto.
  confettura            5.90  Gelatina di vino rosso: Con i formaggi stagionati.
  tonno                 6.40  Sgombro al limone: Il pesce azzurro che non ti aspetti.
  funghi                7.90  Tartufo a lamelle: Scorzone estivo, in olio di girasole.
  `,
)

/**
 * A shared picture says nothing about the price: `torta-riso` stands for a slice at 380 cents and
 * for `Torta tenerina` at 1500. The numbers run from 1701 to 1725, so the next sweet added at the
 * end becomes 1726. Two rows with the same name would both be accepted, and both would take the
 * extras of that name, so names should stay unique within a page. A further page needs an id that
 * no other page has, as the product numbers are built on it, and a place in the list of the window
 * below, because the constant alone puts nothing on show.
 */
const SWEETS = page(
  17,
  'Dolci',
  `
  certosino            16.50  Certosino di Bologna: Canditi, mandorle e spezie: si fa a novembre, si mangia a Natale.
  cantucci              5.20  Cantucci alle mandorle: Due cotture e un bicchierino accanto.
  torta-riso            3.80  Torta degli addobbi: Riso, mandorle e cedro, tagliata a rombi.
  cioccolato            5.90  Tavoletta fondente 72%: Cacao, zucchero, basta.
  amaretti              4.90  Amaretti morbidi: Croccanti fuori, per poco.
  crostata             14.50  Crostata di amarene: Frolla spessa, marmellata di casa.
  zuppa-inglese         5.50  Zuppa inglese nel vasetto: Alchermes e due creme: il cucchiaino è compreso.
  biscotti              4.60  Biscotti della colazione: Burro vero e gocce di cioccolato.
  pandolce             26.00  Pandolce di Natale: Tre giorni di lievito, uvetta e cedro.
  torrone               6.80  Torrone alle mandorle: Duro, bianco, rumoroso.
  caffe                 7.20  Caffè della bottega: Tostato il giovedì, macinato quando lo compri.
  zuccherini            4.80  Zuccherini montanari: All’anice, con la glassa che scrocchia.
  gelatine              5.20  Gelatine di frutta: Lampone, arancia, mela verde.
  cioccolato            6.20  Tavoletta al latte e sale: Comincia dolce e finisce al mare.
  cantucci              5.60  Cantucci al cioccolato: Da inzuppare nel latte, lontano dalla nonna.
  amaretti              5.40  Brutti ma buoni: Nocciole, albume e nessuna vanità.
  crostata             13.50  Crostata di fichi: Con una manciata di noci sopra.
  pandolce             28.00  Pandolce al cioccolato: Niente canditi: per chi li leva sempre.
  biscotti              4.20  Frollini al limone: Sottili, per il tè delle cinque.
  torta-riso           15.00  Torta tenerina: Crosta di carta e cuore di cioccolato.
  torrone               7.40  Torrone morbido al pistacchio: Non rompe i denti, solo le promesse.
  caffe                 7.80  Caffè decaffeinato: Lo stesso gusto, un altro sonno.
  zuccherini            4.40  Ciambelline al vino: Si chiamano da sole il secondo bicchiere.
  certosino            18.90  Panone di Bologna: Mostarda, cacao e frutta secca.
  gelatine              4.90  Caramelle al miele: Per la gola, o per il viaggio.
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
