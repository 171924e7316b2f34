import { amount, asItIs, flag, id, type Known, list, record, text, words } from '../kernel/records'
import { state } from '../kernel/state'

/** Flags say on which forms it is; label and message are markup. */
const readField = record({
  id,
  fieldType: amount,
  label: text,
  isMandatory: flag,
  mandatoryErrorText: text,
  fieldValidationType: amount,
  fieldValidationParam: amount,
  /** After the first filling. */
  isEditable: flag,
  isForRegistration: flag,
  isForEdit: flag,
  isForConsent: flag,
  isForQuickRegistration: flag,
  options: list(record({ value: text, description: words, isDefault: flag })),
  /** What the field stands for in the customer's record. */
  customerTableField: text,
})

const readForm = record({
  fields: list(readField),
  settings: record({
    passwordFormFieldId: id,
    passwordConfirmFormFieldId: id,
    phoneFormFieldId: id,
    emailFormFieldId: id,
  }),
})

/** A field as the shop has defined it. */
export type Field = Known<typeof readField>
export type CustomerForm = Known<typeof readForm>
export type Id = Field['id']

export const readValues = list(record({ id, value: asItIs }))
export type FormValue = Known<typeof readValues>[number]

/** How the shop has defined its form. */
export const shopForm = (): CustomerForm => readForm(state.GRUPPO?.opzioni.customerForm)
