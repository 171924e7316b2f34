import type { Shell } from '../host/types'

/** The constants of `build.js`. */
export interface Build
  extends Pick<
    Shell,
    | 'NOME_APP'
    | 'NOME_APP_REMOTO'
    | 'CUSTOM_URL_SCHEME'
    | 'AREA_CLIENTI'
    | 'NOME_NEGOZIO'
    | 'PID'
    | 'ANDROID_PUSH_SENDER_ID'
  > {
  /** Local time, as "2027-01-31T10:00:00". */
  BUILD_DATE_TIME: string
  /** Where the content archive comes from. */
  SERVICE_HOST: string
  /** Offers a new download at every start, and shows script errors. */
  DEBUG_MODE: boolean
  /** null makes this a wallet of several shops' cards. */
  seed?: null
}

declare global {
  var BUILD: Build
}

export function seedOf(build: Build): string | null {
  if (build.seed === null) return null
  const { PID: pid, NOME_NEGOZIO: negozio, AREA_CLIENTI: area_clienti } = build
  const { NOME_APP: nome_app, CUSTOM_URL_SCHEME: custom_url_scheme } = build
  return JSON.stringify({ 0: { pid, negozio, area_clienti, nome_app, custom_url_scheme, cliente: {} } })
}

/** A package that is older than a week carries content that the server has most likely replaced. */
export const checkBuildTime = (builtAt: string, now = Date.now()) => (now - Date.parse(builtAt)) / 86_400_000 <= 7
