import { nocache } from './cache'
import { env } from './env'
import { basename, file_leggi, file_scrivi } from './files'
import { whileBlocked } from './guard'
import { host } from './host'
import { state } from './state'
import type { JsonRecord, RequestRecord } from './types'
import { isWebPage, parseJson } from './util'

export { nocache }

/**
 * Whether an answer is kept on the device, and when the kept one is used. 1: when the request fails. 2: always, once
 * there is one. 3: as 2, and the server is asked again for the next time.
 */
type Backup = 0 | 1 | 2 | 3

export type RequestOptions = {
  method?: 'GET' | 'POST'
  backup?: Backup
  /** An answer that is no JSON counts as a failure. */
  json?: boolean
  timeout?: number
  signal?: AbortSignal
}

const NO_ANSWER: RequestRecord = { status: 0, responseText: '' }

/** A posted query travels as the body, as it was composed; its "?" stays in the address. */
async function send(address: string, options: RequestOptions): Promise<RequestRecord> {
  const { method = 'POST', json = false, timeout = 15_000, signal } = options
  const end = method === 'POST' && address.includes('?') ? address.indexOf('?') + 1 : address.length
  const limit = AbortSignal.timeout(timeout)
  const record = { ...NO_ANSWER }
  try {
    const response = await fetch(nocache(address.slice(0, end)), {
      method,
      signal: signal ? AbortSignal.any([signal, limit]) : limit,
      ...(method === 'POST' && {
        headers: { 'Content-Type': 'application/x-www-form-urlencoded; charset=UTF-8' },
        body: address.slice(end),
      }),
    })
    record.responseText = await response.text()
    record.status = response.status
    if (!response.ok) throw record
  } catch {
    throw record
  }
  return json ? withJson(record) : record
}

function withJson(record: RequestRecord): JsonRecord {
  const responseJSON = parseJson(record.responseText)
  if (responseJSON === undefined || responseJSON === null) throw record
  return { ...record, responseJSON }
}

const isRemote = (address: string) => /^https?:/i.test(address)

async function readFile(name: string, json = false): Promise<RequestRecord> {
  const record = { status: 200, responseText: await file_leggi(name).catch(() => '') }
  if (!record.responseText) throw { ...NO_ANSWER }
  return json ? withJson(record) : record
}

const copyOf = (address: string) => `downloads/${basename(address.split('?')[0])}`

/** Servers in trouble answer, too: with a page, "false", or a record of what has happened. */
function isWorthKeeping(text: string) {
  const answer = parseJson(text)
  const { error, status } = Object(answer)
  return text !== '' && !isWebPage(text) && answer !== false && !error && !(Number(status) >= 400)
}

const customer = () => (state.LOGIN ? state.DATI?.token : undefined)

async function sendAndKeep(address: string, options: RequestOptions): Promise<RequestRecord> {
  const asking = customer()
  const record = await send(address, options)
  // What a customer was told is not for the one who signs in next.
  const isOurs = !asking || asking === customer()
  if (isOurs && isWorthKeeping(record.responseText))
    file_scrivi(copyOf(address), record.responseText).catch(console.warn)
  return record
}

/** Rejects with a request record too. An address without a scheme is a file of the card's folder. */
export function asincrono(address: string, options: RequestOptions & { json: true }): Promise<JsonRecord>
export function asincrono(address: string, options?: RequestOptions): Promise<RequestRecord>
export async function asincrono(address: string, options: RequestOptions = {}): Promise<RequestRecord> {
  const { json } = options
  if (!isRemote(address)) return readFile(address, json)
  const backup = host() ? (options.backup ?? 0) : 0
  if (!backup) return send(address, options)
  if (backup >= 2) {
    const copy = await readFile(copyOf(address), json).catch(() => undefined)
    if (copy) {
      // After the caller has worked with the copy.
      if (backup === 3) setTimeout(() => sendAndKeep(address, { json }).catch(() => {}))
      return copy
    }
  }
  try {
    return await sendAndKeep(address, options)
  } catch (failure) {
    if (backup === 1) return readFile(copyOf(address), json)
    throw failure
  }
}

/** The answer's text, or null. The user is held back meanwhile; `quiet` is for what only reads. */
export async function sincrono(
  address: string,
  { quiet = false, ...options }: RequestOptions & { quiet?: boolean } = {},
): Promise<string | null> {
  const asked = asincrono(address, options)
  try {
    return (await (quiet || !isRemote(address) ? asked : whileBlocked(asked))).responseText || null
  } catch (failure) {
    const { status, responseText } = failure as RequestRecord
    return (env.DEBUG_MODE && status === 200 && responseText) || null
  }
}

export const isConnected = () => host()?.online() ?? true

type AjaxOptions = {
  url: string
  method: string
  data?: unknown
  timeout?: number
  headers?: { key: string; value: string }[]
}

/** For services of others. Rejects with their answer, parsed when it is JSON, or with nothing when none came. */
export async function makeAjaxRequest({ url, method, data, timeout, headers = [] }: AjaxOptions): Promise<unknown> {
  if (!url || !method) throw 'Missing required parameters: url and method'
  const sent = new Headers({ 'Content-Type': 'application/json' })
  for (const { key, value } of headers) sent.set(key, value)
  const answer = await fetch(url, {
    method,
    headers: sent,
    body: data === undefined ? undefined : JSON.stringify(data),
    signal: timeout ? AbortSignal.timeout(timeout) : undefined,
  })
    .then(async response => ({ response, text: await response.text() }))
    .catch(() => undefined)
  if (!answer) throw undefined
  const { response, text } = answer
  const parsed = parseJson(text)
  const isJson = /json/i.test(response.headers.get('Content-Type') ?? '')
  if (response.ok && !isJson) return text
  if (response.ok && parsed !== undefined) return parsed
  throw parsed ?? text
}
