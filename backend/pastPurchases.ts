/*
 * Invents 13 weekly purchases for the first customer from the wares in the shop's windows. All
 * choices follow from the week's number, so the same wares give the same purchases.
 */
import { accounts } from './accounts'
import { kitchen } from './kitchen'
import type { Purchase } from './purchases'
import type { Instance } from './registry'
import { pictureOf, windows } from './wares'

const DAY = 24 * 60 * 60_000

/** What the first of the demo shop's customers has bought in the last months: one order a week. */
export function pastPurchases(to: Instance): Purchase[] {
  const wares = windows(to).flatMap(({ pages }) => pages.flatMap(one => one.wares))
  return Array.from({ length: 13 }, (_, i): Purchase => {
    // Week 0 is 13 weeks ago and week 12 one week ago, at 14:24.
    const time = new Date(kitchen(to).now() - (13 - i) * 7 * DAY).setHours(10 + (i % 8), (i * 7) % 60)
    // Takes every seventh ware, at most four: week 1 gets those at 6 and 13. With too few wares
    // the first one stands in.
    const chosen = wares.filter((_, at) => (at + i) % 7 === 0).slice(0, 1 + (i % 4))
    const lines = (chosen.length ? chosen : wares.slice(0, 1)).map(({ id, name, picture, price }, at) => ({
      ...{ id: String(id), name, price, picture: pictureOf(picture, to), choice: '', quantity: 1 + ((i + at) % 2) },
    }))
    const isPickup = i % 3 === 1
    return {
      ...{ id: 2101 + i * 17, customer: accounts(to)[0].id, richiesta: '', time, due: time + 60 * 60_000 },
      ...{ storeId: 1, isPickup, lines, notes: [], address: isPickup ? '' : 'Via delle Acacie 8, 40138 Bologna' },
      total: lines.reduce((sum, { quantity, price }) => sum + quantity * price, 0),
    }
  })
}
