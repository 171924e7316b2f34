import { ialert } from '../kernel/dialogs'
import { env } from '../kernel/env'
import type { RequestOptions } from '../kernel/http'
import { webservice } from '../kernel/legacy'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { readRecord } from './record'
import { login_fun_card, openActivation, openConfirmation } from './signIn'

const prefix = () => `http://${env.CARD_LINK_HOST}/?`

/** The text in the QR code of a card: it names the shop, the card and its PIN. */
export const cardLink = (card = '', pin = '') => cardLinkOf(`${state.GRUPPO?.pid}_${card}_${pin}`)

/** The same for a server that has joined the three itself. */
export const cardLinkOf = (joined: string) => prefix() + joined

/** Answers the customer of a card, or a word for what is wrong. */
export const resolveCardLink = (lettura: string, options?: RequestOptions & { quiet?: boolean }) =>
  webservice('qrcode_card.php', { lettura }, options)

const isAddress = (text: string) => /https?:\/\//.test(text)
export const isCardLink = (text: string) => isAddress(text) && text.includes(env.CARD_LINK_HOST)

/** The card number in a card link; any other text is taken for a number that was typed. */
export function estraiCodiceCardDaQrcode(text: string): string {
  const pieces = text.split('_')
  return text.includes(prefix()) && pieces.length === 3 ? pieces[1] : text
}

/** Operators may not pick their own card. Says so, and answers whether it is theirs. */
export function cardAppartieneACommerciante(code: string): boolean {
  const { codice_chiaro, codice_scuro } = state.DATI ?? {}
  if (code !== codice_chiaro && code !== codice_scuro) return false
  void ialert('Non puoi agganciare la tua card')
  return true
}

/** Why the code of a card names nobody. */
export const CARD_REFUSALS: Partial<Record<string, string>> = {
  err_card: 'QRcode card non valido',
  err_url: 'QRcode non supportato',
  no_card: 'Il QRcode letto non corrisponde a nessuna delle nostre card',
}

/** Signs in with the scanned QR code of a card. */
export async function login_card_barcode({ text, format }: { text: string; format: string }) {
  if (format !== 'QR_CODE') return
  if (!isAddress(text)) return ialert('Il QRcode letto non è di una nostra card')
  if (!isCardLink(text)) return
  const answer = await resolveCardLink(text)
  if (!answer) return ialert(l.controlla_connessione)
  if (readRecord(answer)) return login_fun_card(answer)
  if (answer.includes('no_conferma')) return openConfirmation(answer)
  if (answer.includes('da_attivare')) return openActivation(answer, l.attiva_card)
  await ialert(CARD_REFUSALS[answer] ?? l.err_login)
}
