/*
 * Reads the server's answers about orders into typed records, decides whether an order can be made
 * again, and carries that out. The list and the detail modal both take their data through the
 * readers and share the refresh interval and the reorder rule. `orderAgain` keeps a fixed
 * sequence: consent to empty a filled cart, the clone, leaving the shared cart, then a cleared
 * navigation and the checkout.
 */
import { cartFields } from '../cart/answers'
import { openSelforderCheckoutPage } from '../cart/footer'
import { CartService } from '../cart/service'
import type { Cart, Id } from '../cart/types'
import { handleException } from '../kernel/dialogs'
import { OrderStatus } from '../kernel/enums'
import { whileBlocked } from '../kernel/guard'
import { amount, flag, id, list, optional, record, text, words } from '../kernel/records'
import { l, option } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { NavigationService } from '../nav/stack'
import { mayEmptyCart, openCart } from './newOrder'

/** An order as the server tells of it. Texts are ready to be shown. */
export type Order = {
  id: Id
  /** `status` is one of `OrderStatus`. */
  status: { status: number; nome: string }
  totale: number
  /** What the customer shows at the counter. */
  humanRef?: string
  moreInfo: {
    displayNumber: string
    isWaitingDisplayNumber: boolean
    deliveryDateTime: string
    storeLabel: string
    isMultipleOrder: boolean
    cartTypeText: string
    productsNumber: number
    /** Somebody brings it, and can be followed. */
    showMapInCustomerApp: boolean
  }
  cart: Cart & {
    reorderable: boolean
    deliveryMethod?: { description: string }
    cartPayment?: { description: string }
    payment?: { description: string }
  }
  negozio: { telefono: string; coordinateGps: string }
  /** `data` is "2027-01-01 19:30:00". */
  noteHistory: { data: string; nota: string }[]
  options: { deliveryDescription: string; showHelpText: boolean; helpText: string }
}

const description = optional(record({ description: words }))

/**
 * Mirrors `Order` field by field. A field added to the type needs its reader here too, since the
 * screens get what this returns.
 */
const readOrder = record<Order>({
  id,
  status: record({ status: amount, nome: words }),
  totale: amount,
  humanRef: text,
  moreInfo: record({
    displayNumber: text,
    isWaitingDisplayNumber: flag,
    deliveryDateTime: words,
    storeLabel: words,
    isMultipleOrder: flag,
    cartTypeText: words,
    productsNumber: amount,
    showMapInCustomerApp: flag,
  }),
  cart: record({
    ...cartFields,
    reorderable: flag,
    deliveryMethod: description,
    cartPayment: description,
    payment: description,
  }),
  negozio: record({ telefono: text, coordinateGps: text }),
  noteHistory: list(record({ data: text, nota: text })),
  options: record({ deliveryDescription: words, showHelpText: flag, helpText: text }),
})

/**
 * `order` may be absent without the reading failing; the detail modal then raises the error
 * itself.
 */
export const readOrderAnswer = record({ order: optional(readOrder) })
export const readOrders = record({ list: list(readOrder) })

/** An order is followed through the kitchen. */
export const REFRESH_MS = 30_000

/**
 * All three conditions must hold: a closed order, the shop's option, and the server's own word on
 * this cart.
 */
export const orderCanBeReordered = ({ status, cart }: Order) =>
  status.status === OrderStatus.closed && !!option('enableOrderAgain') && cart.reorderable

/** Puts the dishes of an order into a new cart, and leads there. */
export async function orderAgain({ cart }: Order) {
  // The question is asked only when the open cart holds dishes. A refusal ends here, with nothing
  // cloned or left.
  if ((await openCart())?.items.length && !(await mayEmptyCart(l.selforder_replace_cart))) return
  // Prepared before the clone, but the returned function is called only after the clone has
  // succeeded, so a failed clone does not leave the shared cart.
  const leave = CartService.leaveSharedCart()
  try {
    await whileBlocked(CartService.cloneCart(cart.id))
    // Not awaited: a failure to leave is logged and does not keep her from the checkout.
    void leave().catch(console.warn)
  } catch (failure) {
    return handleException(failure as ExceptionRecord)
  }
  await NavigationService.clearAll()
  await openSelforderCheckoutPage()
}
