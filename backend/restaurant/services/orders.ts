/*
 * Answers the orders of whoever asks, those of the kitchen and those of the shop windows in one
 * list, and takes down the details of a guest who orders without an account. A single order is
 * looked up in that same list, so it can be opened only by someone to whom it would be listed.
 */
import { randomUUID } from 'node:crypto'
import type { Account } from '../../people/accounts'
import { fromFormOutput } from '../../people/customerForm'
import { type Instance, Refusal } from '../../server/registry'
import { api, legacy } from '../../service'
import { shownPurchases } from '../../window/shownPurchase'
import { askedBy } from '../asked'
import { kitchen } from '../kitchen'
import { orderRecord, ordersOf } from '../orders'

/** From the kitchen and from the shop windows, the latest first. */
function shownOrders(fields: Record<string, unknown>, to: Instance, who: Account | undefined) {
  const asked = askedBy(who, fields, to)
  const ofKitchen = ordersOf(asked, to).map(order => ({ time: order.time, shown: orderRecord(order, asked, to) }))
  // A kiosk gets the kitchen's orders alone.
  const ofWindows = asked.isKiosk ? [] : shownPurchases(who, to)
  // The time travels beside each record only for this sort, and is dropped after it.
  return [...ofKitchen, ...ofWindows].sort((a, b) => b.time - a.time).map(({ shown }) => shown)
}

api('GET', 'out/selforder/orders', 'anybody', (fields, to, who) => ({ data: { list: shownOrders(fields, to, who) } }))

api('GET', 'out/selforder/orders/:id', 'anybody', (fields, to, who, { id }) => {
  // The list is sorted with the latest first, so 'ultimo_ordine' matches at its first entry, the
  // newest order. Other ids are compared as text, as they come from the path.
  const order = shownOrders(fields, to, who).find(one => id === 'ultimo_ordine' || String(one.id) === id)
  if (!order) throw new Refusal('Questo ordine non c’è.', 404, null, 404)
  return { data: { order } }
})

legacy('quick_register.php', 'anybody', ({ formOutput }, to) => {
  const data = fromFormOutput(to, formOutput)
  if (!data.cellulare) return { success: false, message: 'Lasciaci un numero di cellulare.' }
  const customerId = randomUUID()
  // The details are kept under the random id that is answered, and the mobile number is the one
  // field that must be there.
  kitchen(to).guests.set(customerId, data)
  return { success: true, customerId }
})
