import { randomBytes, randomInt, randomUUID } from 'node:crypto'
import type { Dati } from '../../src/kernel/types'
import { type Instance, perInstance } from '../server/registry'
import { type Letter, letters } from './letters'

type Amount =
  | 'giorni_scadenza'
  | 'saldo_punti'
  | 'saldo_credito'
  | 'saldo_credito_alt'
  | 'scontistica_perc'
  | 'scontistica_prep_perc'
  | 'tipo_card_grafica'
type Consent = 'consenso_privacy' | 'consenso_newsletter' | 'consenso_trasferimento'

/** A customer's record as the services answer it. */
export type CustomerRecord = Pick<Dati, 'token' | 'codice_chiaro'> &
  Partial<Omit<Dati, Amount | Consent | 'rinnovabile'> & Record<Amount, string | number>> & {
    rinnovabile?: string
    codice_fiscale?: string
  }

export type Account = CustomerRecord & {
  email: string
  password: string
  pin: string
  /** What keeps the customer out: a registration that waits for its e-mail or SMS, an address to be confirmed … */
  stato?: 'email' | 'sms' | 'indirizzo' | 'card' | 'eliminato'
  /** The address that she has shown to be hers; `email` may be one that somebody has only typed. */
  email_provata?: string
  /** What a letter has brought her. Until somebody uses it the old one holds: anybody can ask for such a letter. */
  password_nuova?: { password: string; email?: string }
  /** Of the sign-ins that a new password has ended. */
  token_finiti?: unknown[]
  /** In the link that lets her in. */
  codice_conferma?: string
  /** Told to who has signed in but not confirmed: with it she may put her address right. */
  codice_indirizzo?: string
  /** Her accounts elsewhere, by the ids that they have there. */
  facebook?: string
  apple?: string
  google?: string
  consenso_privacy?: number
  consenso_newsletter?: number
  consenso_trasferimento?: number
}

type Person = Pick<Account, 'id' | 'nome' | 'cognome' | 'email' | 'password' | 'codice_chiaro' | 'pin'>

const account = (person: Person, more: Partial<Account> = {}): Account => ({
  token: randomUUID(),
  cellulare: person.id ? `333000${person.id}` : '',
  data_nascita: '00/00/0000',
  sesso: '',
  indirizzo: '',
  citta: 'Bologna',
  provincia: 'BO',
  cap: '',
  regione: 'Emilia-Romagna',
  professione: '',
  codice_fiscale: '',
  campanello: '',
  piano: '',
  foto: '',
  ultima_modifica_foto: '',
  codice_scuro: '',
  carta_id: '',
  tipo_card: 'Tarvello Card',
  tipo_card_grafica: 0,
  tipo_card_grafica_data: '',
  card_scadenza: '31/12/2028',
  giorni_scadenza: '730',
  rinnovabile: '0',
  saldo_punti: '0',
  saldo_credito: '0',
  saldo_credito_alt: '0',
  primo_login_bool: false,
  primo_login_mess: '',
  custom_primo_mess: '',
  consentHasExpired: false,
  handleExpiredConsent: false,
  pin_avvio_richiesto: false,
  codice_indirizzo: randomUUID(),
  consenso_privacy: 1,
  consenso_newsletter: 0,
  consenso_trasferimento: 0,
  email_provata: person.email,
  ...person,
  ...more,
})

/** The customers of one back end. */
export const accounts = perInstance<Account[]>(({ url, shop }) => [
  account(
    {
      id: '1001',
      nome: 'Giulia',
      cognome: 'Ferri',
      email: 'giulia.ferri@example.com',
      password: 'margherita',
      codice_chiaro: '2700010010014',
      pin: '4821',
    },
    {
      data_nascita: '14/05/1990',
      sesso: 'F',
      indirizzo: 'Via delle Acacie 8',
      cap: '40138',
      campanello: 'Ferri',
      piano: '2',
      foto: `${url}/shop/giulia.jpg`,
      ultima_modifica_foto: '1',
      codice_scuro: '9F3A61C07D',
      carta_id: '501',
      tipo_card: `${shop.nome_gruppo} Card`,
      tipo_card_grafica: `${url}/shop/${shop.nome_gruppo}_Card_app.png`,
      tipo_card_grafica_data: '1',
      saldo_punti: '240',
      saldo_credito: '18.50',
      saldo_credito_alt: '32.00',
    },
  ),
  account(
    {
      id: '1002',
      nome: 'Marco',
      cognome: 'Bellini',
      email: 'marco.bellini@example.com',
      password: 'ragù & tagliatelle',
      codice_chiaro: '2700010010021',
      pin: '0937',
    },
    {
      data_nascita: '02/11/1978',
      sesso: 'M',
      consenso_privacy: 1,
      consenso_newsletter: 1,
      consenso_trasferimento: 0,
      codice_scuro: '4C81D20B6E',
      carta_id: '502',
      scontistica_nome: 'Amici della casa',
      scontistica_perc: '5',
      scontistica_prep_nome: 'Amici con credito',
      scontistica_prep_perc: '8',
      saldo_punti: '1315',
      saldo_credito: '5',
    },
  ),
  account(
    {
      id: '1003',
      nome: 'Sara',
      cognome: 'Monti',
      email: 'sara.monti@example.com',
      password: 'quattro stagioni',
      codice_chiaro: 'temp1003',
      pin: '5512',
    },
    { tipo_card: 'nessuna card..' },
  ),
  account(
    {
      id: '1004',
      nome: 'Luca',
      cognome: 'Neri',
      email: 'luca.neri@example.com',
      password: 'capricciosa',
      codice_chiaro: '2700010010045',
      pin: '6180',
    },
    { stato: 'email' },
  ),
  account(
    {
      id: '1005',
      nome: 'Elena',
      cognome: 'Conti',
      email: 'elena.conti@example.com',
      password: 'diavola',
      codice_chiaro: '2700010010052',
      pin: '2749',
    },
    { stato: 'sms' },
  ),
  account(
    {
      id: '1006',
      nome: 'Paolo',
      cognome: 'Riva',
      email: 'paolo.riva@example.com',
      password: 'marinara',
      codice_chiaro: '2700010010069',
      pin: '3306',
    },
    { stato: 'indirizzo' },
  ),
  account(
    {
      id: '1007',
      nome: 'Anna',
      cognome: 'Galli',
      email: 'anna.galli@example.com',
      password: 'bufala',
      codice_chiaro: '2700010010083',
      pin: '8154',
    },
    { card_scadenza: '31/12/2026', giorni_scadenza: '-12', rinnovabile: '1', professione: 'Insegnante' },
  ),
  account(
    {
      id: '0003',
      nome: 'Ines',
      cognome: 'Tarvello',
      email: 'ines.tarvello@example.com',
      password: 'sfoglia a mano',
      codice_chiaro: '2700010000039',
      pin: '1987',
    },
    { data_nascita: '03/03/1941', sesso: 'F' },
  ),
  // Cards from the counter that nobody has activated yet.
  ...[
    ['2700010010076', '7350'],
    ['2700010010096', '4417'],
    ['2700010010102', '9063'],
  ].map(([codice_chiaro, pin]) =>
    account({ id: '', nome: '', cognome: '', email: '', password: '', codice_chiaro, pin }, { stato: 'card' }),
  ),
  // The two who stand at the till.
  account(
    {
      id: '0011',
      nome: 'Marta',
      cognome: 'Tarvello',
      email: 'marta.tarvello@example.com',
      password: 'pala e farina',
      codice_chiaro: '2700010000110',
      pin: '2468',
    },
    { saldo_credito_alt: '250.00' },
  ),
  account(
    {
      id: '0012',
      nome: 'Tommaso',
      cognome: 'Tarvello',
      email: 'tommaso.tarvello@example.com',
      password: 'legna di quercia',
      codice_chiaro: '2700010000127',
      pin: '1357',
    },
    { pin_avvio_richiesto: true },
  ),
  // Associations get donations, and never sign in.
  ...[
    ['0901', 'Orti di Via Larga', '2700010009014'],
    ['0902', 'La Dispensa del Portico', '2700010009021'],
  ].map(([id, nome, codice_chiaro]) =>
    account(
      { id, nome, cognome: '', email: '', password: '', codice_chiaro, pin: randomUUID() },
      { carta_id: id, tipo_card: 'Associazione' },
    ),
  ),
])

/** Who has still to open the link in an e-mail of ours. */
export const awaitsEmail = ({ stato }: Account) => stato === 'email' || stato === 'indirizzo'

/** The word for why an account cannot be used, or its record. */
export function signedIn(account: Account): CustomerRecord | string {
  const { stato, codice_conferma, codice_indirizzo, email_provata, password_nuova, token_finiti, ...record } = account
  const { email, id, codice_chiaro, pin } = record
  if (stato === 'email') return 'no_attivo'
  if (stato === 'sms') return 'no_attivo_sms'
  if (stato === 'indirizzo') return `no_conferma:${email}:${id}-${codice_indirizzo}`
  if (stato === 'card') return `da_attivare:${codice_chiaro}_${pin}`
  return record
}

/** The customer whose token a call carries. */
export const customerOf = (token: unknown, to: Instance) =>
  accounts(to).find(one => one.token === token && one.stato !== 'eliminato')

/** However it is written: two of them would have one sign-in. */
export const sameAddress = (one = '', other = '') => !!one && one.toLowerCase() === other.toLowerCase()

/**
 * Whether whoever has this address may have the account for it: where it waits for its confirmation nobody else has used it
 * yet.
 */
export const isAt = ({ stato, email, email_provata }: Account, address?: string) =>
  sameAddress(email, address) && (!!stato || sameAddress(email_provata, address))

/** Whether another customer has the same address or number. */
export function clash(to: Instance, { email, cellulare }: Partial<Account>, own?: Account) {
  const others = accounts(to).filter(one => one !== own && one.stato !== 'eliminato')
  if (others.some(one => sameAddress(one.email, email))) return 'no_unique_email'
  if (cellulare && others.some(one => one.cellulare === cellulare)) return 'no_unique_cell'
  return undefined
}

let count = 2000

/** Of whoever becomes a customer, wherever that is. */
export const nextCustomerId = () => String(++count)

const newPin = () => String(randomInt(1000, 10_000))

/** Somebody new, with a card of her own unless `data` says otherwise. */
export function addAccount(to: Instance, data: Partial<Account>): Account {
  const id = nextCustomerId()
  const pin = newPin()
  const added = account(
    { id, nome: '', cognome: '', email: '', password: '', codice_chiaro: `270001001${id}`, pin },
    { primo_login_bool: true, ...data },
  )
  accounts(to).push(added)
  return added
}

/** Writes to her, by the way that she has to answer, with the link that lets her in. */
export function askToConfirm(to: Instance, who: Account) {
  who.codice_conferma = randomUUID()
  const by = who.stato === 'sms' ? 'sms' : 'email'
  letters(to).unshift({
    by,
    to: (by === 'sms' ? who.cellulare : who.email) ?? '',
    text: `Ciao ${who.nome}, conferma la tua registrazione da ${to.shop.nome_gruppo}.`,
    link: `${to.url}/app/webservice/conferma.php?codice=${who.codice_conferma}`,
  })
}

/** Ends all sign-ins but those that follow: whoever has lost her phone gets herself a new password for that. */
export function setPassword(who: Account, password: string) {
  const token_finiti = [...(who.token_finiti ?? []), who.token]
  Object.assign(who, { password, password_nuova: undefined, token: randomUUID(), token_finiti })
}

/** Sends her a new password. */
export function sendPassword(to: Instance, who: Account, by: Letter['by']): string {
  const email = by === 'email' ? who.email : undefined
  // Anybody can ask for another letter: the one that she has in her hand holds all the same.
  const { password } =
    who.password_nuova?.email === email && who.password_nuova
      ? who.password_nuova
      : { password: randomBytes(6).toString('base64url') }
  who.password_nuova = { password, email }
  const address = by === 'sms' ? who.cellulare : who.email
  letters(to).unshift({ by, to: address ?? '', text: `La tua nuova password è ${password}` })
  return password
}

/** Whoever uses the password of a letter has it from now on. */
export function takeNewPassword(who: Account, typed: string | undefined, to: Instance) {
  const { password, email } = who.password_nuova ?? {}
  if (!password || typed !== password) return
  setPassword(who, password)
  // Whoever has her phone, or has typed her address before she did, may know the PIN, and that signs in, too.
  who.pin = newPin()
  const text = `Per sicurezza la tua card ha anche un nuovo PIN: ${who.pin}`
  letters(to).unshift({ by: email ? 'email' : 'sms', to: email ?? who.cellulare ?? '', text })
  if (email && !sameAddress(who.email_provata, email))
    Object.assign(who, { email_provata: email, facebook: undefined, apple: undefined, google: undefined })
}
