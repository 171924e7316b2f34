/*
 * Shows the cart as the server last described it and turns taps into requests that alter it. A tap
 * goes through `change`, whose answer `setCheckout` puts in place of the old one; that may itself
 * start a further change, such as picking a delivery method or the first free time. What the phone
 * remembers (time, day, payment, name) lives in `cartRecord.localCartInfo`, shared beyond this
 * screen, and so does the flag that an order is under way, during which answers to reads are
 * dropped. Placing the order is handed over to `placing`.
 */
import { fullAddress } from '../cart/address'
import { CartLineView, cartLines } from '../cart/lineView'
import { cartRecord } from '../cart/record'
import { CartService, changeCart } from '../cart/service'
import type {
  Address,
  CartItem,
  Checkout,
  CheckoutOptions,
  Day,
  DeliveryMethod,
  Id,
  ItemDetails,
  Payment,
  Product,
  Timeslot,
} from '../cart/types'
import { SelforderProductDetailModal } from '../catalogue/productDetail'
import { handleException, ialert, iconfirmPromise, openDialogs } from '../kernel/dialogs'
import { CartType, ZeltoServerError } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { oneAtATime } from '../kernel/guard'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { currency, getComposedString, l, option } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { deepClone, isYes, sameId } from '../kernel/util'
import { ModalView, PopupModalView, screenOnTop } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import type { View } from '../nav/view'
import { currentCartSelforderActionOrStoreList } from '../orders/newOrder'
import { FacebookEventsService } from '../shop/tracking'
import { Chips } from '../widgets/chips'
import { TextField } from '../widgets/form'
import { PromptModal } from '../widgets/input'
import { PopupHeading } from '../widgets/options'
import { Pulsante } from '../widgets/pulsante'
import { SelforderEditPrepaidAmountModal } from './numbers'
import { checkoutCart, handleOrderDishesLimitReached, missing, needsSignIn, ownNotes, totalOf } from './placing'

const REFRESH_MS = 10_000
/**
 * The longest note when the shop's `maxNotesCharacters` is absent, zero or no number.
 */
const NOTES = 150

const METHOD = 'Metodo di consegna'

/** How an order that nobody brings is had, by the type of its cart. */
const kinds = (): Record<number, string> => ({
  [CartType.counter]: l.selforder_store_preorder,
  [CartType.table]: l.selforder_at_table,
  [CartType.takeAway]: l.selforder_take_away,
  [CartType.wishlist]: l.selforder_wishlist,
})

/**
 * Resolves with the tapped method. Those that cannot be had stay in the list, disabled and with
 * their reason, so that the customer sees why.
 */
class PickDeliveryMethodPopupModal extends PopupModalView<{ deliveryMethods: DeliveryMethod[] }, DeliveryMethod> {
  content() {
    return (
      <>
        <PopupHeading title={METHOD} />
        <div class="popup-rows">
          {this.params.deliveryMethods.map(method => (
            <button type="button" disabled={!method.valid} onClick={() => this.leave(method)}>
              <span>
                {method.description}
                <small class="reason">{method.rejectionReason}</small>
              </span>
            </button>
          ))}
        </div>
      </>
    )
  }
}

/**
 * Spells out three keys, such as `mandatoryFloorInCheckout`. The values are unknown because
 * `isYes` has to interpret them.
 */
type DeliveryFormSettings = Record<`mandatory${'Floor' | 'Doorbell' | 'Apartment'}InCheckout`, unknown>

/**
 * Gives the minutes since midnight for sorting: `19:30` becomes 19 * 60 + 30 = 1170. The hour
 * needs two digits, as the text is cut at fixed places.
 */
const minute = ({ timeslot }: Timeslot) => Number(timeslot.slice(0, 2)) * 60 + Number(timeslot.slice(3))

/**
 * The last screen of every order: shows the cart as the server describes it, and lets the customer complete it. Each
 * change is one request, whose answer is shown whole.
 */
export class SelforderCheckoutModal extends ModalView {
  override needsCart = true
  /** As it was last answered. */
  checkout: Checkout | null = null
  /** Those that are full among them. */
  timeslots: Timeslot[] = []
  askForCheckoutConfirm = true
  /**
   * Set while `read` is running, so that the regular refresh does not send a second request beside
   * it.
   */
  private isLoadingCart = false
  /** The day, time, delivery or payment that was tapped last: it looks chosen while the server is asked for it. */
  private asked: object | null = null
  /** The chosen time that can no longer be had. */
  private goneTimeslot: string | null = null
  // An answer that comes while its question is on screen must not ask it again.
  private isPickingMethod = false
  private tellLimitOnce = oneAtATime().unique_click

  get cart() {
    return this.checkout?.cart
  }
  /**
   * Before the first answer this is an empty object, so each flag reads as off and no caller has
   * to check for null.
   */
  get options(): CheckoutOptions {
    return this.checkout?.options ?? {}
  }

  /**
   * Kept in the local cart info and not in `checkout`, so a new answer from the server does not
   * wipe out what is being typed.
   */
  get placeholder() {
    return cartRecord.localCartInfo.placeholder ?? ''
  }
  set placeholder(placeholder: string) {
    void CartService.fillLocalCartInfo({ placeholder })
  }

  /** What the phone alone remembers comes back with the screen, also after a restart. */
  get selectedTimeslot() {
    return cartRecord.localCartInfo.timeslot || null
  }
  /** What is ticked is sent. Where nothing has to be chosen, the shop's own payment stands in. */
  get cartPaymentId(): Id | null | undefined {
    const { cart, options, checkout } = this
    const { needsToSkipPaymentSelection: isHidden, defaultCartPayment } = options
    // The choice is read from where `setPayment` has put it: the server's cart when promotions
    // depend on it, the phone otherwise.
    const chosen = options.usePromosInCheckout ? cart?.cartPaymentId : cartRecord.localCartInfo.cartPaymentId
    // A payment that was chosen earlier but is no longer in the list does not count as chosen.
    if (!isHidden && checkout?.payments?.some(({ id }) => sameId(id, chosen))) return chosen
    // A hidden selection with nothing left to pay, a wishlist or an order at the table needs no
    // choice from the customer.
    const needsNone =
      (isHidden && (cart?.amount ?? 0) <= 0) || cart?.type === CartType.wishlist || cart?.type === CartType.table
    // With the selection hidden and a default payment 5, an amount of 0 gives 5, and an amount of
    // 12 gives whatever was chosen before. With the selection on screen and nothing valid ticked,
    // the result is null, unless the type of the cart lets the default stand in.
    return (needsNone && defaultCartPayment?.id) || (isHidden ? chosen : null)
  }
  /** A method that is offered no more is as good as none. */
  get deliveryMethod() {
    // Returns the very object from the options, which is why `content` can compare methods with
    // `===`.
    return this.options.additionalDeliveryMethods?.find(({ id }) => sameId(id, this.cart?.deliveryMethodId))
  }

  get canCheckoutOrder() {
    return !this.options.requireTimeslots || this.timeslots.length > 0
  }

  override onBuilt() {
    // The timer runs for each cart; `followOthers` itself decides whether a tick leads to a
    // request.
    this.every(REFRESH_MS, this.followOthers)
  }

  override async onShown() {
    // What is in it may not be known yet: a sign-in starts the web version anew.
    if (!state.cart.uuid) return
    try {
      const checkout = await this.read(this.load)
      // `read` gives nothing when an order has started meanwhile. The screen then stays as it was.
      if (!checkout?.cart) return
      this.setCheckout(checkout)
      FacebookEventsService.initiateCheckout({ value: checkout.cart.amount })
    } catch (failure) {
      // The failure is handled to its end before the screen closes, because without a cart there
      // is nothing to show on it.
      await this.live(handleException(failure as ExceptionRecord))
      await NavigationService.pop({ restoreBreadcrumb: true })
    }
  }

  override onReShowing() {
    if (!this.isOrdering) void this.onShown()
  }

  /** Nothing is refreshed while an order is on its way: it would be told that the cart is no more. */
  private get isOrdering() {
    return !!cartRecord.localCartInfo.isOrdering
  }

  async read(wait?: View['load']) {
    this.isLoadingCart = true
    try {
      // The chosen time goes along and the times are asked for, so that `setTimeslots` can check
      // whether the choice still holds.
      const fields = { getTimeslots: 1, deliveryTime: this.selectedTimeslot }
      const latest = await CartService.getSelforderCheckout(fields, wait)
      // Asked again after the wait: an order may have started while the request was on its way,
      // and its cart must not be overwritten by an older answer.
      return this.isOrdering ? undefined : latest
    } catch (failure) {
      // While ordering, a failure may only mean that the cart has become an order, so it is not
      // reported.
      if (this.isOrdering) return undefined
      throw failure
    } finally {
      this.isLoadingCart = false
    }
  }

  /** Nothing moves under somebody who is answering a question, or waiting for a change. */
  private get isAtRest() {
    // `followOthers` asks this twice, before the request and after it, since a dialog or another
    // screen may have opened in between.
    return !this.isOrdering && !state.blockingLoader && !openDialogs() && screenOnTop() === this
  }

  /** Others put their dishes into the same cart. */
  private async followOthers() {
    if (!this.cart?.isPartyModeEnabled || this.isLoadingCart || !this.isAtRest) return
    // A refresh that fails is passed over in silence; the next tick tries again.
    const latest = await this.read(this.live).catch(() => undefined)
    // To choose the same time again would block the screen every few seconds.
    if (latest?.cart && this.isAtRest) this.setCheckout(latest, !!this.selectedTimeslot)
  }

  /** A change that has failed may have been made all the same. */
  private async readAgain() {
    // The answer is shown as forced. Otherwise a shop that picks the first time by itself would
    // start another change although a time is kept, and if that one failed too it would lead back
    // here.
    const latest = await this.read(this.live).catch(() => undefined)
    if (latest?.cart) this.setCheckout(latest, true)
  }

  /** Waits for a change, and shows its answer. Answers whether there was one. */
  async change(change: Promise<Checkout | undefined>, asked: object | null = null, forced = false) {
    // `asked` is the tapped object itself, not its id: `looksChosen` searches for it by identity
    // in the lists on screen.
    this.asked = asked
    const checkout = await this.live(changeCart(change))
    // Cleared before the answer is shown, so that from here on the server's state decides what
    // looks chosen, also when the change was refused.
    this.asked = null
    // Without an answer the cart is read anew in the background. The caller gets its false at once
    // and does not wait for that.
    if (checkout) this.setCheckout(checkout, forced)
    else if (this.checkout) void this.readAgain()
    // Editors close only on true. After a failure they stay open, with what was entered still in
    // them.
    return !!checkout
  }

  /** `forced` is the answer to a time that the app has chosen by itself: it chooses no other then. */
  setCheckout(checkout: Checkout, forced = false) {
    // The name is compared with the one in the previous answer, so this has to happen before
    // `checkout` is replaced. If the server repeats `A` while she has typed `B`, `B` stays; if it
    // now says `C`, `C` takes its place.
    const { placeholder } = checkout.cart
    // What she has typed since stays.
    if (placeholder && placeholder !== this.cart?.placeholder) this.placeholder = placeholder
    // The notes pass through `ownNotes` here, once for each answer, so the list and the note
    // editor show the same text.
    const cart = { ...checkout.cart, notes: ownNotes(checkout.cart) }
    // Days and times come only with the answers that were asked for them.
    this.checkout = { ...checkout, cart, availableDays: checkout.availableDays ?? this.checkout?.availableDays }
    // An answer without times leaves the former ones in place. This comes after `checkout` is set,
    // because `setTimeslots` compares with the day of the new cart.
    if (checkout.parsedTimeslots) this.setTimeslots(checkout.parsedTimeslots, checkout.soldOutTimeslots)
    const { useAdditionalDeliveryMethods, additionalDeliveryMethods, pickFirstTimeslot } = this.options
    // The delivery method goes first. While one is lacking no time is picked; the answer to the
    // chosen method comes through here again, and then the time gets its turn. If no method is
    // valid, nothing is asked.
    if (useAdditionalDeliveryMethods && !this.deliveryMethod) {
      if (additionalDeliveryMethods?.some(({ valid }) => valid)) void this.askForDeliveryMethod()
    } else if (pickFirstTimeslot && !(forced && this.selectedTimeslot)) void this.selectAsap()
    // This error comes along with a usable cart, so the cart is shown first. Later answers may
    // carry it again, hence the guard around the message.
    const { error } = checkout
    if (Number(error?.code) === ZeltoServerError.OrderDishesLimitReached)
      void this.tellLimitOnce(() => handleOrderDishesLimitReached(error ?? {}))
  }

  private setTimeslots(free: Timeslot[], soldOut?: Timeslot[]) {
    // The full times are copied with a mark, so the objects of the answer stay unchanged.
    const full = soldOut?.map(slot => ({ ...slot, soldOut: true }))
    // Sorting is needed only when two lists are merged: free 19:00 and 20:00 with a full 19:30 are
    // compared as 1140, 1200 and 1170, and 19:30 lands in the middle. A single list keeps the
    // server's order.
    this.timeslots = full ? [...free, ...full].sort((one, other) => minute(one) - minute(other)) : free
    const { selectedTimeslot } = this
    const { day } = cartRecord.localCartInfo
    // After midnight, "today" is another day.
    const isMoved = !!day && day !== this.cart?.day
    // Looks only among the free times, so a chosen time that has sold out since counts as gone
    // although it is still drawn.
    const isFree = free.some(({ timeslot }) => timeslot === selectedTimeslot)
    if (selectedTimeslot && (isMoved || !isFree)) {
      // If 19:30 was chosen and is no longer free, `lack` names it as gone. If only the day has
      // moved and 19:30 is free there too, the choice is dropped without that message, since the
      // time itself can still be had.
      this.goneTimeslot = isFree ? null : selectedTimeslot
      CartService.fillLocalCartInfo({ timeslot: null })
    }
  }

  changeDay(entry: Day) {
    const { day } = entry
    const change = CartService.updateCheckoutCart({ day, getTimeslots: 1 })
    // The day is noted inside the promise, before `change` shows the answer. Noted later,
    // `setTimeslots` would find the new cart on another day than the remembered one and drop the
    // chosen time, even if it is free on the new day.
    return this.change(
      change.then(checkout => {
        if (checkout) CartService.fillLocalCartInfo({ day })
        return checkout
      }),
      entry,
    )
  }

  async changeTimeslot(slot: Timeslot, forced = false) {
    const { timeslot } = slot
    // Makes the choice final. It runs when the server has answered with a cart, or at once when
    // the server need not know; after a refusal the former time stays.
    const keep = (checkout?: Checkout) => {
      CartService.fillLocalCartInfo({ timeslot, day: this.cart?.day })
      this.goneTimeslot = null
      return checkout
    }
    // Here the time stays on the phone until something else sends it, so there is no answer to
    // show.
    if (!this.options.sendTimeslotsChangesToServer) return void keep()
    const change = CartService.updateCheckoutCart({ deliveryTime: timeslot, getTimeslots: 1 })
    // `keep` runs before the answer is shown, so the new time, not the former one, is checked
    // against the times that come with it.
    await this.change(
      change.then(checkout => checkout && keep(checkout)),
      slot,
      forced,
    )
  }

  private async selectAsap() {
    // The list also holds full times, which are skipped. If all are full, nothing is chosen.
    const first = this.timeslots.find(({ soldOut }) => !soldOut)
    // `forced` breaks the circle: the answer to this change passes through `setCheckout`, which
    // would otherwise pick the first time again, and so on without end.
    if (first) await this.changeTimeslot(first, true)
  }

  private async askForDeliveryMethod() {
    if (this.isPickingMethod) return
    this.isPickingMethod = true
    const deliveryMethods = this.options.additionalDeliveryMethods ?? []
    const method = await this.live(new PickDeliveryMethodPopupModal({ deliveryMethods }).ask())
    // Released before the method is sent, because the answer may show that no offered method is
    // set, and the question must then be able to return.
    this.isPickingMethod = false
    // Closing the question without a choice sends nothing. The next answer that still lacks a
    // method asks again.
    if (method) await this.setDeliveryMethod(method)
  }

  async setDeliveryMethod(method: DeliveryMethod) {
    const fields = { deliveryMethodId: method.id, getTimeslots: 1, deliveryTime: this.selectedTimeslot }
    // Checked here as well, so that a method that cannot be had is not sent, whoever calls this.
    if (method.valid) await this.change(CartService.updateCheckoutCart(fields), method)
  }

  async setPayment(payment: Payment) {
    const { id: cartPaymentId, description } = payment
    FacebookEventsService.addPaymentInfo({ value: this.cart?.amount ?? 0, payment_type: description })
    // Without promotions that depend on the payment no request is made; `cartPaymentId` reads the
    // choice from the same record.
    if (!this.options.usePromosInCheckout) return CartService.fillLocalCartInfo({ cartPaymentId })
    const fields = { cartPaymentId, getTimeslots: 1, deliveryTime: this.selectedTimeslot }
    await this.change(CartService.updateCheckoutCart(fields), payment)
  }

  addMoreProducts() {
    return currentCartSelforderActionOrStoreList(this.options.storeSelforderAction)
  }

  /** Another delivery may suit the changed order. */
  private lineFields() {
    // The reset is sent only if a method is set. When the answer then comes without one,
    // `setCheckout` asks for it again.
    return { getTimeslots: 1, ...(this.cart?.deliveryMethodId && { resetDeliveryMethodId: 1 }) }
  }

  async editItem(item: CartItem) {
    // In a shared cart, a line that this customer may not edit does nothing when tapped.
    if (!CartService.isItemEditableByCurrentCustomer(item)) return
    // Prepaid credit is a line of the cart too, but has an editor of its own. It is sorted out
    // first, so that the check for negative amounts below does not take it for a gift.
    if (item.isPrepaidDiscount) return this.editPrepaidAmount()
    if (item.amount < 0 || item.isStatic || Number(item.prepromoQuantity) > 0)
      return ialert(l.selforder_cant_edit_gift_product)
    // A discounted dish keeps its format and hides the quantity; only the rest of it can be
    // changed.
    const isDiscounted = Number(item.discount) > 0
    // The editor works on a copy, so the cart on screen does not change before the server has
    // agreed. The callbacks keep the original line, which tells the server what to replace.
    await NavigationService.push(SelforderProductDetailModal, l.dettagli, {
      productId: item.productId,
      showQuantity: !isDiscounted,
      forcedFormatId: isDiscounted ? item.format : null,
      forcedStoreId: item.storeId,
      item: deepClone(item),
      confirmText: l.selforder_update_cart,
      confirmCallback: (details: ItemDetails, product: Product) => this.saveEditItem(item, details, product),
      // The editor closes itself here, apart from the view that `saveRemoveItem` closes when the
      // cart has become empty.
      removeCallback: async () => {
        if (await this.saveRemoveItem(item)) await NavigationService.pop({ restoreBreadcrumb: true })
      },
    })
  }

  async saveEditItem(item: CartItem, details: ItemDetails, product: Product) {
    const fields = { ...this.lineFields(), updateProductChoice: 0 }
    // Should the change fail, the editor stays open and the customer can try again.
    if (await this.change(CartService.buildAndUpdateItem(item, details, product, fields)))
      await NavigationService.pop({ restoreBreadcrumb: true })
  }

  /** With the last dish a view closes. Answers false when the dish could not be taken out. */
  async saveRemoveItem(item: CartItem): Promise<boolean> {
    const question = item.isPrepaidDiscount
      ? l.are_you_sure_to_remove_prepaid_creidt
      : l.selforder_are_you_sure_to_delete_item
    if (!(await this.live(iconfirmPromise(question)))) return true
    if (!(await this.change(CartService.removeCheckoutItem(item, this.lineFields())))) return false
    // Tested after `change`, so on the server's new cart. Called from the editor, this closes the
    // editor and the callback's own step back then closes the checkout; called from the list, it
    // closes the checkout directly.
    if (!this.cart?.items.length) await NavigationService.pop({ restoreBreadcrumb: true })
    return true
  }

  editNotes() {
    return NavigationService.push(PromptModal, l.selforder_edit_notes, {
      message: l.selforder_add_note_to_order,
      text: this.cart?.notes ?? '',
      maxlength: Number(this.options.maxNotesCharacters) || NOTES,
      confirmCallback: async (notes: string) => {
        // The prompt goes away only once the note is saved, so a failure does not lose the text.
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
        // The chosen time goes along and fresh times are asked for, as with other changes, so the
        // answer checks the choice once more.
        const fields = { amount, deliveryTime: this.selectedTimeslot, getTimeslots: 1 }
        if (await this.change(CartService.putPrepaidDiscount(fields))) await NavigationService.pop()
      },
    })
  }

  /** What the shop needs to find the door, and does not know yet. */
  get isMissingDoorbellRow() {
    const settings = state.GRUPPO?.opzioni.deliveryFormSettings as DeliveryFormSettings | undefined
    const isMandatory = (name: keyof DeliveryFormSettings) => isYes(settings?.[name])
    const { floor, doorbell, apartment }: Address = this.cart ?? {}
    // One gap is enough: with a mandatory floor that is empty this is true, even if doorbell and
    // apartment are filled in. An empty text counts as not given.
    return (
      (!floor && isMandatory('mandatoryFloorInCheckout')) ||
      (!doorbell && isMandatory('mandatoryDoorbellInCheckout')) ||
      (!apartment && isMandatory('mandatoryApartmentInCheckout'))
    )
  }

  content() {
    const { checkout, cart, options } = this
    // Nothing is drawn until the first answer is there.
    if (!checkout || !cart) return undefined
    // Flags are turned into booleans with `!!`, because Vue would draw a plain 0 as a digit.
    // Methods such as `setPayment` and `line` are handed over bare and use `this`, so they count
    // on being bound to the screen.
    return (
      <div class="checkout">
        {needsSignIn(options) && <p class="notice">{l.sign_in_to_order}</p>}
        {options.requireAddress ? this.address(cart) : this.store(cart)}
        {!!options.useAdditionalDeliveryMethods &&
          this.choices(
            METHOD,
            options.additionalDeliveryMethods,
            method => method === this.deliveryMethod,
            this.setDeliveryMethod,
          )}
        {!!options.showDaysPicker && !!checkout.availableDays?.length && this.days(checkout)}
        {!!options.requireTimeslots && this.times()}
        {this.order(checkout)}
        {this.extras(checkout)}
        {!!options.askForPlaceHolder && (
          <TextField
            view={this}
            name="placeholder"
            data-kept
            label={l.placeholder}
            kind="name"
            autocomplete="given-name"
            enterkeyhint="done"
            placeholder={l.placeholder_placeholder}
            onKeydown={event => event.key === 'Enter' && (event.target as HTMLElement).blur()}
          />
        )}
        {!options.needsToSkipPaymentSelection &&
          this.choices(
            capitalize(l.pagamento),
            checkout.payments,
            payment => sameId(payment.id, this.cartPaymentId),
            this.setPayment,
          )}
      </div>
    )
  }

  private address(cart: Checkout['cart']) {
    const { zone, floor, doorbell, apartment } = cart
    // At a pickup point its name and message replace floor, doorbell and apartment, and nobody is
    // told that these are lacking.
    const isPickupPoint = !!zone?.isPickupPoint
    return (
      <section>
        <h2>{isPickupPoint ? l.pickup_point : l.selforder_delivery_address}</h2>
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

  /** Who fetches her dinner wants to know where. */
  private store({ type, storeId, store }: Checkout['cart']) {
    // The cart's own store name is preferred; the street comes from the list of shops held in
    // memory. For a shop that is not in that list the address parts are undefined.
    const known = state.GRUPPO?.negozi?.find(({ id }) => sameId(id, storeId))
    const { indirizzo: road, cap: postalCode, citta: city, provincia: province } = known ?? {}
    return (
      <section>
        <h2>{kinds()[type]}</h2>
        <div class="scheda address">
          <b>{store?.nome ?? known?.nome}</b>
          <p>{fullAddress({ road, postalCode, city, province })}</p>
        </div>
      </section>
    )
  }

  /** One of several, each on a card of its own. */
  private choices<T extends Payment | DeliveryMethod>(
    title: string,
    entries: T[] = [],
    isChosen: (entry: T) => boolean,
    choose: (entry: T) => unknown,
  ) {
    return (
      <section role="radiogroup" aria-label={title}>
        <h2>{title}</h2>
        {entries.map(entry => {
          // Payments have no `valid`, so they count as valid by default and only a delivery method
          // can be disabled.
          const { valid = true, rejectionReason } = entry as Partial<DeliveryMethod>
          const isShown = this.looksChosen(entry, entries, isChosen(entry))
          return (
            <button
              key={entry.id}
              type="button"
              class="choice scheda"
              role="radio"
              aria-checked={isShown}
              disabled={!valid}
              onClick={() => choose(entry)}
            >
              <i class={isShown ? 'fa fa-check-circle' : 'fa fa-circle-o'} />
              <span>
                {entry.description}
                <small class="reason">{rejectionReason}</small>
              </span>
            </button>
          )
        })}
      </section>
    )
  }

  private looksChosen<T extends object>(entry: T, entries: T[], isChosen: boolean) {
    // If the tapped entry is in this list, it alone looks chosen and the old choice goes dark at
    // once. The other lists do not contain it and keep showing the server's state. A list rebuilt
    // by a new answer holds other objects, so there too the server's state decides.
    return entries.includes(this.asked as T) ? entry === this.asked : isChosen
  }

  private asap() {
    // Where the shop picks the first time, the customer only reads which one it is and gets no
    // buttons.
    return this.selectedTimeslot ? (
      <p>{getComposedString(l.asap_checkout_timeslot, this.selectedTimeslot)}</p>
    ) : (
      this.noTimeslots()
    )
  }

  private noTimeslots() {
    return (
      <p class="notice">
        <i class="fa fa-exclamation-triangle" /> {l.selforder_noTimeslotsAvailable}
      </p>
    )
  }

  private days({ availableDays = [], cart }: Checkout) {
    return (
      <section>
        <h2>{capitalize(l.day)}</h2>
        <Chips>
          {availableDays.map(entry => (
            <button
              type="button"
              key={entry.day}
              aria-pressed={this.looksChosen(entry, availableDays, entry.day === cart.day)}
              onClick={() => this.changeDay(entry)}
            >
              {entry.label}
            </button>
          ))}
        </Chips>
        {!!this.options.pickFirstTimeslot && this.timeslots.length > 0 && this.asap()}
      </section>
    )
  }

  private times() {
    const { timeslots } = this
    // A message from the shop takes the place of the general notice that there are no times, and
    // is shown also when there are some.
    const { timeslotsMessage, pickFirstTimeslot } = this.options
    return (
      <section>
        <h2>{capitalize(l.orario)}</h2>
        {timeslotsMessage ? <p>{timeslotsMessage}</p> : !timeslots.length && this.noTimeslots()}
        {timeslots.length > 0 &&
          (pickFirstTimeslot ? (
            this.asap()
          ) : (
            <Chips class="timeslots">
              {timeslots.map(slot => (
                <button
                  type="button"
                  key={slot.timeslot}
                  disabled={!!slot.soldOut}
                  aria-pressed={this.looksChosen(slot, timeslots, slot.timeslot === this.selectedTimeslot)}
                  onClick={() => this.changeTimeslot(slot)}
                >
                  {slot.label}
                  {!!slot.soldOut && <small>{l.sold_out}</small>}
                </button>
              ))}
            </Chips>
          ))}
      </section>
    )
  }

  private order({ cart, deliveryPrice }: Checkout) {
    // A delivery price of 0 is written out as free, 2.5 as an amount, and one that is not known
    // leaves the place empty.
    const { options } = this
    return (
      <section>
        <header>
          <h2>{l.selforder_your_order}</h2>
          <button type="button" class="text-button" onClick={this.addMoreProducts}>
            {l.selforder_add_products}
          </button>
        </header>
        <div class="lines scheda">
          {cartLines(cart, this.line)}
          {!!options.requireAddress && (
            <p class="delivery-price">
              <span>{options.deliveryPriceDescription}</span>
              <b>{deliveryPrice === 0 ? l.free.toUpperCase() : deliveryPrice && currency(deliveryPrice)}</b>
            </p>
          )}
        </div>
      </section>
    )
  }

  private line(item: CartItem) {
    const { quantity, amount } = item
    const { showMenuItemsQuantity } = this.options
    // With the option on, a quantity of 2 gives `2x `; a quantity of 0, or none at all, gives no
    // prefix.
    const prefix = ({ quantity = 0 }) => (showMenuItemsQuantity && quantity > 0 ? `${quantity}x ` : '')
    // Lines of others are disabled. A static line of her own has neither arrow nor remove button
    // but can still be tapped, and `editItem` then says why it cannot be changed.
    const isOwn = CartService.isItemEditableByCurrentCustomer(item)
    return (
      <div key={item.uuid} class="line-row">
        <button type="button" class="line-edit" disabled={!isOwn} onClick={() => this.editItem(item)}>
          <CartLineView item={item} showQuantity={quantity !== 1 || amount !== 0} menuItemPrefix={prefix} />
          {isOwn && !item.isStatic && <i class="fa fa-angle-right" />}
        </button>
        {isOwn && !item.isStatic && (
          <button
            type="button"
            class="text-button"
            aria-label={`${capitalize(l.rimuovi)} ${item.description}`}
            onClick={() => this.saveRemoveItem(item)}
          >
            {capitalize(l.rimuovi)}
          </button>
        )}
      </div>
    )
  }

  /** What the shop, and the customer, have to say about the order. */
  private extras({ cart }: Checkout) {
    const { options } = this
    return (
      <section class="extras">
        {!!options.enableFreeDeliveryUpsell && options.freeDeliveryUpsellMessage && (
          <button type="button" class="extra scheda" onClick={this.addMoreProducts}>
            <i class="fa fa-motorcycle" /> <Markup tag="span" text={options.freeDeliveryUpsellMessage} />
          </button>
        )}
        {options.cashbackMessage && (
          <p class="extra">
            <i class="fa fa-gift" />
            <span>
              <b>{l.cashback}</b>
              <Markup text={options.cashbackMessage} />
            </span>
          </p>
        )}
        {option('showStoreNameInOrders') && !!options.requireAddress && (
          <p class="extra">
            <i class="fa fa-home" /> {cart.store?.nome}
          </p>
        )}
        {options.checkoutMessage && (
          <p class="extra">
            <i class="fa fa-info-circle" /> <Markup text={options.checkoutMessage} />
          </p>
        )}
        <button type="button" class="extra scheda" onClick={this.editNotes}>
          <i class="fa fa-pencil" />
          {cart.notes ? (
            <span>
              <span class="notes">{cart.notes}</span>
              <u>{capitalize(l.modifica)}</u>
            </span>
          ) : (
            l.selforder_add_note
          )}
        </button>
        {!!options.enablePrepaidPayment && Number(options.maxPrepaidAmountAvailable) > 0 && (
          <button type="button" class="extra scheda" onClick={this.editPrepaidAmount}>
            <i class="fa fa-credit-card" />
            <span>
              {l.use_prepaid_credit}
              <small>
                {getComposedString(l.prepaid_credit_available, currency(options.maxPrepaidAmountAvailable ?? 0))}
              </small>
            </span>
          </button>
        )}
        {!!options.showPrepaidPaymentMessage && (
          <p class="extra">
            <i class="fa fa-credit-card" /> <Markup text={options.prepaidMessage} />
          </p>
        )}
      </section>
    )
  }

  checkoutCart() {
    // Calls the imported function of the same name, not itself. It receives the whole screen,
    // since it needs the cart as well as the choices kept here.
    return checkoutCart(this)
  }

  /** Why the order cannot be placed yet. */
  private get lack() {
    const { timeslotsMessage } = this.options
    // The order of the checks is the order of importance: no times at all, then a time that is
    // gone, then the first thing that `missing` reports. Only one reason is shown at a time.
    if (!this.canCheckoutOrder) return timeslotsMessage || l.selforder_noTimeslotsAvailable
    if (this.goneTimeslot) return getComposedString(l.timeslot_gone, this.goneTimeslot)
    return missing(this)?.[0]
  }

  /** When the order is to be had. */
  get due() {
    const { cart, options, selectedTimeslot } = this
    // The label is used only with a day picker and a day that is still in the list. Together with
    // a time this gives for example `Today, 19:30`, without the label `19:30`, and with neither an
    // empty text.
    const day = options.showDaysPicker && this.checkout?.availableDays?.find(one => one.day === cart?.day)?.label
    return [day, selectedTimeslot].filter(Boolean).join(', ')
  }

  override footer() {
    // What is lacking goes before the time of the order, and with neither the line is left out.
    // The button is dimmed by a class rather than disabled, so pressing it still leads to
    // `checkoutCart`.
    const { checkout, cart, options, lack, due } = this
    if (!checkout || !cart || !options.showConfirmButton) return undefined
    return (
      <>
        {(lack || due) && (
          <p class={['order-state', { lacking: lack }]} role="status">
            <i class={lack ? 'fa fa-exclamation-circle' : 'fa fa-clock-o'} /> {lack || due}
          </p>
        )}
        <Pulsante class={['confirm', { dimmed: !this.canCheckoutOrder }]} azione={this.checkoutCart}>
          <span class="count">{cart.totalQuantity}</span>
          <span>{capitalize(options.confirmOrderButtonText)}</span>
          <span>{currency(totalOf(checkout))}</span>
        </Pulsante>
      </>
    )
  }
}

export const openCheckout = () => NavigationService.push(SelforderCheckoutModal, capitalize(l.carrello), {})
