import { CartType, VariationStatus, VariationType } from '../../src/kernel/enums'
import { cents, sameId } from '../../src/kernel/util'
import { lineOf } from '../common/markup'
import { euros, MOST } from '../common/money'
import type { CartVariation, Id, Product } from '../common/records'
import { Refusal } from '../server/registry'
import type { Zone } from '../shop/zones'
import type { StoredCart } from './kitchen'

/** The credit used is shown as a line of the cart, which can be removed. */
export const CREDIT = 'prepaid'

/** Only what is in a dish can be left out. */
const variationOf = ({ variations: { ingredients, addable } }: Product, id: Id, isAdded: boolean) =>
  [...ingredients, ...(isAdded ? addable.flatMap(({ items = [] }) => items) : [])].find(one => sameId(one.id, id))

const flag = (value: unknown) => value === undefined || !!value

/** What a dish costs by itself, and one piece with what was added and left out. Refuses what the dish does not offer. */
export function priceDish(product: Product, format: Id, chosen: CartVariation[]) {
  const base = product.prices.find(price => sameId(price.format, format))
  if (!base) throw new Refusal(`${product.nome}: questo formato non c’è più.`)
  const categories = new Map(
    product.variations.addable.map(({ id, config = {}, description }) => [
      String(id),
      { ...config, description, count: 0, free: 0 },
    ]),
  )
  let sum = cents(base.price)
  // Who leaves something out pays less, but only once.
  if (new Set(chosen.map(({ variationId }) => String(variationId))).size < chosen.length)
    throw new Refusal(`${product.nome}: ogni aggiunta si sceglie una volta sola.`)
  const variations = chosen.map((one): CartVariation => {
    const isAdded = Number(one.operator) === VariationStatus.added
    const variation = variationOf(product, one.variationId, isAdded)
    const isOffered = variation?.formatAvailability?.includes(String(format)) ?? true
    if (!variation || !isOffered || !flag(isAdded ? variation.isAddable : variation.isRemovable))
      throw new Refusal(`${product.nome}: ${lineOf(one.description).trim()} non è più disponibile.`)
    const { addPrice = 0, removePrice = 0 } = variation.prices.find(price => sameId(price.format, format)) ?? {}
    const quantity = isAdded ? Math.max(1, Math.trunc(Number(one.quantity)) || 1) : 1
    const most = variation.type === VariationType.boolean ? 1 : (variation.maxQuantity ?? MOST)
    if (quantity > most) throw new Refusal(`${variation.nome}: al massimo ${most}.`)
    const category = categories.get(String(variation.variazioneGruppoId))
    const left = (category?.maximumFreeNumber ?? 0) - (category?.free ?? 0)
    const free = isAdded ? Math.max(0, Math.min(Math.trunc(Number(one.freeQuantity)) || 0, quantity, left)) : 0
    if (category) {
      category.count += quantity
      category.free += free
    }
    const price = cents(isAdded ? addPrice : removePrice)
    sum += price * (quantity - free)
    return {
      variationId: variation.id,
      operator: isAdded ? VariationStatus.added : VariationStatus.removed,
      quantity: isAdded ? quantity : -1,
      freeQuantity: free,
      description: `${(isAdded ? variation.plusText : variation.minusText) ?? ''} ${variation.nome}`,
      price: euros(price),
      variationGroupId: variation.variazioneGruppoId,
    }
  })
  for (const { count, minimumNumber = 0, maximumNumber = 0, description } of categories.values())
    if (count < minimumNumber || (maximumNumber && count > maximumNumber))
      throw new Refusal(`${product.nome}: controlla quanti ne hai scelti in “${description}”.`)
  return { price: Number(base.price), unit: Math.max(0, sum), variations }
}

/** Of a delivery to an address that nobody has found on the map. */
const ANYWHERE = { fee: 250, freeFrom: 2500, minimum: 1500 }
const TAKE_AWAY_MINIMUM = 500

/** What a coupon takes off the dishes. A part of them is reckoned line by line, as on the receipt. */
function offBy(coupon: StoredCart['coupon'], items: StoredCart['items'], dishes: number) {
  const { percent = 0, amount = 0 } = coupon?.offer.order ?? {}
  const part = items.reduce((sum, item) => sum + Math.round((cents(item.amount) * percent) / 100), 0)
  return Math.min(part + amount + (coupon?.credit ?? 0), dishes)
}

type Priced = Pick<StoredCart, 'items' | 'type' | 'prepaid' | 'coupon'> & {
  zone?: Pick<Zone, 'fee' | 'freeFrom' | 'minimum'>
}

/** What an order costs, all of it in cents. What it must reach, and what it earns, is a matter of its dishes alone. */
export function totalsOf({ items, type, prepaid, zone = ANYWHERE, coupon }: Priced) {
  const dishes = items.reduce((sum, { amount }) => sum + cents(amount), 0)
  const off = offBy(coupon, items, dishes)
  const credit = Math.min(prepaid, dishes - off)
  const isDelivery = type === CartType.delivery
  const isFree = !isDelivery || dishes >= zone.freeFrom || coupon?.offer.order?.isBroughtFree
  const delivery = isFree ? 0 : zone.fee
  return {
    dishes,
    off,
    /** The part of them that her credit pays. */
    credit,
    delivery,
    toPay: dishes - off - credit + delivery,
    missingForFreeDelivery: delivery && zone.freeFrom - dishes,
    minimum: isDelivery ? zone.minimum : type === CartType.takeAway ? TAKE_AWAY_MINIMUM : 0,
    /** One for every euro. */
    points: Math.floor(dishes / 100),
  }
}
