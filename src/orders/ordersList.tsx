/*
 * Lists the customer's orders as cards and refreshes them while the modal is open. `onShown` fills
 * `orders`, and `content` chooses between three states: no answer yet, an empty list, and cards. A
 * card leads to the detail modal by the order's id, and offers to order again under the same rule
 * as that modal. An empty list offers a way on, which depends on whether she is signed in.
 */
import { controllo_login } from '../customer/signIn'
import { CartType, OrderStatus } from '../kernel/enums'
import { listsOf, zeltoServerGet } from '../kernel/jsonApi'
import { state } from '../kernel/state'
import { currency, l, option } from '../kernel/texts'
import { ModalView } from '../nav/modal'
import { apri } from '../nav/pages'
import { Nothing } from '../nav/results'
import { NavigationService } from '../nav/stack'
import { Pulsante } from '../widgets/pulsante'
import { type Order, orderAgain, orderCanBeReordered, REFRESH_MS, readOrders } from './order'
import { SelforderOrderDetailModal } from './orderDetail'

/** The customer's orders, as they go through the kitchen. */
export class SelforderOrdersListModal extends ModalView {
  /** Nothing is shown before the first answer. */
  orders: Order[] | null = null

  override onBuilt() {
    // One timer for the life of the modal, at the same interval as in the detail modal.
    this.every(REFRESH_MS, this.refresh)
  }

  override async onShown() {
    // The list is replaced as a whole after the answer has been read. If loading or reading
    // throws, the earlier cards remain.
    this.orders = readOrders(listsOf(await this.load(zeltoServerGet('out/selforder/orders')))).list
  }

  content() {
    // Null and an empty list must stay distinct: the first draws nothing, the second tells her
    // that there are no orders.
    if (!this.orders) return undefined
    if (!this.orders.length) return this.nothing()
    return (
      <div class="orders">
        <small>{l.selforder_orders_might_not_be_present_yet}</small>
        {this.orders.map(this.card)}
      </div>
    )
  }

  /** Orders that she has made elsewhere are with her account. */
  private nothing() {
    // An empty answer means "no orders yet" only for somebody who is signed in. Others are asked
    // to sign in first.
    return state.LOGIN ? (
      <Nothing text={l.selforder_no_orders_yet}>
        <Pulsante azione={this.order}>{l.order_now}</Pulsante>
      </Nothing>
    ) : (
      <Nothing text={l.sign_in_to_see_orders}>
        <Pulsante azione={this.signIn}>{l.log_con_em_pwd}</Pulsante>
      </Nothing>
    )
  }

  private async order() {
    // The open modals are cleared first, so that the page opened next is not covered by this list.
    await NavigationService.clearAll()
    await apri('selforder_select_order_type.html', l.order_now)
  }

  private async signIn() {
    // Set before the sign-in starts, so that the way back to her orders is already known when it
    // ends.
    state.JS_REDIRECT = { do: 'page', url: 'ordini.html', title: l.my_orders }
    await NavigationService.clearAll()
    controllo_login()
  }

  /**
   * Reads nothing from `this`, so `map` can be given it directly.
   */
  private card(order: Order) {
    const { id, cart, status, moreInfo, totale } = order
    // A wishlist shows neither number nor status. For other carts an hourglass stands in for the
    // number while it is awaited, and `displayNumber` is shown only after that.
    const { isWaitingDisplayNumber, displayNumber, storeLabel, deliveryDateTime, productsNumber } = moreInfo
    // The key is the order's id, so a refresh that adds or moves orders keeps each card with its
    // order. Lines with a negative amount are left out of the dishes: amounts 2, 0 and -1 leave
    // the first two descriptions. The count takes the singular for exactly 1, so 0 has the plural.
    return (
      <section key={id} class="scheda">
        <button
          type="button"
          class="order-card"
          onClick={() => NavigationService.push(SelforderOrderDetailModal, l.dettagli, { id })}
        >
          <span class="order-head">
            <b class="order-number">
              {cart.type === CartType.wishlist ? (
                <>
                  <i class="fa fa-cutlery" /> {l.wishlist}
                </>
              ) : isWaitingDisplayNumber ? (
                <i class="fa fa-hourglass-half" role="img" aria-label={l.selforder_wait_order_number} />
              ) : (
                <>#{displayNumber}</>
              )}
            </b>
            <small>
              {l.dettagli} <i class="fa fa-angle-right" />
            </small>
          </span>
          {cart.type !== CartType.wishlist && (
            <b class={['order-status', { open: status.status === OrderStatus.open }]}>{status.nome}</b>
          )}
          {option('showStoreNameInOrders') && <span>{storeLabel}</span>}
          {deliveryDateTime && <span>{deliveryDateTime}</span>}
          {/* Who orders again knows her orders by their dishes. */}
          <small>
            {cart.groupedItems
              ?.flatMap(({ items }) => items.filter(({ amount }) => amount >= 0).map(({ description }) => description))
              .join(', ')}
          </small>
          <span class="order-sum">
            <span>
              {productsNumber} {productsNumber === 1 ? l.product : l.products}
            </span>
            <b>{currency(totale)}</b>
          </span>
        </button>
        {orderCanBeReordered(order) && (
          <Pulsante class="secondario" azione={() => orderAgain(order)}>
            {l.selforder_order_again}
          </Pulsante>
        )}
      </section>
    )
  }
}
