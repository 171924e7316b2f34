import { ref } from 'vue'
import { ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { on } from '../kernel/signals'
import { l } from '../kernel/texts'
import { sameCustomer } from './record'
import { forgetCustomer } from './signOut'

const leaving = ref(false)
// Whoever signs in meanwhile comes after her.
on('isOrdering', () => leaving.value)

/** Signs the customer out, once the server knows: without a connection she stays signed in. */
export async function logout() {
  // The web version starts anew. Without a network its address would stay as it is, and sign her in again.
  if (!host()) return navigator.onLine ? forgetCustomer() : ialert(l.controlla_connessione)
  leaving.value = true
  const { signOut } = await import('./changes')
  await signOut({ isStill: sameCustomer() }).finally(() => {
    leaving.value = false
  })
}
