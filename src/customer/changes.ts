import { ialert } from '../kernel/dialogs'
import { whileBlocked } from '../kernel/guard'
import { webserviceAsync } from '../kernel/legacy'
import { l } from '../kernel/texts'
import type { RequestRecord } from '../kernel/types'
import { defineChange } from '../once/change'
import { ENDS_WITH_HER } from '../once/entries'
import { forgetCustomer } from './signOut'

type Visit = { isStill(): boolean }

/** Any answer will do: a server that no longer knows her may refuse. */
async function isHeard(): Promise<boolean> {
  const { status } = await whileBlocked(webserviceAsync('logout.php').catch((failure: RequestRecord) => failure))
  return !!status
}

async function leave({ isStill }: Visit) {
  if (!(await isHeard())) return ialert(l.controlla_connessione)
  if (isStill()) await forgetCustomer()
}

export const signOut = defineChange<Visit>({
  kind: 'customer.signOut',
  title: () => 'Logout',
  service: 'logout.php',
  fields: () => ({}),
  same: () => [],
  mark: () => ENDS_WITH_HER,
  read: () => ({ yes: l.signed_out }),
  look: async (_, asked) => (asked && (await isHeard()) ? { yes: l.signed_out } : undefined),
  async show(text, asked) {
    if (!asked || asked.isStill()) await forgetCustomer()
    if (!asked) await ialert(text, { title: 'Logout' })
  },
  refuse: (_, visit) => leave(visit),
  lost: leave,
  isValue: true,
})
