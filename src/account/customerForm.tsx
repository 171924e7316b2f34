/*
 * Turns the shop's field definitions into a form that can be drawn, filled, checked and read out.
 * The constructor copies the definition and picks the fields for the occasion; `fill` puts in
 * known values, `buildForm` draws, `validateForm` checks and `getOutput` gives an id and a value
 * for each field. They meet in three reactive records by field id, `texts`, `ticks` and
 * `problems`, so a change there shows on the page. Bringing a wrong field into view needs the
 * element that the drawing leaves in `mainNode`; without it, that step does nothing.
 */
import { type InputHTMLAttributes, markRaw, reactive, type VNodeChild } from 'vue'
import { CustomFieldsType, ValidationType } from '../kernel/enums'
import { env } from '../kernel/env'
import { data_ita, data_usa, strtotime, validEmail } from '../kernel/format'
import { Markup, plainText } from '../kernel/markup'
import { state } from '../kernel/state'
import { getComposedString, l, option } from '../kernel/texts'
import { deepClone } from '../kernel/util'
import { wantsNoMotion } from '../nav/scroll'
import { field as tied } from '../nav/view'
import { birthDateMask } from './birthDate'
import { asPicture, choosePhoto } from './photoChoice'

type Id = string | number
type Flag = boolean | number | string | null

/** A field as the shop has defined it. */
export type FormField = {
  id: Id
  fieldType: number
  /** Markup. */
  label: string
  isMandatory?: Flag
  mandatoryErrorText?: string | null
  fieldValidationType?: number | null
  /**
   * Read as a number by the three length checks; the other checks do not use it.
   */
  fieldValidationParam?: number | string | null
  /** After the first filling. */
  isEditable?: Flag
  isForRegistration?: Flag
  isForEdit?: Flag
  isForConsent?: Flag
  isForQuickRegistration?: Flag
  options?: { value: string | number; description: string; isDefault?: Flag }[] | null
  /** What the field stands for in the customer's record. */
  customerTableField?: string | null
}

export type CustomerForm = {
  /**
   * The fields may come as a list or as an object by key; the constructor makes a list of either.
   */
  fields: FormField[] | Record<string, FormField>
  /**
   * The ids of fields with a part of their own. Passwords are recognised by these ids, not by
   * their type.
   */
  settings: Partial<
    Record<'passwordFormFieldId' | 'passwordConfirmFormFieldId' | 'phoneFormFieldId' | 'emailFormFieldId', Id | null>
  >
}

export type FormValue = { id: Id; value: unknown }

/** Without one of the first three, the form edits what is known already. */
export type FormConfig = {
  isForRegistration: boolean
  /** Asks for what a sign-in has left open. */
  isForCompletion: boolean
  isForQuickRegistration: boolean
  /** Edits the consents, too. */
  isForConsent: boolean
  inputClassName: string
  additionalLabelClass: string
}

const CONSENTS = ['autorizzazione_dati_personali', 'autorizzazione_newsletter', 'autorizzazione_rivendi_dati']

const NAME = { autocapitalize: 'words', spellcheck: false }
/** What the device can fill in by itself, and how it is typed. */
const KNOWN: Partial<Record<string, InputHTMLAttributes>> = {
  nome: { ...NAME, autocomplete: 'given-name' },
  cognome: { ...NAME, autocomplete: 'family-name' },
  indirizzo: { ...NAME, autocomplete: 'address-line1' },
  citta: { ...NAME, autocomplete: 'address-level2' },
  cap: { inputmode: 'numeric', autocomplete: 'postal-code' },
}

/**
 * The seconds of 365 days, 31,536,000; leap days are not counted.
 */
const YEAR = 365 * 86_400

/**
 * What `Number` turns into 1 counts as yes: 1, "1" and true do, while 0, "0", null and a missing
 * flag do not.
 */
const isSet = (flag?: Flag) => Number(flag) === 1
/**
 * Ids are compared as text, so 7 and "7" are the same. A missing id becomes an empty text and
 * matches no field with a real one.
 */
const isSame = (one: Id, other?: Id | null) => String(one) === String(other ?? '')

/** Whether the shop asks its customers by a form of its own. */
export const hasCustomerForm = () => !['', '0', 'false'].includes(option('useDynamicCustomerForm'))

/** The form for a customer's data, as the shop defines it field by field. */
export class DynamicCustomerFormHandler {
  readonly noFotoUrl = `${env.WEBSERVICE_ROOT}user-shape.png`
  readonly config: FormConfig
  /** A copy: the shop may change its form while the customer fills it in. */
  readonly formStructure: CustomerForm
  /**
   * All fields that the shop has defined, so that `getFieldById` also finds those that are not on
   * this form.
   */
  private readonly definition: FormField[]
  /** The fields on this form. */
  private readonly fields: FormField[]
  private mainNode: Element | null = null
  /** What the boxes hold, by field id; of a picture its address, "" for none. */
  private readonly texts = reactive<Record<string, string>>({})
  /**
   * A box that was never touched has no entry and counts as not ticked.
   */
  private readonly ticks = reactive<Record<string, boolean>>({})
  /** Why a field is marked as wrong. */
  private readonly problems = reactive<Record<string, string>>({})

  constructor(config: Partial<FormConfig> = {}) {
    this.config = {
      isForRegistration: false,
      isForCompletion: false,
      isForQuickRegistration: false,
      isForConsent: false,
      inputClassName: 'material',
      additionalLabelClass: '',
      ...config,
    }
    const form = deepClone(state.GRUPPO?.opzioni.customerForm) as Partial<CustomerForm> | undefined
    // Without a definition the list is empty: nothing is drawn, and `validateForm` finds nothing
    // wrong.
    this.formStructure = { fields: form?.fields ?? [], settings: form?.settings ?? {} }
    this.definition = Object.values(this.formStructure.fields)
    this.fields = this.definition.filter(field => this.fieldIsToHandle(field) && isDrawn(field))
    for (const { id, options } of this.fields) {
      // Of several defaults the last one wins; without any, the first option is taken, so that the
      // value agrees with a list that has its first entry chosen. A field without options starts
      // empty.
      const chosen = options?.findLast(one => isSet(one.isDefault)) ?? options?.[0]
      this.texts[id] = String(chosen?.value ?? '')
    }
    // Keeps Vue from wrapping the handler in a proxy when a page holds it in reactive state. The
    // three records are reactive by themselves.
    markRaw(this)
  }

  isFirstFilling() {
    return this.config.isForRegistration || this.config.isForCompletion
  }

  /**
   * The first case that fits decides. Quick registration goes by its own flag alone, and a
   * completion leaves the passwords out even if they are marked for registration. Only when
   * editing do the flags for edit and, if wanted, for consent count.
   */
  fieldIsToHandle(field: FormField): boolean {
    const { isForQuickRegistration, isForCompletion, isForConsent } = this.config
    if (isForQuickRegistration) return isSet(field.isForQuickRegistration)
    if (isForCompletion && this.isPassword(field)) return false
    if (this.isFirstFilling()) return isSet(field.isForRegistration)
    return isSet(field.isForEdit) || (isForConsent && isSet(field.isForConsent))
  }

  /**
   * Sections are mere headings, with nothing to fill, check or send.
   */
  private fieldsWithValue() {
    return this.fields.filter(field => field.fieldType !== CustomFieldsType.section)
  }

  private isPassword({ id }: FormField) {
    const { passwordFormFieldId, passwordConfirmFormFieldId } = this.formStructure.settings
    return isSame(id, passwordFormFieldId) || isSame(id, passwordConfirmFormFieldId)
  }

  /**
   * A field that is not editable still takes input at the first filling; afterwards it is drawn
   * disabled.
   */
  private isFixed({ isEditable }: FormField) {
    return !isSet(isEditable) && !this.isFirstFilling()
  }

  getFieldById(id?: Id | null): FormField | undefined {
    return this.definition.find(field => isSame(field.id, id))
  }

  /** As in the output; null when the shop has defined no such field. */
  getFieldValueById(id?: Id | null): unknown {
    // A field that is defined but not on this form gives the value of an empty one: "" for a text,
    // null for a date, false for a box.
    const field = this.getFieldById(id)
    return field ? this.getFieldValueByType(field) : null
  }

  /**
   * The checks and the output both read values through here, so what is checked is what is sent. A
   * date is turned from the way it is shown into year-month-day, and an empty one becomes null.
   */
  private getFieldValueByType(field: FormField): string | boolean | null {
    const { id, fieldType } = field
    const typed = this.texts[id] ?? ''
    // The sign-in sends a password as it was typed.
    const text = this.isPassword(field) ? typed : typed.trim()
    if (fieldType === CustomFieldsType.boolean) return !!this.ticks[id]
    if (fieldType === CustomFieldsType.date) return text ? data_usa(text) : null
    // The encoding of a picture is taken off again in `formOutputField`, whose transport does its
    // own.
    return fieldType === CustomFieldsType.image ? encodeURIComponent(text) : text
  }

  getOutput(): FormValue[] {
    // Empty fields are listed as well, in the order of the definition.
    return this.fieldsWithValue().map(field => ({ id: field.id, value: this.getFieldValueByType(field) }))
  }

  /** Takes the pictures away. */
  fillDefault() {
    for (const { id, fieldType } of this.fields) if (fieldType === CustomFieldsType.image) this.texts[id] = ''
  }

  /**
   * Touches only fields of this form that are named in `values`. When an id comes twice, the later
   * entry wins, as it overwrites the first in the map.
   */
  fill(values: FormValue[]) {
    const byId = new Map(values.map(({ id, value }) => [String(id), value]))
    for (const field of this.fieldsWithValue()) {
      const { id, fieldType, options } = field
      // A field that was not given keeps what it has, such as its default; one that was given as
      // null goes on with an empty text.
      if (!byId.has(String(id))) continue
      const value = byId.get(String(id))
      const text = String(value ?? '')
      if (fieldType === CustomFieldsType.boolean) this.ticks[id] = !!value
      else if (fieldType === CustomFieldsType.image) this.texts[id] = text && asPicture(text)
      else if (fieldType === CustomFieldsType.date) this.texts[id] = data_ita(text)
      else this.texts[id] = !options || options.some(one => String(one.value) === text) ? text : ''
    }
  }

  /** Stops at the first field that is wrong, marks it and brings it into view. */
  validateForm(): { valid: boolean; message?: string } {
    // Fields before the wrong one lose their marks as they pass; those after it are not looked at
    // and keep theirs.
    for (const field of this.fieldsWithValue()) {
      const message = this.validateField(field)
      if (message === undefined) this.removeFieldFromErrorState(field)
      else {
        this.setFieldOnErrorState(field)
        return { valid: false, message }
      }
    }
    return { valid: true }
  }

  /** Answers why the field is wrong. */
  private validateField(field: FormField): string | undefined {
    const value = this.getFieldValueByType(field)
    // A browser takes no photos: there, none can be asked for.
    const canBeFilled = field.fieldType !== CustomFieldsType.image || !state.EMULATORE
    // An empty text, a null date and a box without a tick all end here and never reach the checks
    // below. An optional phone number may thus stay empty, while a mandatory consent has to be
    // ticked.
    if (!value)
      return isSet(field.isMandatory) && canBeFilled
        ? field.mandatoryErrorText || getComposedString(l.field_is_mandatory, field.label)
        : undefined
    const text = String(value)
    // With a parameter of 5, a text of 4 characters passes the maximum and fails both the minimum
    // and the exact length.
    const length = Number(field.fieldValidationParam)
    const check = (isValid: boolean, message = l.field_is_not_valid) =>
      isValid ? undefined : getComposedString(message, field.label)
    // A type that has no case here adds no check, and the field counts as valid.
    switch (Number(field.fieldValidationType)) {
      case ValidationType.isEmail:
        return check(validEmail(text), l.field_is_not_a_valid_email)
      case ValidationType.minimumLength:
        return check(text.length >= length)
      case ValidationType.exactLength:
        return check(text.length === length)
      case ValidationType.maximumLength:
        return check(text.length <= length)
      case ValidationType.passwordIsValid:
        // The limit is 6 here, whatever the parameter of the field says.
        return check(text.length >= 6, l.password_length_invalid)
      case ValidationType.passwordsAreTheSame:
        return check(this.validatePasswordConfirm(text), l.passwords_are_different)
      case ValidationType.birthDateIsValid:
        return check(validateBirthday(text))
      case ValidationType.phoneNumber:
        // Digits and blanks, with one plus allowed in front: "+12 345" passes, "12-345" does not.
        return check(/^\+?[\d\s]+$/.test(text))
    }
    return undefined
  }

  /** A form without a password has none to repeat. */
  private validatePasswordConfirm(text: string) {
    // Looks among the fields on this form, not in the whole definition, so a password that is not
    // shown is not compared.
    const password = this.fields.find(({ id }) => isSame(id, this.formStructure.settings.passwordFormFieldId))
    return !password || text === this.getFieldValueByType(password)
  }

  setFieldOnErrorState(field: FormField) {
    // The reason is worked out again here, so a caller only has to name the field.
    this.problems[field.id] = this.validateField(field) ?? ''
    // An id may hold characters that mean something in a selector, hence the escaping.
    const find = (id: string) => this.mainNode?.querySelector<HTMLElement>(`#${CSS.escape(id)}`)
    find(getFieldWrapperId(field))?.scrollIntoView({
      block: 'center',
      behavior: wantsNoMotion() ? 'instant' : 'smooth',
    })
    // For a picture this finds the image, which takes no focus itself, so the button around it
    // gets it. The focus must not scroll, or it would disturb the movement started above.
    const input = find(getFieldElementId(field))
    ;(input?.closest('button') ?? input)?.focus({ preventScroll: true })
  }

  removeFieldFromErrorState({ id }: FormField) {
    // The key itself has to go: a field is drawn as wrong while it has an entry, even an empty
    // one.
    delete this.problems[id]
  }

  /** Draws the form; a page calls it in its `content()`. */
  buildForm(): VNodeChild {
    // The box that ticks all comes only with two consents or more; beside a single one it would do
    // the same work twice.
    const consents = this.fields.filter(field => CONSENTS.includes(field.customerTableField ?? ''))
    return (
      <div
        class="dynamic-customer-form-main"
        ref={element => {
          // Vue passes null here when the form leaves the page, so no removed element is kept.
          this.mainNode = element as Element | null
        }}
      >
        {this.fields.map(field => this.createNewField(field, consents.length > 1))}
        {consents.length > 1 && this.addCheckboxAllFlag()}
      </div>
    )
  }

  private createNewField(field: FormField, hasCheckAll: boolean): VNodeChild {
    const { id, fieldType, label } = field
    if (fieldType === CustomFieldsType.section)
      return (
        <h3 key={id} id={getFieldWrapperId(field)} class="dynamic-customer-form-section">
          <Markup tag="span" text={label} />
        </h3>
      )
    const isWrong = id in this.problems
    const isBox = fieldType === CustomFieldsType.boolean
    // Touching or typing takes the mark away at once; whether the field is right is judged only at
    // the next check.
    const clear = () => this.removeFieldFromErrorState(field)
    return (
      <div
        key={id}
        id={getFieldWrapperId(field)}
        class={['dynamic-customer-form-item', { field: !isBox, 'dynamic-customer-form-item-error': isWrong }]}
        onPointerup={clear}
        onInput={clear}
      >
        {isBox ? this.createBooleanField(field, hasCheckAll) : [this.createLabel(field), this.createInput(field)]}
        {isWrong && (
          <Markup {...{ id: `${getFieldElementId(field)}-problem` }} class="problem" text={this.problems[id]} />
        )}
      </div>
    )
  }

  private createLabel(field: FormField) {
    // For a picture the id belongs to an image inside a button, so the label is tied to nothing.
    return (
      <label
        for={field.fieldType === CustomFieldsType.image ? undefined : getFieldElementId(field)}
        class={this.config.additionalLabelClass}
      >
        {isSet(field.isMandatory) && '* '}
        <Markup tag="span" text={field.label} />
      </label>
    )
  }

  /** What all inputs have in common. */
  private attributes(field: FormField) {
    const id = getFieldElementId(field)
    const isWrong = field.id in this.problems
    // The description is named only while the problem is drawn, and its id must match the one that
    // `createNewField` gives to that text.
    return {
      id,
      disabled: this.isFixed(field),
      'aria-required': isSet(field.isMandatory),
      'aria-invalid': isWrong,
      'aria-describedby': isWrong ? `${id}-problem` : undefined,
    }
  }

  private createInput(field: FormField) {
    switch (field.fieldType) {
      case CustomFieldsType.optionsSelect:
      case CustomFieldsType.optionsSelectByQuery:
        return this.createOptionsField(field)
      case CustomFieldsType.date:
        return this.createDateField(field)
      case CustomFieldsType.image:
        return this.createImageField(field)
      // Types without a case of their own, such as a telephone, get a text box too; `keyboard`
      // tells them apart.
      default:
        return this.createTextField(field)
    }
  }

  private createTextField(field: FormField) {
    return (
      <input
        class={this.config.inputClassName}
        {...this.keyboard(field)}
        {...this.attributes(field)}
        {...tied(this.texts, String(field.id))}
      />
    )
  }

  private keyboard(field: FormField): InputHTMLAttributes {
    const { id, fieldType, fieldValidationType, customerTableField } = field
    // The first match wins. The password stands first, so its text is hidden whatever type or
    // check the field has.
    if (this.isPassword(field)) return { type: 'password', autocomplete: 'new-password' }
    if (fieldType === CustomFieldsType.telephone) return { type: 'tel', autocomplete: 'tel' }
    const isEmail = Number(fieldValidationType) === ValidationType.isEmail
    if (isEmail || isSame(id, this.formStructure.settings.emailFormFieldId))
      return { type: 'email', autocomplete: 'email', autocapitalize: 'off', spellcheck: false }
    return { type: 'text', ...KNOWN[customerTableField ?? ''] }
  }

  private createOptionsField(field: FormField) {
    return (
      <select class={this.config.inputClassName} {...this.attributes(field)} {...tied(this.texts, String(field.id))}>
        {field.options?.map(({ value, description }) => (
          <option value={value}>{plainText(description)}</option>
        ))}
      </select>
    )
  }

  private createDateField(field: FormField) {
    const open = async () => {
      const date = await birthDateMask(plainText(field.label))
      // Undefined means that no date was chosen, and the old one stays.
      if (date !== undefined) this.texts[field.id] = date
    }
    return (
      <div class="date">
        <input
          type="text"
          class={this.config.inputClassName}
          readonly
          aria-haspopup="dialog"
          value={this.texts[field.id]}
          onClick={open}
          onKeydown={event => {
            // The box is read-only, so a click or one of these keys opens the dialog. Others, such
            // as Tab, keep their usual effect.
            if (![' ', 'Enter', 'ArrowDown'].includes(event.key)) return
            // Otherwise Enter could also send a form around the box, and a blank could scroll the
            // page.
            event.preventDefault()
            event.stopPropagation()
            void open()
          }}
          {...this.attributes(field)}
        />
        <i class="fa fa-calendar" />
      </div>
    )
  }

  private createImageField(field: FormField) {
    // The id goes to the image, the other attributes to the button. `disabled` is taken out
    // because the button has a second reason for it, the lack of photos in a browser.
    const { id, disabled, ...attributes } = this.attributes(field)
    const canChange = !disabled && !state.EMULATORE
    return (
      <button
        type="button"
        class="picture"
        disabled={!canChange}
        {...attributes}
        onClick={() => this.editImageField(field)}
      >
        <img id={id} src={this.texts[field.id] || this.noFotoUrl} alt={plainText(field.label)} />
        {canChange && <i class="fa fa-camera" />}
      </button>
    )
  }

  private async editImageField({ id }: FormField) {
    const photo = await choosePhoto({ third: 'elimina_foto' })
    // An empty string takes the picture away and brings back the placeholder; undefined changes
    // nothing.
    if (photo !== undefined) this.texts[id] = photo
  }

  private createBooleanField(field: FormField, hasCheckAll: boolean) {
    return (
      <label class={['check authorizeTableFlag', this.config.additionalLabelClass]}>
        <input
          type="checkbox"
          class={['styled-checkbox', { authorizeCheckboxFlag: hasCheckAll }]}
          checked={!!this.ticks[field.id]}
          onChange={event => {
            this.ticks[field.id] = (event.target as HTMLInputElement).checked
          }}
          {...this.attributes(field)}
        />
        <Markup tag="span" text={field.label} />
      </label>
    )
  }

  /** Ticks all boxes of the form, and does not follow them afterwards. What the customer may not change stays. */
  private addCheckboxAllFlag() {
    const checkAll = (isTicked: boolean) => {
      for (const field of this.fields)
        if (field.fieldType === CustomFieldsType.boolean && !this.isFixed(field)) this.ticks[field.id] = isTicked
    }
    // This box is no field of the shop: it has no entry in `ticks` and does not appear in the
    // output.
    const all = { id: 'authorize-all' }
    return (
      <div key={all.id} id={getFieldWrapperId(all)} class="dynamic-customer-form-item">
        <label class={['check authorizeTableAllFlag', this.config.additionalLabelClass]}>
          <input
            id={getFieldElementId(all)}
            type="checkbox"
            class="styled-checkbox highlitened-checkbox"
            onChange={event => checkAll((event.target as HTMLInputElement).checked)}
          />
          <strong>{l.accetta_tutti_i_consensi}</strong>
        </label>
      </div>
    )
  }
}

/**
 * Field 12 has the input `DynamicCustomerFormField-12` and the wrapper
 * `DynamicCustomerFormFieldWrapper-12`. Labels, problem texts and the search for a wrong field
 * rely on these two forms.
 */
const getFieldElementId = ({ id }: { id: Id }) => `DynamicCustomerFormField-${id}`
const getFieldWrapperId = ({ id }: { id: Id }) => `DynamicCustomerFormFieldWrapper-${id}`

/** A kind of field that this app does not know yet is left out; the rest of the form works. */
function isDrawn({ fieldType }: FormField): boolean {
  const isKnown = Object.values<number>(CustomFieldsType).includes(fieldType)
  if (!isKnown) console.warn(`DynamicCustomerFormHandler: unsupported field type: ${fieldType}`)
  return isKnown
}

/** `date` is year-month-day. */
function validateBirthday(date: string): boolean {
  const [year, month, day] = date.split('-').map(Number)
  // `Date` counts months from 0, so "2015-03-09" is passed on as 2015, 2, 9.
  const age = (strtotime() - strtotime(new Date(year, month - 1, day))) / YEAR
  // Both ends are allowed. An age of 3,650 days is exactly 10 here, as a year has 365 days.
  return age >= 6 && age <= 99
}

/** The value of the query field `formOutput`. The transport encodes it, once: its pictures are plain data addresses. */
export function formOutputField(form: DynamicCustomerFormHandler): string {
  // Only pictures are decoded. A typed text was never encoded, and a percent sign in it could make
  // the decoding fail.
  const isPicture = ({ id }: FormValue) => form.getFieldById(id)?.fieldType === CustomFieldsType.image
  return JSON.stringify(
    form.getOutput().map(one => (isPicture(one) ? { ...one, value: decodeURIComponent(String(one.value)) } : one)),
  )
}
