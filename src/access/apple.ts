import type { AppleAnswer } from '../../host/types'
import { sameCustomer } from '../customer/record'
import { ialert } from '../kernel/dialogs'
import { env } from '../kernel/env'
import { host } from '../kernel/host'
import { webservice } from '../kernel/legacy'
import { l } from '../kernel/texts'
import { parseJson } from '../kernel/util'
import { socialSignIn } from './social'

const NAME_AND_EMAIL: (0 | 1)[] = [0, 1]

const getAppleUserData = async (): Promise<AppleAnswer | null | undefined> =>
  host() ? host()?.apple?.signin({ requestedScopes: NAME_AND_EMAIL }) : env.APPLE_TEST_ANSWER

/** Apple ends its descriptions with a code for developers. */
async function executeAppleSignInFail(failure: unknown) {
  const { localizedDescription } = Object(failure)
  if (!localizedDescription) return ialert(l.controlla_connessione)
  await ialert(String(localizedDescription).split(' (com.apple.')[0], { title: l.error })
}

/** Signs in with Apple. Ends when the button is to come back. */
export async function startAppleSignIn() {
  const isStill = sameCustomer()
  let person: AppleAnswer | null | undefined
  try {
    person = await getAppleUserData()
  } catch (failure) {
    return executeAppleSignInFail(failure)
  }
  // She may have found another way in meanwhile.
  if (!person || !isStill()) return
  const dati = JSON.stringify(person)
  const answer = parseJson(await webservice('postAppleCustomerV2.php', { dati }, { json: true }))
  await (answer ? socialSignIn(answer) : ialert(l.controlla_connessione))
}
