import { randomUUID } from 'node:crypto'
import { type Account, customerOf } from '../people/accounts'
import { type Instance, perInstance } from '../server/registry'

/** Let somebody else collect for a card, and see what has come of it; nothing more. */
const delegations = perInstance(() => new Map<string, Account>())

export function delegate(who: Account, to: Instance): string {
  const token = randomUUID()
  delegations(to).set(token, who)
  return token
}

/** Whose card may get something by this token. */
export const collectorOf = (token: unknown, to: Instance) => customerOf(token, to) ?? delegations(to).get(String(token))
