import { type FormValue, formFields } from '../customer/shopForm'
import { login_fun } from '../customer/signIn'
import { ialert } from '../kernel/dialogs'
import { whileBlocked } from '../kernel/guard'
import { webserviceAsync } from '../kernel/legacy'
import { flag, optional, record } from '../kernel/records'
import { l } from '../kernel/texts'
import type { Dati } from '../kernel/types'
import { openPage } from '../nav/pages'

/** What is known of somebody new, and what the server wants back with her data. */
export type NewCustomer = { filledData?: FormValue[]; additionalCustomerAttributes?: object }

/** What the services answer that sign in with an account of somewhere else. */
export type SocialAnswer = {
  success?: boolean
  message?: string
  data?: {
    customerHasToCompleteData?: boolean
    customerExists?: boolean
    loginInfo?: Partial<Dati> & NewCustomer
  } | null
}

export const readSocialAnswer = record<SocialAnswer>({
  success: flag,
  data: optional(record({ customerHasToCompleteData: flag, customerExists: flag })),
})

const COMPLETION = 'complete_unlogged_dynamic_customer_data.html'

/** Signs in, or asks first for the data that the shop needs. */
export async function socialSignIn(answer: SocialAnswer) {
  const { message, data } = readSocialAnswer(answer)
  const { customerHasToCompleteData, customerExists, loginInfo } = data ?? {}
  if (!loginInfo) await ialert(message || l.servizio_non_disponibile)
  else if (!customerHasToCompleteData) await login_fun(JSON.stringify(loginInfo))
  else if (formFields().length) {
    const who = customerExists ? { customerToken: loginInfo.token } : { loginInfo }
    await openPage({ url: COMPLETION, requestObject: { ...who, confirmCustomer: 1 } })
  } else if (loginInfo.token) await completeContacts(loginInfo.token)
  else {
    // Only a form of the shop's own takes what the server wants back of somebody new.
    void ialert(l.email_non_registrata)
    await openPage({ url: 'login.html?first_tab=2', titolo: 'login' })
  }
}

/** Without a form of its own the shop asks for the contacts that it lacks. */
async function completeContacts(token: string) {
  const asked = webserviceAsync<Partial<Dati>>('dati_cliente_full.php', { token }, { json: true })
  const known = await whileBlocked(asked).catch(() => undefined)
  if (!known) return ialert(l.controlla_connessione)
  const loginInfo = { ...known.responseJSON, token }
  await openPage({ url: 'complete_unlogged_customer_data.html', requestObject: { loginInfo } })
}
