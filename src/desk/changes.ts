/*
 * Turns an operation at the desk into a change that is sent to one service and told to the
 * operator. effettuaTransazione first checks that the parameters are complete, and hands only
 * complete ones to carryOut. The raw answer is then sorted by read into done or refused, and show
 * and refuse put the two outcomes on screen. When look is used, the outcome comes from the
 * operator's own movements instead of from an answer.
 */
import { doneBy, downloadOperatorMovements } from '../card/movements'
import { ialert } from '../kernel/dialogs'
import { capitalize, htmlEntities } from '../kernel/format'
import { currency, l } from '../kernel/texts'
import { cents } from '../kernel/util'
import { defineChange } from '../once/change'
import { tellDone } from '../once/telling'
import {
  effettuaTransazione_controllaErrori,
  OPERATIONS,
  type OperationAnswer,
  PAYMENTS,
  type Parameters,
  readOperation,
  refuseText,
} from './operation'

type Operation = { parameters: Parameters; mayBegin?(): Promise<boolean> }

const isPayment = ({ tipo = '' }: Parameters) => PAYMENTS.includes(tipo)

const carryOut = defineChange<Operation, OperationAnswer>({
  kind: 'desk.operation',
  title: () => l.movimenti,
  service: 'operazioni/transazione_effettua.php',
  fields: ({ parameters }) => parameters,
  // Who pays in another way still pays the same, and a colleague asks for the same, too.
  same: ({ parameters }) => [
    parameters.codice_chiaro,
    isPayment(parameters) ? 'pagamento' : parameters.tipo,
    cents(parameters.importo),
  ],
  isShared: true,
  // Without a check of its own an operation may begin; a check that resolves to false is kept as
  // false, since ?? replaces only null and undefined.
  mayBegin: async ({ mayBegin }) => (await mayBegin?.()) ?? true,
  read(answer) {
    const operation = readOperation(answer)
    const { tipo, testo } = operation
    // An answer without testo counts neither as done nor as refused. A refusal keeps the raw
    // answer beside its text, because refuse reads the alert out of it again.
    if (!testo) return undefined
    return tipo === 'OK' ? { yes: operation } : { no: { text: testo, answer } }
  },
  words: ({ testo }) => testo,
  about: ({ parameters }) => {
    const { codice_chiaro, tipo = '', importo } = parameters
    const what = isPayment(parameters) ? capitalize(l.pagamento) : OPERATIONS[tipo]
    // Missing parts drop out before joining: an activation has no importo, so only "Attiva Card"
    // and the card number remain.
    return [what, importo && currency(importo), `card n. ${codice_chiaro}`].filter(Boolean).map(htmlEntities).join(', ')
  },
  page: () => ({ url: 'transazioni_operatore.html', title: l.movimenti }),
  async look(entry) {
    const found = await doneBy(
      entry,
      downloadOperatorMovements().then(({ transazioni }) => transazioni),
    )
    return found && { yes: readOperation({ testo: found.yes }) }
  },
  show({ testo, alert }, asked) {
    if (asked) tellDone(testo)
    return ialert(asked ? alert : testo, { title: asked ? undefined : capitalize(l.movimenti) })
  },
  refuse({ text, answer }, { parameters }) {
    // A refused payment leads back to the step before, where another way to pay can be chosen;
    // other operations lead back to their page.
    refuseText(text, isPayment(parameters) ? 'before' : 'page')
    void ialert(readOperation(answer).alert)
  },
})

/** Has an operation done, once, and tells how it has ended. */
export const effettuaTransazione = (parameters: Parameters, mayBegin?: () => Promise<boolean>): Promise<unknown> =>
  effettuaTransazione_controllaErrori(parameters)
    ? ialert('Servizio non disponibile')
    : carryOut({ parameters, mayBegin })
