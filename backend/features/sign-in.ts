import { accounts } from '../accounts'
import { legacy } from '../registry'

/** By e-mail address and password, or by card number and password or PIN. */
legacy('login.php', ({ email, card, password, pin }, to) => {
  const account = accounts(to).find(one => (email ? one.email === email : one.codice_chiaro === card))
  if (!account) return email ? 'no_email' : 'no_card'
  const matches = password ? password === account.password : !email && pin === account.pin
  return matches ? account : 'no_password'
})
