/*
 * Turns purchases from the shop windows into the record of a shop that shows all orders in one
 * list. Each record comes with the time of its order next to it, which lets a caller sort it among
 * others. State and step are worked out from the kitchen's clock, so the same purchase can look
 * different a minute later.
 */
import { CartType, OrderStatus } from '../../src/kernel/enums'
import { capitalize } from '../../src/kernel/format'
import { dayOf, timeOf } from '../common/clock'
import { euros } from '../common/money'
import { lineFor } from '../restaurant/checkout'
import { kitchen } from '../restaurant/kitchen'
import { KIND, whenOf } from '../restaurant/orders'
import type { Instance } from '../server/registry'
import { storeOf } from '../server/stores'
import type { Purchase } from './purchase'
import { isOver, purchasesOf, stepsOf } from './purchases'

/** An order from a shop window as a shop shows it that has one list for all. */
function shownPurchase(order: Purchase, to: Instance) {
  const { id, storeId, isPickup, due, address, lines, more = [], total, payment, notes } = order
  const store = storeOf(to, storeId)
  const type = isPickup ? CartType.takeAway : CartType.delivery
  // A delivery closes when it is due, a pickup thirty minutes later. The map is shown only for a
  // delivery that is still open.
  const isOpen = !isOver(order, to)
  // Extras that cost nothing are dropped, but a negative price stays, so that discounts remain
  // visible. An empty choice adds no trailing space to the name.
  const items = [
    ...lines.map(({ name, choice, price, quantity }) =>
      lineFor([name, choice].filter(Boolean).join(' '), price, quantity),
    ),
    ...more.filter(({ price }) => price).map(({ name, price }) => lineFor(name, price)),
  ]
  return {
    id,
    status: { status: isOpen ? OrderStatus.open : OrderStatus.closed, nome: stepsOf(order, to).at(-1)?.name },
    totale: euros(total),
    moreInfo: {
      displayNumber: String(id),
      deliveryDateTime: capitalize(whenOf({ day: dayOf(due), deliveryTime: timeOf(due) }, kitchen(to).now())),
      storeLabel: store?.nome,
      cartTypeText: KIND[type],
      productsNumber: lines.reduce((sum, { quantity }) => sum + quantity, 0),
      showMapInCustomerApp: Number(isOpen && !isPickup),
    },
    cart: {
      id,
      type,
      items,
      groupedItems: [{ name: '', items }],
      road: address,
      notes: notes[0]?.text,
      reorderable: 0,
      cartPayment: { description: payment },
    },
    negozio: { telefono: store?.telefono, coordinateGps: store?.gps_coordinate },
  }
}

/** Hers, where the shop has any shop windows. */
export const shownPurchases = (who: Parameters<typeof purchasesOf>[0], to: Instance) =>
  to.shop.opzioni.prodotti_ordinabili
    ? purchasesOf(who, to).map(order => ({ time: order.time, shown: shownPurchase(order, to) }))
    : []
