import { SALVA_CARD, updateLocalLoginData } from '../customer/record'
import { dati_cliente } from '../customer/refresh'
import { keepText, keptText } from '../kernel/files'
import { randomUuid } from '../kernel/identity'
import { webserviceAsync } from '../kernel/legacy'
import { state } from '../kernel/state'
import { writeKey } from '../kernel/storage'
import type { Dati } from '../kernel/types'
import { parseJson, sameId } from '../kernel/util'
import { askForOrdered, type OrderedPrize, type Prize } from './prizes'

/** An order of whose end nobody knows yet, and how many of its prize the customer had before it. */
type Order = { richiesta: string; cliente?: Dati['id']; premio: Prize['id']; nome: string; had: number }

/** No kill can take it away. */
const KEY = 'premio_in_ordine'
function keep(order?: Order) {
  const text = order ? JSON.stringify(order) : ''
  // What a full disk does not take the browser may still have room for.
  return keepText(KEY, text).catch(() => void writeKey(KEY, text))
}

/** Who closes a browser's window does not sign out: what she leaves there is not for the next customer. */
async function openOrder(): Promise<Order | undefined> {
  const open = parseJson<Order>(await keptText(KEY))
  return sameId(open?.cliente, state.DATI?.id) ? open : undefined
}

const countOf = (nome: string, ordered: OrderedPrize[]) => ordered.filter(one => one.nome === nome).length
const hasCome = ({ nome, had }: Order, ordered: OrderedPrize[] = []) => countOf(nome, ordered) > had

/** Answers whether an order that was cut off is among the customer's prizes: she has not been told yet. */
export async function settleOrder(ordered: OrderedPrize[]): Promise<boolean> {
  const open = await openOrder()
  if (!open || !hasCome(open, ordered)) return false
  await keep()
  return true
}

/** The next answer of the server tells better, but she may close the app before it comes. */
async function lowerBalance(before: number, { punti, punti2 }: Prize) {
  const saldo_punti = before - (punti <= before ? punti : punti2)
  state.CARD.cliente = { ...state.CARD.cliente, saldo_punti }
  await Promise.all([updateLocalLoginData({ saldo_punti }), SALVA_CARD()]).catch(console.warn)
  void dati_cliente()
}

/** Without the list of what she had, only the server's answer can tell that the prize is hers. */
const newOrder = ({ id: premio, nome }: Prize, before?: OrderedPrize[]): Order => ({
  richiesta: randomUuid(),
  cliente: state.DATI?.id,
  premio,
  nome,
  had: before ? countOf(nome, before) : Number.MAX_SAFE_INTEGER,
})

/** The windows of a browser order one after the other: each finds what the one before it has got. */
const inTurn = <T>(work: () => Promise<T>): Promise<T> =>
  navigator.locks ? (navigator.locks.request(KEY, work) as Promise<T>) : work()

/** She is held back meanwhile. */
const PATIENCE_MS = 8_000
type Seen = { /** None where the server says nothing. */ list?: OrderedPrize[] } | undefined
export const askWhatSheHas = (): Promise<Seen> =>
  askForOrdered(PATIENCE_MS).then(
    list => ({ list }),
    () => undefined,
  )

/**
 * Answers the word of the server; nothing when nobody can tell what became of the order. A prize that the customer has
 * got since she `saw` her prizes, in another window or by an answer that was lost, is the one that she is asking for.
 */
export const orderPrize = (prize: Prize, store: string, saw: Promise<Seen>) =>
  inTurn(async () => {
    const { id: premio } = prize
    const open = await openOrder()
    const isAgain = !!open && sameId(open.premio, premio)
    const [now, seen] = await Promise.all([askWhatSheHas(), saw])
    if (isAgain && !now) return undefined
    const order = isAgain ? open : newOrder(prize, (seen ?? now)?.list)

    const isThere = async (now: Seen) => {
      if (!hasCome(order, now?.list)) return false
      await keep()
      void dati_cliente()
      return true
    }
    if (await isThere(now)) return 'ok'
    await keep(order)
    const balance = Number(state.DATI?.saldo_punti)
    const fields = { premio, negid: store, richiesta: order.richiesta }
    const answer = await webserviceAsync('ordina_premio.php', fields).catch(() => undefined)
    if (!answer) return (await isThere(await askWhatSheHas())) ? 'ok' : undefined
    await keep()
    if (answer.responseText === 'ok') await lowerBalance(balance, prize)
    return answer.responseText
  })

export type PickupStore = { id: string; name: string; address: string; phone: string }

/** The stores to choose from, as the server's answer to an order names them. */
export const pickupStores = (answer: string): PickupStore[] =>
  answer
    .replace('scelta_negozio_', '')
    .split('|')
    .filter(Boolean)
    .map(entry => {
      const [id, name = '', address = '', phone = ''] = entry.split(':')
      return { id, name, address, phone }
    })
