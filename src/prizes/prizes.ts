import { sameCustomer } from '../customer/record'
import { keepText, keptText } from '../kernel/files'
import { host } from '../kernel/host'
import { entriesOf, type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { type Known, list, record, text } from '../kernel/records'
import { on } from '../kernel/signals'
import { addState, state } from '../kernel/state'
import { parseJson } from '../kernel/util'
import { type Prize, readPrize } from './prices'

export const readOrderedPrize = record({
  nome: text,
  img: text,
  pdf: text,
  /** "00/00/00" as long as nobody has picked it up. */
  data_ritiro: text,
  codice_ritiro: text,
})
export type OrderedPrize = Known<typeof readOrderedPrize>

declare module '../kernel/state' {
  interface State {
    /** As last read. The pages of one prize find theirs by its position. */
    DATI_PREMI: Prize[]
    DATI_ORDINATI: OrderedPrize[]
  }
}
const none = () => ({ DATI_PREMI: [], DATI_ORDINATI: [] })
addState(none)
on('customerGone', () => Object.assign(state, none()))

/** Nothing for an empty answer: there may be none, or something is wrong with the server. */
async function ask(service: string, fields?: LegacyFields, timeout?: number): Promise<unknown[] | undefined> {
  const answer = await webserviceAsync(service, fields, { timeout })
  return answer.responseText ? entriesOf(answer) : undefined
}

export async function loadPrizes() {
  state.DATI_PREMI = ((await ask('catalogo_premi.php')) ?? []).map(readPrize)
}

const KEPT = 'premi_ordinati'

/** Their codes are shown at the till, where there may be no network. Who has signed out meanwhile leaves none. */
async function takeOrdered(asked: Promise<unknown[] | undefined>) {
  const isStill = sameCustomer()
  const answer = await asked
  if (!answer || !isStill()) return
  const ordered = answer.map(readOrderedPrize)
  state.DATI_ORDINATI = ordered
  if (host()) void keepText(KEPT, JSON.stringify(ordered)).catch(console.warn)
}

export async function recallOrderedPrizes() {
  if (!state.DATI_ORDINATI.length) state.DATI_ORDINATI = list(readOrderedPrize)(parseJson(await keptText(KEPT)))
}

export const loadOrderedPrizes = () => takeOrdered(ask('premi_ordinati.php'))

/** The same from the service of the shop's configuration, the latest first. */
const askForLatest = (timeout?: number) => ask('dati_gruppo.php', { v: '5.9.4', file: 'premi_ordinati' }, timeout)

export async function askForOrdered(timeout?: number): Promise<OrderedPrize[] | undefined> {
  return (await askForLatest(timeout))?.map(readOrderedPrize)
}

export const reloadOrderedPrizes = () => takeOrdered(askForLatest())
