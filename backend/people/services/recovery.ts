import type { Instance } from '../../server/registry'
import { legacy } from '../../service'
import { type Account, accounts, sameAddress, sendPassword } from '../accounts'

/** A card that nobody has activated belongs to nobody. */
const find = (to: Instance, is: (one: Account) => boolean) =>
  accounts(to).find(one => one.id && one.stato !== 'eliminato' && is(one))

legacy('recupera_password_1.1.php', 'anybody', ({ email, card }, to) => {
  const account = find(to, one => (email ? sameAddress(one.email, email) : !!card && one.codice_chiaro === card))
  if (!account) return { message: 'err_car' }
  if (account.email) {
    sendPassword(to, account, 'email')
    return { message: 'ok' }
  }
  if (!account.cellulare)
    return {
      message: 'err_email',
      text: 'Di questa card non conosciamo né l’e-mail né il cellulare. Passa a trovarci: alla cassa lo sistemiamo in un minuto.',
    }
  sendPassword(to, account, 'sms')
  return {
    message: 'ok_sms',
    text: `Ti abbiamo mandato una nuova password al numero che finisce con ${account.cellulare.slice(-3)}.`,
  }
})

/** `email` is what somebody has typed who wants to register: the number alone says whose account it is. */
legacy('recupera_password_sms.php', 'anybody', ({ cellulare }, to) => {
  const account = find(to, one => !!cellulare && one.cellulare === cellulare)
  if (!account) return 'Non troviamo nessun cliente con questo numero di cellulare.'
  sendPassword(to, account, 'sms')
  return 'ok'
})

/** A registration that has met her number sends that in place of her address. */
legacy('recupera_password.php', 'anybody', ({ email }, to) => {
  const account = find(to, one => sameAddress(one.email, email) || (!!email && one.cellulare === email))
  if (!account?.email) return 'no_email'
  sendPassword(to, account, 'email')
  return 'ok'
})
