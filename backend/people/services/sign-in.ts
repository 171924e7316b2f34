import type { SocialAnswer } from '../../../src/access/social'
import type { LinkRecord } from '../../../src/kernel/types'
import { escaped, pageOf } from '../../common/markup'
import { ownerOf } from '../../coupons/coupons'
import { refusePin } from '../../desk/desk'
import { lookUp } from '../../desk/lookUp'
import { type Instance, perInstance } from '../../server/registry'
import { legacy } from '../../service'
import { OPERATORS } from '../../shop/desk'
import { deskButtons, deskTiles } from '../../shop/tarvello'
import { type Account, accounts, customerOf, signedIn } from '../accounts'
import { belongTo, phones } from '../phones'
import { socialAnswer } from '../social'

/** The number of a provisional card names its customer even when she has a real one. */
const hasCard = ({ codice_chiaro, id }: Account, card?: string) => !!card && [codice_chiaro, `temp${id}`].includes(card)

/** Who has got her card at the till has chosen none: there her PIN does as well. */
const hasPassword = (who: Account, typed?: string) => !!typed && who.password !== who.pin

/** Nobody finds it by trying. */
const isPin = (who: Account, typed: string | undefined, device = 'nessuno', to: Instance) =>
  !!typed && !refusePin(who, typed, to, device)

/** By e-mail address and password, or by card number and password or PIN; each as it was typed. */
legacy('login.php', 'anybody', ({ email, card, password, pin, token, uuid, updateTransactions }, to) => {
  // Who has signed in by Google has no password to ask for her balance with.
  const own = updateTransactions && card ? customerOf(token, to) : undefined
  if (own && hasCard(own, card)) return signedIn(own)
  const found = accounts(to).filter(one =>
    email ? one.email.toLowerCase() === email.toLowerCase() : hasCard(one, card),
  )
  const account = found.find(({ stato }) => stato !== 'eliminato')
  if (!account) {
    // A signed-in customer asks for her own record.
    if (found.some(one => one.token === token)) return 'unexisting_customer'
    return email ? 'no_email' : 'no_card'
  }
  const matches =
    email || hasPassword(account, password) ? password === account.password : isPin(account, password || pin, uuid, to)
  // What she has got on this device as a guest is hers.
  if (matches) ownerOf(account.token, uuid, to)
  if (!matches) return 'no_password'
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
legacy('qrcode_card.php', 'anybody', (fields, to) => {
  const { lettura = '', creditLimit } = fields
  if (!/^https?:\/\//.test(lettura)) return 'err_card'
  const [, pid, card, pin] = /^https?:\/\/card\.[^/]+\/\?([^_]+)_([^_]+)_([^_]+)$/.exec(lettura) ?? []
  if (!pid) return 'err_url'
  const account = accounts(to).find(one => one.codice_chiaro === card && one.stato !== 'eliminato')
  if (!account || pid !== to.shop.pid) return 'no_card'
  if (creditLimit) return lookUp(card, fields, to)
  return isPin(account, pin, fields.uuid, to) ? signedIn(account) : 'err_card'
})

/** However she writes it: with capitals or not, and the surname first or last. */
const nameOf = (text = '') => text.toLowerCase().split(/\s+/).filter(Boolean).sort().join(' ')

legacy('login_card_nominativo.php', 'anybody', ({ cardNumber, name }, to) => {
  // Names are no secret: a shop has to want that.
  if (to.shop.opzioni.cardLoginWithName !== '1')
    return { success: false, message: 'Da noi si entra con il PIN della card.' }
  const account = accounts(to).find(one => cardNumber && one.codice_chiaro === cardNumber && one.stato !== 'eliminato')
  if (!account?.id || nameOf(name) !== nameOf(`${account.nome} ${account.cognome}`))
    return { success: false, message: 'Il numero della card e il nome non corrispondono.' }
  const loginInfo = signedIn(account)
  if (typeof loginInfo === 'string')
    return { success: false, message: 'Conferma prima la tua registrazione: ti abbiamo scritto come fare.' }
  const customerHasToCompleteData = account.email && account.cellulare ? '0' : '1'
  return { success: true, data: { customerHasToCompleteData, loginInfo } }
})

legacy('logout.php', 'anybody', ({ uuid }, to) => {
  for (const phone of phones(to)) if (phone.uuid === uuid) belongTo(phone)
  return 'ok'
})

legacy('dati_cliente_full.php', 'anybody', ({ token }, to) => {
  const account = customerOf(token, to)
  return account ? signedIn(account) : 'unexisting_customer'
})

/** Who has come back from Google, by the name that the app gave the attempt. */
const googleCustomers = perInstance(() => new Map<string, SocialAnswer>())

/** Plays Google: asks who one is, and leads back with the e-mail address in place of a code. */
legacy('google.php', 'anybody', ({ state = '', redirect_uri = '' }, to) => {
  if (redirect_uri !== `${to.url}/app/webservice/postGoogleCustomer.php`)
    return pageOf('Questo indirizzo non è registrato', `<p>${escaped(redirect_uri)}`)
  const choices = accounts(to)
    .filter(({ email, stato }) => email && !stato)
    .map(({ email }) => `<p><button name="code" value="${escaped(email)}">${escaped(email)}</button>`)
  const hidden = `<input type="hidden" name="state" value="${escaped(state)}">`
  return pageOf(
    'Scegli un account Google',
    `<form action="${escaped(redirect_uri)}">${hidden}${choices.join('')}</form>
<form action="${escaped(redirect_uri)}">${hidden}<p><label>Un altro account
<input name="code" type="email" required placeholder="nome@example.com"></label><p><button>Avanti</button></form>`,
  )
})

/** Google sends its customer here. */
legacy('postGoogleCustomer.php', 'anybody', ({ code = '', state }, to) => {
  const customerUuid = new URLSearchParams(state).get('customerUuid')
  if (!customerUuid || !code) return pageOf('Accesso non riuscito', '<p>Torna all’app e riprova.')
  googleCustomers(to).set(customerUuid, socialAnswer(to, 'google', { google: code, email: code }))
  return pageOf('Accesso effettuato', '<p>Puoi chiudere questa pagina e tornare da noi.')
})

legacy(
  'getGoogleCustomer.php',
  'anybody',
  ({ customerUuid = '' }, to) => googleCustomers(to).get(customerUuid) ?? 'no_customer',
)
