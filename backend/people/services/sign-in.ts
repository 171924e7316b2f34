import type { LinkRecord } from '../../../src/kernel/types'
import { escaped } from '../../common/markup'
import { operatorOf } from '../../desk/desk'
import { lookUp, NOT_AT_THE_TILL } from '../../desk/lookUp'
import { legacy } from '../../service'
import { OPERATORS } from '../../shop/desk'
import { deskButtons, deskTiles } from '../../shop/tarvello'
import { type Account, accounts, sameAddress, signedIn } from '../accounts'
import { belongTo, phones } from '../phones'
import { isProved, isShut, refusePin } from '../pins'

/** The number of a provisional card names its customer even when she has a real one. */
const hasCard = ({ codice_chiaro, id }: Account, card?: string) => !!card && [codice_chiaro, `temp${id}`].includes(card)

/** By e-mail address and password, or by card number and password or PIN; each as it was typed. */
legacy('login.php', 'anybody', (fields, to, own) => {
  const { email, card, token, updateTransactions } = fields
  // Who has signed in by Google has no password to ask for her balance with.
  if (updateTransactions && own && hasCard(own, card)) return signedIn(own)
  const found = accounts(to).filter(one => (email ? sameAddress(one.email, email) : hasCard(one, card)))
  const account = found.find(({ stato }) => stato !== 'eliminato')
  if (!account) {
    // A signed-in customer asks for her own record.
    if (found.some(one => one.token === token)) return 'unexisting_customer'
    return email ? 'no_email' : 'no_card'
  }
  // A PIN goes with the number of its card.
  const typed = email ? { ...fields, pin: '' } : fields
  if (!isProved(account, typed, to, own)) {
    // On her other devices she signs in anew with a new password.
    if (account.token_finiti?.includes(token)) return 'unexisting_customer'
    return isShut(account, typed, to, own) ? 'riprova' : 'no_password'
  }
  const record = signedIn(account)
  const operator = OPERATORS[String(account.id)]
  // The till comes onto her home screen a moment later.
  return email && operator && typeof record !== 'string'
    ? { ...record, custom_primo_mess: greeting(account, deskTiles(to.url, operator.rights)) }
    : record
})

const greeting = ({ nome = '' }: Account, tiles: LinkRecord[]) => `<h2>Ciao ${escaped(nome)}, buon lavoro!</h2>
${deskButtons(tiles.slice(0, 3))}
<p><button class="pulsante secondario">Vai alla home</button></p>`

/** The link in the QR code of a card: shop, card and PIN. Operators get to know whose it is, and no more. */
legacy('qrcode_card.php', 'anybody', (fields, to, own) => {
  const { lettura = '', creditLimit, token } = fields
  if (!/^https?:\/\//.test(lettura)) return 'err_card'
  const [, pid, card, pin] = /^https?:\/\/card\.[^/]+\/\?([^_]+)_([^_]+)_([^_]+)$/.exec(lettura) ?? []
  if (!pid) return 'err_url'
  const account = accounts(to).find(one => one.codice_chiaro === card && one.stato !== 'eliminato')
  if (!account || pid !== to.shop.pid) return 'no_card'
  if (creditLimit) {
    const operator = operatorOf(token, to)
    return operator ? lookUp(card, creditLimit, operator, to) : NOT_AT_THE_TILL
  }
  return isProved(account, { ...fields, password: '', pin }, to, own) ? signedIn(account) : 'err_card'
})

/** However she writes it: with capitals or not, and the surname first or last. */
const nameOf = (text = '') => text.toLowerCase().split(/\s+/).filter(Boolean).sort().join(' ')

legacy('login_card_nominativo.php', 'anybody', ({ cardNumber, name }, to) => {
  // Names are no secret: a shop has to want that.
  if (to.shop.opzioni.cardLoginWithName !== '1')
    return { success: false, message: 'Da noi si entra con il PIN della card.' }
  const account = accounts(to).find(one => cardNumber && one.codice_chiaro === cardNumber && one.stato !== 'eliminato')
  const isRight = nameOf(name) === nameOf(`${account?.nome} ${account?.cognome}`)
  if (!account?.id || refusePin(account, isRight, 'rete', to))
    return { success: false, message: 'Il numero della card e il nome non corrispondono.' }
  const loginInfo = signedIn(account)
  if (typeof loginInfo === 'string')
    return { success: false, message: 'Conferma prima la tua registrazione: ti abbiamo scritto come fare.' }
  const customerHasToCompleteData = account.email && account.cellulare ? '0' : '1'
  return { success: true, data: { customerHasToCompleteData, loginInfo } }
})

legacy('logout.php', 'anybody', ({ uuid }, to, who) => {
  for (const phone of phones(to)) if (phone.uuid === uuid && phone.customer === who?.id) belongTo(phone)
  return 'ok'
})

legacy('dati_cliente_full.php', 'customer', (_fields, _to, who) => signedIn(who), 'unexisting_customer')
