import { type Instance, perInstance } from './registry'

type Fields = Partial<Record<string, string>>

/** A request that has been done, and comes again because its answer got lost, gets the same one. */
const answers = perInstance(() => new Map<string, object>())
const keyOf = ({ token, richiesta }: Fields) => `${token} ${richiesta}`

export const answeredBefore = (fields: Fields, to: Instance) => answers(to).get(keyOf(fields))

export function keepAnswer(fields: Fields, to: Instance, answer: object) {
  if (fields.richiesta) answers(to).set(keyOf(fields), answer)
  return answer
}
