import type { Cart, CartDetail, CartItem } from './types'

const readDetails = (details: CartDetail[] = []) =>
  details.map(detail => ({ ...detail, variations: detail.variations ?? [] }))

const readLines = (items: CartItem[] = []): CartItem[] =>
  items.map(item => ({
    ...item,
    details: readDetails(item.details),
    menuItems: item.menuItems?.map(part => ({ ...part, details: readDetails(part.details) })),
  }))

/**
 * A checkout or an order as the app reads it. What the server does not know it leaves out, or says null: here both are
 * the same, and lists of dishes are always there.
 */
export function readAnswer<T extends { cart?: Cart }>(answer: T): T {
  const record: T = JSON.parse(JSON.stringify(answer), (_, value) => value ?? undefined)
  const { cart } = record
  if (!cart) return record
  const groupedItems = cart.groupedItems?.map(group => ({ ...group, items: readLines(group.items) }))
  return { ...record, cart: { ...cart, items: readLines(cart.items), groupedItems } }
}
