/*
 * Gives the customer form its values, saves what comes back, and closes accounts. Both ways of
 * saving decode formOutput, ask clash before they write, and build loginInfo from the account
 * after the write, so the app gets the new data back. They differ in whose account it is: one has
 * a signed-in customer, the other works it out from a token or adds somebody new.
 */
import { api, legacy } from '../../service'
import { type Account, clash, customerOf, signedIn } from '../accounts'
import { filledData, fromFormOutput } from '../customerForm'
import { addSocialCustomer } from '../social'

const GONE = 'unexisting_customer'

legacy(
  'getCustomerFormFieldsValues.php',
  'customer',
  (_, to, who) => ({ data: { filledData: filledData(who, to) } }),
  GONE,
)

legacy(
  'dynamic_customer_data_edit.php',
  'customer',
  ({ formOutput }, to, who) => {
    const data = fromFormOutput(to, formOutput)
    const taken = clash(to, data, who)
    if (taken)
      return {
        esito: false,
        message:
          taken === 'no_unique_email'
            ? 'Un altro cliente ha già questo indirizzo e-mail.'
            : 'Un altro cliente ha già questo numero di cellulare.',
      }
    // The two flags come after data, so saving the form ends the state of expired consent whatever
    // data holds.
    Object.assign(who, data, { consentHasExpired: false, handleExpiredConsent: false })
    return { esito: true, message: '', data: { loginInfo: signedIn(who) } }
  },
  GONE,
)

/** Who has signed in from elsewhere completes her data: the customer of the token, or a new one. */
legacy('dynamic_customer_data_edit_V3.php', 'anybody', (fields, to) => {
  const { token, formOutput, additionalCustomerAttributes } = fields
  const known = token ? customerOf(token, to) : undefined
  // A token that names nobody stops here; going on would add a new account for it.
  if (token && !known) return GONE
  const data = fromFormOutput(to, formOutput)
  const taken = clash(to, data, known)
  if (taken) return { esito: false, message: JSON.stringify(clashRecord(data, taken)) }
  const account = known ? Object.assign(known, data) : addSocialCustomer(to, data, additionalCustomerAttributes)
  // Three results are told apart below: nothing when there is no account, a string when the
  // registration still has to be confirmed, and otherwise the record.
  const loginInfo = account && signedIn(account)
  if (!loginInfo) return { esito: false, message: 'Non sappiamo più chi sei: accedi di nuovo.' }
  if (typeof loginInfo === 'string')
    return { esito: false, message: 'Conferma prima la tua registrazione: ti abbiamo scritto come fare.' }
  return { esito: true, message: '', data: { loginInfo } }
})

/**
 * Names the value that is already in use: 'no_unique_cell' with the number 333 gives
 * alreadyPresentInfo '333' and retreiveViaSms true. Any other clash is answered with the e-mail
 * address.
 */
const clashRecord = ({ email, cellulare }: Partial<Account>, taken: string) =>
  taken === 'no_unique_cell'
    ? { alreadyPresentInfo: cellulare, retreiveViaSms: true }
    : { alreadyPresentInfo: email, retreiveViaSms: false }

// The account is only marked and stays in the list, so code that searches accounts has to pass
// over 'eliminato' itself.
api('POST', 'out/customer/delete', 'customer', (_fields, _to, who) => {
  who.stato = 'eliminato'
  return { message: 'Il tuo account è stato eliminato. Ci dispiace vederti andare: la porta resta aperta.' }
})
