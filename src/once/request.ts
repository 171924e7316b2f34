import { whileBlocked } from '../kernel/guard'
import { errorIn, isRefused, zeltoServerDelete, zeltoServerPost, zeltoServerPut } from '../kernel/jsonApi'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { asItIs, record, text } from '../kernel/records'
import { getLocalStorageItem, setLocalStorageItem } from '../kernel/storage'
import { isOn } from '../kernel/texts'
import type { ExceptionRecord, RequestRecord } from '../kernel/types'
import { isWebPage, parseJson, wait } from '../kernel/util'
import type { Entry, Outcome } from './once'

/**
 * Why not, in words for her if there are any, with the whole answer. What is lost has never come to the server; where she
 * has left the page of a bank, she knows it. A guess may have been said after it was done: it counts where nothing has come
 * of the request.
 */
export type Refusal = { text?: string; answer?: unknown; isLost?: boolean; isLeft?: boolean; isGuess?: boolean }

/** How a change is asked for, and what its answers mean. */
export type Request<Asked, Yes> = {
  /** An older service, or "POST out/…" of the JSON API. */
  service: string | ((asked: Asked) => string)
  fields(asked: Asked): LegacyFields
  timeout?: number | ((asked: Asked) => number)
  /** In place of the request: the page of a bank, under this name. Gives what the service would have answered. */
  pay?(asked: Asked, name: string): Promise<unknown> | undefined
  /** What an answer tells: a text, or what stood there as JSON. Nothing for one that nobody can read. */
  read: (answer: unknown) => Outcome<Yes, Refusal>
  /** For an answer that only leads on, to a bank's page for one: what the end of that tells. */
  leadOn?: (answer: unknown, asked: Asked) => Promise<Outcome<Yes, Refusal>> | undefined
  /** The same for who is signed in as somebody else. */
  token?(asked: Asked): string | undefined
  /**
   * What to look for where a server does not tell what has become of a name, noted before anything leaves; and whether it
   * is there. False says for sure that it is not, and null that it may be sent again as well: the server knows the name.
   */
  mark?(asked: Asked): unknown
  look?(entry: Entry, asked?: Asked): Promise<Outcome<Yes, Refusal> | false>
  /** It only sets what it says: to repeat it harms nothing, and what was asked for last counts. */
  isValue?: boolean
  /** She goes on meanwhile, and the screen shows how it has ended. */
  isQuiet?: boolean
}

const PATIENCE_MS = 8_000
const SETTLE_MS = 2_000

/** What the server knows of names: what has become of them, or only that they are the same. */
type Memory = 'outcomes' | 'names' | ''
const MEMORY = 'memoria_server'
const remember = (memory: Memory) => setLocalStorageItem(MEMORY, memory)
/** Until it has answered once, the shop's configuration tells. */
export const memory = () => getLocalStorageItem<Memory>(MEMORY) ?? (isOn('esito_richieste') ? 'outcomes' : '')

/** Where a server does, there is nothing else to be noted before. */
export const keepsOutcomes = () => memory() === 'outcomes'

const VERBS = { POST: zeltoServerPost, PUT: zeltoServerPut, DELETE: zeltoServerDelete }

/** A text that holds JSON is what it holds. */
const contentOf = (answer: unknown) => (typeof answer === 'string' ? (parseJson(answer) ?? answer.trim()) : answer)

/**
 * Any word that is not known is a no. What is told at length, a warning of the server's for one, may have come after it was
 * done, and half an "ok" is none.
 */
export const isWord = (answer: unknown) => /^\w+$/.test(String(answer)) && !'ok'.startsWith(String(answer))

/** Holds back taps, unless she goes on meanwhile. */
export const blocked = <T>({ isQuiet }: { isQuiet?: boolean }, work: Promise<T>) =>
  isQuiet ? work : whileBlocked(work)

/** How the pages of banks have closed. That proves nothing where anybody else can tell. */
const closings = new WeakMap<Entry, Outcome<unknown, Refusal>>()
const guesses = new WeakMap<Entry, { no: Refusal }>()

/** A server in trouble may have done it before it said so. */
const troubleIn = (answer: unknown, status = errorIn(answer) ?? 0) =>
  status >= 500 ? { no: { text: text(Object(answer).message) || undefined, isGuess: true } } : undefined

const isGuess = (outcome: Outcome<unknown, Refusal>): outcome is { no: Refusal } =>
  !!outcome && 'no' in outcome && !!outcome.no.isGuess

/** Sends it once. Nothing for what has got lost, or has come from a network in between. */
export async function send<Asked, Yes>(change: Request<Asked, Yes>, asked: Asked, entry: Entry) {
  const service = typeof change.service === 'string' ? change.service : change.service(asked)
  const timeout = typeof change.timeout === 'function' ? change.timeout(asked) : change.timeout
  const read = (answer: unknown) => change.leadOn?.(answer, asked) ?? troubleIn(answer) ?? change.read(answer)
  const { name } = entry
  const unlessGuessed = (outcome: Outcome<Yes, Refusal>) => {
    if (!isGuess(outcome)) return outcome
    guesses.set(entry, outcome)
    return undefined
  }
  const payment = change.pay?.(asked, name)
  if (payment) {
    const left = { no: { isLost: true, isLeft: true } }
    closings.set(entry, await whileBlocked(payment).then(read, failure => (failure?.closed ? undefined : left)))
    return undefined
  }
  const fields = { ...change.fields(asked), richiesta: name }
  const [verb, path] = service.split(' ')
  if (path)
    return blocked(change, VERBS[verb as keyof typeof VERBS](path, fields, { timeout }))
      .then(read, (failure: ExceptionRecord) => {
        if (isRefused(failure)) return { no: { text: failure.message, answer: failure } }
        return failure.isOwn ? troubleIn(failure, failure.httpStatus) : undefined
      })
      .then(unlessGuessed)
  return blocked(change, webserviceAsync(service, fields, { timeout }))
    .then(
      ({ responseText }) =>
        responseText.trim() && !isWebPage(responseText) ? read(contentOf(responseText)) : undefined,
      ({ status, responseText }: RequestRecord) => {
        const isRefusal = status >= 400 && status < 500 && responseText && !isWebPage(responseText)
        return isRefusal ? { no: { text: responseText } } : undefined
      },
    )
    .then(unlessGuessed)
}

/** "risposto", "rifiutato", "mai"; what is "altrui" was asked for with a token that is known no more. */
const readEnd = record({ esito: text, risposta: asItIs })

/** Asks what has become of it: what has not come by then is never done. */
export async function evidence<Asked, Yes>(
  change: Request<Asked, Yes>,
  entry: Entry,
  asked?: Asked,
): Promise<Outcome<Yes, Refusal>> {
  const token = asked && change.token?.(asked)
  const fields = { nome: entry.name, ...(token && { token }) }
  const reply = await webserviceAsync('esito_richiesta.php', fields, { json: true, timeout: PATIENCE_MS }).catch(
    (failure: RequestRecord) => failure,
  )
  const { esito, risposta } = readEnd('responseJSON' in reply ? reply.responseJSON : undefined)
  // A server in trouble, and a network in between, say nothing of what it knows.
  const isDeaf = !esito && reply.status && reply.status < 500 && !isWebPage(reply.responseText)
  if (esito) remember('outcomes')
  else if (isDeaf) remember('')
  const told = esito === 'risposto' ? change.read(contentOf(risposta)) : undefined
  if (told && !isGuess(told)) return told
  const guess = told ?? guesses.get(entry)
  if (esito === 'rifiutato') return { no: { text: String(Object(risposta).message ?? ''), answer: risposta } }
  if (esito === 'mai') return guess ?? { no: { isLost: true, isLeft: closings.has(entry) } }
  // She waits for a server that says nothing no longer than she has to.
  if (!reply.status && keepsOutcomes()) return undefined
  const look = () => Promise.race([change.look?.(entry, asked), wait(PATIENCE_MS)]).catch(() => undefined)
  let found = (await look()) as Outcome<Yes, Refusal> | false
  // The server may still be at work when the line has broken.
  if (!found && asked && change.look && reply.status)
    found = (await wait(SETTLE_MS).then(look)) as Outcome<Yes, Refusal> | false
  // Where nobody can tell, it is said again.
  if (!found && asked && change.isValue && !esito && reply.status) return send(change, asked, entry)
  if (found === null) remember('names')
  if (found === false && guess) return guess
  const closing = reply.status ? (closings.get(entry) as Outcome<Yes, Refusal>) : undefined
  return found || closing || ((isDeaf || esito === 'altrui') && found !== null ? null : undefined)
}
