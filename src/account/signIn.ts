import { run } from '../kernel/actions'
import { webservice } from '../kernel/legacy'
import { state } from '../kernel/state'
import type { Dati } from '../kernel/types'
import { parseJson } from '../kernel/util'
import { navigate } from '../nav/pages'
import { SALVA_DATI } from './record'

/** Signs in the customer of a sign-in answer, and goes on where the sign-in was asked for. */
export async function login_fun(json: string | null) {
  const record = parseJson<Dati>(json)
  if (!record?.token) return
  state.LOGIN = true
  state.DATI = record
  void SALVA_DATI().catch(console.warn)
  const next = state.JS_REDIRECT
  state.JS_REDIRECT = null
  await (next ? run(next) : navigate('home'))
}

/** Signs in with what a link carried: an e-mail address and its password, or a card number and its PIN. */
export async function login_differita(username: string, password: string) {
  const who = username.includes('@') ? { email: username, password } : { card: username, pin: password }
  const answer = await webservice('login.php', who)
  await (answer?.includes('{') ? login_fun(answer) : run({ do: 'home' }))
}
