import { escaped, pageOf } from '../../common/markup'
import { type Instance, perInstance } from '../../server/registry'
import { legacy } from '../../service'
import { type Identity, identityOf, personOf, proofOf, serviceOf } from '../identities'
import { socialAnswer } from '../social'

/**
 * Plays the services that tell who somebody is, for their script in the web version and for the demo's phone. Whoever has the
 * key of this run may be anybody.
 */
legacy('identita.php', 'anybody', ({ servizio = 'facebook', chiave, dati, nome, password }, to) => {
  const service = serviceOf(servizio)
  const person: Identity | undefined = chiave === to.key ? JSON.parse(dati ?? '{}') : identityOf(nome, password, to)
  return service && person ? { ...person, accessToken: proofOf(service, person, to) } : 'no'
})

/** The app asks no longer. */
const LIFE_MS = 5 * 60_000

/** Who has come back from Google, and when, by the name that the app gave the attempt. */
const googleCustomers = perInstance(() => new Map<string, { person: Identity; time: number }>())

const redirectOf = ({ url }: Instance) => `${url}/app/webservice/postGoogleCustomer.php`

/** Plays Google: lets somebody sign in, and leads back with a code that proves who it was. */
legacy('google.php', 'anybody', ({ state = '', redirect_uri = '', nome, password }, to) => {
  if (redirect_uri !== redirectOf(to)) return pageOf('Questo indirizzo non è registrato', `<p>${escaped(redirect_uri)}`)
  const person = nome && identityOf(nome, password, to)
  if (person) {
    const back = `${redirect_uri}?${new URLSearchParams({ code: proofOf('google', person, to), state })}`
    return `<!doctype html><meta http-equiv="refresh" content="0;url=${escaped(back)}">`
  }
  return pageOf(
    'Accedi con Google',
    `${nome ? '<p role="alert">Il nome o la password non sono giusti.' : ''}<form method="post" action="google.php">
<input type="hidden" name="state" value="${escaped(state)}"><input type="hidden" name="redirect_uri" value="${escaped(redirect_uri)}">
<p><label>E-mail<input name="nome" autocomplete="username" required></label>
<p><label>Password<input name="password" type="password" autocomplete="current-password" required></label>
<p><button>Avanti</button></form>`,
  )
})

/** Google sends its customer here. Somebody may have sent her a link that signs her in on his own phone: she is asked. */
legacy('postGoogleCustomer.php', 'anybody', ({ code = '', state = '' }, to, _who, { method }) => {
  const customerUuid = new URLSearchParams(state).get('customerUuid')
  const person = personOf('google', code, to)
  if (!customerUuid || !person) return pageOf('Accesso non riuscito', '<p>Torna all’app e riprova.')
  if (method !== 'POST')
    return pageOf(
      `Vuoi entrare da ${escaped(to.shop.nome_gruppo)}?`,
      `<p>Continua solo se hai appena toccato “Accedi con Google” nella nostra app. Se ti ha mandato qui un link, chiudi la pagina.
<form method="post" action="postGoogleCustomer.php"><input type="hidden" name="code" value="${escaped(code)}">
<input type="hidden" name="state" value="${escaped(state)}"><button>Sì, sono io</button></form>`,
    )
  googleCustomers(to).set(customerUuid, { person, time: Date.now() })
  return pageOf('Accesso effettuato', '<p>Puoi chiudere questa pagina e tornare da noi.')
})

legacy('getGoogleCustomer.php', 'anybody', ({ customerUuid = '' }, to) => {
  const { person, time } = googleCustomers(to).get(customerUuid) ?? {}
  if (!person || !time || Date.now() - time > LIFE_MS) return 'no_customer'
  const { id, email, first_name: nome, last_name: cognome } = person
  return socialAnswer(to, 'google', { google: id, email, nome, cognome })
})
