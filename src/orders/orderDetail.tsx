/*
 * Shows a single order and keeps it up to date while it is open. `onShown` loads and stores the
 * order, and `content` draws from that one field, with `facts` and `destination` supplying the
 * list of details. A subclass reuses the loading and the refresh, and replaces only the drawing,
 * for the moment right after ordering. Nothing is drawn until the first answer has come.
 */
import type { VNodeChild } from 'vue'
import { fullAddress } from '../cart/address'
import { getVariationPrefix } from '../cart/lines'
import { CartLineView, cartLines } from '../cart/lineView'
import type { Id } from '../cart/types'
import { apri_ext } from '../kernel/browserFlow'
import { CartType, OrderStatus } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { Markup } from '../kernel/markup'
import { larghezza_app } from '../kernel/metrics'
import { currency, isOn, l, option } from '../kernel/texts'
import { cents, exception } from '../kernel/util'
import { ModalView } from '../nav/modal'
import { QrCode } from '../widgets/cardCodes'
import { hasNavigator, openNavigator } from '../widgets/geo'
import { Pulsante } from '../widgets/pulsante'
import { type Order, orderAgain, orderCanBeReordered, REFRESH_MS, readOrderAnswer } from './order'
import { RiderMap } from './riderMap'

const CounterCode = ({ code }: { code: string }) => (
  <div class="counter-code">
    <h3>Mostra questo codice alla cassa</h3>
    <QrCode text={code} size={larghezza_app() / 2.5} />
    <b>{code}</b>
  </div>
)

/**
 * A list row with an optional icon. Without one the `i` element stays, only without a class.
 */
const Fact = ({ icon }: { icon?: string }, { slots }: { slots: { default?(): VNodeChild } }) => (
  <li>
    <i class={icon && `fa fa-${icon}`} />
    <div>{slots.default?.()}</div>
  </li>
)

/** One order, followed until it is left. */
export class SelforderOrderDetailModal extends ModalView<{ id?: Id }> {
  /**
   * Null until the first valid answer; both `content` methods have to cope with that.
   */
  order: Order | null = null

  override onBuilt() {
    // Registered once, when the modal is built, and not in `onShown`, which would add another
    // timer each time it ran.
    this.every(REFRESH_MS, this.refresh)
  }

  override async onShown() {
    // The id is encoded because it becomes part of the path. A missing id gives an empty last
    // segment.
    const path = `out/selforder/orders/${encodeURIComponent(this.params.id ?? '')}`
    const { order } = readOrderAnswer(recordOf(await this.load(zeltoServerGet(path))))
    // An answer without an order counts as a failure. Since the throw comes before the assignment,
    // an order loaded earlier stays in place.
    if (!order) throw exception()
    this.order = order
  }

  content() {
    const { order } = this
    if (!order) return undefined
    const { status, humanRef, moreInfo, cart, totale, options } = order
    const { deliveryDateTime, isWaitingDisplayNumber } = moreInfo
    // Open orders get the emphasised time and status. The time is also shown for closed orders,
    // but for no other status.
    const isOpen = status.status === OrderStatus.open
    // Without `amountWithoutShipping` the two amounts are equal, so the delivery comes to 0 and
    // its row is left out.
    const { amount, amountWithoutShipping = amount } = cart
    // Subtracted in cents to keep floating-point remainders out of the price. With 23.50 and 20.00
    // this is 2350 - 2000 = 350, shown as 3.50 after the division by 100.
    const delivery = cents(amount) - cents(amountWithoutShipping)
    return (
      <article class="order-detail">
        <header>
          {deliveryDateTime && (isOpen || status.status === OrderStatus.closed) && (
            <p class={{ 'order-time': isOpen }}>{deliveryDateTime}</p>
          )}
          <h2 class={['order-status', { open: isOpen }]} aria-live="polite">
            {status.nome}
          </h2>
        </header>
        {humanRef && <CounterCode code={humanRef} />}
        {moreInfo.showMapInCustomerApp && isOn('abilita_tracciatura_fattorini') && <RiderMap order={order} />}
        {orderCanBeReordered(order) && <Pulsante azione={() => orderAgain(order)}>{l.selforder_order_again}</Pulsante>}
        <ul class="order-facts">{this.facts(order)}</ul>
        {isWaitingDisplayNumber && (
          <p class="notice">
            <i class="fa fa-hourglass-half" /> {l.selforder_wait_order_number}
          </p>
        )}
        <section class="cart-lines scheda">
          {cartLines(cart, item => (
            <CartLineView
              item={item}
              showQuantity={item.amount >= 0}
              menuItemPrefix={({ quantity = 1 }) => getVariationPrefix({ quantity })}
            />
          ))}
          {delivery > 0 && (
            <p class="order-row">
              <span>{capitalize(l.selforder_delivery)}</span>
              <b>{currency(delivery / 100)}</b>
            </p>
          )}
          <p class="order-sum">
            <b>{l.totale}</b>
            <b>{currency(totale)}</b>
          </p>
          {cart.type !== CartType.wishlist && cart.type !== CartType.table && (
            <p class="order-row">
              <b>{capitalize(l.pagamento)}</b>
              <span>{cart.cartPayment?.description || cart.payment?.description}</span>
            </p>
          )}
        </section>
        {options.showHelpText && (
          <button type="button" class="text-button" onClick={() => apri_ext(`tel:${order.negozio.telefono}`)}>
            <i class="fa fa-question-circle" />
            <Markup tag="span" text={options.helpText} />
          </button>
        )}
      </article>
    )
  }

  /** Where the order goes, and what was said about it. */
  private facts({ moreInfo, cart, options, noteHistory }: Order) {
    // Decides both the icon and whether the address is added. Take-away has an icon of its own,
    // and other types have none.
    const isDelivery = cart.type === CartType.delivery
    // Each entry is either a row or a falsy value, which Vue does not draw as a row. The notes
    // have two forms: with two or more entries in the history each is listed with its time,
    // otherwise the cart's own note is shown if there is one. The time is cut from the text by
    // position, so "2027-01-01 19:30:00" gives "19:30"; another date format would need another
    // slice.
    return [
      option('showStoreNameInOrders') && !moreInfo.isMultipleOrder && (
        <Fact icon="home">
          <b>{moreInfo.storeLabel}</b>
        </Fact>
      ),
      <Fact icon={isDelivery ? 'map-marker' : cart.type === CartType.takeAway ? 'shopping-bag' : undefined}>
        <b>{moreInfo.cartTypeText}</b>
        {isDelivery && this.destination(cart)}
      </Fact>,
      cart.deliveryMethod && (
        <Fact icon="motorcycle">
          <b>Metodo di consegna</b> {cart.deliveryMethod.description}
          <small>{options.deliveryDescription}</small>
        </Fact>
      ),
      cart.placeholder && (
        <Fact icon="bell">
          <b>{l.placeholder}</b> {cart.placeholder}
        </Fact>
      ),
      noteHistory.length > 1 ? (
        <Fact icon="sticky-note">
          <b>{capitalize(l.note)}</b>
          <ol class="order-notes">
            {noteHistory.map(({ data, nota }) => (
              <li>
                <small>
                  <i class="fa fa-clock-o" /> {data.slice(11, 16)}
                </small>
                {nota}
              </li>
            ))}
          </ol>
        </Fact>
      ) : (
        cart.notes && (
          <Fact icon="sticky-note">
            <b>{capitalize(l.note)}</b> {cart.notes}
          </Fact>
        )
      ),
      !moreInfo.isWaitingDisplayNumber && (
        <Fact icon="list">
          <b>{l.ordine.toLowerCase()}</b> #{moreInfo.displayNumber}
        </Fact>
      ),
    ]
  }

  private destination(cart: Order['cart']) {
    // The same text is displayed and handed to the navigator. Only a pickup point gets the button,
    // as the customer has to travel there; an ordinary delivery comes to her, and its address
    // follows a plain "a".
    const address = fullAddress(cart)
    return (
      <>
        <p>
          <b>{cart.zone?.isPickupPoint ? cart.zone.name : 'a'}</b> {address}
        </p>
        {cart.zone?.isPickupPoint && (
          <button type="button" class="text-button" disabled={!hasNavigator()} onClick={() => openNavigator(address)}>
            <i class="fa fa-location-arrow" />
            {capitalize(l.navigate)}
          </button>
        )}
      </>
    )
  }
}

/** What the customer of the counter needs of the order that she has just made. */
export class SelforderSimpleConfirmingOrderDetailModal extends SelforderOrderDetailModal {
  /**
   * Replaces only the drawing; loading, refreshing and the stored order come from the parent
   * class.
   */
  override content() {
    // The empty object covers the time before the first answer: `humanRef` is then undefined, and
    // the parent's `content` draws nothing for a null order.
    const { humanRef, cart } = this.order ?? {}
    // Not every shop has codes for its counter.
    if (!humanRef) return super.content()
    // With a code, the rest of the order is left out on purpose of this view: code and placeholder
    // are all that is drawn.
    return (
      <div class="confirming-order">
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
