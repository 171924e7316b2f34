import { formatCurrency } from '../../src/kernel/util'

/** Of cents, in which all money is counted here. */
export const euros = (amount: number) => amount / 100

/** "7,50 €", on one line. */
export const money = (amount: number) => `${formatCurrency(euros(amount))}\u00a0€`

/** Of one thing in one line. */
export const MOST = 99
