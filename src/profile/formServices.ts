import { sameCustomer } from '../customer/record'
import { offerRecovery } from '../customer/recovery'
import type { FormValue } from '../customer/shopForm'
import { login_fun_text, tellSaved } from '../customer/signIn'
import { ialert, unexpectedAnswer } from '../kernel/dialogs'
import { type LegacyFields, webservice, webserviceAsync } from '../kernel/legacy'
import { flag, record } from '../kernel/records'
import { l } from '../kernel/texts'
import type { Dati, RequestRecord } from '../kernel/types'
import { parseJson } from '../kernel/util'
import type { Page } from '../nav/page'
import { error_text, no_connection_text } from '../nav/pages'
import { formOutputField, timeToSend } from './customerForm'
import type { DynamicCustomerFormHandler } from './customerFormHandler'

/**
 * What the shop knows of the signed-in customer, or of the one with this token, for her form. Without it a message takes
 * the place of the page.
 */
export async function customerValues(page: Page, token?: string): Promise<FormValue[] | undefined> {
  const asked = webserviceAsync('getCustomerFormFieldsValues.php', token ? { token } : {})
  const { status, responseText } = await page.load(asked.catch((failure: RequestRecord) => failure))
  const values = parseJson<{ data?: { filledData?: FormValue[] } }>(responseText)?.data?.filledData
  // Without them the form would be empty, and saving it would take away what the shop knows.
  if (status === 200 && values && typeof values === 'object') return values
  if (status === 200) error_text(l.servizio_non_disponibile)
  else no_connection_text()
  return undefined
}

const FORBIDDEN = 'Non è possibile usare il carattere proibito "&" in nessuno dei campi'

/** Some services take no "&". Marks the field that has one, and says so. */
export function hasForbiddenSign(form: DynamicCustomerFormHandler): boolean {
  const forbidden = form.getOutput().find(({ value }) => String(value).includes('&'))
  const field = form.getFieldById(forbidden?.id)
  if (!field) return false
  form.setFieldOnErrorState(field, FORBIDDEN)
  void ialert(FORBIDDEN, { title: 'Attenzione' })
  return true
}

type Saved = { esito?: boolean; message?: string; data?: { loginInfo?: Dati } }
const readSaved = record<Saved>({ esito: flag })
/** Another account has the address or the number already. */
type Clash = { alreadyPresentInfo?: string; retreiveViaSms?: boolean }
const readClash = record<Clash>({ retreiveViaSms: flag })

/** Sends the form, and signs in with what has been saved. Whatever goes wrong, the form stays as it is. */
export async function saveCustomerForm(form: DynamicCustomerFormHandler, service: string, fields?: LegacyFields) {
  const { valid, message } = form.validateForm()
  if (!valid) return void ialert(message)
  const isStill = sameCustomer()
  const formOutput = formOutputField(form)
  const answer = await webservice(service, { ...fields, formOutput }, { timeout: timeToSend(formOutput) })
  // Somebody else may have signed in meanwhile.
  if (!isStill()) return
  const known = parseJson(answer)
  if (!known) return void unexpectedAnswer(answer)
  const saved = readSaved(known)
  if (saved.esito) {
    const text = saved.message || l.dati_salvati_correttamente
    const { loginInfo } = saved.data ?? {}
    return loginInfo ? login_fun_text(loginInfo, text) : tellSaved(text)
  }
  const { alreadyPresentInfo, retreiveViaSms } = readClash(parseJson(saved.message))
  if (alreadyPresentInfo) void offerRecovery(retreiveViaSms ? 'sms' : 'email', alreadyPresentInfo)
  else void ialert(saved.message || l.servizio_non_disponibile)
}
