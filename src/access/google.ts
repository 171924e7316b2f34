import { apri_ext } from '../kernel/browserFlow'
import { ialert } from '../kernel/dialogs'
import { env } from '../kernel/env'
import { host } from '../kernel/host'
import { randomUuid } from '../kernel/identity'
import { webservice, webservice_componi } from '../kernel/legacy'
import { array2qstring } from '../kernel/query'
import { parseJson } from '../kernel/util'
import { beginGoogleSession, forgetGoogleSession, openGoogleSession } from './googleSession'
import { socialSignIn } from './social'

/** Begins a sign-in with Google, which goes on in the system's browser. The server then knows it by its name. */
export function startGoogleLogin() {
  const customerUuid = randomUuid()
  // Google is told nothing of who may be signed in here.
  const query = webservice_componi('', { customerUuid, token: undefined }).split('?')[1] ?? ''
  beginGoogleSession(customerUuid)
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
  const customerUuid = openGoogleSession()
  if (!customerUuid || asking) return
  asking = true
  const answer = parseJson(await webservice('getGoogleCustomer.php', { customerUuid }, { json: true }))
  asking = false
  if (!answer) return
  forgetGoogleSession()
  await socialSignIn(answer)
}
