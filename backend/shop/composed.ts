import { MenuType } from '../../src/kernel/enums'
import { FORMATS } from './orderable'

/** What is put together from other dishes. All money is in cents. */

/** The category of the menus at a fixed price. */
export const MENUS_CATEGORY = { id: 9, nome: 'Menù a prezzo fisso' }

export type MenuGroup = {
  id: number
  description: string
  mandatory?: boolean
  maxDishesNumber?: number
  /** Of each of its dishes, as long as nothing is added. */
  price: number
  dishes: number[]
}
export type FixedMenu = {
  id: number
  /** Its card in the catalogue, with the picture of one of its dishes. */
  productId: number
  picture: number
  type: number
  nome: string
  descrizione: string
  maxDishesNumber?: number
  groups: MenuGroup[]
}

export const MENUS: FixedMenu[] = [
  {
    id: 1,
    productId: 901,
    picture: 401,
    type: MenuType.singleChoice,
    nome: 'Menù della nonna',
    descrizione: 'Un primo e un secondo a 20 euro. Per il dolce, altri 4.',
    groups: [
      { id: 11, description: 'un primo', mandatory: true, price: 900, dishes: [401, 402, 403, 406] },
      { id: 12, description: 'un secondo', mandatory: true, price: 1100, dishes: [501, 502, 504, 505] },
      { id: 13, description: 'un dolce (+4 €)', price: 400, dishes: [701, 702, 703] },
    ],
  },
  {
    id: 2,
    productId: 902,
    picture: 102,
    type: MenuType.multpleChoices,
    nome: 'Aperitivo da dividere',
    descrizione: 'Ogni piatto 6 euro, ogni bicchiere 4: componetelo insieme, fino a otto.',
    maxDishesNumber: 8,
    groups: [
      { id: 21, description: 'Da mangiare', maxDishesNumber: 5, price: 600, dishes: [101, 103, 104, 108] },
      { id: 22, description: 'Da bere', maxDishesNumber: 5, price: 400, dishes: [804, 805, 806, 807] },
    ],
  },
]

/** A pizza of several tastes, each on its part. */
export const COMPOSED = {
  productId: 290,
  picture: 205,
  nome: 'Pizza a più gusti',
  descrizione: 'Non sai quale? Prendile tutte e due: metà e metà, e sulla maxi anche in tre. Da 7,50 euro.',
  /** By this number the till knows it. */
  pluId: 20,
  category: { id: 20, nome: 'Gusti' },
  from: [2, 3],
  formats: FORMATS.map(({ id, name }) => ({
    id,
    name,
    compositions: [
      { id: 2, description: 'Due gusti', parts: 2, basePortionId: 2 },
      { id: 3, description: 'Tre gusti', parts: 3, basePortionId: 3 },
    ].slice(0, id),
  })),
}

/** What comes after a dish that begins a menu: categories of the catalogue, in their order. */
export const COURSES = [
  { id: 6, description: 'Scegli il contorno' },
  { id: 8, description: 'E da bere?' },
]
/** The categories of dishes that can begin one. */
export const MAIN_DISHES = [4, 5]
