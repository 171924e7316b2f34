import { data_usa, number_format, timeToDate } from './format'
import type { ExceptionRecord } from './types'

/** The failure value that promises of the app reject with. */
export const exception = (
  message?: string,
  status?: number | string,
  data?: unknown,
  extras?: Record<string, unknown>,
): ExceptionRecord => ({ data, message, status, ...extras })

export const resolvedPromise = <T = void>(value?: T) => Promise.resolve(value as T)
export const generateFailedPromise = (error: unknown): Promise<never> => Promise.reject(error)

/** Gives nothing for a text that is no JSON, or for none: `readOrder(parseJson(await webservice('order.php')))`. */
export function parseJson(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text ?? '')
  } catch {
    return undefined
  }
}

/** For what the app itself has written. */
export const storedJson = <T>(text: string | null | undefined) => parseJson(text) as T | undefined

/** A text cut inside an emoji ends in half a character, which no server can read. */
export const wellFormed = (text: string) => text.replace(/\p{Surrogate}/gu, '\uFFFD')

/** Functions and fields without a value drop out, dates become texts. */
export const deepClone = <T>(value: T): T => (value === undefined ? value : JSON.parse(JSON.stringify(value)))

/** Changes the record in place. Without one, the defaults themselves are the answer. */
export function fillDefault<T extends object, D extends object>(
  record: T | null | undefined,
  defaults: D,
  nullAsMissing = false,
): T & D {
  if (!record) return defaults as T & D
  const target = record as Record<string, unknown>
  for (const [key, value] of Object.entries(defaults))
    if (!Object.hasOwn(target, key) || (nullAsMissing && target[key] == null)) target[key] = value
  return record as T & D
}

/** The server writes ids as numbers and as texts. */
export const sameId = (one: unknown, other: unknown) => String(one) === String(other)

/** Servers say yes and no in several ways. */
export const isYes = (value: unknown) => !['', '0', 'false', 'no'].includes(String(value ?? ''))

export const wait = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))

export const isExecutable = (value: unknown): value is (...args: never[]) => unknown => typeof value === 'function'

/** Ends early when `visit` answers exactly false. Answers whether there was anything to walk. */
export function foreach<T>(
  collection: readonly T[] | Record<string, T> | null | undefined,
  visit: (value: T, key: string, collection: readonly T[] | Record<string, T>) => unknown,
  skipFunctions = false,
): boolean {
  if (!collection || !isExecutable(visit)) return false
  for (const [key, value] of Object.entries(collection)) {
    if (skipFunctions && isExecutable(value)) continue
    if (visit(value, key, collection) === false) break
  }
  return true
}

/** Money is counted in cents: 0.1 + 0.2 is not 0.3. */
export const cents = (amount: unknown) => Math.round(Number(amount) * 100) || 0

export const formatCurrency = (price: number | string) => number_format(price, 2, ',', '.')

export const convertDateToEnglishDate = (date: Date) => data_usa(timeToDate(date.getTime(), 'no'))

export function getHumanTimeDifference(minutes: number): string {
  const hours = Math.trunc(minutes / 60)
  const rest = minutes - 60 * hours
  return (hours > 0 ? `${hours}h ` : '') + (rest > 0 ? `${rest}min.` : '')
}

/** No service answers with a page: public networks do, and servers that have failed. */
export const isWebPage = (text: string) => /^\s*</.test(text)
