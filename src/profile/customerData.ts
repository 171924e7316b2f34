import { ialert, unexpectedAnswer } from '../kernel/dialogs'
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

/** Of an address a browser shows no blanks around it: a form must not hold any either. */
export const customerData = (record: Partial<Dati> = state.DATI ?? {}) =>
  Object.fromEntries(FIELDS.map(name => [name, (record[name] ?? '').trim()])) as CustomerData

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
