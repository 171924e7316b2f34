import type { Movement } from '../src/card/movements'
import { type Account, customerOf } from './accounts'
import { type Instance, perInstance } from './registry'
import { type Entry, KINDS, MOVEMENTS } from './shop/movements'

const date = new Intl.DateTimeFormat('it-IT', { day: '2-digit', month: '2-digit', year: 'numeric' })

function movement([daysAgo, kind, importo, store, note = '']: Entry): Movement {
  const { tipo, code, points } = KINDS[kind]
  return {
    data: date.format(Date.now() - daysAgo * 86_400_000),
    tipo,
    negozio: `Tarvello ${store}`.replace('Giardini', 'ai Giardini'),
    punti: Math.floor(importo * points),
    importo: kind === 'regalo' ? 0 : importo,
    note,
    tipo_verb: `intPos.${code}`,
  }
}

/** The movements of every customer, the latest first. */
const movements = perInstance(
  () => new Map(Object.entries(MOVEMENTS).map(([id, entries]) => [id, entries.map(movement)])),
)

export const movementsOf = (token: unknown, to: Instance) => {
  const who = customerOf(token, to)
  return who ? (movements(to).get(String(who.id)) ?? []) : 'errore'
}

/** A gift of the shop, with the reason. */
export function givePoints(to: Instance, who: Account, points: number, note: string) {
  who.saldo_punti = String(Number(who.saldo_punti) + points)
  const before = movements(to).get(String(who.id)) ?? []
  movements(to).set(String(who.id), [movement([0, 'regalo', points, 'Centro', note]), ...before])
}
