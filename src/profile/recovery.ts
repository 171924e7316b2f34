import { ialert, iconfirm, unexpectedAnswer } from '../kernel/dialogs'
import { htmlEntities } from '../kernel/format'
import { record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { error_text } from '../nav/pages'
import { defineChange } from '../once/change'
import { isWord } from '../once/request'
import { tellDone } from '../once/telling'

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

type Asked = {
  /** What is said afterwards, in the shop's own words. */
  done?: string
}

/** A new password makes the one before it void, also that of a letter which is on its way. */
const sending = {
  title: () => 'Password',
  show: (text: string, asked?: Asked) => (asked ? tellDone(asked.done || text) : ialert(text, { title: 'Password' })),
  isUnique: true,
}

/** What the service says if not "ok" is for her. */
export const sendPasswordBySms = defineChange<Asked & { cellulare: string; email?: string }>({
  ...sending,
  kind: 'profile.passwordBySms',
  service: 'recupera_password_sms.php',
  fields: ({ cellulare, email }) => ({ cellulare, email }),
  read: answer => (answer === 'ok' ? { yes: l[WAYS.sms.done] } : { no: { text: String(answer) } }),
})

export const sendPasswordByEmail = defineChange<Asked & { email: string }>({
  ...sending,
  kind: 'profile.passwordByEmail',
  service: 'recupera_password.php',
  fields: ({ email }) => ({ email }),
  read(answer) {
    if (answer === 'ok') return { yes: l[WAYS.email.done] }
    return isWord(answer) ? { no: { text: String(answer) } } : undefined
  },
  refuse: ({ text }) => unexpectedAnswer(text),
})

const readSent = record({ message: text, text })

/** The same for who says who she is by her card, or by the address that she signs in with. */
export const sendPassword = defineChange<Asked & { email?: string; card?: string }>({
  ...sending,
  kind: 'profile.passwordSent',
  service: 'recupera_password_1.1.php',
  fields: who => who,
  read(answer) {
    const { message, text } = readSent(answer)
    if (message === 'ok') return { yes: l.abbiamo_inviato_una_mail }
    if (message === 'ok_sms') return { yes: text }
    return message ? { no: { text, answer: message } } : undefined
  },
  refuse({ text = '', answer }) {
    if (answer === 'err_email') return error_text(text)
    return ialert(
      answer === 'err_car' ? l.i_dati_non_corrispondono_a_nessuno_dei_nostri_clienti : l.servizio_non_disponibile,
    )
  },
  lost: () => ialert(l.servizio_non_disponibile),
})

/** Sends a new password to an address, or to a number; `email` names the account of the number. */
export function recupera_password_new(tipo: Way, valore: string, email?: string) {
  const done = textOf(tipo, 1)
  return tipo === 'email'
    ? sendPasswordByEmail({ email: valore, done })
    : sendPasswordBySms({ cellulare: valore, email, done })
}

/** Somebody is known already under this address or number: offers her a new password. */
export async function offerRecovery(tipo: Way, valore: string, email?: string) {
  const question = textOf(tipo, 0)?.replace(WAYS[tipo].place, () => htmlEntities(valore))
  const { answer } = await iconfirm(question || l.alert_inviare_i_dati_via_mail)
  if (answer === 1) await recupera_password_new(tipo, valore, email)
}
