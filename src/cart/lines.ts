import { MenuType, VariationStatus } from '../kernel/enums'
import { sameId } from '../kernel/util'
import { cartRecord } from './record'
import type {
  CartDetail,
  CartItem,
  CartLine,
  CartVariation,
  Id,
  ItemDetails,
  Menu,
  MenuGroup,
  Product,
  StockProduct,
  WorkingVariation,
} from './types'

/** A shared cart has a part for every device; the first is this one's. */
export const getSubcartId = () => cartRecord.cart?.subcarts?.[0]?.id
export const getSubcartUuid = () => cartRecord.cart?.subcarts?.[0]?.uuid

/** At a table everybody changes only what she has ordered herself. */
export function isItemEditableByCurrentCustomer({ subcartId, subcartUuid }: CartLine): boolean {
  const uuid = getSubcartUuid()
  const id = getSubcartId()
  if (uuid) return subcartUuid === uuid
  return !id || sameId(subcartId, id)
}

export type LineOptions = { oneTimeOfferId?: Id | null }

/** A line without its dishes. */
export function buildCartItemFromDetails(
  details: ItemDetails,
  product: Product,
  { oneTimeOfferId = null }: LineOptions = {},
): CartLine {
  const subcartId = getSubcartId()
  const subcartUuid = getSubcartUuid()
  return {
    productId: product.id,
    description: details.description,
    quantity: details.quantity,
    price: details.price,
    departementId: product.repartoId,
    vatPercentage: product.aliquotaIva,
    categoryId: product.categoriaId,
    productCode: product.codice,
    format: details.format,
    composition: details.composition,
    isCategoriesMenuMainItem: details.isCategoriesMenuMainItem,
    oneTimeOfferId,
    details: [],
    ...(Number(details.crossSellProductId) && { crossSellProductId: Math.trunc(Number(details.crossSellProductId)) }),
    ...(subcartId && { subcartId }),
    ...(subcartUuid && { subcartUuid }),
  }
}

function buildVariation({
  originalVariation,
  status,
  quantity,
  freeQuantity,
  price,
  variationGroupId,
}: WorkingVariation): CartVariation {
  const { id, nome, plusText, minusText } = originalVariation
  const sign = status === VariationStatus.added ? plusText : minusText
  return {
    variationId: id,
    operator: status,
    quantity,
    freeQuantity,
    description: `${sign ?? ''} ${nome}`,
    price,
    variationGroupId,
  }
}

export function buildCartItemDetailFromDetails(details: ItemDetails, product: Product): CartDetail {
  const { description, portion, price, variations } = details
  const chosen = Object.values(variations).filter(({ status }) => status !== VariationStatus.none)
  return { description, productId: product.id, portion, price, variations: chosen.map(buildVariation) }
}

/** Lists the variations as the product does, each once; what it does not know drops out. */
export function buildCartItemSortDetails(line: CartLine, { variations }: Product): CartLine {
  const known = [...variations.ingredients, ...variations.addable.flatMap(({ items }) => items)]
  const ids = [...new Set(known.map(({ id }) => String(id)))]
  const sort = (all: CartVariation[]) => ids.flatMap(id => all.filter(({ variationId }) => sameId(variationId, id)))
  return { ...line, details: line.details.map(detail => ({ ...detail, variations: sort(detail.variations) })) }
}

/** The line that puts a dish into the cart. */
export function buildItemFromDetails(details: ItemDetails, product: Product, options?: LineOptions): CartLine {
  const line = buildCartItemFromDetails(details, product, options)
  line.details.push(buildCartItemDetailFromDetails(details, product))
  return buildCartItemSortDetails(line, product)
}

/** What one piece costs with its variations. Free ones are not taken off. */
export const getCartItemAmount = ({ details }: Pick<CartLine, 'details'>) =>
  details.reduce(
    (sum, { price, variations }) =>
      variations.reduce((part, variation) => part + variation.price * (variation.quantity || 1), sum + price),
    0,
  )

/** The line of a menu: of a single-choice one only the groups in which something was chosen. */
export function buildMenuItem(
  { quantity, amount }: Pick<CartItem, 'quantity' | 'amount'>,
  menu: Pick<Menu, 'id' | 'type'> & { groups: Pick<MenuGroup, 'id' | 'item' | 'items'>[] },
) {
  const groups =
    menu.type === MenuType.singleChoice
      ? menu.groups.filter(({ item }) => item).map(({ id, item }) => ({ id, item }))
      : menu.groups.map(({ id, items }) => ({ id, items }))
  return { menuId: menu.id, quantity, price: amount, groups }
}

const stockOf = ({ stockProductId }: StockProduct) => cartRecord.stockAvailability?.stock?.[String(stockProductId)]

/** 1 sold out, 2 the last piece, 3 few left; null when there is nothing to say. */
export function getProductStockStatus(product: StockProduct): 1 | 2 | 3 | null {
  const left = stockOf(product)
  if (left === undefined) return null
  if (left <= 0) return 1
  if (!product.stockLevelAlarmInApp || left > product.stockLevelAlarmInApp) return null
  return left === 1 ? 2 : 3
}

/** What the shop says about the stock of a dish, ready to be shown. */
export function getProductStockLabel(status: number | null, product: StockProduct) {
  const label = status && cartRecord.stockAvailability?.labels?.find(one => sameId(one.selforder_code, status))
  return label
    ? { ...label, content: label.content.replaceAll('{{quantita}}', () => String(stockOf(product))) }
    : undefined
}

/** How many pieces of a dish are in the cart, in whatever form. */
export const getOrderedProductNumber = (productId: Id) =>
  (cartRecord.checkout?.cart.items ?? [])
    .filter(({ details }) => details.some(detail => sameId(detail.productId, productId)))
    .reduce((sum, { quantity }) => sum + quantity, 0)

/** "2x " before what was taken more than once. */
export const getVariationPrefix = ({ quantity }: Pick<CartVariation, 'quantity'>) =>
  quantity > 1 ? `${quantity}x ` : ''

/** What a variation adds to one piece. */
export function getVariationFinalPrice({
  price,
  quantity,
  freeQuantity,
}: Pick<CartVariation, 'price' | 'quantity' | 'freeQuantity'>) {
  return price * ((Math.abs(quantity) || 1) - Math.max(0, freeQuantity || 0))
}
