import { ialert } from '../kernel/dialogs'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { asItIs, optional, record } from '../kernel/records'
import { exception, parseJson } from '../kernel/util'
import type { Page } from '../nav/page'
import type { saveForm } from './changes'
import { formOutputField, isList } from './customerForm'
import type { DynamicCustomerFormHandler } from './customerFormHandler'

const readAnswer = record({ data: optional(record({ filledData: asItIs })) })

/** What the shop knows of the signed-in customer, or of the one with this token, for her form. */
export async function customerValues(page: Page, token?: string): Promise<unknown> {
  const asked = webserviceAsync('getCustomerFormFieldsValues.php', token ? { token } : {})
  const { responseText } = await page.load(asked)
  const { data } = readAnswer(parseJson(responseText))
  // Without an answer the form would be empty, and saving it would take away what the shop knows.
  if (!data) throw exception()
  return data.filledData
}

const FORBIDDEN = 'Non è possibile usare il carattere proibito "&" in nessuno dei campi'

/** Some services take no "&" from a customer. Marks the field that has one, and says so. */
export function hasForbiddenSign(form: DynamicCustomerFormHandler): boolean {
  const field = form
    .getOutput()
    .filter(({ value }) => String(value).includes('&'))
    .map(({ id }) => form.getFieldById(id))
    .find(one => one && !isList(one))
  if (!field) return false
  form.setFieldOnErrorState(field, FORBIDDEN)
  void ialert(FORBIDDEN, { title: 'Attenzione' })
  return true
}

/** Sends the form. Whatever goes wrong, it stays as it is. */
export async function saveCustomerForm(form: DynamicCustomerFormHandler, save: typeof saveForm, more?: LegacyFields) {
  const { valid, message } = form.validateForm()
  if (!valid) return void ialert(message)
  await save({ formOutput: formOutputField(form), more })
}
