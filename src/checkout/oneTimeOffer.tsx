/*
 * Reads the shop's one-time offer and shows it in a modal view, in one of two ways. In an offer of
 * type `chooseProduct` the dishes gather in `choices` and reach the cart together when she
 * confirms; in the others each dish goes into the cart as soon as its detail view is confirmed.
 * What was taken before comes from the cart's session, which also says when the countdown began.
 * The end of that countdown drops the pending choices. Confirming and running out both end in
 * `successCallback`, which leaves closing to the caller.
 */
import { buildItemFromDetails, getOrderedProductNumber } from '../cart/lines'
import { cartRecord } from '../cart/record'
import { CartService, changeCart } from '../cart/service'
import type { CartLine, Checkout, Id, ItemDetails, Product } from '../cart/types'
import { SelforderProductDetailModal } from '../catalogue/productDetail'
import { ialert, iconfirmPromise } from '../kernel/dialogs'
import { OtoPromoType, OtoQuantityAddToCartType } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { amount, flag, id, type Known, list, record, text, words } from '../kernel/records'
import { currency, l } from '../kernel/texts'
import { cents, exception, sameId } from '../kernel/util'
import { Flow } from '../nav/flow'
import { ModalView } from '../nav/modal'
import { Pulsante } from '../widgets/pulsante'
import { sessionOf } from './changes'
import { currencyOrFree } from './couponProduct'
import { countDown, endOf } from './deadline'

const readProduct = record({
  productId: id,
  description: words,
  miniatureImageUrl: text,
  originalPrice: amount,
  discountedPrice: amount,
  format: id,
})
type OfferProduct = Known<typeof readProduct>

/** What the shop offers once with an order. */
export const readOffer = record({
  id,
  /** One of `OtoPromoType`, and one of `OtoQuantityAddToCartType`. */
  promoType: amount,
  quantityAddToCartType: amount,
  /** In all. */
  availableQuantity: amount,
  /** From when it was first shown; 0 where it does not end. */
  limitMinutesNumberOffer: amount,
  showTimeExpiredOffer: flag,
  /** Markup, as `reopenText` is. */
  popupContent: text,
  reopenText: text,
  allowReopenPopup: flag,
  showFreeShippingThresholdUpsell: flag,
  products: list(readProduct),
})
export type OneTimeOffer = Known<typeof readOffer>

/** A dish that she has from before, or one that she has just put together. */
type Choice = { productId: Id; quantity: number } | CartLine

/**
 * The session keeps product ids and quantities alone, no prices. That is why the view has to look
 * up what earlier choices cost among the cart's items.
 */
const readSession = record({
  track: record({
    one_time_offer_shown_date_time: text,
    one_time_offer_product_choices: list(record({ productId: id, quantity: amount })),
  }),
})

/** What the cart remembers of its offer. */
export const trackOf = ({ cart }: Checkout) => readSession(sessionOf(cart)).track

/** Whether some of it stands in the cart. */
export const hasTaken = (checkout: Checkout) => trackOf(checkout).one_time_offer_product_choices.length > 0

/** Whether she has as much of it as she can have. */
export function hasAll(checkout: Checkout, { promoType, quantityAddToCartType, availableQuantity }: OneTimeOffer) {
  // An offer of another type, or one with unlimited quantity, has no upper bound here, so `hasAll`
  // answers false for it however much was taken.
  const isLimited =
    promoType === OtoPromoType.chooseProduct && quantityAddToCartType !== OtoQuantityAddToCartType.unlimitedQuantity
  // The bound counts pieces over all products together: with 3 available, 2 of one dish and 1 of
  // another make 3 and the offer is used up.
  const taken = trackOf(checkout).one_time_offer_product_choices
  return isLimited && taken.reduce((sum, { quantity }) => sum + quantity, 0) >= availableQuantity
}

type OfferParams = {
  oto: OneTimeOffer
  /**
   * The record at the time of opening. It seeds `choices` and the amounts; later reads go through
   * the `checkout` getter, which prefers the cart's current record.
   */
  checkout: Checkout
  /** Gets the new record. Whoever asked closes the view. */
  successCallback(checkout: Checkout): unknown
  addMoreProductsCallback(): unknown
}

/** Dishes at a better price, for as long as the offer lasts. */
export class OneTimeOfferDetailModal extends ModalView<OfferParams> {
  override needsCart = true
  /**
   * Starts with what the session remembers and takes in full cart lines as she chooses. Both kinds
   * carry `productId` and `quantity`, which is all that the sums here rely on. Changes assign a
   * new list instead of altering this one.
   */
  choices: Choice[] = trackOf(this.params.checkout).one_time_offer_product_choices
  /** What those of each product cost. */
  private amounts: Record<Id, number> = Object.fromEntries(
    this.params.checkout.cart.items.map(item => [item.oneTimeOfferId ? item.productId : '', item.amount]),
  )
  left: [minutes: string, seconds: string] = ['00', '00']
  /**
   * Holds the detail view of one product above the offer. It is closed after a dish is accepted,
   * and also when time runs out while it is open.
   */
  protected detail = new Flow()
  /** What has been chosen since would be lost. */
  private isChanged = false

  override async beforeLeaving() {
    // Rejecting is what keeps the view open. Without a cart there is nothing to lose, so no
    // question is asked.
    if (this.isChanged && cartRecord.cart && !(await iconfirmPromise(l.leave_choices))) throw new Error('she stays')
  }

  override onBuilt() {
    const end = endOf(
      this.params.oto.limitMinutesNumberOffer,
      trackOf(this.params.checkout).one_time_offer_shown_date_time,
    )
    // No end means no countdown: `left` keeps its zeros and `expire` is not scheduled.
    if (!end) return
    countDown(
      this,
      end,
      (...left) => {
        this.left = left
      },
      this.expire,
    )
  }

  /** With what she has taken meanwhile. */
  private get checkout() {
    return cartRecord.checkout ?? this.params.checkout
  }

  private async expire() {
    // Both fields are reset before the alert is awaited: what she had pending no longer counts,
    // and leaving the view must not ask about choices that are gone. With the list empty,
    // `addChoiceToCart` below sends a refusal for an offer with a choice.
    this.choices = []
    this.isChanged = false
    await this.live(ialert(l.one_time_offer_expired, { button: l.ok_got_it }))
    await this.detail.close()
    // What she has taken before stays hers.
    if (hasTaken(this.checkout)) await this.params.successCallback(this.checkout)
    else await this.addChoiceToCart()
  }

  protected get isChoice() {
    return this.params.oto.promoType === OtoPromoType.chooseProduct
  }
  protected get isUnlimited() {
    return this.params.oto.quantityAddToCartType === OtoQuantityAddToCartType.unlimitedQuantity
  }

  protected chosenQuantity(productId: Id) {
    // Without a choice the dishes are already in the cart, so the count comes from there and not
    // from `choices`.
    if (!this.isChoice) return getOrderedProductNumber(productId)
    return this.choices.reduce((sum, one) => sum + (sameId(one.productId, productId) ? one.quantity : 0), 0)
  }
  /** How many can still be had beside those of one product. */
  protected quantityAvailability(but?: Id) {
    // The product itself is left out because choosing it again replaces its line. With 5
    // available, 2 of A and 1 of B chosen, A may go up to 5 - 1 = 4, not merely the 2 still free.
    const others = this.choices.filter(({ productId }) => !sameId(productId, but))
    return this.params.oto.availableQuantity - others.reduce((sum, { quantity }) => sum + quantity, 0)
  }

  executeProductDetailOpen({ productId, format: forcedFormatId, originalPrice, discountedPrice }: OfferProduct) {
    // Undefined stands for no limit, which differs from 0: only 0 stops the detail view from
    // opening.
    const most = this.isChoice && !this.isUnlimited ? this.quantityAvailability(productId) : undefined
    if (most === 0) return ialert(l.quantity_error_versus_quantity_obtainable)
    return this.detail.push(SelforderProductDetailModal, undefined, {
      ...{ productId, forcedFormatId, forcedCompositionId: -1, maxQuantity: most },
      pieceDiscount: originalPrice - discountedPrice,
      confirmText: this.isChoice ? l.choose_product : undefined,
      quantity: (this.isChoice && this.chosenQuantity(productId)) || 1,
      confirmCallback: this.handleItemDetails,
    })
  }

  async handleItemDetails(details: ItemDetails, product: Product) {
    const { oto } = this.params
    // The offer's id on the line marks it as taken from the offer; the amounts above are looked up
    // by that same mark.
    const line = buildItemFromDetails(details, product, { oneTimeOfferId: oto.id })
    if (!this.isChoice) {
      // When the cart change yields nothing, the detail view stays open with what she has entered.
      if (!(await this.live(changeCart(CartService.pushItem(line, '?getTimeslots=1'))))) return
    } else if (!this.isUnlimited && line.quantity > this.quantityAvailability(product.id))
      throw exception(l.quantity_error_versus_quantity_obtainable)
    else {
      // The new line takes the place of an earlier one for the same product, so quantities are not
      // added up: 2 and then 3 of a dish make 3.
      this.choices = [...this.choices.filter(({ productId }) => !sameId(productId, product.id)), line]
      this.amounts[product.id] = details.amountToShow ?? 0
      this.isChanged = true
    }
    await this.detail.close()
  }

  removeProduct({ productId: removed }: OfferProduct) {
    this.choices = this.choices.filter(({ productId }) => !sameId(productId, removed))
  }

  /** Without a choice the offer is declined. */
  async addChoiceToCart() {
    const { oto, successCallback } = this.params
    // The whole list is sent, even when it is empty, since that is how the offer is declined.
    // Without a choice the cart already holds the dishes and its current record is handed on.
    const checkout = this.isChoice
      ? await this.live(changeCart(CartService.pushOfferChoices(oto.id, this.choices)))
      : cartRecord.checkout
    if (!checkout) return
    // Must come before the callback: the caller closes the view there, and `beforeLeaving` would
    // otherwise ask about choices that have just been stored.
    this.isChanged = false
    await successCallback(checkout)
  }

  content() {
    const { oto, addMoreProductsCallback } = this.params
    // Taken from the current record, not from the one at opening, so the message can follow dishes
    // added meanwhile.
    const { enableFreeDeliveryUpsell, freeDeliveryUpsellMessage } = this.checkout.options
    return (
      <div class="one-time-offer">
        {this.timeLeft()}
        <Markup text={oto.popupContent} />
        <div class="offer-products">{oto.products.map(this.card)}</div>
        {oto.showFreeShippingThresholdUpsell && !!enableFreeDeliveryUpsell && freeDeliveryUpsellMessage && (
          <button type="button" class="scheda free-delivery" onClick={addMoreProductsCallback}>
            <i class="fa fa-motorcycle" /> <Markup tag="span" text={freeDeliveryUpsellMessage} />
          </button>
        )}
      </div>
    )
  }

  protected timeLeft() {
    const { showTimeExpiredOffer, limitMinutesNumberOffer } = this.params.oto
    const [minutes, seconds] = this.left
    return (
      showTimeExpiredOffer &&
      limitMinutesNumberOffer > 0 && (
        <div role="timer">
          <p>{l.time_to_expired_one_time_offer}</p>
          <p class="time-left">
            <span>
              <b>{minutes}</b> {l.minutes2}
            </span>
            <span>
              <b>{seconds}</b> {l.seconds}
            </span>
          </p>
        </div>
      )
    )
  }

  private card(product: OfferProduct) {
    const { productId, description, miniatureImageUrl, originalPrice, discountedPrice } = product
    const chosen = this.chosenQuantity(productId)
    return (
      <div key={productId} class="scheda">
        <button type="button" onClick={() => this.executeProductDetailOpen(product)}>
          {miniatureImageUrl && <img src={miniatureImageUrl} alt="" />}
          <span>
            <b>{description}</b>
            <span>
              {originalPrice !== discountedPrice && <s>{currencyOrFree(originalPrice)}</s>}{' '}
              <b>{currencyOrFree(discountedPrice)}</b>
            </span>
            {this.isChoice && !this.isUnlimited && (
              <small>
                ({l.getting_quantity}: {this.quantityAvailability()})
              </small>
            )}
          </span>
          {chosen > 0 && <span class="count">{chosen}</span>}
        </button>
        {this.isChoice && chosen > 0 && (
          <button type="button" class="text-button" onClick={() => this.removeProduct(product)}>
            {l.elimina}
          </button>
        )}
      </div>
    )
  }

  getConfirmButtonText() {
    if (!this.isChoice) return capitalize(l.continua)
    // An empty list makes the same button a refusal, and its label says so.
    return capitalize(this.choices.length ? l.aggiungi_al_carrello : l.forse_piu_tardi)
  }

  override footer() {
    // Added up in whole cents to keep fractions from drifting: 4.10 and 2.20 give 410 + 220 = 630,
    // shown as 6.30. An amount covers its whole line, so the quantity is not multiplied in.
    const amount = this.choices.reduce((sum, { productId }) => sum + cents(this.amounts[productId]), 0)
    return (
      <Pulsante class="confirm" azione={this.addChoiceToCart}>
        <span>{this.getConfirmButtonText()}</span>
        {amount > 0 && <span>{currency(amount / 100)}</span>}
      </Pulsante>
    )
  }
}
