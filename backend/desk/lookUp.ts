import type { Instance } from '../server/registry'
import { cardOf, expiryOf, holderOf, lineIsFull, operatorOf } from './desk'

/** The word for a card that cannot be used, or its holder. With `creditLimit` 1 only for who may still take in money. */
export function lookUp(number: string | undefined, { token, creditLimit }: Fields, to: Instance) {
  const operator = operatorOf(token, to)
  if (!operator) return { error: true, errorMessage: 'Le card dei clienti le vede solo chi sta alla cassa.' }
  if (creditLimit === '1' && lineIsFull(operator, to))
    return { error: true, errorMessage: 'In cassa c’è già tutto quello che può starci: versa prima l’incasso.' }
  const who = cardOf(number, to)
  if (!who) return 'no_card'
  // Its PIN is for whoever gets it.
  if (who.stato === 'card') return `da_attivare:${who.codice_chiaro}_`
  if (who.stato) return `no_conferma:${who.email}`
  const expiry = expiryOf(who)
  return expiry ? { error: true, errorMessage: expiry } : holderOf(who)
}

type Fields = Partial<Record<string, string>>
