import { readKey, removeKey, writeKey } from '../kernel/storage'

const SESSION = 'GOOGLE_LOGIN_SESSION_UUID'
const STARTED = 'GOOGLE_LOGIN_TIMESTAMP'
const PATIENCE_MS = 300_000

/** A sign-in with Google has begun here, and goes on in the system's browser. The server knows it by this name. */
export function beginGoogleSession(customerUuid: string) {
  writeKey(SESSION, customerUuid)
  writeKey(STARTED, String(Date.now()))
}

export function forgetGoogleSession() {
  removeKey(SESSION)
  removeKey(STARTED)
}

/** The name of the sign-in that is still open. */
export function openGoogleSession(): string | undefined {
  const customerUuid = readKey(SESSION)
  const started = readKey(STARTED)
  if (!customerUuid || !started) return undefined
  if (Date.now() - Number.parseInt(started, 10) <= PATIENCE_MS) return customerUuid
  forgetGoogleSession()
  return undefined
}
