import { completed, readRecord, unsetCustomer, updateLocalLoginData } from '../customer/record'
import { dati_cliente_online } from '../customer/refresh'
import { login_fun, login_fun_text, tellSaved } from '../customer/signIn'
import { forgetCustomer } from '../customer/signOut'
import { ialert } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { isConnected } from '../kernel/http'
import { randomUuid } from '../kernel/identity'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { flag, record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { l, type TextKey } from '../kernel/texts'
import type { Dati } from '../kernel/types'
import { isWebPage, parseJson } from '../kernel/util'
import { error_text, success_text } from '../nav/pages'
import { defineChange } from '../once/change'
import { tellDone } from '../once/telling'
import type { Contacts } from './contacts'
import { type CustomerData, refuseData } from './customerData'
import { timeToSend } from './customerForm'
import { offerRecovery } from './recovery'

/** Makes that nobody can guess a password from what is kept of a request. Each run has another one. */
const RUN = randomUuid()

/** The server's word for a customer whom it does not know. */
const GONE = 'unexisting_customer'

const title = () => capitalize(l.i_miei_dati)
const tellLater = (text: string) => ialert(text, { title: title() })
/** What has been changed while she was away. */
const refresh = (asked?: unknown) => (asked ? undefined : dati_cliente_online())
const failed = (what: string) =>
  `Non è stato possibile salvare ${what}.\nControllare la connessione ad internet e riprovare.`

/** What follows the "ok" of an answer: the address of a photo, or "|" and thanks. */
type Saved = { more: string }
function readSaved(answer: unknown) {
  const [, more] = /^ok(.*)/s.exec(String(answer)) ?? []
  if (more !== undefined) return { yes: { more: more.trim() } }
  return /^(no_unique_\w+|errore)$/.test(String(answer)) ? { no: { text: String(answer) } } : undefined
}

const savesData = { title, service: 'salva_dati.php', read: readSaved, after: refresh, isValue: true }

/** Saves the data of the signed-in customer. The shop may thank her. */
export const saveCustomerData = defineChange<CustomerData, Saved>({
  ...savesData,
  kind: 'profile.data',
  fields({ nome, cognome, email, cellulare: telefono, data_nascita, sesso, ...address }) {
    const { password } = state.DATI ?? {}
    return { outputanag: 'si', nome, cognome, email, telefono, data_nascita, sesso, password, ...address }
  },
  same: Object.values,
  async show({ more }, data) {
    const thanks = more.replace(/^\|/, '')
    if (!data) return tellLater([l.dati_salvati_correttamente, thanks].filter(Boolean).join('\n\n'))
    await login_fun(JSON.stringify({ ...state.DATI, ...data }), 'no')
    void ialert(thanks, { title: 'BONUS' })
    tellSaved(l.dati_salvati_correttamente)
  },
  refuse: ({ text }) => refuseData(text),
  lost: failed('i dati'),
})

type Photo = { /** A data address; none takes the photo away. */ foto: string; fail?(): unknown }

export const savePhoto = defineChange<Photo, Saved>({
  ...savesData,
  kind: 'profile.photo',
  fields: ({ foto }) => ({ foto }),
  show: ({ more: foto }, asked) =>
    asked ? login_fun(JSON.stringify({ ...state.DATI, foto }), 'no') : tellLater(l.dati_salvati_correttamente),
  refuse: (_, { fail }) => (fail ? fail() : ialert(failed('la foto'))),
  lost: ({ fail }) => (fail ? fail() : ialert(failed('la foto'))),
})

type MissingData = Contacts & {
  consents?: LegacyFields
  /** Who is not signed in before she has told them. */
  loginInfo?: Dati
}

/** Saves what the shop lacked. The next screen tells that it has been done. */
export const saveContacts = defineChange<MissingData, Saved>({
  ...savesData,
  kind: 'profile.contacts',
  fields: ({ email, cellulare: telefono, consents, loginInfo }) => ({
    ...(loginInfo && { token: loginInfo.token }),
    email,
    telefono,
    ...consents,
  }),
  same: ({ email, cellulare, consents }) => [email, cellulare, consents],
  token: ({ loginInfo }) => loginInfo?.token,
  goesOn: true,
  show: (_, asked) => (asked ? undefined : tellLater(l.dati_salvati_correttamente)),
  refuse: ({ text }, { loginInfo }) => refuseData(text, loginInfo && 'email_gia_registrata'),
  lost: ({ loginInfo }) => ialert(loginInfo ? l.err_login : l.controlla_connessione),
})

const PASSWORD_REFUSALS: Partial<Record<string, TextKey>> = {
  password_errata: 'alert_password_attuale_non_valida',
  lunghezza_non_raggiunta: 'alert_lunghezza_non_raggiunta',
  errore: 'servizio_non_disponibile',
}

type Passwords = { password_attuale: string; password_nuova_1: string }

/** Whether the new one opens her account by now. */
async function opens({ password_nuova_1: password }: Passwords) {
  const { email, codice_chiaro } = state.DATI ?? {}
  const { responseText } = await webserviceAsync('login.php', { email, card: email ? '' : codice_chiaro, password })
  return !!readRecord(responseText)
}

async function tellChanged({ password_nuova_1: password }: Passwords) {
  // Refreshes send the password of the record: the old one would be refused.
  await updateLocalLoginData({ password }).catch(console.warn)
  return tellDone(l.dati_salvati_correttamente)
}

export const changePassword = defineChange<Passwords>({
  kind: 'profile.password',
  title: () => capitalize(l.modifica_password),
  service: 'aggiorna_password.php',
  fields: passwords => passwords,
  same: passwords => [RUN, ...Object.values(passwords)],
  isValue: true,
  read(answer) {
    if (answer === 'ok') return { yes: l.dati_salvati_correttamente }
    const refusal = PASSWORD_REFUSALS[String(answer)]
    return refusal && { no: { text: l[refusal] } }
  },
  look: async (_, asked) => (asked && (await opens(asked)) ? { yes: l.dati_salvati_correttamente } : undefined),
  show: (text, asked) => (asked ? tellChanged(asked) : ialert(text, { title: capitalize(l.modifica_password) })),
  async refuse({ text }, asked) {
    // The last run, or another window, may have been quicker.
    const isDone = text === l.alert_password_attuale_non_valida && (await opens(asked).catch(() => false))
    return isDone ? tellChanged(asked) : ialert(text)
  },
  after: refresh,
})

const readForm = record({ esito: flag, message: text, data: record({ loginInfo: readRecord }) })
/** Another account has the address or the number already. */
const readClash = record({ alreadyPresentInfo: text, retreiveViaSms: flag })

type FilledForm = { formOutput: string; more?: LegacyFields }
type SavedForm = { text: string; loginInfo?: Dati }

/** Saves the shop's own form, and signs in with what has been saved. */
const savingForm = (kind: string, service: string, nature: { isValue: true } | { isUnique: true }) =>
  defineChange<FilledForm, SavedForm>({
    ...nature,
    kind: `profile.${kind}`,
    title,
    service,
    fields: ({ formOutput, more }) => ({ ...more, formOutput }),
    timeout: ({ formOutput }) => timeToSend(formOutput),
    same: ({ formOutput }) => [RUN, formOutput],
    token: ({ more }) => more?.token as string | undefined,
    read(answer: unknown) {
      if (answer === GONE) return { no: {} }
      if (!answer || typeof answer !== 'object') return undefined
      const { esito, message, data } = readForm(answer)
      if (!esito) return { no: { text: message || undefined } }
      return { yes: { text: message || l.dati_salvati_correttamente, loginInfo: data.loginInfo } }
    },
    kept: ({ text }) => ({ text }),
    show({ text, loginInfo }, asked) {
      if (!asked) return tellLater(text)
      return loginInfo ? login_fun_text(completed(loginInfo), text) : tellSaved(text)
    },
    refuse({ text }) {
      const { alreadyPresentInfo, retreiveViaSms } = readClash(parseJson(text))
      if (alreadyPresentInfo) void offerRecovery(retreiveViaSms ? 'sms' : 'email', alreadyPresentInfo)
      else void ialert(text || l.servizio_non_disponibile)
    },
    after: refresh,
  })

export const saveForm = savingForm('form', 'dynamic_customer_data_edit.php', { isValue: true })
/** Of who has signed in from elsewhere, and may be new. */
export const completeForm = savingForm('newForm', 'dynamic_customer_data_edit_V3.php', { isUnique: true })

const readReply = record({ message: text })

export const deleteAccount = defineChange<object>({
  kind: 'profile.deletion',
  title: () => 'Account',
  service: 'POST out/customer/delete',
  fields: () => ({}),
  same: () => [state.DATI?.id],
  read(answer) {
    const { message } = readReply(answer)
    return message ? { yes: message } : undefined
  },
  /** To who is not signed in every server says that it does not know her. */
  async look() {
    const { responseText } = await webserviceAsync('dati_cliente_full.php')
    if (state.LOGIN && responseText === GONE) return { yes: l.account_deleted }
    return readRecord(responseText) ? false : undefined
  },
  async show(message, asked) {
    // Somebody else may have signed in since: it is not her account.
    if (!asked && state.LOGIN && (await webserviceAsync('dati_cliente_full.php')).responseText !== GONE) return
    if (!asked) return ialert(message, { title: 'Account' }).then(dati_cliente_online)
    // There are other ways on than the button.
    await unsetCustomer()
    success_text(message, { onContinue: forgetCustomer })
  },
  refuse: ({ text }) => error_text(text && !isWebPage(text) ? text : l.servizio_non_disponibile),
  lost: () => error_text(isConnected() && navigator.onLine ? l.servizio_non_disponibile : l.controlla_connessione),
  isUnique: true,
  isNobodys: true,
})
