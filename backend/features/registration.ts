import { data_ita } from '../../src/kernel/format'
import { type Account, accounts, addAccount, askToConfirm, awaitsEmail, signedIn } from '../accounts'
import { fromFormOutput } from '../customerForm'
import { type Instance, legacy } from '../registry'
import { keepPicture } from '../uploads'
import { pageOf } from '../web'

/** Why nobody can register with this address and this number: somebody has, and how far she has come decides on the word. */
export function refusal(to: Instance, { email, cellulare }: Partial<Account>) {
  const known = accounts(to).filter(one => one.stato !== 'eliminato')
  const sameAddress = known.find(one => email && one.email === email)
  if (sameAddress && awaitsEmail(sameAddress)) return 'no_attivo'
  if (sameAddress?.stato === 'sms') return 'no_attivo_sms'
  // Without a password of her own she comes in by another way, and has none to get back.
  if (sameAddress) return sameAddress.password ? 'no_unique_email' : 'no_unique_email_stop'

  const sameNumber = known.find(one => cellulare && one.cellulare === cellulare)
  if (!sameNumber) return undefined
  if (sameNumber.stato) return 'no_unique_cell'
  if (confirmation(to) === 'sms') return 'no_unique_cell_recupera'
  return { action: 'retrieve', email: sameNumber.email }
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

legacy('register.php', ({ formOutput, sesso, data_nascita, foto, ...fields }, to) => {
  if (formOutput) return register(to, fromFormOutput(to, formOutput))
  return register(to, {
    ...person(fields),
    sesso,
    data_nascita: data_nascita ? data_ita(data_nascita) : '00/00/0000',
    foto: keepPicture(to)(foto),
  })
})

/** Writes once more to who has not answered yet. */
function remind(to: Instance, isWaiting: (one: Account) => boolean, email?: string) {
  const who = accounts(to).find(one => isWaiting(one) && one.email === email)
  if (!who) return 'err'
  askToConfirm(to, who)
  return 'ok'
}

legacy('inoltra_email_registrazione.php', ({ email }, to) => remind(to, awaitsEmail, email))
legacy('inoltra_sms_registrazione.php', ({ email }, to) => remind(to, ({ stato }) => stato === 'sms', email))

legacy('inoltra_email_conferma.php', ({ email = '', emailvecchia, cliid }, to) => {
  const all = accounts(to)
  const who = all.find(one => one.stato === 'indirizzo' && one.id === cliid && one.email === emailvecchia)
  if (!who || !email) return 'err'
  if (all.some(one => one !== who && one.stato !== 'eliminato' && one.email === email)) return 'no_unique_email'
  who.email = email
  askToConfirm(to, who)
  return 'ok'
})

legacy('informativa_privacy.php', (_, to) =>
  pageOf(
    'Informativa sulla privacy',
    `<p>${to.shop.nome_gruppo} è un ristorante dimostrativo: non esiste, e i tuoi dati non lasciano questo computer.
<h2>Che cosa teniamo</h2>
<p>Quello che scrivi quando ti registri (nome, e-mail, cellulare, password, foto) e quello che fai con la tua card.
<h2>A che cosa serve</h2>
<p>A riconoscerti quando accedi e a farti usare punti, coupon e ordini. Novità e offerte te le mandiamo solo se lo chiedi, e
ai partner non passiamo niente senza il tuo consenso.
<h2>Per quanto tempo</h2>
<p>Finché il server dimostrativo è acceso: quando si spegne, dimentica tutto.
<h2>I tuoi diritti</h2>
<p>Puoi vedere e correggere i tuoi dati nell’app, ritirare i consensi e cancellare l’account quando vuoi.`,
  ),
)
