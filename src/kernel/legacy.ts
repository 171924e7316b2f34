import { env } from './env'
import { asincrono, type RequestOptions, sincrono } from './http'
import { device_platform, device_uuid } from './identity'
import { state } from './state'
import type { RequestRecord } from './types'

export type Value = string | number | boolean | null | undefined

/**
 * The address of a legacy service with the parameters that every call carries. Each value is encoded here, once; a
 * field that is undefined is left out. `service` may bring a query of its own.
 */
export function webservice_componi(service: string, fields: Record<string, Value> = {}): string {
  const common: Record<string, Value> = {
    pid: state.GRUPPO?.pid ?? '',
    area_clienti: state.AREA_CLIENTI,
    app_nome: state.NOME_APP,
    lang: state.LANGUAGE,
    uuid: device_uuid(),
    platform: device_platform(),
    token: state.LOGIN ? state.DATI?.token : undefined,
    currentCartUuid: state.cart.uuid || undefined,
  }
  const query = [...Object.entries(fields), ...Object.entries(common)]
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${key}=${encodeURIComponent(value ?? '')}`)
  return `${env.WEBSERVICE_ROOT}${service}${service.includes('?') ? '&' : '?'}${query.join('&')}`
}

/** The answer's text, or null for every failure; the user waits meanwhile. */
export const webservice = (
  service: string,
  fields?: Record<string, Value>,
  options?: RequestOptions & { quiet?: boolean },
): Promise<string | null> => sincrono(webservice_componi(service, fields), options)

/** Rejects with a request record, which holds the text of an answer that should have been JSON. */
export const webserviceAsync = <T = unknown>(
  service: string,
  fields?: Record<string, Value>,
  options?: RequestOptions,
): Promise<RequestRecord & { responseJSON?: T }> =>
  asincrono(webservice_componi(service, fields), options) as Promise<RequestRecord & { responseJSON?: T }>
