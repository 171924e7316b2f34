import { type InputHTMLAttributes, nextTick, type VNodeChild } from 'vue'
import { capitalize } from '../kernel/format'
import { inputWarn } from '../kernel/guard'
import { Markup } from '../kernel/markup'
import { getComposedString, l } from '../kernel/texts'
import { field, noteTyped } from '../nav/view'

/** What a field holds decides on the keyboard, and on what the device offers to fill in. */
const KINDS = {
  text: { type: 'text' },
  name: { type: 'text', autocapitalize: 'words', spellcheck: false },
  email: { type: 'email', autocomplete: 'email', autocapitalize: 'off', spellcheck: false },
  phone: { type: 'tel', autocomplete: 'tel' },
  /** Of somebody who has one; a form that sets one says autocomplete="new-password". */
  password: { type: 'password', autocomplete: 'current-password' },
  /** Mostly digits: the number of a card, or a code. */
  number: { type: 'text', inputmode: 'numeric', autocomplete: 'off' },
  /** Typed on somebody else's phone: no browser offers to keep it. */
  pin: { type: 'text', inputmode: 'numeric', autocomplete: 'off', class: 'secret' },
  date: { type: 'date', autocomplete: 'bday' },
} satisfies Record<string, InputHTMLAttributes>

type Tied<K extends string, V> = {
  view: Record<NoInfer<K>, V>
  name: K
  /** Where another field of this name may be in the document. */
  id?: string
  label: string
  required?: boolean
}

const Label = ({ id, label, required }: { id: string; label: string; required?: boolean }) => (
  <label id={`${id}_label`} for={id}>
    {required && '* '}
    <Markup tag="span" text={capitalize(label)} />
  </label>
)

/** What is wrong with a field, which shows it once it is marked. */
export const Problem = ({ text, label }: { text: string; label: string }) => (
  <Markup tag="p" class="problem" text={getComposedString(text, capitalize(label))} />
)

type TextFieldProps<K extends string> = Tied<K, string> & {
  kind?: keyof typeof KINDS
  /** What is wrong with a value that the form does not take. */
  problem?: string
} & Omit<InputHTMLAttributes, 'id' | 'name' | 'value' | 'required'>

/**
 * A text field with its label, tied to the view's field of the same name, which is its id too. Once it is marked as wrong
 * it says why.
 */
export function TextField<K extends string>(props: TextFieldProps<K>) {
  const { view, name, id = name, label, required, kind = 'text', problem, ...more } = props
  const message = !view[name] ? l.field_is_mandatory : kind === 'email' ? l.field_is_not_a_valid_email : problem
  return (
    <div class="field">
      <Label id={id} label={label} required={required} />
      <input id={id} aria-required={required} {...KINDS[kind]} {...more} {...field(view, name)} />
      <Problem text={message || l.field_is_not_valid} label={label} />
    </div>
  )
}

// What is given to it is for the input.
TextField.inheritAttrs = false

/** A choice among a few, in the same clothes. */
export function SelectField<K extends string>(
  props: Tied<K, string> & { options: readonly (readonly [value: string, text: string])[]; disabled?: boolean },
) {
  const { view, name, id = name, label, required, options, disabled } = props
  return (
    <div class="field">
      <Label id={id} label={label} required={required} />
      <select id={id} disabled={disabled} {...field(view, name)}>
        {options.map(([value, text]) => (
          <option value={value}>{text}</option>
        ))}
      </select>
      <Problem text={l.field_is_mandatory} label={label} />
    </div>
  )
}

/** A box to tick beside what it means, which may hold links. */
export function CheckField<K extends string>(
  { view, name }: { view: Record<NoInfer<K>, boolean>; name: K },
  { slots }: { slots: { default?(): VNodeChild } },
) {
  return (
    <label class="check">
      <input
        id={name}
        type="checkbox"
        checked={view[name]}
        onChange={event => {
          const input = event.target as HTMLInputElement
          view[name] = input.checked
          noteTyped(view, name, input)
        }}
      />
      <span>{slots.default?.()}</span>
    </label>
  )
}

/** Writing begins here, as soon as the field is drawn; with `anew`, in the place of what stands there. */
export async function focusField(id: string, anew = false) {
  await nextTick()
  const field = document.getElementById(id)
  field?.focus()
  // An amount of nothing is no more than a place for one.
  if (!anew || !(field instanceof HTMLInputElement) || !/[1-9]/.test(field.value)) return
  field.select()
  // A click takes the selection away, but not what she has come for.
  field.dataset.anew = ''
}

const FIELDS = 'input:not([type=hidden], :disabled), select:not(:disabled), textarea:not(:disabled)'

/** Enter leads to the next text field, and sends the form from the last one. */
function onEnter(event: KeyboardEvent) {
  const { target, key, isComposing } = event
  if (key !== 'Enter' || isComposing || !(target instanceof HTMLInputElement)) return
  const fields = [...(target.form?.querySelectorAll<HTMLElement>(FIELDS) ?? [])].filter(one => one.offsetParent)
  const next = fields.slice(fields.indexOf(target) + 1).find(one => !one.matches('[type=checkbox]'))
  if (!next) return
  event.preventDefault()
  next.focus()
}

/** Its `<Pulsante type="submit">` sends it, by a tap or by Enter; one that stands elsewhere names the form by its `id`. */
export const Form = ({ id }: { id?: string }, { slots }: { slots: { default?(): VNodeChild } }) => (
  <form id={id} class="form" novalidate onKeydown={onEnter} onSubmit={event => event.preventDefault()}>
    {slots.default?.()}
  </form>
)

/**
 * Marks the first field whose check fails, or every one, and answers whether all pass. The keys are the ids of the
 * fields, in the order of the screen: `checkFields({ nome: this.nome, email: validEmail(this.email) })`.
 */
export function checkFields(checks: Record<string, unknown>, mark: 'first' | 'all' = 'first'): boolean {
  const wrong = Object.keys(checks).filter(id => !checks[id])
  const marked = mark === 'all' ? wrong : wrong.slice(0, 1)
  // The last one that is marked has the focus.
  for (const id of Object.keys(checks).reverse()) {
    const input = document.getElementById(id)
    if (input) inputWarn(input, marked.includes(id) ? undefined : 1)
  }
  return !wrong.length
}
