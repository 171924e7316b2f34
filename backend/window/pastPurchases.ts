/*
 * Makes up a list of orders from the wares a shop sells now and the time of its kitchen clock.
 * Nothing is random: the index of an order alone picks its hour, articles, quantities, customer
 * and pickup, so the same wares and clock give the same list.
 */
import { accounts } from '../people/accounts'
import { kitchen } from '../restaurant/kitchen'
import type { Instance } from '../server/registry'
import type { Purchase } from './purchase'
import { firstArticle, pictureOf, windows } from './wares'

const WEEK = 7 * 24 * 60 * 60_000
const ORDERS = 15

/** What the demo shop has sold in the last months, once a week: mostly to the first of its customers. */
export function pastPurchases(to: Instance): Purchase[] {
  // What only one store has would need that store.
  const articles = windows(to).flatMap(window =>
    window.storeId ? [] : window.pages.flatMap(({ wares }) => wares.map(ware => firstArticle(ware, window))),
  )
  // Cents, so below 30 €. One article must be left at least, or the remainder by zero below finds
  // nothing to take apart and throws.
  const affordable = articles.filter(({ price }) => price < 3000)
  return Array.from({ length: ORDERS }, (_, i) => {
    // Oldest first: the last, with i = 14, lies one week back at 16:38.
    const time = new Date(kitchen(to).now() - (ORDERS - i) * WEEK).setHours(10 + (i % 8), (i * 7) % 60)
    const lines = Array.from({ length: 1 + (i % 4) }, (_, at) => {
      const { id, name, price, picture } = affordable[(i * 5 + at * 3) % affordable.length]
      return { id, name, price, picture: pictureOf(picture, to), choice: '', quantity: 1 + ((i + at) % 2) }
    })
    const isPickup = i % 3 === 1
    return {
      id: 2101 + i * 17,
      customer: accounts(to)[i % 6 === 5 ? 1 : 0].id,
      richiesta: '',
      time,
      due: time + 60 * 60_000,
      storeId: 1,
      isPickup,
      lines,
      total: lines.reduce((sum, { quantity, price }) => sum + quantity * price, 0),
      payment: 'Contanti',
      address: isPickup ? '' : 'Via delle Acacie 8, 40138 Bologna',
      notes:
        i === ORDERS - 1
          ? [{ time: time + 5 * 60_000, text: 'Il citofono non va: chiamatemi quando siete sotto.' }]
          : [],
    }
  })
}
