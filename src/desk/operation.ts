import { downloadOperatorMovements } from '../card/movements'
import { doOnce, readQuietly, tellDone, tellWithoutAnswer } from '../card/once'
import { ialert } from '../kernel/dialogs'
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

const WITHOUT_PIN = ['ricarica', 'trasferisci_credito']

type Name = 'codice_chiaro' | 'tipo' | 'nome' | 'cognome' | 'importo' | 'pin'
export type Parameters = Partial<Record<Name, string>>

/** Whether something is missing that the operation needs. */
export function effettuaTransazione_controllaErrori(parameters: Parameters): boolean {
  const { codice_chiaro, tipo = '', nome, cognome, importo, pin } = parameters
  if (!codice_chiaro || !tipo) return true
  if (tipo === 'attiva_card') return !nome || !cognome
  return !importo || (!pin && !WITHOUT_PIN.includes(tipo))
}

export type OperationAnswer = { tipo?: string; testo?: string; alert?: string }

/** What the operator has done so far: an operation whose answer gets lost is looked for there. */
export const movementsSoFar = () => readQuietly(operatorMovements)
const operatorMovements = () => downloadOperatorMovements().then(({ transazioni }) => transazioni)

/** Has an operation done, once, and tells how it has ended. `before` are the movements that the operator had before. */
export async function effettuaTransazione(parameters: Parameters, before = movementsSoFar()) {
  if (effettuaTransazione_controllaErrori(parameters)) return ialert('Servizio non disponibile')
  const { pin, ...what } = parameters
  const ending = await doOnce<OperationAnswer>({
    service: 'operazioni/transazione_effettua.php',
    fields: parameters,
    what,
    names: what.codice_chiaro ?? '',
    movements: operatorMovements,
    before,
  })
  if (!ending) return
  if (!('answer' in ending)) return tellWithoutAnswer(ending, 'Errore')
  tellAnswer(ending.answer)
}

/** Takes the operator's page off the screen: what is done must not be done again by a press of back. */
function tellAnswer({ tipo, testo, alert }: OperationAnswer) {
  if (tipo === 'OK' && testo) tellDone(testo)
  // Without a word nobody knows what has been done.
  else error_text(testo || (tipo === 'OK' ? l.outcome_unknown : l.servizio_non_disponibile))
  void ialert(alert)
}
