import { ialert } from '../kernel/dialogs'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { apri } from '../nav/pages'

/** Leads to a page, and from there back to the cart over this one. The checkout closes for it. */
function leaveFor(url: string, title: string) {
  state.JS_REDIRECT = { do: 'cart', url: state.ultima_area, title: state.ultimo_titolo }
  return apri(url, title, { transition_direction: 'no' })
}

export function signInToOrder() {
  void ialert(l.ordine_necessario_login, { title: 'LOGIN' })
  return leaveFor('login.html?nomsg=1', 'Login')
}

/** Whether it is known who orders, and how to reach her. If not, she is led to where she can tell. */
export function mayOrder(): boolean {
  const { email, cellulare } = state.DATI ?? {}
  if (state.LOGIN && email && cellulare) return true
  if (!state.LOGIN) void signInToOrder()
  else {
    void ialert(l.contact_data_missing, { title: l.data_missing })
    void leaveFor('anagrafica.html?dati_contatto_obbligatori=1', 'I miei dati')
  }
  return false
}
