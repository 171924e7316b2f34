import { ialert } from '../kernel/dialogs'
import { webservice } from '../kernel/legacy'
import { readKey, removeKey } from '../kernel/storage'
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
