/*
 * Checks how items are put into display order and how a local copy is brought in line with the
 * server's list. Items are written as short names, which `item` turns into records and `names`
 * turns back, with "-" for an empty slot.
 */
import { expect, test } from 'vitest'
import { number } from '../kernel/records'
import { articoli_ordina, changedEntries, merge } from './articles'
import type { Articolo, Categoria } from './records'

/** "a7@2": the article 7 at position 2; "c7@2": the category 7. */
function item(name: string, ultima_modifica = '1') {
  const [id, posizione] = name.slice(1).split('@')
  const foto = name.startsWith('a') ? { src: `${id}.jpg` } : undefined
  return { id, foto, posizione: number(posizione), ultima_modifica } as Articolo
}
const names = (items: (Articolo | null)[]) =>
  items.map(one => (one ? `${one.foto ? 'a' : 'c'}${one.id}` : '-')).join(' ')

// In the first case the categories fill slots 0 to 2 as "- c1 c2"; the articles then start a count
// of their own, with a1 at 0, a3 at 1 and a2 at 3, which leaves slot 2 empty.
test.each([
  ['a1@0 c1@1 a2@3 c2@2 a3@1', '- c1 c2 a1 a3 - a2'],
  ['a1@1 a2@0', 'a2 a1'],
  ['a1@2 a2@2 c1@1 c2@1', '- c1 - - a2'],
  ['a1@x a2@-1 a3@0 c1@', 'a3'],
  ['a1@99999999 a2@1 a3@0', 'a3 a2 a1'],
])('%s is shown as %s', (items, order) => {
  const answer = { dati: items.split(' ').map(name => item(name)) } as Categoria
  const { dati } = articoli_ordina(answer)
  expect(names(dati)).toBe(order)
  expect(articoli_ordina(dati)).toEqual(dati)
})

test('an article and a category of the same id change and go separately', () => {
  const local = ['a1', 'c1', 'a2', 'a3', 'a4'].map(name => item(name))
  const list = [
    { id: 1, foto: true, ultima_modifica: '1' },
    { id: '1', foto: false, ultima_modifica: '2' },
    { id: '4', foto: true, ultima_modifica: '1' },
    { id: '5', foto: true, ultima_modifica: '1' },
  ]
  expect(changedEntries(local, list)).toEqual([list[1], list[3]])
  const news = [item('c1', '2'), item('a5')]
  const { dati, removed } = merge(local, news, list)
  // A Map keeps the place of a key whose value is replaced, so the new c1 stays second while a5
  // goes to the end.
  expect([names(dati), names(removed)]).toEqual(['a1 c1 a4 a5', 'a2 a3'])
  expect(dati[1]).toBe(news[0])
  expect(merge(local, [], []).dati).toEqual([])
})
