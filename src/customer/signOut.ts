import { ialert } from '../kernel/dialogs'
import { whileBlocked } from '../kernel/guard'
import { host } from '../kernel/host'
import { webserviceAsync } from '../kernel/legacy'
import { emit } from '../kernel/signals'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import type { RequestRecord } from '../kernel/types'
import { resetCronologia } from '../nav/stack'
import { sameCustomer, unsetCustomer } from './record'
import { openHome, openMainPage } from './signIn'

/** Signs the customer out, once the server knows: without a connection she stays signed in. */
export async function logout() {
  // The web version starts anew. Without a network its address would stay as it is, and sign her in again.
  if (!host()) return navigator.onLine ? forgetCustomer() : ialert(l.controlla_connessione)
  const isStill = sameCustomer()
  const leave = async () => {
    // Any answer will do: a server that no longer knows her may refuse.
    const { status } = await webserviceAsync('logout.php').catch((failure: RequestRecord) => failure)
    if (status && isStill()) await unsetCustomer()
    return status
  }
  if (!(await whileBlocked(leave()))) return ialert(l.controlla_connessione)
  if (!state.LOGIN) await openForGuest()
}

/** Signs out on this device. */
export async function forgetCustomer() {
  await whileBlocked(unsetCustomer())
  await openForGuest()
}

async function openForGuest() {
  const device = host()
  if (!device) return openMainPage()
  void device.facebook?.logout().catch(console.warn)
  void emit('customerChanged')
  // Back leads to none of the customer's pages, and to nothing that she has typed there.
  resetCronologia()
  await openHome()
}
