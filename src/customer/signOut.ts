import { whileBlocked } from '../kernel/guard'
import { host } from '../kernel/host'
import { emit } from '../kernel/signals'
import { resetCronologia } from '../nav/stack'
import { unsetCustomer } from './record'
import { openHome, openMainPage } from './signIn'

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
