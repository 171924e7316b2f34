import { sameCustomer } from '../customer/record'
import { keepText, keptText } from '../kernel/files'
import { host } from '../kernel/host'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { list, type Read, record } from '../kernel/records'
import { on } from '../kernel/signals'
import { addState, state } from '../kernel/state'
import { parseJson } from '../kernel/util'

/** What the shop gives for points. Name and description may hold markup. */
export type Prize = {
  id: string | number
  nome: string
  img: string
  punti: number
  /** A second price, which counts only with the text that goes with it. */
  punti2: number
  punti2_descri?: string
  /** How many are left, or "infinita". */
  quantita?: string | number
  codice?: string
  valido_dal?: string
  valido_al?: string
  descrizione?: string
}

export type OrderedPrize = {
  nome: string
  img: string
  pdf?: string
  /** "00/00/00" as long as nobody has picked it up. */
  data_ritiro?: string
  codice_ritiro?: string
}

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

/** The digits at the beginning. */
const whole: Read<number> = value => Number.parseInt(String(value), 10) || 0

const readPrizes = list(record<Prize>({ punti: whole, punti2: whole }))
const readOrdered = list(record<OrderedPrize>({}))

/** Nothing when the server says nothing: there may be none, or something is wrong with it. */
async function ask(service: string, fields?: LegacyFields, timeout?: number): Promise<object | undefined> {
  const answer = await webserviceAsync(service, fields, { timeout })
  if (['', 'null'].includes(answer.responseText)) return undefined
  const entries = parseJson(answer.responseText)
  // A word for a failure may be JSON as well.
  if (typeof entries !== 'object') throw answer
  return entries as object
}

export async function loadPrizes() {
  state.DATI_PREMI = readPrizes(await ask('catalogo_premi.php'))
}

const KEPT = 'premi_ordinati'

/** Their codes are shown at the till, where there may be no network. Who has signed out meanwhile leaves none. */
async function takeOrdered(asked: Promise<object | undefined>) {
  const isStill = sameCustomer()
  const answer = await asked
  if (!answer || !isStill()) return
  const ordered = readOrdered(answer)
  state.DATI_ORDINATI = ordered
  if (host()) void keepText(KEPT, JSON.stringify(ordered)).catch(console.warn)
}

export async function recallOrderedPrizes() {
  if (!state.DATI_ORDINATI.length) state.DATI_ORDINATI = readOrdered(parseJson(await keptText(KEPT)))
}

export const loadOrderedPrizes = () => takeOrdered(ask('premi_ordinati.php'))

/** The same from the service of the shop's configuration, the latest first. */
const askForLatest = (timeout?: number) => ask('dati_gruppo.php', { v: '5.9.4', file: 'premi_ordinati' }, timeout)

export async function askForOrdered(timeout?: number): Promise<OrderedPrize[] | undefined> {
  const answer = await askForLatest(timeout)
  return answer && readOrdered(answer)
}

export const reloadOrderedPrizes = () => takeOrdered(askForLatest())
