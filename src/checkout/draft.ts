import { cartRecord } from '../cart/record'
import { CartService } from '../cart/service'
import type { Address, Cart, Checkout, CheckoutOptions, DeliveryMethod, Id, Timeslot } from '../cart/types'
import { CartType } from '../kernel/enums'
import { state } from '../kernel/state'
import { getComposedString, l } from '../kernel/texts'
import { isYes, sameId } from '../kernel/util'

type DeliveryFormSettings = Record<`mandatory${'Floor' | 'Doorbell' | 'Apartment'}InCheckout`, unknown>

const minute = ({ timeslot }: Timeslot) => Number(timeslot.slice(0, 2)) * 60 + Number(timeslot.slice(3))

/** What she meant to pay with when she last tried is no note of hers. */
export function ownNotes({ notes = '' }: Cart): string {
  const { cashNotes = [] } = cartRecord.localCartInfo
  return cashNotes.find(({ sent }) => sent.trim() === notes.trim())?.own ?? notes
}

/** What the customer is told that she pays. */
export const totalOf = ({ cart, deliveryPrice = 0 }: Pick<Checkout, 'cart' | 'deliveryPrice'>) =>
  (cart.amountWithoutShipping ?? cart.amount) + deliveryPrice

/** What an order still lacks, and at which end of the screen it is given. */
type Lack = { text: string; at: 'top' | 'end'; isAddress?: true }

/**
 * An order before it is sent: what the server has said of it, and what the customer has chosen. What only the phone
 * remembers of that comes back with the next one, also after a restart.
 */
export class Draft {
  /** As it was last answered. */
  checkout: Checkout | null = null
  /** Those that are full among them. */
  timeslots: Timeslot[] = []
  /** The time that was chosen last, when it can no longer be had. */
  private goneTimeslot: string | null = null

  get cart() {
    return this.checkout?.cart
  }
  get options(): CheckoutOptions {
    return this.checkout?.options ?? {}
  }

  get placeholder() {
    return cartRecord.localCartInfo.placeholder ?? ''
  }
  set placeholder(placeholder: string) {
    void CartService.fillLocalCartInfo({ placeholder })
  }

  get selectedTimeslot() {
    return cartRecord.localCartInfo.timeslot || null
  }
  /** Of an order that she is not asked about: its own, else the shop's usual one, or the only one that there is. */
  private get givenPayment(): Id | null {
    const { payments = [] } = this.checkout ?? {}
    return (
      this.cart?.cartPaymentId || this.options.defaultCartPayment?.id || (payments.length === 1 ? payments[0].id : null)
    )
  }
  /** Nobody could order from a shop that hides its payments, and means none of them. Without any, the server decides. */
  get asksForPayment() {
    const { payments = [] } = this.checkout ?? {}
    return payments.length > 0 && !(this.options.needsToSkipPaymentSelection && this.givenPayment)
  }
  /** What is ticked is sent. Where nothing has to be chosen, the shop's own payment stands in. */
  get cartPaymentId(): Id | null {
    const { cart, options, checkout } = this
    const { needsToSkipPaymentSelection: isHidden, defaultCartPayment } = options
    const ticked = options.usePromosInCheckout ? cart?.cartPaymentId : cartRecord.localCartInfo.cartPaymentId
    const { payments = [] } = checkout ?? {}
    const chosen = payments.length ? payments.find(({ id }) => sameId(id, ticked))?.id : ticked
    const isForLater = cart?.type === CartType.wishlist || cart?.type === CartType.table
    const usual = (isForLater || (isHidden && !(cart && cart.amount > 0))) && defaultCartPayment?.id
    return (isHidden ? usual || chosen : chosen || usual) || (this.asksForPayment ? null : this.givenPayment)
  }
  get payment() {
    return this.checkout?.payments?.find(({ id }) => sameId(id, this.cartPaymentId))
  }
  /** What a coupon lets her choose from, if anything. */
  get gift() {
    const gift = this.checkout?.needsToChooseForCoupon
    return gift?.products.length ? gift : undefined
  }
  /** Those that she can choose from. */
  get deliveryMethods(): DeliveryMethod[] {
    const { useAdditionalDeliveryMethods, additionalDeliveryMethods = [] } = this.options
    return useAdditionalDeliveryMethods ? additionalDeliveryMethods : []
  }
  get deliveryMethod() {
    return this.deliveryMethods.find(({ id }) => sameId(id, this.cart?.deliveryMethodId))
  }
  /** A method that is offered no more is as good as none. */
  get needsDeliveryMethod() {
    return this.deliveryMethods.length > 0 && !this.deliveryMethod
  }

  /** Takes over what the server has answered, and keeps of what was chosen before what can still be had. */
  take(checkout: Checkout) {
    const { placeholder } = checkout.cart
    // What she has typed since stays.
    if (placeholder && placeholder !== this.cart?.placeholder) this.placeholder = placeholder
    const cart = { ...checkout.cart, notes: ownNotes(checkout.cart) }
    // Days and times come only with the answers that were asked for them.
    this.checkout = { ...checkout, cart, availableDays: checkout.availableDays ?? this.checkout?.availableDays }
    if (checkout.parsedTimeslots) this.takeTimeslots(checkout.parsedTimeslots, checkout.soldOutTimeslots)
  }

  private takeTimeslots(free: Timeslot[], soldOut?: Timeslot[]) {
    const full = soldOut?.map(slot => ({ ...slot, soldOut: true }))
    this.timeslots = full ? [...free, ...full].sort((one, other) => minute(one) - minute(other)) : free
    const { selectedTimeslot } = this
    const { day } = cartRecord.localCartInfo
    // After midnight, "today" is another day.
    const isMoved = !!day && day !== this.cart?.day
    const isFree = free.some(({ timeslot }) => timeslot === selectedTimeslot)
    if (selectedTimeslot && (isMoved || !isFree)) {
      this.goneTimeslot = isFree ? null : selectedTimeslot
      void CartService.fillLocalCartInfo({ timeslot: null })
    }
  }

  get canCheckoutOrder() {
    return !this.options.requireTimeslots || this.timeslots.length > 0
  }
  get needsSignIn() {
    const { allowUnloggedOrders, quickRegisterUnloggedCustomer } = this.options
    return !state.LOGIN && !allowUnloggedOrders && !quickRegisterUnloggedCustomer
  }
  get needsQuickRegistration() {
    const { quickRegisterUnloggedCustomer, needsToQuickRegister } = this.options
    return !state.LOGIN && quickRegisterUnloggedCustomer && needsToQuickRegister
  }

  /** What the shop needs to find the door, and does not know yet. */
  get isMissingDoorbellRow() {
    const settings = state.GRUPPO?.opzioni.deliveryFormSettings as DeliveryFormSettings | undefined
    const isMandatory = (name: keyof DeliveryFormSettings) => isYes(settings?.[name])
    const { floor, doorbell, apartment }: Address = this.cart ?? {}
    return (
      (!floor && isMandatory('mandatoryFloorInCheckout')) ||
      (!doorbell && isMandatory('mandatoryDoorbellInCheckout')) ||
      (!apartment && isMandatory('mandatoryApartmentInCheckout'))
    )
  }

  /** The first thing that it still lacks. She is asked for nothing that she cannot give. */
  get lack(): Lack | undefined {
    const { options, cart } = this
    if (options.mandatoryPlaceHolder && !this.placeholder.trim()) return { text: l.error_insert_placeholder, at: 'end' }
    if (options.requireTimeslots && !this.selectedTimeslot) return { text: l.selforder_pick_timeslot, at: 'top' }
    if (this.asksForPayment && !this.cartPaymentId) return { text: l.selforder_pick_payment_method, at: 'end' }
    if (this.needsDeliveryMethod) return { text: 'Selezionare metodo di consegna per il tuo ordine', at: 'top' }
    if (this.isMissingDoorbellRow && cart?.type === CartType.delivery && cart.zone && !cart.zone.isPickupPoint)
      return { text: l.important_delivery_info_missing, at: 'top', isAddress: true }
    return undefined
  }

  /** Why it cannot be sent yet, as it stands beside the button all the time. */
  get obstacle(): string | undefined {
    if (!this.canCheckoutOrder) return this.options.timeslotsMessage || l.selforder_noTimeslotsAvailable
    if (this.goneTimeslot && !this.selectedTimeslot) return getComposedString(l.timeslot_gone, this.goneTimeslot)
    return this.lack?.text
  }

  /** When it is to be had. */
  get due() {
    const { checkout, cart, options, selectedTimeslot } = this
    const day = options.showDaysPicker && checkout?.availableDays?.find(one => one.day === cart?.day)?.label
    return [day, selectedTimeslot].filter(Boolean).join(', ')
  }
}
