/** The allergens that the kitchen works with, as the law names them. */
export const ALLERGENS = [
  { id: 1, key: 'glutine', icon: 'wheat-awn', content: 'Glutine' },
  { id: 2, key: 'crostacei', icon: 'shrimp', content: 'Crostacei' },
  { id: 3, key: 'uova', icon: 'egg', content: 'Uova' },
  { id: 4, key: 'pesce', icon: 'fish', content: 'Pesce' },
  { id: 5, key: 'latte', icon: 'cow', content: 'Latte' },
  { id: 6, key: 'frutta a guscio', icon: 'seedling', content: 'Frutta a guscio' },
  { id: 7, key: 'sedano', icon: 'leaf', content: 'Sedano' },
  { id: 8, key: 'molluschi', icon: 'water', content: 'Molluschi' },
  { id: 9, key: 'solfiti', icon: 'wine-bottle', content: 'Anidride solforosa e solfiti' },
] as const
/**
 * The union of the nine keys. It stays this narrow because of `as const` above; without it the
 * type would be plain `string`, and a misspelt allergen in the pantry would compile and then match
 * nothing when `MENU` collects the allergens. A new allergen has to be added to `ALLERGENS` first.
 * Its place there also decides where it appears in the list of each dish.
 */
type Allergen = (typeof ALLERGENS)[number]['key']

/**
 * What the pantry knows of an ingredient. Leaving `allergens` out means that it has none of those
 * in `ALLERGENS`; nothing checks this against the description, so an allergen that is named only
 * in the text does not reach the dishes.
 */
type Stuff = { description: string; allergens?: Allergen[] }

/**
 * The type has to be written out: a bare `['glutine']` in a constant would widen to `string[]`,
 * which the `satisfies` check of the pantry refuses. The lists written directly in the pantry get
 * their type from that check. All ingredients that use this constant hold the same array, and it
 * travels on into `INGREDIENTS`, so changing it in place would change every one of them.
 */
const glutine: Allergen[] = ['glutine']
/**
 * For what contains milk and nothing else on the list. An ingredient with a second allergen writes
 * its own array, as `besciamella` does with milk and gluten.
 */
const latte: Allergen[] = ['latte']
/**
 * Shared by sea bream, anchovies and tuna. The tuna sauce has a list of its own because of the egg
 * yolk.
 */
const pesce: Allergen[] = ['pesce']

/** New ones go to the end: the number of each stands in the name of its picture. */
const PANTRY = {
  impasto: { description: 'Farina di tipo 1 macinata a pietra, 48 ore di lievitazione', allergens: glutine },
  'salsa di pomodoro': { description: 'Pomodori pelati passati a mano' },
  'pasta fresca': { description: 'Tirata al mattarello ogni mattina', allergens: ['glutine', 'uova'] },
  'pasta di semola': { description: 'Trafilata al bronzo, essiccata piano', allergens: glutine },
  pane: { description: 'Pane a lievito madre del nostro forno', allergens: glutine },
  'olio extravergine': { description: 'Olive dei colli di Brisighella' },
  burro: { description: 'Burro di centrifuga da panna fresca', allergens: latte },
  besciamella: { description: 'Latte intero, burro e noce moscata', allergens: ['latte', 'glutine'] },
  panna: { description: 'Panna fresca di montagna', allergens: latte },
  mascarpone: { description: 'Lavorato in giornata', allergens: latte },
  latte: { description: 'Latte intero di alta qualità', allergens: latte },
  zucchero: { description: 'Zucchero di barbabietola, italiano' },
  farina: { description: 'Farina di grano tenero', allergens: glutine },
  riso: { description: 'Riso Roma del delta del Po' },
  mandorle: { description: 'Mandorle dolci, tritate grosse', allergens: ['frutta a guscio'] },
  savoiardi: { description: 'Biscotti soffici, fatti in casa', allergens: ['glutine', 'uova'] },
  caffè: { description: 'Miscela tostata a Bologna' },
  cacao: { description: 'Cacao amaro in polvere' },
  alchermes: { description: 'Liquore rosso alle spezie' },
  brodo: { description: 'Di cappone e manzo, sei ore sul fuoco', allergens: ['sedano'] },
  ragù: {
    description: 'Manzo e maiale tagliati al coltello, quattro ore di cottura',
    allergens: ['sedano', 'solfiti'],
  },
  manzo: { description: 'Manzo di razza Romagnola' },
  vitello: { description: 'Girello di vitello, cotto a bassa temperatura' },
  maiale: { description: 'Maiale di Mora Romagnola' },
  pollo: { description: 'Pollo ruspante allevato all’aperto' },
  'salsa tonnata': { description: 'Tonno, capperi, acciughe e tuorlo', allergens: ['pesce', 'uova'] },
  orata: { description: 'Pescata in Adriatico', allergens: pesce },
  'vino rosso': { description: 'Sangiovese di Romagna', allergens: ['solfiti'] },
  malto: { description: 'Malto d’orzo e luppolo', allergens: glutine },
  'vino bianco': { description: 'Pignoletto dei colli bolognesi', allergens: ['solfiti'] },
  uova: { description: 'Da galline allevate a terra', allergens: ['uova'] },
  mozzarella: { description: 'Fior di latte di Bologna', allergens: latte },
  bufala: { description: 'Mozzarella di bufala campana', allergens: latte },
  burrata: { description: 'Cuore di panna, arriva due volte a settimana', allergens: latte },
  squacquerone: { description: 'Formaggio fresco di Romagna', allergens: latte },
  ricotta: { description: 'Ricotta di pecora', allergens: latte },
  gorgonzola: { description: 'Gorgonzola dolce', allergens: latte },
  fontina: { description: 'Fontina di malga', allergens: latte },
  brie: { description: 'Brie cremoso', allergens: latte },
  parmigiano: { description: 'Parmigiano Reggiano, 30 mesi', allergens: latte },
  basilico: { description: 'Colto nel cortile' },
  salvia: { description: 'Colta nel cortile' },
  menta: { description: 'Menta fresca' },
  spinaci: { description: 'Spinaci novelli' },
  rucola: { description: 'Rucola selvatica' },
  lattuga: { description: 'Lattuga e songino dei contadini qui intorno' },
  radicchio: { description: 'Radicchio di Chioggia' },
  friarielli: { description: 'Cime di rapa saltate in padella' },
  prezzemolo: { description: 'Tritato al momento' },
  rosmarino: { description: 'Colto nel cortile' },
  origano: { description: 'Origano di montagna, in rami' },
  pomodorini: { description: 'Datterini dolci' },
  'pomodoro fresco': { description: 'Cuore di bue' },
  aglio: { description: 'Aglio di Voghiera' },
  cipolla: { description: 'Cipolla di Medicina' },
  funghi: { description: 'Champignon freschi' },
  carciofi: { description: 'Carciofini sott’olio della casa' },
  'olive nere': { description: 'Olive taggiasche' },
  'olive verdi': { description: 'Olive tenere ascolane' },
  capperi: { description: 'Capperi di Pantelleria, dissalati' },
  acciughe: { description: 'Alici del Cantabrico', allergens: pesce },
  tonno: { description: 'Filetti di tonno in olio d’oliva', allergens: pesce },
  'salame piccante': { description: 'Salame calabrese al peperoncino' },
  salame: { description: 'Salame felino' },
  mortadella: { description: 'Mortadella Bologna, tagliata sottile' },
  'prosciutto cotto': { description: 'Cotto a vapore, senza polifosfati' },
  'prosciutto crudo': { description: 'Prosciutto di Parma, 24 mesi' },
  speck: { description: 'Speck affumicato al faggio' },
  bresaola: { description: 'Bresaola di punta d’anca' },
  salsiccia: { description: 'Salsiccia fresca di Mora Romagnola' },
  peperoni: { description: 'Peperoni arrostiti e pelati' },
  zucchine: { description: 'Zucchine grigliate' },
  melanzane: { description: 'Melanzane grigliate' },
  patate: { description: 'Patate di Bologna' },
  zucca: { description: 'Zucca violina al forno' },
  'fiori di zucca': { description: 'Raccolti la mattina presto' },
  noci: { description: 'Noci di Romagna', allergens: ['frutta a guscio'] },
  pistacchi: { description: 'Pistacchi tostati', allergens: ['frutta a guscio'] },
  vongole: { description: 'Vongole veraci di Goro', allergens: ['molluschi'] },
  calamari: { description: 'Calamari dell’Adriatico', allergens: ['molluschi'] },
  gamberi: { description: 'Code di gambero', allergens: ['crostacei'] },
  limone: { description: 'Limoni non trattati' },
  arancia: { description: 'Arance di Sicilia' },
  'frutti di bosco': { description: 'Lamponi e mirtilli dell’Appennino' },
  cioccolato: { description: 'Cioccolato fondente al 70 %', allergens: latte },
  peperoncino: { description: 'Peperoncino fresco' },
  carote: { description: 'Carote novelle' },
  ketchup: { description: 'Pomodoro, aceto e un pizzico di cannella' },
  maionese: { description: 'Montata al momento', allergens: ['uova'] },
  senape: { description: 'In grani, con miele di acacia' },
  crema: { description: 'Gelato alla crema della nonna', allergens: ['latte', 'uova'] },
  fragola: { description: 'Gelato di fragole, senza latte' },
} satisfies Record<string, Stuff>
/**
 * The exact names in the pantry, accents and spaces included. This works because `PANTRY` is
 * checked with `satisfies` and not annotated as a `Record`, which would turn its keys into plain
 * `string`. Recipes can thus name only what the pantry holds, and the lookup in `MENU` depends on
 * that: it has no branch for a name that is not found.
 */
type IngredientName = keyof typeof PANTRY

/**
 * Numbers the pantry in the order in which it is written: `impasto` is 1, `salsa di pomodoro` 2,
 * `pasta fresca` 3. The element for an id stands at index id - 1. Inserting or removing an entry
 * in the middle renumbers all after it, and they would then show each other's pictures, which the
 * test does not notice as long as a file exists for each number. A name that looks like a whole
 * number would break the order too, since JavaScript lists such keys first. `Stuff` is given
 * explicitly so that `allergens` can be read on every element, also where the pantry leaves it
 * out.
 */
export const INGREDIENTS = Object.entries<Stuff>(PANTRY).map(([name, stuff], i) => ({ id: i + 1, name, ...stuff }))

/**
 * A dish as it is written by hand. `MENU` copies its fields, puts the full ingredients in place of
 * their names and adds the id and the allergens, so neither of these two belongs in a recipe.
 */
type Recipe = {
  /**
   * The tests find dishes by this text, so renaming one that they use means changing it there as
   * well.
   */
  nome: string
  /**
   * May hold simple HTML, such as the bold words in the bruschette and the tagliatelle. It has no
   * influence on the allergens: whatever the text promises has to be among `ingredients` to count.
   */
  descrizione: string
  /**
   * A plain number with decimals, 7.5 for the Margherita, and not an amount in cents.
   */
  price: number
  /**
   * The order is kept in the finished dish. The list may be empty, as for still water, and then
   * there are no allergens either. A name given twice would show the ingredient twice, but its
   * allergens once.
   */
  ingredients: IngredientName[]
}

/**
 * Puts the dough in front of the toppings, so no pizza can be written without it, and each one
 * carries gluten. The price comes before the description, and everything after these is a topping.
 * "Mortadella e pistacchio" becomes `impasto`, `mortadella`, `burrata`, `pistacchi`.
 */
const bianca = (nome: string, price: number, descrizione: string, ...toppings: IngredientName[]): Recipe => ({
  nome,
  price,
  descrizione,
  ingredients: ['impasto', ...toppings],
})
/**
 * A white pizza whose first topping is the tomato sauce: the Margherita becomes `impasto`, `salsa
 * di pomodoro`, `mozzarella`, `basilico`, `olio extravergine`. Since it goes through `bianca`, a
 * change to the base there reaches the red pizzas as well.
 */
const rossa = (nome: string, price: number, descrizione: string, ...toppings: IngredientName[]) =>
  bianca(nome, price, descrizione, 'salsa di pomodoro', ...toppings)

/**
 * Positions count here: the place of a category and the place of a dish within it make up the
 * dish's id, and the id names its picture. New dishes therefore go to the end of their category
 * and new categories to the end of the list; anything put in between renumbers what follows. The
 * ids leave room for a hundred dishes in a category: the 101st of the first would get 201, which
 * is the Margherita's. The written type also holds the ingredient names to those in the pantry.
 */
const CATEGORIES: { nome: string; dishes: Recipe[] }[] = [
  {
    nome: 'Antipasti',
    dishes: [
      {
        nome: 'Bruschette al pomodoro',
        price: 6.5,
        descrizione: 'Quattro fette di pane a lievito madre, datterini conditi e <b>olio nuovo</b>.',
        ingredients: ['pane', 'pomodorini', 'basilico', 'aglio', 'olio extravergine'],
      },
      {
        nome: 'Tagliere Tarvello',
        price: 16,
        descrizione:
          'Il meglio della via Emilia per due persone: salumi tagliati al momento, formaggi e crescentine calde.',
        ingredients: ['prosciutto crudo', 'salame', 'mortadella', 'parmigiano', 'brie', 'olive verdi', 'farina'],
      },
      {
        nome: 'Caprese di bufala',
        price: 10.5,
        descrizione: 'Cuore di bue e mozzarella di bufala, basilico del cortile.',
        ingredients: ['bufala', 'pomodoro fresco', 'basilico', 'olio extravergine'],
      },
      {
        nome: 'Crescentine e squacquerone',
        price: 8.5,
        descrizione: 'Fritte e gonfie, da aprire e riempire ancora calde.',
        ingredients: ['farina', 'squacquerone', 'rucola'],
      },
      {
        nome: 'Vitello tonnato',
        price: 12,
        descrizione: 'Girello rosato, salsa tonnata alla vecchia maniera e frutti del cappero.',
        ingredients: ['vitello', 'salsa tonnata', 'capperi', 'prezzemolo'],
      },
      {
        nome: 'Carpaccio di manzo',
        price: 12.5,
        descrizione: 'Sottile come un velo, con rucola selvatica e scaglie di Parmigiano.',
        ingredients: ['manzo', 'rucola', 'parmigiano', 'limone', 'olio extravergine'],
      },
      {
        nome: 'Burrata e datterini',
        price: 11,
        descrizione: 'Una burrata intera su datterini appena scottati, con alici e pane croccante.',
        ingredients: ['burrata', 'pomodorini', 'acciughe', 'basilico', 'pane'],
      },
      {
        nome: 'Olive ascolane',
        price: 7,
        descrizione: 'Dodici, ripiene di carne e fritte al momento.',
        ingredients: ['olive verdi', 'manzo', 'uova', 'farina', 'limone'],
      },
    ],
  },
  {
    nome: 'Pizze rosse',
    dishes: [
      rossa(
        'Margherita',
        7.5,
        'Pomodoro, fior di latte e basilico: si comincia da qui.',
        'mozzarella',
        'basilico',
        'olio extravergine',
      ),
      rossa(
        'Marinara',
        6,
        'Pomodoro, aglio di Voghiera e origano in rami. Senza formaggio.',
        'aglio',
        'origano',
        'basilico',
        'olio extravergine',
      ),
      rossa(
        'Bufala',
        10,
        'La bufala arriva a fine cottura, fredda sul pomodoro caldo.',
        'bufala',
        'pomodorini',
        'basilico',
      ),
      rossa(
        'Diavola',
        9,
        'Salame calabrese e peperoncino fresco. Piccante davvero.',
        'mozzarella',
        'salame piccante',
        'peperoncino',
      ),
      rossa(
        'Capricciosa',
        10,
        'Prosciutto cotto, funghi, carciofini e olive taggiasche.',
        'mozzarella',
        'prosciutto cotto',
        'funghi',
        'carciofi',
        'olive nere',
      ),
      rossa(
        'Prosciutto e funghi',
        9.5,
        'Cotto a vapore e champignon freschi, affettati a crudo.',
        'mozzarella',
        'prosciutto cotto',
        'funghi',
      ),
      rossa(
        'Napoli',
        9,
        'Alici del Cantabrico, capperi di Pantelleria e origano.',
        'mozzarella',
        'acciughe',
        'capperi',
        'origano',
      ),
      rossa(
        'Tonno e cipolla',
        9.5,
        'Filetti di tonno e cipolla rossa di Medicina, dolce e croccante.',
        'mozzarella',
        'tonno',
        'cipolla',
      ),
      rossa(
        'Ortolana',
        9.5,
        'Melanzane, zucchine e peperoni: quello che c’è nell’orto, grigliato da noi.',
        'mozzarella',
        'melanzane',
        'zucchine',
        'peperoni',
      ),
      rossa(
        'Parma',
        11.5,
        'Prosciutto di Parma 24 mesi, rucola e scaglie di Parmigiano, tutto fuori dal forno.',
        'mozzarella',
        'prosciutto crudo',
        'rucola',
        'parmigiano',
      ),
    ],
  },
  {
    nome: 'Pizze bianche',
    dishes: [
      bianca(
        'Mortadella e pistacchio',
        12,
        'Bologna in una pizza: mortadella, burrata e pistacchi tostati.',
        'mortadella',
        'burrata',
        'pistacchi',
      ),
      bianca(
        'Quattro formaggi',
        10,
        'Fior di latte, gorgonzola dolce, fontina di malga e Parmigiano.',
        'mozzarella',
        'fontina',
        'gorgonzola',
        'parmigiano',
      ),
      bianca(
        'Patate e salsiccia',
        9.5,
        'Patate di Bologna, salsiccia di Mora Romagnola e rosmarino.',
        'mozzarella',
        'patate',
        'salsiccia',
        'rosmarino',
      ),
      bianca(
        'Salsiccia e friarielli',
        10,
        'L’amaro delle cime di rapa, il dolce della salsiccia.',
        'mozzarella',
        'friarielli',
        'salsiccia',
        'peperoncino',
      ),
      bianca(
        'Zucca, gorgonzola e noci',
        10.5,
        'Zucca violina al forno, gorgonzola che si scioglie e noci di Romagna.',
        'mozzarella',
        'zucca',
        'gorgonzola',
        'noci',
      ),
      bianca(
        'Bresaola e rucola',
        11,
        'Bresaola di punta d’anca, rucola selvatica e Parmigiano.',
        'mozzarella',
        'bresaola',
        'rucola',
        'parmigiano',
      ),
      bianca(
        'Speck, brie e radicchio',
        11,
        'Speck affumicato al faggio, brie cremoso e radicchio appassito.',
        'mozzarella',
        'radicchio',
        'brie',
        'speck',
      ),
      bianca(
        'Fiori di zucca e alici',
        11.5,
        'Fiori raccolti la mattina, alici e ricotta di pecora.',
        'mozzarella',
        'ricotta',
        'fiori di zucca',
        'acciughe',
      ),
    ],
  },
  {
    nome: 'Primi',
    dishes: [
      {
        nome: 'Tagliatelle al ragù',
        price: 12,
        descrizione: 'La ricetta di nonna Ines: sfoglia al mattarello e ragù di <b>quattro ore</b>.',
        ingredients: ['pasta fresca', 'ragù', 'parmigiano'],
      },
      {
        nome: 'Tortellini in brodo',
        price: 14,
        descrizione: 'Piccoli come l’unghia del mignolo, in brodo di cappone.',
        ingredients: ['pasta fresca', 'brodo', 'maiale', 'mortadella', 'parmigiano'],
      },
      {
        nome: 'Lasagne verdi',
        price: 12,
        descrizione: 'Sette strati di sfoglia agli spinaci, ragù e besciamella. La crosticina è garantita.',
        ingredients: ['pasta fresca', 'spinaci', 'ragù', 'besciamella', 'parmigiano'],
      },
      {
        nome: 'Tortelloni di ricotta burro e salvia',
        price: 12.5,
        descrizione: 'Ripieni di ricotta di pecora e prezzemolo, burro nocciola e salvia croccante.',
        ingredients: ['pasta fresca', 'ricotta', 'burro', 'salvia', 'parmigiano'],
      },
      {
        nome: 'Spaghetti alle vongole',
        price: 14.5,
        descrizione: 'Vongole veraci di Goro, aglio, prezzemolo e un dito di Pignoletto.',
        ingredients: ['pasta di semola', 'vongole', 'prezzemolo', 'aglio', 'vino bianco'],
      },
      {
        nome: 'Rigatoni alla Norma',
        price: 11,
        descrizione: 'Melanzane fritte, pomodoro, basilico e ricotta.',
        ingredients: ['pasta di semola', 'salsa di pomodoro', 'melanzane', 'ricotta', 'basilico'],
      },
      {
        nome: 'Gnocchi gorgonzola e noci',
        price: 11.5,
        descrizione: 'Gnocchi di patate fatti a mano, morbidi come devono essere.',
        ingredients: ['patate', 'gorgonzola', 'noci', 'farina', 'panna'],
      },
      {
        nome: 'Gramigna alla salsiccia',
        price: 11,
        descrizione: 'Il piatto del mercoledì di ogni bolognese.',
        ingredients: ['pasta fresca', 'salsiccia', 'salsa di pomodoro', 'panna'],
      },
    ],
  },
  {
    nome: 'Secondi',
    dishes: [
      {
        nome: 'Cotoletta alla bolognese',
        price: 17,
        descrizione: 'Vitello impanato, prosciutto di Parma e Parmigiano fuso. Non si discute.',
        ingredients: ['vitello', 'prosciutto crudo', 'parmigiano', 'uova', 'pane'],
      },
      {
        nome: 'Tagliata di manzo',
        price: 19,
        descrizione: 'Controfiletto di Romagnola, rucola e scaglie di Parmigiano.',
        ingredients: ['manzo', 'rucola', 'parmigiano', 'rosmarino', 'olio extravergine'],
      },
      {
        nome: 'Orata al forno',
        price: 18,
        descrizione: 'Intera, con patate, datterini e olive taggiasche. La puliamo noi al tavolo.',
        ingredients: ['orata', 'patate', 'pomodorini', 'olive nere', 'limone'],
      },
      {
        nome: 'Polpette al sugo',
        price: 13,
        descrizione: 'Come la domenica: pane per la scarpetta compreso.',
        ingredients: ['manzo', 'maiale', 'salsa di pomodoro', 'pane', 'parmigiano', 'basilico'],
      },
      {
        nome: 'Pollo alla cacciatora',
        price: 14.5,
        descrizione: 'Pollo ruspante, olive, pomodoro e rosmarino, cotto piano.',
        ingredients: ['pollo', 'salsa di pomodoro', 'olive nere', 'carote', 'rosmarino', 'vino bianco'],
      },
      {
        nome: 'Frittura dell’Adriatico',
        price: 16,
        descrizione: 'Calamari e gamberi, infarinati leggeri e fritti in olio sempre nuovo.',
        ingredients: ['calamari', 'gamberi', 'limone', 'farina'],
      },
      {
        nome: 'Parmigiana di melanzane',
        price: 12,
        descrizione: 'Melanzane fritte, pomodoro, fior di latte e tanto basilico.',
        ingredients: ['melanzane', 'salsa di pomodoro', 'mozzarella', 'parmigiano', 'basilico'],
      },
    ],
  },
  {
    nome: 'Contorni',
    dishes: [
      {
        nome: 'Patate al forno',
        price: 5,
        descrizione: 'Croccanti fuori, con rosmarino e aglio in camicia.',
        ingredients: ['patate', 'rosmarino', 'aglio', 'olio extravergine'],
      },
      {
        nome: 'Patatine fritte',
        price: 4.5,
        descrizione: 'Tagliate a mano e fritte due volte.',
        ingredients: ['patate', 'olio extravergine'],
      },
      {
        nome: 'Verdure alla griglia',
        price: 6.5,
        descrizione: 'Melanzane, zucchine, peperoni e radicchio, con olio e menta.',
        ingredients: ['melanzane', 'zucchine', 'peperoni', 'radicchio'],
      },
      {
        nome: 'Insalata del cortile',
        price: 5.5,
        descrizione: 'Lattuga, datterini, carote e olive. L’aceto è a parte.',
        ingredients: ['lattuga', 'pomodorini', 'carote', 'olive nere'],
      },
      {
        nome: 'Friggione',
        price: 5.5,
        descrizione: 'Cipolla di Medicina e pomodoro, stufati mezza giornata come nel 1886.',
        ingredients: ['cipolla', 'salsa di pomodoro', 'olio extravergine'],
      },
      {
        nome: 'Spinaci al burro',
        price: 5,
        descrizione: 'Spinaci novelli, burro e una nevicata di Parmigiano.',
        ingredients: ['spinaci', 'burro', 'parmigiano'],
      },
    ],
  },
  {
    nome: 'Dolci',
    dishes: [
      {
        nome: 'Tiramisù',
        price: 6,
        descrizione: 'Mascarpone lavorato in giornata, savoiardi della casa e caffè tostato a Bologna.',
        ingredients: ['mascarpone', 'savoiardi', 'caffè', 'cacao', 'uova'],
      },
      {
        nome: 'Panna cotta ai frutti di bosco',
        price: 5.5,
        descrizione: 'Trema appena, come deve.',
        ingredients: ['frutti di bosco', 'panna', 'zucchero', 'menta'],
      },
      {
        nome: 'Zuppa inglese',
        price: 6,
        descrizione: 'Crema gialla, cioccolato e savoiardi bagnati nell’alchermes.',
        ingredients: ['savoiardi', 'uova', 'cioccolato', 'alchermes', 'latte'],
      },
      {
        nome: 'Torta di riso',
        price: 5,
        descrizione: 'Il dolce degli Addobbi: riso, mandorle e scorza di limone.',
        ingredients: ['riso', 'latte', 'mandorle', 'uova', 'zucchero', 'limone'],
      },
      {
        nome: 'Cannoli alla ricotta',
        price: 6,
        descrizione: 'Due, riempiti quando li ordini: la cialda resta croccante.',
        ingredients: ['ricotta', 'farina', 'pistacchi', 'zucchero'],
      },
      {
        nome: 'Gelato della casa',
        price: 5,
        descrizione: 'Mantecato ogni mattina. Due gusti a scelta, e chi ne vuole di più li aggiunge.',
        ingredients: ['latte', 'uova', 'cioccolato', 'pistacchi', 'zucchero'],
      },
      {
        nome: 'Sorbetto al limone',
        price: 4.5,
        descrizione: 'Limoni non trattati, acqua e zucchero. Nient’altro.',
        ingredients: ['limone', 'zucchero', 'menta'],
      },
    ],
  },
  {
    nome: 'Bevande',
    dishes: [
      {
        nome: 'Acqua naturale',
        price: 2.5,
        descrizione: 'Bottiglia in vetro da 75 cl.',
        ingredients: [],
      },
      {
        nome: 'Chinotto',
        price: 3.5,
        descrizione: 'Con chinotti di Savona, poco zucchero e tanto ghiaccio.',
        ingredients: [],
      },
      {
        nome: 'Limonata alla menta',
        price: 4,
        descrizione: 'Spremuta al momento.',
        ingredients: ['limone', 'menta', 'zucchero'],
      },
      {
        nome: 'Birra chiara',
        price: 5,
        descrizione: 'Artigianale, dell’Appennino. Alla spina, 40 cl.',
        ingredients: ['malto'],
      },
      {
        nome: 'Spritz',
        price: 7,
        descrizione: 'Bitter, bollicine e una fetta d’arancia. L’ora giusta è sempre.',
        ingredients: ['vino bianco', 'arancia'],
      },
      {
        nome: 'Sangiovese',
        price: 5,
        descrizione: 'Romagna superiore, al calice.',
        ingredients: ['vino rosso'],
      },
      {
        nome: 'Pignoletto',
        price: 5,
        descrizione: 'Frizzante, dei colli bolognesi, al calice.',
        ingredients: ['vino bianco'],
      },
      {
        nome: 'Caffè',
        price: 1.5,
        descrizione: 'Espresso, corto.',
        ingredients: ['caffè'],
      },
    ],
  },
]

/** Eight categories; the dishes of the first have the ids 101, 102 and so on. Allergens follow from the ingredients. */
export const MENU = CATEGORIES.map(({ nome, dishes }, i) => ({
  id: i + 1,
  nome,
  dishes: dishes.map((recipe, j) => {
    // Turns names into the numbered entries. `Object.keys` lists the pantry in the same order as
    // the `Object.entries` behind `INGREDIENTS`, so a position in one is valid in the other:
    // `salsa di pomodoro` is at index 1 in both and has the id 2. Sorting or filtering
    // `INGREDIENTS` would silently give dishes the wrong ingredients. An unknown name would give
    // index -1, hence undefined, and the next line would throw; the type of the recipes rules that
    // out. Dishes share these objects and do not get copies.
    const ingredients = recipe.ingredients.map(name => INGREDIENTS[Object.keys(PANTRY).indexOf(name)])
    // Goes through `ALLERGENS` and not through the ingredients, so each allergen comes at most
    // once and in the order of that list, whatever the order of the recipe. For the tagliatelle,
    // the fresh pasta brings gluten and eggs, the ragù celery and sulphites, the Parmigiano milk;
    // the result has the ids 1, 3, 5, 7 and 9. An ingredient without `allergens` counts as a no,
    // and a dish without ingredients gets an empty list.
    const allergens = ALLERGENS.filter(({ key }) => ingredients.some(one => one.allergens?.includes(key)))
    // The category gives the hundreds and the dish the rest: the Margherita, first of the second
    // category, is 2 * 100 + 0 + 1 = 201, and the coffee, eighth of the eighth, is 808.
    // `ingredients` has to stand after the spread, because the recipe has a field of that name
    // holding the bare names, and the later one wins.
    return { id: (i + 1) * 100 + j + 1, ...recipe, ingredients, allergens }
  }),
}))
/**
 * Read off the finished menu, so it follows by itself when `MENU` gains or loses a field. Unlike a
 * `Recipe`, it has an id, and its ingredients and allergens are whole objects instead of names.
 */
export type Dish = (typeof MENU)[number]['dishes'][number]

/**
 * The same dish objects as in `MENU`, without the categories, for finding one by its id; a change
 * to a dish shows in both. Going through the map follows the order of the menu. The keys are
 * numbers, so an id that arrives as text has to be converted first: "201" finds nothing. Should
 * two dishes ever have the same id, the later one would replace the earlier without an error.
 */
export const DISHES = new Map(MENU.flatMap(category => category.dishes.map(dish => [dish.id, dish])))
