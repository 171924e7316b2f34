import { ialert } from '../kernel/dialogs'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { apri } from '../nav/pages'

/** Leads to the sign-in, and from there back to the cart over this page. The checkout closes for it. */
export function signInToOrder() {
  state.JS_REDIRECT = { do: 'cart', url: state.ultima_area, title: state.ultimo_titolo }
  void ialert(l.ordine_necessario_login, { title: 'LOGIN' })
  return apri('login.html?nomsg=1', 'Login', { transition_direction: 'no' })
}
