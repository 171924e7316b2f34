import { ialert } from '../kernel/dialogs'
import { parseStringAsNumber } from '../kernel/format'
import { inputWarn } from '../kernel/guard'

const ZERO = '0.00'
/** Whatever is longer was typed by mistake, and could not be read. */
const LONGEST = '999999.99'.length

/** Digits are cents: "1234" is "12.34". Other characters do not count. */
function amountOf(text: string) {
  const cents = text.replace(/\D/g, '').replace(/^0+/, '').padStart(3, '0')
  return `${cents.slice(0, -2)}.${cents.slice(-2)}`
}

/** What an edit makes of an amount. A single digit comes in from the right, a whole amount takes the place of the old. */
function editAmount(amount: string, inputType: string, data: string | null): string {
  if (amount.startsWith('.')) return ZERO
  if (inputType.startsWith('delete')) return amountOf(amount.slice(0, -1))
  if (!data || !/\d/.test(data)) return amount
  return amountOf(data.length === 1 ? amount + data : Math.abs(parseStringAsNumber(data)).toFixed(2))
}

/**
 * Ties an amount field to a field of a view that starts as "0.00": `<input {...importo_scrivi_facile(this, 'amount')} />`.
 * Amounts are typed as cents. It goes by what happens to the text, since the keyboards of phones name no keys.
 */
export function importo_scrivi_facile<K extends string>(view: Record<NoInfer<K>, string>, key: K) {
  const show = (input: HTMLInputElement, amount: string) => {
    view[key] = amount
    // An edit that changes nothing redraws nothing.
    input.value = amount
  }
  /** Whoever waits for a change of the field hears of it, though the browser has been held back from making it. */
  const edit = (input: HTMLInputElement, amount: string) => {
    if (amount.length > LONGEST) return
    show(input, amount)
    input.dispatchEvent(new Event('input'))
  }
  return {
    type: 'text',
    inputmode: 'numeric',
    autocomplete: 'off',
    value: view[key] || ZERO,
    onBeforeinput: (event: Event) => {
      const { inputType, data } = event as InputEvent
      const input = event.target as HTMLInputElement
      // Enter sends the form.
      if (!event.cancelable || inputType === 'insertLineBreak') return
      event.preventDefault()
      const isSelected = input.selectionStart === 0 && input.selectionEnd === input.value.length
      const isAnew = isSelected || 'anew' in input.dataset
      delete input.dataset.anew
      edit(input, editAmount(isAnew ? ZERO : input.value, inputType, data))
    },
    // Keyboards that compose words cannot be held back: what they wrote is put right.
    onInput: (event: Event) => {
      const input = event.target as HTMLInputElement
      show(input, amountOf(input.value))
    },
  } as const
}

/** Answers whether a field passes; one that does not is marked, and the user told why. */
function check(fieldId: string, message: string, passes: (value: string) => boolean): boolean {
  const input = document.getElementById(fieldId) as HTMLInputElement | null
  if (!input || passes(input.value)) return !!input
  void ialert(message)
  inputWarn(input)
  return false
}

export const controllaCampoNonVuoto = (fieldId: string, message: string) =>
  check(fieldId, message, value => value.trim() !== '')

export const controllaCampoMaggioreDi = (fieldId: string, limit: number, message: string) =>
  check(fieldId, message, value => Number.parseFloat(value) > limit)

/** Runs the action at every press of Enter in a field, after those of earlier calls. */
export const setOnSend = (element: HTMLElement, action: () => unknown) =>
  element.addEventListener('keydown', event => {
    if (event.key !== 'Enter' || event.isComposing) return
    // Else the key would also close what is said to that.
    event.preventDefault()
    action()
  })
