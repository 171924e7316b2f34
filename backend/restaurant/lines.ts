/*
 * Turns what an app has sent, or what a cart already holds, into lines priced from the shop's own
 * catalogue. `priced` chooses between a fixed menu, a main dish with courses, a composed dish and
 * a single dish, and each of these paths ends in `priceDetail`, which looks the dish up and has it
 * priced. Sums are kept in cents until `euros` writes them into a line. A choice that does not fit
 * throws a `Refusal`, and neither the cart nor the kitchen is changed here. `dishesOf` goes the
 * other way, from a finished line to the dishes behind it.
 */
import { MenuType } from '../../src/kernel/enums'
import { cents, sameId } from '../../src/kernel/util'
import { euros, MOST } from '../common/money'
import type { CartDetail, CartItem, CartLine, CartVariation, Id } from '../common/records'
import { type Instance, Refusal } from '../server/registry'
import { nameOf } from '../server/stores'
import { MENUS_CATEGORY } from '../shop/composed'
import { FORMATS } from '../shop/orderable'
import { compositionOf, menuOf, productOf, type Within } from './catalogue'
import { kitchen, type StoredCart } from './kitchen'
import { priceDish } from './prices'

type Line = Omit<CartItem, 'id' | 'uuid'>
type Place = Pick<StoredCart, 'storeId'>

/** Whatever was sent, it can be read as records. */
export const asRecords = (value: unknown) => Object.values(Object(value)).map(Object)

/**
 * Cuts off decimals before it checks the range, so 2.9 counts as 2 and 0.5 is refused as 0. The
 * condition is negated as a whole because a missing or unreadable quantity becomes NaN, which
 * fails both comparisons and so is refused too.
 */
export function countOf(quantity: unknown, name: string) {
  const count = Math.trunc(Number(quantity))
  if (!(count >= 1 && count <= MOST)) throw new Refusal(`${name}: puoi ordinarne da 1 a ${MOST}.`)
  return count
}

/**
 * A store that is not in the list makes nothing, so an unknown `storeId` gives false.
 */
const isMadeAt = (category: unknown, { storeId }: Place, to: Instance) =>
  kitchen(to).stores.some(({ id, categories }) => id === storeId && categories.includes(Number(category)))

function checkStore(category: unknown, name: string, cart: Place, to: Instance) {
  if (!isMadeAt(category, cart, to)) throw new Refusal(`${name}: da ${nameOf(to, cart.storeId)} non si prepara.`)
}

/** Whether a dish can be had now, at the store of a cart. */
export function isMade(productId: Id, cart: Place, to: Instance): boolean {
  const { menu, stock } = kitchen(to)
  const category = menu.find(({ dishes }) => dishes.some(({ id }) => sameId(id, productId)))
  // Only a stock of exactly 0 means sold out: a dish without an entry is not counted and can be
  // had.
  return !!category && isMadeAt(category.id, cart, to) && stock[String(productId)] !== 0
}

/** One dish with what was chosen for it, and what one piece of it costs, in cents. */
function priceDetail(sent: Pick<CartDetail, 'productId' | 'variations'>, format: Id, within: Within, to: Instance) {
  const product = productOf(sent.productId, to, within)
  const { price, unit, variations } = priceDish(product, format, asRecords(sent.variations) as CartVariation[])
  const size = FORMATS.find(({ id }) => sameId(id, format))?.name
  // The first format goes without saying; another one is put before the name, and one that is not
  // in the list adds nothing.
  const description = size && size !== FORMATS[0].name ? `${size} ${product.nome}` : product.nome
  return { product, unit, detail: { description, productId: product.id, portion: 0, price, variations } }
}

/** One dish by itself, whatever else was sent with it. */
export function dishLine(line: CartLine, cart: Place, to: Instance): Line {
  // Only the variations are read from the first detail. The dish itself comes from the line's
  // `productId`, so a detail that names another dish changes nothing, and a line without details
  // is priced plain.
  const [sent] = asRecords(line.details)
  const { productId, format, composition, crossSellProductId } = line
  const { product, unit, detail } = priceDetail({ productId, variations: sent?.variations }, format, {}, to)
  checkStore(product.categoriaId, product.nome, cart, to)
  const quantity = countOf(line.quantity, product.nome)
  const { description, price } = detail
  return {
    ...{ productId: product.id, description, quantity, price, format, composition, crossSellProductId },
    details: [detail],
    amount: euros(unit * quantity),
  }
}

/**
 * Each taste is priced within the composition, and the whole costs the sum of its parts. Two
 * tastes of 450 and 500 cents make a unit of 950; ordered twice, the price is 9.5 and the amount
 * 19 euros.
 */
function composedLine(line: CartLine, parts: number, cart: Place, to: Instance): Line {
  const { composed } = kitchen(to)
  const { format, composition } = line
  const size = FORMATS.find(({ id }) => sameId(id, format))?.name ?? ''
  const quantity = countOf(line.quantity, composed.nome)
  const sent = asRecords(line.details)
  if (sent.length !== parts) throw new Refusal(`${composed.nome}: scegli ${parts} gusti.`)
  const found = sent.map(detail => {
    const { product, unit, detail: part } = priceDetail(detail, format, { composition }, to)
    checkStore(product.categoriaId, product.nome, cart, to)
    if (!composed.from.includes(Number(product.categoriaId))) throw new Refusal(`${product.nome} non va su una pizza.`)
    return { unit, detail: { ...part, description: `1/${parts} ${size} ${product.nome}`, portion: parts } }
  })
  // The same details also go into the one menu item below. `dishesOf` reads them there, so a pizza
  // of two tastes gives both dishes, each with the full quantity of the line.
  const details = found.map(({ detail }) => detail)
  const unit = found.reduce((sum, one) => sum + one.unit, 0)
  return {
    // By its first taste, as the app names it.
    ...{
      productId: details[0].productId,
      description: composed.nome,
      quantity,
      price: euros(unit),
      format,
      composition,
      // The dish of the menu that began it.
      compositeProductId: composed.productId,
    },
    details,
    menuItems: [{ menuGroupId: 0, details }],
    amount: euros(unit * quantity),
  }
}

type Chosen = { menuGroupId: unknown; quantity?: unknown; details: unknown }

/** The dishes of a menu, as the app sends them by their groups, or as a cart has them. */
const chosenOf = ({ groups, menuItems }: { groups?: unknown; menuItems?: unknown }): Chosen[] =>
  groups
    ? asRecords(groups).flatMap(({ id, item, items }) =>
        asRecords(items ?? [item]).map(one => ({ ...one, menuGroupId: id })),
      )
    : (asRecords(menuItems) as Chosen[])

function menuLine(sent: Record<string, unknown>, cart: Place, to: Instance): Line {
  const menu = menuOf(sent.menuId, to)
  const { id, description, type, groups, maxDishesNumber } = menu
  checkStore(MENUS_CATEGORY.id, description, cart, to)
  const quantity = countOf(sent.quantity, description)
  // Every group starts at 0, and the limits are checked only after all dishes are counted, since
  // several entries may belong to the same group.
  const counts = new Map(groups.map(group => [String(group.id), 0]))
  let unit = 0
  const menuItems = chosenOf(sent).map(one => {
    const group = groups.find(({ id }) => sameId(id, one.menuGroupId))
    const [detail] = asRecords(one.details)
    if (!group?.products.some(({ id }) => sameId(id, detail?.productId)))
      throw new Refusal(`${description}: uno dei piatti non fa parte del menù.`)
    const { unit: price, detail: dish } = priceDetail(detail, -1, { menuGroupId: group.id }, to)
    // In a single-choice menu a quantity that was sent is ignored: each entry is one dish.
    const count = type === MenuType.singleChoice ? 1 : countOf(one.quantity, dish.description)
    counts.set(String(group.id), (counts.get(String(group.id)) ?? 0) + count)
    // The price of one menu; the line's own quantity comes in only at the end. A dish of 300 cents
    // taken twice and one of 450 make 1050, so two such menus cost 21 euros.
    unit += price * count
    return {
      ...{ menuGroupId: group.id, productId: dish.productId, description: dish.description, quantity: count },
      ...{ price: dish.price, amount: euros(price * count), format: -1, details: [dish] },
    }
  })
  const all = [...counts.values()].reduce((sum, count) => sum + count, 0)
  if (!all) throw new Refusal(`${description}: scegli almeno un piatto.`)
  // This limit is for the whole menu, across its groups; 0 or none means no limit. The one for
  // each group follows below.
  if (maxDishesNumber && all > maxDishesNumber)
    throw new Refusal(`${description}: al massimo ${maxDishesNumber} pietanze.`)
  for (const group of groups) {
    const count = counts.get(String(group.id)) ?? 0
    if (group.mandatory && !count) throw new Refusal(`${description}: manca ancora “${group.description}”.`)
    const most = type === MenuType.singleChoice ? 1 : group.maxDishesNumber
    if (most && count > most) throw new Refusal(`${group.description}: al massimo ${most}.`)
  }
  const productId = kitchen(to).menus.find(one => one.id === id)?.productId ?? 0
  const price = euros(unit)
  return {
    ...{ productId, description, quantity, price, format: -1, composition: -1, menuId: id, menu, menuItems },
    details: [{ description, productId, portion: 0, price, variations: [] }],
    amount: euros(unit * quantity),
  }
}

/** A dish with the courses that were chosen to it. */
function coursesLine(dishes: CartLine[], { quantity: times }: { quantity: unknown }, cart: Place, to: Instance): Line {
  if (!dishes.length) throw new Refusal('Scegli almeno un piatto.')
  // Every course is priced as one piece, so that its `amount` is its unit price and the sum below
  // is that of one whole menu. With 9 and 4.5 euros that is 1350 cents, and only then is it
  // multiplied by `times`.
  const lines = dishes.map(dish => dishLine({ ...dish, quantity: 1 }, cart, to))
  const quantity = countOf(times, lines[0].description)
  const unit = lines.reduce((sum, { amount }) => sum + cents(amount), 0)
  const description = `Menù ${lines[0].description}`
  return {
    ...lines[0],
    ...{ description, quantity, price: euros(unit), isCategoriesMenuMainItem: 1 },
    menuItems: lines.map(({ productId, format, details }) => ({
      menuGroupId: 0,
      ...{ productId, format, quantity: 1, details },
    })),
    amount: euros(unit * quantity),
  }
}

/** What a menu of courses is put together from, as the app sends it: the main dish comes first. */
export const linesOf = (sent: unknown, isGroup: boolean, cart: Place, to: Instance): Line[] => {
  const lines = asRecords(sent) as CartLine[]
  // A group becomes one line, ordered once. An empty one gives no line here instead of the refusal
  // in `coursesLine`.
  return isGroup && lines.length
    ? [coursesLine(lines, { quantity: 1 }, cart, to)]
    : lines.map(one => priced(one, cart, to))
}

/** Works out what a line costs, new or as another cart had it; prices that the app has sent count for nothing. */
export function priced(line: CartLine & Partial<CartItem>, cart: Place, to: Instance): Line {
  if (line.menuId) return menuLine(line, cart, to)
  // Both are needed: a composed line has `menuItems` as well, but not the mark. This has to come
  // before the composition is looked at, because a line of courses keeps that of its main dish.
  if (line.isCategoriesMenuMainItem && line.menuItems)
    return coursesLine(asRecords(line.menuItems) as CartLine[], line, cart, to)
  const parts = compositionOf(line.composition, to)?.parts
  return parts ? composedLine(line, parts, cart, to) : dishLine(line, cart, to)
}

/** The dishes that the kitchen makes for a line; none for a laid table. */
export function dishesOf({ menuItems, productId, quantity }: CartItem): { productId: Id; quantity: number }[] {
  if (!menuItems) return productId ? [{ productId, quantity }] : []
  // Two menus with three pieces of a dish each give six. A part without a quantity of its own, as
  // in a composed line, counts once.
  return menuItems.flatMap(part =>
    part.details.map(detail => ({ productId: detail.productId, quantity: quantity * (part.quantity ?? 1) })),
  )
}
