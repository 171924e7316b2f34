import type { Movement } from '../../src/card/movements'
import { cents } from '../../src/kernel/util'
import { escaped } from '../common/markup'
import { euros } from '../common/money'
import type { Account } from '../people/accounts'
import { type Instance, perInstance } from '../server/registry'
import { type Entry, KINDS, type Kind, MOVEMENTS } from '../shop/movements'

const date = new Intl.DateTimeFormat('it-IT', { day: '2-digit', month: '2-digit', year: 'numeric' })

const time = new Intl.DateTimeFormat('it-IT', { hour: '2-digit', minute: '2-digit' })

/** The app shows the note as markup: here it is text, which may name somebody. */
export function movement([daysAgo, kind, importo, store, note = '']: Entry, { shop }: Instance): Movement {
  const { tipo, code, points } = KINDS[kind]
  return {
    data: date.format(Date.now() - daysAgo * 86_400_000) + (daysAgo ? '' : `, ${time.format()}`),
    tipo,
    negozio: `${shop.nome_gruppo} ${store}`.replace('Giardini', 'ai Giardini'),
    punti: Math.floor(importo * points),
    importo: kind === 'regalo' || kind === 'premio' ? 0 : importo,
    note: escaped(note),
    tipo_verb: `intPos.${code}`,
    richiesta: '',
  }
}

/** The movements of every customer, the latest first. Their notes tell of dinners, which only the restaurant has. */
const movements = perInstance(to => {
  const isRestaurant = to.shop.negozio === 'tarvello'
  const read = (entry: Entry) => ({ ...movement(entry, to), ...(!isRestaurant && { note: '' }) })
  return new Map(Object.entries(MOVEMENTS).map(([id, entries]) => [id, entries.map(read)]))
})

export const movementsOf = (who: Account, to: Instance) => movements(to).get(String(who.id)) ?? []

type About = Pick<Movement, 'note'> & Partial<Pick<Movement, 'negozio' | 'punti' | 'richiesta'>>

/** Changes the balances of a card, in cents or points, and keeps a movement of it. */
export function move(to: Instance, who: Account, kind: Kind, amount: number, { note, ...about }: About): Movement {
  const isPoints = kind === 'regalo' || kind === 'premio'
  const latest = { ...movement([0, kind, isPoints ? amount : euros(amount), 'Centro', note], to), ...about }
  const [balance, sign] = KINDS[kind].moves ?? []
  if (balance && sign) who[balance] = euros(cents(who[balance]) + sign * amount).toFixed(2)
  who.saldo_punti = String(Number(who.saldo_punti) + Number(latest.punti))
  movements(to).set(String(who.id), [latest, ...movementsOf(who, to)])
  return latest
}

/** A gift of the shop. */
export const givePoints = (to: Instance, who: Account, points: number, about: About) =>
  move(to, who, 'regalo', points, about)

type Promised = { who: Account; points: number; about: About & { note: string } }
/** By what they are for: each order has a number. */
const promised = perInstance(() => new Map<string, Promised>())

/**
 * Points for what she pays when she gets it. Only the shop knows that it has the money: nobody has a prize for a dinner that
 * she never fetches.
 */
export const promisePoints = (to: Instance, promise: Promised) => promised(to).set(promise.about.note, promise)

export const promisedPoints = (to: Instance) => [...promised(to).values()]

export function keepPromise(note: string, to: Instance) {
  const promise = promised(to).get(note)
  promised(to).delete(note)
  if (promise) givePoints(to, promise.who, promise.points, promise.about)
}

/** For a prize. */
export const takePoints = (to: Instance, who: Account, points: number, about: About) =>
  move(to, who, 'premio', points, about)

/** In cents. What she pays for gives its points by itself. */
export const spendCredit = (to: Instance, who: Account, amount: number, about: About) =>
  move(to, who, 'credito', amount, { punti: 0, ...about })

/** In cents, of money or of the card's other credit. */
export const giveCredit = (to: Instance, who: Account, amount: number, about: About, isOther = false) =>
  move(to, who, isOther ? 'altro' : 'ricarica', amount, about)
