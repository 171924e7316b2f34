import { headerPhoto, set_img_thumb } from '../customer/photo'
import { sameCustomer, updateLocalLoginData } from '../customer/record'
import { login_fun } from '../customer/signIn'
import { ialert, unexpectedAnswer } from '../kernel/dialogs'
import { type LegacyFields, webservice, webserviceAsync } from '../kernel/legacy'
import { state } from '../kernel/state'
import { l, type TextKey } from '../kernel/texts'
import type { Dati } from '../kernel/types'
import { openPage } from '../nav/pages'

const FIELDS = [
  'nome',
  'cognome',
  'email',
  'cellulare',
  'data_nascita',
  'sesso',
  'indirizzo',
  'citta',
  'provincia',
  'cap',
] as const

/** What a customer tells about herself, by the names of her record. */
export type CustomerData = Record<(typeof FIELDS)[number], string>

export const customerData = (record: Partial<Dati> = state.DATI ?? {}) =>
  Object.fromEntries(FIELDS.map(name => [name, String(record[name] ?? '')])) as CustomerData

/** For pages of the signed-in customer: anybody else signs in first, and comes back then. */
export function isForCustomer(): boolean {
  if (state.LOGIN) return true
  state.JS_REDIRECT = { do: 'page', url: state.ultima_area, title: state.ultimo_titolo }
  // In its place: back would lead here, and from here to the sign-in again.
  void openPage({ url: 'login.html', titolo: 'login', redirectMode: true })
  return false
}

/** Says why the server has not taken what a customer told. Screens differ in the words for an address that is somebody's. */
export function refuseData(answer: unknown, address: TextKey = 'no_unique_email') {
  if (answer === 'no_unique_email' || answer === 'no_unique_email_stop') return ialert(l[address])
  return answer === 'no_unique_cell' ? ialert(l.no_unique_cell) : unexpectedAnswer(answer)
}

const failed = (what: string) =>
  ialert(`Non è stato possibile salvare ${what}.\nControllare la connessione ad internet e riprovare.`)

/** What follows the "ok" of an answer; nothing when the server has not saved. */
const savedWith = (answer?: string | null) => /^\s*ok(.*)/s.exec(answer ?? '')?.[1].trim()

/** The record follows the server, even when the customer has left the page meanwhile. */
async function save(fields: LegacyFields, changes: (rest: string) => Partial<Dati>) {
  const isStill = sameCustomer()
  const { responseText: answer } = await webserviceAsync('salva_dati.php', fields)
  const rest = savedWith(answer)
  if (rest !== undefined && isStill()) await login_fun(JSON.stringify({ ...state.DATI, ...changes(rest) }), 'no')
  return { answer, rest }
}

/** Saves the data of the signed-in customer. Says what is wrong, wherever she is by then, and answers whether it is done. */
export async function saveCustomerData(data: CustomerData): Promise<boolean> {
  const { nome, cognome, email, cellulare: telefono, data_nascita, sesso, ...address } = data
  const { password } = state.DATI ?? {}
  const fields = { outputanag: 'si', nome, cognome, email, telefono, data_nascita, sesso, password, ...address }
  const saved = await save(fields, () => data).catch(() => undefined)
  if (!saved) void failed('i dati')
  else if (saved.rest === undefined) void refuseData(saved.answer)
  // The shop may thank her.
  else void ialert(/\|(.*)/s.exec(saved.rest)?.[1], { title: 'BONUS' })
  return saved?.rest !== undefined
}

const sendPhoto = (foto: string) =>
  save({ foto }, foto => ({ foto })).then(
    ({ rest }) => rest !== undefined,
    () => false,
  )

/** The same for her photo, a data address. */
export async function savePhoto(photo: string): Promise<boolean> {
  const isSaved = await sendPhoto(photo)
  if (!isSaved) void failed('la foto')
  return isSaved
}

/** The photo goes at once, and comes back when the server keeps it. Answers whether it has gone. */
export async function deletePhoto(): Promise<boolean> {
  headerPhoto.value = ''
  const isGone = await sendPhoto('')
  if (!isGone) await set_img_thumb()
  return isGone
}

/** Answers "ok" or the word for what is wrong. */
export async function changePassword(password_attuale: string, password_nuova_1: string): Promise<string | null> {
  const isStill = sameCustomer()
  const answer = await webservice('aggiorna_password.php', { password_attuale, password_nuova_1 })
  // Refreshes send the password of the record: the old one would be refused.
  if (answer === 'ok' && isStill()) await updateLocalLoginData({ password: password_nuova_1 }).catch(console.warn)
  return answer
}
