import { type Instance, perInstance } from './registry'

type Fields = Partial<Record<string, string>>

/** What has been done, by whom and under which name: a request that comes again, because its answer got lost, gets the same. */
const answers = perInstance(() => new Map<string, { answer: object; at: number; asked: string }>())
/** What a PIN or a token proves is another matter. */
const askedIn = ({ tipo, importo, codice_chiaro }: Fields) => [tipo, importo, codice_chiaro].join()
const keyOf = ({ token, richiesta }: Fields) => `${token} ${richiesta}`

/** Browsers send again by themselves what a broken line has not brought an answer to. */
const SAME_MOMENT_MS = 2_000

/** The answer, and what has to be said when it is not from this moment, or to this question. */
export function answeredBefore<A extends object>(fields: Fields, to: Instance) {
  const { answer, at = 0, asked } = answers(to).get(keyOf(fields)) ?? {}
  if (!answer) return undefined
  const time = new Date(at).toLocaleTimeString('it-IT', { hour: '2-digit', minute: '2-digit' })
  const isOld = Date.now() - at > SAME_MOMENT_MS || asked !== askedIn(fields)
  return { answer: answer as A, note: isOld ? `Era già riuscita alle ${time}: non è successa di nuovo.` : '' }
}

export function keepAnswer(fields: Fields, to: Instance, answer: object) {
  if (fields.richiesta) answers(to).set(keyOf(fields), { answer, at: Date.now(), asked: askedIn(fields) })
  return answer
}
