import { l } from '../kernel/texts'

/** The notes of an order without what the customer meant to pay with when she last tried. */
export function withoutCashNote(notes = ''): string {
  const words = l.pay_with.replace(/[^\p{L}\p{N}\s]/gu, '\\$&')
  return notes.replace(new RegExp(`\\s*${words}\\s*\\d[\\d.,]*\\s*`, 'iu'), ' ').trim()
}
