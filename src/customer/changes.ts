import { ialert } from '../kernel/dialogs'
import { l } from '../kernel/texts'
import { defineChange } from '../once/change'
import { ENDS_WITH_HER } from '../once/entries'
import { forgetCustomer } from './signOut'

export const signOut = defineChange<{ isStill(): boolean }>({
  kind: 'customer.signOut',
  title: () => 'Logout',
  service: 'logout.php',
  fields: () => ({}),
  same: () => [],
  mark: () => ENDS_WITH_HER,
  read: () => ({ yes: l.signed_out }),
  async show(text, asked) {
    if (!asked || asked.isStill()) await forgetCustomer()
    if (!asked) await ialert(text, { title: 'Logout' })
  },
  // A server that no longer knows her may refuse.
  refuse: (_, { isStill }) => isStill() && forgetCustomer(),
  isValue: true,
})
