/*
 * Turns the kitchen's card, menus and stock into what the apps display. `dishOf` finds a dish or
 * refuses; from it `productOf` makes the full view with prices and choices, and `cardOf` the short
 * one for lists. `menuOf`, `choicesOf` and `showcaseOf` gather such cards into menus, parts of a
 * pizza and catalogues. The kitchen is read anew at each call and nothing is kept here, so a
 * change to the card shows at once. Prices leave in euros, while those of menu groups are held in
 * cents.
 */
import { SelforderCatalogStyle } from '../../src/kernel/enums'
import { cents, sameId } from '../../src/kernel/util'
import { euros } from '../common/money'
import type { CatalogueCategory, CatalogueProduct, Product, Showcase, Variation } from '../common/records'
import { type Instance, Refusal } from '../server/registry'
import { COURSES, type FixedMenu, MAIN_DISHES, MENUS_CATEGORY, type MenuGroup } from '../shop/composed'
import { ALLERGENS, type Dish } from '../shop/menu'
import { ALERTS, companionsOf, LABELS, pricesOf, questionsOf, STOCK_LABELS, variationsOf } from '../shop/orderable'
import { type Kitchen, kitchen } from './kitchen'

const ALARM = 5

/** The menu that a test makes long has the dishes of the first thousand again, with their pictures. */
const picture = (url: string, { id }: Dish) => `${url}/shop/dishes/${id % 1000}.webp`

/**
 * The same for every dish and store, so it is built once.
 */
const allergens = ALLERGENS.map(({ id, icon, content }) => ({ id, icon: `fa fa-${icon}`, content }))

const allergenList = (dish: Dish) =>
  dish.allergens.length
    ? `<small><b>Allergeni:</b> ${dish.allergens.map(({ content }) => content.toLowerCase()).join(', ')}</small>`
    : undefined

/**
 * This is the kitchen's own stock object, not a copy: whoever receives it must not change it.
 */
const stockOf = ({ stock }: Kitchen) => ({ stock, labels: STOCK_LABELS })
/**
 * A dish without an entry is not counted and gets no stock fields. One with an entry of 0 does get
 * them, which is why `in` is used and not the value.
 */
const stockFields = ({ id }: Dish, { stock }: Kitchen) =>
  id in stock ? { stockProductId: id, stockLevelAlarmInApp: ALARM } : {}

const dishesOf = ({ menu }: Kitchen) => menu.flatMap(({ dishes }) => dishes)

/**
 * Looks through the whole card, whatever store sells the dish. Gives undefined when it is gone,
 * which the stock check in the cart reads as none left; `dishOf` refuses instead.
 */
export const findDish = (id: unknown, to: Instance) => dishesOf(kitchen(to)).find(one => sameId(one.id, id))

export function dishOf(id: unknown, to: Instance): Dish {
  const dish = findDish(id, to)
  if (!dish) throw new Refusal('Questo piatto non è più nel menù.')
  return dish
}

/** What a dish is chosen for, when it is not ordered by itself. */
export type Within = { composition?: unknown; menuGroupId?: unknown }

/**
 * The same composition can stand under several formats. The first one found counts, so its `parts`
 * have to agree wherever it is repeated.
 */
export const compositionOf = (id: unknown, to: Instance) =>
  kitchen(to)
    .composed.formats.flatMap(({ compositions }) => compositions)
    .find(one => sameId(one.id, id))

/**
 * Groups of all menus are searched together, so a group's id must be unique across menus, not just
 * within its own.
 */
const menuGroups = (to: Instance): MenuGroup[] => kitchen(to).menus.flatMap(({ groups }) => groups)
const groupOf = (id: unknown, to: Instance) => menuGroups(to).find(one => sameId(one.id, id))

/** Half a pizza costs half of a whole one, to the cent. */
const portion = (price: number, parts: number) => euros(Math.round(cents(price) / parts))

/** A part of a dish has its part of every price. */
function portioned(product: Product, parts: number): Product {
  // What is added to half a pizza, or taken off it, counts by half as well. Each amount is rounded
  // by itself: half of 7.50 is 3.75, but half of 7.25 becomes 3.63, and two such halves come to
  // 7.26.
  const variation = (one: Variation): Variation => ({
    ...one,
    prices: one.prices.map(({ format, addPrice, removePrice }) => ({
      format,
      addPrice: portion(addPrice, parts),
      removePrice: portion(removePrice, parts),
    })),
  })
  // Ingredients and addable items are the variations whose prices are divided; the rest passes
  // through as it is. Copies are made throughout, so the whole product keeps its prices.
  const { ingredients, addable } = product.variations
  return {
    ...product,
    prices: product.prices.map(one => ({ ...one, price: portion(one.price, parts) })),
    variations: {
      ...product.variations,
      ingredients: ingredients.map(variation),
      addable: addable.map(category => ({ ...category, items: category.items?.map(variation) })),
    },
  }
}

/** A dish with everything that can be chosen for it, at the price that it has there. */
export function productOf(id: unknown, to: Instance, { composition, menuGroupId }: Within = {}): Product {
  const product = wholeProduct(id, to)
  const group = groupOf(menuGroupId, to)
  // In a menu the group's price replaces that of every format, while additions keep their full
  // price. A group goes before a composition if both are given.
  if (group) return { ...product, prices: product.prices.map(one => ({ ...one, price: euros(group.price) })) }
  const parts = compositionOf(composition, to)?.parts
  // An unknown composition is not refused: the dish then counts as whole.
  return parts ? portioned(product, parts) : product
}

/**
 * The category is worked out from the id, 702 giving 7, so a dish must be numbered within the
 * hundred of its category. Alerts are looked up by name: a dish that is renamed loses its own
 * unless the key changes too.
 */
function wholeProduct(id: unknown, to: Instance): Product {
  const dish = dishOf(id, to)
  const at = kitchen(to)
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

/**
 * Carries the dish's one plain price, where the full view has one for each format. Allergens go as
 * bare ids, to be matched with the list that a showcase sends in `filters`. Labels hang on the
 * dish's name.
 */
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

/** The card of something that is put together from other dishes. */
const composedCard = (id: number, nome: string, descrizione: string, picture: number, { url }: Instance) => ({
  id,
  nome,
  descrizione,
  normalPrice: 0,
  miniatureImageUrl: `${url}/shop/dishes/${picture}.webp`,
})

function pizzaCard(to: Instance): CatalogueProduct {
  // `picture` is the number of an image here and hides the function of that name.
  const { productId, nome, descrizione, picture, category, pluId } = kitchen(to).composed
  const card = composedCard(productId, nome, descrizione, picture, to)
  return { ...card, isComposition: 1, compositionCategory: category, pluId }
}

/** What it costs at least. */
const priceOfMenu = ({ groups }: FixedMenu) =>
  groups.reduce((sum, { mandatory, price }) => sum + (mandatory ? price : 0), 0)

/**
 * The price shown is the sum of the groups that cannot be skipped: with 800 and 300 mandatory and
 * 200 optional, it is 11.00. It has to come after the spread, which brings a price of 0.
 */
const menusCategory = (to: Instance): CatalogueCategory => ({
  ...MENUS_CATEGORY,
  products: kitchen(to).menus.map(menu => ({
    ...composedCard(menu.productId, menu.nome, menu.descrizione, menu.picture, to),
    normalPrice: euros(priceOfMenu(menu)),
    isMenuActivator: 1,
    menuId: menu.id,
    menu: { type: menu.type },
  })),
})

/** A menu with the dishes that can be chosen for it. What has been taken off the card is in no menu either. */
export function menuOf(id: unknown, to: Instance) {
  const { menus, menu: card } = kitchen(to)
  const found = menus.find(one => sameId(one.id, id))
  if (!found) throw new Refusal('Questo menù non c’è più.')
  // Built from the card, so an id that is no longer on it finds nothing and `flatMap` drops it
  // without leaving a gap. A group's own price is not sent along; `productOf` applies it when a
  // dish is opened with its `menuGroupId`.
  const dishes = new Map(card.flatMap(({ dishes }) => dishes.map(dish => [dish.id, dish])))
  const { type, nome: description, maxDishesNumber, groups } = found
  return {
    ...{ id: found.id, type, description, maxDishesNumber },
    groups: groups.map(({ price, dishes: ids, ...group }) => ({
      ...group,
      products: ids.flatMap(id => dishes.get(id) ?? []).map(dish => cardOf(dish, to)),
    })),
  }
}

export function compositionsOf(pluId: unknown, to: Instance) {
  const { composed } = kitchen(to)
  if (!sameId(pluId, composed.pluId)) throw new Refusal('Questa pizza non c’è più.')
  // A composition that several formats share is listed once: of the ids 1, 2, 1 the last finds its
  // first match at index 0, not at its own 2, and falls out.
  const all = composed.formats.flatMap(({ compositions }) => compositions)
  return {
    formats: composed.formats,
    compositions: all.filter((one, i) => all.findIndex(({ id }) => id === one.id) === i),
  }
}

/** The dishes that one part of something larger can be, each with the price that it has there. */
export function choicesOf(id: unknown, { formatId, compositionId }: Record<string, unknown>, to: Instance) {
  const { menu, composed } = kitchen(to)
  const isComposed = sameId(id, composed.category.id)
  // The composed pizza draws on several categories of the card at once, any other id on the one
  // that bears it.
  const from = menu.filter(one => (isComposed ? composed.from.includes(one.id) : sameId(one.id, id)))
  // Also makes sure that `from[0]` exists below.
  if (!from.length) throw new Refusal('Questi piatti non ci sono più.')
  return {
    ...(isComposed ? composed.category : { id: from[0].id, nome: from[0].nome }),
    products: from
      .flatMap(({ dishes }) => dishes)
      .map(dish => {
        // The full product is built for each dish because its prices are already divided there: a
        // pizza of 7.50 costs 3.75 as one of two parts.
        const { prices } = productOf(dish.id, to, { composition: compositionId })
        // A dish without the wanted format, or a call that names none, falls back to the first
        // price.
        const { price } = prices.find(({ format }) => sameId(format, formatId)) ?? prices[0]
        return { ...cardOf(dish, to), compositionPrice: price }
      }),
  }
}

export const coursesOf = (to: Instance) => {
  const { menu } = kitchen(to)
  // A course is offered as long as the category with its id is on the card.
  return COURSES.filter(({ id }) => menu.some(one => one.id === id))
}

/**
 * Compared letter by letter with the names of the categories, so renaming one of them takes the
 * lunch catalogue away.
 */
const LUNCH = ['Primi', 'Contorni', 'Dolci', 'Bevande']

/** A store's catalogues. The first goes by the store's id; where there is pasta, another is for the lunch break. */
function showcasesOf({ menu }: Kitchen, store: { id: number; categories: number[] }) {
  const all = menu.filter(({ id }) => store.categories.includes(id))
  const lunch = all.filter(({ nome }) => LUNCH.includes(nome))
  // The whole menu has to stay first and bear the bare store id: `showcaseOf` recognises it by its
  // place and finds the store by that id.
  const showcases = [{ id: String(store.id), description: 'Il menù', categories: all }]
  // All four lunch categories must be there. With three of them the store has its whole menu
  // alone, and the catalogue by categories is missing too.
  if (lunch.length === LUNCH.length)
    showcases.push(
      { id: `${store.id}-pranzo`, description: 'Pausa pranzo', categories: lunch },
      { id: `${store.id}${TREE}`, description: 'Per categorie', categories: all },
    )
  return showcases
}

/**
 * This ending is also how `showcaseOf` knows that a catalogue has to be shown as a tree.
 */
const TREE = '-categorie'
/** The first level of the catalogue that is walked category by category. */
const BRANCHES = [
  { id: 31, nome: 'Per cominciare', of: [1] },
  { id: 32, nome: 'Pizze', of: [2, 3] },
  { id: 33, nome: 'Dalla cucina', of: [4, 5, 6] },
  { id: 34, nome: 'Dolci e bevande', of: [7, 8] },
]

/** Categories with their dishes, under others that only lead to them. */
function treeOf(leaves: CatalogueCategory[], url: string): CatalogueCategory[] {
  const pictured = leaves.map(leaf => {
    // Category 2 shows the picture of dish 201, so the first number of each hundred needs an
    // image.
    const first = `${url}/shop/dishes/${Number(leaf.id) * 100 + 1}.webp`
    return { ...leaf, image: first, hasProducts: true }
  })
  // A category that no branch names would be missing from the tree, so a new one has to be entered
  // in `BRANCHES`.
  return BRANCHES.flatMap(({ id, nome, of }): CatalogueCategory[] => {
    const categories = pictured.filter(leaf => of.includes(Number(leaf.id)))
    // A branch with a single category would be a needless step, so that category takes its place;
    // one with none disappears.
    if (categories.length < 2) return categories
    return [{ id, nome, image: categories[0].image, products: [], categories }]
  })
}

/** What those see who only try a kiosk out. */
const TRIED_OUT: Record<string, string> = { 15: '1-totem' }

/** The whole menu of a store with the pictures that a kiosk shows. */
function kioskShowcase(store: string, to: Instance): Showcase {
  // With the ending taken off, the id is that of an ordinary catalogue, and a kiosk differs from
  // the app by its pictures alone.
  const showcase = showcaseOf(store, to)
  const withPictures = (category: CatalogueCategory): CatalogueCategory => {
    const products = category.products.map(product => ({ ...product, totemImageUrl: product.miniatureImageUrl }))
    // A category borrows the picture of its first dish, and has none if it is empty.
    return { ...category, products, totemImageUrl: products[0]?.totemImageUrl }
  }
  return { ...showcase, categorie: showcase.categorie.map(withPictures) }
}

export function showcaseOf(id: unknown, to: Instance, onlyMainDishes = false): Showcase {
  // Id 15 first becomes `1-totem`, from which `1` is left. Each pass takes an ending off, so the
  // two functions do not call each other for ever.
  const kioskStore = /^(.+)-totem$/.exec(TRIED_OUT[String(id)] ?? String(id))?.[1]
  if (kioskStore) return kioskShowcase(kioskStore, to)
  const at = kitchen(to)
  // Keeps all catalogues of the store that has the wanted one, since the answer lists them for
  // switching.
  const showcases = at.stores.map(store => showcasesOf(at, store)).find(all => all.some(one => one.id === String(id)))
  const showcase = showcases?.find(one => one.id === String(id))
  if (!showcase) throw new Refusal('Questo menù non c’è più.')
  const shown = showcase.categories.filter(category => !onlyMainDishes || MAIN_DISHES.includes(category.id))
  // A companion is suggested only if this very selection has it: the lunch catalogue proposes no
  // pizza. That also means `dishOf` below finds every one of them.
  const offered = new Set(shown.flatMap(({ dishes }) => dishes.map(dish => dish.id)))
  const isTree = showcase.id.endsWith(TREE)
  const categories: CatalogueCategory[] = shown.map(({ id, nome, dishes }) => ({
    id,
    nome,
    products: dishes.map(dish => ({
      ...cardOf(dish, to),
      crossSellingProducts: companionsOf(dish)
        .filter(companion => offered.has(companion))
        .map(companion => cardOf(dishOf(companion, to), to)),
    })),
  }))
  // The composed pizza and the menus belong to the full menu, not to lunch, the tree or a choice
  // of main dishes.
  const isWhole = showcase === showcases?.[0] && !onlyMainDishes
  if (isWhole) {
    // The pizza goes behind the dishes of the first category it is made from. A store without that
    // category does not get it.
    categories.find(one => one.id === at.composed.from[0])?.products.push(pizzaCard(to))
    const store = at.stores.find(one => String(one.id) === showcase.id)
    // The menus are no category of the card, so the store's own list has to say whether it sells
    // them.
    if (store?.categories.includes(MENUS_CATEGORY.id)) categories.push(menusCategory(to))
  }
  return {
    id: showcase.id,
    nome: showcase.description,
    style: isTree ? SelforderCatalogStyle.multiPages : SelforderCatalogStyle.singlePage,
    showcases: showcases?.map(({ id, description }) => ({ id, description })),
    categorie: isTree ? treeOf(categories, to.url) : categories,
    goBackOnProductAdd: isTree ? 1 : 0,
    filters: { allergens },
    stockAvailability: stockOf(at),
  }
}
