import { apri_ext } from '../kernel/browserFlow'
import { ialert } from '../kernel/dialogs'
import { env } from '../kernel/env'
import { host } from '../kernel/host'
import { webservice, webservice_componi } from '../kernel/legacy'
import { array2qstring } from '../kernel/query'
import { readKey, removeKey, writeKey } from '../kernel/storage'
import { l } from '../kernel/texts'
import type { Dati } from '../kernel/types'
import { parseJson } from '../kernel/util'
import { openPage } from '../nav/pages'
import { login_fun } from './signIn'

/** What the services answer that sign in with an account of somewhere else. */
export type SocialAnswer = {
  success?: boolean
  message?: string
  data?: { customerHasToCompleteData?: boolean; customerExists?: boolean; loginInfo?: Partial<Dati> }
}

const COMPLETION = 'complete_unlogged_dynamic_customer_data.html'

/** Signs in, or asks first for the data that the shop needs. */
export async function socialSignIn({ success, message, data }: SocialAnswer) {
  const { customerHasToCompleteData, customerExists, loginInfo } = data ?? {}
  if (!loginInfo) {
    if (success === false) await ialert(message || l.servizio_non_disponibile)
  } else if (!customerHasToCompleteData) await login_fun(JSON.stringify(loginInfo), null, 'no')
  else if (customerExists) {
    const customerToken = encodeURIComponent(loginInfo.token ?? '')
    await openPage({ url: `${COMPLETION}?confirmCustomer=1&customerToken=${customerToken}` })
  } else await openPage({ url: COMPLETION, requestObject: { loginInfo, confirmCustomer: 1 } })
}

const SESSION = 'GOOGLE_LOGIN_SESSION_UUID'
const STARTED = 'GOOGLE_LOGIN_TIMESTAMP'
const PATIENCE_MS = 300_000

/** A random name of version 4. Browsers make one themselves only where the connection is secure. */
function newUuid() {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  const hex = Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
  const variant = '89ab'[(bytes[8] ?? 0) % 4]
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-${variant}${hex.slice(17, 20)}-${hex.slice(20)}`
}

/** Begins a sign-in with Google, which goes on in the system's browser. The server then knows it by its name. */
export function startGoogleLogin() {
  const customerUuid = newUuid()
  const query = webservice_componi('', { customerUuid }).split('?')[1] ?? ''
  writeKey(SESSION, customerUuid)
  writeKey(STARTED, String(Date.now()))
  const fields = {
    client_id: encodeURIComponent(env.GOOGLE_CLIENT_ID),
    redirect_uri: encodeURIComponent(env.GOOGLE_REDIRECT_URL),
    response_type: 'code',
    scope: 'openid%20email%20profile',
    access_type: 'offline',
    prompt: 'consent',
    state: encodeURIComponent(query),
  }
  apri_ext(`${env.GOOGLE_LOGIN_URL}?${array2qstring(fields)}`)
  if (!host()) void ialert('Dopo aver completato il login, aggiorna la pagina')
}

let asking = false

/** Finishes a sign-in with Google, which began here and went on in the system's browser. */
export async function handleGoogleLogin() {
  const customerUuid = readKey(SESSION)
  const started = readKey(STARTED)
  if (!customerUuid || !started || asking) return
  const forget = () => {
    removeKey(SESSION)
    removeKey(STARTED)
  }
  if (!(Date.now() - Number.parseInt(started, 10) <= PATIENCE_MS)) return forget()
  asking = true
  const answer = parseJson<SocialAnswer>(await webservice('getGoogleCustomer.php', { customerUuid }, { json: true }))
  asking = false
  if (!answer) return
  forget()
  await socialSignIn(answer)
}
