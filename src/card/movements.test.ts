/*
 * Checks which movements stay visible under each pair of currency switches, for customers and for
 * operators, and what doneBy concludes from movements with and without a request name.
 */
import { expect, test } from 'vitest'
import type { Entry } from '../once/once'
import { doneBy, type Movement, movementsOf, operatorMovementKind, readMovement } from './movements'

/**
 * The code nuovo is in neither table of kinds, so no switch hides it; saldaCircuito has a group
 * for operators only.
 */
const CODES = ['cardnr', 'carpnt', 'caricaCreditoAlt', 'pagaContributo', 'saldaCircuito', 'vendita', 'nuovo']
const list = CODES.map(code => ({ tipo_verb: `intPos.${code}` }) as Movement)

test.each([
  [true, true, CODES],
  [false, true, ['carpnt', 'caricaCreditoAlt', 'saldaCircuito', 'nuovo']],
  [true, false, ['cardnr', 'carpnt', 'pagaContributo', 'saldaCircuito', 'vendita', 'nuovo']],
  [false, false, ['carpnt', 'saldaCircuito', 'nuovo']],
])('with money %s and the other currency %s', (money, alternative, expected) => {
  const shown = movementsOf(list, { money, alternative })
  expect(shown.map(({ tipo_verb }) => tipo_verb.slice('intPos.'.length))).toEqual(expected)
})

test('an operator finds her contributions with the other currency, and what she has paid in with the money', () => {
  const shown = movementsOf(list, { money: true, alternative: false }, operatorMovementKind)
  expect(shown.map(({ tipo_verb }) => tipo_verb.slice('intPos.'.length))).toEqual([
    'cardnr',
    'carpnt',
    'saldaCircuito',
    'vendita',
    'nuovo',
  ])
  // Even cardnr, which carries a plus for customers, has no sign here.
  expect(list.map(one => operatorMovementKind(one).sign).filter(Boolean)).toEqual([])
})

// Only a server that names movements knows that a request has made none.
test.each([
  [[], undefined],
  [[{}], undefined],
  [[{ richiesta: '' }, { richiesta: 'another' }], null],
])('the movements %j tell of a request', async (movements, outcome) => {
  // Of the entry, doneBy reads only the name. An empty richiesta still counts as named, hence
  // null.
  expect(await doneBy({ name: 'own' } as Entry, Promise.resolve(movements.map(readMovement)))).toBe(outcome)
})
