import type { Cart, CartDetail, CartItem, Product, Showcase } from './types'

/** What is reckoned with. A server may write it as text, and "7.50" + 1 is no price. */
const NUMBER =
  /price|amount|quantity|discount|prepaid|(maximum|minimum|free)Number$|^(operator|type|style|soldOut|valid|stockLevelAlarmInApp|cut_long_description)$/i
/** `isAddable`, `showTitleInApp` …: "0" is a no. */
const FLAG = /^(allow|ask|enable|is|mandatory|needs|pick|require|send|show|use)[A-Z]/
const NUMERIC = /^-?\d+(\.\d+)?$/

/** What the server does not know it leaves out, or says null: in the copy both are the same. */
const given = <T>(answer: T): T =>
  JSON.parse(JSON.stringify(answer), (key, value) => {
    const isNumber = typeof value === 'string' && NUMERIC.test(value) && (NUMBER.test(key) || FLAG.test(key))
    return isNumber ? Number(value) : (value ?? undefined)
  })

const readDetails = (details: CartDetail[] = []) =>
  details.map(detail => ({ ...detail, variations: detail.variations ?? [] }))

const readLines = (items: CartItem[] = []): CartItem[] =>
  items.map(item => ({
    ...item,
    details: readDetails(item.details),
    menuItems: item.menuItems?.map(part => ({ ...part, details: readDetails(part.details) })),
  }))

/** A checkout or an order as the app reads it: the lists of dishes are always there. */
export function readAnswer<T extends { cart?: Cart }>(answer: T): T {
  const record = given(answer)
  const { cart } = record
  if (!cart) return record
  const groupedItems = cart.groupedItems?.map(group => ({ ...group, items: readLines(group.items) }))
  return { ...record, cart: { ...cart, items: readLines(cart.items), groupedItems } }
}

const NO_VARIATIONS = { ingredients: [], addable: [] }

export function readProduct(answer: Product): Product {
  const { prices = [], variations, ...product } = given(answer)
  return { ...product, prices, variations: { ...NO_VARIATIONS, ...variations } }
}

export function readShowcase(answer: Showcase): Showcase {
  const { categorie = [], ...showcase } = given(answer)
  return { ...showcase, categorie: categorie.map(({ products = [], ...more }) => ({ ...more, products })) }
}
