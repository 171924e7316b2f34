import type { VNodeChild } from 'vue'
import { fullAddress } from '../cart/address'
import { cartRecord } from '../cart/record'
import { CartService, type Fate, leaveCart } from '../cart/service'
import type { Checkout, Id } from '../cart/types'
import { dati_cliente_online } from '../customer/refresh'
import { type Azione, run } from '../kernel/actions'
import { openBrowser } from '../kernel/browserFlow'
import { dismissDialog, handleException, htmlAlert, ialert, iconfirm, iconfirmPromise } from '../kernel/dialogs'
import { ZeltoServerError } from '../kernel/enums'
import { capitalize, htmlEntities } from '../kernel/format'
import { whileBlocked } from '../kernel/guard'
import { isTotemModeEnabled } from '../kernel/identity'
import { isRefused } from '../kernel/jsonApi'
import { isWebPlatform } from '../kernel/metrics'
import { emit } from '../kernel/signals'
import { state } from '../kernel/state'
import { currency, getComposedString, l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { exception, sameId } from '../kernel/util'
import { setLabel } from '../nav/bar'
import { apri, navigate, success_text } from '../nav/pages'
import { scrollInTime } from '../nav/scroll'
import { NavigationService } from '../nav/stack'
import { dialog } from '../nav/wait'
import { drawn, reading } from '../once/telling'
import { SelforderSimpleConfirmingOrderDetailModal } from '../orders/orderDetail'
import { formOutputField } from '../profile/customerForm'
import type { DynamicCustomerFormHandler } from '../profile/customerFormHandler'
import { hasForbiddenSign } from '../profile/formServices'
import { InsertCustomerDataModal } from '../profile/insertCustomerData'
import { FacebookEventsService } from '../shop/tracking'
import { CheckoutAddOns } from './addOns'
import { nameGuest, registerGuest } from './changes'
import { totalOf } from './draft'
import { askForCash } from './numbers'
import { drawCheckout, drawTotal } from './sections'
import { ChangedCart, checkCart, heed, knowsOfLast, type OrderFields, type Reply, Silence, sendOnce } from './sending'

const CHECKOUT: Azione = { do: 'checkout' }

/** The cart on screen is not the one that the server has now. */
const CHANGED: number[] = [41, 42, ZeltoServerError.CouponNotAvailableAnymore]

/** The scheme of a payment at a card terminal. */
const TERMINAL = 'ingenico://'

/** While she waits for an order that is lost already, or for a payment. */
const PATIENCE_MS = 15_000

/** The customer knows already why it goes no further. */
const givenUp = () => exception('', undefined, undefined, { shown: true })

function scrollTo(end: 'top' | 'end') {
  const content = document.querySelector('.modal-view:last-of-type > .content')
  if (content) void scrollInTime(content, { top: end === 'top' ? 0 : content.scrollHeight }, 300)
}

/** The cart as it is now, as far as she may not see it behind the dialog. */
function whatIsNew(due: string, checkout: Checkout, another: Checkout): string {
  const { options, deliveryPrice, cart } = checkout
  const total = totalOf(options.usePromosInCheckout ? checkout : { deliveryPrice, ...another })
  const text = getComposedString(l.selforder_total_changed, currency(total))
  return [text, due, options.requireAddress && fullAddress(cart)].filter(Boolean).join('\n')
}

/** The order of an earlier try, whose payment was approved when nobody waited for it any more. */
let paidLate: { uuid: string; reply: Reply } | undefined
/** An order has one end, whoever hears of it first. */
let finished = ''

/** Whoever has paid a second time reads that she gets it back. */
function withNews(reply: Reply, failure: unknown): Reply {
  if (!isRefused(failure)) return reply
  const { message = '' } = failure as ExceptionRecord
  return { ...reply, successMessage: `${reply.successMessage ?? ''}<p>${htmlEntities(message)}</p>` }
}

/**
 * The last screen of every order: what it lacks is completed here, and then it is sent. Each step on the way there is a
 * member, so that a kiosk can ask, take the money and say thank you in its own way.
 */
export class SelforderCheckoutModal extends CheckoutAddOns {
  askForCheckoutConfirm = true

  /**
   * Orders what is on screen. When the server has just said that the cart is `another`, she is told, and says yes to that
   * one.
   */
  async checkoutCart(another?: Checkout): Promise<unknown> {
    const { checkout, canCheckoutOrder } = this.draft
    if (!checkout || !canCheckoutOrder) return
    // Whoever has typed a code means to use it. She sees then what it has done.
    if (this.couponCodeText.trim() && checkout.options.showDiscountCodeTextBox) return this.applyCouponCode()
    const news = another && whatIsNew(this.draft.due, checkout, another)
    if (!(await this.checkMandatoryData(news))) return
    if (!another && !(await knowsOfLast())) return
    if (!(await this.confirm(news))) return
    if (checkout.cart.isSlave) return void htmlAlert(checkout.options.confirmOrderMessage)

    const { uuid } = state.cart
    const lateReply = () => (paidLate?.uuid === uuid ? paidLate.reply : undefined)
    // When a kill cuts it off, the next start asks what has become of the order.
    await whileBlocked(CartService.fillLocalCartInfo({ isOrdering: true }))
    const agreed = another ?? checkout
    let reply: Reply
    try {
      reply = await this.send(await this.prepare(agreed), agreed)
      if (reply.paymentUrl) await this.pay(reply, agreed)
    } catch (failure) {
      await CartService.fillLocalCartInfo({ isOrdering: false })
      const late = lateReply()
      if (late) return this.finish(withNews(late, failure), uuid)
      if (!(failure instanceof ChangedCart)) return this.fail(Object(failure))
      if (await this.change(this.read(), null, true)) await this.checkoutCart(failure.checkout)
      return
    }
    await this.finish(lateReply() ?? reply, uuid)
  }

  /** Whether the order has everything that it needs. If not, she is told, or led to where she can give it. */
  async checkMandatoryData(news?: string): Promise<boolean> {
    const { needsSignIn, lack, needsQuickRegistration } = this.draft
    if (needsSignIn) await this.handleMandatoryLogin()
    else if (lack) {
      scrollTo(lack.at)
      const told = ialert([news, lack.text].filter(Boolean).join('\n\n'), { title: l.missing_data })
      if (lack.isAddress) void this.live(told).then(() => void this.editAddress())
    } else if (needsQuickRegistration) await this.handleQuickRegistration()
    else return true
    return false
  }

  async handleMandatoryLogin() {
    state.JS_REDIRECT = CHECKOUT
    await NavigationService.closeAll()
    await apri('login.html?nomsg=1', 'Login', { transition_direction: 'no' })
  }

  /** Asks who has no account for the little that the shop needs to know, and goes on with the order. */
  handleQuickRegistration() {
    const confirmCallback = async (_: unknown, form: DynamicCustomerFormHandler) => {
      if (hasForbiddenSign(form)) return
      let isNamed = false
      const goOn = async (customerId: Id) => {
        const { cartPaymentId } = this.draft
        isNamed = await this.change(nameGuest(customerId, { cartPaymentId, getTimeslots: 1 }))
      }
      await registerGuest({ formOutput: formOutputField(form), goOn })
      if (!isNamed) return
      await NavigationService.pop({ restoreBreadcrumb: true })
      await this.checkoutCart()
    }
    const message = l.complete_profile_for_order_message
    const confirmButtonText = capitalize(l.concludi_ordine)
    return NavigationService.push(InsertCustomerDataModal, l.insert_data, {
      message,
      confirmButtonText,
      confirmCallback,
    })
  }

  /** Whether she wants the order. What is new about it she is told anyway. */
  async confirm(news?: string): Promise<boolean> {
    if (!this.askForCheckoutConfirm && !news) return true
    const { confirmOrderText, confirmOrderTextType } = this.draft.options
    const icon = confirmOrderTextType === 'warning' ? 'warning' : undefined
    const question = [news, confirmOrderText || l.sicuro_completa_ordine].filter(Boolean).join('\n\n')
    return (await iconfirm(question, { icon })).answer === 1
  }

  /** Gives what goes with the order. Who pays in cash is asked with how much: there may be change to bring. */
  async prepare(agreed: Checkout): Promise<OrderFields> {
    const { cart, options, payment, selectedTimeslot: deliveryTime, cartPaymentId, placeholder } = this.draft
    const own = cart?.notes ?? ''
    const fields = { notes: own, deliveryTime, cartPaymentId, placeholder }
    if (!options.askForCashToPay || !payment?.askForCashInfo || !agreed.cart.amount) return fields
    await checkCart(agreed)
    await whileBlocked(CartService.validateCheckoutCart(fields))
    const note = await askForCash(agreed.cart.amount)
    if (note === undefined) throw givenUp()
    if (!note) return fields
    const notes = `${note} ${own}`.trim()
    const { cashNotes = [] } = cartRecord.localCartInfo
    void CartService.fillLocalCartInfo({ cashNotes: [{ sent: notes, own }, ...cashNotes] })
    return { ...fields, notes }
  }

  /** Asks the customer whether to go on, where nobody else can tell. */
  ask(question: string): Promise<boolean> {
    return iconfirmPromise(question, capitalize(l.warning), [capitalize(l.continua), l.annulla])
  }

  /** Asks the server what has become of the cart. Nothing comes back when nobody knows. */
  whatBecame(): Promise<Fate | undefined> {
    return whileBlocked(CartService.fateOfCart({ timeout: PATIENCE_MS })).catch(() => undefined)
  }

  /** Sends the order until it is known what has become of it: a cart becomes one order only. */
  async send(fields: OrderFields, agreed: Checkout): Promise<Reply> {
    let fate: Fate | undefined = await checkCart(agreed)
    let reply: Reply | Silence | undefined
    for (;;) {
      // Who answers without a word may have taken it.
      if (fate) reply = heed(fate, agreed, reply instanceof Silence) ?? (await sendOnce(fields))
      if (reply && !(reply instanceof Silence)) return reply
      fate = await this.whatBecame()
      if (fate && !('open' in fate)) continue
      if (fate && reply?.why) {
        void CartService.forgetSent()
        throw exception(reply.why)
      }
      if (!(await this.ask(l.selforder_answer_lost))) throw givenUp()
      fate = await this.whatBecame()
    }
  }

  /**
   * Resolves once the order is paid. However the window of the bank ends, it proves nothing: who has paid may close it
   * before it says so, a bank's page may cut its tie to us, which looks the same, and its last address can be had without
   * paying.
   */
  async pay(reply: Reply, agreed: Checkout): Promise<unknown> {
    const { paymentUrl = '', paymentBrowserParams } = reply
    if (paymentUrl.includes(TERMINAL)) return this.payAtTerminal(reply)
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
      const fate = await this.whatBecame()
      const isOver = failure && !(failure.closed && isWebPlatform())
      if (isOver && fate && 'open' in fate) {
        CartService.hearOfSentSoon()
        throw failure
      }
      if (fate && heed(fate, agreed, !failure)) return
      if (!(await this.ask(l.selforder_payment_unknown))) throw givenUp()
    }
  }

  private async payAtTerminal(reply: Reply) {
    const { uuid } = state.cart
    const { handlePosPayment } = await import('./terminal')
    const late = (paid?: Reply) => {
      const isThere = uuid === state.cart.uuid
      if (!isThere || !paid) return isThere
      paidLate = { uuid, reply: paid }
      // Another try hears of it when it ends.
      if (!this.isOrdering) {
        dismissDialog()
        void this.finish(paid)
      }
      return true
    }
    return whileBlocked(handlePosPayment(reply, late))
  }

  /** The order is made, and paid as far as it has to be. Nothing that fails from here on is a failure of the order. */
  async finish(reply: Reply, uuid = state.cart.uuid) {
    if (uuid && finished === uuid) return
    finished = uuid
    const { cart } = cartRecord
    if (cart) FacebookEventsService.purchase({ value: cart.amount, num_items: cart.totalQuantity })
    // Her points and her credit have changed.
    void dati_cliente_online()
    void emit('ordered')
    const isRead = reading()
    await this.thank(reply)
    // A kill before that leaves it for the next start.
    void CartService.followSent(uuid, isRead())
  }

  /** Leaves the cart, and shows what has become of it. */
  async thank(reply: Reply): Promise<unknown> {
    const { nextAction, order, successMessage, successMessageIconClasses: icon } = reply
    await NavigationService.clearAll()
    // Not before: the screen that slides away would ask for a time again.
    await CartService.resetCart()
    if (isTotemModeEnabled()) return (await import('./kioskSuccess')).handleTotemSuccess(reply)
    if (nextAction === 'ShowSimpleConfirmingOrderDetailModal') {
      // The dishes under it are of no use any more.
      await navigate('home', 'no')
      return NavigationService.push(SelforderSimpleConfirmingOrderDetailModal, l.dettagli, { id: order?.id })
    }
    setLabel(l.ordine)
    success_text(successMessage || state.GRUPPO?.mess_ordine_completato || l.order_received, {
      icon,
      onContinue: () => apri('ordini.html?id=ultimo_ordine', 'Ordini'),
    })
    await drawn()
  }

  /** The order was not made, or not paid. */
  async fail(failure: ExceptionRecord) {
    const { message = '' } = failure
    const status = Number(failure.status)
    if (status === ZeltoServerError.MandatoryDataMissing) {
      if ((await iconfirm(message, { title: capitalize(l.warning) })).answer !== 1) return
      state.JS_REDIRECT = CHECKOUT
      await run({ do: 'customerData' })
    } else if (status === ZeltoServerError.OrderDishesLimitReached) await this.handleOrderDishesLimitReached(failure)
    else if (status === ZeltoServerError.MinimumAmountNotReached) {
      const buttons = [l.selforder_add_products, l.no]
      if ((await iconfirm(message, { title: capitalize(l.warning), buttons })).answer === 1)
        await this.addMoreProducts()
    } else if (
      status === ZeltoServerError.DeliveryZoneNotAvailableAnymoreException ||
      status === ZeltoServerError.CartExpiredException
    )
      await leaveCart(failure)
    else {
      // Who has cancelled a payment knows it.
      if (message || status) await handleException(failure)
      const { id: refused } = this.draft.checkout?.coupons?.[0] ?? {}
      if (CHANGED.includes(status)) await this.begin()
      // Some servers take it off by themselves.
      const isStillThere = sameId(this.draft.checkout?.coupons?.[0]?.id, refused)
      if (status === ZeltoServerError.CouponNotAvailableAnymore && isStillThere) await this.removeCouponFromCart()
    }
  }

  content() {
    return this.draft.checkout && drawCheckout(this.draft.checkout, this)
  }

  override footer(): VNodeChild {
    return this.draft.options.showConfirmButton && drawTotal(this.draft, this.checkoutCart)
  }
}

export const openCheckout = () => NavigationService.push(SelforderCheckoutModal, capitalize(l.carrello), {})
