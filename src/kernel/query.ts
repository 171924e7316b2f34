import { parseJson } from './util'

const afterFirst = (text: string, mark: string) => {
  const at = text.indexOf(mark)
  return at < 0 ? '' : text.slice(at + mark.length)
}

/** A lone "%" is no code and stays. */
export function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** The query of an address. Values stay encoded; the record has no prototype, since any link can name its keys. */
export function qstring2array(url = location.href): Record<string, string> {
  const map: Record<string, string> = Object.create(null)
  const query = afterFirst(url, '?')
  if (!query) return map
  for (const part of query.split('&')) {
    const at = part.indexOf('=')
    map[part.slice(0, Math.max(at, 0))] = part.slice(at + 1)
  }
  return map
}

/** Values are taken as they are; empty ones are left out. */
export const array2qstring = (map: Record<string, unknown>) =>
  Object.entries(map)
    .filter(([, value]) => value)
    .map(([key, value]) => `${key}=${value}`)
    .join('&')

/** By these names page addresses tell who somebody is, or prove it, in the words of the server. */
const PEOPLE = ['customerToken', 'pin', 'loginInfo', 'dati']

/**
 * Takes the people out of a page address: they come from the running app only, while the rest may come from anywhere and be
 * shared with anybody.
 */
export function partPeople(url: string): { address: string; people?: Record<string, unknown> } {
  const request = qstring2array(url)
  const named = PEOPLE.filter(key => key in request)
  if (!named.length) return { address: url }
  const people: Record<string, unknown> = {}
  for (const key of named) {
    const text = decoded(request[key])
    people[key] = ['customerToken', 'pin'].includes(key) ? text : parseJson(text)
    delete request[key]
  }
  return { address: [url.split('?', 1)[0], array2qstring(request)].filter(Boolean).join('?'), people }
}

/** The page address of a record whose `azione` names the page and whose other fields are its parameters. */
export function buildActionUrl<A extends { azione: string }>({ azione, ...fields }: A): string {
  const query = Object.entries(fields).map(([key, value]) => `${key}=${value}`)
  return query.length ? `${azione}?${query.join('&')}` : azione
}

/** The record that a server page hands over behind "?data=", encoded twice. */
export function urlToJson(url: string): unknown {
  try {
    return parseJson(decodeURIComponent(decodeURIComponent(afterFirst(url, '?data=')))) ?? null
  } catch {
    return null
  }
}

export function parseUrl(address: string, base?: string): URL | undefined {
  try {
    return new URL(address, base)
  } catch {
    return undefined
  }
}
