/*
 * Checks how taps and server answers become attribute choices. The taps are tried as a table,
 * while the answers go through the group builders and then, as chosen attributes, through
 * `attributesOf`, so names, prices and signs are checked as a cart line would hold them.
 */
import { expect, test } from 'vitest'
import { plainGroups, tapped, variationGroups } from './attributes'
import { actionIn, attributesOf, chosenIn, type Line } from './lines'

// Undefined as a result means that no choice is left: a second tap on plus keeps `add` in the
// plain list, but clears it with headings.
test.each([
  // what it is, the button, then without headings and with them
  [undefined, 'add', 'add', 'add'],
  [undefined, 'rem', 'rem', 'rem'],
  ['add', 'add', 'add', undefined],
  ['add', 'rem', undefined, undefined],
  ['rem', 'add', undefined, undefined],
  ['rem', 'rem', 'rem', undefined],
] as const)('%s, then %s', (action, button, plain, withHeadings) => {
  expect(tapped(action, button, false)).toBe(plain)
  expect(tapped(action, button, true)).toBe(withHeadings)
})

const stracchino = { id: '21', name: 'stracchino', additionPrice: '1.20', removalPrice: '0' }
/**
 * The sign and the space before each name matter: the sign gives the action, and a fallback name
 * is what follows these two characters.
 */
const line = { attributi_elenco: { 1: '- burro', 21: '+ stracchino' } } as unknown as Line

test('what stands among the removals and the additions is one choice, and costs once', () => {
  const variations = {
    removals: { '': [{ id: 1, name: 'burro', removalPrice: '0.5' }, stracchino] },
    additions: { Formaggi: [stracchino], Verdure: [] },
  }
  const groups = variationGroups({ success: true, variations }, line)
  expect(groups.map(({ title, isRemovable }) => [title, isRemovable])).toEqual([
    [undefined, true],
    ['Formaggi', false],
    ['Verdure', false],
  ])
  // The set drops repeats by identity, so this works only while both sections share one object for
  // id 21.
  const all = [...new Set(groups.flatMap(({ attributes }) => attributes))]
  expect(all.map(({ action }) => action)).toEqual(['rem', 'add'])
  // 1.20 for the added stracchino less 0.50 for the burro left out.
  expect(attributesOf(all).prezzo_attributi).toBe(0.7)
})

test('what has no name in her language is no choice, unless it is in the line by another one', () => {
  const answer = [
    { id: '1', nome: '' },
    { id: 2, nome: null },
    { nome: 'rucola' },
    { id: '1500000', nome: 'Crème', prezzo: '0.80' },
  ]
  const [{ attributes }] = plainGroups(answer, line)
  expect(attributes.map(({ id, nome, action }) => [id, nome, action])).toEqual([
    [1, 'burro', 'rem'],
    [1_500_000, 'Crème', undefined],
  ])
  // However high the ids of a server are: what is shown can be had.
  const chosen = attributesOf(attributes.map(one => ({ ...one, action: 'add' })))
  expect(chosen.prezzo_attributi).toBe(0.8)
  expect(chosenIn(chosen)).toBe('+ burro + Crème')
  expect(actionIn(chosen, 1_500_000)).toBe('add')
  // An array indexed by id would be written with a null for every gap below 1,500,000.
  expect(JSON.stringify(chosen).length).toBeLessThan(100)
})

test.each([
  ['a refusal', () => variationGroups({ success: false, message: 'Chiuso' }), 'Chiuso'],
  ['something else than attributes', () => plainGroups({ esito: 'ko' }, line), undefined],
])('%s is no list, which would take every choice away', (_, read, message) => {
  expect(read).toThrow(expect.objectContaining({ message }))
})
