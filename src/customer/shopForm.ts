import { state } from '../kernel/state'
import { option } from '../kernel/texts'
import { isYes } from '../kernel/util'

export type Id = string | number
type Flag = boolean | number | string | null
/** Some servers send a list as a record with its positions as keys. */
export type List<T> = T[] | Record<string, T>

/** A field as the shop has defined it. */
export type FormField = {
  id: Id
  fieldType: number
  /** Markup. */
  label: string
  isMandatory?: Flag
  mandatoryErrorText?: string | null
  fieldValidationType?: number | string | null
  fieldValidationParam?: number | string | null
  /** After the first filling. */
  isEditable?: Flag
  isForRegistration?: Flag
  isForEdit?: Flag
  isForConsent?: Flag
  isForQuickRegistration?: Flag
  options?: List<{ value: string | number | null; description: string; isDefault?: Flag }> | null
  /** What the field stands for in the customer's record. */
  customerTableField?: string | null
}

export type CustomerForm = {
  fields: List<FormField>
  settings: Partial<
    Record<'passwordFormFieldId' | 'passwordConfirmFormFieldId' | 'phoneFormFieldId' | 'emailFormFieldId', Id | null>
  >
}

export const listed = <T>(list?: List<T> | null): T[] => Object.values(list ?? {}).filter(one => !!one)

export type FormValue = { id: Id; value: unknown }

/** Whether the shop asks its customers by a form of its own. */
export const hasCustomerForm = () => isYes(option('useDynamicCustomerForm'))

export const shopForm = () => state.GRUPPO?.opzioni.customerForm as Partial<CustomerForm> | undefined

export const formFields = () => listed(shopForm()?.fields)

/** Whether customers can renew their consents, which only a form of the shop's own asks for. */
export const hasConsentForm = () => hasCustomerForm() && formFields().some(({ isForConsent }) => isYes(isForConsent))
