import { SelforderGetDeliveryAddressController } from '../address/getAddress'
import type { AddressParams } from '../address/insertAddress'
import { type Destination, sentAddress } from '../address/records'
import { cartRecord } from '../cart/record'
import { CartService, changeCart } from '../cart/service'
import type {
  CartItem,
  Checkout,
  Day,
  DeliveryMethod,
  Id,
  ItemDetails,
  LocalCartInfo,
  Payment,
  Product,
  Timeslot,
} from '../cart/types'
import { SelforderProductDetailModal } from '../catalogue/productDetail'
import { SelforderComposedMenuDetailModal } from '../composed/lineDetail'
import { SelforderMenuComposerModal } from '../composed/menuComposer'
import { SelforderMenuSummaryModal } from '../composed/multipleMenu'
import { apri_ext } from '../kernel/browserFlow'
import { ialert, iconfirm, iconfirmPromise, openDialogs } from '../kernel/dialogs'
import { MenuType, ZeltoServerError } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { oneAtATime } from '../kernel/guard'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { deepClone, sameId } from '../kernel/util'
import { ModalView, screenOnTop } from '../nav/modal'
import { isOpening } from '../nav/opening'
import { NavigationService } from '../nav/stack'
import type { View } from '../nav/view'
import { changePickupPoint, currentCartSelforderActionOrStoreList } from '../orders/newOrder'
import { FacebookEventsService } from '../shop/tracking'
import { PromptModal } from '../widgets/input'
import { OptionsPopupModal } from '../widgets/options'
import { PickDeliveryMethodPopupModal } from './deliveryMethods'
import { Draft } from './draft'
import { SelforderEditPrepaidAmountModal } from './numbers'

const REFRESH_MS = 10_000
const NOTES = 150

/** Some servers leave out a list that is empty: without times, this day has none. */
const withTimes = (latest?: Checkout) => latest && { ...latest, parsedTimeslots: latest.parsedTimeslots ?? [] }

/** What the server has taken over, the phone remembers, wherever the customer is by then. */
async function remember(change: Promise<Checkout | undefined>, choice: LocalCartInfo) {
  const checkout = await change
  if (checkout) void CartService.fillLocalCartInfo(choice)
  return checkout
}

/**
 * Shows the open cart as the server describes it, and lets the customer change all of it. Each change is one request,
 * whose answer is shown whole.
 */
export abstract class CartEditor extends ModalView {
  override needsCart = true
  draft = new Draft()
  isLoadingCart = false
  /** The day, time, delivery or payment that was tapped last. */
  private asked: object | null = null
  // An answer that comes while its question is on screen must not ask it again.
  private isPickingMethod = false
  private tellLimitOnce = oneAtATime().unique_click

  override onBuilt() {
    this.every(REFRESH_MS, this.followOthers)
    this.atEnd(on('cartOutdated', this.catchUp))
  }

  override async onShown() {
    // What is in it may not be known yet: a sign-in starts the web version anew.
    const checkout = state.cart.uuid && (await this.read(this.load))
    if (!checkout) return
    this.setCheckout(checkout)
    FacebookEventsService.initiateCheckout({ value: checkout.cart.amount })
  }

  override onReShowing() {
    if (!this.isOrdering) void this.refresh()
  }

  /** Nothing is refreshed while an order is on its way: it would be told that the cart is no more. */
  protected get isOrdering() {
    return !!cartRecord.localCartInfo.isOrdering
  }

  /** Asks for the times that are free. The chosen one may change what an order costs. */
  protected get times() {
    return { getTimeslots: 1, deliveryTime: this.draft.selectedTimeslot }
  }

  async read(wait?: View['load']) {
    this.isLoadingCart = true
    try {
      const latest = await CartService.getSelforderCheckout(this.times, wait)
      return this.isOrdering ? undefined : withTimes(latest)
    } catch (failure) {
      if (this.isOrdering) return undefined
      throw failure
    } finally {
      this.isLoadingCart = false
    }
  }

  /** Nothing moves under somebody who is answering a question, or waiting for a change. */
  protected get isAtRest() {
    return !this.isOrdering && !state.blockingLoader && !openDialogs() && !isOpening() && screenOnTop() === this
  }

  /** Others put their dishes into the same cart. */
  private async followOthers() {
    if (this.draft.cart?.isPartyModeEnabled) await this.catchUp()
  }

  private async catchUp() {
    if (!this.isLoadingCart && this.isAtRest) await this.readAgain(() => this.isAtRest)
  }

  /** Reads without a word. To choose the same time again would block the screen every few seconds. */
  private async readAgain(mayShow = () => true) {
    const latest = await this.read(this.live).catch(() => undefined)
    if (latest && mayShow()) this.setCheckout(latest, true)
  }

  /** Waits for a change, and shows its answer. Answers whether there was one. */
  async change(change: Promise<Checkout | undefined>, asked: object | null = null, forced = false) {
    this.asked = asked
    const checkout = await this.live(changeCart(change))
    this.asked = null
    if (checkout) this.setCheckout(checkout, forced)
    // One that has failed may have been made all the same.
    else if (this.draft.checkout) void this.readAgain()
    return !!checkout
  }

  /** While the server is asked for it, what was tapped looks chosen already. */
  looksChosen<T extends object>(entry: T, entries: T[], isChosen: boolean) {
    return entries.includes(this.asked as T) ? entry === this.asked : isChosen
  }

  /**
   * Shows an answer, and asks the customer what it wants to know. `forced` is the answer to a time that the app has
   * chosen by itself: it chooses no other then.
   */
  setCheckout(checkout: Checkout, forced = false) {
    const { draft } = this
    draft.take(checkout)
    if (draft.needsDeliveryMethod) {
      if (draft.deliveryMethods.some(({ valid }) => valid)) void this.askForDeliveryMethod()
    } else if (draft.options.pickFirstTimeslot && !(forced && draft.selectedTimeslot)) void this.selectAsap()
    const { error } = checkout
    if (error?.code === ZeltoServerError.OrderDishesLimitReached)
      void this.tellLimitOnce(() => this.handleOrderDishesLimitReached(error ?? {}))
  }

  /** Too much for the app: the shop wants to talk about it. */
  async handleOrderDishesLimitReached({ message = '', data }: Pick<ExceptionRecord, 'message' | 'data'>) {
    const buttons = [l.call_now, l.not_now]
    const { phoneNumber } = Object(data)
    if ((await iconfirm(message, { title: l.limit_reached, buttons })).answer === 1 && phoneNumber)
      apri_ext(`tel:${phoneNumber}`)
  }

  changeDay(entry: Day) {
    const { day } = entry
    const change = CartService.updateCheckoutCart({ day, getTimeslots: 1 }).then(withTimes)
    return this.change(remember(change, { day }), entry)
  }

  async changeTimeslot(slot: Timeslot, forced = false) {
    const { timeslot } = slot
    const choice = { timeslot, day: this.draft.cart?.day }
    if (!this.draft.options.sendTimeslotsChangesToServer) return void CartService.fillLocalCartInfo(choice)
    const change = CartService.updateCheckoutCart({ deliveryTime: timeslot, getTimeslots: 1 })
    await this.change(remember(change, choice), slot, forced)
  }

  private async selectAsap() {
    const first = this.draft.timeslots.find(({ soldOut }) => !soldOut)
    if (first) await this.changeTimeslot(first, true)
  }

  private async askForDeliveryMethod() {
    if (this.isPickingMethod) return
    this.isPickingMethod = true
    const { deliveryMethods } = this.draft
    const method = await this.live(new PickDeliveryMethodPopupModal({ deliveryMethods }).ask())
    this.isPickingMethod = false
    if (method) await this.setDeliveryMethod(method)
  }

  async setDeliveryMethod(method: DeliveryMethod) {
    if (!method.valid) return
    await this.change(CartService.updateCheckoutCart({ deliveryMethodId: method.id, ...this.times }), method)
  }

  /** Answers whether it is the one that the order has now. */
  async setPayment(payment: Payment): Promise<boolean> {
    const { id: cartPaymentId, description } = payment
    const { cart, options } = this.draft
    FacebookEventsService.addPaymentInfo({ value: cart?.amount ?? 0, payment_type: description })
    if (options.usePromosInCheckout)
      return this.change(CartService.updateCheckoutCart({ cartPaymentId, ...this.times }), payment)
    await CartService.fillLocalCartInfo({ cartPaymentId })
    return true
  }

  addMoreProducts() {
    return currentCartSelforderActionOrStoreList(this.draft.options.storeSelforderAction)
  }

  /** Another delivery may suit the changed order. */
  private lineFields() {
    return { getTimeslots: 1, ...(this.draft.cart?.deliveryMethodId && { resetDeliveryMethodId: 1 }) }
  }

  /** A gift is changed by who has chosen it, as long as its coupon is on the order. */
  private isOwnGift({ isPromo, isStatic, discount }: CartItem) {
    return !!this.draft.gift && !!(isPromo || (isStatic && discount))
  }

  /** At a table everybody changes her own dishes. The table itself is everybody's. */
  mayEdit(item: CartItem) {
    return CartService.isItemEditableByCurrentCustomer(item) || this.itemIsTableServiceItem(item)
  }

  /** Opens what the line was put together in. */
  async editItem(item: CartItem): Promise<unknown> {
    if (!this.mayEdit(item)) return
    if (item.isPrepaidDiscount) return this.editPrepaidAmount()
    if (this.itemIsTableServiceItem(item)) return this.handleTableServiceDialog()
    const updateProductChoice = Number(this.isOwnGift(item))
    if (!updateProductChoice && (item.amount < 0 || item.isStatic || item.prepromoQuantity))
      return ialert(l.selforder_cant_edit_gift_product)
    if (item.details.length > 1 || item.isCategoriesMenuMainItem || item.menuId) return this.editComposedItem(item)
    const discount = (item.discount ?? 0) * item.quantity
    const isDiscounted = discount > 0
    await NavigationService.push(SelforderProductDetailModal, l.dettagli, {
      productId: item.productId,
      showQuantity: !isDiscounted,
      forcedFormatId: isDiscounted ? item.format : null,
      forcedStoreId: item.storeId,
      item: { ...deepClone(item), discount },
      confirmText: l.selforder_update_cart,
      confirmCallback: (details: ItemDetails, product: Product) =>
        this.saveEditItem(item, details, product, updateProductChoice),
      removeCallback: async () => {
        if (await this.saveRemoveItem(item)) await NavigationService.pop({ restoreBreadcrumb: true })
      },
    })
  }

  protected editComposedItem(item: CartItem): unknown {
    const { menuId, menu, menuItems = [], quantity, uuid: menuCartItemUuid } = item
    const params = {
      quantity,
      confirmText: l.selforder_update_cart,
      customCheckoutParams: { getTimeslots: 1, ...(this.draft.cart?.deliveryMethodId && { deliveryMethodId: null }) },
      confirmCallback: async (checkout: Checkout) => {
        this.setCheckout(checkout)
        await NavigationService.pop({ restoreBreadcrumb: true })
      },
    }
    if (item.details.length > 1 || item.isCategoriesMenuMainItem)
      return NavigationService.push(SelforderComposedMenuDetailModal, l.dettagli, {
        ...params,
        cartItem: deepClone(item),
      })
    if (menu?.type !== MenuType.multpleChoices)
      return NavigationService.push(SelforderMenuComposerModal, l.dettagli, {
        ...{ ...params, menuId: menuId as Id, menuCartItemUuid },
        items: deepClone(menuItems),
      })
    const groups = menu.groups.map(group => ({
      ...group,
      items: menuItems
        .filter(({ menuGroupId }) => sameId(menuGroupId, group.id))
        .map(({ quantity = 1, price = 0, ...rest }) => ({ quantity, price, ...rest })),
    }))
    return NavigationService.push(SelforderMenuSummaryModal, l.dettagli, {
      ...{ ...params, menuCartItemUuid },
      menu: { ...menu, groups },
    })
  }

  /** The line that stands for a laid table. */
  itemIsTableServiceItem({ id }: CartItem) {
    const { tableServiceCartItemId } = this.draft.options
    return !!id && !!tableServiceCartItemId && sameId(id, tableServiceCartItemId)
  }
  abstract handleTableServiceDialog(): unknown

  async saveEditItem(item: CartItem, details: ItemDetails, product: Product, updateProductChoice = 0) {
    const fields = { ...this.lineFields(), updateProductChoice }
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
    if (!this.draft.cart?.items.length) await NavigationService.pop({ restoreBreadcrumb: true })
    return true
  }

  /** Whoever leaves the form without an address keeps the one that is there. */
  editAddress() {
    const { cart } = this.draft
    if (cart?.zone?.isPickupPoint) return this.editPickupPoint()
    return this.askForAddress({
      ...{ cart, forcedStoreId: cart?.storeId },
      deliveryFormSettingsSuffix: 'InCheckout',
    })
  }

  private askForAddress(params: AddressParams) {
    const controller = new SelforderGetDeliveryAddressController(async address => {
      const isTaken = await this.updateCartAddress(address)
      if (isTaken) await controller.close()
      return isTaken
    })
    return controller.editAddress({ ...params, hideDestinationName: true })
  }

  /** Another point, or her own door after all. */
  private async editPickupPoint() {
    const rows = [
      { description: capitalize(l.pickup_point), value: true },
      { description: capitalize(l.selforder_delivery), value: false },
    ]
    const answer = await this.live(new OptionsPopupModal({ rows }, { title: capitalize(l.modifica) }).ask())
    if (!answer) return
    if (answer.value) await changePickupPoint()
    else await this.askForAddress({ forcedStoreId: this.draft.cart?.storeId })
  }

  updateCartAddress(address: Destination) {
    return this.change(CartService.updateCheckoutCart({ ...sentAddress(address), getTimeslots: 1 }))
  }

  editNotes() {
    return NavigationService.push(PromptModal, l.selforder_edit_notes, {
      message: l.selforder_add_note_to_order,
      text: this.draft.cart?.notes ?? '',
      maxlength: this.draft.options.maxNotesCharacters || NOTES,
      confirmCallback: async (notes: string) => {
        if (await this.change(CartService.updateCheckoutCart({ notes }))) await NavigationService.pop()
      },
    })
  }

  editPrepaidAmount() {
    const { currentPrepaidAmount, maxPrepaidAmountAvailable, prepaidCreditUseThreshold, prepaidCreditUseStep } =
      this.draft.options
    return NavigationService.push(SelforderEditPrepaidAmountModal, l.use_prepaid_credit, {
      amount: currentPrepaidAmount,
      maximumAmount: maxPrepaidAmountAvailable,
      threshold: prepaidCreditUseThreshold,
      step: prepaidCreditUseStep,
      confirmCallback: async (amount: number) => {
        if (await this.change(CartService.putPrepaidDiscount({ amount, ...this.times }))) await NavigationService.pop()
      },
    })
  }
}
