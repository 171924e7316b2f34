import type { AppleAnswer, FacebookProfile } from '../../../host/types'
import { perInstance } from '../../server/registry'
import { legacy } from '../../service'
import { type Account, accounts, addAccount, renewPassword } from '../accounts'
import { socialAnswer } from '../social'

const read = (text = '{}') => JSON.parse(text) as FacebookProfile

/** The addresses that Facebook has told, by its ids: only they prove who somebody is. */
const told = perInstance(() => new Map<string, string | undefined>())

const SEXES: Partial<Record<string, string>> = { female: 'F', male: 'M' }
const asked = (consent: number | undefined) => consent ?? null

legacy('postFacebookCustomerV2.php', 'anybody', ({ dati }, to) => {
  const { id, email, first_name: nome, last_name: cognome, gender = '' } = read(dati)
  return socialAnswer(to, 'facebook', { facebook: id, email, nome, cognome, sesso: SEXES[gender] })
})

legacy('postAppleCustomerV2.php', 'anybody', ({ dati = '{}' }, to) => {
  const { user, email, fullName } = JSON.parse(dati) as AppleAnswer
  const { givenName: nome, familyName: cognome } = fullName ?? {}
  return socialAnswer(to, 'apple', { apple: user, email, nome, cognome })
})

/** What the shop knows of somebody whom Facebook has named. */
legacy('fb_controlla_dati_obbligatori.php', 'anybody', ({ dati }, to) => {
  const { id, email } = read(dati)
  told(to).set(id, email)
  const known = accounts(to).find(one => !one.stato && (one.facebook === id || (email && one.email === email)))
  const { data_nascita = '' } = known ?? {}
  return {
    message: {
      ...(known && { email: known.email }),
      cellulare: known?.cellulare ?? '',
      autorizzazione_dati_personali: asked(known?.consenso_privacy),
      autorizzazione_newsletter: asked(known?.consenso_newsletter),
      autorizzazione_rivendi_dati: asked(known?.consenso_trasferimento),
      data_nascita: data_nascita.startsWith('00') ? '' : data_nascita.split('/').reverse().join('-'),
      sesso: known?.sesso ?? '',
    },
  }
})

legacy('login_fb_1.1.php', 'anybody', (fields, to) => {
  const { idFB = '', email = '', cellulare = '', nome = '', cognome = '', sesso = '', data_nascita = '' } = fields
  if (!told(to).has(idFB) || !email) return { message: 'no_cliente' }
  const living = accounts(to).filter(one => one.stato !== 'eliminato')
  const own = living.find(one => one.facebook === idFB) ?? living.find(one => one.email === email)
  // Whoever only typed the address of a customer has to open her mail.
  if (own && own.facebook !== idFB && told(to).get(idFB) !== email) return { message: 'recupero_email' }
  const other = living.find(one => one !== own && one.cellulare === cellulare)
  if (other && own) return { message: 'no_unique_cell', text: 'Questo numero di cellulare è già di un altro cliente.' }
  if (other)
    return {
      message: 'recupero_sms',
      text: 'Ti conosciamo già: abbiamo mandato una nuova password al tuo cellulare.',
    }
  const data: Partial<Account> = {
    facebook: idFB,
    cellulare,
    consenso_privacy: Number(fields.consenso_privacy),
    consenso_newsletter: Number(fields.consenso_newsletter),
    consenso_trasferimento: Number(fields.consenso_trasferimento),
    ...(data_nascita && { data_nascita: data_nascita.split('-').reverse().join('/') }),
    ...(SEXES[sesso] && { sesso: SEXES[sesso] }),
  }
  const customer = own ? Object.assign(own, data) : addAccount(to, { ...data, nome, cognome, email })
  // Facebook has named her: nothing else has to be confirmed.
  customer.stato = undefined
  if (!customer.password) renewPassword(to, customer, 'email')
  return { message: 'ok', cliente: { email: customer.email, password: customer.password } }
})
