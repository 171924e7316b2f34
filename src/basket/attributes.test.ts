import { expect, test } from 'vitest'
import { plainGroups, tapped, variationGroups } from './attributes'
import { attributesOf, type Line } from './lines'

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
  const all = [...new Set(groups.flatMap(({ attributes }) => attributes))]
  expect(all.map(({ action }) => action)).toEqual(['rem', 'add'])
  expect(attributesOf(all).prezzo_attributi).toBe(0.7)
})

test.each([
  ['a refusal', () => variationGroups({ success: false, message: 'Chiuso' }), 'Chiuso'],
  ['something else than attributes', () => plainGroups({ esito: 'ko' }, line), undefined],
])('%s is no list, which would take every choice away', (_, read, message) => {
  expect(read).toThrow(expect.objectContaining({ message }))
})
