import { CustomFieldsType as Type } from '../../src/kernel/enums'
import { data_ita, data_usa } from '../../src/kernel/format'
import { storedJson } from '../../src/kernel/util'
import type { FormValue } from '../../src/profile/formDefinition'
import { picture } from '../server/pictures'
import type { Instance } from '../server/registry'
import { keepPicture, uploads } from '../server/uploads'
import { customerForm, type FormField } from '../shop/customerForm'
import type { Account } from './accounts'

const { passwordFormFieldId, passwordConfirmFormFieldId } = customerForm.settings
const fields = customerForm.fields.filter(
  ({ id, fieldType }) => fieldType !== Type.section && id !== passwordConfirmFormFieldId,
)

/** The form calls the consents otherwise than the account does. */
const CONSENTS: Partial<Record<string, string>> = {
  autorizzazione_dati_personali: 'consenso_privacy',
  autorizzazione_newsletter: 'consenso_newsletter',
  autorizzazione_rivendi_dati: 'consenso_trasferimento',
}

/** Where an account has the value of a field. What only this shop asks lies beside what all accounts have. */
const keyOf = ({ id, customerTableField: name }: FormField) => (name ? (CONSENTS[name] ?? name) : `campo_${id}`)

const NO_DATE = '00/00/0000'

function toAccount(to: Instance, { fieldType }: FormField, value: unknown) {
  if (fieldType === Type.boolean) return Number(value)
  if (fieldType === Type.image) return keepPicture(to)(String(value ?? ''))
  if (fieldType !== Type.date) return String(value ?? '')
  const date = String(value ?? '').replace(/\b\d\b/g, '0$&')
  return date ? data_ita(date) : NO_DATE
}

function toForm(to: Instance, { fieldType }: FormField, value: unknown) {
  if (fieldType === Type.boolean) return !!value
  if (fieldType === Type.image) return photoData(to, String(value ?? ''))
  if (fieldType !== Type.date) return value ?? ''
  return value && value !== NO_DATE ? data_usa(String(value)) : null
}

/** The form takes no address of a picture, only the picture itself. */
function photoData(to: Instance, address: string): string {
  const name = address.split('/').at(-1) ?? ''
  const bytes = uploads(to).get(name) ?? (name ? picture(name) : undefined)
  const type = name.endsWith('.png') ? 'png' : 'jpeg'
  return bytes ? `data:image/${type};base64,${Buffer.from(bytes).toString('base64')}` : ''
}

/** What an account gets from a filled form: nothing of the fields that were not on it. */
export function fromFormOutput(to: Instance, text = ''): Partial<Account> {
  const sent = storedJson<FormValue[]>(text)
  const values = new Map((Array.isArray(sent) ? sent : []).map(one => [String(Object(one).id), Object(one).value]))
  const filled = fields.filter(({ id }) => values.has(String(id)))
  const data: Partial<Account> = Object.fromEntries(
    filled.map(field => [keyOf(field), toAccount(to, field, values.get(String(field.id)))]),
  )
  // The app fetches a photo again when this has changed.
  return data.foto === undefined ? data : { ...data, ultima_modifica_foto: data.foto && String(Date.now()) }
}

/** What the form shows of an account. No password ever leaves. */
export function filledData(account: Partial<Account>, to: Instance): FormValue[] {
  const record: Partial<Record<string, unknown>> = account
  return (
    fields
      .filter(({ id }) => id !== passwordFormFieldId)
      // What nobody has asked her yet starts as the form has it.
      .filter(field => field.customerTableField || keyOf(field) in record)
      .map(field => ({ id: field.id, value: toForm(to, field, record[keyOf(field)]) }))
  )
}
