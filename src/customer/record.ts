import type { FileError } from '../../host/types'
import { writeWallet } from '../../host/wallet'
import { appRoot, file_cancella, file_leggi, file_scrivi, keepText, keptText, svuota_cartella } from '../kernel/files'
import { double_json } from '../kernel/format'
import { host } from '../kernel/host'
import { webserviceAsync } from '../kernel/legacy'
import { amount, changesOf, flag, type Read, record, text, words } from '../kernel/records'
import { emit } from '../kernel/signals'
import { addState, state } from '../kernel/state'
import { isOn } from '../kernel/texts'
import type { Cliente, Dati } from '../kernel/types'
import { exception, isYes, parseJson, sameId, storedJson } from '../kernel/util'
import { hideMessage } from './banner'

declare module '../kernel/state' {
  interface State {
    PIN_INSERITO: boolean
  }
}

addState(() => ({ PIN_INSERITO: false }))

const FILE = 'dati.json'
export const PHOTO = 'foto_cliente.jpg'

/** In the app's own folder: holds "ok" once the customer has asked for a card. */
const cardRequestMarker = () => `card_richiesta_${state.GRUPPO?.pid ?? state.CARD.pid}.json`

export const noteCardRequest = () =>
  host() ? file_scrivi(cardRequestMarker(), 'ok', 'app') : keepText(cardRequestMarker(), 'ok')

export async function hasAskedForCard() {
  const marker = host() ? file_leggi(cardRequestMarker(), 'app').catch(() => '') : keptText(cardRequestMarker())
  return (await marker) === 'ok'
}

/** Holds the address of the last registration that waits for its confirmation. */
export const PENDING_REGISTRATION = 'registrazione.json'

/** Fields of the customer record that never lie on the device in clear. */
const SECRETS = ['token', 'password', 'pin'] as const
type Protected = { protected: string }
const isProtected = (value: unknown): value is Protected => !!value && typeof value === 'object' && 'protected' in value

let writing = Promise.resolve()

/**
 * One write after the other, each of what holds when its turn comes: a late one never brings back a customer who has
 * signed out.
 */
function inTurn(write: () => Promise<void>): Promise<void> {
  const written = writing.then(write)
  writing = written.catch(() => {})
  return written
}

/** Writes the wallet file with the current card in its place. */
export async function SALVA_CARD() {
  const device = host()
  if (!device) return
  state.CARDS[state.CARD_INDEX] = state.CARD
  await inTurn(() => writeWallet(device, appRoot(), state.CARDS))
}

const removeRecord = () => file_cancella(FILE, { no_check: true })

/** Writes the signed-in customer's record. While nobody is signed in there is none. */
export async function SALVA_DATI() {
  const device = host()
  if (!device) return
  await inTurn(async () => {
    const stored: Record<string, unknown> = { ...state.DATI }
    if (!stored.token) return removeRecord()
    for (const key of SECRETS)
      if (stored[key]) stored[key] = { protected: await device.secrets.protect(String(stored[key])) }
    await file_scrivi(FILE, JSON.stringify(stored))
  })
}

/** An address; 0 stands for none. */
const picture: Read<string> = value => (isYes(value) ? text(value) : '')

const readDati = record<Dati>({
  id: text,
  token: text,
  codice_chiaro: text,
  codice_scuro: text,
  carta_id: text,
  pin: text,
  password: text,
  email: text,
  cellulare: text,
  nome: text,
  cognome: text,
  data_nascita: text,
  sesso: text,
  indirizzo: text,
  citta: text,
  provincia: text,
  cap: text,
  regione: text,
  professione: text,
  campanello: text,
  piano: text,
  foto: picture,
  ultima_modifica_foto: text,
  tipo_card: words,
  tipo_card_grafica: picture,
  tipo_card_grafica_data: text,
  card_scadenza: text,
  giorni_scadenza: amount,
  rinnovabile: flag,
  saldo_punti: amount,
  saldo_credito: amount,
  saldo_credito_alt: amount,
  scontistica_nome: words,
  scontistica_perc: text,
  scontistica_prep_nome: words,
  scontistica_prep_perc: text,
  primo_login_bool: flag,
  primo_login_mess: text,
  custom_primo_mess: text,
  showError: flag,
  errorMessage: text,
  consentHasExpired: flag,
  handleExpiredConsent: flag,
  pin_avvio_richiesto: flag,
  consenso_privacy: flag,
  consenso_newsletter: flag,
  consenso_trasferimento: flag,
  syncFailed: flag,
})

/** The customer record in the answer of a sign-in service. Whatever has no token is none: a word, a page of a network. */
export function readRecord(answer: unknown): Dati | undefined {
  const dati = readDati(typeof answer === 'string' ? parseJson(answer) : answer)
  return dati.token ? dati : undefined
}

/** The kind of card of a customer without one. */
export const NO_CARD = 'nessuna card..'

/** A cache on the way may answer with somebody else's record. */
const isHers = ({ id }: Partial<Dati>) => !id || !state.DATI?.id || sameId(id, state.DATI.id)

/** Servers in trouble leave out the signed-in customer's name or her card: both stay as they are known, and all else. */
export function completed(record: Dati): Dati {
  const { DATI } = state
  if (!DATI || !isHers(record)) return record
  const hasCard = record.codice_chiaro || !DATI.codice_chiaro || record.tipo_card === NO_CARD
  if (hasCard && (record.nome || !DATI.nome)) return record
  return { ...DATI, ...Object.fromEntries(Object.entries(record).filter(([, value]) => value)) }
}

/** The signed-in customer's record in the answer of a sign-in service. */
export function renewedRecord(answer: unknown): Dati | undefined {
  const record = readRecord(answer)
  return record && isHers(record) ? completed(record) : undefined
}

/** The customer whom the device keeps, with her secrets in clear; null when it says that nobody is signed in. */
export async function savedCustomer(): Promise<Dati | null | undefined> {
  const device = host()
  const text = await file_leggi(FILE).catch(() => '')
  if (!device || !text) return undefined
  if (!text.includes('{')) return null
  const stored = storedJson<Record<string, unknown>>(double_json(text)) ?? {}
  for (const key of SECRETS) {
    const value = stored[key]
    if (isProtected(value)) stored[key] = await device.secrets.reveal(value.protected).catch(() => '')
  }
  // Without its token the record is of no use: the device that protected it was another one.
  return readRecord(stored)
}

/** Who signs in again after signing out counts as another: her old token may no longer hold. */
let visits = 0

/** For answers that come late: whether the customer is still the one who was signed in when this was called. */
export function sameCustomer(): () => boolean {
  const asking = visits
  return () => visits === asking
}

let asked = 0
let known = 0

/**
 * Called when a customer's record is asked for. Tells of the answer whether it is news: another one may have overtaken
 * it, or she has changed her data meanwhile.
 */
export function newRecord(): () => boolean {
  const number = ++asked
  return () => {
    if (number < known) return false
    known = number
    return true
  }
}

/** Who is signed in, or was at the end of the last run. */
async function lastCustomer(): Promise<Dati['id'] | undefined> {
  const text = host() ? await file_leggi(FILE).catch(() => '') : ''
  return storedJson<Partial<Dati>>(double_json(text))?.id
}

/**
 * Signs in. Resolves when nothing is left on the device of the customer before, if it was another one. Answers false
 * when yet another one has signed in, or she has signed out, meanwhile.
 */
export async function setCustomer(record: Dati): Promise<boolean> {
  const before = state.DATI?.id
  if (!state.LOGIN || !sameId(before, record.id)) visits++
  known = ++asked
  state.LOGIN = true
  state.DATI = record
  const isStill = sameCustomer()
  const last = before ?? (await lastCustomer())
  if (last && record.id && !sameId(last, record.id)) {
    hideMessage()
    // A full disk may not take the new record: the next start must not find the old one.
    await inTurn(removeRecord).catch(console.warn)
    await forgetTraces()
  }
  return isStill()
}

/** Signs out. Once the screen says so it is on the disk, and on a full one too: to remove a file needs no room. */
export async function unsetCustomer() {
  const isStill = sameCustomer()
  await inTurn(async () => {
    await removeRecord().catch(console.warn)
    if (!isStill()) return
    visits++
    hideMessage()
    state.LOGIN = false
    state.DATI = null
    state.JS_REDIRECT = null
  })
  if (!state.LOGIN) await forgetCard()
}

/** The wallet names her last: until then the next start knows that there is something left to be removed. */
async function forgetCard() {
  await forgetTraces()
  state.CARD.cliente = {}
  await SALVA_CARD().catch(async error => {
    console.warn(error)
    // A full disk takes no change. The next start makes the wallet anew, if there is nothing else in it.
    const isOnly = !!window.shell?.seed && Object.keys(state.CARDS).length === 1
    if (isOnly) await file_cancella('cards.json', { root: 'app', no_check: true }).catch(console.warn)
  })
}

/** Ends a sign-out that was cut off. To be called before anything that the device keeps is read. */
export async function finishSignOut() {
  if (!state.CARD.cliente?.hasRecord) return
  const hasRecord = await file_leggi(FILE).then(
    () => true,
    (error: FileError) => error.code !== 'missing',
  )
  if (!hasRecord) await forgetCard()
}

/** What the device keeps for one customer is not for the next. */
async function forgetTraces() {
  await emit('customerGone')
  await inTurn(async () => {
    await Promise.allSettled([
      svuota_cartella('kept'),
      svuota_cartella('chat'),
      file_cancella(PHOTO),
      file_cancella(PENDING_REGISTRATION),
      host() ? file_cancella(cardRequestMarker(), { root: 'app' }) : keepText(cardRequestMarker(), ''),
    ])
  })
}

const shown = (name: string, balance: number) => (isOn(name) ? balance : ('no' as const))

/**
 * What the wallet file tells of a customer. A sign-in leaves out the balances that the shop does not show, and one by
 * card also what changes with the type of the card; the next refresh brings both.
 */
export function cardSummary(dati: Dati, after: 'login' | 'login_card' | 'refresh'): Cliente {
  const { nome, cognome, codice_chiaro: numero_chiaro, pin, saldo_punti, saldo_credito } = dati
  const summary: Cliente = { nome, cognome, numero_chiaro, pin, saldo_punti, saldo_credito, hasRecord: true }
  if (after !== 'refresh') {
    summary.saldo_punti = shown('mostra_punti', saldo_punti)
    summary.saldo_credito = shown('mostra_credito', saldo_credito)
  }
  if (after === 'login_card') return summary
  const { tipo_card_grafica, tipo_card_grafica_data, card_scadenza, giorni_scadenza, rinnovabile } = dati
  return { ...summary, tipo_card_grafica, tipo_card_grafica_data, card_scadenza, giorni_scadenza, rinnovabile }
}

/** Changes fields of the signed-in customer, on the device too. */
export async function updateLocalLoginData(updated: Partial<Dati>): Promise<Dati> {
  if (!state.DATI) throw exception()
  known = ++asked
  state.DATI = { ...state.DATI, ...updated }
  await SALVA_DATI()
  return state.DATI
}

/** Brings in everything that the server knows of the customer. */
export async function updateLocalLoginDataFromRemote(): Promise<Dati> {
  const isStill = sameCustomer()
  const { responseJSON } = await webserviceAsync('dati_cliente_full.php', {}, { json: true })
  const news = changesOf(readDati)(responseJSON)
  if (!isStill() || !isHers(news)) throw exception()
  if (!news.codice_chiaro && news.tipo_card !== NO_CARD) delete news.codice_chiaro
  return updateLocalLoginData(news)
}
