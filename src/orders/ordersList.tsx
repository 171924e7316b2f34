import { handleException } from '../kernel/dialogs'
import { CartType } from '../kernel/enums'
import { Pulsante, whileBlocked } from '../kernel/guard'
import { zeltoServerGet } from '../kernel/jsonApi'
import { currency, l, option } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { ModalView } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { type Order, orderAgain, orderCanBeReordered } from './order'
import { SelforderOrderDetailModal } from './orderDetail'

const REFRESH_MS = 30_000

/** The customer's orders, as they go through the kitchen. */
export class SelforderOrdersListModal extends ModalView {
  /** Nothing is shown before the first answer. */
  orders: Order[] | null = null

  override async onShown() {
    this.every(REFRESH_MS, () => this.loadData().catch(() => {}))
    try {
      await this.live(whileBlocked(this.loadData()))
    } catch (failure) {
      await handleException(failure as ExceptionRecord)
      await NavigationService.pop()
    }
  }

  private async loadData() {
    this.orders = (await this.live(zeltoServerGet<{ list: Order[] }>('out/selforder/orders'))).data.list
  }

  content() {
    if (!this.orders) return undefined
    if (!this.orders.length) return <p class="nothing titoli">{l.selforder_no_orders_yet}</p>
    return (
      <div class="orders">
        <small>{l.selforder_orders_might_not_be_present_yet}</small>
        {this.orders.map(this.card)}
      </div>
    )
  }

  private card(order: Order) {
    const { id, cart, status, moreInfo, totale } = order
    const { isWaitingDisplayNumber, displayNumber, storeLabel, deliveryDateTime, productsNumber } = moreInfo
    return (
      <section key={id} class="scheda">
        <button
          type="button"
          class="order-card"
          onClick={() => NavigationService.push(SelforderOrderDetailModal, l.dettagli, { id })}
        >
          {cart.type === CartType.wishlist ? (
            <b class="order-number">
              <i class="fa fa-cutlery" /> {l.wishlist}
            </b>
          ) : (
            <>
              <b class="order-number">
                {isWaitingDisplayNumber ? <i class="fa fa-hourglass-half" /> : `#${displayNumber}`}
              </b>
              <span>{status.nome}</span>
            </>
          )}
          {option('showStoreNameInOrders') && <span>{storeLabel}</span>}
          {deliveryDateTime && <span>{deliveryDateTime}</span>}
          <small>{l.dettagli}</small>
          <span class="order-sum">
            <span>
              {productsNumber} {l.products}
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
