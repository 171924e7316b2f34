import { readCheckout } from '../cart/answers'
import { CartService, type Fate } from '../cart/service'
import type { Checkout, Id } from '../cart/types'
import { isReceipt, readTallon } from '../devices/tallon'
import { iconfirmPromise } from '../kernel/dialogs'
import { ZeltoServerError } from '../kernel/enums'
import { whileBlocked } from '../kernel/guard'
import { id, type Known, optional, record, text, words } from '../kernel/records'
import { l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { exception } from '../kernel/util'
import { isAgreed } from './agreement'

/** What the phone tells of an order; its dishes the server knows. */
export type OrderFields = {
  notes: string
  deliveryTime: string | null
  cartPaymentId?: Id | null
  placeholder: string
}

/** What the server says of an order that it has taken. */
export const readReply = record({
  paymentUrl: text,
  paymentBrowserParams: text,
  nextAction: text,
  order: record({ id }),
  /** Markup. */
  successMessage: text,
  successMessageIconClasses: optional(text),
  /** Hears that a card terminal has taken the money, and may answer the receipt. */
  successUrl: text,
  tallonSettings: readTallon,
})
export type Reply = Partial<Known<typeof readReply>> & {
  /** By which the order is called, where its answer got lost. */
  displayNumber?: string
}

const readNumber = record({ moreInfo: record({ displayNumber: text }) })

/** In place of an answer that got lost: the order as the list tells of it. */
export const foundOrder = (order: { id: Id }): Reply => ({
  order,
  displayNumber: readNumber(order).moreInfo.displayNumber,
})

/** Thrown when the cart is no longer what was agreed. */
export class ChangedCart {
  constructor(readonly checkout: Checkout) {}
}

/**
 * Gives the order that the cart has become, if it has. Her friends, another window or a change whose answer was lost may
 * have made the cart another than was agreed: that one goes no further. `isTaken` is what else speaks for an order: it is
 * believed where the server tells no more.
 */
export function heed(fate: Fate, agreed: Checkout, isTaken = false): Reply | undefined {
  if ('order' in fate) return foundOrder(fate.order)
  if ('gone' in fate) {
    if (isTaken && fate.isUntold) return {}
    throw fate.gone
  }
  const checkout = readCheckout(fate.open.data)
  if (!isAgreed(checkout, agreed)) throw new ChangedCart(checkout)
  return undefined
}

/** An order that was made before this one is sent is another one: it came from another window, or of an earlier try. */
export async function checkCart(agreed: Checkout): Promise<Fate> {
  const fate = await whileBlocked(CartService.fateOfCart())
  if (heed(fate, agreed)) throw exception('', ZeltoServerError.CartExpiredException)
  return fate
}

/** Whether nothing that she has sent before speaks against another order. */
export async function knowsOfLast(): Promise<boolean> {
  const last = await whileBlocked(CartService.tellOfSent())
  return last === 'unknown' ? iconfirmPromise(l.selforder_last_unknown) : last === 'none'
}

/** An answer that tells of no order, and may have come from nowhere. It may say why there is none. */
export class Silence {
  constructor(readonly why: string) {}
}

const saysWhy = record({ message: words })

/** Any of them speaks of an order that has been taken. */
function tellsOfOrder(reply: Known<typeof readReply>, data: unknown) {
  const { paymentUrl, nextAction, successMessage, successUrl, tallonSettings } = reply
  const hasOrder = Object.keys(Object(Object(data).order)).length > 0
  return hasOrder || !!(paymentUrl || nextAction || successMessage || successUrl) || isReceipt(tallonSettings)
}

/** Nothing comes back when it is not known whether the order has arrived. */
export async function sendOnce(fields: OrderFields): Promise<Reply | Silence | undefined> {
  const isInDoubt = CartService.isSent()
  await whileBlocked(CartService.noteSent())
  try {
    const answer = await whileBlocked(CartService.checkoutCart(fields))
    const reply = readReply(answer.data)
    return tellsOfOrder(reply, answer.data)
      ? reply
      : new Silence(saysWhy(answer.data).message || saysWhy(answer).message)
  } catch (reason) {
    const failure: ExceptionRecord = Object(reason)
    if (failure.lost || Number(failure.status) === ZeltoServerError.CartExpiredException) return undefined
    // A server in trouble may have taken the order before it said so, and an earlier try may be on its way.
    if (!isInDoubt && Number(failure.httpStatus) < 500) void CartService.forgetSent()
    throw failure
  }
}
