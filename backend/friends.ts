import { type Account, accounts } from './accounts'
import type { Instance } from './registry'

/** Every customer has a code for those whom she brings. */
export const friendCode = ({ nome, id }: Account) => `${nome}-${id}`.toUpperCase()

export const friendOf = (code: string, to: Instance) =>
  accounts(to).find(one => !one.stato && friendCode(one) === code.trim().toUpperCase())
