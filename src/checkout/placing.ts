import { CartService } from '../cart/service'
import type { Cart, CheckoutOptions, Id, Payment } from '../cart/types'
import { type Azione, run } from '../kernel/actions'
import { apri_ext, openBrowser } from '../kernel/browserFlow'
import { htmlAlert, ialert, iconfirm } from '../kernel/dialogs'
import { CartType, ZeltoServerError } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { whileBlocked } from '../kernel/guard'
import { zeltoServerGet } from '../kernel/jsonApi'
import { isWebPlatform } from '../kernel/metrics'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { apri, success_text } from '../nav/pages'
import { NavigationService } from '../nav/stack'
import { SelforderSimpleConfirmingOrderDetailModal } from '../orders/orderDetail'
import { FacebookEventsService } from '../start/tracking'
import { SelforderCustomerCashInfoModal } from './numbers'

const CHECKOUT: Azione = { do: 'checkout' }

/** What the placing of an order needs of the screen that it starts from. */
export interface Order {
  cart?: Cart
  checkout: { payments?: Payment[] } | null
  options: CheckoutOptions
  placeholder: string
  selectedTimeslot: string | null
  cartPaymentId?: Id | null
  canCheckoutOrder: boolean
  askForCheckoutConfirm: boolean
  isMissingDoorbellRow: boolean
  addMoreProducts(): unknown
  onShown(): Promise<void>
}

type Reply = {
  paymentUrl?: string
  paymentBrowserParams?: string
  nextAction?: string
  order?: { id: Id }
  successMessage?: string
  successMessageIconClasses?: string
}

const scrollTo = (end: 'top' | 'end') => {
  const content = document.querySelector('.modal-view:last-of-type > .content')
  content?.scrollTo({ top: end === 'top' ? 0 : content.scrollHeight, behavior: 'smooth' })
}

/** Free orders, and those that somebody else pays for, need no choice. */
const skipsPayment = ({ options, cart }: Order) =>
  (!!options.needsToSkipPaymentSelection && (cart?.amount ?? 0) <= 0) ||
  cart?.type === CartType.wishlist ||
  cart?.type === CartType.table

const paymentOf = (order: Order) =>
  skipsPayment(order) ? (order.options.defaultCartPayment?.id ?? order.cartPaymentId) : order.cartPaymentId

/** The first thing that the order still lacks, and where it stands on the screen. */
export function missing(order: Order): [text: string, place: 'top' | 'end'] | undefined {
  const { options, cart } = order
  if (options.mandatoryPlaceHolder && !order.placeholder.trim()) return [l.error_insert_placeholder, 'end']
  if (options.requireTimeslots && !order.selectedTimeslot) return [l.selforder_pick_timeslot, 'top']
  if (!paymentOf(order)) return [l.selforder_pick_payment_method, 'end']
  if (options.useAdditionalDeliveryMethods && !cart?.deliveryMethodId)
    return ['Selezionare metodo di consegna per il tuo ordine', 'top']
  if (order.isMissingDoorbellRow && cart?.type === CartType.delivery && cart.zone && !cart.zone.isPickupPoint)
    return [l.important_delivery_info_missing, 'top']
  return undefined
}

async function signInFirst() {
  state.JS_REDIRECT = CHECKOUT
  await NavigationService.clearAll()
  await apri('login.html?nomsg=1', 'Login', { transition_direction: 'no' })
}

/** Places the order on screen, after everything that it needs has been asked for. */
export async function checkoutCart(order: Order) {
  const { options, cart } = order
  if (!cart || !order.canCheckoutOrder) return
  if (!state.LOGIN && !options.allowUnloggedOrders && !options.quickRegisterUnloggedCustomer) return signInFirst()
  const lack = missing(order)
  if (lack) {
    scrollTo(lack[1])
    return void ialert(lack[0], { title: l.missing_data })
  }
  if (order.askForCheckoutConfirm) {
    const icon = options.confirmOrderTextType === 'warning' ? 'warning' : undefined
    if ((await iconfirm(options.confirmOrderText ?? '', { icon })).answer !== 1) return
  }
  if (cart.isSlave) return void htmlAlert(options.confirmOrderMessage)

  const fields = {
    notes: cart.notes ?? '',
    deliveryTime: order.selectedTimeslot,
    cartPaymentId: paymentOf(order),
    placeholder: order.placeholder,
  }
  try {
    const payment = order.checkout?.payments?.find(({ id }) => String(id) === String(fields.cartPaymentId))
    if (options.askForCashToPay && Number(payment?.askForCashInfo) === 1) {
      await whileBlocked(CartService.validateCheckoutCart(fields))
      const note = await askForCash(cart.amount)
      if (note === undefined) return
      fields.notes = [note, fields.notes].filter(Boolean).join(' ')
    }
    await succeed(await whileBlocked(place(fields)))
  } catch (failure) {
    await fail(order, Object(failure))
  }
}

/** Nothing comes back when the customer leaves without an answer. */
const askForCash = (amount: number) =>
  new Promise<string | null | undefined>((resolve, reject) => {
    class Cash extends SelforderCustomerCashInfoModal {
      override onLeft() {
        resolve(undefined)
      }
    }
    const confirmCallback = async (note: string | null) => {
      resolve(note)
      await NavigationService.pop()
    }
    NavigationService.push(Cash, l.pay_with, { amount, confirmCallback }).catch(reject)
  })

async function place(fields: Record<string, unknown>): Promise<Reply> {
  const reply = (await CartService.checkoutCart<Reply | null>(fields)).data ?? {}
  if (reply.paymentUrl) await pay(reply)
  return reply
}

/** Shows the payment page. Resolves once the order is paid. */
async function pay({ paymentUrl = '', paymentBrowserParams, order }: Reply) {
  if (isWebPlatform()) await htmlAlert(state.GRUPPO?.mess_alert_pagamento_pronto)
  try {
    await openBrowser(paymentUrl, paymentBrowserParams)
  } catch (failure) {
    // Who has paid may close the window before it says so: only the server knows.
    const isPaid =
      order && (await zeltoServerGet(`out/selforder/orders/${encodeURIComponent(order.id)}`).catch(() => null))
    if (!isPaid) throw failure
  }
}

async function succeed({ nextAction, order, successMessage, successMessageIconClasses: icon }: Reply) {
  const { cart } = CartService
  if (cart) FacebookEventsService.purchase({ value: cart.amount, num_items: cart.totalQuantity })
  CartService.resetCart()
  await NavigationService.clearAll()
  if (nextAction === 'ShowSimpleConfirmingOrderDetailModal')
    await NavigationService.push(SelforderSimpleConfirmingOrderDetailModal, l.dettagli, { id: order?.id })
  else
    success_text(successMessage || state.GRUPPO?.mess_ordine_completato || '', {
      icon,
      onContinue: () => apri('ordini.html?id=ultimo_ordine', 'Ordini'),
    })
}

const { MandatoryDataMissing, OrderDishesLimitReached, MinimumAmountNotReached, CouponNotAvailableAnymore } =
  ZeltoServerError
const { DeliveryZoneNotAvailableAnymoreException, CartExpiredException } = ZeltoServerError

/** The cart on screen is not the one that the server has now. */
const CHANGED = [41, 42]

async function fail(order: Order, failure: ExceptionRecord) {
  const { message = '' } = failure
  const status = Number(failure.status)
  if (status === MandatoryDataMissing) {
    if ((await iconfirm(message, { title: capitalize(l.warning) })).answer !== 1) return
    state.JS_REDIRECT = CHECKOUT
    await run({ do: 'customerData' })
  } else if (status === OrderDishesLimitReached) await handleOrderDishesLimitReached(failure)
  else if (status === MinimumAmountNotReached) {
    const buttons = [l.selforder_add_products, l.no]
    if ((await iconfirm(message, { title: capitalize(l.warning), buttons })).answer === 1) await order.addMoreProducts()
  } else if (status === DeliveryZoneNotAvailableAnymoreException || status === CartExpiredException) {
    CartService.resetCart()
    await NavigationService.clearAll()
    await apri('home.html', undefined, { transition_direction: 'right' })
    await ialert(message)
  } else {
    await ialert(message)
    if (CHANGED.includes(status) || status === CouponNotAvailableAnymore) await order.onShown()
  }
}

/** Too much for the app: the shop wants to talk about it. */
export async function handleOrderDishesLimitReached({ message = '', data }: Pick<ExceptionRecord, 'message' | 'data'>) {
  const buttons = [l.call_now, l.not_now]
  const { phoneNumber } = Object(data)
  if ((await iconfirm(message, { title: l.limit_reached, buttons })).answer === 1 && phoneNumber)
    apri_ext(`tel:${phoneNumber}`)
}
