/*
 * Turns the kitchen's menu into what the app shows: a full product when one dish is opened, and
 * shorter cards when a whole catalogue is listed. Both read the kitchen on every call, so a change
 * to its menu or stock shows in the next answer. Ids may come as text or numbers, and an unknown
 * one ends in a Refusal with a sentence for the customer.
 */
import type { CatalogueProduct, Product, Showcase } from '../src/cart/types'
import { SelforderCatalogStyle } from '../src/kernel/enums'
import { sameId } from '../src/kernel/util'
import { type Kitchen, kitchen } from './kitchen'
import { type Instance, Refusal } from './registry'
import { ALLERGENS, type Dish } from './shop/menu'
import { ALERTS, companionsOf, LABELS, pricesOf, questionsOf, STOCK_LABELS, variationsOf } from './shop/orderable'

const ALARM = 5

/** The menu that a test makes long has the dishes of the first thousand again, with their pictures. */
const picture = (url: string, { id }: Dish) => `${url}/shop/dishes/${id % 1000}.webp`

const allergens = ALLERGENS.map(({ id, icon, content }) => ({ id, icon: `fa fa-${icon}`, content }))

/**
 * Undefined without allergens, so the JSON answer has no such field at all.
 */
const allergenList = (dish: Dish) =>
  dish.allergens.length
    ? `<small><b>Allergeni:</b> ${dish.allergens.map(({ content }) => content.toLowerCase()).join(', ')}</small>`
    : undefined

const stockOf = ({ stock }: Kitchen) => ({ stock, labels: STOCK_LABELS })
/**
 * Tests for the key, not the number: a dish with 0 left is still counted and gets these fields,
 * while one without an entry is unlimited.
 */
const stockFields = ({ id }: Dish, { stock }: Kitchen) =>
  id in stock ? { stockProductId: id, stockLevelAlarmInApp: ALARM } : {}

const dishesOf = ({ menu }: Kitchen) => menu.flatMap(({ dishes }) => dishes)

export function dishOf(id: unknown, to: Instance): Dish {
  const dish = dishesOf(kitchen(to)).find(one => sameId(one.id, id))
  if (!dish) throw new Refusal('Questo piatto non è più nel menù.')
  return dish
}

/** A dish with everything that can be chosen for it. */
export function productOf(id: unknown, to: Instance): Product {
  const dish = dishOf(id, to)
  const at = kitchen(to)
  // The category is the hundreds of the id, so 702 gives 7. The cart compares it with the store's
  // categories, so a dish numbered outside its category's hundred would be refused there.
  return {
    id: dish.id,
    nome: dish.nome,
    descrizione: dish.descrizione,
    image: picture(to.url, dish),
    prices: pricesOf(dish),
    variations: variationsOf(dish, to.url),
    variationGroups: questionsOf(dish),
    filters: { allergens },
    allergenList: allergenList(dish),
    addToCartAlert: ALERTS[dish.nome],
    stockAvailability: stockOf(at),
    ...stockFields(dish, at),
    repartoId: 1,
    aliquotaIva: 10,
    categoriaId: Math.floor(dish.id / 100),
    codice: `T${dish.id}`,
  }
}

const cardOf = (dish: Dish, to: Instance): CatalogueProduct => ({
  id: dish.id,
  nome: dish.nome,
  descrizione: dish.descrizione,
  normalPrice: dish.price,
  miniatureImageUrl: picture(to.url, dish),
  ...(LABELS[dish.nome] && { labels: [LABELS[dish.nome]] }),
  allergenList: allergenList(dish),
  allergens: dish.allergens.map(({ id }) => id),
  variationGroups: questionsOf(dish),
  ...stockFields(dish, kitchen(to)),
})

/**
 * These must match the names in the menu exactly, or no lunch catalogue appears.
 */
const LUNCH = ['Primi', 'Contorni', 'Dolci', 'Bevande']

/** A store's catalogues. The first goes by the store's id; where there is pasta, another is for the lunch break. */
function showcasesOf({ menu }: Kitchen, store: { id: number; categories: number[] }) {
  const all = menu.filter(({ id }) => store.categories.includes(id))
  const lunch = all.filter(({ nome }) => LUNCH.includes(nome))
  const showcases = [{ id: String(store.id), description: 'Il menù', categories: all }]
  // Only a store with all four gets a lunch catalogue: one lacking Primi finds three and keeps
  // just its full menu.
  if (lunch.length === LUNCH.length)
    showcases.push({ id: `${store.id}-pranzo`, description: 'Pausa pranzo', categories: lunch })
  return showcases
}

export function showcaseOf(id: unknown, to: Instance): Showcase {
  const at = kitchen(to)
  // Finds the store by any of its catalogues and keeps them all, so that asking for "1-pranzo"
  // also lists "1" to switch to.
  const showcases = at.stores.map(store => showcasesOf(at, store)).find(all => all.some(one => one.id === String(id)))
  const showcase = showcases?.find(one => one.id === String(id))
  if (!showcase) throw new Refusal('Questo menù non c’è più.')
  // Suggestions are limited to this catalogue, so the lunch menu proposes nothing from outside it.
  // The ids come from the current menu, so dishOf finds each of them. Suggested dishes are plain
  // cards without suggestions of their own, which ends the nesting there.
  const offered = new Set(showcase.categories.flatMap(({ dishes }) => dishes.map(dish => dish.id)))
  return {
    id: showcase.id,
    nome: showcase.description,
    style: SelforderCatalogStyle.singlePage,
    showcases: showcases?.map(({ id, description }) => ({ id, description })),
    categorie: showcase.categories.map(({ id, nome, dishes }) => ({
      id,
      nome,
      products: dishes.map(dish => ({
        ...cardOf(dish, to),
        crossSellingProducts: companionsOf(dish)
          .filter(companion => offered.has(companion))
          .map(companion => cardOf(dishOf(companion, to), to)),
      })),
    })),
    filters: { allergens },
    stockAvailability: stockOf(at),
  }
}
