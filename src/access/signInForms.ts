import { isAddress, isCardLink, resolveCardLink } from '../customer/cardLink'
import { readRecord } from '../customer/record'
import { login_fun, login_fun_card, openActivation } from '../customer/signIn'
import { ialert } from '../kernel/dialogs'
import { inputWarn } from '../kernel/guard'
import { host } from '../kernel/host'
import { getAndSaveDeviceUuid } from '../kernel/identity'
import { webservice } from '../kernel/legacy'
import { state } from '../kernel/state'
import { l, type TextKey } from '../kernel/texts'
import { apri } from '../nav/pages'

const REFUSALS: Partial<Record<string, { text: TextKey; page?: string }>> = {
  no_email: { text: 'email_non_registrata' },
  no_card: { text: 'num_card_non_corrisponde' },
  no_password: { text: 'err_password' },
  no_attivo: { text: 'login_clicca_sul_link', page: 'reinoltra_email_registrazione.html' },
  no_attivo_sms: { text: 'login_clicca_sul_link_sms', page: 'reinoltra_sms_registrazione.html' },
}

/** `answer` names the address that waits for its confirmation. */
export function openConfirmation(answer: string) {
  void ialert(l.email_non_confermata)
  return apri(`conferma_email.html?email=${encodeURIComponent(answer)}`, `${l.conferma} Email`)
}

/** Says why a sign-in failed, and leads to what helps. */
export async function refuse(answer: string, email: string) {
  if (answer.includes('no_conferma')) return openConfirmation(answer)
  if (answer.includes('da_attivare')) return openActivation(answer, l.attiva_card)
  const { text = 'err_login', page } = REFUSALS[answer] ?? {}
  void ialert(l[text])
  // Who signs in by card has typed no address that another letter could go to.
  if (page && email) await apri(`${page}?email=${encodeURIComponent(email)}`, 'LOGIN')
}

/** What a sign-in form holds, by the ids of its fields. */
export type SignInFields = { email?: string; ncard?: string; password: string }

/** Marks the first field that is empty. */
function findEmpty(fields: SignInFields): boolean {
  const empty = (['email', 'ncard', 'password'] as const).find(name => fields[name] === '')
  const input = empty && document.getElementById(empty)
  if (input) inputWarn(input)
  return !!empty
}

/** The number of a card is typed as it is printed, in groups. Where it has letters, a blank may be part of it. */
export const typedCard = (text: string) => (/^[\d\s]+$/.test(text) ? text.replace(/\s/g, '') : text)

/** By the device the server knows her again, though strangers try her PIN. */
const ask = ({ email = '', ncard = '', password }: SignInFields) =>
  webservice('login.php', {
    email,
    card: typedCard(ncard),
    password,
    deviceUuid: getAndSaveDeviceUuid(),
  })

/** The sign-in of the forms with an e-mail address. */
export async function login(fields: SignInFields) {
  if (findEmpty(fields)) return
  const answer = await ask(fields)
  await (readRecord(answer) ? login_fun(answer) : refuse(answer ?? '', fields.email ?? ''))
}

/** The sign-in of the forms with a card number. With 1, back does not lead to the page that had the form. */
export async function login_card(fields: SignInFields, cancella_cronologia?: 1) {
  if (findEmpty(fields)) return
  const answer = await ask(fields)
  if (!readRecord(answer)) return refuse(answer === 'no_attivo_sms' ? '' : (answer ?? ''), fields.email ?? '')
  if (cancella_cronologia) state.CRONOLOGIA.pop()
  host()?.closeKeyboard()
  await login_fun_card(answer)
}

/** Why the code of a card names nobody. */
export const CARD_REFUSALS: Partial<Record<string, string>> = {
  err_card: 'QRcode card non valido',
  err_url: 'QRcode non supportato',
  no_card: 'Il QRcode letto non corrisponde a nessuna delle nostre card',
}

/** Signs in with the scanned QR code of a card. */
export async function login_card_barcode({ text, format }: { text: string; format: string }) {
  if (format !== 'QR_CODE') return
  if (!isAddress(text)) return ialert('Il QRcode letto non è di una nostra card')
  if (!isCardLink(text)) return
  const answer = await resolveCardLink(text)
  if (!answer) return ialert(l.controlla_connessione)
  if (readRecord(answer)) return login_fun_card(answer)
  if (answer.includes('no_conferma')) return openConfirmation(answer)
  if (answer.includes('da_attivare')) return openActivation(answer, l.attiva_card)
  await ialert(CARD_REFUSALS[answer] ?? l.err_login)
}
