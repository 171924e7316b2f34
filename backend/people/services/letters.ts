/*
 * Shows the shop what has been written to its customers, and opens the account of whoever follows
 * the link to confirm. Confirming clears both the state and the code of the account, then calls
 * grantWish.
 */
import { escaped, pageOf } from '../../common/markup'
import { grantWish } from '../../coupons/coupons'
import { legacy } from '../../service'
import { accounts, awaitsEmail } from '../accounts'
import { letters } from '../letters'

legacy('posta.php', 'shop', (_, to) => {
  const sent = letters(to).map(({ by, to: address, text, link }) => {
    const opens = link ? `<p><a href="${escaped(link)}">${escaped(link)}</a>` : ''
    return `<article><h2>${by === 'sms' ? 'SMS' : 'E-mail'} a ${escaped(address)}</h2><p>${escaped(text)}${opens}</article>`
  })
  return pageOf('Posta in uscita', sent.join('') || '<p>Non abbiamo ancora scritto a nessuno.')
})

/** The link in a letter that asks somebody to confirm. It works once. */
legacy('conferma.php', 'anybody', ({ codice }, to) => {
  // Accounts without a pending code have none to compare, so a request without codice would match
  // the first of them if it were not tested too.
  const account = accounts(to).find(one => codice && one.codice_conferma === codice)
  if (!account) return pageOf('Questo link non vale più', '<p>Forse l’hai già aperto: prova ad accedere dall’app.')
  // Has to come before the next line, which clears the state of the account.
  if (awaitsEmail(account)) account.email_provata = account.email
  Object.assign(account, { stato: undefined, codice_conferma: undefined })
  grantWish(account, to)
  return pageOf(`Grazie, ${escaped(account.nome ?? '')}!`, '<p>Il tuo account è attivo: torna all’app e accedi.')
})
