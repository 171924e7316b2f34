import { asMarkup } from '../common/markup'
import type { Instance } from '../server/registry'
import { cardOf, expiryOf, holderOf, lineIsFull, type Operator } from './desk'

const refused = (reason: string) => ({ error: true, errorMessage: asMarkup(reason) })

export const NOT_AT_THE_TILL = refused('Le card dei clienti le vede solo chi sta alla cassa.')

/** The word for a card that cannot be used, or its holder. With `creditLimit` 1 only for who may still take in money. */
export function lookUp(number: string | undefined, creditLimit: string | undefined, operator: Operator, to: Instance) {
  if (creditLimit === '1' && lineIsFull(operator, to))
    return refused('In cassa c’è già tutto quello che può starci: versa prima l’incasso.')
  const who = cardOf(number, to)
  if (!who) return 'no_card'
  // Its PIN is for whoever gets it.
  if (who.stato === 'card') return `da_attivare:${who.codice_chiaro}_`
  if (who.stato) return `no_conferma:${who.email}`
  const expiry = expiryOf(who)
  return expiry ? refused(expiry) : holderOf(who)
}
