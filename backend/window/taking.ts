/*
 * Stores a judged order as a purchase and settles what follows from it: the voucher is used up,
 * credit is spent and points are given or promised. Nothing is checked here, so callers judge the
 * order first.
 */
import { givePoints, promisePoints, spendCredit } from '../card/movements'
import { nextId } from '../common/ids'
import type { Account } from '../people/accounts'
import { kitchen } from '../restaurant/kitchen'
import type { Instance } from '../server/registry'
import { nameOf } from '../server/stores'
import type { Judged } from './purchasePrices'
import { purchases } from './purchases'

/** From here on an order is the shop's. */
export function takePurchase(judged: Judged, richiesta: string, who: Account, to: Instance) {
  const { voucher, isPrepaid, isPaid, goods, note, ...order } = judged
  const at = purchases(to)
  const time = kitchen(to).now()
  const id = nextId()
  at.list.push({ ...order, id, customer: who.id, richiesta, time, notes: note ? [{ time, text: note }] : [] })
  if (voucher) at.usedVouchers.add(`${who.id} ${voucher.id}`)
  const about = { note: `Ordine #${id}`, negozio: nameOf(to, order.storeId) }
  if (isPrepaid && order.total) spendCredit(to, who, order.total, about)
  // One point for every full 100 cents of goods, so 1299 gives 12. Delivery costs earn none.
  const points = Math.floor(goods / 100)
  if (points && isPaid) givePoints(to, who, points, about)
  else if (points) promisePoints(to, { who, points, about })
}
