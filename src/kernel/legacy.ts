import { env } from './env'
import { asincrono, type RequestOptions, sincrono } from './http'
import { device_platform, device_uuid } from './identity'
import { asItIs, list } from './records'
import { state } from './state'
import type { JsonRecord, RequestRecord } from './types'
import { parseJson, wellFormed } from './util'

type Value = string | number | boolean | null | undefined
export type LegacyFields = Record<string, Value>

const encoded = (value: Value) => encodeURIComponent(wellFormed(String(value ?? '')))

/**
 * The address of a legacy service with the parameters that every call carries, unless a field of its own has the same
 * name. Each value is encoded here, once; a field that is undefined is left out. `service` may bring a query of its own.
 */
export function webservice_componi(service: string, fields: LegacyFields = {}): string {
  const common: LegacyFields = {
    pid: state.GRUPPO?.pid ?? '',
    area_clienti: state.AREA_CLIENTI,
    app_nome: state.NOME_APP,
    lang: state.LANGUAGE,
    uuid: device_uuid(),
    platform: device_platform(),
    token: state.LOGIN ? state.DATI?.token : undefined,
    currentCartUuid: state.cart.uuid || undefined,
  }
  const query = Object.entries({ ...fields, ...common, ...fields })
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${encoded(key)}=${encoded(value)}`)
  return `${env.WEBSERVICE_ROOT}${service}${service.includes('?') ? '&' : '?'}${query.join('&')}`
}

/** The answer's text, or null for every failure. The user is held back meanwhile; `quiet` is for what only reads. */
export const webservice = (
  service: string,
  fields?: LegacyFields,
  options?: RequestOptions & { quiet?: boolean },
): Promise<string | null> => sincrono(webservice_componi(service, fields), options)

/** Rejects with a request record, which holds the text of an answer that should have been JSON. */
export function webserviceAsync(
  service: string,
  fields: LegacyFields | undefined,
  options: RequestOptions & { json: true },
): Promise<JsonRecord>
export function webserviceAsync(
  service: string,
  fields?: LegacyFields,
  options?: RequestOptions,
): Promise<RequestRecord>
export async function webserviceAsync(service: string, fields?: LegacyFields, options?: RequestOptions) {
  return asincrono(webservice_componi(service, fields), options)
}

/** What an answer lists; some servers say null for nothing. A word for a failure may be JSON as well: it is thrown. */
export function entriesOf(answer: RequestRecord): unknown[] {
  const entries = parseJson(answer.responseText)
  const all = list(asItIs)(entries)
  if (typeof entries !== 'object' || all.some(one => typeof one !== 'object')) throw answer
  return all
}
