/*
 * Saves what a signed-in customer changes about herself: her data and consents, her picture, her
 * password, and the renewal of her card. Forms that carry data go through dataOf, which turns form
 * names into account keys, then through clash, and only then onto the account, so a refused form
 * leaves nothing half saved. Failures come back as short strings in place of an answer that starts
 * with 'ok'.
 */
import { givePoints } from '../../card/movements'
import { type Instance, perInstance } from '../../server/registry'
import { keepPicture } from '../../server/uploads'
import { legacy } from '../../service'
import { type Account, clash } from '../accounts'

/** What a customer may change, by the names of the forms. Each saves the fields that it has. */
const FIELDS = {
  nome: 'nome',
  cognome: 'cognome',
  email: 'email',
  telefono: 'cellulare',
  data_nascita: 'data_nascita',
  sesso: 'sesso',
  professione: 'professione',
  indirizzo: 'indirizzo',
  citta: 'citta',
  provincia: 'provincia',
  cap: 'cap',
  regione: 'regione',
} as const

type Fields = Partial<Record<string, string>>

function dataOf(fields: Fields): Partial<Account> {
  // A field that was not sent is left out, so Object.assign cannot blank it with undefined. An
  // empty string counts as sent: { telefono: '333', nome: '' } gives { cellulare: '333', nome: ''
  // }.
  const sent = Object.entries(FIELDS).filter(([name]) => fields[name] !== undefined)
  return Object.fromEntries(sent.map(([name, key]) => [key, fields[name]]))
}

const CONSENTS = ['consenso_privacy', 'consenso_newsletter', 'consenso_trasferimento'] as const

/** Who has been thanked for a complete profile. */
const rewarded = perInstance(() => new Set<Account>())

/**
 * A part of the date made only of zeros counts as no date: '00/00/0000' fails, '10/10/2000'
 * passes, and a missing one is read as '0' and fails.
 */
const isComplete = ({ email, cellulare, data_nascita, sesso, indirizzo, citta, cap }: Account) =>
  [email, cellulare, sesso, indirizzo, citta, cap].every(Boolean) && !/(^|\/)0+(\/|$)/.test(data_nascita ?? '0')

legacy('salva_dati.php', 'customer', saveData, 'errore')

function saveData(fields: Fields, to: Instance, who: Account) {
  const { foto, outputanag } = fields
  // A picture is handled alone: this branch returns before any other field is read.
  if (foto !== undefined) {
    const address = keepPicture(to)(foto)
    if (foto && !address) return 'errore'
    Object.assign(who, { foto: address, ultima_modifica_foto: String(Date.now()) })
    return `ok${address}`
  }
  const data = dataOf(fields)
  const taken = clash(to, data, who)
  if (taken) return taken
  Object.assign(who, data)
  for (const name of CONSENTS) if (fields[name] !== undefined) who[name] = Number(fields[name])
  // Judged after the save, on the whole account, so a form that fills the last gap earns the
  // points.
  if (!outputanag || rewarded(to).has(who) || !isComplete(who)) return 'ok'
  rewarded(to).add(who)
  givePoints(to, who, 20, { note: 'Grazie per il tuo profilo completo' })
  return 'ok|Grazie! Ora il tuo profilo è completo: ti regaliamo 20 punti.'
}

const SHORTEST = 5

legacy(
  'aggiorna_password.php',
  'customer',
  ({ password_attuale, password_nuova_1 = '' }, _, who) => {
    // Either password works, the current one or the one in password_nuova. The first test is
    // needed because that second one may be undefined, and an absent field would then match it.
    if (!password_attuale || ![who.password, who.password_nuova?.password].includes(password_attuale))
      return 'password_errata'
    if (password_nuova_1.length < SHORTEST) return 'lunghezza_non_raggiunta'
    Object.assign(who, { password: password_nuova_1, password_nuova: undefined })
    return 'ok'
  },
  'errore',
)

/** The shop renews at once whoever asks. */
legacy(
  'richiesta_rinnovo.php',
  'customer',
  (fields, to, who) => {
    const data = dataOf(fields)
    const taken = clash(to, data, who)
    if (taken) return taken
    // A renewal asked for on any day of 2025 runs to 31/12/2027.
    const card_scadenza = `31/12/${new Date().getFullYear() + 2}`
    Object.assign(who, data, { card_scadenza, giorni_scadenza: '730', rinnovabile: '0' })
    if (fields.password) who.password = fields.password
    return 'ok'
  },
  'errore',
)
