import { flag, list, record } from '../kernel/records'
import { state } from '../kernel/state'
import { option } from '../kernel/texts'
import { isYes } from '../kernel/util'

/** Whether the shop asks its customers by a form of its own. */
export const hasCustomerForm = () => isYes(option('useDynamicCustomerForm'))

const readForm = record({ fields: list(record({ isForConsent: flag })) })

/** Whether customers can renew their consents, which only a form of the shop's own asks for. */
export const hasConsentForm = () =>
  hasCustomerForm() && readForm(state.GRUPPO?.opzioni.customerForm).fields.some(({ isForConsent }) => isForConsent)
