/*
 * Signs in, or registers, people who come from Facebook or Apple. Each handler first has personOf
 * turn the proof into a person, and takes the id from there and not from the request. Two of them
 * leave the rest to socialAnswer; the older Facebook login finds or adds the account itself, and
 * one request only reports what is known. Without a valid proof no account is changed.
 */
import type { AppleAnswer } from '../../../host/types'
import { parseJson } from '../../../src/kernel/util'
import { legacy } from '../../service'
import { type Account, accounts, addAccount, isAt, sameAddress, sendPassword, setPassword } from '../accounts'
import { personOf } from '../identities'
import { socialAnswer } from '../social'

/**
 * Any other word gives undefined, which callers treat as sex not told.
 */
const SEXES: Partial<Record<string, string>> = { female: 'F', male: 'M' }
/**
 * JSON drops undefined but keeps null, so a consent never asked for still appears in the answer,
 * and a refusal stays 0.
 */
const asked = (consent: number | undefined) => consent ?? null

const UNPROVED = { success: false, message: 'Non siamo riusciti a sapere chi sei: riprova.' }

/** Only Facebook's own word for who she is counts, not what comes with it. */
const proofIn = (dati = ''): unknown => Object(parseJson(dati)).accessToken

legacy('postFacebookCustomerV2.php', 'anybody', ({ dati }, to) => {
  const person = personOf('facebook', proofIn(dati), to)
  if (!person) return UNPROVED
  const { id, email, first_name: nome, last_name: cognome, gender = '' } = person
  return socialAnswer(to, 'facebook', { facebook: id, email, nome, cognome, sesso: SEXES[gender] })
})

legacy('postAppleCustomerV2.php', 'anybody', ({ dati = '' }, to) => {
  // Object turns null into an empty object, so unreadable dati ends in UNPROVED and not in an
  // exception.
  const { identityToken, fullName }: Partial<AppleAnswer> = Object(parseJson(dati))
  const person = personOf('apple', identityToken, to)
  if (!person) return UNPROVED
  // The name comes beside the token and may be missing; id and address come from the proved
  // person.
  const { givenName: nome, familyName: cognome } = fullName ?? {}
  return socialAnswer(to, 'apple', { apple: person.id, email: person.email, nome, cognome })
})

/** What the shop knows of somebody whom Facebook has named. */
legacy('fb_controlla_dati_obbligatori.php', 'anybody', ({ dati }, to) => {
  // A failed proof is no error here: known stays undefined, and the answer has empty texts and
  // null consents.
  const person = personOf('facebook', proofIn(dati), to)
  const known =
    person && accounts(to).find(one => !one.stato && (one.facebook === person.id || isAt(one, person.email)))
  // Dates are stored with the day first and sent with the year first: '05/03/1990' becomes
  // '1990-03-05', and one that starts with '00' becomes empty.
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
  const { accessToken, email = '', cellulare = '', nome = '', cognome = '', sesso = '', data_nascita = '' } = fields
  const person = personOf('facebook', accessToken, to)
  if (!person || !email) return { message: 'no_cliente' }
  const living = accounts(to).filter(one => one.stato !== 'eliminato')
  // An account already linked to this Facebook id wins over one that merely has the typed address.
  const own = living.find(one => one.facebook === person.id) ?? living.find(one => sameAddress(one.email, email))
  // Whoever only typed the address of a customer has to open her mail.
  if (own && own.facebook !== person.id && !isAt(own, person.email)) return { message: 'recupero_email' }
  const other = living.find(one => one !== own && one.cellulare === cellulare)
  // Nothing has been written up to here, so a refusal leaves both accounts as they were.
  if (other && own) return { message: 'no_unique_cell', text: 'Questo numero di cellulare è già di un altro cliente.' }
  if (other)
    return {
      message: 'recupero_sms',
      text: 'Ti conosciamo già: abbiamo mandato una nuova password al tuo cellulare.',
    }
  // Birth date and sex are added only if given, so merging into an existing account does not wipe
  // what it has.
  const data: Partial<Account> = {
    facebook: person.id,
    cellulare,
    consenso_privacy: Number(fields.consenso_privacy),
    consenso_newsletter: Number(fields.consenso_newsletter),
    consenso_trasferimento: Number(fields.consenso_trasferimento),
    ...(data_nascita && { data_nascita: data_nascita.split('-').reverse().join('/') }),
    ...(SEXES[sesso] && { sesso: SEXES[sesso] }),
  }
  // An existing account keeps its name and address; those from the form are used only for a new
  // one.
  const customer = own ? Object.assign(own, data) : addAccount(to, { ...data, nome, cognome, email })
  // Facebook has named her: nothing else has to be confirmed. What somebody else has registered with her address is hers.
  if (customer.stato || !customer.password) setPassword(customer, sendPassword(to, customer, 'email'))
  // Only the address that Facebook itself gave counts as proved, not a different one that was
  // typed.
  if (sameAddress(customer.email, person.email)) customer.email_provata = person.email
  // Cleared last, because the choice to set a new password above still reads it.
  customer.stato = undefined
  return { message: 'ok', cliente: { email: customer.email, password: customer.password } }
})
