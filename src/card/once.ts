import { sameCustomer } from '../customer/record'
import { ialert, iconfirm } from '../kernel/dialogs'
import { file_cancella, file_leggi, file_scrivi } from '../kernel/files'
import { capitalize, timeToDate } from '../kernel/format'
import { whileBlocked } from '../kernel/guard'
import { host } from '../kernel/host'
import { isConnected } from '../kernel/http'
import { randomUuid } from '../kernel/identity'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import { getComposedString, l } from '../kernel/texts'
import { cents, formatCurrency, parseJson, wait } from '../kernel/util'
import { apri, success_text } from '../nav/pages'
import { isPageEntry, resetCronologia, restoreTitle } from '../nav/stack'
import type { Movement } from './movements'

/** An operation of whose end nobody knows yet. */
type Open = {
  /** Its name: the server does it once, however often it comes, and writes it to the movements. */
  richiesta: string
  /** Tell whether the same is asked for again, and by whom, and nothing else: they outlive her visit. */
  segno: string
  chi: string
  ora: number
}

const FILE = 'operazioni_in_corso.json'

/** By the next day everybody has seen the movements. No clock is wrong by so much. */
const AGAIN_MS = 12 * 3_600_000

/** Those of this run. The device may have no room for any, and other windows have their own. */
let ours: Open[] = []

async function openOperations(): Promise<Open[]> {
  const text = host() ? await file_leggi(FILE, 'app').catch(() => readKey(FILE)) : readKey(FILE)
  const kept = parseJson<Open[]>(text)
  const all = new Map([...(Array.isArray(kept) ? kept.filter(Boolean) : []), ...ours].map(one => [one.richiesta, one]))
  return [...all.values()].filter(({ ora }) => Date.now() - ora < AGAIN_MS)
}

/** A colleague's has been talked about by then. */
const COLLEAGUE_MS = 15 * 60_000

const latest = (all: Open[], segno: string, chi: string) => {
  const same = all.filter(one => one.segno === segno)
  return same.find(one => one.chi === chi) ?? same.find(({ ora }) => Date.now() - ora < COLLEAGUE_MS)
}

/** Puts an operation among the open ones, or takes it away. No kill and no full disk may lose it. */
async function keep(one: Open, isOpen: boolean) {
  const isOther = ({ richiesta }: Open) => richiesta !== one.richiesta
  const now = isOpen ? [one] : []
  ours = [...ours.filter(isOther), ...now]
  const text = JSON.stringify([...(await openOperations()).filter(isOther), ...now])
  if (!host()) return void writeKey(FILE, text)
  await file_scrivi(FILE, text, 'app').catch(async () => {
    writeKey(FILE, text)
    await file_cancella(FILE, { root: 'app', no_check: true }).catch(console.warn)
  })
}

/** Of the same thing, however it was typed. */
async function signOf(...what: unknown[]) {
  const bytes = new TextEncoder().encode(JSON.stringify(what).replace(/\s/g, ''))
  return Array.from(new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))).join()
}

/** Everybody waits at the counter meanwhile. */
const PATIENCE_MS = 8_000
const SETTLE_MS = 2_000

type Operation<Answer> = {
  service: string
  fields: LegacyFields
  /** What makes it the same operation when it is asked for again. */
  same: unknown[]
  /** The same for people, as markup. */
  about: string
  /** Whose movements tell of it, if not those of who is signed in. */
  by?: string
  /** These movements, and the page that shows them. */
  movements(): Promise<Movement[]>
  page?: string
  /** What an answer tells of it, if anything. */
  outcomeOf(answer: Answer): 'done' | 'refused' | undefined
  /** Asked before it is begun, not when it is repeated. Whoever says no has told why. */
  mayBegin?(): Promise<boolean>
  /** It cannot be done twice: nobody is asked whether it is another one. */
  isUnique?: boolean
  /** Of the screen that asks for it: nobody answers a question about another one. */
  live<T>(promise: Promise<T>): Promise<T>
}

/** How an operation ended: with the server's answer, or without one. Then its movements tell, if there are any. */
export type Ending<Answer> = { answer: Answer } | { movements: Movement[] } | Lost
type Lost = {
  /** It has left the device: it may have been done, or may be on its way still. */
  isSent: boolean
  /** What has come in place of an answer. */
  text: string
  /** Where the user can look. */
  page?: string
}

/** The movements of an operation; nothing when they are out of reach, or do not name their requests. */
async function madeBy({ richiesta }: Open, movements: () => Promise<Movement[]>): Promise<Movement[] | undefined> {
  const all = await Promise.race([movements(), wait(PATIENCE_MS)]).catch(() => undefined)
  const isNamed = all?.every(one => one.richiesta !== undefined)
  return isNamed ? all?.filter(one => one.richiesta === richiesta) : undefined
}

/** The server may still be at work when the line has broken. */
async function lookTwice(open: Open, movements: () => Promise<Movement[]>) {
  const made = await madeBy(open, movements)
  if (made?.length !== 0) return made
  await wait(SETTLE_MS)
  return madeBy(open, movements)
}

const inWords = (movements: Movement[]) =>
  movements
    .map(
      ({ data, tipo, importo, note = '' }) =>
        `<b>${tipo}${cents(importo) ? `: ${formatCurrency(importo)}` : ''}</b><br>${note}<br>${data}`,
    )
    .join('<br>')

/** Enter must not pay twice: it says no. */
async function isSure(question: string) {
  const { answer, dismissed } = await iconfirm(question, { buttons: [l.no, l.si] })
  return answer === 3 && !dismissed
}

/**
 * Has an operation done that moves money. One that is asked for again after its answer got lost is looked for among the
 * movements first, and goes out under its old name: nothing happens twice. Gives nothing when the user thinks better of it.
 */
export async function doOnce<Answer>(operation: Operation<Answer>): Promise<Ending<Answer> | undefined> {
  const { service, fields, same, about, movements, page, live } = operation
  if (!isConnected() || !navigator.onLine) return { isSent: false, text: '' }
  const isStill = sameCustomer()
  const [segno, chi] = await whileBlocked(
    Promise.all([signOf(service, ...same), signOf(operation.by ?? state.DATI?.id)]),
  )
  const before = await whileBlocked(openOperations().then(all => latest(all, segno, chi)))
  const open: Open = { richiesta: randomUuid(), segno, chi, ora: Date.now() }

  if (before) {
    const isOwn = before.chi === chi
    // A colleague's are among her own movements.
    const made = isOwn ? await whileBlocked(madeBy(before, movements)) : undefined
    const was = `${about}, ${timeToDate(before.ora).slice(0, -3)}`
    // Somebody may pay the same again.
    const question = made?.length
      ? getComposedString(l.operation_done_before, inWords(made))
      : !isOwn
        ? getComposedString(l.outcome_unknown_colleague, was)
        : made
          ? ''
          : getComposedString(l.outcome_unknown_again, was)
    const isAgreed = !question || (!(made?.length && operation.isUnique) && (await live(isSure(question))))
    // Nor for who was here before.
    if (!isStill()) return undefined
    if (!isAgreed && !made?.length) return undefined
    if (!isAgreed && made) {
      await whileBlocked(keep(before, false))
      return { movements: made }
    }
    if (isOwn && !made?.length) open.richiesta = before.richiesta
  }
  const isRepeated = before?.richiesta === open.richiesta
  if (!isRepeated && !((await operation.mayBegin?.()) ?? true)) return undefined

  async function send(): Promise<Ending<Answer>> {
    await keep(open, true)
    if (before?.chi === chi && !isRepeated) await keep(before, false)
    try {
      // Browsers send again by themselves what a broken line has swallowed: that is no repeat.
      const asked = { ...fields, richiesta: open.richiesta, invio: randomUuid() }
      const { responseJSON: answer } = await webserviceAsync<Answer>(service, asked, { json: true })
      const outcome = operation.outcomeOf(answer)
      // A refusal is of the repeat: the first may still be on its way.
      if (outcome === 'done' || (outcome && !isRepeated)) await keep(open, false)
      return { answer }
    } catch (failure) {
      const { responseText: text = '' } = Object(failure)
      const made = await lookTwice(open, movements)
      if (!made?.length) return { isSent: true, text, page }
      await keep(open, false)
      return { movements: made }
    }
  }
  return whileBlocked(send())
}

/** Tells that it has been done. Back leads to nothing that would do it again. */
export function tellDone(text: string) {
  resetCronologia()
  success_text(text)
  // The title was that of what there was to do.
  restoreTitle(state.CRONOLOGIA.findLast(isPageEntry))
}

/** Tells how an operation has ended that the server has not answered. `broken` is said of an answer that nobody can read. */
export async function tellWithoutAnswer(ending: { movements: Movement[] } | Lost, broken = '') {
  if ('movements' in ending) return tellDone(`${l.operation_arrived}<br>${inWords(ending.movements)}`)
  const { isSent, text, page } = ending
  if (!isSent) return ialert(l.controlla_connessione)
  const message = [text && broken, l.outcome_unknown].filter(Boolean).join('\n')
  if (!page) return ialert(message)
  const { answer } = await iconfirm(message, { title: capitalize(l.warning), buttons: [l.movimenti, 'OK'] })
  if (answer === 1) await apri(page, l.movimenti)
}
