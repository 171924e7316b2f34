import type { Entry } from './movements'

export type Right = 'attiva_card' | 'ricarica' | 'trasferisci_credito' | 'incassa'

type OperatorRecord = {
  rights: Right[]
  /** How much of the shop's money may be in her till, in cents. */
  line: number
  /** What she has done so far, the latest first. */
  done: Entry[]
}

/** Who works at the till, by the ids of their accounts. */
export const OPERATORS: Record<string, OperatorRecord> = {
  '0011': {
    rights: ['incassa', 'ricarica', 'attiva_card', 'trasferisci_credito'],
    line: 50_000,
    done: [
      [1, 'ricarica', 50, 'Centro', 'Marco Bellini, card n. 2700010010021'],
      [1, 'credito', 31.5, 'Centro', 'Anna Galli, card n. 2700010010083'],
      [2, 'cassa', 18, 'Centro', 'Marco Bellini, card n. 2700010010021'],
      [3, 'versato', 120, 'Centro', 'In cassaforte, ricevuta 118'],
      [3, 'ricarica', 100, 'Centro', 'Anna Galli, card n. 2700010010083'],
      [4, 'ricarica', 50, 'Centro', 'Giulia Ferri, card n. 2700010010014'],
      [5, 'altroSpeso', 5, 'Centro', 'Giulia Ferri, card n. 2700010010014'],
    ],
  },
  '0012': { rights: ['incassa'], line: 0, done: [] },
}

/** Who may collect for somebody else's card, too, by the ids of both. */
export const DELEGATES: Record<string, string> = { 1002: '0003' }

/** Cards that get donations, by the ids of their accounts. */
export const ASSOCIATIONS = ['0901', '0902']

/** Of the machine that takes back bottles in front of the shop: what each receipt is worth, in cents. */
export const RECEIPTS: Record<string, number> = {
  '8002700100013': 250,
  '8002700100020': 120,
  '8002700100037': 480,
  '8002700100044': 75,
}
