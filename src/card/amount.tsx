import { inputWarn } from '../kernel/guard'
import { getComposedString, l } from '../kernel/texts'
import { cents, formatCurrency } from '../kernel/util'
import { field } from '../nav/view'
import { importo_scrivi_facile } from '../widgets/fields'

type Props<K extends string> = {
  view: Record<NoInfer<K>, string>
  name: K
  label: string
  /** Digits come in as cents. Without it, the amount is typed as a text, with a comma or a point. */
  asCents?: boolean
  /** In cents. */
  least?: number
}

/** An amount that can be read at arm's length. */
export function AmountField<K extends string>({ view, name, label, asCents, least = 1 }: Props<K>) {
  const tied = asCents
    ? importo_scrivi_facile(view, name)
    : { type: 'text', inputmode: 'decimal' as const, autocomplete: 'off', ...field(view, name) }
  return (
    <div class="field amount-field">
      <label id={`${name}_label`} for={name}>
        {label}
      </label>
      <input id={name} {...tied} data-kept={asCents && ''} />
      <p class="problem">{getComposedString(l.amount_at_least, formatCurrency(least / 100))}</p>
    </div>
  )
}

/** For pages that keep it: who comes back from the movements, or for another way to pay, does not type it again. */
export const newAmount = () => ({ importo: '0.00' })

/** Answers whether an amount of cents will do; if not, its field is marked. */
export function isEnough(id: string, amount: unknown, least: number): boolean {
  const input = document.getElementById(id)
  const passes = cents(amount) >= least
  if (input) inputWarn(input, passes ? 1 : undefined)
  return passes
}

/** In cents: nobody has more. */
const MOST = 99_999_999

/** Reads what a customer has typed, up to where it is no number any more, as cents; 0 for what is none. */
export function readAmount(text: string): number {
  const [number = ''] = /^\s*(\d+(\.\d*)?|\.\d+)/.exec(text.replaceAll(',', '.')) ?? []
  const amount = cents(number)
  return amount > MOST ? 0 : amount
}
