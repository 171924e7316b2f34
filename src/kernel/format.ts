const DAYS = ['Domenica', 'Lunedì', 'Martedì', 'Mercoledì', 'Giovedì', 'Venerdì', 'Sabato']

/** Halves go up, towards positive infinity. */
export const arrotonda = (n: number, decimals = 0) => Math.round(n * 10 ** decimals) / 10 ** decimals

/** Takes numbers, or texts in the English style; what cannot be read counts as 0. */
export function number_format(number: number | string, decimals = 0, decimalSeparator = '.', thousandsSeparator = ',') {
  const value = Number(String(number).replace(/[^\d+\-Ee.]/g, ''))
  const places = Math.abs(decimals) || 0
  const [whole, fraction = ''] = String(arrotonda(Number.isFinite(value) ? value : 0, places)).split('.')
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, () => thousandsSeparator)
  return places ? grouped + decimalSeparator + fraction.padEnd(places, '0') : grouped
}

/** Reads an amount as a page shows it: "1.234,50 &euro;". */
export const text2float = (text: string) =>
  text === '' ? 0 : Number.parseFloat(text.replace(' &euro', '').replaceAll('.', '').replaceAll(',', '.'))

/** Reads a number in the European or the English style. */
export function parseStringAsNumber(value: unknown): number {
  const text = String(value ?? '').replace(/[^\d.,-]/g, '')
  let digits = text.replaceAll('-', '')
  const comma = digits.lastIndexOf(',')
  const point = digits.lastIndexOf('.')
  if (comma > point) digits = digits.replaceAll('.', '').replace(',', '.')
  else if (comma >= 0) digits = digits.replaceAll(',', '')
  const number = Number.parseFloat(digits) || 0
  return text.startsWith('-') ? -number : number
}

export const capitalize = (text?: string | null) => (text ? text[0].toUpperCase() + text.slice(1) : '')

/** The beginning of a text. A cut through an emoji would leave a broken sign. */
export const startOf = (text: string, length: number) => text.slice(0, length).replace(/\p{Surrogate}$/u, '')

/** A text that is longer is cut, and says so. */
export const maxLength = (text: string, length: number) =>
  text.length > length ? `${startOf(text, length).trimEnd()}…` : text

/** Blanks go from both ends of every line, and empty lines from both ends of the text. */
export const trim = (text?: string | null) =>
  text
    ? text
        .split('\n')
        .map(line => line.trim())
        .join('\n')
        .trim()
    : undefined

/** For text between tags and in attributes with double quotes: the single quote stays. */
export const htmlEntities = (value: unknown) =>
  String(value).replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('"', '&quot;')

export const sporca = (text: string) => text.replaceAll('`', "'")

const WORD = '[^\\s@"<>()[\\]\\\\.,;:]+'
const EMAIL = new RegExp(
  `^(${WORD}(\\.${WORD})*|".+")@(\\[\\d{1,3}(\\.\\d{1,3}){3}\\]|([a-z\\d-]+\\.)+[a-z]{2,})$`,
  'i',
)
export const validEmail = (text: string) => EMAIL.test(text)

/** Whether the text is one JSON value other than null. */
export function checkJSON(value: unknown): boolean {
  try {
    return JSON.parse(String(value)) !== null
  } catch {
    return false
  }
}

/** A file may hold two records, one written behind the other: the last one counts. */
export function double_json(text: string): string {
  const last = text.slice(text.lastIndexOf('}{') + 1)
  return !checkJSON(text) && text.includes('}{') && checkJSON(last) ? last : text
}

export const disegnaStelle = (count: number, max = 5) =>
  Array.from({ length: max || 5 }, (_, i) => `<i class="fa fa-star${i + 1 <= count ? '' : '-o'}"></i> `).join('')

const two = (n: number) => String(n).padStart(2, '0')
const day = (date: Date) => `${two(date.getDate())}/${two(date.getMonth() + 1)}/${date.getFullYear()}`

export function timeToDate(time?: number, showTime?: 'no'): string {
  const date = new Date(time || Date.now())
  if (showTime === 'no') return day(date)
  return `${day(date)} ${two(date.getHours())}:${two(date.getMinutes())}:${two(date.getSeconds())}`
}

export const weekDay = (time: number) => DAYS[new Date(time).getDay()]

/** A short form that says more the nearer the time is: the hour, "Ieri", the weekday, the date. */
export function humanDate(time: number | string, inMilliseconds = true): string {
  const moment = Number.parseInt(String(time), 10) * (inMilliseconds ? 1 : 1000)
  const now = Date.now()
  const date = new Date(moment)
  if (now - moment >= 7 * 86_400_000) return day(date)
  if (day(new Date(now - 86_400_000)) === day(date)) return 'Ieri'
  if (day(new Date(now)) === day(date)) return `${two(date.getHours())}:${two(date.getMinutes())}`
  return weekDay(moment)
}

export const getDateString = (offsetSeconds = 0) => data_usa(timeToDate(Date.now() + offsetSeconds * 1000, 'no'))

/** Seconds since 1970. */
export const strtotime = (date = new Date()) => Math.floor(date.getTime() / 1000)

/** The age in whole years; it may change a day early or late. */
export function calcolaEta(birthDate: string): number {
  const born = Date.parse(birthDate.includes('/') ? data_usa(birthDate) : birthDate)
  return Math.abs(new Date(Date.now() - born).getUTCFullYear() - 1970)
}

/** YYYY-MM-DD to DD/MM/YYYY, and back. */
export const data_ita = (text: string) => text.split('-').reverse().join('/')
export const data_usa = (text: string) => text.split('/').reverse().join('-')

export function italianDateTime(text: string): string {
  const [date, time] = text.split(' ')
  return `${data_ita(date)} ${time}`
}
