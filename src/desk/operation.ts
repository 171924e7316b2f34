import { downloadOperatorMovements } from '../card/movements'
import { doOnce, tellDone, tellWithoutAnswer } from '../card/once'
import { ialert } from '../kernel/dialogs'
import { capitalize, htmlEntities } from '../kernel/format'
import { currency, l } from '../kernel/texts'
import { cents } from '../kernel/util'
import { error_text } from '../nav/pages'
import type { View } from '../nav/view'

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

const MOVEMENTS = 'transazioni_operatore.html'

type Name = 'codice_chiaro' | 'tipo' | 'nome' | 'cognome' | 'importo' | 'pin'
export type Parameters = Partial<Record<Name, string>>

/** Whether something is missing that the operation needs. */
export function effettuaTransazione_controllaErrori(parameters: Parameters): boolean {
  const { codice_chiaro, tipo = '', nome, cognome, importo, pin } = parameters
  if (!codice_chiaro || !tipo) return true
  if (tipo === 'attiva_card') return !nome || !cognome
  return !importo || (!pin && !['ricarica', 'trasferisci_credito'].includes(tipo))
}

export type OperationAnswer = { tipo?: string; testo?: string; alert?: string }

/** Has an operation done, once, and tells how it has ended. */
export async function effettuaTransazione(
  parameters: Parameters,
  live: View['live'],
  mayBegin?: () => Promise<boolean>,
) {
  if (effettuaTransazione_controllaErrori(parameters)) return ialert('Servizio non disponibile')
  const { codice_chiaro, tipo = '', importo } = parameters
  const isPayment = PAYMENTS.includes(tipo)
  const ending = await doOnce<OperationAnswer>({
    service: 'operazioni/transazione_effettua.php',
    fields: parameters,
    // Who pays in another way still pays the same.
    same: [codice_chiaro, isPayment ? 'pagamento' : tipo, cents(importo)],
    movements: () => downloadOperatorMovements().then(({ transazioni }) => transazioni),
    page: MOVEMENTS,
    outcomeOf: answer => (!answer.testo ? undefined : answer.tipo === 'OK' ? 'done' : 'refused'),
    about: [
      isPayment ? capitalize(l.pagamento) : OPERATIONS[tipo],
      importo && currency(importo),
      `card n. ${codice_chiaro}`,
    ]
      .filter(Boolean)
      .map(htmlEntities)
      .join(', '),
    live,
    mayBegin,
  })
  if (!ending) return
  if (!('answer' in ending)) return tellWithoutAnswer(ending, 'Errore')
  tellAnswer(ending.answer, isPayment)
}

/** Says why not in place of the page. Back leads to what can be done instead: to another way to pay, or another amount. */
export const refuseText = (text = l.servizio_non_disponibile, leadsTo: 'page' | 'before' = 'before') =>
  error_text(text, undefined, leadsTo)

/** Without a word nobody knows what has been done. */
const unknownEnd = () => `${l.outcome_unknown}<p><a href="${MOVEMENTS}">${l.movimenti}</a></p>`

/** Takes the operator's page off the screen: what is done must not be done again by a press of back. */
function tellAnswer({ tipo, testo, alert }: OperationAnswer, isPayment: boolean) {
  if (tipo === 'OK' && testo) tellDone(testo)
  else refuseText(testo || unknownEnd(), isPayment ? 'before' : 'page')
  void ialert(alert)
}
