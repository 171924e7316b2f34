import { sameCustomer } from '../customer/record'
import { offerRecovery } from '../customer/recovery'
import type { FormValue } from '../customer/shopForm'
import { login_fun_text, tellSaved } from '../customer/signIn'
import { ialert, unexpectedAnswer } from '../kernel/dialogs'
import { type LegacyFields, webservice, webserviceAsync } from '../kernel/legacy'
import { flag, record } from '../kernel/records'
import { l } from '../kernel/texts'
import type { Dati } from '../kernel/types'
import { exception, parseJson } from '../kernel/util'
import type { Page } from '../nav/page'
import { formOutputField, timeToSend } from './customerForm'
import type { DynamicCustomerFormHandler } from './customerFormHandler'

/** What the shop knows of the signed-in customer, or of the one with this token, for her form. */
export async function customerValues(page: Page, token?: string): Promise<FormValue[]> {
  const asked = webserviceAsync('getCustomerFormFieldsValues.php', token ? { token } : {})
  const { responseText } = await page.load(asked)
  const values = parseJson<{ data?: { filledData?: FormValue[] } }>(responseText)?.data?.filledData
  // Without them the form would be empty, and saving it would take away what the shop knows.
  if (!values || typeof values !== 'object') throw exception()
  return values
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
