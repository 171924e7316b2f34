import { entriesOf, webserviceAsync } from '../kernel/legacy'
import { amount, type Known, list, record, text } from '../kernel/records'
import { l } from '../kernel/texts'
import { cents, formatCurrency } from '../kernel/util'
import type { Entry } from '../once/once'

/** One movement on a card. The server has put the texts into words; they may hold markup. */
export type Movement = {
  data: string
  tipo: string
  negozio: string
  punti: number
  importo: number
  note?: string
  tipo_verb: string
  /** The name of the request that has made it, where the app gave it one. */
  richiesta?: string
}

export type Currency = 'money' | 'alternative'

export const readMovement = record<Movement>({
  data: text,
  tipo: text,
  negozio: text,
  punti: amount,
  importo: amount,
  note: text,
  tipo_verb: text,
  // An empty one says that the server would name it.
  richiesta: value => (value === undefined ? undefined : text(value)),
})

type Kinds = Partial<Record<string, { sign?: '+' | '-'; group?: Currency }>>

/** What the amount of a movement means by its code. `group` hides it together with the others of that currency. */
const KINDS: Kinds = {
  'intPos.carpnt': { sign: '+' },
  'intPos.scarpnt': { sign: '-' },
  'intPos.cardnr': { sign: '+', group: 'money' },
  'intPos.scardnr': { sign: '-', group: 'money' },
  'intPos.caricaCreditoAlt': { sign: '+', group: 'alternative' },
  'intPos.scaricaCreditoAlt': { sign: '-', group: 'alternative' },
  'intPos.pagaContributo': { sign: '-', group: 'money' },
  'intPos.vendita': { group: 'money' },
  'intPos.rata': { group: 'money' },
  'intPos.creditcard': { group: 'money' },
  'intPos.bancomat': { group: 'money' },
  'intPos.assegno': { group: 'money' },
}

/** The same for what an operator has done: money that went out of a card has come in to her, so none has a sign. */
const OPERATOR_KINDS: Kinds = {
  ...Object.fromEntries(Object.entries(KINDS).map(([code, kind]) => [code, { group: kind?.group }])),
  'intPos.pagaContributo': { group: 'alternative' },
  'intPos.saldaCircuito': { group: 'money' },
}

export const movementKind = ({ tipo_verb }: Movement) => KINDS[tipo_verb] ?? {}
export const operatorMovementKind = ({ tipo_verb }: Movement) => OPERATOR_KINDS[tipo_verb] ?? {}

/** Movements of no currency are always among them. */
export const movementsOf = (all: Movement[], shown: Record<Currency, boolean>, kindOf = movementKind) =>
  all.filter(movement => {
    const { group } = kindOf(movement)
    return !group || shown[group]
  })

const ask = async (service: string, fields?: Record<string, string>) =>
  entriesOf(await webserviceAsync(service, fields)).map(readMovement)

/** The movements of the signed-in customer, or of who has another `token`, the latest first. */
export const downloadTransactions = (token?: string) => ask('transazioni.php', token ? { token } : undefined)

/** `saldo` is what she owes the shop, or the shop her: in words of the server, as markup. */
export const readOperatorMovements = record({
  saldo: record({ classe: text, testo: text }),
  transazioni: list(readMovement),
})
export type OperatorMovements = Known<typeof readOperatorMovements>

/** What the signed-in operator has done at the desk, the latest first. */
export async function downloadOperatorMovements(): Promise<OperatorMovements> {
  const { responseJSON } = await webserviceAsync('operazioni/transazioni_operatore.php', {}, { json: true })
  const movements = readOperatorMovements(responseJSON)
  // A word for a failure may be JSON as well. Some servers leave out an empty list.
  if (!movements.saldo.testo && !Object.hasOwn(Object(responseJSON), 'transazioni')) throw responseJSON
  return movements
}

/** The same, as the service of the shop's configuration tells them. */
export const loadTransactions = () => ask('dati_gruppo.php', { v: '5.9.4', file: 'transazioni' })

const inWords = (movements: Movement[]) =>
  movements
    .map(
      ({ data, tipo, importo, note = '' }) =>
        `<b>${tipo}${cents(importo) ? `: ${formatCurrency(importo)}` : ''}</b><br>${note}<br>${data}`,
    )
    .join('<br>')

/** What a request has done, as markup, by movements that name their requests. Null when they do, and none is of this one. */
export async function doneBy({ name }: Entry, movements: Promise<Movement[]>) {
  const all = await movements
  const made = all.filter(({ richiesta }) => richiesta === name)
  if (made.length) return { yes: `${l.operation_arrived}<br>${inWords(made)}` }
  return all.length && all.every(({ richiesta }) => richiesta !== undefined) ? null : undefined
}
