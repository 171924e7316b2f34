import { cents, formatCurrency } from '../../src/kernel/util'

/** Of cents, in which all money is counted here. */
export const euros = (amount: number) => amount / 100

/** "7,50 €", on one line. */
export const money = (amount: number) => `${formatCurrency(euros(amount))}\u00a0€`

const AMOUNT = /^\d{1,6}(\.\d{1,2})?$/

/** Reads an amount that somebody has sent, in cents; 0 for what is none, and for more than anybody has. */
export const amountOf = (text = '') => (AMOUNT.test(text) ? cents(text) : 0)

/** Of one thing in one line. */
export const MOST = 99
