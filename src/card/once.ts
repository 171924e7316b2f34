import { ialert, iconfirmPromise } from '../kernel/dialogs'
import { whileBlocked } from '../kernel/guard'
import { randomUuid } from '../kernel/identity'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { state } from '../kernel/state'
import { getComposedString, l } from '../kernel/texts'
import type { Dati } from '../kernel/types'
import { cents, formatCurrency, wait } from '../kernel/util'
import { success_text } from '../nav/pages'
import { resetCronologia } from '../nav/stack'
import type { Movement } from './movements'
import { unsettled } from './unsettled'

/** An operation of whose end nobody knows yet. */
type Open = {
  /** Its name: the server does it once, however often it comes, and writes it to the movements. */
  richiesta: string
  /** What was asked for, and when. */
  cosa: string
  ora: number
}

const operations = unsettled<{ cliente?: Dati['id']; open: Open[] }>('operazioni_in_corso')

/** Later on, the same amount for the same card is another operation. */
const AGAIN_MS = 15 * 60_000

const openOperations = async () =>
  ((await operations.find())?.open ?? []).filter(({ ora }) => Date.now() - ora < AGAIN_MS)

/** Puts an operation among the open ones, or takes it away. */
async function keep(one: Open, isOpen: boolean) {
  const others = (await openOperations()).filter(({ richiesta }) => richiesta !== one.richiesta)
  const open = isOpen ? [...others, one] : others
  await operations.keep(open.length ? { cliente: state.DATI?.id, open } : undefined)
}

/** Everybody waits at the counter meanwhile. */
const PATIENCE_MS = 8_000
const TIMEOUT_MS = 15_000

type Operation = {
  service: string
  fields: LegacyFields
  /** What is asked for, without PINs and tokens: it lies on the device until the answer has come. */
  what?: LegacyFields
  /** Of whoever asks for it. */
  movements(): Promise<Movement[]>
}

/** How an operation ended: with the server's answer, or without one. Then its movements tell, if there are any. */
export type Ending<Answer> = { answer: Answer } | { movements: Movement[] } | Lost
type Lost = {
  /** It may have been done, or may be on its way still. */
  isUnknown: boolean
  /** What has come in place of an answer. */
  text: string
}

/** The movements of an operation; nothing when they are out of reach, or do not name their requests. */
async function madeBy({ richiesta }: Open, movements: Operation['movements']): Promise<Movement[] | undefined> {
  const all = await Promise.race([movements(), wait(PATIENCE_MS)]).catch(() => undefined)
  const isNamed = all?.every(one => one.richiesta !== undefined)
  return isNamed ? all?.filter(one => one.richiesta === richiesta) : undefined
}

const inWords = (movements: Movement[]) =>
  movements
    .map(
      ({ tipo, importo, note = '' }) =>
        `<b>${tipo}${cents(importo) ? `: ${formatCurrency(importo)}` : ''}</b><br>${note}`,
    )
    .join('<br>')

/**
 * Has an operation done that moves money. One that is asked for again after its answer got lost is looked for among the
 * movements first, and goes out under its old name: nothing happens twice. Gives nothing when the user thinks better of it.
 */
export async function doOnce<Answer>(operation: Operation): Promise<Ending<Answer> | undefined> {
  const { service, fields, what = fields, movements } = operation
  const cosa = JSON.stringify([service, what])
  const fresh = () => ({ richiesta: randomUuid(), cosa, ora: Date.now() })
  const before = await whileBlocked(openOperations().then(all => all.find(one => one.cosa === cosa)))
  let open = before ?? fresh()

  if (before) {
    const made = await whileBlocked(madeBy(before, movements))
    if (made?.length) {
      await whileBlocked(keep(before, false))
      // Somebody may pay the same again.
      if (!(await iconfirmPromise(getComposedString(l.operation_done_before, inWords(made)))))
        return { movements: made }
      open = fresh()
    } else if (!made && !(await iconfirmPromise(l.outcome_unknown_again))) return undefined
  }

  return whileBlocked(
    (async () => {
      await keep(open, true)
      const sent = Date.now()
      try {
        const asked = { ...fields, richiesta: open.richiesta }
        const { responseJSON: answer } = await webserviceAsync<Answer>(service, asked, { json: true })
        await keep(open, false)
        return { answer }
      } catch (failure) {
        const isLate = Date.now() - sent >= TIMEOUT_MS
        const made = await madeBy(open, movements)
        if (!made?.length) return { isUnknown: !made || isLate, text: Object(failure).responseText ?? '' }
        await keep(open, false)
        return { movements: made }
      }
    })(),
  )
}

/** Tells that it has been done. Back leads to nothing that would do it again. */
export function tellDone(text: string) {
  resetCronologia()
  success_text(text)
}

/** Tells how an operation has ended that the server has not answered. `broken` is for an answer that nobody can read. */
export function tellWithoutAnswer(ending: { movements: Movement[] } | Lost, broken = l.controlla_connessione) {
  if ('movements' in ending) return tellDone(`${l.operation_arrived}<br>${inWords(ending.movements)}`)
  return ialert(ending.isUnknown ? l.outcome_unknown : ending.text ? broken : l.controlla_connessione)
}
