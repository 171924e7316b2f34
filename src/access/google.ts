import { apri_ext } from '../kernel/browserFlow'
import { ialert } from '../kernel/dialogs'
import { env } from '../kernel/env'
import { host } from '../kernel/host'
import { randomUuid } from '../kernel/identity'
import { webservice, webservice_componi } from '../kernel/legacy'
import { array2qstring } from '../kernel/query'
import { on } from '../kernel/signals'
import { readKey, removeKey, writeKey } from '../kernel/storage'
import { parseJson } from '../kernel/util'
import { type SocialAnswer, socialSignIn } from './social'

const SESSION = 'GOOGLE_LOGIN_SESSION_UUID'
const STARTED = 'GOOGLE_LOGIN_TIMESTAMP'
const PATIENCE_MS = 300_000

/** Begins a sign-in with Google, which goes on in the system's browser. The server then knows it by its name. */
export function startGoogleLogin() {
  const customerUuid = randomUuid()
  // Google is told nothing of who may be signed in here.
  const query = webservice_componi('', { customerUuid, token: undefined }).split('?')[1] ?? ''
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

function forget() {
  removeKey(SESSION)
  removeKey(STARTED)
}
on('customerGone', forget)

let asking = false

/** Finishes a sign-in with Google, which began here and went on in the system's browser. */
export async function handleGoogleLogin() {
  const customerUuid = readKey(SESSION)
  const started = readKey(STARTED)
  if (!customerUuid || !started || asking) return
  if (!(Date.now() - Number.parseInt(started, 10) <= PATIENCE_MS)) return forget()
  asking = true
  const answer = parseJson<SocialAnswer>(await webservice('getGoogleCustomer.php', { customerUuid }, { json: true }))
  asking = false
  if (!answer) return
  forget()
  await socialSignIn(answer)
}
