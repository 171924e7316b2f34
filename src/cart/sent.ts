import { ialert } from '../kernel/dialogs'
import { keepText, keptText } from '../kernel/files'
import { isTotemModeEnabled } from '../kernel/identity'
import { zeltoServerGet } from '../kernel/jsonApi'
import { id, list, record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { exception, sameId, storedJson } from '../kernel/util'
import type { Id } from './types'

/** A cart that was sent to be ordered, until its customer knows what became of it. */
type Sent = { uuid: string; customerId?: Id; time: number; isFollowed?: true }

/** Longer than anybody orders ahead. */
const LONGEST_KEPT = 8 * 24 * 60 * 60_000
const PATIENCE_MS = 15_000

const key = () => `__SENT_CARTS_${state.GRUPPO?.negozio}__`
let sent: Sent[] = []

/** Another tab may have kept its own. Where nothing is kept, what this one knows holds. */
async function read() {
  const kept = storedJson<Sent[]>(await keptText(key()))
  if (Array.isArray(kept)) sent = kept.filter(one => Date.now() - one?.time < LONGEST_KEPT)
}

let last = Promise.resolve()

/** Resolves when no kill can take it away. */
function change(next: (carts: Sent[]) => Sent[]): Promise<void> {
  last = last.then(read).then(async () => {
    const before = sent
    sent = next(sent)
    if (sent.length || before.length) await keepText(key(), JSON.stringify(sent)).catch(console.warn)
  })
  return last
}

export const readSent = () => (last = last.then(read))

/** Signing out takes them off the device, but their customers may come back. */
export const keepSent = () => change(carts => carts)

/** When a cart was last sent, or its payment ended; 0 for one that has not been sent. */
export const sentAt = (cart = state.cart.uuid) => sent.find(({ uuid }) => uuid === cart)?.time ?? 0
export const isSent = () => !!sentAt()

export function noteSent() {
  const one = { uuid: state.cart.uuid, customerId: state.DATI?.id, time: Date.now() }
  return change(carts => [...carts.filter(({ uuid }) => uuid !== one.uuid), one])
}

/** She knows what became of the cart at hand. */
export function forgetSent(known = [state.cart.uuid]) {
  return change(carts => carts.filter(({ uuid }) => !known.includes(uuid)))
}

/** The order that she reads of. */
let thanked = ''

/** This cart is an order, and she is reading so. What was sent before it is of the past. */
export async function followSent(ordered: string, isRead: Promise<unknown>) {
  thanked = ordered
  await change(carts => carts.map(one => (one.uuid === ordered ? one : { ...one, isFollowed: true })))
  await isRead
  await forgetSent([ordered])
}

export const readOrderedCarts = record({ list: list(record({ id, cart: record({ uuid: text }) })) })

/**
 * The orders that carts have become, by the names of the carts; nothing where the list of a server names none. A kiosk has
 * to name the cart that it asks about.
 */
export async function orderedCarts(
  timeout?: number,
  currentCartUuid?: string,
): Promise<Map<string, { id: Id }> | undefined> {
  // What she ordered before she signed in is in the list of the guest that she was.
  const wasGuest = state.LOGIN && sent.some(({ customerId }) => !customerId)
  const lists = await Promise.all(
    (wasGuest ? [false, true] : [false]).map(async asGuest => {
      const asked = zeltoServerGet('out/selforder/orders', { currentCartUuid }, { timeout, asGuest })
      const { data } = await asked
      if (!data) throw exception(l.servizio_non_disponibile)
      return readOrderedCarts(data).list
    }),
  )
  const orders = lists.flat()
  const named = orders.filter(({ cart }) => cart.uuid)
  return orders.length && !named.length ? undefined : new Map(named.map(order => [order.cart.uuid, order]))
}

const beingTold = new Set<string>()

/** A kill before she has read it leaves it for the next start. */
export async function tellOrdered(carts: string[]) {
  const news = carts.filter(uuid => !beingTold.has(uuid))
  if (!news.length) return
  for (const uuid of news) beingTold.add(uuid)
  const told = sent.filter(({ uuid }) => news.includes(uuid))
  const wasGuest = state.LOGIN && told.some(({ customerId }) => !customerId)
  const text = wasGuest ? l.selforder_ordered_as_guest : l.selforder_already_ordered
  await ialert(told.some(({ isFollowed }) => isFollowed) ? l.selforder_ordered_too : text)
  await forgetSent(news)
}

/**
 * An order that was given up or cut off may have got through, or been paid, all the same: she hears of it before she
 * orders another one. What becomes of the cart at hand she is told anyway.
 */
export async function tellOfSent(): Promise<'told' | 'unknown' | 'none'> {
  // The next guest of a kiosk is somebody else.
  if (isTotemModeEnabled()) return 'none'
  await readSent()
  const customer = state.DATI?.id
  const others = () =>
    sent.filter(
      ({ uuid, customerId }) =>
        ![state.cart.uuid, thanked].includes(uuid) && (!customer || !customerId || sameId(customerId, customer)),
    )
  if (!others().length) return 'none'
  const answer = tellOf(others)
  // What she has ordered something after keeps her from nothing.
  return others().every(({ isFollowed }) => isFollowed) ? 'none' : answer
}

async function tellOf(others: () => Sent[]) {
  const customer = state.DATI?.id
  const orders = await orderedCarts(PATIENCE_MS).catch(() => undefined)
  // Another customer is not told, and has been asked about by now.
  if (state.DATI?.id !== customer) return 'none'
  const ordered = others().filter(({ uuid }) => orders?.has(uuid))
  if (ordered.length) {
    void tellOrdered(ordered.map(({ uuid }) => uuid))
    return 'told'
  }
  // Guests are not shown what customers have ordered.
  const isKnown = orders && (customer || !others().some(({ customerId }) => customerId))
  return isKnown ? 'none' : 'unknown'
}
