/*
 * Gives the kiosk its own screens for choosing: a product's details, a grid to take one product
 * from, and one question for a variation group. Two controllers keep the app's logic and replace
 * how it asks, turning each view into a promise. An answer is kept until its view has closed and
 * only then handed on. Closing without an answer gives false, which for a gift is kept apart from
 * an explicit no.
 */
import type { CouponProduct, MandatoryGroup, MandatoryVariation } from '../cart/types'
import { SelforderProductDetailModal } from '../catalogue/productDetail'
import { VariationGroupController } from '../catalogue/variationGroups'
import { currencyOrFree, SelforderCouponProductController } from '../checkout/couponProduct'
import { htmlEntities } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { currency, getCurrencyLabel, l } from '../kernel/texts'
import { deepClone } from '../kernel/util'
import { ModalView } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { priceLabel } from '../widgets/options'
import { Card, priceOf } from './cards'
import { TotemModal } from './frame'

/**
 * Adds nothing to the ordinary detail view but what the mixin brings, such as the full screen, the
 * close and back buttons and the inactivity timer.
 */
export class TotemProductDetailModal extends TotemModal(SelforderProductDetailModal) {}

/**
 * What the grid reads of a product. The first picture that is not empty is shown, in the order
 * imageUrl, totemImageUrl, miniatureImageUrl.
 */
type Offered = {
  nome: string
  normalPrice: number
  /** Of a gift. */
  discountedPrice?: number
  imageUrl?: string
  totemImageUrl?: string
  miniatureImageUrl?: string
}

type ListParams = {
  /** Markup. */
  description?: string
  products: Offered[]
  /**
   * Adds the button that answers null; without it, the view can only be closed or answered with a
   * product.
   */
  showNoThanksButton?: boolean
  /** Gets null from who wants none of them. Whoever asked closes the view. */
  confirmCallback(product: Offered | null): unknown
}

/** A few products, to take one of. */
export class TotemProductCategoryModal extends TotemModal(ModalView<ListParams>) {
  content() {
    const { description, products, confirmCallback } = this.params
    return (
      <div class="totem-offer">
        {description && <Markup class="totem-title" text={description} />}
        <div class="totem-grid">
          {products.map(product => {
            // Only undefined means that there is no gift price. A discountedPrice of 0 still
            // counts as one and stands beside the struck-out normal price. The callback gets a
            // deep copy, so changes to what was picked do not reach the list.
            const { nome, normalPrice, discountedPrice, imageUrl, totemImageUrl, miniatureImageUrl } = product
            return (
              <Card
                name={nome}
                picture={imageUrl || totemImageUrl || miniatureImageUrl}
                price={discountedPrice === undefined ? priceOf(normalPrice) : undefined}
                onTap={() => confirmCallback(deepClone(product))}
              >
                {discountedPrice !== undefined && (
                  <span>
                    <s>{currency(normalPrice)}</s> <b>{currencyOrFree(discountedPrice)}</b>
                  </span>
                )}
              </Card>
            )
          })}
        </div>
      </div>
    )
  }

  override footer() {
    const { showNoThanksButton, confirmCallback } = this.params
    return [
      this.backButton(),
      showNoThanksButton && (
        <button type="button" class="pulsante" onClick={() => confirmCallback(null)}>
          {l.no_grazie}
        </button>
      ),
    ]
  }
}

type UpsellParams = {
  variationGroup: MandatoryGroup
  /** Hears when the view has closed, of nothing where nothing was chosen. */
  confirmCallback(variation: MandatoryVariation | false): unknown
}

/** One question about a dish. */
export class TotemUpsellModal extends TotemModal(ModalView<UpsellParams>) {
  /**
   * Stays false until a card is tapped, which is what closing the view in another way reports.
   */
  private answer: MandatoryVariation | false = false

  getPriceLabel(variation: MandatoryVariation) {
    const label = priceLabel(variation)
    // An empty label is returned as it is, so no currency stands alone on the card.
    return label && `${label} ${getCurrencyLabel()}`
  }

  private async choose(variation: MandatoryVariation) {
    // Has to be stored before goBack, since onLeft reads it when the view goes.
    this.answer = deepClone(variation)
    await this.goBack()
  }

  override onLeft() {
    this.params.confirmCallback(this.answer)
  }

  content() {
    const { description, variations } = this.params.variationGroup
    return (
      <div class="totem-offer">
        <h2>{description}</h2>
        <div class="totem-grid">
          {variations.map(variation => (
            <Card
              name={variation.nome}
              picture={variation.imageUrl}
              price={this.getPriceLabel(variation)}
              onTap={() => this.choose(variation)}
            />
          ))}
        </div>
      </div>
    )
  }
}

export class TotemVariationGroupController extends VariationGroupController {
  protected override ask(variationGroup: MandatoryGroup): Promise<MandatoryVariation | false> {
    // The view gets resolve itself as its callback, so the promise settles on leaving, with the
    // chosen variation or false.
    return new Promise(
      resolve => void NavigationService.push(TotemUpsellModal, '', { variationGroup, confirmCallback: resolve }),
    )
  }
}

/** The gift of a coupon. Who closes the list has not answered yet. */
export class TotemCouponProductController extends SelforderCouponProductController {
  protected override pick(): Promise<CouponProduct | 'none' | false> {
    const { products, title } = this.params
    // The list draws its description as markup, so the title is escaped to show its signs as they
    // were written.
    const description = `<h2>${htmlEntities(title)}</h2>`
    return new Promise(resolve => {
      // Ends as a product, as 'none' from the button that declines, or still as false when the
      // view was closed with neither.
      let answer: CouponProduct | 'none' | false = false
      const list = { products, description, showNoThanksButton: true }
      const confirmCallback = async (product: CouponProduct | null) => {
        answer = product ?? 'none'
        // The list does not close itself after a tap, so it is taken off here, once the answer is
        // stored.
        await NavigationService.pop()
      }
      // Waiting for the view's end rather than for a tap also covers the back button, which never
      // calls confirmCallback; the promise would otherwise stay open.
      void NavigationService.push(TotemProductCategoryModal, '', { ...list, confirmCallback }).then(
        ({ viewInstance }) => viewInstance.atEnd(() => resolve(answer)),
      )
    })
  }

  protected override chooseVariations(product: CouponProduct) {
    // Puts the gift's own questions through the kiosk's controller, so they appear as
    // TotemUpsellModal too.
    return new TotemVariationGroupController(product).run()
  }
}
