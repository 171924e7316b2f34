import { ialert } from '../kernel/dialogs'
import { keepText, keptText } from '../kernel/files'
import { zeltoServerGet } from '../kernel/jsonApi'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { exception, parseJson, sameId } from '../kernel/util'
import type { Id } from './types'

/** A cart that was sent to be ordered, until its customer knows what became of it. */
type Sent = { uuid: string; customerId?: Id; time: number }

const LONGEST_KEPT = 24 * 60 * 60_000
const PATIENCE_MS = 15_000

const key = () => `__SENT_CARTS_${state.GRUPPO?.negozio}__`
let sent: Sent[] = []

function keep(carts: Sent[]) {
  sent = carts
  return keepText(key(), carts.length ? JSON.stringify(carts) : '').catch(console.warn)
}

export async function readSent() {
  const kept = parseJson<Sent[]>(await keptText(key()))
  sent = Array.isArray(kept) ? kept.filter(({ time }) => Date.now() - time < LONGEST_KEPT) : []
}

/** Signing out takes them off the device, but their customers may come back. */
export const keepSent = () => sent.length && keep(sent)

export const isSent = () => sent.some(({ uuid }) => uuid === state.cart.uuid)

/** Resolves when no kill can take it away. */
export async function noteSent() {
  if (!isSent()) await keep([...sent, { uuid: state.cart.uuid, customerId: state.DATI?.id, time: Date.now() }])
}

/** She knows what became of the cart at hand. */
export const forgetSent = () => keep(sent.filter(({ uuid }) => uuid !== state.cart.uuid))

/** The orders that carts have become, by the names of the carts. */
export async function orderedCarts(timeout?: number): Promise<Map<string | undefined, { id: Id }>> {
  type Orders = { list?: { id: Id; cart?: { uuid?: string } }[] }
  const { data } = await zeltoServerGet<Orders>('out/selforder/orders', {}, { timeout })
  if (!data?.list) throw exception()
  return new Map(Object.values(data.list).map(order => [order.cart?.uuid, order]))
}

/**
 * An order that was given up or cut off may have got through, or been paid, all the same: she hears of it before she
 * orders another one. What becomes of the cart at hand she is told anyway.
 */
export async function tellOfSent(): Promise<'told' | 'unknown' | 'none'> {
  const customer = state.DATI?.id
  const others = sent.filter(
    ({ uuid, customerId }) => uuid !== state.cart.uuid && (!customer || !customerId || sameId(customerId, customer)),
  )
  if (!others.length) return 'none'
  // Guests are not shown what customers have ordered.
  if (!customer && others.some(({ customerId }) => customerId)) return 'unknown'
  const orders = await orderedCarts(PATIENCE_MS).catch(() => undefined)
  if (!orders) return 'unknown'
  const ordered = others.filter(one => sent.includes(one) && orders.has(one.uuid))
  if (!ordered.length) return 'none'
  void keep(sent.filter(one => !ordered.includes(one)))
  void ialert(l.selforder_already_ordered)
  return 'told'
}
