import { ialert, iconfirmPromise } from '../kernel/dialogs'
import { whileBlocked } from '../kernel/guard'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { plainText } from '../kernel/markup'
import { l } from '../kernel/texts'
import { cents, formatCurrency, wait } from '../kernel/util'
import { success_text } from '../nav/pages'
import { resetCronologia } from '../nav/stack'
import type { Movement } from './movements'
import { newRequest, unsettled } from './unsettled'

/** An operation of whose end nobody knows yet, and the movements that there were before it. */
type Open = ReturnType<typeof newRequest> & {
  /** What was asked for, and when. */
  cosa: string
  ora: number
  /** How many movements named the same card, and how many there were in all. */
  had: number
  all: number
}

const operations = unsettled<Open>('operazione_in_corso')

/** Later on, the same amount for the same card is another operation. */
const AGAIN_MS = 15 * 60_000

/** Everybody waits at the counter meanwhile. */
const PATIENCE_MS = 8_000
const A_MOMENT_MS = 1_000

type Operation = {
  service: string
  fields: LegacyFields
  /** What is asked for, without PINs and tokens: it lies on the device until the answer has come. */
  what?: LegacyFields
  /** Whom its movement names: the number of a card, or a name. */
  names: string
  /** Of whoever asks for it. */
  movements(): Promise<Movement[]>
  /** The same, as they were when the screen opened. */
  before?: Promise<Movement[] | undefined>
}

/**
 * How an operation ended: with the server's answer, or without one. Then the movements tell whether it has happened, unless
 * they are out of reach, too.
 */
export type Ending<Answer> = { answer: Answer } | { movement: Movement } | Lost
/** `text` is what has come in place of an answer. */
type Lost = { isUnknown: boolean; text: string }

export const readQuietly = (movements: () => Promise<Movement[]>) =>
  Promise.race([movements(), wait(PATIENCE_MS).then(() => undefined)]).catch(() => undefined)

const naming = (names: string, list: Movement[]) =>
  list.filter(({ tipo, note = '' }) => plainText(`${tipo} ${note}`).includes(names))

/**
 * Has an operation done that moves money. One that is asked for again after its answer got lost is looked for among the
 * movements first, and goes out under its old name: nothing happens twice. Gives nothing when the user thinks better of it.
 */
export const doOnce = <Answer>(operation: Operation): Promise<Ending<Answer> | undefined> =>
  operations.inTurn(async () => {
    const { service, fields, what = fields, names, movements, before } = operation
    const cosa = JSON.stringify([service, what])
    const last = await operations.find()
    const isAgain = last?.cosa === cosa && Date.now() - last.ora < AGAIN_MS
    const known = isAgain ? undefined : await Promise.race([before, wait(A_MOMENT_MS)])
    const open = isAgain
      ? last
      : {
          ...newRequest(),
          cosa,
          ora: Date.now(),
          had: known ? naming(names, known).length : Number.MAX_SAFE_INTEGER,
          all: known?.length ?? -1,
        }

    async function look(text = ''): Promise<{ movement: Movement } | Lost> {
      const now = await whileBlocked(readQuietly(movements))
      const found = naming(names, now ?? [])
      if (found.length <= open.had) return { isUnknown: now?.length !== open.all, text }
      await operations.keep()
      return { movement: found[0] }
    }

    if (isAgain) {
      const ending = await look()
      if ('movement' in ending) return ending
      if (ending.isUnknown && !(await iconfirmPromise(l.outcome_unknown_again))) return undefined
    }
    await operations.keep(open)
    try {
      const sent = { ...fields, richiesta: open.richiesta }
      const { responseJSON: answer } = await whileBlocked(webserviceAsync<Answer>(service, sent, { json: true }))
      await operations.keep()
      return { answer }
    } catch (failure) {
      return look(Object(failure).responseText)
    }
  })

/** Tells that it has been done. Back leads to nothing that would do it again. */
export function tellDone(text: string) {
  resetCronologia()
  success_text(text)
}

/** Tells how an operation has ended that the server has not answered. `broken` is for an answer that nobody can read. */
export function tellWithoutAnswer(ending: { movement: Movement } | Lost, broken = l.controlla_connessione) {
  if (!('movement' in ending))
    return ialert(ending.isUnknown ? l.outcome_unknown : ending.text ? broken : l.controlla_connessione)
  const { tipo, importo, note = '' } = ending.movement
  tellDone(
    `${l.operation_arrived}<br><b>${cents(importo) ? `${tipo}: ${formatCurrency(importo)}` : tipo}</b><br>${note}`,
  )
}
