import { isYes } from './util'

export type Read<V = unknown> = (value: unknown) => V
type Reckoned<T> = { [K in keyof T]-?: NonNullable<T[K]> extends number | boolean ? K : never }[keyof T]
/** How the fields of a record are read. The compiler asks for every number, yes and no; the rest stays as it is. */
export type Fields<T> = { [K in Reckoned<T>]: Read<T[K]> } & { [K in keyof T]?: Read<T[K]> }

/** For a list or a record that may be missing in the copy, too; any other is there, however empty. */
export const optional =
  <V>(read: Read<V>): Read<V | undefined> =>
  value =>
    value === undefined ? undefined : read(value)

/** Servers write numbers as texts, too. What is none is not known. */
export const number = optional(value => {
  const read = value === '' ? Number.NaN : Number(value)
  return Number.isNaN(read) ? undefined : read
}) as Read<number>

export const flag = optional(isYes) as Read<boolean>

/** For numbers that nobody reckons with: of a card, or a PIN. */
export const text = optional(String) as Read<string>

/** Some servers send a list as a record with its positions as keys. */
export const list =
  <V>(read: Read<V>): Read<V[]> =>
  value =>
    Object.values(value ?? [])
      .filter(one => one !== null)
      .map(read)

const asItIs = (value: unknown): unknown =>
  Array.isArray(value) ? value.map(asItIs) : value && typeof value === 'object' ? record({})(value) : value

/**
 * Reads a record of a service: `record<Dish>({ price: number, isNew: flag, sizes: list(size) })`. What the server does
 * not know it leaves out, or says null: in the copy both are the same.
 */
export function record<T extends object>(fields: NoInfer<Fields<T>>): Read<T> {
  const reads = new Map(Object.entries(fields) as [string, Read][])
  return value => {
    const answer: Record<string, unknown> = Object(value)
    const copy: Record<string, unknown> = {}
    for (const name of new Set([...Object.keys(answer), ...reads.keys()])) {
      const known = (reads.get(name) ?? asItIs)(answer[name] ?? undefined)
      if (known !== undefined || name in answer) copy[name] = known
    }
    return copy as T
  }
}
