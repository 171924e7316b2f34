import { accounts, customerOf, signedIn } from '../accounts'
import { legacy, perInstance } from '../registry'

/** By e-mail address and password, or by card number and password or PIN; each as it was typed. */
legacy('login.php', ({ email, card, password, pin, token }, to) => {
  const found = accounts(to).filter(one => (email ? one.email === email : card && one.codice_chiaro === card))
  const account = found.find(({ stato }) => stato !== 'eliminato')
  if (!account) {
    // A signed-in customer asks for her own record.
    if (found.some(one => one.token === token)) return 'unexisting_customer'
    return email ? 'no_email' : 'no_card'
  }
  const matches = password ? password === account.password : !email && pin === account.pin
  return matches ? signedIn(account) : 'no_password'
})

/** The link in the QR code of a card: shop, card and PIN. */
legacy('qrcode_card.php', ({ lettura = '' }, to) => {
  if (!/^https?:\/\//.test(lettura)) return 'err_card'
  const [, pid, card, pin] = /^https?:\/\/card\.[^/]+\/\?([^_]+)_([^_]+)_([^_]+)$/.exec(lettura) ?? []
  if (!pid) return 'err_url'
  const account = accounts(to).find(one => one.codice_chiaro === card && one.stato !== 'eliminato')
  if (!account || pid !== to.shop.pid) return 'no_card'
  return pin === account.pin ? signedIn(account) : 'err_card'
})

legacy('logout.php', () => 'ok')

legacy('dati_cliente_full.php', ({ token }, to) => {
  const account = customerOf(token, to)
  return account ? signedIn(account) : 'unexisting_customer'
})

type SocialAnswer = { data: { customerHasToCompleteData: boolean; customerExists: boolean; loginInfo: unknown } }

/** Who has come back from Google, by the name that the app gave the attempt. */
const googleCustomers = perInstance(() => new Map<string, SocialAnswer>())

/** Google sends its customer here. In its place, `code` is her e-mail address. */
legacy('postGoogleCustomer.php', ({ code, state }, to) => {
  const customerUuid = new URLSearchParams(state).get('customerUuid') ?? ''
  const account = accounts(to).find(one => one.email === code && !one.stato)
  const loginInfo = account ?? { filledData: [], additionalCustomerAttributes: { googleEmail: code } }
  googleCustomers(to).set(customerUuid, {
    data: { customerHasToCompleteData: !account, customerExists: !!account, loginInfo },
  })
  return 'Accesso effettuato: torna all’app.'
})

legacy('getGoogleCustomer.php', ({ customerUuid = '' }, to) => googleCustomers(to).get(customerUuid) ?? 'no_customer')
