import type { Instance } from '../server/registry'
import { type Account, accounts, addAccount, askToConfirm, awaitsEmail, sameAddress, signedIn } from './accounts'

/** Why nobody can register with this address and this number: somebody has, and how far she has come decides on the word. */
export function refusal(to: Instance, { email, cellulare }: Partial<Account>) {
  const known = accounts(to).filter(one => one.stato !== 'eliminato')
  const sameMail = known.find(one => sameAddress(one.email, email))
  if (sameMail && awaitsEmail(sameMail)) return 'no_attivo'
  if (sameMail?.stato === 'sms') return 'no_attivo_sms'
  // Without a password of her own she comes in by another way, and has none to get back.
  if (sameMail) return sameMail.password ? 'no_unique_email' : 'no_unique_email_stop'

  const sameNumber = known.find(one => cellulare && one.cellulare === cellulare)
  if (!sameNumber) return undefined
  if (sameNumber.stato) return 'no_unique_cell'
  if (confirmation(to) === 'sms') return 'no_unique_cell_recupera'
  // Whose number it is, is nobody's business: a letter finds her by the number as well.
  return { action: 'retrieve', email: cellulare }
}

/** How the shop wants a registration to be confirmed: "email", "sms", or "no" for not at all. */
const confirmation = (to: Instance) => to.shop.opzioni.conferma_registrazione

/** Registers somebody, and answers as `register.php` does. */
export function register(to: Instance, data: Partial<Account>) {
  if (to.shop.opzioni.card_virtuali === 'esaurite') return 'no_virtual_card'
  const { nome, email, password, consenso_privacy } = data
  if (!nome || !email || !password || !consenso_privacy) return 'err'
  const refused = refusal(to, data)
  if (refused) return refused

  const by = confirmation(to)
  const who = addAccount(to, { ...data, ultima_modifica_foto: data.foto ? '1' : '' })
  if (by === 'no') return { user: { loginInfo: signedIn(who) } }
  // Who has mistyped her address can put it right when she signs in.
  who.stato = by === 'sms' ? 'sms' : 'indirizzo'
  askToConfirm(to, who)
  return 'ok'
}

/** Somebody new, by the fields that all registration forms have. */
export const person = (fields: Partial<Record<string, string>>): Partial<Account> => ({
  nome: fields.nome,
  cognome: fields.cognome,
  email: fields.email,
  cellulare: fields.telefono,
  password: fields.password,
  consenso_privacy: Number(fields.consenso_privacy),
  consenso_newsletter: Number(fields.consenso_newsletter),
  consenso_trasferimento: Number(fields.consenso_trasferimento),
})
