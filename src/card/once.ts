import { sameCustomer } from '../customer/record'
import { ialert, iconfirm } from '../kernel/dialogs'
import { file_cancella, file_leggi, file_scrivi } from '../kernel/files'
import { capitalize } from '../kernel/format'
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
  /** Tells whether the same person asks for the same again, and nothing else: it outlives her visit. */
  segno: string
  ora: number
}

const FILE = 'operazioni_in_corso.json'

/** Later on, the same amount for the same card is another operation. */
const AGAIN_MS = 15 * 60_000

/** Those of this run. The device may have no room for any, and other windows have their own. */
let ours: Open[] = []

async function openOperations(): Promise<Open[]> {
  const text = host() ? await file_leggi(FILE, 'app').catch(() => readKey(FILE)) : readKey(FILE)
  const all = new Map([...(parseJson<Open[]>(text) ?? []), ...ours].map(one => [one.richiesta, one]))
  return [...all.values()].filter(({ ora }) => Date.now() - ora < AGAIN_MS)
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

async function signOf(...what: unknown[]) {
  const bytes = new TextEncoder().encode(JSON.stringify(what))
  return Array.from(new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))).join()
}

/** Everybody waits at the counter meanwhile. */
const PATIENCE_MS = 8_000
const TIMEOUT_MS = 15_000
const SETTLE_MS = 2_000

type Operation<Answer> = {
  service: string
  fields: LegacyFields
  /** What makes it the same operation when it is asked for again. */
  same: unknown[]
  /** Of whoever asks for it, and the page that shows them. */
  movements(): Promise<Movement[]>
  page?: string
  /** Whether an answer tells what became of it. */
  isClear(answer: Answer): boolean
}

/** How an operation ended: with the server's answer, or without one. Then its movements tell, if there are any. */
export type Ending<Answer> = { answer: Answer } | { movements: Movement[] } | Lost
type Lost = {
  /** It may have been done, or may be on its way still. */
  isUnknown: boolean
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
  const { service, fields, same, movements, page } = operation
  const isStill = sameCustomer()
  const segno = await whileBlocked(signOf(state.DATI?.id, service, ...same))
  const before = await whileBlocked(openOperations().then(all => all.find(one => one.segno === segno)))
  const fresh = () => ({ richiesta: randomUuid(), segno, ora: Date.now() })
  let open = before ?? fresh()

  if (before) {
    const made = await whileBlocked(madeBy(before, movements))
    if (made?.length) {
      await whileBlocked(keep(before, false))
      // Somebody may pay the same again.
      const isAnother = await isSure(getComposedString(l.operation_done_before, inWords(made)))
      // Nobody answers for who was here before.
      if (!isStill()) return undefined
      if (!isAnother) return { movements: made }
      open = fresh()
    } else if (!made && !((await isSure(l.outcome_unknown_again)) && isStill())) return undefined
  }

  async function send(): Promise<Ending<Answer>> {
    if (!isConnected() || !navigator.onLine) return { isUnknown: false, text: '' }
    await keep(open, true)
    const sent = Date.now()
    try {
      const asked = { ...fields, richiesta: open.richiesta }
      const { responseJSON: answer } = await webserviceAsync<Answer>(service, asked, { json: true })
      if (operation.isClear(answer)) await keep(open, false)
      return { answer }
    } catch (failure) {
      const { responseText: text = '' } = Object(failure)
      const isLate = Date.now() - sent >= TIMEOUT_MS
      const made = await lookTwice(open, movements)
      if (!made?.length) return { isUnknown: !made || isLate || !!text, text, page }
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
  const { isUnknown, text, page } = ending
  if (!isUnknown) return ialert(l.controlla_connessione)
  const message = [text && broken, l.outcome_unknown].filter(Boolean).join('\n')
  if (!page) return ialert(message)
  const { answer } = await iconfirm(message, { title: capitalize(l.warning), buttons: [l.movimenti, 'OK'] })
  if (answer === 1) await apri(page, l.movimenti)
}
