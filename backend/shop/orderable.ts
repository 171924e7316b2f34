/*
 * Turns a dish of the menu into what a customer can pick for it: formats with their prices,
 * ingredients to leave out, groups of things to add and questions to answer first. The tables hold
 * prices and limits; `variationsOf` picks from them by the id range or the exact name of the dish
 * and has each entry priced once per format. QUESTIONS feeds both `questionsOf` and the groups of
 * `variationsOf`, so an answer has the same id in both. No function writes to the tables, so the
 * order of calls doesn't matter. The rest is plain data on companions, stock, labels, payments and
 * opening hours.
 */
import { VariationType } from '../../src/kernel/enums'
import type { MandatoryGroup, Variation, VariationCategory } from '../common/records'
import { ALLERGENS, type Dish, INGREDIENTS } from './menu'

/** What can be chosen for the dishes of the menu, and what it costs. */

const NORMAL = 1
const MAXI = 2
export const FORMATS = [
  { id: NORMAL, name: 'Normale' },
  { id: MAXI, name: 'Maxi' },
]

/** Prices that a hand would write: in steps of half a euro. */
const maxi = (price: number) => Math.round(price * 1.5 * 2) / 2

/** What more of an ingredient costs. */
const EXTRA: Record<string, number> = {
  funghi: 1,
  rucola: 1,
  cipolla: 0.5,
  peperoni: 1,
  zucchine: 1,
  melanzane: 1,
  'olive nere': 1,
  pomodorini: 1,
  friarielli: 1.5,
  patate: 1,
  mozzarella: 1.5,
  bufala: 2.5,
  gorgonzola: 1.5,
  parmigiano: 1.5,
  burrata: 3,
  squacquerone: 2,
  'prosciutto cotto': 2,
  'prosciutto crudo': 2.5,
  'salame piccante': 1.5,
  speck: 2,
  mortadella: 2,
  salsiccia: 2,
  acciughe: 1.5,
  tonno: 2,
}

/** Who leaves these out pays less. */
const SPARED: Record<string, number> = { bufala: -1, burrata: -1.5, 'prosciutto crudo': -1 }

/** What goes onto a dish at the end, and can stay away from it. On a pizza that is everything. */
const PUT_ON_TOP = [
  'parmigiano',
  'basilico',
  'rucola',
  'capperi',
  'prezzemolo',
  'aglio',
  'rosmarino',
  'salvia',
  'limone',
  'noci',
  'olive nere',
  'pomodorini',
  'carote',
  'acciughe',
]
/** In the oven since the morning. */
const BAKED = ['Lasagne verdi', 'Parmigiana di melanzane']

type Config = VariationCategory['config']
/**
 * Without a `price` each name is charged by EXTRA, so it must have an entry there. `inQuantity` is
 * how many of one item can be taken, whereas `config` limits the group and is only passed on:
 * prices are listed in full even where some are free.
 */
type Choice = { id: number; description: string; config?: Config; names: string[]; price?: number; inQuantity?: number }

const ON_PIZZA: Choice[] = [
  {
    id: 1,
    description: 'Verdure',
    names: [
      'funghi',
      'rucola',
      'cipolla',
      'peperoni',
      'zucchine',
      'melanzane',
      'olive nere',
      'pomodorini',
      'friarielli',
      'patate',
    ],
  },
  {
    id: 2,
    description: 'Formaggi',
    config: { maximumNumber: 3 },
    names: ['mozzarella', 'bufala', 'gorgonzola', 'parmigiano', 'burrata', 'squacquerone'],
  },
  {
    id: 3,
    description: 'Salumi e pesce',
    config: { maximumNumber: 3 },
    names: [
      'prosciutto cotto',
      'prosciutto crudo',
      'salame piccante',
      'speck',
      'mortadella',
      'salsiccia',
      'acciughe',
      'tonno',
    ],
  },
]

const ON_PASTA: Choice[] = [
  {
    id: 4,
    description: 'Per finire',
    config: { maximumFreeNumber: 1 },
    names: ['parmigiano', 'peperoncino', 'olio extravergine'],
    price: 0.5,
  },
]

const SAUCES: Choice[] = [
  {
    id: 5,
    description: 'Salse',
    config: { maximumNumber: 6, maximumFreeNumber: 1 },
    names: ['ketchup', 'maionese', 'senape'],
    price: 0.5,
    inQuantity: 3,
  },
]

const SCOOPS: Choice[] = [
  {
    id: 6,
    description: 'Gusti',
    config: { minimumNumber: 1, maximumNumber: 4, maximumFreeNumber: 2 },
    names: ['crema', 'cioccolato', 'pistacchi', 'fragola'],
    price: 1,
  },
]

/**
 * Looked up by the exact name, down to the curly apostrophe, and only for dishes that are neither
 * pizza nor pasta. A dish that isn't found here gets no groups of its own.
 */
const CHOICES: Record<string, Choice[]> = {
  'Gelato della casa': SCOOPS,
  'Patatine fritte': SAUCES,
  'Olive ascolane': SAUCES,
  'Frittura dell’Adriatico': SAUCES,
}

/**
 * Shares its numbers with the groups above and the ids in QUESTIONS, so a new group needs one that
 * none of them uses.
 */
const DOUGH = 7
/**
 * The last part is laid over the finished variation. The filled crust is priced for both formats,
 * 2 and 3 euros, and it is `formatAvailability` that ties it to the maxi; it takes the format as a
 * string.
 */
const DOUGHS: [id: number, nome: string, price: number, more: Partial<Variation>][] = [
  [521, 'Integrale', 1, { description: 'Macinata a pietra, 48 ore di lievitazione' }],
  [522, 'Ai cereali', 1, { description: 'Farro, avena e semi di girasole' }],
  [
    523,
    'Cornicione ripieno',
    2,
    { description: 'Di ricotta, solo sulla maxi', allergens: [5], formatAvailability: [String(MAXI)] },
  ],
]

/** Has to be confirmed before the dish goes into the cart. */
export const ALERTS: Record<string, string> = {
  'Orata al forno': 'L’orata la cuociamo intera e al momento: ci vuole mezz’ora. La aspetti?',
}

/** Has to be answered before the dish is opened. `0` is how it comes by itself. */
const QUESTIONS: Record<
  string,
  { id: number; category: string; description: string; answers: [id: number, nome: string, price: number][] }
> = {
  'Tagliata di manzo': {
    id: 21,
    category: 'Cottura',
    description: 'Come la vuoi?',
    answers: [
      [501, 'Al sangue', 0],
      [502, 'Media', 0],
      [503, 'Ben cotta', 0],
    ],
  },
  Caffè: {
    id: 22,
    category: 'Come lo facciamo',
    description: 'Come lo bevi?',
    answers: [
      [0, 'Espresso', 0],
      [511, 'Macchiato', 0.2],
      [512, 'Decaffeinato', 0.3],
    ],
  },
}

const capital = (text: string) => text[0].toUpperCase() + text.slice(1)

/**
 * The hundreds of an id are the category, so pizzas fill two of them, 2 and 3. The bounds
 * themselves belong to neither.
 */
const isPizza = ({ id }: Dish) => id > 200 && id < 400
const isPasta = ({ id }: Dish) => id > 400 && id < 500
/**
 * Beyond pizza, an ingredient has to be in PUT_ON_TOP, on a dish with an id below 700 that isn't
 * BAKED: there even the parmigiano is already cooked in.
 */
const canBeLeftOut = (dish: Dish, name: string) =>
  isPizza(dish) || (dish.id < 700 && PUT_ON_TOP.includes(name) && !BAKED.includes(dish.nome))

/**
 * Dishes without formats get the single format -1. It isn't in FORMATS, so `pricesOf` leaves their
 * `formatDescription` undefined.
 */
const formatsOf = (dish: Dish) => (isPizza(dish) ? [NORMAL, MAXI] : [-1])
/**
 * Also used for surcharges and reductions. An extra of 2.5 becomes 3.75 and then 4 on a maxi.
 * Halves round upwards, for negative amounts too: leaving out burrata goes from -1.5 to -2.25 and
 * then to -2.
 */
const scaled = (format: number, price: number) => (format === MAXI ? maxi(price) : price)

export const pricesOf = (dish: Dish) =>
  formatsOf(dish).map(format => ({
    format,
    price: scaled(format, dish.price),
    formatDescription: FORMATS.find(({ id }) => id === format)?.name,
  }))

/**
 * `more` comes last, so that callers can replace the type and the texts set here. For bufala on a
 * pizza this gives +2.5 and -1 on the normal format, +4 and -1.5 on the maxi.
 */
function variation(dish: Dish, name: string, url: string, addPrice: number, more: Partial<Variation>): Variation {
  // The cast hides that `find` may return nothing. Every name in the tables above and on a dish
  // must exist in INGREDIENTS, or taking it apart throws.
  const { id, description, allergens } = INGREDIENTS.find(one => one.name === name) as (typeof INGREDIENTS)[number]
  return {
    id,
    nome: capital(name),
    description,
    imageUrl: `${url}/shop/ingredients/${id}.webp`,
    type: VariationType.boolean,
    prices: formatsOf(dish).map(format => ({
      format,
      addPrice: scaled(format, addPrice),
      removePrice: scaled(format, SPARED[name] ?? 0),
    })),
    allergens: allergenIds(allergens),
    plusText: '+',
    minusText: '−',
    ...more,
  }
}

/**
 * For doughs and answers, which are not in INGREDIENTS and so have neither picture nor allergens
 * of their own. Leaving them out again gives nothing back.
 */
const pictureless = (dish: Dish, variazioneGruppoId: number, id: number, nome: string, price: number): Variation => ({
  id,
  nome,
  type: VariationType.boolean,
  variazioneGruppoId,
  prices: formatsOf(dish).map(format => ({ format, addPrice: scaled(format, price), removePrice: 0 })),
  plusText: '',
})

/**
 * The ids come in the order of ALLERGENS, not in that of the keys. No keys give an empty list.
 */
const allergenIds = (keys: readonly string[] = []) =>
  ALLERGENS.filter(({ key }) => keys.includes(key)).map(({ id }) => id)

/** The question's answers, where the customer finds her own and can still change it. */
const asked = (dish: Dish): VariationCategory[] => {
  const question = QUESTIONS[dish.nome]
  if (!question) return []
  // Answer 0 is dropped, as it stands for choosing nothing.
  const items = question.answers
    .filter(([id]) => id)
    .map(([id, answer, price]) => pictureless(dish, question.id, id, answer, price))
  // The tagliata keeps 3 of 3 answers, so one must be chosen. Coffee keeps 2 of 3, since the
  // espresso was dropped, and the minimum is 0.
  return [
    {
      id: question.id,
      description: question.category,
      // Who can have the dish as it is needs no answer.
      config: {
        minimumNumber: Number(items.length === question.answers.length),
        maximumNumber: 1,
        showTitleInApp: true,
      },
      items,
    },
  ]
}

const dough = (dish: Dish): VariationCategory => ({
  id: DOUGH,
  description: 'Impasto',
  config: { maximumNumber: 1, showTitleInApp: true },
  items: DOUGHS.map(([id, nome, price, more]) => ({ ...pictureless(dish, DOUGH, id, nome, price), ...more })),
})

export function variationsOf(dish: Dish, url: string) {
  // All the names, including the first, which can't be removed. What is already on the dish is not
  // offered again below: on a pizza its own entry offers the extra portion, provided EXTRA has a
  // price. The scoops are the exception, because there the flavours of the dish are the choice
  // itself.
  const names = dish.ingredients.map(({ name }) => name as string)
  // The scoops are recognised further down by comparing with SCOOPS itself, so CHOICES has to hold
  // that very array and not a copy.
  const choices = isPizza(dish) ? ON_PIZZA : isPasta(dish) ? ON_PASTA : (CHOICES[dish.nome] ?? [])
  return {
    // The first one makes the dish: a pizza is nothing without its dough.
    ingredients: names
      .slice(1)
      .filter(name => canBeLeftOut(dish, name))
      .map(name =>
        variation(dish, name, url, EXTRA[name] ?? 0, {
          isRemovable: true,
          isAddable: isPizza(dish) && name in EXTRA,
          plusText: 'extra',
        }),
      ),
    addable: [
      ...asked(dish),
      ...(isPizza(dish) ? [dough(dish)] : []),
      ...choices.map(({ id, description, config, names: all, price, inQuantity }) => ({
        id,
        description,
        config: { showTitleInApp: true, ...config },
        items: all
          .filter(name => !names.includes(name) || choices === SCOOPS)
          .map(name =>
            variation(dish, name, url, price ?? EXTRA[name], {
              variazioneGruppoId: id,
              ...(inQuantity && { type: VariationType.addableInQuantity, maxQuantity: inQuantity }),
              ...((inQuantity || choices === SCOOPS) && { plusText: '' }),
            }),
          ),
      })),
    ],
    addLabel: 'extra',
  }
}

export function questionsOf({ nome }: Dish): MandatoryGroup[] {
  const question = QUESTIONS[nome]
  if (!question) return []
  // Here the price is a single number, not one per format. Only id 0 counts as `isIngredient`: the
  // espresso, not the macchiato.
  const variations = question.answers.map(([id, answer, addPrice]) => ({
    id,
    nome: answer,
    addPrice,
    isIngredient: !id,
  }))
  return [{ id: question.id, description: question.description, variations }]
}

/** What goes well with a dish, by its category: the ids of other dishes. */
const COMPANIONS: Record<number, number[]> = {
  1: [805, 807],
  2: [804, 802, 602],
  3: [804, 807, 602],
  4: [806, 807],
  5: [806, 601, 604],
  7: [808],
}
/**
 * Dish 703 falls into category 7 and gets 808. Categories without a row, such as 8, get an empty
 * list.
 */
export const companionsOf = ({ id }: Dish) => COMPANIONS[Math.floor(id / 100)] ?? []

/** How many are left today of what the kitchen has made in advance. Everything else is made as long as there is flour. */
export const LEFT: Record<number, number> = { 703: 1, 704: 0, 705: 4 }
/**
 * LEFT has a case for each: 704 with 0, 703 with 1 and 705 with 4. A dish with 0 is sold out,
 * while one missing from LEFT has no limit, so the two must not be confused. The placeholder stays
 * in the text for whoever shows it.
 */
export const STOCK_LABELS = [
  { selforder_code: 1, content: 'Esaurito', color: '#6b5d52', text_color: '#ffffff', icon: 'fa fa-ban' },
  { selforder_code: 2, content: 'Ultimo pezzo', color: '#b52d1c', text_color: '#ffffff', icon: 'fa fa-fire' },
  {
    selforder_code: 3,
    content: 'Ancora {{quantita}}',
    color: '#f0b840',
    text_color: '#33231b',
    icon: 'fa fa-hourglass-half',
  },
]

/** Shown on the card of a dish. */
export const LABELS: Record<string, { content: string; color: string; text_color: string; icon: string }> = {
  Diavola: { content: 'Piccante', color: '#b52d1c', text_color: '#ffffff', icon: 'fa fa-fire' },
  'Tagliatelle al ragù': { content: 'Dal 1987', color: '#1d2943', text_color: '#fff3dc', icon: 'fa fa-heart' },
  Marinara: { content: 'Vegana', color: '#3d6a34', text_color: '#ffffff', icon: 'fa fa-leaf' },
  Ortolana: { content: 'Vegetariana', color: '#3d6a34', text_color: '#ffffff', icon: 'fa fa-leaf' },
}

export const CASH = 1
export const ONLINE = 2
export const PAYMENTS = [
  { id: CASH, description: 'Contanti', askForCashInfo: 1 },
  { id: ONLINE, description: 'Carta o app di pagamento' },
]

/**
 * Typed as pairs, because a plain array of strings would not fit into Hours.
 */
const EVENING: [string, string] = ['18:30', '23:30']
const LUNCH: [string, string] = ['12:00', '15:00']
const ALL_DAY: [string, string] = ['11:30', '21:30']

/**
 * The spans of one day, the earlier first. An empty list means closed: the second store has one at
 * index 1, which is Monday.
 */
export type Hours = [from: string, to: string][]

/** Where people order, with the hours of every weekday from Sunday on. The ids are those of the shop's points of sale. */
export const STORES: { id: number; hours: Hours[]; categories: number[] }[] = [
  {
    id: 1,
    hours: [[LUNCH, EVENING], [EVENING], [EVENING], [EVENING], [LUNCH, EVENING], [LUNCH, EVENING], [LUNCH, EVENING]],
    categories: [1, 2, 3, 4, 5, 6, 7, 8, 9],
  },
  {
    id: 2,
    hours: [[ALL_DAY], [], [ALL_DAY], [ALL_DAY], [ALL_DAY], [ALL_DAY], [ALL_DAY]],
    categories: [2, 3, 6, 8],
  },
]
