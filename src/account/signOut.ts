import { webservice_load } from '../content/offline'
import { ialert } from '../kernel/dialogs'
import { whileBlocked } from '../kernel/guard'
import { host } from '../kernel/host'
import { webserviceAsync } from '../kernel/legacy'
import { l } from '../kernel/texts'
import type { RequestRecord } from '../kernel/types'
import { sameCustomer, unsetCustomer } from './record'
import { openHome, openMainPage } from './signIn'

/** Signs the customer out, once the server knows: without a connection she stays signed in. */
export async function logout() {
  // The web version starts anew. Without a network its address would stay as it is, and sign her in again.
  if (!host()) return navigator.onLine ? forgetCustomer() : ialert(l.controlla_connessione)
  const isStill = sameCustomer()
  // Any answer will do: a server that no longer knows her may refuse.
  const { status } = await whileBlocked(webserviceAsync('logout.php')).catch((failure: RequestRecord) => failure)
  if (!status) return ialert(l.controlla_connessione)
  if (isStill()) await forgetCustomer()
}

/** Signs out on this device. */
export async function forgetCustomer() {
  const device = host()
  const removed = unsetCustomer()
  if (!device) {
    await removed
    return openMainPage()
  }
  void device.facebook?.logout().catch(console.warn)
  void webservice_load()
  await openHome()
  await removed
}
