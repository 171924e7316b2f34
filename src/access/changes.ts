import { readRecord } from '../customer/record'
import { ialert, unexpectedAnswer } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { l, type TextKey } from '../kernel/texts'
import { success_text } from '../nav/pages'
import { defineChange } from '../once/change'
import { readNewAccount } from './registration'

type Registration = {
  fields: LegacyFields
  email: string
  password: string
  timeout?: number
  /** Acts on the answer: a word, or JSON. */
  heed(answer: string): unknown
  fail(): unknown
}

const READY = '{}'

function readAnswer(answer: unknown) {
  if (answer && typeof answer === 'object') {
    const { action, user } = readNewAccount(answer)
    const text = JSON.stringify(answer)
    if (action === 'retrieve') return { no: { text } }
    // What signs her in a server may tell only once.
    return user && { yes: user.loginInfo || user.password ? text : READY }
  }
  const word = String(answer)
  if (/^ok(_manuale|_auto_\w+)?$/.test(word)) return { yes: word }
  return /^(no_\w+|err)$/.test(word) ? { no: { text: word } } : undefined
}

/** Her address and her password tell whether there is an account, also when she has still to confirm it. */
async function lookForAccount({ email, password }: Registration) {
  const { responseText: answer } = await webserviceAsync('login.php', { email, card: '', password })
  const loginInfo = readRecord(answer)
  if (loginInfo) return { yes: JSON.stringify({ user: { loginInfo } }) }
  return /^no_(attivo|conferma)/.test(answer) ? { yes: 'ok' } : undefined
}

/** Her password signs her in as well. */
const ready = ({ email, password }: Registration) => JSON.stringify({ user: { email, password } })

const LATER: Partial<Record<string, TextKey>> = {
  ok: 'messaggio_successo_registrazione',
  ok_manuale: 'ok_manuale',
  ok_auto_sms: 'ok_auto_sms',
  ok_auto_email: 'ok_auto_email',
}

type Confirmation = {
  service: string
  fields: LegacyFields /** What is said when the letter is on its way. */
  done: string
}

/** Has the link that completes a registration sent once more, to another address if she has mistyped hers. */
export const resendConfirmation = defineChange<Confirmation>({
  kind: 'access.confirmation',
  title: () => capitalize(l.registrati),
  service: ({ service }) => service,
  fields: ({ fields }) => fields,
  mark: ({ done }) => done,
  read(answer: unknown) {
    const word = String(answer)
    if (word === 'ok') return { yes: word }
    return /^(no_\w+|err\w*)$/.test(word) ? { no: { text: word } } : undefined
  },
  show: (_, asked, { mark }) => (asked ? success_text(asked.done) : ialert(mark, { title: capitalize(l.registrati) })),
  refuse: ({ text }) => (text === 'no_unique_email' ? ialert(l.no_unique_email) : unexpectedAnswer(text)),
  isValue: true,
})

const registering = (kind: string, service: string) =>
  defineChange<Registration>({
    kind: `access.${kind}`,
    title: () => capitalize(l.registrati),
    service,
    fields: ({ fields }) => fields,
    timeout: ({ timeout = 15_000 }) => timeout,
    // Whatever else she has put right: an address has one account.
    same: ({ email }) => [email.toLowerCase()],
    read: readAnswer,
    look: async (_, asked) => asked && lookForAccount(asked),
    // What signs her in is not for the device to keep. Later she signs in herself: somebody else may have the phone.
    kept: answer => (answer.startsWith('{') ? READY : answer),
    show: (answer, asked) =>
      asked
        ? asked.heed(answer === READY ? ready(asked) : answer)
        : ialert(l[LATER[answer] ?? 'quick_registration_success'], { title: capitalize(l.registrati) }),
    refuse: ({ text = '' }, { heed }) => heed(text),
    lost: ({ fail }) => fail(),
    isUnique: true,
  })

export const register = registering('registration', 'register.php')
/** With a new card. */
export const registerForCard = registering('cardRegistration', 'register_allinone.php')
