import { type Instance, perInstance } from '../server/registry'
import { type Account, accounts } from './accounts'
import { refusePin } from './pins'

/** Every customer has a code for those whom she brings. */
export const friendCode = ({ nome, id }: Account) => `${nome}-${id}`.toUpperCase()

export const friendOf = (code: string, to: Instance) =>
  accounts(to).find(one => !one.stato && friendCode(one) === code.trim().toUpperCase())

/** Her name and her number are soon guessed: few tries for who asks, and for all guests together. */
export function guessFriend(code: string, who: Account | undefined, to: Instance) {
  const friend = friendOf(code, to)
  return refusePin(who ?? accounts(to), !!friend, 'amico', to) ? undefined : friend
}

/** Who has brought each customer. */
export const broughtBy = perInstance(() => new Map<Account, Account>())

export const friendsOf = (who: Account, to: Instance) =>
  [...broughtBy(to)].filter(([, friend]) => friend === who).map(([brought]) => brought)
