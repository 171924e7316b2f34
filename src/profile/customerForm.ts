import { reactive, ref } from 'vue'
import { CustomFieldsType as Type, ValidationType } from '../kernel/enums'
import { data_ita, data_usa, strtotime, validEmail } from '../kernel/format'
import { flag, text as textOf } from '../kernel/records'
import { state } from '../kernel/state'
import { getComposedString, l, type TextKey } from '../kernel/texts'
import { sameId } from '../kernel/util'
import { type CustomerForm, type Field, type FormValue, type Id, readValues, shopForm } from './formDefinition'
import { asPicture } from './photoChoice'

/** Which form it is. Without one of the first three, it edits what is known already. */
export type FormMode = {
  isForRegistration: boolean
  /** Asks for what a sign-in has left open. */
  isForCompletion: boolean
  isForQuickRegistration: boolean
  /** Edits the consents, too. */
  isForConsent: boolean
}

/** Whether it offers answers in the shop's own words. */
export const isList = ({ fieldType }: Field) =>
  fieldType === Type.optionsSelect || fieldType === Type.optionsSelectByQuery

export const whyMissing = ({ mandatoryErrorText, label }: Field) =>
  mandatoryErrorText || getComposedString(l.field_is_mandatory, label)

/** A kind of field that this app does not know yet is left out; the rest of the form works. */
function isKnown({ fieldType }: Field): boolean {
  const known = Object.values<number>(Type).includes(fieldType)
  if (!known) console.warn(`DynamicCustomerFormHandler: unsupported field type: ${fieldType}`)
  return known
}

/** What the fields of a form hold, and whether that will do. */
export class CustomerFormValues {
  readonly settings: CustomerForm['settings']
  private readonly definition: Field[]
  /** The fields on this form. */
  protected readonly fields: Field[]
  /** What the boxes hold, by field id; of a picture its address, "" for none. */
  protected readonly texts = reactive<Record<string, string>>({})
  protected readonly ticks = reactive<Record<string, boolean>>({})
  private readonly filled = ref(false)
  /** The ids of the fields that the shop has an answer to. */
  private readonly known = new Set<Id>()

  constructor(private readonly mode: Partial<FormMode>) {
    const { settings, fields } = shopForm()
    this.settings = settings
    this.definition = fields
    this.fields = this.definition.filter(field => this.fieldIsToHandle(field) && isKnown(field))
    for (const field of this.fields.filter(isList)) {
      const { id, options } = field
      const chosen = options.findLast(one => one.isDefault) ?? options[0]
      this.texts[id] = chosen?.value ?? ''
    }
  }

  private isFirstFilling() {
    return !!(this.mode.isForRegistration || this.mode.isForCompletion)
  }

  private fieldIsToHandle(field: Field): boolean {
    const { isForQuickRegistration, isForCompletion, isForConsent } = this.mode
    if (isForQuickRegistration) return field.isForQuickRegistration
    if (isForCompletion && this.isPassword(field)) return false
    if (this.isFirstFilling()) return field.isForRegistration
    return field.isForEdit || (!!isForConsent && field.isForConsent)
  }

  protected fieldsWithValue() {
    return this.fields.filter(({ fieldType }) => fieldType !== Type.section)
  }

  protected isPassword({ id }: Field) {
    const { passwordFormFieldId, passwordConfirmFormFieldId } = this.settings
    return sameId(id, passwordFormFieldId) || sameId(id, passwordConfirmFormFieldId)
  }

  protected isEmail({ id, fieldValidationType }: Field) {
    return sameId(id, this.settings.emailFormFieldId) || fieldValidationType === ValidationType.isEmail
  }

  protected isPhone({ id, fieldType, fieldValidationType }: Field) {
    const isNamed = sameId(id, this.settings.phoneFormFieldId)
    return isNamed || fieldType === Type.telephone || fieldValidationType === ValidationType.phoneNumber
  }

  /** Whether the customer may no longer change it. What she has never told is open in every shop. */
  protected isFixed({ id, isEditable }: Field) {
    return !isEditable && !this.isFirstFilling() && this.known.has(id)
  }

  getFieldById(id?: Id | null): Field | undefined {
    return this.definition.find(field => sameId(field.id, id))
  }

  /** The same, if it is on this form. */
  getOwnField(id: Id): Field | undefined {
    return this.fields.find(field => sameId(field.id, id))
  }

  /** As in the output; null when the shop has defined no such field. */
  getFieldValueById(id?: Id | null): string | boolean | null {
    const field = this.getFieldById(id)
    return field ? this.getFieldValueByType(field) : null
  }

  private getFieldValueByType(field: Field): string | boolean | null {
    const { id, fieldType } = field
    const typed = this.texts[id] ?? ''
    // The sign-in sends a password as it was typed.
    const text = this.isPassword(field) ? typed : typed.trim()
    if (fieldType === Type.boolean) return !!this.ticks[id]
    if (fieldType === Type.date) return text ? data_usa(text) : null
    return fieldType === Type.image ? encodeURIComponent(text) : text
  }

  getOutput(): FormValue[] {
    return this.fieldsWithValue().map(field => ({ id: field.id, value: this.getFieldValueByType(field) }))
  }

  /** Takes the pictures away. */
  fillDefault() {
    for (const { id, fieldType } of this.fields) if (fieldType === Type.image) this.texts[id] = ''
  }

  /** Whether it holds what the shop knows of the customer. */
  get isFilled() {
    return this.filled.value
  }

  /** Takes the values as services write them. */
  fill(values: unknown) {
    this.filled.value = true
    const byId = new Map(readValues(values).map(({ id, value }) => [String(id), value]))
    for (const field of this.fieldsWithValue()) {
      const { id, fieldType } = field
      if (!byId.has(String(id))) continue
      const value = byId.get(String(id))
      const text = textOf(value)
      if (fieldType === Type.boolean) this.ticks[id] = flag(value)
      else if (fieldType === Type.image) this.texts[id] = text && asPicture(text)
      // Databases write no date as 0000-00-00.
      else if (fieldType === Type.date) this.texts[id] = /[1-9]/.test(text) ? data_ita(text) : ''
      // A choice that is no longer offered is the shop's all the same, until she makes another one.
      else this.texts[id] = text
      if (this.getFieldValueByType(field)) this.known.add(id)
      else this.known.delete(id)
    }
  }

  /** Answers why the field is wrong. What the customer cannot change never is, or she could not send anything. */
  protected validateField(field: Field): string | undefined {
    if (!this.canBeFilled(field)) return undefined
    const value = this.getFieldValueByType(field)
    const isShown = !isList(field) || field.options.some(one => one.value === value)
    if (!value || !isShown) return field.isMandatory ? whyMissing(field) : undefined
    const check = CHECKS[field.fieldValidationType]
    const isValid = check?.passes(String(value), field.fieldValidationParam, this.password()) ?? true
    return isValid ? undefined : getComposedString(l[check.problem ?? 'field_is_not_valid'], field.label)
  }

  private canBeFilled(field: Field): boolean {
    // A browser takes no photos.
    if (field.fieldType === Type.image && state.EMULATORE) return false
    if (isList(field) && !field.options.some(({ value }) => value)) return false
    return !this.isFixed(field)
  }

  /** None when the form does not ask for it. */
  private password() {
    const field = this.getOwnField(this.settings.passwordFormFieldId)
    return field && this.texts[field.id]
  }
}

type Check = { passes(text: string, length: number, password?: string): boolean; problem?: TextKey }

/** A shop that wants a length and does not say which accepts all. */
const CHECKS: Record<number, Check> = {
  [ValidationType.isEmail]: { passes: validEmail, problem: 'field_is_not_a_valid_email' },
  [ValidationType.minimumLength]: { passes: (text, length) => !length || text.length >= length },
  [ValidationType.exactLength]: { passes: (text, length) => !length || text.length === length },
  [ValidationType.maximumLength]: { passes: (text, length) => !length || text.length <= length },
  [ValidationType.passwordIsValid]: { passes: text => text.length >= 6, problem: 'password_length_invalid' },
  [ValidationType.passwordsAreTheSame]: {
    passes: (text, _, password) => password === undefined || text === password,
    problem: 'passwords_are_different',
  },
  [ValidationType.birthDateIsValid]: { passes: isPlausibleBirthday },
  [ValidationType.phoneNumber]: { passes: text => /^\+?[\d\s]+$/.test(text) },
}

const YEAR = 365 * 86_400

/** `date` is year-month-day. */
function isPlausibleBirthday(date: string): boolean {
  const [year, month, day] = date.split('-').map(Number)
  const age = (strtotime() - strtotime(new Date(year, month - 1, day))) / YEAR
  return age >= 6 && age <= 99
}

/** The value of the query field `formOutput`. The transport encodes it, once: its pictures are plain data addresses. */
export function formOutputField(form: CustomerFormValues): string {
  const isPicture = ({ id }: FormValue) => form.getFieldById(id)?.fieldType === Type.image
  return JSON.stringify(
    form.getOutput().map(one => (isPicture(one) ? { ...one, value: decodeURIComponent(String(one.value)) } : one)),
  )
}

/** Photos take their time on a slow connection. */
export const timeToSend = (formOutput: string) => 15_000 + formOutput.length / 20
