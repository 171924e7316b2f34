import { type Instance, perInstance } from './registry'

type Fields = Partial<Record<string, string>>

/** What has been done, by whom and under which name: a request that comes again, because its answer got lost, gets the same. */
const answers = perInstance(() => new Map<string, { answer: object; at: number; invio?: string }>())
const keyOf = ({ token, richiesta }: Fields) => `${token} ${richiesta}`

/** The answer, and what has to be said with it where somebody has asked again: she may have meant another one. */
export function answeredBefore<A extends object>(fields: Fields, to: Instance) {
  const { answer, at, invio } = answers(to).get(keyOf(fields)) ?? {}
  if (!answer) return undefined
  const time = new Date(at ?? 0).toLocaleTimeString('it-IT', { hour: '2-digit', minute: '2-digit' })
  const isAgain = invio !== fields.invio
  return { answer: answer as A, note: isAgain ? `Era già riuscita alle ${time}: non è successa di nuovo.` : '' }
}

export function keepAnswer(fields: Fields, to: Instance, answer: object) {
  if (fields.richiesta) answers(to).set(keyOf(fields), { answer, at: Date.now(), invio: fields.invio })
  return answer
}
