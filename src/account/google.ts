/*
 * Picks up a pending sign-in from two stored keys, asks the web service for its customer and
 * passes the answer to socialSignIn.
 */
import { webservice } from '../kernel/legacy'
import { readKey, removeKey } from '../kernel/storage'
import { parseJson } from '../kernel/util'
import { type SocialAnswer, socialSignIn } from './social'

const SESSION = 'GOOGLE_LOGIN_SESSION_UUID'
const STARTED = 'GOOGLE_LOGIN_TIMESTAMP'
const PATIENCE_MS = 300_000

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
  // Negated so that a timestamp that parses to NaN is forgotten too.
  if (!(Date.now() - Number.parseInt(started, 10) <= PATIENCE_MS)) return forget()
  asking = true
  const answer = parseJson<SocialAnswer>(await webservice('getGoogleCustomer.php', { customerUuid }, { json: true }))
  asking = false
  // The keys stay when nothing could be parsed, so a later call can ask again.
  if (!answer) return
  forget()
  await socialSignIn(answer)
}
