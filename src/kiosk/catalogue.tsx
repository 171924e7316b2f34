/*
 * Puts an order together from a list of categories and their product cards. A tap on a card leads
 * to the menu composer, to the dish composer, or through the variation questions to the detail
 * view. These paths meet in `goOn`, which offers further products or shows a short notice. Views
 * opened here sit on the navigation stack, and their callbacks pop them before anything else is
 * opened, so that the catalogue is on top again. The order itself is not held here: total and
 * checkout button read the shared `cartRecord`.
 */
import { cartRecord } from '../cart/record'
import { CartService, changeCart } from '../cart/service'
import type {
  CatalogueCategory,
  CatalogueProduct,
  Id,
  ItemDetails,
  MandatoryVariation,
  Product,
  Showcase,
} from '../cart/types'
import { isSoldOut } from '../catalogue/dishCard'
import { SelforderMultipleChoicesMenuController } from '../composed/multipleMenu'
import { ialert, iconfirmPromise } from '../kernel/dialogs'
import { MenuType } from '../kernel/enums'
import { htmlEntities } from '../kernel/format'
import { currency, getComposedString, l } from '../kernel/texts'
import { wait } from '../kernel/util'
import { ModalView } from '../nav/modal'
import { Nothing } from '../nav/results'
import { NavigationService } from '../nav/stack'
import { dialog } from '../nav/wait'
import { columns, ProductCard, pictureOf, priceOf } from './cards'
import { TotemCheckoutModal } from './checkout'
import { TotemDishComposerController, TotemMenuComposerModal } from './composers'
import { TotemSelectCouponModal } from './coupon'
import { TotemFidelityModal } from './fidelity'
import { TotemModal } from './frame'
import { resetTotemOrder } from './idle'
import { logoClicked } from './maintenance'
import { TotemProductCategoryModal, TotemProductDetailModal, TotemVariationGroupController } from './product'
import { isTestMode, totemCustomer } from './runtime'

/** Where the dish comes from that is being chosen: one that was offered with another leads to no further offer. */
type Origin = { crossSellProductId?: Id; wasCrossSelling?: boolean }

/** Says what has come into the order, and takes no tap meanwhile. */
export async function itemAddedAnimation(text = l.product_added_to_cart, timeout = 1_000) {
  // The notice stands for 600 ms on top of `timeout`: 1.6 s by default, 3.6 s for the welcome,
  // which passes 3,000.
  dialog(() => (
    <p class="totem-added">
      <i class="fa fa-check-circle" />
      <span>{text}</span>
    </p>
  ))
  await wait(600 + timeout)
  dialog()
}

/** On which an order is put together. It stays under everything that follows. */
export class TotemCatalogModal extends TotemModal(ModalView<{ data: Showcase }>) {
  override needsCart = true
  override skipCloseButton = true
  /**
   * Field initialisers run after the base constructor, so `params` has to be set by then. With no
   * categories this is undefined, and `content` draws the empty result.
   */
  selectedCategory: CatalogueCategory | undefined = this.categories[0]

  private get categories() {
    return this.params.data.categorie
  }
  private get canCartBeCheckedOut() {
    return !!cartRecord.cart?.items.length
  }

  selectCategory(category: CatalogueCategory) {
    this.selectedCategory = category
  }

  /**
   * The checks go from the strongest to the weakest: a sold-out product is refused before any
   * composer opens. An undefined answer to the variation questions ends the choice quietly, while
   * an empty list is truthy and still opens the detail view.
   */
  async selectProductClick(product: CatalogueProduct, origin: Origin = {}): Promise<unknown> {
    if (isSoldOut(product)) return ialert(l.product_sold_out_error_message)
    if (product.isMenuActivator) return this.startNewMenuComposition(product)
    if (product.isComposition) return this.startNewComposition(product)
    const variations = await this.live(new TotemVariationGroupController(product).run())
    if (variations) await this.selectProduct(product, variations, origin)
  }

  private selectProduct(product: CatalogueProduct, variationsToAdd: MandatoryVariation[], origin: Origin) {
    return NavigationService.push(TotemProductDetailModal, '', {
      ...{ productId: product.id, known: { ...product, miniatureImageUrl: pictureOf(product) }, variationsToAdd },
      confirmCallback: (details: ItemDetails, whole: Product) => this.saveItem(details, whole, product, origin),
    })
  }

  /**
   * Called by the detail view on confirmation. When the change of the cart is not taken, it
   * returns before the pop: the detail view stays open with what was chosen, and nothing is
   * announced.
   */
  private async saveItem(details: ItemDetails, whole: Product, product: CatalogueProduct, origin: Origin) {
    const { crossSellProductId, wasCrossSelling } = origin
    const sent = CartService.buildAndPushItem({ ...details, crossSellProductId }, whole)
    if (!(await this.live(changeCart(sent)))) return
    await NavigationService.pop()
    // Not awaited, so the confirmation is over before the offer or the notice is.
    void this.goOn(product, wasCrossSelling)
  }

  /** What goes well with it is offered, or it is said that it has come into the order. */
  private async goOn(product: CatalogueProduct, wasCrossSelling = false) {
    // The order of the two tests matters: for a product that was itself an offer,
    // `handleCrossSelling` is not even called, and the notice is shown. Where an offer is made,
    // the notice is left out because the offer's own text says the same.
    if (wasCrossSelling || !(await this.handleCrossSelling(product))) await itemAddedAnimation()
  }

  /** Answers whether there was something to offer. */
  private async handleCrossSelling(added: CatalogueProduct) {
    // The id of the product just added travels on as `crossSellProductId`. If product 7 offers
    // product 9 and 9 is a plain product, 9 is saved with `crossSellProductId` 7. The name goes
    // through `htmlEntities` because the description is put together as markup.
    const { id: crossSellProductId, nome, crossSellingProducts: products = [] } = added
    if (!products.length) return false
    await NavigationService.push(TotemProductCategoryModal, '', {
      ...{ products, showNoThanksButton: true },
      // She hears only here that it has come into her order.
      description: `<small>✓ ${htmlEntities(nome)}: ${l.product_added_to_cart}</small><h2>${l.we_recommend_you_to_try_also}</h2>`,
      // Null means that the offer was declined. The offer is popped first in either case, so a
      // chosen product opens its views right above the catalogue.
      confirmCallback: async (product: CatalogueProduct | null) => {
        await NavigationService.pop()
        if (product) void this.selectProductClick(product, { crossSellProductId, wasCrossSelling: true })
      },
    })
    return true
  }

  private startNewComposition(product: CatalogueProduct) {
    // A missing format or composition is handed over as null, not as undefined.
    const { formatId = null, compositionId = null, compositionCategory: category, pluId, id } = product
    // The instance is not kept: creating it is all that is done here, and `confirmCallback` is the
    // way back.
    new TotemDishComposerController({
      ...{ formatId, compositionId, category, pluId, compositeProductId: id },
      confirmCallback: () => this.goOn(product),
    })
  }

  private startNewMenuComposition(product: CatalogueProduct) {
    const { menuId = '', menu } = product
    // This controller gets a callback without a pop, since nothing was pushed here for it. The
    // composer below is pushed here and so has to be popped here.
    if (menu?.type === MenuType.multpleChoices)
      return void new SelforderMultipleChoicesMenuController({ menuId, confirmCallback: () => this.goOn(product) })
    return NavigationService.push(TotemMenuComposerModal, '', {
      menuId,
      confirmCallback: async () => {
        await NavigationService.pop()
        void this.goOn(product)
      },
    })
  }

  selectFidelity() {
    // Once a customer is known the button does nothing, except in test mode, where another sign-in
    // can be tried.
    if (totemCustomer() && !isTestMode()) return
    return NavigationService.push(TotemFidelityModal, '', {
      // The fidelity view goes before the coupons open, so that leaving the coupons leads to the
      // catalogue and not back to the sign-in.
      openCouponsCallback: async () => {
        await NavigationService.pop()
        await this.selectCoupon()
      },
      callbackSuccess: async () => {
        await NavigationService.pop()
        // Read only now, after the sign-in has succeeded. The empty defaults keep the word
        // "undefined" out of the welcome.
        const { nome, cognome } = totemCustomer() ?? {}
        void itemAddedAnimation(`${l.totem_welcome}, ${nome ?? ''} ${cognome ?? ''}!`, 3_000)
      },
    })
  }

  selectCoupon() {
    return NavigationService.push(TotemSelectCouponModal, '', {
      callbackSuccess: async (name = '') => {
        await NavigationService.pop()
        void itemAddedAnimation(getComposedString(l.coupon_added_to_cart_success, name))
      },
    })
  }

  /** The start would forget the order without a question. */
  override inPlaceOfBack() {
    return this.resetCart()
  }

  async resetCart() {
    if (await this.live(iconfirmPromise(l.totem_reset_order_confirm))) await resetTotemOrder()
  }

  openCheckout() {
    // Tested again here because the button is only `aria-disabled`: it looks dimmed, but its taps
    // still arrive.
    if (this.canCartBeCheckedOut) return NavigationService.push(TotemCheckoutModal, '', {})
  }

  content() {
    // One test in `products` covers two cases: no category selected, and a selected category
    // without products. Both draw `Nothing`.
    const { selectedCategory } = this
    return columns({
      title: selectedCategory?.nome,
      entries: this.categories.map(value => ({ value, name: value.nome, picture: value.totemImageUrl })),
      selected: selectedCategory,
      select: this.selectCategory,
      onLogo: logoClicked,
      products: !selectedCategory?.products.length ? (
        <Nothing />
      ) : (
        selectedCategory.products.map(product => (
          <ProductCard
            key={product.id}
            product={product}
            price={priceOf(product.normalPrice)}
            onOpen={this.selectProductClick}
          />
        ))
      ),
    })
  }

  override footer() {
    // Before there is a cart, the total reads zero pieces and a zero amount.
    const { totalQuantity = 0, amount = 0 } = cartRecord.cart ?? {}
    const customer = totemCustomer()
    return (
      <div class="totem-order">
        <div>
          <button type="button" class="totem-side" onClick={this.selectFidelity}>
            <i class="fa fa-credit-card" />
            {customer ? `${customer.nome} ${customer.cognome}` : 'Fidelity'}
          </button>
          <button type="button" class="totem-side" onClick={this.selectCoupon}>
            <i class="fa fa-tag" />
            Coupon
          </button>
          <output id="totemCurrentOrderTotal">
            {totalQuantity}
            {l.totem_pieces} | {currency(amount)}
          </output>
        </div>
        <div>
          <button type="button" class="pulsante secondario" onClick={this.resetCart}>
            {l.void_order}
          </button>
          <button
            type="button"
            class={['pulsante', { dimmed: !this.canCartBeCheckedOut }]}
            aria-disabled={!this.canCartBeCheckedOut}
            onClick={this.openCheckout}
          >
            {l.confirm_and_pay}
          </button>
        </div>
      </div>
    )
  }
}
