import type { Azione } from '../kernel/actions'
import { ialert } from '../kernel/dialogs'
import { l, type TextKey } from '../kernel/texts'
import { success_text } from '../nav/pages'
import { offerRecovery } from './recovery'
import { refuse } from './signIn'

/** Ends well: the text tells how she comes to her card. */
const DONE = ['ok_manuale', 'ok_auto_sms', 'ok_auto_email'] as const

const REFUSALS: Partial<Record<string, TextKey>> = {
  no_unique_email_stop: 'email_gia_registrata',
  no_unique_cell: 'no_unique_cell',
  no_amico: 'no_amico',
}

type Typed = { email: string; telefono: string }

/**
 * Acts on the words that all registration services share, and answers whether it was one of them. The screen that sent
 * the form knows the others.
 */
export async function registrationAnswer(
  word: string,
  { email, telefono }: Typed,
  onContinue?: Azione | (() => unknown),
): Promise<boolean> {
  const done = DONE.find(one => one === word)
  const refusal = REFUSALS[word]
  if (done) success_text(l[done], { onContinue })
  else if (refusal) await ialert(l[refusal])
  else if (word === 'no_unique_email') await offerRecovery('email', email)
  else if (word === 'no_unique_cell_recupera') await offerRecovery('sms', telefono, email)
  else if (word === 'no_attivo' || word === 'no_attivo_sms') await refuse(word, email)
  else return false
  return true
}
