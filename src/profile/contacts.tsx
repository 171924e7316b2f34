import { validEmail } from '../kernel/format'
import { l } from '../kernel/texts'
import type { Dati } from '../kernel/types'
import { checkFields, TextField } from '../widgets/form'
import { customerData } from './customerData'

export type Contacts = { cellulare: string; email: string }

/** Asks for the contacts that a customer's record lacks. */
export function ContactFields({ view, record }: { view: Contacts; record: Partial<Dati> }) {
  const { cellulare, email } = customerData(record)
  return (
    <>
      {!cellulare && <TextField view={view} name="cellulare" label={l.cellulare} kind="phone" required />}
      {!email && <TextField view={view} name="email" label="email" kind="email" required />}
    </>
  )
}

/** An address that the shop has is right for the shop. */
export const checkContacts = ({ cellulare, email }: Contacts, record: Partial<Dati>) =>
  checkFields({ cellulare: cellulare.trim(), email: customerData(record).email || validEmail(email) })
