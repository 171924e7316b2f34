import { readRecord } from '../customer/record'
import { login_fun } from '../customer/signIn'
import { ialert } from '../kernel/dialogs'
import { whileBlocked } from '../kernel/guard'
import { webserviceAsync } from '../kernel/legacy'
import { asItIs, flag, record, text, unlessNo } from '../kernel/records'
import { l } from '../kernel/texts'
import { openPage } from '../nav/pages'
import { shopForm } from '../profile/formDefinition'

/** What the services answer that sign in with an account of somewhere else, and the one for a card and a name. */
export const readSocialAnswer = record({
  success: unlessNo,
  message: text,
  data: record({
    customerHasToCompleteData: flag,
    customerExists: flag,
    /** Her record, or her token alone. Of somebody new what is known, and what the server wants back with her data. */
    loginInfo: record({ token: text, filledData: asItIs, additionalCustomerAttributes: asItIs }),
  }),
})

export type LoginInfo = ReturnType<typeof readSocialAnswer>['data']['loginInfo']

const COMPLETION = 'complete_unlogged_dynamic_customer_data.html'

/** Signs in, or asks first for the data that the shop needs. */
export async function socialSignIn(answer: unknown) {
  const { message, data } = readSocialAnswer(answer)
  const { customerHasToCompleteData, customerExists, loginInfo } = data
  const { token } = loginInfo
  if (!customerHasToCompleteData) await signIn(loginInfo, message || l.servizio_non_disponibile)
  else if (shopForm().fields.length) {
    const who = customerExists ? { customerToken: token } : { loginInfo }
    await openPage({ url: COMPLETION, requestObject: { ...who, confirmCustomer: 1 } })
  } else if (token) await completeContacts(token)
  else {
    // Only a form of the shop's own takes what the server wants back of somebody new.
    void ialert(l.email_non_registrata)
    await openPage({ url: 'login.html?first_tab=2', titolo: 'login' })
  }
}

const signIn = (loginInfo: LoginInfo, refusal: string) =>
  loginInfo.token ? login_fun(JSON.stringify(loginInfo)) : ialert(refusal)

/** Without a form of its own the shop asks for the contacts that it lacks. */
async function completeContacts(token: string) {
  const asked = webserviceAsync('dati_cliente_full.php', { token }, { json: true })
  const known = await whileBlocked(asked).catch(() => undefined)
  if (!known) return ialert(l.controlla_connessione)
  const loginInfo = readRecord({ ...Object(known.responseJSON), token })
  await openPage({ url: 'complete_unlogged_customer_data.html', requestObject: { loginInfo } })
}
