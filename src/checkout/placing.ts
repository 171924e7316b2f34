import { fullAddress } from '../cart/address'
import { readCheckout } from '../cart/answers'
import { cartRecord } from '../cart/record'
import { CartService, type Fate, leaveCart } from '../cart/service'
import type { Cart, CartDetail, Checkout, CheckoutOptions, Id } from '../cart/types'
import { dati_cliente_online } from '../customer/refresh'
import { type Azione, run } from '../kernel/actions'
import { apri_ext, openBrowser } from '../kernel/browserFlow'
import { handleException, htmlAlert, ialert, iconfirm, iconfirmPromise, unexpectedAnswer } from '../kernel/dialogs'
import { CartType, ZeltoServerError } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { whileBlocked } from '../kernel/guard'
import { webservice } from '../kernel/legacy'
import { isWebPlatform } from '../kernel/metrics'
import { state } from '../kernel/state'
import { currency, getComposedString, l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { exception, isYes, parseJson, sameId } from '../kernel/util'
import { setLabel } from '../nav/bar'
import { apri, navigate, success_text } from '../nav/pages'
import { scrollInTime } from '../nav/scroll'
import { NavigationService } from '../nav/stack'
import { dialog } from '../nav/wait'
import { SelforderSimpleConfirmingOrderDetailModal } from '../orders/orderDetail'
import { formOutputField } from '../profile/customerForm'
import type { DynamicCustomerFormHandler } from '../profile/customerFormHandler'
import { hasForbiddenSign } from '../profile/formServices'
import { InsertCustomerDataModal } from '../profile/insertCustomerData'
import { FacebookEventsService } from '../shop/tracking'
import type { SelforderCheckoutModal } from './checkout'
import { SelforderCustomerCashInfoModal } from './numbers'

const {
  MandatoryDataMissing,
  OrderDishesLimitReached,
  MinimumAmountNotReached,
  DeliveryZoneNotAvailableAnymoreException,
  CartExpiredException,
} = ZeltoServerError

const CHECKOUT: Azione = { do: 'checkout' }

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
  if (content) void scrollInTime(content, { top: end === 'top' ? 0 : content.scrollHeight }, 300)
}

/** The first thing that the order still lacks, and where it stands on the screen. */
export function missing(screen: SelforderCheckoutModal): [text: string, place: 'top' | 'end'] | undefined {
  const { options, cart } = screen
  if (options.mandatoryPlaceHolder && !screen.placeholder.trim()) return [l.error_insert_placeholder, 'end']
  if (options.requireTimeslots && !screen.selectedTimeslot) return [l.selforder_pick_timeslot, 'top']
  if (!screen.cartPaymentId) return [l.selforder_pick_payment_method, 'end']
  if (options.useAdditionalDeliveryMethods && !screen.deliveryMethod)
    return ['Selezionare metodo di consegna per il tuo ordine', 'top']
  if (screen.isMissingDoorbellRow && cart?.type === CartType.delivery && cart.zone && !cart.zone.isPickupPoint)
    return [l.important_delivery_info_missing, 'top']
  return undefined
}

export const needsSignIn = ({ allowUnloggedOrders, quickRegisterUnloggedCustomer }: CheckoutOptions) =>
  !state.LOGIN && !allowUnloggedOrders && !quickRegisterUnloggedCustomer

async function signInFirst() {
  state.JS_REDIRECT = CHECKOUT
  await NavigationService.clearAll()
  await apri('login.html?nomsg=1', 'Login', { transition_direction: 'no' })
}

/** Asks who has no account for the little that the shop needs to know, and goes on with the order. */
function registerQuickly(screen: SelforderCheckoutModal) {
  const confirmCallback = async (_: unknown, form: DynamicCustomerFormHandler) => {
    if (hasForbiddenSign(form)) return
    const answer = await webservice('quick_register.php', { formOutput: formOutputField(form) })
    const registered = parseJson<{ success?: boolean; customerId?: Id; message?: string }>(answer)
    if (!isYes(registered?.success))
      return void (answer ? ialert(registered?.message ?? answer) : unexpectedAnswer(answer))
    const known = screen.cart?.sessionData
    const sessionData = {
      ...Object(typeof known === 'string' ? parseJson(known) : known),
      quickRegisterCustomerId: registered?.customerId,
    }
    const fields = { cartPaymentId: screen.cartPaymentId, sessionData, getTimeslots: 1 }
    if (!(await screen.change(CartService.updateCheckoutCart(fields)))) return
    await NavigationService.pop({ restoreBreadcrumb: true })
    await checkoutCart(screen)
  }
  const message = l.complete_profile_for_order_message
  const confirmButtonText = capitalize(l.concludi_ordine)
  return NavigationService.push(InsertCustomerDataModal, l.insert_data, { message, confirmButtonText, confirmCallback })
}

/** What the customer is told that she pays. */
export const totalOf = ({ cart, deliveryPrice = 0 }: Pick<Checkout, 'cart' | 'deliveryPrice'>) =>
  (cart.amountWithoutShipping ?? cart.amount ?? 0) + deliveryPrice

/**
 * Places the order on screen, after everything that it needs has been asked for. When the server has just said that the
 * cart is `another`, she is told, and says yes to that one.
 */
export async function checkoutCart(screen: SelforderCheckoutModal, another?: Checkout): Promise<unknown> {
  const { options, checkout, cart } = screen
  if (!checkout || !cart || !screen.canCheckoutOrder) return
  if (needsSignIn(options)) return signInFirst()
  const news = another && whatIsNew(screen, checkout, another)
  const lack = missing(screen)
  if (lack) {
    scrollTo(lack[1])
    return void ialert([news, lack[0]].filter(Boolean).join('\n\n'), { title: l.missing_data })
  }
  if (!state.LOGIN && options.quickRegisterUnloggedCustomer && options.needsToQuickRegister)
    return registerQuickly(screen)
  if (!another && !(await knowsOfLast())) return
  if (screen.askForCheckoutConfirm || another) {
    const icon = options.confirmOrderTextType === 'warning' ? 'warning' : undefined
    const question = [news, options.confirmOrderText].filter(Boolean).join('\n\n')
    if ((await iconfirm(question, { icon })).answer !== 1) return
  }
  if (cart.isSlave) return void htmlAlert(options.confirmOrderMessage)

  // When a kill cuts it off, the next start asks what has become of the order.
  await whileBlocked(CartService.fillLocalCartInfo({ isOrdering: true }))
  let reply: Reply
  try {
    reply = await order(screen, another ?? checkout)
  } catch (failure) {
    await CartService.fillLocalCartInfo({ isOrdering: false })
    if (!(failure instanceof Another)) return fail(screen, Object(failure))
    if (await screen.change(screen.read(), null, true)) await checkoutCart(screen, failure.checkout)
    return
  }
  await succeed(reply)
}

/** The cart as it is now, as far as she may not see it behind the dialog. */
function whatIsNew({ due }: SelforderCheckoutModal, checkout: Checkout, another: Checkout): string {
  const { options, deliveryPrice, cart } = checkout
  const total = totalOf(options?.usePromosInCheckout ? checkout : { deliveryPrice, ...another })
  const text = getComposedString(l.selforder_total_changed, currency(total))
  return [text, due, options?.requireAddress && fullAddress(cart)].filter(Boolean).join('\n')
}

/** Whether nothing that she has sent before speaks against another order. */
async function knowsOfLast(): Promise<boolean> {
  const last = await whileBlocked(CartService.tellOfSent())
  return last === 'unknown' ? iconfirmPromise(l.selforder_last_unknown) : last === 'none'
}

const made = ({ productId, variations }: CartDetail) => [
  productId,
  variations.map(({ variationId, operator, quantity }) => [variationId, operator, quantity]),
]

/** What she says yes to. Some shops reckon the discounts in the checkout alone. */
const terms = ({ cart, deliveryPrice }: Checkout, hasPrices: boolean) => [
  hasPrices && [cart.amount, deliveryPrice],
  [cart.type, cart.storeId, cart.day, cart.deliveryMethodId || '', ownNotes(cart)],
  [cart.road, cart.houseNumber, cart.postalCode, cart.city, cart.floor, cart.doorbell, cart.apartment],
  [...cart.items]
    .sort((one, other) => (one.uuid < other.uuid ? -1 : 1))
    .map(({ productId, quantity, format, amount, details, menuItems = [] }) => [
      [productId, quantity, format, hasPrices && amount],
      details.map(made),
      menuItems.map(item => item.details.map(made)),
    ]),
]

/** What she meant to pay with when she last tried is no note of hers. */
export function ownNotes({ notes = '' }: Cart): string {
  const { cashNotes = [] } = cartRecord.localCartInfo
  return cashNotes.find(({ sent }) => sent.trim() === notes.trim())?.own ?? notes
}

/** What the server does not tell this time is as it was. */
function isAs(term: unknown, agreed: unknown): boolean {
  if (Array.isArray(term))
    return Array.isArray(agreed) && term.length === agreed.length && term.every((one, i) => isAs(one, agreed[i]))
  const text = String(term ?? '').trim()
  return !text || text === String(agreed ?? '').trim()
}

class Another {
  constructor(readonly checkout: Checkout) {}
}

/**
 * Gives the order that the cart has become, if it has. Her friends, another window or a change whose answer was lost may
 * have made the cart another than was agreed: that one goes no further.
 */
function heed(fate: Fate, agreed: Checkout): Reply | undefined {
  if ('order' in fate) return fate
  if ('gone' in fate) throw fate.gone
  const checkout = readCheckout(fate.open.data)
  const hasPrices = !agreed.options?.usePromosInCheckout
  if (!isAs(terms(checkout, hasPrices), terms(agreed, hasPrices))) throw new Another(checkout)
  return undefined
}

/** An order that was made before this one is sent is another one: it came from another window, or of an earlier try. */
async function checkCart(agreed: Checkout): Promise<Fate> {
  const fate = await whileBlocked(CartService.fateOfCart())
  if (heed(fate, agreed)) throw exception('', CartExpiredException)
  return fate
}

/** Resolves once the server has the order, and the money that it wants now. */
async function order(screen: SelforderCheckoutModal, agreed: Checkout): Promise<Reply> {
  const { options, checkout, cart } = screen
  const fields = {
    notes: cart?.notes ?? '',
    deliveryTime: screen.selectedTimeslot,
    cartPaymentId: screen.cartPaymentId,
    placeholder: screen.placeholder,
  }
  const payment = checkout?.payments?.find(({ id }) => sameId(id, fields.cartPaymentId))
  if (options.askForCashToPay && payment?.askForCashInfo) {
    await checkCart(agreed)
    await whileBlocked(CartService.validateCheckoutCart(fields))
    const note = await askForCash(agreed.cart.amount)
    if (note === undefined) throw givenUp()
    if (note) {
      const own = fields.notes
      fields.notes = `${note} ${own}`.trim()
      const { cashNotes = [] } = cartRecord.localCartInfo
      void CartService.fillLocalCartInfo({ cashNotes: [{ sent: fields.notes, own }, ...cashNotes] })
    }
  }
  const reply = await place(fields, agreed)
  if (reply.paymentUrl) await pay(reply, agreed)
  return reply
}

/** Nothing comes back when the customer leaves without an answer. */
const askForCash = (amount: number) =>
  new Promise<string | null | undefined>((resolve, reject) => {
    let answer: string | null | undefined
    class Cash extends SelforderCustomerCashInfoModal {
      override onLeft() {
        resolve(answer)
      }
    }
    const confirmCallback = (note: string | null) => {
      answer = note
      return NavigationService.pop()
    }
    NavigationService.push(Cash, l.pay_with, { amount, confirmCallback }).catch(reject)
  })

const ask = (question: string) => iconfirmPromise(question, capitalize(l.warning), [capitalize(l.continua), l.annulla])

/** The customer knows already why it goes no further. */
const givenUp = () => exception('', undefined, undefined, { shown: true })

/** While she waits for an order that is lost already, or for a payment. */
const PATIENCE_MS = 15_000
const whatBecame = () => whileBlocked(CartService.fateOfCart({ timeout: PATIENCE_MS })).catch(() => undefined)

const ANSWERS = ['order', 'paymentUrl', 'nextAction', 'successMessage']

/** Nothing comes back when it is not known whether the order has arrived. */
async function send(fields: Record<string, unknown>): Promise<Reply | undefined> {
  const isInDoubt = CartService.isSent()
  await whileBlocked(CartService.noteSent())
  try {
    const { data } = await whileBlocked(CartService.checkoutCart<Reply | null>(fields))
    // An answer that says nothing may have come from nowhere.
    return ANSWERS.some(name => Object(data)[name]) ? (data as Reply) : undefined
  } catch (reason) {
    const failure: ExceptionRecord = Object(reason)
    if (failure.lost || Number(failure.status) === CartExpiredException) return undefined
    // A server in trouble may have taken the order before it said so, and an earlier try may be on its way.
    if (!isInDoubt && Number(failure.httpStatus) < 500) void CartService.forgetSent()
    throw failure
  }
}

/** Sends the order until it is known what has become of it: a cart becomes one order only. */
async function place(fields: Record<string, unknown>, agreed: Checkout): Promise<Reply> {
  let fate: Fate | undefined = await checkCart(agreed)
  for (;;) {
    const reply = fate && (heed(fate, agreed) ?? (await send(fields)))
    if (reply) return reply
    fate = await whatBecame()
    if (fate && !('open' in fate)) continue
    if (!(await ask(l.selforder_answer_lost))) throw givenUp()
    fate = await whatBecame()
  }
}

/**
 * Shows the payment page. However its window ends, it proves nothing: who has paid may close it before it says so, a
 * bank's page may cut its tie to us, which looks the same, and its last address can be had without paying.
 */
async function pay({ paymentUrl = '', paymentBrowserParams }: Reply, agreed: Checkout) {
  const notice = state.GRUPPO?.mess_alert_pagamento_pronto
  if (isWebPlatform() && notice) await htmlAlert(notice)
  if (isWebPlatform()) dialog(() => l.selforder_payment_elsewhere)
  const failure: ExceptionRecord | undefined = await whileBlocked(openBrowser(paymentUrl, paymentBrowserParams))
    .then(() => undefined, Object)
    .finally(() => dialog())
  // There was no window.
  if (failure?.shown) throw failure
  await CartService.noteSent()
  for (;;) {
    const fate = await whatBecame()
    const isOver = failure && !(failure.closed && isWebPlatform())
    if (isOver && fate && 'open' in fate) {
      CartService.hearOfSentSoon()
      throw failure
    }
    if (fate && heed(fate, agreed)) return
    if (!(await ask(l.selforder_payment_unknown))) throw givenUp()
  }
}

async function succeed(reply: Reply) {
  const { uuid } = state.cart
  await showSuccess(reply)
  // A kill before that leaves it for the next start.
  void CartService.followSent(uuid)
}

async function showSuccess({ nextAction, order, successMessage, successMessageIconClasses: icon }: Reply) {
  const { cart } = cartRecord
  if (cart) FacebookEventsService.purchase({ value: cart.amount, num_items: cart.totalQuantity })
  // Her points and her credit have changed.
  void dati_cliente_online()
  await NavigationService.clearAll()
  // Not before: the screen that slides away would ask for a time again.
  await CartService.resetCart()
  if (nextAction === 'ShowSimpleConfirmingOrderDetailModal') {
    // The dishes under it are of no use any more.
    await navigate('home', 'no')
    await NavigationService.push(SelforderSimpleConfirmingOrderDetailModal, l.dettagli, { id: order?.id })
    return
  }
  setLabel(l.ordine)
  success_text(successMessage || state.GRUPPO?.mess_ordine_completato || '', {
    icon,
    onContinue: () => apri('ordini.html?id=ultimo_ordine', 'Ordini'),
  })
}

/** The cart on screen is not the one that the server has now. */
const CHANGED: number[] = [41, 42, ZeltoServerError.CouponNotAvailableAnymore]

async function fail(screen: SelforderCheckoutModal, failure: ExceptionRecord) {
  const { message = '' } = failure
  const status = Number(failure.status)
  if (status === MandatoryDataMissing) {
    if ((await iconfirm(message, { title: capitalize(l.warning) })).answer !== 1) return
    state.JS_REDIRECT = CHECKOUT
    await run({ do: 'customerData' })
  } else if (status === OrderDishesLimitReached) await handleOrderDishesLimitReached(failure)
  else if (status === MinimumAmountNotReached) {
    const buttons = [l.selforder_add_products, l.no]
    if ((await iconfirm(message, { title: capitalize(l.warning), buttons })).answer === 1)
      await screen.addMoreProducts()
  } else if (status === DeliveryZoneNotAvailableAnymoreException || status === CartExpiredException)
    await leaveCart(failure)
  else {
    // Who has cancelled a payment knows it.
    if (message || status) await handleException(failure)
    if (CHANGED.includes(status)) await screen.onShown()
  }
}

/** Too much for the app: the shop wants to talk about it. */
export async function handleOrderDishesLimitReached({ message = '', data }: Pick<ExceptionRecord, 'message' | 'data'>) {
  const buttons = [l.call_now, l.not_now]
  const { phoneNumber } = Object(data)
  if ((await iconfirm(message, { title: l.limit_reached, buttons })).answer === 1 && phoneNumber)
    apri_ext(`tel:${phoneNumber}`)
}
