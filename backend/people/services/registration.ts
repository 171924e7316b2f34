/*
 * Registers new customers, asks again for a confirmation that has not come, and shows the privacy
 * notice. Old and new forms are brought to the same shape and end in register. The requests to
 * write again look for an account that is still waiting, answer 'err' if there is none, and end in
 * askToConfirm.
 */
import { data_ita } from '../../../src/kernel/format'
import { pageOf } from '../../common/markup'
import type { Instance } from '../../server/registry'
import { keepPicture } from '../../server/uploads'
import { legacy } from '../../service'
import { type Account, accounts, askToConfirm, awaitsEmail, clash, sameAddress } from '../accounts'
import { fromFormOutput } from '../customerForm'
import { person, register } from '../registration'

// The three fields named here need a conversion or a default of their own; the rest goes to person
// as it is.
legacy('register.php', 'anybody', ({ formOutput, sesso, data_nascita, foto, ...fields }, to) => {
  // A formOutput decides alone: the separate fields are then ignored.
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
  // Both must hold, so an address whose account is already confirmed gets 'err' and no new
  // message.
  const who = accounts(to).find(one => isWaiting(one) && sameAddress(one.email, email))
  if (!who) return 'err'
  askToConfirm(to, who)
  return 'ok'
}

legacy('inoltra_email_registrazione.php', 'anybody', ({ email }, to) => remind(to, awaitsEmail, email))
// This one too is found by e-mail address, not by number, although the account waits for an SMS.
legacy('inoltra_sms_registrazione.php', 'anybody', ({ email }, to) => remind(to, ({ stato }) => stato === 'sms', email))

legacy('inoltra_email_conferma.php', 'anybody', ({ email = '', emailvecchia, cliid }, to) => {
  const all = accounts(to)
  // The id alone would be easy to find.
  const who = all.find(one => one.stato === 'indirizzo' && `${one.id}-${one.codice_indirizzo}` === cliid)
  // The old address must be exactly the stored one, and cliid must join id and code: 12 and 'ab'
  // make '12-ab'.
  if (!who || who.email !== emailvecchia || !email) return 'err'
  if (clash(to, { email }, who)) return 'no_unique_email'
  // Set before askToConfirm, which gets the account and not the address.
  who.email = email
  askToConfirm(to, who)
  return 'ok'
})

legacy('informativa_privacy.php', 'anybody', (_, to) =>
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
