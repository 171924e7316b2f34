import { fullAddress } from '../cart/address'
import { CartLineView } from '../cart/lineView'
import { cartRecord } from '../cart/record'
import { CartService, changeCart } from '../cart/service'
import type {
  Address,
  CartItem,
  Checkout,
  CheckoutOptions,
  DeliveryMethod,
  ItemDetails,
  Payment,
  Product,
  Timeslot,
} from '../cart/types'
import { SelforderProductDetailModal } from '../catalogue/productDetail'
import { handleException, ialert, iconfirmPromise } from '../kernel/dialogs'
import { ZeltoServerError } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { Pulsante, whileBlocked } from '../kernel/guard'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { currency, getComposedString, l, option } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { deepClone } from '../kernel/util'
import { PromptModal } from '../modals/input'
import { PopupHeading } from '../modals/options'
import { ModalView, PopupModalView } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { field } from '../nav/view'
import { currentCartSelforderActionOrStoreList } from '../orders/start'
import { FacebookEventsService } from '../start/tracking'
import { SelforderEditPrepaidAmountModal } from './numbers'
import { checkoutCart, handleOrderDishesLimitReached } from './placing'

const same = (one: unknown, other: unknown) => String(one ?? '') === String(other ?? '')

const REFRESH_MS = 10_000
const NOTES = 150

const METHOD = 'Metodo di consegna'

class PickDeliveryMethodPopupModal extends PopupModalView<{ deliveryMethods: DeliveryMethod[] }, DeliveryMethod> {
  content() {
    return (
      <>
        <PopupHeading title={METHOD} />
        <div class="popup-rows">
          {this.params.deliveryMethods.map(method => (
            <button type="button" disabled={!method.valid} onClick={() => this.leave(method)}>
              <span>{method.description}</span>
              <small>{method.rejectionReason}</small>
            </button>
          ))}
        </div>
      </>
    )
  }
}

type DeliveryFormSettings = Record<`mandatory${'Floor' | 'Doorbell' | 'Apartment'}InCheckout`, unknown>

const minute = ({ timeslot }: Timeslot) => Number(timeslot.slice(0, 2)) * 60 + Number(timeslot.slice(3))

/**
 * The last screen of every order: shows the cart as the server describes it, and lets the customer complete it. Each
 * change is one request, whose answer is shown whole.
 */
export class SelforderCheckoutModal extends ModalView {
  /** As it was last answered, with what the customer has chosen since. */
  checkout: Checkout | null = null
  /** Those that are full among them. */
  timeslots: Timeslot[] = []
  placeholder = ''
  askForCheckoutConfirm = true
  private isLoadingCart = false
  private isPickingMethod = false

  get cart() {
    return this.checkout?.cart
  }
  get options(): CheckoutOptions {
    return this.checkout?.options ?? {}
  }

  /** What the phone alone remembers comes back with the screen, also after a restart. */
  get selectedTimeslot() {
    return cartRecord.localCartInfo.timeslot || null
  }
  get cartPaymentId() {
    const own = this.cart?.cartPaymentId
    return this.options.usePromosInCheckout ? own : (cartRecord.localCartInfo.cartPaymentId ?? own)
  }

  get canCheckoutOrder() {
    return !this.options.requireTimeslots || this.timeslots.length > 0
  }

  override onBuilt() {
    this.every(REFRESH_MS, () => {
      if (this.cart?.isPartyModeEnabled && !this.isLoadingCart) this.load().catch(() => {})
    })
  }

  override async onShown() {
    if (!cartRecord.cart) return
    try {
      await whileBlocked(this.load())
    } catch (failure) {
      await this.live(handleException(failure as ExceptionRecord))
      return void NavigationService.pop({ restoreBreadcrumb: true })
    }
    if (this.cart) FacebookEventsService.initiateCheckout({ value: this.cart.amount })
  }

  override onReShowing() {
    void this.onShown()
  }

  private async load() {
    this.isLoadingCart = true
    try {
      const checkout = await CartService.getSelforderCheckout({ getTimeslots: 1, deliveryTime: this.selectedTimeslot })
      if (checkout) this.setCheckout(checkout)
    } finally {
      this.isLoadingCart = false
    }
  }

  /** Waits for a change, and shows its answer. Answers whether there was one. */
  async change(change: Promise<Checkout | undefined>, { forced = false } = {}): Promise<boolean> {
    const checkout = await this.live(changeCart(change))
    if (checkout) this.setCheckout(checkout, forced)
    return !!checkout
  }

  /** `forced` is the answer to a time that the app has chosen by itself: it chooses no other then. */
  setCheckout(checkout: Checkout, forced = false) {
    // Days and times come only with the answers that were asked for them.
    const availableDays = checkout.availableDays ?? this.checkout?.availableDays
    this.checkout = { ...checkout, availableDays }
    if (checkout.parsedTimeslots) this.setTimeslots(checkout.parsedTimeslots, checkout.soldOutTimeslots)
    this.placeholder = checkout.cart.placeholder || this.placeholder
    const { useAdditionalDeliveryMethods, additionalDeliveryMethods, pickFirstTimeslot } = this.options
    if (useAdditionalDeliveryMethods && !checkout.cart.deliveryMethodId) {
      if (additionalDeliveryMethods?.some(({ valid }) => valid)) void this.askForDeliveryMethod()
    } else if (pickFirstTimeslot && !forced) void this.selectAsap()
    if (Number(checkout.error?.code) === ZeltoServerError.OrderDishesLimitReached)
      void handleOrderDishesLimitReached(checkout.error ?? {})
  }

  private setTimeslots(free: Timeslot[], soldOut: Timeslot[] = []) {
    const full = soldOut.map(slot => ({ ...slot, soldOut: true }))
    this.timeslots = [...free, ...full].sort((one, other) => minute(one) - minute(other))
    const { selectedTimeslot } = this
    if (selectedTimeslot && !free.some(({ timeslot }) => timeslot === selectedTimeslot))
      CartService.fillLocalCartInfo({ timeslot: null })
    if (!this.options.pickFirstTimeslot) this.after(0, this.scrollToFirstTimeslot)
  }

  private scrollToFirstTimeslot() {
    const slot =
      document.querySelector('.timeslots [aria-pressed=true]') ?? document.querySelector('.timeslots :enabled')
    slot?.scrollIntoView({ behavior: 'smooth', block: 'nearest', inline: 'center' })
  }

  changeDay(day: string) {
    return this.change(CartService.updateCheckoutCart({ day, getTimeslots: 1 }))
  }

  async changeTimeslot(timeslot: string, forced = false) {
    if (this.options.sendTimeslotsChangesToServer) {
      const checkout = await this.live(
        changeCart(CartService.updateCheckoutCart({ deliveryTime: timeslot, getTimeslots: 1 })),
      )
      if (!checkout) return
      CartService.fillLocalCartInfo({ timeslot })
      this.setCheckout(checkout, forced)
    } else CartService.fillLocalCartInfo({ timeslot })
  }

  private async selectAsap() {
    const first = this.timeslots.find(({ soldOut }) => !soldOut)
    if (first) await this.changeTimeslot(first.timeslot, true)
  }

  private async askForDeliveryMethod() {
    if (this.isPickingMethod) return
    this.isPickingMethod = true
    const deliveryMethods = this.options.additionalDeliveryMethods ?? []
    const method = await new PickDeliveryMethodPopupModal({ deliveryMethods }).ask()
    this.isPickingMethod = false
    if (method) await this.setDeliveryMethod(method)
  }

  async setDeliveryMethod({ id: deliveryMethodId, valid }: DeliveryMethod) {
    if (valid)
      await this.change(
        CartService.updateCheckoutCart({ deliveryMethodId, getTimeslots: 1, deliveryTime: this.selectedTimeslot }),
      )
  }

  async setPayment({ id: cartPaymentId, description }: Payment) {
    FacebookEventsService.addPaymentInfo({ value: this.cart?.amount ?? 0, payment_type: description })
    if (!this.options.usePromosInCheckout) return CartService.fillLocalCartInfo({ cartPaymentId })
    await this.change(
      CartService.updateCheckoutCart({ cartPaymentId, getTimeslots: 1, deliveryTime: this.selectedTimeslot }),
    )
  }

  async addMoreProducts() {
    const { storeSelforderAction } = this.options
    await NavigationService.clearAll()
    await currentCartSelforderActionOrStoreList(storeSelforderAction)
  }

  /** Another delivery may suit the changed order. */
  private lineFields() {
    return { getTimeslots: 1, ...(this.cart?.deliveryMethodId && { resetDeliveryMethodId: 1 }) }
  }

  async editItem(item: CartItem) {
    if (!CartService.isItemEditableByCurrentCustomer(item)) return
    if (item.isPrepaidDiscount) return this.editPrepaidAmount()
    if (item.amount < 0 || item.isStatic || Number(item.prepromoQuantity) > 0)
      return ialert(l.selforder_cant_edit_gift_product)
    const isDiscounted = Number(item.discount) > 0
    await NavigationService.push(SelforderProductDetailModal, l.dettagli, {
      productId: item.productId,
      showQuantity: !isDiscounted,
      forcedFormatId: isDiscounted ? item.format : null,
      forcedStoreId: item.storeId,
      item: deepClone(item),
      confirmText: l.selforder_update_cart,
      confirmCallback: (details: ItemDetails, product: Product) => this.saveEditItem(item, details, product),
      removeCallback: () => this.removeItem(item),
    })
  }

  async saveEditItem(item: CartItem, details: ItemDetails, product: Product) {
    const fields = { ...this.lineFields(), updateProductChoice: 0 }
    if (await this.change(CartService.buildAndUpdateItem(item, details, product, fields)))
      await NavigationService.pop({ restoreBreadcrumb: true })
  }

  /** Closes whatever was about the dish, and with the last one the checkout too. */
  async removeItem(item: CartItem) {
    if (!CartService.isItemEditableByCurrentCustomer(item)) return
    if (!(await this.live(iconfirmPromise(l.selforder_are_you_sure_to_delete_item)))) return
    if (!(await this.change(CartService.removeCheckoutItem(item, this.lineFields())))) return
    const isEmpty = !this.cart?.items.length
    while (NavigationService.getLast()?.viewInstance !== (this as ModalView) && NavigationService.getLast())
      await NavigationService.pop({ restoreBreadcrumb: true })
    if (isEmpty) await NavigationService.pop({ restoreBreadcrumb: true })
  }

  editNotes() {
    return NavigationService.push(PromptModal, l.selforder_edit_notes, {
      message: l.selforder_add_note_to_order,
      text: this.cart?.notes ?? '',
      maxlength: this.options.maxNotesCharacters || NOTES,
      confirmCallback: async (notes: string) => {
        if (await this.change(CartService.updateCheckoutCart({ notes }))) await NavigationService.pop()
      },
    })
  }

  editPrepaidAmount() {
    const { currentPrepaidAmount, maxPrepaidAmountAvailable, prepaidCreditUseThreshold, prepaidCreditUseStep } =
      this.options
    return NavigationService.push(SelforderEditPrepaidAmountModal, l.use_prepaid_credit, {
      amount: currentPrepaidAmount,
      maximumAmount: maxPrepaidAmountAvailable,
      threshold: prepaidCreditUseThreshold,
      step: prepaidCreditUseStep,
      confirmCallback: async (amount: number) => {
        const fields = { amount, deliveryTime: this.selectedTimeslot, getTimeslots: 1 }
        if (await this.change(CartService.putPrepaidDiscount(fields))) await NavigationService.pop()
      },
    })
  }

  /** What the shop needs to find the door, and does not know yet. */
  get isMissingDoorbellRow() {
    const settings = state.GRUPPO?.opzioni.deliveryFormSettings as DeliveryFormSettings | undefined
    const { floor, doorbell, apartment }: Address = this.cart ?? {}
    return (
      (!floor && !!settings?.mandatoryFloorInCheckout) ||
      (!doorbell && !!settings?.mandatoryDoorbellInCheckout) ||
      (!apartment && !!settings?.mandatoryApartmentInCheckout)
    )
  }

  content() {
    const { checkout, cart, options } = this
    if (!checkout || !cart) return undefined
    return (
      <div class="checkout">
        {!!options.requireAddress && this.address(cart)}
        {!!options.useAdditionalDeliveryMethods && (
          <section>
            <h3>{METHOD}</h3>
            {options.additionalDeliveryMethods?.map(method =>
              this.choice(
                method.description,
                same(method.id, cart.deliveryMethodId),
                () => this.setDeliveryMethod(method),
                {
                  disabled: !method.valid,
                  note: method.rejectionReason,
                },
              ),
            )}
          </section>
        )}
        {!!options.showDaysPicker && this.days(checkout)}
        {!!options.requireTimeslots && this.times()}
        <section>
          <header>
            <h3>{l.selforder_your_order}</h3>
            <button type="button" class="text-button" onClick={this.addMoreProducts}>
              {l.selforder_add_products}
            </button>
          </header>
          {cart.groupedItems?.map(({ name, icon, items }) => (
            <>
              {!!cart.showStoreGroupHeader && (
                <h4>
                  <i class={icon} /> {name}
                </h4>
              )}
              <div class="lines scheda">{items.map(this.line)}</div>
            </>
          ))}
        </section>
        {this.extras(checkout)}
        {!!options.askForPlaceHolder && (
          <section>
            <h3>{l.placeholder}</h3>
            <input
              id="placeholder"
              type="text"
              autocomplete="given-name"
              enterkeyhint="done"
              aria-label={l.placeholder}
              placeholder={l.placeholder_placeholder}
              onKeydown={event => event.key === 'Enter' && (event.target as HTMLElement).blur()}
              {...field(this, 'placeholder')}
            />
          </section>
        )}
        {!options.needsToSkipPaymentSelection && (
          <section>
            <h3>{capitalize(l.pagamento)}</h3>
            {checkout.payments?.map(payment =>
              this.choice(payment.description, same(payment.id, this.cartPaymentId), () => this.setPayment(payment)),
            )}
          </section>
        )}
      </div>
    )
  }

  private choice(
    label: string,
    isChosen: boolean,
    choose: () => unknown,
    { disabled = false, note }: { disabled?: boolean; note?: string } = {},
  ) {
    return (
      <button
        type="button"
        class="choice scheda"
        role="radio"
        aria-checked={isChosen}
        disabled={disabled}
        onClick={choose}
      >
        <i class={isChosen ? 'fa fa-check-circle' : 'fa fa-circle-o'} />
        <span>
          {label}
          {note && <small>{note}</small>}
        </span>
      </button>
    )
  }

  private address(cart: Checkout['cart']) {
    const { zone, floor, doorbell, apartment } = cart
    const isPickupPoint = !!zone?.isPickupPoint
    return (
      <section>
        <h3>{isPickupPoint ? l.pickup_point : l.selforder_delivery_address}</h3>
        <div class="scheda address">
          {isPickupPoint && <b>{zone?.name}</b>}
          {isPickupPoint && <Markup text={zone?.pickupPointCheckoutMessage} />}
          <p>{fullAddress(cart)}</p>
          {!isPickupPoint && <p>{[floor, doorbell, apartment].filter(Boolean).join(', ')}</p>}
          {!isPickupPoint && this.isMissingDoorbellRow && <p class="notice">{l.selforder_delivery_info_missing}</p>}
        </div>
      </section>
    )
  }

  private asap() {
    return <p>{getComposedString(l.asap_checkout_timeslot, this.selectedTimeslot)}</p>
  }

  private days({ availableDays, cart }: Checkout) {
    return (
      <section>
        <h3>{capitalize(l.day)}</h3>
        <div class="chips">
          {availableDays?.map(({ day, label }) => (
            <button type="button" aria-pressed={day === cart.day} onClick={() => this.changeDay(day)}>
              {label}
            </button>
          ))}
        </div>
        {!!this.options.pickFirstTimeslot && this.timeslots.length > 0 && this.asap()}
      </section>
    )
  }

  private times() {
    const { timeslotsMessage, pickFirstTimeslot } = this.options
    return (
      <section>
        <h3>{capitalize(l.orario)}</h3>
        {timeslotsMessage ? (
          <p>{timeslotsMessage}</p>
        ) : (
          !this.timeslots.length && (
            <p class="notice">
              <i class="fa fa-exclamation-triangle" /> {l.selforder_noTimeslotsAvailable}
            </p>
          )
        )}
        {this.timeslots.length > 0 &&
          (pickFirstTimeslot ? (
            this.asap()
          ) : (
            <div class="chips timeslots">
              {this.timeslots.map(({ timeslot, label, soldOut }) => (
                <button
                  type="button"
                  key={timeslot}
                  disabled={!!soldOut}
                  aria-pressed={timeslot === this.selectedTimeslot}
                  onClick={() => this.changeTimeslot(timeslot)}
                >
                  {label}
                  {!!soldOut && <small>{l.sold_out}</small>}
                </button>
              ))}
            </div>
          ))}
      </section>
    )
  }

  private line(item: CartItem) {
    const { showMenuItemsQuantity } = this.options
    const prefix = ({ quantity = 0 }) => (showMenuItemsQuantity && quantity > 0 ? `${quantity}x ` : '')
    return (
      <div key={item.uuid} class="line-row">
        <button type="button" class="line-edit" onClick={() => this.editItem(item)}>
          <CartLineView item={item} menuItemPrefix={prefix} />
        </button>
        {!item.isStatic && (
          <button type="button" class="text-button" onClick={() => this.removeItem(item)}>
            {capitalize(l.rimuovi)}
          </button>
        )}
      </div>
    )
  }

  /** What the shop, and the customer, have to say about the order. */
  private extras({ deliveryPrice = 0, cart }: Checkout) {
    const { options } = this
    return (
      <section class="extras">
        {!!options.requireAddress && (
          <p class="order-total">
            {options.deliveryPriceDescription}{' '}
            <b>{deliveryPrice > 0 ? currency(deliveryPrice) : l.free.toUpperCase()}</b>
          </p>
        )}
        {!!options.enableFreeDeliveryUpsell && options.freeDeliveryUpsellMessage && (
          <button type="button" class="extra" onClick={this.addMoreProducts}>
            <i class="fa fa-motorcycle" /> <Markup tag="span" text={options.freeDeliveryUpsellMessage} />
          </button>
        )}
        {options.cashbackMessage && (
          <p class="extra">
            <i class="fa fa-gift" /> <Markup tag="span" text={options.cashbackMessage} />
          </p>
        )}
        {option('showStoreNameInOrders') && (
          <p class="extra">
            <i class="fa fa-home" /> {cart.store?.nome}
          </p>
        )}
        {options.checkoutMessage && (
          <p class="extra">
            <i class="fa fa-info-circle" /> <Markup tag="span" text={options.checkoutMessage} />
          </p>
        )}
        <button type="button" class="extra" onClick={this.editNotes}>
          <i class="fa fa-pencil" />{' '}
          {cart.notes ? (
            <span>
              {cart.notes} <u>{capitalize(l.modifica)}</u>
            </span>
          ) : (
            l.selforder_add_note
          )}
        </button>
        {!!options.enablePrepaidPayment && Number(options.maxPrepaidAmountAvailable) > 0 && (
          <button type="button" class="extra" onClick={this.editPrepaidAmount}>
            <i class="fa fa-credit-card" /> {l.use_prepaid_credit}
          </button>
        )}
        {!!options.showPrepaidPaymentMessage && (
          <p class="extra">
            <i class="fa fa-credit-card" /> <Markup tag="span" text={options.prepaidMessage} />
          </p>
        )}
      </section>
    )
  }

  checkoutCart() {
    return checkoutCart(this)
  }

  override footer() {
    const { checkout, cart, options } = this
    if (!checkout || !cart || !options.showConfirmButton) return undefined
    return (
      <Pulsante class={['confirm', { dimmed: !this.canCheckoutOrder }]} azione={this.checkoutCart}>
        <span class="count">{cart.totalQuantity}</span>
        <span>{capitalize(options.confirmOrderButtonText)}</span>
        <span>{currency((cart.amountWithoutShipping ?? cart.amount) + (checkout.deliveryPrice ?? 0))}</span>
      </Pulsante>
    )
  }
}

export const openCheckout = () => NavigationService.push(SelforderCheckoutModal, capitalize(l.carrello), {})
