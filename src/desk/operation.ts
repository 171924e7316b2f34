import { webservice_componi } from '../kernel/legacy'
import { type Known, record, text } from '../kernel/records'
import { l } from '../kernel/texts'
import { error_text } from '../nav/pages'

/** What an operator can have done with a customer's card, by the words of the service. */
export const OPERATIONS: Partial<Record<string, string>> = {
  attiva_card: 'Attiva Card',
  ricarica: 'Ricarica',
  trasferisci_credito: 'Trasf. Manuale Brezo+',
  contanti: 'Euro (da contanti)',
  euro_da_card: 'Euro (da card)',
  valuta_alternativa: 'Brezo+ (% da card)',
  valuta_alternativa_contanti: 'Brezo+',
}

/** What the customer agrees to with her PIN. */
export const PAYMENTS = ['contanti', 'euro_da_card', 'valuta_alternativa', 'valuta_alternativa_contanti']

type Name = 'codice_chiaro' | 'tipo' | 'nome' | 'cognome' | 'importo' | 'pin'
export type Parameters = Partial<Record<Name, string>>

/** For what an address says: it may come from anybody, and does not tell who asks. That stands in every call. */
export function withoutAsker<T extends object>(fields: T): T {
  const common = new URL(webservice_componi('')).searchParams
  return Object.fromEntries(Object.entries(fields).filter(([name]) => !common.has(name))) as T
}

/** Whether something is missing that the operation needs. */
export function effettuaTransazione_controllaErrori(parameters: Parameters): boolean {
  const { codice_chiaro, tipo = '', nome, cognome, importo, pin } = parameters
  if (!codice_chiaro || !tipo) return true
  if (tipo === 'attiva_card') return !nome || !cognome
  return !importo || (!pin && !['ricarica', 'trasferisci_credito'].includes(tipo))
}

/** `tipo` is "OK" when it has been done; the others are markup. */
export const readOperation = record({ tipo: text, testo: text, alert: text })
export type OperationAnswer = Known<typeof readOperation>

/** Says why not in place of the page. Back leads to what can be done instead: to another way to pay, or another amount. */
export const refuseText = (text = l.servizio_non_disponibile, leadsTo: 'page' | 'before' = 'before') =>
  error_text(text, undefined, leadsTo)
