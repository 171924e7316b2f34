import { getVariationFinalPrice } from '../cart/lines'
import type {
  CartDetail,
  Id,
  ItemDetails,
  Product,
  Variation,
  VariationCategory,
  WorkingVariation,
} from '../cart/types'
import { VariationStatus, VariationType } from '../kernel/enums'
import { getComposedString, l } from '../kernel/texts'
import { exception, sameId } from '../kernel/util'
import { isFilteredOut } from './allergens'

const { none, added, removed } = VariationStatus

const byId = ({ id: one }: { id: Id }, { id: other }: { id: Id }) => Number(one) - Number(other)

type Limit = {
  id: Id
  maximumNumber: number
  minimumNumber: number
  maximumFreeNumber: number
  /** Counted anew with every price. */
  currentNumber: number
  currentFreeNumber: number
  categoryDescription: string
}

const limitOf = ({ id, description, config }: VariationCategory): Limit => ({
  ...config,
  id,
  currentNumber: 0,
  currentFreeNumber: 0,
  categoryDescription: description,
})

const isFull = (limit?: Limit) => !!limit && limit.maximumNumber > 0 && limit.currentNumber >= limit.maximumNumber

const clear = (chosen: WorkingVariation) =>
  Object.assign(chosen, { quantity: 0, freeQuantity: 0, status: none, price: 0 })

export const newItem = (): ItemDetails => ({
  price: 0,
  description: '',
  discount: 0,
  productId: 0,
  quantity: 1,
  format: -1,
  composition: -1,
  portion: 0,
  variations: {},
  amount: 0,
  amountToShow: 0,
})

/**
 * What a customer may choose for a dish, and what she then pays. Knows no screen. The server has the last word on the
 * price; this is what is shown while she chooses.
 */
export class DishChoices {
  private limits: Limit[]

  constructor(
    readonly product: Product,
    readonly item: ItemDetails,
  ) {
    const { variationCategories, addable } = product.variations
    this.limits = (variationCategories ?? addable).map(limitOf).sort(byId)
  }

  private get chosen(): WorkingVariation[] {
    return Object.values(this.item.variations).sort((one, other) =>
      byId(one.originalVariation, other.originalVariation),
    )
  }

  private limitFor({ variazioneGruppoId }: Variation) {
    return this.limits.find(({ id }) => sameId(id, variazioneGruppoId))
  }

  working(variation: Variation): WorkingVariation | undefined {
    return this.item.variations[String(variation.id)]
  }

  private initWorkingVariation(variation: Variation): WorkingVariation {
    const key = String(variation.id)
    this.item.variations[key] ??= { quantity: 0, freeQuantity: 0, status: none, price: 0, originalVariation: variation }
    return this.item.variations[key]
  }

  findOriginalVariationById(id: Id): Variation | undefined {
    const { addable, ingredients } = this.product.variations
    return [...addable.flatMap(({ items }) => items), ...ingredients].find(one => sameId(one.id, id))
  }

  getVariationPrice({ prices = [] }: Variation, status: number): number {
    const price = prices.find(({ format }) => sameId(format, this.item.format))
    if (!price || status === none) return 0
    return status === added ? price.addPrice : price.removePrice
  }

  changeFormat(format: Id) {
    const price = this.product.prices.find(one => sameId(one.format, format))
    if (price) this.item.price = price.price
    this.item.format = format
    for (const one of this.chosen) one.price = this.getVariationPrice(one.originalVariation, one.status)
    this.evaluateVariationsShowing()
  }

  /** The plus button (added) and the minus button (removed) of a variation. */
  editVariation(status: number, variation: Variation) {
    const limit = this.limitFor(variation)
    if (status === added && this.working(variation)?.status !== removed && isFull(limit)) return
    const chosen = this.initWorkingVariation(variation)
    if (variation.type === VariationType.addableInQuantity) this.editAddableInQuantityVariation(status, chosen)
    else this.editBooleanVariation(status, chosen, limit)
    this.calculateFinalPrice()
  }

  private editBooleanVariation(status: number, chosen: WorkingVariation, limit?: Limit) {
    const { isAddable, isRemovable } = chosen.originalVariation
    if (status === added && !isAddable && chosen.status !== removed) return
    if (status === removed && !isRemovable && chosen.status !== added) return
    if (chosen.status === status) return
    if (chosen.status !== none) return void clear(chosen)
    if (isFull(limit)) return
    chosen.status = status
    chosen.price = this.getVariationPrice(chosen.originalVariation, status)
    chosen.quantity = status === added ? 1 : -1
    // What is taken while there are free places stays free.
    if (status === added && this.freePlaces(limit) > 0) chosen.freeQuantity++
  }

  private editAddableInQuantityVariation(status: number, chosen: WorkingVariation) {
    const variation = chosen.originalVariation
    if (status === added) {
      if (this.hasReachedItsQuantity(variation)) return
      if (chosen.status !== removed) chosen.quantity++
    } else if (chosen.quantity > 0) {
      chosen.quantity--
      if (chosen.freeQuantity > 0) chosen.freeQuantity--
    } else if (!variation.isRemovable) return
    const isTakenOut = status === removed && chosen.quantity === 0 && chosen.status !== added
    chosen.status = isTakenOut ? removed : chosen.quantity > 0 ? added : none
    chosen.price = this.getVariationPrice(variation, chosen.status)
  }

  /** What has to be chosen again because it is no longer to be had. */
  evaluateVariationsShowing() {
    const additions = this.product.variations.addable.flatMap(({ items }) => items)
    for (const chosen of this.chosen) {
      const { originalVariation: variation, status } = chosen
      const addition = additions.find(({ id }) => sameId(id, variation.id))
      // What she has taken out of the dish stays out of it.
      const isKeptOut = status === added && !!addition && !this.isOffered(addition)
      if (isKeptOut || !this.isVisible(variation)) clear(chosen)
    }
    this.calculateFinalPrice()
  }

  /** An ingredient stays whatever the allergen filter says: the customer has to see what is in the dish. */
  isVisible({ formatAvailability }: Variation): boolean {
    return !formatAvailability || formatAvailability.includes(String(this.item.format))
  }

  /** As an addition, also of what is in the dish already. */
  isOffered(variation: Variation): boolean {
    return this.isVisible(variation) && !isFilteredOut(variation.allergens)
  }

  /** Preselects what was chosen before the dish was opened. */
  loadVariationsToAdd(ids: Id[]) {
    for (const id of ids) {
      const variation = this.findOriginalVariationById(id)
      if (variation) this.editVariation(added, variation)
    }
  }

  /**
   * Takes over the choices of a line of the cart, with the units that were free. Taps in another order would give those
   * to others. Fails when the dish no longer has one of the choices.
   */
  buildWorkingVariationsFromItem(details: CartDetail[]) {
    for (const { variationId, operator: status, description, ...line } of details.flatMap(one => one.variations)) {
      const variation = this.findOriginalVariationById(variationId)
      if (!variation) throw exception(`La variazione ${description} non è stata trovata tra le variazioni originali`)
      const isCounted = variation.type === VariationType.addableInQuantity
      const quantity = status === added ? Math.max(1, isCounted ? line.quantity : 1) : isCounted ? 0 : -1
      const places = this.freePlaces(this.limitFor(variation))
      Object.assign(this.initWorkingVariation(variation), {
        status,
        quantity,
        freeQuantity: Math.max(0, Math.min(line.freeQuantity ?? 0, quantity, places)),
        price: this.getVariationPrice(variation, status),
      })
      this.count()
    }
    this.calculateFinalPrice()
  }

  getRemoveIngredientButtonIsDisabled(variation: Variation): boolean {
    const status = this.working(variation)?.status
    return variation.isRemovable ? status === removed : status !== added
  }

  getAddIngredientButtonIsDisabled(variation: Variation): boolean {
    const chosen = this.working(variation)
    if (!variation.isAddable) return chosen?.status !== removed
    if (variation.type === VariationType.addableInQuantity) return this.hasReachedItsQuantity(variation)
    return chosen?.status === added
  }

  private hasReachedItsQuantity(variation: Variation): boolean {
    return (this.working(variation)?.quantity ?? 0) >= (variation.maxQuantity ?? Number.POSITIVE_INFINITY)
  }

  /** Of the plus button of an addition. */
  needsToDisableAddButton(variation: Variation): boolean {
    if (isFull(this.limitFor(variation))) return true
    return variation.type === VariationType.addableInQuantity && this.hasReachedItsQuantity(variation)
  }

  /** The heading of a category tells what is free in it, or how much can be taken. */
  getFullDescription({ description, config }: VariationCategory): string {
    const { maximumFreeNumber, maximumNumber } = config
    if (maximumFreeNumber > 0) return getComposedString(l.variation_category_free_limit, description, maximumFreeNumber)
    if (maximumNumber > 0) return getComposedString(l.variation_category_numeric_limit, description, maximumNumber)
    return description
  }

  private freePlaces(limit?: Limit): number {
    return limit ? limit.maximumFreeNumber - limit.currentFreeNumber : 0
  }

  /** What a variation adds to one piece as it is chosen, or would add now. Nothing when it makes no difference. */
  getRowPrice(variation: Variation): number | undefined {
    const { status = none, price = 0, quantity = 0, freeQuantity = 0 } = this.working(variation) ?? {}
    if (status !== none) return price ? getVariationFinalPrice({ price, quantity, freeQuantity }) : undefined
    if (!variation.isAddable || !this.getVariationPrice(variation, added)) return undefined
    return this.freePlaces(this.limitFor(variation)) > 0 ? 0 : this.getVariationPrice(variation, added)
  }

  private count() {
    for (const limit of this.limits) Object.assign(limit, { currentNumber: 0, currentFreeNumber: 0 })
    for (const { quantity, freeQuantity, status, originalVariation } of this.chosen) {
      const limit = this.limitFor(originalVariation)
      if (!limit) continue
      limit.currentNumber += quantity > 0 ? quantity : Number(status === removed)
      if (quantity > 0) limit.currentFreeNumber += freeQuantity
    }
  }

  /** Free places that nobody holds go to what still costs something, the lowest id first. */
  private optimizeFreeVariations() {
    this.count()
    for (const limit of this.limits) {
      let places = this.freePlaces(limit)
      for (const chosen of this.chosen) {
        if (places <= 0) break
        const paying = chosen.quantity - chosen.freeQuantity
        if (paying <= 0 || this.limitFor(chosen.originalVariation) !== limit) continue
        const free = Math.min(paying, places)
        chosen.freeQuantity += free
        places -= free
      }
    }
    this.count()
  }

  calculateFinalPrice() {
    this.optimizeFreeVariations()
    const { item } = this
    const variations = this.chosen.reduce((sum, { quantity, freeQuantity, status, price }) => {
      const paying = status === removed ? 1 : quantity - freeQuantity
      return sum + paying * price
    }, 0)
    const amount = (item.price + variations) * item.quantity
    item.amount = Math.max(0, amount)
    item.amountToShow = Math.max(0, amount - item.discount)
  }

  /** Fails with what is still missing. */
  checkForMinimumVariationsNumber() {
    const short = this.limits.find(({ minimumNumber, currentNumber }) => currentNumber < minimumNumber)
    if (!short) return
    const { id, minimumNumber, categoryDescription } = short
    const message = getComposedString(l.need_to_reach_min_variations_number, minimumNumber, categoryDescription)
    throw exception(message, undefined, { categoryId: id })
  }
}
