import { login_fun, resume } from '../customer/signIn'
import type { Azione } from '../kernel/actions'
import { ialert, iconfirm } from '../kernel/dialogs'
import { asItIs, optional, record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { l, type TextKey } from '../kernel/texts'
import { parseJson } from '../kernel/util'
import { success_text } from '../nav/pages'
import { offerRecovery, recupera_password_new } from '../profile/recovery'
import { login, refuse } from './signInForms'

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
 * the form knows the others. The button that sent it is free again while a message is read.
 */
export async function registrationAnswer(
  word: string,
  { email, telefono }: Typed,
  onContinue?: Azione | (() => unknown),
): Promise<boolean> {
  const done = DONE.find(one => one === word)
  const refusal = REFUSALS[word]
  if (done) success_text(l[done], { onContinue })
  else if (refusal) void ialert(l[refusal])
  else if (word === 'no_unique_email') void offerRecovery('email', email)
  else if (word === 'no_unique_cell_recupera') void offerRecovery('sms', telefono, email)
  else if (word === 'no_attivo' || word === 'no_attivo_sms') await refuse(word, email)
  else return false
  return true
}

export const readNewAccount = record({
  /** "retrieve": the number belongs to somebody with another address, which is `email`. */
  action: text,
  email: text,
  /** She need not confirm: what signs her in. She may have no card yet. */
  user: optional(record({ loginInfo: optional(asItIs), cardNumber: text, email: text, password: text })),
})

/** To what she was about to do when she was asked to register, if the page was opened for that with "1"; else home. */
export function goOn(redirect_on_register?: string) {
  const next = redirect_on_register === '1' ? state.JS_REDIRECT : null
  if (next) state.JS_REDIRECT = null
  return resume(next)
}

/** On the sign-in page the form has a place of its own. */
const succeed = (text: string, onContinue?: () => unknown) =>
  success_text(text, { luogo: document.getElementById('register_area') ? 'register_area' : undefined, onContinue })

/** Acts on the answer of `register.php`. */
export async function register_success(answer: string, typed: Typed, redirect_on_register?: string) {
  if (answer === 'ok') return succeed(l.messaggio_successo_registrazione, () => goOn(redirect_on_register))
  if (answer === 'no_virtual_card') return void ialert('Registrazioni Momentaneamente Sospese.')
  if (await registrationAnswer(answer, typed)) return

  const { action, email, user } = readNewAccount(parseJson(answer))
  if (action === 'retrieve' && email) void offerPassword(email)
  else if (user?.loginInfo) {
    const loginInfo = JSON.stringify(user.loginInfo)
    succeed(l.quick_registration_success, () => login_fun(loginInfo))
  } else if (user?.password) {
    const { cardNumber, email, password } = user
    const who = { ncard: cardNumber || undefined, email: email || typed.email, password }
    succeed(l.quick_registration_success, () => login(who))
  } else register_fail()
}

/** The number that she has typed belongs to an account with another address. */
async function offerPassword(email: string) {
  if ((await iconfirm(l.ce_cell_senza_sms)).answer === 1) await recupera_password_new('email', email)
}

export const register_fail = () => void ialert(l.messaggio_fail_registrazione_connessione)
