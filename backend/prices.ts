/*
 * Prices one dish in one format from the shop's own product data; prices sent by the app are not
 * used. priceLine passes the chosen variations to priceDetail, which starts from the format's base
 * price, checks and adds the variations in order, and last checks the limits of each addable
 * group. Sums run in whole cents, and what is kept for each variation goes back to euros. Anything
 * the dish does not offer ends in a Refusal.
 */
import type { CartDetail, CartVariation, Id, Product, Variation } from '../src/cart/types'
import { VariationStatus } from '../src/kernel/enums'
import { sameId } from '../src/kernel/util'
import { Refusal } from './registry'

/** Money is counted in cents. */
export const cents = (amount: unknown) => Math.round(Number(amount) * 100) || 0
export const euros = (amount: number) => amount / 100

const variationOf = ({ variations }: Product, id: Id): Variation | undefined =>
  [...variations.ingredients, ...variations.addable.flatMap(({ items = [] }) => items)].find(one => sameId(one.id, id))

/**
 * A setting that is missing counts as yes; one that is present and falsy forbids.
 */
const flag = (value: unknown) => value === undefined || !!value

/** What one piece costs, with what the customer has added and left out. Refuses what the dish does not offer. */
export function priceDetail(product: Product, format: Id, chosen: CartVariation[]) {
  const base = product.prices.find(price => sameId(price.format, format))
  if (!base) throw new Refusal(`${product.nome}: questo formato non c’è più.`)
  // A group from which nothing was chosen stays in with count 0, so a required minimum is still
  // refused at the end.
  const categories = new Map(
    product.variations.addable.map(({ id, config = {}, description }) => [
      String(id),
      { ...config, description, count: 0, free: 0 },
    ]),
  )
  let sum = cents(base.price)
  const variations = chosen.map((one): CartVariation => {
    const variation = variationOf(product, one.variationId)
    const isAdded = Number(one.operator) === VariationStatus.added
    const isOffered = variation?.formatAvailability?.includes(String(format)) ?? true
    if (!variation || !isOffered || !flag(isAdded ? variation.isAddable : variation.isRemovable))
      throw new Refusal(`${product.nome}: ${one.description.trim()} non è più disponibile.`)
    const { addPrice = 0, removePrice = 0 } = variation.prices.find(price => sameId(price.format, format)) ?? {}
    const quantity = isAdded ? Math.max(1, Math.trunc(Number(one.quantity))) : 1
    if (isAdded && quantity > (variation.maxQuantity ?? Number.POSITIVE_INFINITY))
      throw new Refusal(`${variation.nome}: al massimo ${variation.maxQuantity}.`)
    const category = categories.get(String(variation.variazioneGruppoId))
    // Free pieces go to the variations in the order they were sent. With maximumFreeNumber 1, two
    // portions of a first sauce with freeQuantity 1 cost one portion, and the next sauce finds 0
    // left.
    const left = (category?.maximumFreeNumber ?? 0) - (category?.free ?? 0)
    const free = isAdded ? Math.max(0, Math.min(Number(one.freeQuantity) || 0, quantity, left)) : 0
    if (category) {
      category.count += quantity
      category.free += free
    }
    const price = cents(isAdded ? addPrice : removePrice)
    sum += price * (quantity - free)
    return { ...one, quantity: isAdded ? quantity : -1, freeQuantity: free, price: euros(price) }
  })
  // A maximumNumber of 0 means no upper limit.
  for (const { count, minimumNumber = 0, maximumNumber = 0, description } of categories.values())
    if (count < minimumNumber || (maximumNumber && count > maximumNumber))
      throw new Refusal(`${product.nome}: controlla quanti ne hai scelti in “${description}”.`)
  return { unit: Math.max(0, sum), variations }
}

/** What the cart keeps of a dish that the app has sent, and its price for one piece. */
export function priceLine(product: Product, format: Id, [detail]: CartDetail[]) {
  // This refuses an unknown format, so the lookup of the base price below finds one.
  const { unit, variations } = priceDetail(product, format, detail?.variations ?? [])
  const price = Number(product.prices.find(one => sameId(one.format, format))?.price)
  const details: CartDetail[] = [
    { description: detail?.description ?? product.nome, productId: product.id, portion: 0, price, variations },
  ]
  return { unit, price, details }
}
