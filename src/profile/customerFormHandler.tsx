/*
 * Draws the shop's customer form and shows what is wrong in it. The base class holds the values
 * and the rules; the inputs drawn here are tied to its reactive `texts` and `ticks`, so a change
 * from either side shows in the other. `validateForm` records the first fault in `problems`, from
 * which the next drawing takes message and marking. Scrolling and focusing need the drawn
 * elements, so they work only while the result of `buildForm` is mounted.
 */
import { type InputHTMLAttributes, markRaw, reactive, type VNodeChild } from 'vue'
import { CustomFieldsType as Type } from '../kernel/enums'
import { env } from '../kernel/env'
import { Markup, plainText } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { wantsNoMotion } from '../nav/scroll'
import { field as tied } from '../nav/view'
import { birthDateMask } from './birthDate'
import { CustomerFormValues, type FormMode, whyMissing } from './customerForm'
import type { Field } from './formDefinition'
import { choosePhoto } from './photoChoice'

/**
 * The first goes on text, date and choice inputs, the second on the labels, those of checkboxes
 * included.
 */
type Classes = { inputClassName: string; additionalLabelClass: string }

/**
 * Names of `customerTableField`. They decide only whether the box that ticks all is offered, not
 * which boxes it ticks.
 */
const CONSENTS = ['autorizzazione_dati_personali', 'autorizzazione_newsletter', 'autorizzazione_rivendi_dati']

/**
 * Capitals at the start of each word, and no spelling marks under names.
 */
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
 * Label, error description and focus find the input by this id. It asks for no more than an `id`,
 * so the box that ticks all can use it without being a field.
 */
const getFieldElementId = ({ id }: { id: Field['id'] }) => `DynamicCustomerFormField-${id}`
/**
 * Scrolling goes to the wrapper, which holds the label and the message along with the input.
 */
const getFieldWrapperId = ({ id }: { id: Field['id'] }) => `DynamicCustomerFormFieldWrapper-${id}`

/** The form for a customer's data, as the shop defines it field by field. */
export class DynamicCustomerFormHandler extends CustomerFormValues {
  /**
   * Shown while a picture field is empty. It is not written into `texts`, so it is not sent as the
   * customer's photo.
   */
  readonly noFotoUrl = `${env.WEBSERVICE_ROOT}user-shape.png`
  private readonly classes: Classes
  /**
   * Null before the form is mounted and after it has gone; lookups then find nothing and are
   * skipped.
   */
  private mainNode: Element | null = null
  /** Why a field is marked as wrong, by its id, and the value that is. */
  private readonly problems = reactive<Record<string, { message: string; value?: string | boolean }>>({})

  /**
   * Splits the class names off; what remains is the mode for the base class. Without arguments the
   * form edits known data.
   */
  constructor({ inputClassName = 'material', additionalLabelClass = '', ...mode }: Partial<FormMode & Classes> = {}) {
    super(mode)
    this.classes = { inputClassName, additionalLabelClass }
    // Kept in a page's reactive state, the form would otherwise be reached through a proxy that
    // unwraps refs, and `this.filled.value` would be undefined. `texts` and `ticks` are reactive
    // by themselves, so drawing still follows them.
    markRaw(this)
  }

  /** Stops at the first field that is wrong, marks it and brings it into view. */
  validateForm(): { valid: boolean; message?: string } {
    for (const field of this.fieldsWithValue()) {
      const message = this.validateField(field)
      // Compared with `undefined`, so that even an empty message counts as a fault.
      if (message !== undefined) {
        this.setFieldOnErrorState(field, message)
        return { valid: false, message }
      }
      this.removeFieldFromErrorState(field)
    }
    return { valid: true }
  }

  /**
   * Remembers the value along with the message, since the mark holds only for that value.
   */
  setFieldOnErrorState(field: Field, message = whyMissing(field)) {
    this.problems[field.id] = { message, value: this.held(field) }
    // Field ids are the shop's own and may contain signs with a meaning in selectors, hence the
    // escaping.
    const find = (id: string) => this.mainNode?.querySelector<HTMLElement>(`#${CSS.escape(id)}`)
    find(getFieldWrapperId(field))?.scrollIntoView({
      block: 'center',
      behavior: wantsNoMotion() ? 'instant' : 'smooth',
    })
    // In a picture field the id is on the image, which takes no focus, so its button gets it.
    // `preventScroll` keeps the focus from jumping ahead of the smooth scrolling.
    const input = find(getFieldElementId(field))
    ;(input?.closest('button') ?? input)?.focus({ preventScroll: true })
  }

  removeFieldFromErrorState({ id }: Field) {
    delete this.problems[id]
  }

  /**
   * The raw value, untrimmed. Only checkboxes have a tick, so other fields fall through to their
   * text; a box not touched yet gives undefined.
   */
  private held = ({ id }: Field) => this.ticks[id] ?? this.texts[id]

  /** Until the customer changes it, by whatever way. */
  private problemOf(field: Field) {
    // A field marked at "ab" loses the mark at "abc" and gets it back if "ab" is typed again,
    // because the entry stays until a validation passes the field.
    const problem = this.problems[field.id]
    return problem?.value === this.held(field) ? problem?.message : undefined
  }

  /** Draws the form; a page calls it in its `content()`. */
  buildForm(): VNodeChild {
    // A single consent gets no box for ticking all; it takes two.
    const hasCheckAll = this.fields.filter(({ customerTableField }) => CONSENTS.includes(customerTableField)).length > 1
    // Vue calls this with the element on mounting and with null on unmounting.
    const setMain = (element: unknown) => {
      this.mainNode = element as Element | null
    }
    return (
      <div class="dynamic-customer-form-main" ref={setMain}>
        {this.fields.map(field =>
          field.fieldType === Type.section ? this.createSectionField(field) : this.createNewField(field, hasCheckAll),
        )}
        {hasCheckAll && this.addCheckboxAllFlag()}
      </div>
    )
  }

  private createSectionField(field: Field) {
    return (
      <h3 id={getFieldWrapperId(field)} class="dynamic-customer-form-section">
        <Markup tag="span" text={field.label} />
      </h3>
    )
  }

  private createNewField(field: Field, hasCheckAll: boolean) {
    // Read while drawing, so a change of the value or of `problems` draws the field anew.
    const problem = this.problemOf(field)
    const isWrong = problem !== undefined
    const isBox = field.fieldType === Type.boolean
    return (
      <div
        id={getFieldWrapperId(field)}
        class={['dynamic-customer-form-item', { field: !isBox, 'dynamic-customer-form-item-error': isWrong }]}
      >
        {isBox ? this.createBooleanField(field, hasCheckAll) : [this.createLabel(field), this.createInput(field)]}
        {isWrong && <Markup {...{ id: `${getFieldElementId(field)}-problem` }} class="problem" text={problem} />}
      </div>
    )
  }

  /**
   * A picture's label points to nothing, because its id belongs to an image; there the image's
   * `alt` names the button.
   */
  private createLabel(field: Field) {
    const { fieldType, isMandatory, label } = field
    return (
      <label
        for={fieldType === Type.image ? undefined : getFieldElementId(field)}
        class={this.classes.additionalLabelClass}
      >
        {isMandatory && '* '}
        <Markup tag="span" text={label} />
      </label>
    )
  }

  /** What all inputs have in common. */
  private attributes(field: Field) {
    // The description is named only while the message is drawn, as the id would lead nowhere
    // otherwise. A field that is not editable is disabled only once the shop has an answer to it,
    // and not during a registration.
    const id = getFieldElementId(field)
    const isWrong = this.problemOf(field) !== undefined
    return {
      id,
      disabled: this.isFixed(field),
      'aria-required': field.isMandatory,
      'aria-invalid': isWrong,
      'aria-describedby': isWrong ? `${id}-problem` : undefined,
    }
  }

  private createInput(field: Field) {
    // Kinds without a case of their own, such as telephone, become text inputs, and `keyboard`
    // sets their type.
    switch (field.fieldType) {
      case Type.optionsSelect:
      case Type.optionsSelectByQuery:
        return this.createOptionsField(field)
      case Type.date:
        return this.createDateField(field)
      case Type.image:
        return this.createImageField(field)
      default:
        return this.createTextField(field)
    }
  }

  private createTextField(field: Field) {
    return (
      <input
        class={this.classes.inputClassName}
        {...this.keyboard(field)}
        {...this.attributes(field)}
        {...tied(this.texts, String(field.id))}
      />
    )
  }

  private keyboard(field: Field): InputHTMLAttributes {
    // The order counts: the first match wins, so a password field stays hidden even if its check
    // is that of a phone number. A column that `KNOWN` lacks adds nothing to the plain text input.
    if (this.isPassword(field)) return { type: 'password', autocomplete: 'new-password' }
    if (this.isPhone(field)) return { type: 'tel', autocomplete: 'tel' }
    if (this.isEmail(field)) return { type: 'email', autocomplete: 'email', autocapitalize: 'off', spellcheck: false }
    return { type: 'text', ...KNOWN[field.customerTableField] }
  }

  /**
   * `texts` may hold a value that none of the options has; drawing the list does not replace it.
   */
  private createOptionsField(field: Field) {
    return (
      <select class={this.classes.inputClassName} {...this.attributes(field)} {...tied(this.texts, String(field.id))}>
        {field.options.map(({ value, description }) => (
          <option value={value}>{description}</option>
        ))}
      </select>
    )
  }

  private createDateField(field: Field) {
    // `undefined` means that no date was chosen, and the old one stays. A disabled input gets
    // neither clicks nor keys, so a fixed date needs no test here.
    const open = async () => {
      const date = await birthDateMask(plainText(field.label))
      if (date !== undefined) this.texts[field.id] = date
    }
    const openByKey = (event: KeyboardEvent) => {
      // Other keys, Tab above all, keep their usual effect.
      if (![' ', 'Enter', 'ArrowDown'].includes(event.key)) return
      // Without this, space and arrow down could scroll the page behind the dialog.
      event.preventDefault()
      event.stopPropagation()
      void open()
    }
    return (
      <div class="date">
        <input
          type="text"
          class={this.classes.inputClassName}
          readonly
          aria-haspopup="dialog"
          value={this.texts[field.id]}
          onClick={open}
          onKeydown={openByKey}
          {...this.attributes(field)}
        />
        <i class="fa fa-calendar" />
      </div>
    )
  }

  private createImageField(field: Field) {
    // The id goes to the image and the aria attributes to the button. `disabled` is taken out
    // because the button is also disabled where no photo can be taken.
    const { id, disabled, ...attributes } = this.attributes(field)
    const canChange = !disabled && !state.EMULATORE
    const choose = async () => {
      const photo = await choosePhoto({ third: 'elimina_foto' })
      // Only `undefined` leaves the picture alone; an empty text is stored and brings the
      // placeholder back.
      if (photo !== undefined) this.texts[field.id] = photo
    }
    return (
      <button type="button" class="picture" disabled={!canChange} {...attributes} onClick={choose}>
        <img id={id} src={this.texts[field.id] || this.noFotoUrl} alt={plainText(field.label)} />
        {canChange && <i class="fa fa-camera" />}
      </button>
    )
  }

  private createBooleanField(field: Field, hasCheckAll: boolean) {
    const tick = (event: Event) => {
      // The first click turns undefined into true, which also takes away a mark set on the
      // untouched box.
      this.ticks[field.id] = (event.target as HTMLInputElement).checked
    }
    return (
      <label class={['check authorizeTableFlag', this.classes.additionalLabelClass]}>
        <input
          type="checkbox"
          class={['styled-checkbox', { authorizeCheckboxFlag: hasCheckAll }]}
          checked={!!this.ticks[field.id]}
          onChange={tick}
          {...this.attributes(field)}
        />
        <Markup tag="span" text={field.label} />
      </label>
    )
  }

  /** Ticks all boxes of the form, and does not follow them afterwards. What the customer may not change stays. */
  private addCheckboxAllFlag() {
    const checkAll = (event: Event) => {
      // Takes in all checkboxes on the form, not just those in `CONSENTS`.
      const boxes = this.fields.filter(field => field.fieldType === Type.boolean && !this.isFixed(field))
      // Works both ways: unticking it clears the same boxes.
      for (const { id } of boxes) this.ticks[id] = (event.target as HTMLInputElement).checked
    }
    // No real field: it only lends its id to the two element ids, so it is neither validated nor
    // sent.
    const all = { id: 'authorize-all' }
    return (
      <div id={getFieldWrapperId(all)} class="dynamic-customer-form-item">
        <label class={['check authorizeTableAllFlag', this.classes.additionalLabelClass]}>
          <input
            id={getFieldElementId(all)}
            type="checkbox"
            class="styled-checkbox highlitened-checkbox"
            onChange={checkAll}
          />
          <strong>{l.accetta_tutti_i_consensi}</strong>
        </label>
      </div>
    )
  }
}
