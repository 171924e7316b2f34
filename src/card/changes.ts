import { NOT_REGISTERED } from '../access/cardRequest'
import { cardLinkOf, resolveCardLink } from '../customer/cardLink'
import { noteCardRequest, readRecord, updateLocalLoginData } from '../customer/record'
import { dati_cliente_online } from '../customer/refresh'
import { login_fun_card } from '../customer/signIn'
import { ialert } from '../kernel/dialogs'
import type { LegacyFields } from '../kernel/legacy'
import { state } from '../kernel/state'
import { l, type TextKey } from '../kernel/texts'
import { error_text, openPage } from '../nav/pages'
import { defineChange } from '../once/change'
import { isWord } from '../once/request'
import { tellDone } from '../once/telling'
import type { CustomerData } from '../profile/customerData'

const cardPage = () => ({ url: 'card.html', title: 'CARD' })

/** Ends well: the text tells how she comes to her card. */
const GIVEN = ['ok_manuale', 'ok_auto_sms', 'ok_auto_email'] as const
const given = (answer: string) => l[GIVEN.find(one => one === answer) as TextKey]

const REQUEST_REFUSALS: Partial<Record<string, string>> = {
  no_credit: 'Non &egrave; stato possibile richiedere una card. Riprovare in un secondo momento.',
  err_limite:
    'Siamo spiacenti la disponibilit&agrave; giornaliera di card &egrave; esaurita.<br />Si prega di riprovare un altro giorno.',
}
const NOT_REQUESTED =
  'Non è stato possibile inoltrare la richiesta della card.\nControllare la connessione ad internet e riprovare.'

const requestCard = defineChange<object>({
  kind: 'card.request',
  title: () => l.richiesta_card,
  service: 'richiedi_card.php',
  fields: () => ({}),
  isUnique: true,
  lost: NOT_REQUESTED,
  page: cardPage,
  read(answer: unknown) {
    const text = given(String(answer))
    if (text) return { yes: text }
    return isWord(answer) ? { no: { text: REQUEST_REFUSALS[String(answer)] ?? NOT_REQUESTED, answer } } : undefined
  },
  async show(text, asked) {
    await noteCardRequest().catch(console.warn)
    // She may have her card already.
    void dati_cliente_online()
    return asked ? tellDone(text) : ialert(text, { title: l.richiesta_card })
  },
  refuse: ({ text = '', answer }) => (String(answer) in REQUEST_REFUSALS ? error_text(text) : ialert(text)),
})

/** Asks for a card for the signed-in customer. */
export const richiedi_card = () => requestCard({})

type RenewalData = CustomerData & { professione: string; password: string; regione: string }

const RENEWAL_REFUSALS: Partial<Record<string, TextKey>> = {
  no_unique_email: 'email_gia_registrata',
  no_unique_email_stop: 'email_gia_registrata',
  no_unique_cell: 'no_unique_cell',
}

/** Asks the shop for a new card in the place of an expired one, with her data as they are now. */
export const requestRenewal = defineChange<RenewalData>({
  kind: 'card.renewal',
  title: () => l.richiesta_rinnovo_card,
  service: 'richiesta_rinnovo.php',
  fields({ nome, cognome, email, cellulare: telefono, data_nascita, sesso, professione, password, ...address }) {
    return { nome, cognome, email, telefono, data_nascita, sesso, professione, password, ...address }
  },
  // The card is the same, whatever she corrects.
  same: () => [],
  isUnique: true,
  page: cardPage,
  read(answer: unknown) {
    if (answer === 'ok') return { yes: l.perfetto4 }
    return isWord(answer) ? { no: { text: l[RENEWAL_REFUSALS[String(answer)] as TextKey] } } : undefined
  },
  async show(text, asked) {
    // Refreshes send the password of the record: the old one would be refused.
    if (asked?.password) await updateLocalLoginData({ password: asked.password }).catch(console.warn)
    void dati_cliente_online()
    return asked ? tellDone(text) : ialert(text, { title: l.richiesta_rinnovo_card })
  },
})

type Activation = {
  /** The number of the card, "_" and its PIN. */
  card: string
  fields: LegacyFields
  /** Knows the answers of all registrations. */
  finish(answer: string): unknown
}
/** Nobody writes down a function: the PIN in the link stays off the device. */
type Activated = { answer?: string; kind?: string; link?(): string }

const activatedBy = (joined?: string, kind?: string): { yes: Activated } => ({
  yes: { kind, link: joined ? () => cardLinkOf(joined) : undefined },
})
const linkOf = ({ card }: Activation) => cardLinkOf(`${state.GRUPPO?.pid}_${card}`)

const PENDING = 'Per completare la registrazione cliccare sul link inviato alla sua email'
const ACTIVATION_REFUSALS: Partial<Record<string, TextKey>> = {
  ...RENEWAL_REFUSALS,
  no_unique_cell_recupera: 'no_unique_cell',
  no_amico: 'no_amico',
  no_attivo: 'login_clicca_sul_link',
  no_attivo_sms: 'login_clicca_sul_link_sms',
}

/** Makes a card from the counter that of who registers with it. */
export const activateCard = defineChange<Activation, Activated>({
  kind: 'card.activation',
  title: () => l.attiva_card,
  service: 'register_allinone_attiva_card.php',
  fields: ({ card, fields }) => ({ ...fields, stringacard: card }),
  // Four digits of a PIN would soon be guessed from what is kept.
  same: ({ card }) => [card.split('_')[0]],
  isUnique: true,
  lost: NOT_REGISTERED,
  read(answer: unknown) {
    const word = String(answer)
    const [isActivated, joined, kind] = /ok_attivata\|([^|]*)\|?(.*)/.exec(word) ?? []
    if (isActivated) return activatedBy(joined, kind)
    if (word === 'ok' || given(word)) return { yes: { answer: word } }
    if (!isWord(word)) return undefined
    return { no: { text: l[ACTIVATION_REFUSALS[word] as TextKey] ?? NOT_REGISTERED, answer: word } }
  },
  /** Whose card it is by now. */
  async look(_, asked) {
    const joined = `${state.GRUPPO?.pid}_${asked?.card}`
    const record = asked && readRecord(await resolveCardLink(cardLinkOf(joined), { quiet: true }))
    return record && activatedBy(joined)
  },
  async show({ answer, kind, link }, asked) {
    // Who has got as far as her own home knows it.
    if (!asked && !answer && state.LOGIN) return
    if (!asked) return ialert(answer ? given(answer) || PENDING : l.card_attivata, { title: l.attiva_card })
    if (answer) return asked.finish(answer)
    // The PIN is told once only. She has typed it.
    const record = await resolveCardLink(link?.() ?? linkOf(asked))
    if (readRecord(record)) {
      // Nothing leads back to the form, or to what led to it, except the home page.
      state.CRONOLOGIA.splice(Math.max(1, state.CRONOLOGIA.length - 2))
      return login_fun_card(record, kind === 'carnet' ? kind : undefined)
    }
    await ialert(l.card_attivata)
    await openPage({ url: 'login.html', titolo: 'login', redirectMode: true })
  },
  async refuse({ answer }, asked) {
    // It may be hers already: then she has only forgotten that.
    const record = answer === 'err' ? await resolveCardLink(linkOf(asked)) : null
    return readRecord(record) ? login_fun_card(record) : asked.finish(String(answer))
  },
})
