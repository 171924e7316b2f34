/*
 * Form parts for a customer's personal data, and the conversion of a date of birth between one
 * text and three select values. birthDate splits the record's text, the selects work on the
 * resulting object, and birthDateText joins it again for saving. The components keep no state of
 * their own: each binds its inputs to the view object passed in, and the page reads the entries
 * from that object.
 */
import { capitalize } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { l } from '../kernel/texts'
import { field } from '../nav/view'
import { Problem, SelectField, TextField } from '../widgets/form'
import { dayExists } from './birthDate'
import type { CustomerData } from './customerData'

/** A date of birth as three choices; "0" for each that is open. */
export type BirthDate = { giorno: string; mese: string; anno: string }

/**
 * Pads so that the value matches an option of the selects: "5" becomes "05", "1990" stays. "",
 * "00" and anything that is not a number become "0", the value of the open option.
 */
const choice = (part = '') => (Number(part) ? part.padStart(2, '0') : '0')

/** Of a customer's record: "14/05/1990", or "00/00/0000" when she has told none. */
export function birthDate(date = ''): BirthDate {
  // A text without a slash leaves all three parts undefined, and choice turns each into "0".
  const [giorno, mese, anno] = date.includes('/') ? date.split('/') : []
  return { giorno: choice(giorno), mese: choice(mese), anno: choice(anno) }
}

/**
 * Open parts come out as "0", so a date with nothing chosen gives "0/0/0", which birthDate reads
 * back as three open choices.
 */
export const birthDateText = ({ giorno, mese, anno }: BirthDate) => `${giorno}/${mese}/${anno}`

/** Whether the calendar has such a day. What she has not chosen yet says nothing against it. */
export const birthDateExists = ({ giorno, mese, anno }: BirthDate) =>
  dayExists(Number(giorno), Number(mese), Number(anno) || undefined)

/**
 * Padded as choice pads, so that a stored day or month finds its option: upTo(12) runs from "01"
 * to "12".
 */
const upTo = (count: number) => Array.from({ length: count }, (_, i) => String(i + 1).padStart(2, '0'))

function years(chosen: string) {
  const latest = new Date().getFullYear()
  // Counts both ends: if the latest year were 2000 there would be 71 entries, from "2000" down to
  // "1930".
  const all = Array.from({ length: latest - 1930 + 1 }, (_, i) => String(latest - i))
  // Who was born before keeps her year.
  return chosen === '0' || all.includes(chosen) ? all : [...all, chosen]
}

/**
 * An impossible date such as 31/02/1990 gets the message for an invalid value. As long as the date
 * passes birthDateExists, the only complaint left is a missing choice.
 */
function BirthDateField({ view, required }: { view: BirthDate; required?: boolean }) {
  const choices = [
    ['giorno', l.select_day, 'gg', upTo(31)],
    ['mese', l.select_month, 'mm', upTo(12)],
    ['anno', l.select_year, 'aaaa', years(view.anno)],
  ] as const
  return (
    <fieldset class="field date-choices">
      <legend class="caption">
        {required && '* '}
        <Markup tag="span" text={capitalize(l.data_nascita)} />
      </legend>
      {choices.map(([name, label, none, values]) => (
        <select id={name} aria-label={label} aria-required={required} {...field(view, name)}>
          <option value="0">{none}</option>
          {values.map(value => (
            <option value={value}>{value}</option>
          ))}
        </select>
      ))}
      <Problem text={birthDateExists(view) ? l.field_is_mandatory : l.field_is_not_valid} label={l.data_nascita} />
    </fieldset>
  )
}

export const NameFields = ({ view }: { view: Pick<CustomerData, 'nome' | 'cognome'> }) => (
  <>
    <TextField view={view} name="nome" label={l.nome} kind="name" autocomplete="given-name" required />
    <TextField view={view} name="cognome" label={l.cognome} kind="name" autocomplete="family-name" required />
  </>
)

/** A password to be, typed twice: `names` are the fields for it, `problems` what is wrong with each. */
export function NewPasswordFields<K extends string>(props: {
  /**
   * NoInfer leaves K to be inferred from `names` alone, so a view that lacks one of the two fields
   * is a type error.
   */
  view: Record<NoInfer<K>, string>
  names: readonly [first: K, again: K]
  problems: readonly [short: string, different: string]
}) {
  const { view, names, problems } = props
  const labels = ['password', `${l.ripeti} password`]
  return (
    <>
      {names.map((name, i) => (
        <TextField
          view={view}
          name={name}
          label={labels[i]}
          kind="password"
          autocomplete="new-password"
          problem={problems[i]}
          required
        />
      ))}
    </>
  )
}

/** How to reach a customer, and who she is. */
export const PersonFields = ({
  view,
  birth,
  required,
}: {
  view: CustomerData
  /**
   * Apart from the view because the record keeps the date as one text while the selects need three
   * fields; whoever saves has to join them with birthDateText.
   */
  birth: BirthDate
  required?: boolean
}) => (
  <>
    <TextField view={view} name="email" label="email" kind="email" required={required} />
    <TextField view={view} name="cellulare" label={l.cellulare} kind="phone" required={required} />
    <BirthDateField view={birth} required={required} />
    <SelectField
      view={view}
      name="sesso"
      label={l.sesso}
      options={[
        ['', ''],
        ['F', l.donna],
        ['M', l.uomo],
      ]}
    />
  </>
)

export const AddressFields = ({ view }: { view: CustomerData }) => (
  <>
    <TextField view={view} name="indirizzo" label={l.indirizzo} autocomplete="street-address" />
    <div class="customer-town">
      <TextField view={view} name="cap" label={l.cap} kind="number" autocomplete="postal-code" />
      <TextField view={view} name="citta" label={l.citta} autocomplete="address-level2" />
      <TextField view={view} name="provincia" label={l.provincia} maxlength={2} autocomplete="address-level1" />
    </div>
  </>
)
