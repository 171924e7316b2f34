import { nextTick } from 'vue'
import { readProduct } from '../cart/answers'
import { getVariationPrefix } from '../cart/lines'
import { cartRecord } from '../cart/record'
import { CartService } from '../cart/service'
import type { CartItem, Id, ItemDetails, Product, Variation, VariationCategory } from '../cart/types'
import { handleException, iconfirmPromise } from '../kernel/dialogs'
import { VariationStatus, VariationType } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { isInstalledTotemModeEnabled } from '../kernel/identity'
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
import { zoom_image } from '../widgets/viewer'
import { offerAllergens, openAllergenFilter } from './allergens'
import { Availability, StockLabel } from './dishCard'
import { DishChoices, newItem } from './variations'

const { added, removed } = VariationStatus

type ProductDetailParams = {
  productId: Id
  /** A copy of the line of the cart that is to be changed. */
  item?: CartItem
  variationsToAdd?: { id: Id }[] | null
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
  confirmText?: string
  /** Gets what the customer has put together. Whoever asked closes the view. */
  confirmCallback?(details: ItemDetails, product: Product): unknown
  removeCallback?(details: ItemDetails, product: Product): unknown
}

/** Everything that can be chosen for one dish, and what it then costs. Puts nothing into the cart by itself. */
export class SelforderProductDetailModal extends ModalView<ProductDetailParams> {
  override needsCart = true
  dish: DishChoices | null = null

  override async onShown() {
    const product = readProduct(recordOf(await this.load(this.getProduct())))
    CartService.addStockAvailability(product.stockAvailability)
    offerAllergens(product.filters?.allergens)
    this.dish = this.params.item ? this.editedDish(product, this.params.item) : this.newDish(product)
  }

  private getProduct() {
    const { productId, forcedFormatId, forcedCompositionId = -1, forcedStoreId, menuGroupId } = this.params
    return zeltoServerGet<Product>(`out/selforder/products/${encodeURIComponent(productId)}`, {
      composition: forcedCompositionId,
      ...(Number(forcedFormatId) && { format: forcedFormatId }),
      menuGroupId,
      forcedStoreId,
    })
  }

  private newDish(product: Product): DishChoices {
    const { forcedFormatId, forcedCompositionId = -1, variationsToAdd, quantity, discount } = this.params
    const dish = new DishChoices(product, {
      ...newItem(),
      productId: product.id,
      description: product.nome,
      composition: forcedCompositionId,
      quantity: quantity || 1,
      discount: discount || 0,
    })
    dish.loadVariationsToAdd((variationsToAdd ?? []).map(({ id }) => id))
    const formats = product.prices.map(({ format }) => format)
    const usual = formats.find(format => Number(format) === -1) ?? formats[0]
    dish.changeFormat(Number(forcedFormatId) ? (forcedFormatId as Id) : usual)
    FacebookEventsService.viewItem({ content_name: product.nome })
    return dish
  }

  private editedDish(product: Product, item: CartItem): DishChoices {
    const dish = new DishChoices(product, { ...newItem(), ...item, variations: {} })
    dish.buildWorkingVariationsFromItem(item.details)
    dish.evaluateVariationsShowing()
    return dish
  }

  override async apriFilter() {
    await this.live(openAllergenFilter())
    this.dish?.evaluateVariationsShowing()
  }

  private canHaveMore({ quantity }: ItemDetails) {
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
    dish.calculateFinalPrice()
  }

  async confirm() {
    const { dish } = this
    if (!dish) return
    const { product, item } = dish
    try {
      dish.checkForMinimumVariationsNumber()
      const { addToCartAlert } = product
      if (addToCartAlert && !this.params.item && !(await this.live(iconfirmPromise(addToCartAlert)))) return
      this.describe(product, item)
      await this.params.confirmCallback?.(item, product)
    } catch (failure) {
      // The button is free again while the message is read.
      void this.explain(failure as ExceptionRecord)
    }
  }

  /** Says what is wrong, and then shows where: what is missing may stand far from the button. */
  private async explain(failure: ExceptionRecord) {
    await this.live(handleException(failure))
    const { categoryId } = (failure.data ?? {}) as { categoryId?: Id }
    if (categoryId) document.getElementById(`variations${categoryId}`)?.scrollIntoView()
  }

  /** The line's text, and which choice answers which question of the dish. */
  private describe({ nome, variationGroups = [] }: Product, item: ItemDetails) {
    const format = cartRecord.checkout?.options?.formats?.find(({ id }) => sameId(id, item.format))
    if (Number(item.format) === -1) item.description = nome
    else if (format) item.description = `${format.name} ${nome}`
    for (const chosen of Object.values(item.variations)) {
      const isAnswer = ({ id }: { id: Id }) => sameId(id, chosen.originalVariation.id)
      const group = variationGroups.findLast(({ variations }) => variations.some(isAnswer))
      if (group && chosen.status === added) chosen.variationGroupId = Number(group.id)
    }
  }

  remove() {
    return this.dish && this.params.removeCallback?.(this.dish.item, this.dish.product)
  }

  private picture(url: string | undefined, name: string, layout: string) {
    if (!url) return undefined
    const image = <img src={url} alt="" loading="lazy" />
    if (isInstalledTotemModeEnabled()) return <span class={layout}>{image}</span>
    return (
      <button type="button" class={layout} aria-label={name} onClick={() => zoom_image(url, name)}>
        {image}
      </button>
    )
  }

  content() {
    const { dish } = this
    if (!dish) return undefined
    const { nome, descrizione, image, allergenList, availabilityLabel, variations } = dish.product
    return (
      <article class="menu-product dish-detail">
        <h2 class="colore_titolo_articolo">{nome}</h2>
        {this.picture(image, nome, 'menu-picture')}
        {descrizione && <Markup text={descrizione} />}
        {allergenList && <Markup class="dish-allergens" text={allergenList} />}
        <StockLabel product={dish.product} />
        <Availability lines={availabilityLabel} />
        {this.formats(dish)}
        {this.params.showQuantity !== false && this.quantity(dish)}
        {variations.ingredients.length > 0 && (
          <section class="dish-choices">
            <h3>{l.edit_ingredients}</h3>
            <ul class="variations">
              {variations.ingredients.filter(one => dish.isVisible(one)).map(one => this.ingredient(dish, one))}
            </ul>
          </section>
        )}
        {variations.addable.some(({ items }) => items?.length) && (
          <section class="dish-choices">
            <h3>{l.add_ingredients}</h3>
            {variations.addable.map(category => this.additions(dish, category))}
          </section>
        )}
      </article>
    )
  }

  private formats(dish: DishChoices) {
    const { prices } = dish.product
    const { forcedFormatId = null, hidePrices } = this.params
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

  private row(dish: DishChoices, variation: Variation, mark: string, buttons: unknown) {
    const { nome, description, imageUrl, allergenList } = variation
    const status = dish.working(variation)?.status
    const price = dish.getRowPrice(variation)
    return (
      <li key={variation.id} class={{ chosen: status, 'left-out': status === removed }}>
        {this.picture(imageUrl, nome, 'variation-picture')}
        <div>
          <span class="variation-name">
            <span>
              {status === added && `${mark} `}
              {description ? <b>{nome}</b> : nome}
            </span>
            {price !== undefined && <span class="dish-price">{`${price > 0 ? '+' : ''}${currency(price)}`}</span>}
          </span>
          {allergenList && <Markup tag="span" text={allergenList} />}
          {description && <Markup tag="small" text={description} />}
        </div>
        {buttons}
      </li>
    )
  }

  private button(dish: DishChoices, status: number, variation: Variation, isDimmed: boolean) {
    const tap = async ({ currentTarget }: MouseEvent) => {
      const button = currentTarget as HTMLElement
      const row = button.parentElement
      dish.editVariation(status, variation)
      await nextTick()
      // The last piece takes its minus with it; who uses the keys stays in the row.
      if (!button.isConnected) row?.querySelector<HTMLElement>(':scope > button:last-child')?.focus()
    }
    return (
      <button
        type="button"
        aria-disabled={isDimmed}
        aria-label={`${status === added ? '+' : '−'} ${variation.nome}`}
        onClick={tap}
      >
        <i class={`fa fa-${status === added ? 'plus' : 'minus'}`} />
      </button>
    )
  }

  private ingredient(dish: DishChoices, variation: Variation) {
    const { addLabel = '' } = dish.product.variations
    const isCounted = variation.type === VariationType.addableInQuantity
    const mark = isCounted ? `${dish.working(variation)?.quantity}x` : addLabel
    return this.row(dish, variation, mark, [
      this.button(dish, removed, variation, dish.getRemoveIngredientButtonIsDisabled(variation)),
      this.button(dish, added, variation, dish.getAddIngredientButtonIsDisabled(variation)),
    ])
  }

  private additions(dish: DishChoices, category: VariationCategory) {
    const { id, description, config, items = [] } = category
    const offered = items.filter(one => dish.isVisible(one))
    if (!offered.length) return undefined
    return (
      <section id={`variations${id}`}>
        {description && config?.showTitleInApp && <h4>{dish.getFullDescription(category)}</h4>}
        <ul class="variations additions">{offered.map(variation => this.addition(dish, variation))}</ul>
      </section>
    )
  }

  private addition(dish: DishChoices, variation: Variation) {
    const chosen = dish.working(variation)
    const isAdded = chosen?.status === added
    const isDimmed = dish.needsToDisableAddButton(variation)
    if (variation.type === VariationType.addableInQuantity)
      return this.row(dish, variation, `${chosen?.quantity}x`, [
        isAdded && this.button(dish, removed, variation, false),
        this.button(dish, added, variation, isDimmed),
      ])
    return this.row(dish, variation, '✓', this.button(dish, isAdded ? removed : added, variation, !isAdded && isDimmed))
  }

  /** What makes this dish the customer's own, in the words of the cart. */
  private choices({ item, product }: DishChoices) {
    const [{ variations }] = CartService.buildItemFromDetails(item, product).details
    return variations.map(one => `${getVariationPrefix(one)}${one.description}`.trim()).join(', ')
  }

  override footer() {
    if (!this.dish) return undefined
    const { item, product } = this.dish
    const { hidePrices, confirmText } = this.params
    const showsPrice = !hidePrices || (product.showPricesOnAddition && item.amount > 0)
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
        {isInstalledTotemModeEnabled() && (
          <button type="button" class="secondary-button" onClick={this.goBack}>
            {l.go_back}
          </button>
        )}
        <Pulsante class="confirm" azione={this.confirm}>
          <span>{confirmText || getComposedString(l.add_to_cart, item.quantity)}</span>
          {showsPrice && <span>{currency(item.amountToShow ?? 0)}</span>}
        </Pulsante>
      </>
    )
  }
}
