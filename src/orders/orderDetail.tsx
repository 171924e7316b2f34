import { QrCode } from '../account/cardCodes'
import { fullAddress } from '../cart/address'
import { CartLineView } from '../cart/lineView'
import type { Id } from '../cart/types'
import { apri_ext } from '../kernel/browserFlow'
import { handleException } from '../kernel/dialogs'
import { CartType, OrderStatus } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { openNavigator } from '../kernel/geo'
import { Pulsante, whileBlocked } from '../kernel/guard'
import { zeltoServerGet } from '../kernel/jsonApi'
import { Markup } from '../kernel/markup'
import { larghezza_app } from '../kernel/metrics'
import { currency, l, option } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { ModalView } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { type Order, orderAgain, orderCanBeReordered } from './order'

const REFRESH_MS = 30_000

const CounterCode = ({ code }: { code: string }) => (
  <div class="counter-code">
    <h3>Mostra questo codice alla cassa</h3>
    <QrCode text={code} size={larghezza_app() / 2.5} />
    <b>{code}</b>
  </div>
)

/** One order, followed until it is left. */
export class SelforderOrderDetailModal extends ModalView<{ id?: Id }> {
  order: Order | null = null

  override async onShown() {
    try {
      await this.live(whileBlocked(this.getOrderData()))
    } catch (failure) {
      await handleException(failure as ExceptionRecord)
      return void NavigationService.pop()
    }
    this.every(REFRESH_MS, () => this.getOrderData().catch(() => {}))
  }

  private async getOrderData() {
    const path = `out/selforder/orders/${encodeURIComponent(this.params.id ?? '')}`
    this.order = (await this.live(zeltoServerGet<{ order: Order }>(path))).data.order
  }

  content() {
    const { order } = this
    if (!order) return undefined
    const { status, humanRef, moreInfo, cart, totale, options } = order
    const { deliveryDateTime, isWaitingDisplayNumber, displayNumber } = moreInfo
    const isOpen = status.status === OrderStatus.open
    return (
      <article class="order">
        <header>
          {deliveryDateTime && (isOpen || status.status === OrderStatus.closed) && (
            <p class={{ 'order-time': isOpen }}>{deliveryDateTime}</p>
          )}
          <h2>{status.nome}</h2>
        </header>
        {humanRef && <CounterCode code={humanRef} />}
        {orderCanBeReordered(order) && <Pulsante azione={() => orderAgain(order)}>{l.selforder_order_again}</Pulsante>}
        <ul class="order-facts">
          {this.facts(order)}
          {!isWaitingDisplayNumber && (
            <li>
              <i class="fa fa-list" /> <b>{l.ordine.toLowerCase()}</b> #{displayNumber}
            </li>
          )}
        </ul>
        {!!isWaitingDisplayNumber && (
          <p class="notice">
            <i class="fa fa-hourglass-half" /> {l.selforder_wait_order_number}
          </p>
        )}
        {cart.groupedItems?.map(({ name, icon, items }) => (
          <section class="lines scheda">
            {!!cart.showStoreGroupHeader && (
              <h3>
                <i class={icon} /> {name}
              </h3>
            )}
            {items.map(item => (
              <CartLineView item={item} />
            ))}
          </section>
        ))}
        <p class="order-total">
          {l.totale} <b>{currency(totale)}</b>
        </p>
        {cart.type !== CartType.wishlist && cart.type !== CartType.table && (
          <p>
            <b>{capitalize(l.pagamento)}</b> {cart.cartPayment?.description || cart.payment?.description}
          </p>
        )}
        {!!options?.showHelpText && (
          <button type="button" class="text-button" onClick={() => apri_ext(`tel:${order.negozio?.telefono}`)}>
            <i class="fa fa-question-circle" /> <Markup tag="span" text={options.helpText} />
          </button>
        )}
      </article>
    )
  }

  /** Where the order goes, and what was said about it. */
  private facts({ moreInfo, cart, options, noteHistory = [] }: Order) {
    const isDelivery = cart.type === CartType.delivery
    const icon = isDelivery ? 'fa fa-map-marker' : cart.type === CartType.takeAway ? 'fa fa-shopping-bag' : undefined
    return [
      option('showStoreNameInOrders') && !moreInfo.isMultipleOrder && (
        <li>
          <i class="fa fa-home" /> <b>{moreInfo.storeLabel}</b>
        </li>
      ),
      <li>
        {icon && <i class={icon} />} <b>{moreInfo.cartTypeText}</b>
        {isDelivery && this.destination(cart)}
      </li>,
      cart.deliveryMethod && (
        <li>
          <i class="fa fa-motorcycle" /> <b>Metodo di consegna</b> {cart.deliveryMethod.description}
          <small>{options?.deliveryDescription}</small>
        </li>
      ),
      cart.placeholder && (
        <li>
          <i class="fa fa-bell" /> <b>{l.placeholder}</b> {cart.placeholder}
        </li>
      ),
      (noteHistory.length > 1 || cart.notes) && (
        <li>
          <i class="fa fa-sticky-note" /> <b>{capitalize(l.note)}</b>
          {noteHistory.length > 1
            ? noteHistory.map(({ data, nota }) => (
                <p>
                  <small>
                    <i class="fa fa-clock-o" /> {data.slice(11, 16)}
                  </small>{' '}
                  {nota}
                </p>
              ))
            : ` ${cart.notes}`}
        </li>
      ),
    ]
  }

  private destination(cart: Order['cart']) {
    const address = fullAddress(cart)
    return (
      <>
        <p>
          {cart.zone?.isPickupPoint ? <b>{cart.zone.name}</b> : <b>a</b>} {address}
        </p>
        {!!cart.zone?.isPickupPoint && (
          <button type="button" class="text-button" onClick={() => openNavigator(address)}>
            <i class="fa fa-location-arrow" /> {capitalize(l.navigate)}
          </button>
        )}
      </>
    )
  }
}

/** What the customer of the counter needs of the order that she has just placed. */
export class SelforderSimpleConfirmingOrderDetailModal extends SelforderOrderDetailModal {
  override content() {
    const { humanRef, cart } = this.order ?? {}
    if (!humanRef) return undefined
    return (
      <div class="order confirming">
        <CounterCode code={humanRef} />
        {cart?.placeholder && (
          <p>
            <b>{l.placeholder}</b> {cart.placeholder}
          </p>
        )}
      </div>
    )
  }
}
