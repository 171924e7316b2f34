/*
 * Lets a customer put one dish together and hands the result to the caller. What the menu already
 * knows can stand there as a provisional dish while the product is read; onShown then replaces it
 * with a fresh DishChoices, either new or rebuilt from a cart line. The buttons work on that one
 * object, whose item carries format, quantity, discount, variations and price. On confirmation the
 * minimums are checked, then the item gets its description and group ids, and only then does the
 * callback receive it.
 */
import { markRaw } from 'vue'
import { getVariationPrefix } from '../cart/lines'
import { cartRecord } from '../cart/record'
import { CartService } from '../cart/service'
import type { CartItem, CatalogueProduct, Id, ItemDetails, Product } from '../cart/types'
import { handleException, iconfirmPromise } from '../kernel/dialogs'
import { VariationStatus } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { Markup } from '../kernel/markup'
import { currency, getComposedString, l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { sameId } from '../kernel/util'
import { ModalView } from '../nav/modal'
import { FacebookEventsService } from '../shop/tracking'
import { Chips } from '../widgets/chips'
import { Pulsante } from '../widgets/pulsante'
import { Stepper } from '../widgets/stepper'
import { offerAllergens, openAllergenFilter } from './allergens'
import { readProduct } from './answers'
import { Choices, picture } from './choices'
import { Availability, StockLabel } from './dishCard'
import { DishChoices, newItem } from './variations'

type ProductDetailParams = {
  productId: Id
  /** What the menu knows of the dish already. It stands there while the rest is read. */
  known?: CatalogueProduct
  /** A copy of the line of the cart that is to be changed. */
  item?: CartItem
  variationsToAdd?: { id: Id; addPrice?: number }[] | null
  /** Anything but null takes the choice of the format away. */
  forcedFormatId?: Id | null
  forcedCompositionId?: Id
  forcedStoreId?: Id
  menuGroupId?: Id
  showQuantity?: boolean
  hidePrices?: boolean
  maxQuantity?: number
  quantity?: number
  discount?: number
  /** Off every piece. */
  pieceDiscount?: number
  confirmText?: string
  /** Gets what the customer has put together. Whoever asked closes the view. */
  confirmCallback?(details: ItemDetails, product: Product): unknown
  removeCallback?(details: ItemDetails, product: Product): unknown
}

/** A dish as the menu knows it: nothing can be chosen yet, and what has been is in the price. */
function knownProduct(dish: CatalogueProduct, chosen: { addPrice?: number }[]): Product {
  const more = chosen.reduce((sum, { addPrice = 0 }) => sum + addPrice, 0)
  // With a normal price of 8 and additions of 1 and 0.5 the provisional price is 9.5; a
  // composition stands at 0, additions or not. The single format -1 is the one newDish looks for
  // first.
  return {
    ...dish,
    image: dish.miniatureImageUrl,
    prices: [{ format: -1, price: dish.isComposition ? 0 : dish.normalPrice + more }],
    variations: { ingredients: [], addable: [] },
    variationGroups: [],
    filters: { allergens: [] },
  }
}

/** Everything that can be chosen for one dish, and what it then costs. Puts nothing into the cart by itself. */
export class SelforderProductDetailModal extends ModalView<ProductDetailParams> {
  override needsCart = true
  /**
   * Set while the view is constructed, so the params have to be there once the ModalView
   * constructor is done. Null without a known dish, and then content and footer stay empty until
   * the product is read.
   */
  dish: DishChoices | null = this.knownDish()
  /** Nothing can be chosen or ordered before. */
  isWhole = false

  override async onShown() {
    // What never changes needs no watching.
    const wait = this.dish ? this.live : this.load
    const product = markRaw(readProduct(recordOf(await wait(this.getProduct()))))
    CartService.addStockAvailability(product.stockAvailability)
    offerAllergens(product.filters.allergens)
    this.dish = this.params.item ? this.editedDish(product, this.params.item) : this.newDish(product)
    // Comes last because it frees the confirm button: when reading or building the dish throws,
    // the button is not enabled.
    this.isWhole = true
    if (!this.params.item) FacebookEventsService.viewItem({ content_name: product.nome })
  }

  private getProduct() {
    const { productId, forcedFormatId, forcedCompositionId = -1, forcedStoreId, menuGroupId } = this.params
    // Number() turns a missing format into NaN and null into 0, so in both cases, and for 0
    // itself, no format is sent.
    return zeltoServerGet(`out/selforder/products/${encodeURIComponent(productId)}`, {
      composition: forcedCompositionId,
      ...(Number(forcedFormatId) && { format: forcedFormatId }),
      menuGroupId,
      forcedStoreId,
    })
  }

  private knownDish() {
    const { known, variationsToAdd } = this.params
    return known ? this.newDish(knownProduct(known, variationsToAdd ?? [])) : null
  }

  private newDish(product: Product): DishChoices {
    const { forcedFormatId, forcedCompositionId = -1, variationsToAdd, quantity, discount, pieceDiscount } = this.params
    // A missing or zero quantity becomes 1. A discount other than zero is taken for the whole line
    // as it is; otherwise pieceDiscount is multiplied up, 0.5 for 3 pieces giving 1.5.
    const dish = new DishChoices(product, {
      ...newItem(),
      productId: product.id,
      description: product.nome,
      composition: forcedCompositionId,
      quantity: quantity || 1,
      discount: discount || (pieceDiscount ?? 0) * (quantity || 1),
    })
    // Before the format is set, so that changeFormat judges these additions too and drops those
    // the format does not offer.
    dish.loadVariationsToAdd((variationsToAdd ?? []).map(({ id }) => id))
    const formats = product.prices.map(({ format }) => format)
    // Format -1 is preferred wherever it stands in the list; without it the first one is taken. A
    // forced format of 0 also ends up here.
    const usual = formats.find(format => Number(format) === -1) ?? formats[0]
    dish.changeFormat(Number(forcedFormatId) ? (forcedFormatId as Id) : usual)
    return dish
  }

  private editedDish(product: Product, item: CartItem): DishChoices {
    // Starts without variations and rebuilds them from the line's details against the product just
    // read, which throws when one is no longer offered. The params for format, quantity and
    // discount play no part here: the line's own values hold.
    const dish = new DishChoices(product, { ...newItem(), ...item, variations: {} })
    dish.buildWorkingVariationsFromItem(item.details)
    dish.evaluateVariationsShowing()
    return dish
  }

  override async apriFilter() {
    await this.live(openAllergenFilter())
    // Additions that the new filter keeps out have to leave the dish, and its price with them.
    this.dish?.evaluateVariationsShowing()
  }

  private canHaveMore({ quantity }: ItemDetails) {
    // No maxQuantity, or 0, means no limit; with 3, a quantity of 2 can still grow and 3 cannot.
    return !this.params.maxQuantity || quantity < this.params.maxQuantity
  }
  incrementQuantity() {
    if (this.dish && this.canHaveMore(this.dish.item)) this.changeQuantity(this.dish, 1)
  }
  decrementQuantity() {
    if (this.dish && this.dish.item.quantity > 1) this.changeQuantity(this.dish, -1)
  }
  private changeQuantity(dish: DishChoices, by: number) {
    dish.item.quantity += by
    // Keeps a discount per piece in step: at 0.5 a piece, going from 2 to 3 raises it from 1 to
    // 1.5. Without pieceDiscount the line's discount stays the same whatever the quantity.
    dish.item.discount += (this.params.pieceDiscount ?? 0) * by
    dish.calculateFinalPrice()
  }

  async confirm() {
    const { dish } = this
    if (!dish) return
    const { product, item } = dish
    try {
      // Throws when a category is below its minimum, so neither the question nor the callback is
      // reached and explain takes over.
      dish.checkForMinimumVariationsNumber()
      const { addToCartAlert } = product
      // Asked for a new dish, not when a cart line is changed; declining ends here without the
      // callback.
      if (addToCartAlert && !this.params.item && !(await this.live(iconfirmPromise(addToCartAlert)))) return
      this.describe(product, item)
      // Hands over the view's own item, not a copy.
      await this.params.confirmCallback?.(item, product)
    } catch (failure) {
      // The button is free again while the message is read.
      void this.explain(failure as ExceptionRecord)
    }
  }

  /** Says what is wrong, and then shows where: what is missing may stand far from the button. */
  private async explain(failure: ExceptionRecord) {
    await this.live(handleException(failure))
    // A failure with categoryId 2 scrolls to the element whose id is variations2; without a
    // category or such an element nothing moves.
    const { categoryId } = (failure.data ?? {}) as { categoryId?: Id }
    if (categoryId) document.getElementById(`variations${categoryId}`)?.scrollIntoView()
  }

  /** The line's text, and which choice answers which question of the dish. */
  private describe({ nome, variationGroups }: Product, item: ItemDetails) {
    // A format that is neither -1 nor among the checkout's formats leaves the description as it
    // was.
    const format = cartRecord.checkout?.options.formats?.find(({ id }) => sameId(id, item.format))
    if (Number(item.format) === -1) item.description = nome
    else if (format) item.description = `${format.name} ${nome}`
    for (const chosen of Object.values(item.variations)) {
      const isAnswer = ({ id }: { id: Id }) => sameId(id, chosen.originalVariation.id)
      // When several groups contain the variation, the last one counts. Variations that were taken
      // out get no group id here.
      const group = variationGroups.findLast(({ variations }) => variations.some(isAnswer))
      if (group && chosen.status === VariationStatus.added) chosen.variationGroupId = Number(group.id)
    }
  }

  remove() {
    return this.dish && this.params.removeCallback?.(this.dish.item, this.dish.product)
  }

  content() {
    const { dish, isWhole } = this
    if (!dish) return undefined
    const { nome, descrizione, image, allergenList, availabilityLabel } = dish.product
    return (
      <article class="menu-product dish-detail" aria-busy={!isWhole}>
        <h2 class="colore_titolo_articolo">{nome}</h2>
        {picture(image, nome, 'menu-picture')}
        {descrizione && <Markup text={descrizione} />}
        {allergenList && <Markup class="dish-allergens" text={allergenList} />}
        <StockLabel product={dish.product} />
        <Availability lines={availabilityLabel} />
        {isWhole ? (
          [this.formats(dish), this.params.showQuantity !== false && this.quantity(dish), <Choices dish={dish} />]
        ) : (
          <div class="preloader" role="status" aria-label={l.caricamento_in_corso} />
        )}
      </article>
    )
  }

  private formats(dish: DishChoices) {
    const { prices } = dish.product
    const { forcedFormatId = null, hidePrices } = this.params
    // Any forced format hides the choice, even 0; a missing one counts as null.
    if (forcedFormatId !== null || prices.length < 2) return undefined
    return (
      <section>
        <h3>{capitalize(l.format)}</h3>
        <Chips>
          {prices.map(({ format, formatDescription, price }) => (
            <button
              type="button"
              aria-pressed={sameId(format, dish.item.format)}
              onClick={() => dish.changeFormat(format)}
            >
              {formatDescription}
              {!hidePrices && <small>{currency(price)}</small>}
            </button>
          ))}
        </Chips>
      </section>
    )
  }

  private quantity({ item }: DishChoices) {
    return (
      <section>
        <h3>{l.quantity}</h3>
        <Stepper
          label={l.quantity}
          value={item.quantity}
          decrement={this.decrementQuantity}
          increment={this.incrementQuantity}
          isLeast={item.quantity <= 1}
          isMost={!this.canHaveMore(item)}
        />
        {this.params.item && (
          <button type="button" class="text-button" onClick={this.remove}>
            {l.selforder_remove_item_from_cart}
          </button>
        )}
      </section>
    )
  }

  /** What makes this dish the customer's own, in the words of the cart. */
  private choices({ item, product }: DishChoices) {
    const [{ variations }] = CartService.buildItemFromDetails(item, product).details
    return variations.map(one => `${getVariationPrefix(one)}${one.description}`.trim()).join(', ')
  }

  override footer() {
    if (!this.dish || this.failure) return undefined
    const { item, product } = this.dish
    const { hidePrices, confirmText } = this.params
    // While the dish is provisional an amount of 0, as a composition has it, stays hidden; once it
    // is whole, 0 is shown too. With hidePrices the product has to allow prices on additions and
    // the amount has to be above 0.
    const showsPrice = hidePrices ? product.showPricesOnAddition && item.amount > 0 : this.isWhole || item.amount > 0
    return (
      <>
        <p class="dish-chosen" role="status">
          {this.choices(this.dish)}
        </p>
        {showsPrice && (
          <p class="spoken" role="status">
            {currency(item.amountToShow ?? 0)}
          </p>
        )}
        <Pulsante class="confirm" disabled={!this.isWhole} azione={this.confirm}>
          <span>{confirmText || getComposedString(l.add_to_cart, item.quantity)}</span>
          {showsPrice && <span>{currency(item.amountToShow ?? 0)}</span>}
        </Pulsante>
      </>
    )
  }
}
