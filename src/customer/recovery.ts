import { ialert, iconfirm, unexpectedAnswer } from '../kernel/dialogs'
import { htmlEntities } from '../kernel/format'
import { webservice } from '../kernel/legacy'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { isWebPage } from '../kernel/util'
import { success_text } from '../nav/pages'

type Way = 'email' | 'sms'

/** The shop's own texts for each way hold a question, "|", and what it says afterwards. */
const WAYS = {
  email: { texts: 'mess_recupera_password', place: '[app_email]', done: 'abbiamo_inviato_una_mail' },
  sms: {
    texts: 'mess_recupera_password_sms',
    place: '[app_cellulare]',
    done: 'recupero_password_abbiamo_inviato_un_sms',
  },
} as const

const textOf = (way: Way, part: 0 | 1) => state.GRUPPO?.[WAYS[way].texts]?.split('|')[part]

/** Sends a new password by SMS. What goes wrong the service says in its own words. */
export async function sendPasswordBySms(cellulare: string, email?: string): Promise<boolean> {
  const answer = await webservice('recupera_password_sms.php', { cellulare, email })
  if (answer !== 'ok') await (answer && !isWebPage(answer) ? ialert(answer) : unexpectedAnswer(answer))
  return answer === 'ok'
}

export async function sendPasswordByEmail(email: string): Promise<boolean> {
  const answer = await webservice('recupera_password.php', { email })
  if (answer !== 'ok') await unexpectedAnswer(answer)
  return answer === 'ok'
}

/** Sends a new password to an address, or to a number; `email` names the account of the number. */
export async function recupera_password_new(tipo: Way, valore: string, email?: string) {
  const isSent = await (tipo === 'email' ? sendPasswordByEmail(valore) : sendPasswordBySms(valore, email))
  if (isSent) success_text(textOf(tipo, 1) || l[WAYS[tipo].done])
}

/** Somebody is known already under this address or number: offers her a new password. */
export async function offerRecovery(tipo: Way, valore: string, email?: string) {
  const question = textOf(tipo, 0)?.replace(WAYS[tipo].place, () => htmlEntities(valore))
  const { answer } = await iconfirm(question || l.alert_inviare_i_dati_via_mail)
  if (answer === 1) await recupera_password_new(tipo, valore, email)
}
