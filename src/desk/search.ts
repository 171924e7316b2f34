import { array2qstring } from '../kernel/query'
import { flag, record, text } from '../kernel/records'
import { l } from '../kernel/texts'
import { parseJson } from '../kernel/util'
import { apri_remoto } from '../nav/pages'

/** What a search for a card has found, or why it has found none. */
export type Found = { codice_chiaro: string } | { message: string }

export const readFoundCard = record({ codice_chiaro: text, error: flag, errorMessage: text })

/** Of a card that somebody already has. */
export function controllaCardPerTransazione(answer: string): Found {
  if (['err_card', 'err_url', 'no_card'].includes(answer)) return { message: 'Impossibile riconoscere la card' }
  if (answer.includes('no_conferma')) return { message: l.email_non_confermata }
  if (answer.includes('da_attivare')) return { message: 'La card non è attiva' }
  const { codice_chiaro, error, errorMessage } = readFoundCard(parseJson(answer))
  if (error) return { message: errorMessage || "Errore, non è possibile completare l'operazione" }
  return codice_chiaro ? { codice_chiaro } : { message: l.servizio_non_disponibile }
}

/** Of a card that is nobody's yet: the server names it with its PIN, which goes no further. */
export function controllaCardDaAttivare(answer: string): Found {
  const [, codice_chiaro] = /da_attivare:([^_]+)/.exec(answer) ?? []
  return codice_chiaro ? { codice_chiaro } : { message: 'Impossibile attivare questa card' }
}

/** Goes on with a card to the page that the search was opened for, if there is one. Its address may have a query already. */
export function openNext(page: string | undefined, codice_chiaro: string, title?: string) {
  if (!page) return undefined
  const end = /[?&]$/.test(page) ? '' : page.includes('?') ? '&' : '?'
  return apri_remoto(page + end + array2qstring({ codice_chiaro: encodeURIComponent(codice_chiaro) }), title)
}
