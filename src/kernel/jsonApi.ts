import { env } from './env'
import {
  device_platform,
  device_uuid,
  getAndSaveDeviceUuid,
  isInstalledTotemModeEnabled,
  isTotemModeEnabled,
  randomUuid,
} from './identity'
import { parseUrl } from './query'
import { emit } from './signals'
import { state } from './state'
import { readKey, removeKey, writeKey } from './storage'
import { l } from './texts'
import type { ExceptionRecord } from './types'
import { exception, isWebPage, parseJson, wellFormed } from './util'

type Options = {
  zeltoToken?: string
  timeout?: number
  /** Does not name the open cart, which the server would otherwise take the call to be about. */
  withoutCart?: boolean
  /** Does not name the customer who has signed in. */
  asGuest?: boolean
}
/** What came is not known before somebody has read it. */
export type Reply = { data: unknown; message?: string; status?: number | string }

const OVERRIDE = 'OVERRIDE_ZELTO_SERVER_URL'

/** Chosen when first needed, and again after the server has named another one. */
let base: string | undefined

/** The customer's token goes to the server of the build and to the maker's domain only. */
function isTrusted(address: string): boolean {
  const url = parseUrl(address)
  const own = parseUrl(env.ZELTO_SERVER_BASE_URL)
  return (
    !!url &&
    !url.username &&
    (url.protocol === 'https:' || url.protocol === own?.protocol) &&
    (url.hostname === own?.hostname || url.hostname.endsWith(env.TRUSTED_DOMAIN))
  )
}

function trustedBase(address: string): string {
  if (isTrusted(address)) return address
  console.warn("server pezzotto, ripristino l'originale")
  return env.ZELTO_SERVER_BASE_URL
}

function chooseBase(): string {
  const override = readKey(OVERRIDE)
  if (!override) return env.DEBUG_MODE ? env.ZELTO_SERVER_BASE_URL_DEBUG : env.ZELTO_SERVER_BASE_URL
  const chosen = trustedBase(override)
  if (chosen !== override) writeKey(OVERRIDE, chosen)
  console.info('START UP zeltoServerOverriden: ', chosen)
  return chosen
}

/** The address that JSON API calls go to. */
export const zeltoServerBaseUrl = () => (base ??= chooseBase())

/** The server can move this device to another JSON API; without an address it moves back. */
export function handleCanaryOverride(url?: string | null) {
  const before = readKey(OVERRIDE) || null
  const after = url ? trustedBase(url) : null
  if (after === before) return
  if (after) writeKey(OVERRIDE, after)
  else removeKey(OVERRIDE)
  base = undefined
  console.info(after ? `aggiorno override zelto server ${after}` : 'tolgo override con zelto server')
  emit('serverChanged')
}

function commonFields({ withoutCart, asGuest }: Options): Record<string, unknown> {
  const customerToken = !asGuest && (state.TOTEM_CONFIG.customer || (state.LOGIN ? state.DATI : undefined))?.token
  return {
    appName: state.NOME_APP,
    appLanguage: state.LANGUAGE,
    appUuid: device_uuid(),
    isTotem: Number(isTotemModeEnabled()),
    isWindowsTotem: Number(isInstalledTotemModeEnabled()),
    isApp: state.EMULATORE ? 0 : 1,
    appPlatform: device_platform(),
    deviceUuid: getAndSaveDeviceUuid(),
    ...(state.cart.uuid && !withoutCart && { currentCartUuid: state.cart.uuid, currentStoreId: state.cart.storeId }),
    ...(customerToken && { customerToken }),
  }
}

/** Lists as key[]=value, records as key[field]=value. */
function formPairs(key: string, value: unknown): [string, string][] {
  if (typeof value !== 'object' || value === null) return [[key, String(value ?? '')]]
  const isList = Array.isArray(value)
  return Object.entries(value).flatMap(([name, item]) =>
    formPairs(`${key}[${isList && (typeof item !== 'object' || item === null) ? '' : name}]`, item),
  )
}

/** The HTTP status of an error that a record tells of itself: some servers answer 200 when they have failed. */
export function errorIn(body: unknown): number | undefined {
  const status = Number(Object(body).status)
  return status >= 400 && status < 600 ? status : undefined
}

async function call(
  method: string,
  path: string,
  fields: object = {},
  { zeltoToken = state.GRUPPO?.zeltoToken, timeout = 35_000, ...named }: Options = {},
): Promise<Reply> {
  const absolute = /^(https?)?:\/\//.test(path)
  const all: Record<string, unknown> = JSON.parse(JSON.stringify({ ...fields, ...commonFields(named) }), (_, value) =>
    typeof value === 'string' ? wellFormed(value) : value,
  )
  let url = absolute ? path : `${zeltoServerBaseUrl()}/${path}`
  const add = (query: string) => {
    if (query) url += (url.includes('?') ? '&' : '?') + query
  }
  if (absolute && !isTrusted(path)) {
    delete all.customerToken
    zeltoToken = undefined
  }
  if (readKey('LOG_ERRORS') === '1') add('throwErrors=1')
  if (method === 'GET')
    add(new URLSearchParams(Object.entries(all).flatMap(([key, value]) => formPairs(key, value))).toString())

  let text = ''
  let httpStatus = 0
  let ok = false
  try {
    const response = await fetch(url, {
      method: method === 'GET' ? 'GET' : 'POST',
      headers: {
        Accept: 'application/json',
        'Content-Type': 'application/json',
        'X-HTTP-Method-Override': method,
        ...(zeltoToken && { Token: zeltoToken }),
      },
      body: method === 'GET' ? undefined : JSON.stringify(all),
      signal: AbortSignal.timeout(timeout),
    })
    text = await response.text()
    httpStatus = response.status
    ok = response.ok
  } catch {
    throw exception(l.controlla_connessione, 0, undefined, { lost: true })
  }
  const body = parseJson(text)
  const error = ok && errorIn(body)
  if (error) httpStatus = error
  else if (ok && body !== undefined) return (body ?? {}) as Reply
  // Public networks answer in place of the server until somebody has accepted their terms.
  if (httpStatus === 200)
    throw exception(isWebPage(text) ? l.controlla_connessione : text, 200, undefined, { lost: true })
  const { message, status, data } = Object(body)
  const isRefusal = httpStatus < 500 || (!error && (message || status))
  const extras = { httpStatus, ...(!isRefusal && { lost: true }), ...(message && status && { isOwn: true }) }
  if (body === undefined) throw exception(isWebPage(text) ? '' : text, httpStatus, undefined, extras)
  // An empty list is how some servers write an empty record.
  throw exception(message, status ?? httpStatus, data && String(data) ? data : undefined, extras)
}

/** Whether a server has said no, and not only that it cannot answer now. */
export function isRefused(failure: unknown): boolean {
  const { httpStatus, message, isOwn } = Object(failure) as ExceptionRecord
  const status = Number(httpStatus)
  return !!isOwn && !!message && status >= 400 && status < 500 && ![401, 403, 404, 408, 429].includes(status)
}

type Verb = (path: string, fields?: object, options?: Options) => Promise<Reply>

const said = (data: unknown, { message }: Reply): unknown => {
  if (data) return data
  throw exception(message, undefined, undefined, { lost: true })
}

/** The record that an answer brings. One with nothing in it has come from a server that could not say more. */
export const recordOf = (reply: Reply) => said(Object.keys(Object(reply.data)).length && reply.data, reply)

/** The same of an answer that only has lists: where they are empty, some servers leave them out. */
export const listsOf = (reply: Reply) => said(reply.data, reply)

/** All four reject with an exception record. */
export const zeltoServerGet: Verb = (path, fields, options) => call('GET', path, fields, options)
export const zeltoServerPost: Verb = (path, fields, options) => call('POST', path, fields, options)
export const zeltoServerPut: Verb = (path, fields, options) => call('PUT', path, fields, options)
export const zeltoServerDelete: Verb = (path, fields, options) => call('DELETE', path, fields, options)

const PATIENCE_MS = 8_000

/**
 * For what may be said twice, such as a new number of pieces: says it again, under the same name, when no answer has come.
 * She would see the old one until the next change.
 */
export const saidAgain =
  (verb: Verb): Verb =>
  async (path, fields, options) => {
    const named = { ...fields, richiesta: randomUuid() }
    return verb(path, named, options).catch((failure: ExceptionRecord) => {
      if (!failure.lost) throw failure
      return verb(path, named, { ...options, timeout: PATIENCE_MS })
    })
  }
