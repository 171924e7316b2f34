import { randomUUID } from 'node:crypto'
import { type Account, customerOf } from '../people/accounts'
import { type Instance, perInstance } from '../server/registry'

/** Let somebody else collect for a card, and see what has come of it; nothing more. */
const delegations = perInstance(() => new Map<string, { holder: Account; by: Account }>())

export function delegate(holder: Account, by: Account, to: Instance): string {
  const token = randomUUID()
  delegations(to).set(token, { holder, by })
  return token
}

/** Whose card may get something by this token. */
export const collectorOf = (token: unknown, to: Instance) =>
  customerOf(token, to) ?? delegations(to).get(String(token))?.holder

/** Who asks with this token, for whatever card. */
export const askerOf = (token: unknown, to: Instance) =>
  String((customerOf(token, to) ?? delegations(to).get(String(token))?.by)?.id ?? '')
