/*
 * Offers the products of a coupon one round at a time: the list, then the variations, then the
 * product detail, which turns the result into a cart line. Each round ends in a refusal, a product
 * that was taken, or a return to the list. The `take` function from the params sends the choice,
 * and a product for which it answers false leaves the detail open. Rounds go on only while there
 * is a cart and the screen that was on top at the start is on top again.
 */
import { buildItemFromDetails } from '../cart/lines'
import { cartRecord } from '../cart/record'
import type { CartLine, CouponProduct, ItemDetails, MandatoryVariation, Product } from '../cart/types'
import { SelforderProductDetailModal } from '../catalogue/productDetail'
import { VariationGroupController } from '../catalogue/variationGroups'
import { iconfirmPromise } from '../kernel/dialogs'
import { CouponProductChoice } from '../kernel/enums'
import { capitalize, maxLength } from '../kernel/format'
import { plainText } from '../kernel/markup'
import { currency, l } from '../kernel/texts'
import { deepClone, wait } from '../kernel/util'
import { Flow } from '../nav/flow'
import { PopupModalView, screenOnTop } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { PopupHeading } from '../widgets/options'

const DESCRIPTION = 110
const SLIDING_MS = 50

/** Money, or the word for what costs none. */
export const currencyOrFree = (amount: number) => (amount ? currency(amount) : l.free)

/**
 * `product` goes with CouponProductChoice.product; a refusal is sent without it.
 */
export type CouponChoice = { choice: number; product?: CartLine }

/** The products that a coupon gives. Closing it means to decline them all, and is asked about. */
export class SelectCouponProductModal extends PopupModalView<
  { products: CouponProduct[]; title: string },
  CouponProduct | 'none'
> {
  /**
   * Leaves with 'none' only once the question is confirmed; otherwise the list stays open.
   */
  override async closePopup() {
    if (await iconfirmPromise(l.are_you_sure_you_want_to_skip_this_offer, capitalize(l.warning)))
      await this.leave('none')
  }
  /**
   * Leaves without a question. The answer false makes `run` stop without calling `take`, so
   * nothing is declined, unlike 'none'.
   */
  override giveWay() {
    return this.leave(false)
  }

  content() {
    const { products, title } = this.params
    return (
      <>
        <PopupHeading title={title} close={this.closePopup} />
        <div class="popup-rows coupon-products">
          {products.map(product => {
            const { nome, descrizione = '', normalPrice, discountedPrice, miniatureImageUrl } = product
            // The answer is a copy, so later steps cannot alter the entry in `products`, which the
            // next round lists again.
            return (
              <button type="button" onClick={() => this.leave(deepClone(product))}>
                <span>
                  <b>{nome}</b>
                  <small>{maxLength(plainText(descrizione), DESCRIPTION)}</small>
                  <span>
                    <s>{currencyOrFree(normalPrice)}</s> <b>{currencyOrFree(discountedPrice)}</b>
                  </span>
                </span>
                {miniatureImageUrl && <img src={miniatureImageUrl} alt="" />}
              </button>
            )
          })}
          <button type="button" onClick={this.closePopup}>
            {l.no_grazie}
          </button>
        </div>
      </>
    )
  }
}

type Params = {
  products: CouponProduct[]
  title: string
  /** Sends a choice. Answers whether it has been taken. */
  take(choice: CouponChoice): Promise<boolean>
}

/** Leads from the list of a coupon's products to the one that she wants, as she wants it, or to none. */
export class SelforderCouponProductController {
  protected flow = new Flow()

  constructor(readonly params: Params) {}

  /** Resolves when a choice has been taken, or cannot be. Whoever leaves a product comes back to the list. */
  async run() {
    const { take } = this.params
    const began = screenOnTop()
    // Whoever has lost her cart goes home, and is asked nothing there.
    while (screenOnTop() === began && cartRecord.cart) {
      const product = await this.pick()
      if (!product) break
      if (product === 'none') return take({ choice: CouponProductChoice.noProduct })
      const variations = await this.chooseVariations(product)
      if (variations && (await this.openProductDetail(product, variations))) return true
      // Waits at least once, then for as long as a screen is leaving. The loop condition looks at
      // the top screen, and a product still sliding away there would end the run too early.
      do await wait(SLIDING_MS)
      while (NavigationService.isLeaving)
    }
    return false
  }

  protected pick(): Promise<CouponProduct | 'none' | false> {
    return new SelectCouponProductModal(this.params).ask()
  }
  protected chooseVariations(product: CouponProduct) {
    return new VariationGroupController(product).run()
  }

  /**
   * Settles when the detail view ends, however it ends, and not at the confirmation itself. Left
   * without a confirmed choice, it gives false and `run` goes back to the list.
   */
  protected openProductDetail(product: CouponProduct, variationsToAdd: MandatoryVariation[]): Promise<boolean> {
    // A normalPrice of 8 and a discountedPrice of 5 are handed on as a discount of 3.
    const { id: productId, normalPrice, discountedPrice, forcedFormatId, forcedQuantity: quantity } = product
    let isTaken = false
    return new Promise(resolve => {
      void this.flow
        .push(SelforderProductDetailModal, l.dettagli, {
          ...{ productId, variationsToAdd, forcedFormatId, quantity, showQuantity: false },
          discount: normalPrice - discountedPrice,
          // `isTaken` must be set before the flow is closed, because the end of the view resolves
          // the promise with the value it has then.
          confirmCallback: async (details: ItemDetails, whole: Product) => {
            const line = buildItemFromDetails(details, whole)
            if (!(await this.params.take({ choice: CouponProductChoice.product, product: line }))) return
            isTaken = true
            await this.flow.close()
          },
        })
        .then(view => view.atEnd(() => resolve(isTaken)))
    })
  }
}
