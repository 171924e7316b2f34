import { validEmail } from '../kernel/format'
import { l } from '../kernel/texts'
import type { Dati } from '../kernel/types'
import { checkFields, TextField } from '../widgets/form'

export type Contacts = { cellulare: string; email: string }

/** Asks for the contacts that a customer's record lacks. */
export const ContactFields = ({ view, record }: { view: Contacts; record: Partial<Dati> }) => (
  <>
    {!record.cellulare && <TextField view={view} name="cellulare" label={l.cellulare} kind="phone" required />}
    {!validEmail(record.email ?? '') && <TextField view={view} name="email" label="email" kind="email" required />}
  </>
)

export const checkContacts = ({ cellulare, email }: Contacts) => checkFields({ cellulare, email: validEmail(email) })
