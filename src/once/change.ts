import { ialert, iconfirm } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { whileBlocked } from '../kernel/guard'
import { isConnected } from '../kernel/http'
import { randomUuid } from '../kernel/identity'
import { isRefused, zeltoServerDelete, zeltoServerPost, zeltoServerPut } from '../kernel/jsonApi'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { markupReady } from '../kernel/markup'
import { emit, on } from '../kernel/signals'
import { state } from '../kernel/state'
import { getLocalStorageItem, setLocalStorageItem } from '../kernel/storage'
import { getComposedString, isOn, l } from '../kernel/texts'
import type { ExceptionRecord, RequestRecord } from '../kernel/types'
import { isWebPage, parseJson, wait } from '../kernel/util'
import { screenOnTop } from '../nav/modal'
import { apri, success_text } from '../nav/pages'
import { isPageEntry, resetCronologia, restoreTitle } from '../nav/stack'
import { changeEntries, keptEntries } from './entries'
import { createOnce, type Entry, type Kind, type Outcome } from './once'

/**
 * Why not, in words for her if there are any, with the whole answer. What is lost has never come to the server; where she
 * has left the page of a bank, she knows it.
 */
export type Refusal = { text?: string; answer?: unknown; isLost?: boolean; isLeft?: boolean }

type Page = { url: string; title: string }

/** Something that changes the server, once. Only `kind`, `title`, `service`, `fields` and `read` have to be said. */
export type Change<Asked, Yes> = {
  /** The feature's folder, a dot and a name: by it the next start finds what was cut off. */
  kind: `${string}.${string}`
  title(): string
  /** An older service, or "POST out/…" of the JSON API. */
  service: string | ((asked: Asked) => string)
  fields(asked: Asked): LegacyFields
  timeout?: number | ((asked: Asked) => number)
  /** In place of the request: the page of a bank, under this name. Gives what the service would have answered. */
  pay?(asked: Asked, name: string): Promise<unknown> | undefined
  /** What makes it the same when it is asked for again, if not its fields. */
  same?(asked: Asked): unknown[]
  /** Asked before it leaves for the first time. Whoever says no has told why. */
  mayBegin?(asked: Asked): Promise<boolean>
  /** What an answer tells: a text, or what stood there as JSON. Nothing for one that nobody can read. */
  read(answer: never): Outcome<Yes, Refusal>
  /** For an answer that only leads on, to a bank's page for one: what the end of that tells. */
  leadOn?(answer: never, asked: Asked): Promise<Outcome<Yes, Refusal>> | undefined
  /** The same for who is signed in as somebody else. */
  token?(asked: Asked): string | undefined
  /**
   * What to look for where a server does not tell what has become of a name, noted before anything leaves; and whether it
   * is there. Null says that it is not, and that it may be sent again: the server knows the name.
   */
  mark?(asked: Asked): unknown
  look?(entry: Entry, asked?: Asked): Promise<Outcome<Yes, Refusal> | null>
  /** Where she can look herself. */
  page?(asked: Asked): Page | undefined
  /** Markup for what has been done, and for what she asks for. */
  words?(result: Yes): string
  about?(asked: Asked): string
  /** In place of the page that tells `words`. Without `asked` she hears of it later, whatever she is doing. */
  show?(result: Yes, asked: Asked | undefined, entry: Entry): unknown
  /** Whoever has asked goes on by herself when it is done. Later she hears of it as anybody else. */
  goesOn?: boolean
  /** In place of the dialog that says why the server does not do it. */
  refuse?(refusal: Refusal, asked: Asked): unknown
  /** In place of the common words for what has never come to the server, or of the dialog that says them. */
  lost?: string | ((asked: Asked) => unknown)
  /** However it has ended: what it has changed is read again. */
  after?(asked?: Asked): unknown
  /** What the device may know of a result that holds a secret. */
  kept?(result: Yes): Yes
  /** It cannot be done twice: she is never asked whether it is another one. */
  isUnique?: boolean
  /** The same, and the server sees to that, whether it knows names or not: it may be sent again without a question. */
  isSafe?: boolean
  /** It only sets what it says: to repeat it harms nothing, and what was asked for last counts. */
  isValue?: boolean
  /** Whoever has asked for it may be signed in no more when it is known. */
  isNobodys?: boolean
  /** Whoever asks for it, on this device it is the same. */
  isShared?: boolean
  /** One at a time, whatever it is: while nobody knows of one, no other begins. */
  isSingle?: boolean
  /** She goes on meanwhile, and the screen shows how it has ended. */
  isQuiet?: boolean
}

const PATIENCE_MS = 8_000
const SETTLE_MS = 2_000
const SOON_MS = 100

/** What the server knows of names: what has become of them, or only that they are the same. */
type Memory = 'outcomes' | 'names' | ''
const MEMORY = 'memoria_server'
const remember = (memory: Memory) => setLocalStorageItem(MEMORY, memory)
/** Until it has answered once, the shop's configuration tells. */
const memory = () => getLocalStorageItem<Memory>(MEMORY) ?? (isOn('esito_richieste') ? 'outcomes' : '')

/** Where a server does, there is nothing else to be noted before. */
export const keepsOutcomes = () => memory() === 'outcomes'

const asideOf = (sign: string) => `operazione ${sign} in sospeso`

const aside = <T>(sign: string, work: () => Promise<T>): Promise<T | null> =>
  navigator.locks.request(asideOf(sign), { ifAvailable: true }, lock => (lock ? work() : null))

/** In this window. */
const underWay = new Set<string>()

async function alone<T>(sign: string, work: () => Promise<T>): Promise<{ end: T } | undefined> {
  // She has tapped for it already, and sees that it is under way.
  if (underWay.has(sign)) return { end: undefined as T }
  underWay.add(sign)
  const screen = screenOnTop()
  const inTurn = async () => {
    let hasWaited = false
    const soon = setTimeout(() => (hasWaited = true), SOON_MS)
    const end = await navigator.locks.request(asideOf(sign), async () => {
      clearTimeout(soon)
      // Who has gone on meanwhile does not want it any more.
      return hasWaited && screenOnTop() !== screen ? undefined : work()
    })
    return { end: end as T }
  }
  return navigator.locks
    .request(`operazione ${sign}`, { ifAvailable: true }, lock => (lock ? inTurn() : undefined))
    .finally(() => underWay.delete(sign))
}

async function hash(...what: unknown[]) {
  // Of the same thing, however it was typed.
  const bytes = new TextEncoder().encode(JSON.stringify(what).replace(/\s/g, ''))
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))
  return btoa(String.fromCharCode(...digest))
}

const { define, settle } = createOnce(
  { read: keptEntries, write: changeEntries, alone, aside, newName: randomUuid, hash, who: () => state.DATI?.id ?? '' },
  { busy: () => ialert(l.operation_under_way), isSafe: () => !!memory() },
)

export { settle }

const VERBS = { POST: zeltoServerPost, PUT: zeltoServerPut, DELETE: zeltoServerDelete }

/** A text that holds JSON is what it holds. */
const contentOf = (answer: unknown) => (typeof answer === 'string' ? (parseJson(answer) ?? answer.trim()) : answer)

/** Holds back taps, unless she goes on meanwhile. */
const blocked = <T>({ isQuiet }: { isQuiet?: boolean }, work: Promise<T>) => (isQuiet ? work : whileBlocked(work))

/** How the pages of banks have closed. That proves nothing where anybody else can tell. */
const closings = new WeakMap<Entry, Outcome<unknown, Refusal>>()

/** Sends it once. Nothing for what has got lost, or has come from a network in between. */
async function send<Asked, Yes>(change: Change<Asked, Yes>, asked: Asked, entry: Entry) {
  const service = typeof change.service === 'string' ? change.service : change.service(asked)
  const timeout = typeof change.timeout === 'function' ? change.timeout(asked) : change.timeout
  const read = (answer: unknown) => change.leadOn?.(answer as never, asked) ?? change.read(answer as never)
  const { name } = entry
  const payment = change.pay?.(asked, name)
  if (payment) {
    const left = { no: { isLost: true, isLeft: true } }
    closings.set(entry, await whileBlocked(payment).then(read, failure => (failure?.closed ? undefined : left)))
    return undefined
  }
  const fields = { ...change.fields(asked), richiesta: name }
  const [verb, path] = service.split(' ')
  if (path)
    return blocked(change, VERBS[verb as keyof typeof VERBS](path, fields, { timeout })).then(
      read,
      (failure: ExceptionRecord) =>
        isRefused(failure) ? { no: { text: failure.message, answer: failure } } : undefined,
    )
  return blocked(change, webserviceAsync(service, fields, { timeout })).then(
    ({ responseText }) => (responseText.trim() && !isWebPage(responseText) ? read(contentOf(responseText)) : undefined),
    ({ status, responseText }: RequestRecord) => {
      const isRefusal = status >= 400 && status < 500 && responseText && !isWebPage(responseText)
      return isRefusal ? { no: { text: responseText } } : undefined
    },
  )
}

type End = { esito?: 'risposto' | 'rifiutato' | 'mai'; risposta?: unknown }

/** Asks what has become of it: what has not come by then is never done. */
async function evidence<Asked, Yes>(
  change: Change<Asked, Yes>,
  entry: Entry,
  asked?: Asked,
): Promise<Outcome<Yes, Refusal>> {
  const token = asked && change.token?.(asked)
  const fields = { nome: entry.name, ...(token && { token }) }
  const record = await webserviceAsync<End>('esito_richiesta.php', fields, { json: true, timeout: PATIENCE_MS }).catch(
    (failure: RequestRecord) => failure,
  )
  const { esito, risposta } = 'responseJSON' in record ? (record.responseJSON as End) : {}
  if (esito) remember('outcomes')
  // Without any answer it says nothing of the server, either.
  else if (record.status) remember('')
  const told = esito === 'risposto' ? change.read(contentOf(risposta) as never) : undefined
  if (told) return told
  if (esito === 'rifiutato') return { no: { text: String(Object(risposta).message ?? ''), answer: risposta } }
  if (esito === 'mai') return { no: { isLost: true, isLeft: closings.has(entry) } }
  // She waits for a server that says nothing no longer than she has to.
  if (!record.status && keepsOutcomes()) return undefined
  const look = () => Promise.race([change.look?.(entry, asked), wait(PATIENCE_MS)]).catch(() => undefined)
  let found = (await look()) as Outcome<Yes, Refusal> | null
  // The server may still be at work when the line has broken.
  if (!found && asked && change.look && record.status)
    found = (await wait(SETTLE_MS).then(look)) as Outcome<Yes, Refusal> | null
  // Where nobody can tell, it is said again.
  if (!found && asked && change.isValue && !esito && record.status) return send(change, asked, entry)
  if (found === null) remember('names')
  return found ?? (record.status ? (closings.get(entry) as Outcome<Yes, Refusal>) : undefined)
}

/** Enter must not do it twice: it says no. */
async function isSure(question: string) {
  const { answer, dismissed } = await iconfirm(question, { buttons: [l.no, l.si] })
  return answer === 3 && !dismissed
}

/** The first markup of a run takes a while to come, and another frame begins only when this one has been drawn. */
export async function drawn() {
  await markupReady()
  for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame)
}

/** Tells that it has been done. Back leads to nothing that would do it again. */
export function tellDone(text: string) {
  resetCronologia()
  success_text(text)
  // The title was that of what there was to do.
  restoreTitle(state.CRONOLOGIA.findLast(isPageEntry))
  return drawn()
}

/** A screen that nobody looks at has told nothing yet. */
async function seen() {
  while (document.hidden)
    await new Promise(resolve => document.addEventListener('visibilitychange', resolve, { once: true }))
  await drawn()
}

let written = 0
/** Whatever she does outside of dialogs may have changed what she wants. */
let touched = 0
globalThis.document?.addEventListener('input', () => (touched = written = performance.now()), true)
globalThis.document?.addEventListener(
  'click',
  ({ target }) => (target as Element).closest?.('dialog') || (touched = performance.now()),
  true,
)
const PAUSE_MS = 2_500

/** News that nobody waits for break into no word, and are not closed by the key that was meant for it. */
async function pause() {
  while (performance.now() - written < PAUSE_MS) await wait(PAUSE_MS / 5)
  // Nor do they begin with an empty dialog.
  await markupReady()
}

/** What this run has asked for, and where: who is still there hears of it as if the answer had come at once. */
const begun = new Map<string, { asked: unknown; screen: unknown; time: number }>()

function stillThere<Asked>({ name }: Entry): Asked | undefined {
  const { asked, screen, time = 0 } = begun.get(name) ?? {}
  return screen && screen === screenOnTop() && touched < time ? (asked as Asked) : undefined
}

/** A text that comes later says first what it is about. */
export const withAbout = (text: string, entry?: Entry) => (entry?.about ? `<b>${entry.about}</b><br><br>${text}` : text)

/** Says that nobody knows how it has ended, and where she can look. */
async function tellUnknown(page?: Page) {
  if (!page || !isConnected() || !navigator.onLine) return ialert(l.outcome_unknown)
  const { answer } = await iconfirm(l.outcome_unknown, { title: capitalize(l.warning), buttons: [page.title, 'OK'] })
  if (answer === 1) await apri(page.url, page.title)
}

/** Gives what does it, once, and tells how it has ended: its result, or nothing. */
export function defineChange<Asked, Yes = string>(change: Change<Asked, Yes>) {
  const { words = String, title, isUnique, isShared, isSafe, isValue, isSingle, isQuiet } = change
  const isHarmless = isSafe || isValue || isQuiet
  const about = (asked: Asked) => change.about?.(asked) ?? title()

  async function excuse(refusal: Refusal | undefined, given: Asked | undefined, entry?: Entry) {
    const asked = given ?? (entry && stillThere<Asked>(entry))
    if (!refusal?.isLost) void change.after?.(asked)
    if (asked && (isQuiet || refusal?.isLeft)) return undefined
    if (!refusal) {
      const isToCome = keepsOutcomes() || (isSafe && change.look)
      return isToCome ? ialert(l.outcome_pending) : tellUnknown(asked && change.page?.(asked))
    }
    const { isLost, text = l.servizio_non_disponibile } = refusal
    if (asked && !isLost && change.refuse) return change.refuse(refusal, asked)
    if (given && isLost && typeof change.lost === 'function') return change.lost(given)
    if (given) return ialert(isLost ? (change.lost ?? l.controlla_connessione) : text)
    return ialert(withAbout(isLost ? l.operation_lost : text, entry), { title: title() })
  }

  async function show(result: Yes, given: Asked | undefined, entry: Entry) {
    const asked = given ?? stillThere<Asked>(entry)
    void change.after?.(asked)
    // What signs her in may begin the app anew: that tells it.
    const stop = on('leaving', () => changeEntries(all => all.filter(({ name }) => name !== entry.name)))
    const shown = change.show
      ? change.show(result, asked, entry)
      : asked
        ? tellDone(words(result))
        : ialert(words(result), { title: title() })
    await shown
    await seen()
    begun.delete(entry.name)
    stop()
  }

  // A cart may have changed since.
  const noteWhere = (asked: Asked, { name }: Entry) =>
    !isSingle && !change.goesOn && begun.set(name, { asked, screen: screenOnTop(), time: performance.now() })

  const kind: Kind<Asked, Yes, Refusal> = {
    kind: change.kind,
    same: change.same ?? (asked => Object.values(change.fields(asked))),
    about: change.about,
    mark: async asked => change.mark && blocked(change, Promise.resolve(change.mark(asked))),
    mayBegin: change.mayBegin,
    kept: change.kept,
    isValue,
    isNobodys: change.isNobodys,
    isSafe,
    send(asked, entry) {
      noteWhere(asked, entry)
      return send(change, asked, entry)
    },
    evidence(entry, asked) {
      const found = evidence(change, entry, asked)
      if (!asked) return found
      noteWhere(asked, entry)
      return blocked(change, found)
    },
    ready: pause,
    show,
    excuse,
    again: async asked => isHarmless || isSure(getComposedString(l.outcome_unknown_again, about(asked))),
    ...(!isUnique &&
      !isHarmless && { another: result => isSure(getComposedString(l.operation_done_before, words(result))) }),
    isSingle,
    ...(isShared && { alsoAgain: asked => isSure(getComposedString(l.outcome_unknown_colleague, about(asked))) }),
  }
  const run = define(kind)
  return async (asked: Asked): Promise<Yes | undefined> => {
    if (!isConnected() || !navigator.onLine) return void (await excuse({ isLost: true }, asked))
    const result = await run(asked)
    // By now somebody may know what nobody knew.
    if (result === undefined) void emit('unsettled')
    return result
  }
}
