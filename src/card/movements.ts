import { webserviceAsync } from '../kernel/legacy'

/** One movement on a card. The server has put the texts into words; they may hold markup. */
export type Movement = {
  data: string
  tipo: string
  negozio: string
  punti: number | string
  importo: number | string
  note?: string
  tipo_verb: string
}

export type Currency = 'money' | 'alternative'

/** What the amount of a movement means by its code. `group` hides it together with the others of that currency. */
const KINDS: Partial<Record<string, { sign?: '+' | '-'; group?: Currency }>> = {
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

export const movementKind = ({ tipo_verb }: Movement) => KINDS[tipo_verb] ?? {}

/** Movements of no currency are always among them. */
export const movementsOf = (all: Movement[], shown: Record<Currency, boolean>) =>
  all.filter(movement => {
    const { group } = movementKind(movement)
    return !group || shown[group]
  })

async function ask(service: string, fields?: Record<string, string>): Promise<Movement[]> {
  const record = await webserviceAsync(service, fields, { json: true })
  // A word for a failure may be JSON as well.
  if (!Array.isArray(record.responseJSON)) throw record
  return record.responseJSON
}

/** The signed-in customer's movements, the latest first. */
export const downloadTransactions = () => ask('transazioni.php')

/** The same, as the service of the shop's configuration tells them. */
export const loadTransactions = () => ask('dati_gruppo.php', { v: '5.9.4', file: 'transazioni' })
