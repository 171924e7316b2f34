/*
 * Keeps each customer's list of card movements and changes the balances that belong to them. The
 * lists start from the shop's entries, and later gifts, prizes and payments go in at the front.
 * Each change writes the balance on the account and adds its movement in the same call, so a
 * balance changed elsewhere would not show in the list.
 */
import type { Movement } from '../src/card/movements'
import { cents } from '../src/kernel/util'
import { type Account, customerOf } from './accounts'
import { euros } from './prices'
import { type Instance, perInstance } from './registry'
import { type Entry, KINDS, MOVEMENTS } from './shop/movements'

const date = new Intl.DateTimeFormat('it-IT', { day: '2-digit', month: '2-digit', year: 'numeric' })

/**
 * For gifts and prizes the entry's amount is a number of points, so the movement shows 0 euros and
 * only the points.
 */
function movement([daysAgo, kind, importo, store, note = '']: Entry): Movement {
  const { tipo, code, points } = KINDS[kind]
  return {
    data: date.format(Date.now() - daysAgo * 86_400_000),
    tipo,
    negozio: `Tarvello ${store}`.replace('Giardini', 'ai Giardini'),
    punti: Math.floor(importo * points),
    importo: kind === 'regalo' || kind === 'premio' ? 0 : importo,
    note,
    tipo_verb: `intPos.${code}`,
  }
}

/** The movements of every customer, the latest first. */
const movements = perInstance(
  () => new Map(Object.entries(MOVEMENTS).map(([id, entries]) => [id, entries.map(movement)])),
)

/**
 * A token without a customer gives the word 'errore'; a customer without movements gives an empty
 * list.
 */
export const movementsOf = (token: unknown, to: Instance) => {
  const who = customerOf(token, to)
  return who ? (movements(to).get(String(who.id)) ?? []) : 'errore'
}

type About = Pick<Movement, 'note'> & Partial<Pick<Movement, 'negozio'>>

function add(to: Instance, { id }: Account, latest: Movement) {
  const before = movements(to).get(String(id)) ?? []
  movements(to).set(String(id), [latest, ...before])
}

function movePoints(to: Instance, who: Account, kind: 'regalo' | 'premio', points: number, about: About) {
  const latest = { ...movement([0, kind, points, 'Centro']), ...about }
  // Adds the very points that the movement shows, with the sign and rounding of its kind, so that
  // list and balance agree.
  who.saldo_punti = String(Number(who.saldo_punti) + Number(latest.punti))
  add(to, who, latest)
}

/** A gift of the shop. */
export const givePoints = (to: Instance, who: Account, points: number, about: About) =>
  movePoints(to, who, 'regalo', points, about)

/** For a prize. */
export const takePoints = (to: Instance, who: Account, points: number, about: About) =>
  movePoints(to, who, 'premio', points, about)

/** In cents. What she pays for gives its points by itself. */
export function spendCredit(to: Instance, who: Account, amount: number, about: About) {
  // Counts in whole cents and writes text with two decimals: '18.50' less 450 is '14.00'.
  who.saldo_credito = euros(cents(who.saldo_credito) - amount).toFixed(2)
  add(to, who, { ...movement([0, 'credito', euros(amount), 'Centro']), punti: 0, ...about })
}

/** In cents, of money or of the card's other credit. */
export function giveCredit(to: Instance, who: Account, amount: number, about: About, isOther = false) {
  const balance = isOther ? 'saldo_credito_alt' : 'saldo_credito'
  // The same flag picks the balance and the kind of movement, so the two have to change together.
  who[balance] = euros(cents(who[balance]) + amount).toFixed(2)
  const kind = isOther ? 'altro' : 'ricarica'
  add(to, who, { ...movement([0, kind, euros(amount), 'Centro']), punti: 0, ...about })
}
