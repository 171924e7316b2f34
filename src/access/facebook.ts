import type { Facebook, FacebookProfile } from '../../host/types'
import { readRecord, sameCustomer } from '../customer/record'
import { hasCustomerForm } from '../customer/shopForm'
import { login_fun_text } from '../customer/signIn'
import { ialert, unexpectedAnswer } from '../kernel/dialogs'
import { env } from '../kernel/env'
import { log_send } from '../kernel/errorLog'
import { htmlEntities } from '../kernel/format'
import { host } from '../kernel/host'
import { webservice, webserviceAsync } from '../kernel/legacy'
import { flag, type Read, record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { getComposedString, l } from '../kernel/texts'
import { parseJson, wait } from '../kernel/util'
import { openPage, success_text } from '../nav/pages'
import { recupera_password_new } from '../profile/recovery'
import { facebookInBrowser } from './facebookSdk'
import { refuse } from './signInForms'
import { socialSignIn } from './social'

/** Who signs in with Facebook: what Facebook tells, what the shop knows, and what she has added. */
export type FacebookCustomer = FacebookProfile & {
  /** Proves to the shop's server that Facebook has named her. */
  accessToken?: string
  /** What the shop has of her. A consent is null as long as it has not asked. */
  cellulare?: string
  data_nascita?: string
  sesso?: string
  autorizzazione_dati_personali?: boolean | null
  autorizzazione_newsletter?: boolean | null
  autorizzazione_rivendi_dati?: boolean | null
  consenso_privacy?: number
  consenso_newsletter?: number
  consenso_trasferimento?: number
}

const consent: Read<boolean | null> = value => (value === null ? null : flag(value))

const readStored = record({
  message: record({
    email: text,
    cellulare: text,
    data_nascita: text,
    sesso: text,
    autorizzazione_dati_personali: consent,
    autorizzazione_newsletter: consent,
    autorizzazione_rivendi_dati: consent,
  }),
})

const readSignIn = record({ message: text, text, cliente: record({ email: text, password: text }) })

const PERMISSIONS = ['public_profile', 'email']
const FIELDS = 'id,email,first_name,last_name,gender'
const PATIENCE_MS = 15_000

async function getFacebook(): Promise<Facebook> {
  const facebook = host() ? host()?.facebook : await facebookInBrowser()
  if (!facebook) throw new Error('no Facebook here')
  return facebook
}

/** Browsers open a window only right after a tap: by then Facebook's script has to be there. */
export function prepareFacebook() {
  if (!host()) facebookInBrowser().catch(console.warn)
}

/** The status comes with a key to the person's account, which is not for a log. */
function logSendIfDev(text: string) {
  if (env.DEBUG_MODE) void log_send(text)
}

const ask = async (service: string, customer: FacebookCustomer) =>
  parseJson(await webservice(service, { dati: JSON.stringify(customer) }, { json: true }))

const fb_login_fail = () => ialert(l.controlla_connessione)

/** A button that waits for Facebook comes back all the same. */
const answered = <T>(asked: Promise<T>): Promise<T> =>
  Promise.race([asked, new Promise<never>((_, reject) => setTimeout(reject, PATIENCE_MS))])

/** Who she is; nothing when she does not want to tell. */
async function identify(): Promise<FacebookCustomer | undefined> {
  const facebook = await getFacebook()
  // Browsers open a window only while they remember the tap.
  let status = host() && (await answered(facebook.status()))
  logSendIfDev(`fbUpdateStatusCallback:${status?.status}`)
  if (status?.status !== 'connected') {
    await facebook.login(PERMISSIONS).catch(console.warn)
    status = await answered(facebook.status())
    logSendIfDev(`FB: ${status.status}`)
  }
  const { userID, accessToken } = status.authResponse ?? {}
  if (status.status !== 'connected' || !userID) return undefined
  return { ...(await answered(facebook.profile(userID, FIELDS))), accessToken }
}

/** Signs in with Facebook. Ends when the button is to come back. */
export async function fbInit() {
  const isStill = sameCustomer()
  let profile: FacebookCustomer | undefined
  try {
    profile = await identify()
  } catch (failure) {
    console.warn(failure)
    return fb_login_fail()
  }
  // She may have found another way in meanwhile.
  if (!profile || !isStill()) return
  if (hasCustomerForm()) {
    const answer = await ask('postFacebookCustomerV2.php', profile)
    return answer ? socialSignIn(answer) : fb_login_fail()
  }
  const answer = await ask('fb_controlla_dati_obbligatori.php', profile)
  if (!answer) return fb_login_fail()
  const { message } = readStored(answer)
  const customer = { ...profile, ...message, email: message.email || profile.email }
  if (isComplete(customer)) return fbCompleteLogin(customer, 1)
  await openPage({ url: 'completa_dati.html', requestObject: { dati: customer } })
}

/** One shop cannot do without the birthday and the sex of its customers. */
export const needsBirthday = () => String(state.GRUPPO?.pid) === '479'

function isComplete(customer: FacebookCustomer): boolean {
  const { email, cellulare, data_nascita, sesso } = customer
  const { autorizzazione_dati_personali, autorizzazione_newsletter, autorizzazione_rivendi_dati } = customer
  const consents = [autorizzazione_dati_personali, autorizzazione_newsletter, autorizzazione_rivendi_dati]
  return !!email && !!cellulare && !consents.includes(null) && (!needsBirthday() || (!!data_nascita && !!sesso))
}

/** Signs in whom Facebook has named. With 1 the shop knew all of her data before. */
export async function fbCompleteLogin(customer: FacebookCustomer, dati_completi: 0 | 1 = 0) {
  const { id, email = '', first_name = '', last_name = '', cellulare = '', gender = '', data_nascita = '' } = customer
  const fields = {
    idFB: id,
    email,
    nome: first_name,
    cognome: last_name,
    cellulare,
    sesso: gender,
    data_nascita,
    consenso_privacy: given(customer.consenso_privacy, customer.autorizzazione_dati_personali),
    consenso_newsletter: given(customer.consenso_newsletter, customer.autorizzazione_newsletter),
    consenso_trasferimento: given(customer.consenso_trasferimento, customer.autorizzazione_rivendi_dati),
    dati_completi,
    accessToken: customer.accessToken,
  }
  const answer = parseJson(await webservice('login_fb_1.1.php', fields, { json: true }))
  if (!answer) return fb_login_fail()
  const { message, text, cliente } = readSignIn(answer)
  if (message === 'ok') {
    const name = htmlEntities(`${first_name} ${last_name}`)
    const done = dati_completi ? getComposedString(l.logged_successful_as, name) : `Accesso effettuato come ${name}`
    const { email, password } = cliente
    const signedIn = await webservice('login.php', { email, card: '', password })
    const record = readRecord(signedIn)
    await (record ? login_fun_text(record, done) : refuse(signedIn ?? '', email))
  } else if (message === 'recupero_sms') {
    success_text(text)
    const recovery = { mostra_landing_page: 'no', cellulare, email, idFB: id }
    await webserviceAsync('recupera_password_sms.php', recovery).catch(fb_login_fail)
  } else if (message === 'recupero_email') await recupera_password_new('email', email)
  else if (message === 'no_unique_cell') await ialert(text || l.no_unique_cell)
  else if (message === 'no_cliente') await ialert("C'è stato un errore nel login. Riprova più tardi")
  else await unexpectedAnswer(answer)
}

/** What the shop had from her before counts where she was not asked again. */
const given = (now: number | undefined, before?: boolean | null) => now ?? Number(!!before)

const SHARED_MS = 2_000

/** Shares an address on Facebook. Rejects when she does not. */
export async function share(address: string): Promise<unknown> {
  const facebook = await getFacebook()
  if (host()) {
    await facebook.share(address)
    // The sheet reports before it has gone.
    return wait(SHARED_MS)
  }
  if ((await facebook.status()).status !== 'connected') await fb_only_login(facebook)
  return facebook.share(address)
}

async function fb_only_login(facebook: Facebook) {
  await facebook.login(['publish_actions'])
  if ((await facebook.status()).status !== 'connected') throw new Error('not connected')
}
