import { type Instance, perInstance } from '../server/registry'
import { type Account, accounts } from './accounts'

/** Every customer has a code for those whom she brings. */
export const friendCode = ({ nome, id }: Account) => `${nome}-${id}`.toUpperCase()

export const friendOf = (code: string, to: Instance) =>
  accounts(to).find(one => !one.stato && friendCode(one) === code.trim().toUpperCase())

/** Who has brought each customer. */
export const broughtBy = perInstance(() => new Map<Account, Account>())

export const friendsOf = (who: Account, to: Instance) =>
  [...broughtBy(to)].filter(([, friend]) => friend === who).map(([brought]) => brought)
