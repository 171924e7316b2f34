import { webservice_load } from '../content/offline'
import { ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { webserviceAsync } from '../kernel/legacy'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import type { RequestRecord } from '../kernel/types'
import { sameCustomer, unsetCustomer } from './record'
import { openHome, openMainPage } from './signIn'

/** Signs the customer out, once the server knows: without a connection she stays signed in. */
export async function logout() {
  if (host()) {
    const isStill = sameCustomer()
    state.waiting++
    // Any answer will do: a server that no longer knows her may refuse.
    const { status } = await webserviceAsync('logout.php').catch((failure: RequestRecord) => failure)
    state.waiting--
    if (!status) return ialert(l.controlla_connessione)
    if (!isStill()) return
  }
  await forgetCustomer()
}

/** Signs out on this device. */
export async function forgetCustomer() {
  const removed = unsetCustomer()
  if (!host()) {
    await removed
    return openMainPage()
  }
  void webservice_load()
  await openHome()
  await removed
}
