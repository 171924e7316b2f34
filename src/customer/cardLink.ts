import { ialert } from '../kernel/dialogs'
import { env } from '../kernel/env'
import type { RequestOptions } from '../kernel/http'
import { webservice } from '../kernel/legacy'
import { state } from '../kernel/state'

const prefix = () => `http://${env.CARD_LINK_HOST}/?`

/** The text in the QR code of a card: it names the shop, the card and its PIN. */
export const cardLink = (card = '', pin = '') => cardLinkOf(`${state.GRUPPO?.pid}_${card}_${pin}`)

/** The same for a server that has joined the three itself. */
export const cardLinkOf = (joined: string) => prefix() + joined

/** Answers the customer of a card, or a word for what is wrong. */
export const resolveCardLink = (lettura: string, options?: RequestOptions & { quiet?: boolean }) =>
  webservice('qrcode_card.php', { lettura }, options)

export const isAddress = (text: string) => /https?:\/\//.test(text)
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
