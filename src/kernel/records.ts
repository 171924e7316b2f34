import { parseStringAsNumber } from './format'
import { plainText } from './markup'
import { isYes } from './util'

/** How a value of a service is read. What comes out is what its type says, whatever came in, and also when nothing did. */
export type Read<V = unknown> = (value: unknown) => V
export type Fields<T> = { [K in keyof T]-?: Read<T[K]> }
export type Known<R extends Read> = ReturnType<R>

/** Whatever it is that they have not got, servers write an empty text as well, or no. */
const isNone = (value: unknown) => value === undefined || value === null || value === '' || value === false

/** Nothing stays nothing, where it differs from a zero, a no or an empty list. */
export const optional =
  <V>(read: Read<V>): Read<V | undefined> =>
  value => {
    if (!isNone(value)) return read(value)
    // Whoever reads yes and no has been told.
    const no = value === false ? read(value) : undefined
    return no === false ? no : undefined
  }

/** An amount as people write it: "6,90", "€ 1.234,50". */
const WRITTEN = /^\D{0,8}\d[\d.,]*\D{0,8}$/

/** Not known when it is none. */
export const number: Read<number | undefined> = value => {
  if (isNone(value)) return undefined
  const read = Number(value)
  if (!Number.isNaN(read)) return read
  return WRITTEN.test(String(value)) ? parseStringAsNumber(value) : undefined
}

/** For what is added up or counted: none is 0. */
export const amount: Read<number> = value => number(value) ?? 0

export const flag: Read<boolean> = isYes

/** For what is so until a server says no. */
export const unlessNo: Read<boolean> = value => value === undefined || value === null || isYes(value)

/** As it stands: names and numbers of people, cards and things, what somebody typed, and markup for `<Markup>`. */
export const text: Read<string> = value => (isNone(value) || typeof value === 'object' ? '' : String(value))

/** The shop's own words, shown as text: servers write accents in them as entities, and tags. */
export const words: Read<string> = value => plainText(text(value))

/** As the server wrote it, since it goes back there. Compare it with `sameId`. */
export const id: Read<string | number> = value => (typeof value === 'number' ? value : text(value))

/** Of something that may not be there: servers write 0 for none. */
export const idOrNone: Read<string | number | undefined> = value => (Number(value ?? 0) === 0 ? undefined : id(value))

/** For what only goes back to the server, or is read later. */
export const asItIs = (value: unknown): unknown =>
  Array.isArray(value) ? value.map(asItIs) : value && typeof value === 'object' ? record({})(value) : value

/** Some servers send a list as a record with its positions as keys. */
export const list =
  <V>(read: Read<V>): Read<V[]> =>
  value =>
    Object.values(Object(typeof value === 'string' ? undefined : value))
      .filter(one => one !== null && one !== undefined)
      .map(read)

/** Records by their names. Some servers send an empty one as an empty list. */
export const byName =
  <V>(read: Read<V>): Read<Record<string, V>> =>
  value =>
    Object.fromEntries(
      Object.entries(Object(typeof value === 'string' ? undefined : value))
        .filter(([, one]) => !isNone(one))
        .map(([name, one]) => [name, read(one)]),
    )

/**
 * Reads a record of a service: `record({ name: words, price: amount, isNew: flag, sizes: list(size) })`. The compiler asks
 * for every field of a type that is named, `record<Dish>(…)`. Fields that nobody names stay as they are.
 */
export function record<T extends object>(fields: Fields<T>): Read<T> {
  const reads = Object.entries(fields) as [string, Read][]
  return value => {
    const copy: Record<string, unknown> = {}
    for (const [name, other] of Object.entries(Object(typeof value === 'string' ? undefined : value)))
      if (!Object.hasOwn(fields, name)) copy[name] = asItIs(other ?? undefined)
    for (const [name, read] of reads) {
      const known = read(Object(value)[name])
      // What is not known takes the place of nothing when the copy is laid over something else.
      if (known !== undefined) copy[name] = known
    }
    return copy as T
  }
}

/** Reads what an answer says, if only that there is nothing, to be laid over what is known already. */
export const changesOf =
  <T extends object>(read: Read<T>): Read<Partial<T>> =>
  value => {
    const said = Object(value)
    return Object.fromEntries(Object.entries(read(value)).filter(([name]) => said[name] !== undefined)) as Partial<T>
  }
