import { webservice_load } from '../content/offline'
import { ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { webserviceAsync } from '../kernel/legacy'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { sameCustomer, unsetCustomer } from './record'
import { openHome, openMainPage } from './signIn'

/** Signs the customer out, once the server knows: without a connection she stays signed in. */
export async function logout() {
  if (!host()) {
    await unsetCustomer()
    return openMainPage()
  }
  const isStill = sameCustomer()
  state.waiting++
  const left = await webserviceAsync('logout.php').then(
    () => true,
    () => false,
  )
  state.waiting--
  if (!left) return ialert(l.controlla_connessione)
  if (!isStill()) return
  const removed = unsetCustomer()
  void webservice_load()
  await openHome()
  await removed
}
