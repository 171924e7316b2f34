import { Refusal } from '../../server/registry'
import { api, legacy } from '../../service'
import { type Account, clash, customerOf, signedIn } from '../accounts'
import { filledData, fromFormOutput } from '../customerForm'
import { addSocialCustomer } from '../social'

legacy('getCustomerFormFieldsValues.php', 'anybody', ({ token }, to) => {
  const account = customerOf(token, to)
  return account ? { data: { filledData: filledData(account, to) } } : 'unexisting_customer'
})

legacy('dynamic_customer_data_edit.php', 'anybody', ({ token, formOutput }, to) => {
  const account = customerOf(token, to)
  if (!account) return 'unexisting_customer'
  const data = fromFormOutput(to, formOutput)
  const taken = clash(to, data, account)
  if (taken)
    return {
      esito: false,
      message:
        taken === 'no_unique_email'
          ? 'Un altro cliente ha già questo indirizzo e-mail.'
          : 'Un altro cliente ha già questo numero di cellulare.',
    }
  Object.assign(account, data, { consentHasExpired: false, handleExpiredConsent: false })
  return { esito: true, message: '', data: { loginInfo: signedIn(account) } }
})

/** Who has signed in from elsewhere completes her data: the customer of the token, or a new one. */
legacy('dynamic_customer_data_edit_V3.php', 'anybody', (fields, to) => {
  const { token, confirmCustomer, formOutput, additionalCustomerAttributes } = fields
  const known = token ? customerOf(token, to) : undefined
  if (token && !known) return 'unexisting_customer'
  const data = fromFormOutput(to, formOutput)
  const taken = clash(to, data, known)
  if (taken) return { esito: false, message: JSON.stringify(clashRecord(data, taken)) }
  const account = known ? Object.assign(known, data) : addSocialCustomer(to, data, additionalCustomerAttributes)
  if (confirmCustomer === '1') account.stato = undefined
  const loginInfo = signedIn(account)
  if (typeof loginInfo === 'string')
    return { esito: false, message: 'Conferma prima la tua registrazione: ti abbiamo scritto come fare.' }
  return { esito: true, message: '', data: { loginInfo } }
})

const clashRecord = ({ email, cellulare }: Partial<Account>, taken: string) =>
  taken === 'no_unique_cell'
    ? { alreadyPresentInfo: cellulare, retreiveViaSms: true }
    : { alreadyPresentInfo: email, retreiveViaSms: false }

api('POST', 'out/customer/delete', 'anybody', ({ customerToken }, to) => {
  const account = customerOf(customerToken, to)
  if (!account) throw new Refusal('Questo account non esiste più.')
  account.stato = 'eliminato'
  return { message: 'Il tuo account è stato eliminato. Ci dispiace vederti andare: la porta resta aperta.' }
})
