import { isSpare } from './necessary'
import type { Call } from './registry'

/** Says a value otherwise; `undefined` leaves the field out. The record itself is the field `within` of another. */
type Say = (value: unknown, field: string, record: object, within: string, service: string) => unknown

const isEmpty = (value: unknown) => value === '' || value === false || (Array.isArray(value) && !value.length)
const isRecord = (value: unknown): value is Record<string, unknown> => !!value && typeof value === 'object'

/** What people have written of themselves, and what programs read: nobody writes that with entities. */
const PLAIN =
  /^(cognome|email|phone|name|surname|action|formOutput|logo|nota|note|queryStringAddition|testo|token|text)$|url|color|icon/i
const MARKS: Record<string, string> = { '\u0300': 'grave', '\u0301': 'acute', '\u0302': 'circ', '\u0308': 'uml' }

function withEntities(text: string): string {
  if (/&#?\w+;|^[[{]|:\/\/|\.(html|php|png|webp|svg)\b/.test(text)) return text
  return text.replace(/[&€]|[à-üÀ-Ü]/g, sign => {
    const [letter, mark = ''] = sign.normalize('NFD')
    if (sign === '&') return '&amp;'
    return sign === '€' ? '&euro;' : MARKS[mark] ? `&${letter}${MARKS[mark]};` : sign
  })
}

/** Here nothing means yes. */
const UNLESS_NO = /^(allowCustomerToSeeCatalog|isAddable|isRemovable|valid|cut_long_description)$/

/** How servers of other makes write the same answers. */
const DIALECTS = {
  /** All as texts. */
  texts: value =>
    typeof value === 'boolean' ? String(Number(value)) : typeof value === 'number' ? String(value) : value,
  /** Numbers wherever a text could be one. */
  numbers: value =>
    typeof value === 'boolean' || (typeof value === 'string' && value && String(Number(value)) === value)
      ? Number(value)
      : value,
  nulls: (value, field) => (isEmpty(value) && !UNLESS_NO.test(field) ? null : value),
  /** A no for whatever it has not got. */
  falses: (value, field) => ((value === null || isEmpty(value)) && !UNLESS_NO.test(field) ? false : value),
  /** What is empty is not there at all. */
  nothing: (value, field) => (value === null || (isEmpty(value) && !UNLESS_NO.test(field)) ? undefined : value),
  /** Lists as records with their positions as keys, and no as an empty text. */
  records: value => (value === false ? '' : Array.isArray(value) && value.length ? { ...value } : value),
  entities: (value, field, record) =>
    typeof value === 'string' && !PLAIN.test(field) && !('cognome' in record) ? withEntities(value) : value,
  /** It knows requests, orders and movements by no name. */
  nameless: (value, field) => (['richiesta', 'esito_richieste'].includes(field) ? undefined : value),
  /** No word more than it must. */
  sparse: (value, field, _, within, service) => (isSpare(service, within, field, value) ? undefined : value),
} satisfies Record<string, Say>

export type Dialect = keyof typeof DIALECTS
export const DIALECT_NAMES = Object.keys(DIALECTS) as Dialect[]

/** The same answer as another server gives it. Only the answers of services have dialects. */
export function said(answer: unknown, dialect?: string, service = ''): unknown {
  if (!dialect) return answer
  const say = DIALECTS[dialect as Dialect] as Say | undefined
  if (!say) throw new Error(`"${dialect}" is none of ${DIALECT_NAMES.join(', ')}`)
  const otherwise = (value: unknown, field: string, record: object, within: string): unknown =>
    say(inside(value, field || within), field, record, within, service)
  const inside = (value: unknown, name: string): unknown => {
    if (Array.isArray(value)) return value.map(one => otherwise(one, '', value, name) ?? null)
    if (!isRecord(value)) return value
    return Object.fromEntries(Object.entries(value).map(([field, one]) => [field, otherwise(one, field, value, name)]))
  }
  // What is nothing at all stays what it is.
  return isRecord(answer) ? (otherwise(JSON.parse(JSON.stringify(answer)), '', {}, '') ?? answer) : answer
}

/** Whether it knows what has become of a request. */
export const isDeaf = ({ name }: Call, dialect?: string) => dialect === 'nameless' && name === 'esito_richiesta.php'
