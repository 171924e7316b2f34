/*
 * Compares the language tables with the Italian one, then checks how placeholders are filled and
 * how option and isOn read a setting. Both read the shared state, so the last test resets it first
 * and then replaces GRUPPO for each value.
 */
import { expect, test } from 'vitest'
import de from '../../public/lingua/de.lang.json'
import en from '../../public/lingua/en.lang.json'
import es from '../../public/lingua/es.lang.json'
import fr from '../../public/lingua/fr.lang.json'
import it from '../../public/lingua/it.lang.json'
import { resetState, state } from './state'
import { getComposedString, isOn, option } from './texts'

test.each(Object.entries({ de, en, es, fr }))('the language "%s" has every text, with its placeholders', (_, table) => {
  // Sorted, because a translation may put the placeholders in another order. A text without any
  // gives undefined on both sides.
  const placeholders = (text = '') => text.match(/%\d%/g)?.sort()
  expect(Object.keys(table).sort()).toEqual(Object.keys(it).sort())
  for (const [key, text] of Object.entries(it))
    expect([key, placeholders(table[key as keyof typeof it])]).toEqual([key, placeholders(text)])
})

// "$&" has to come out literally, and a placeholder without a value stays. Filling runs in
// sequence: "%1% %1%" becomes "%2% %2%", then "b b".
test.each([
  ['%1% (max. %2%)', ['a', 'b'], 'a (max. b)'],
  ['%1% (max. %2%)', ['$&'], '$& (max. %2%)'],
  ['%1% %1%', ['%2%', 'b'], 'b b'],
  [undefined, ['a'], ''],
])('%s filled with %s', (text, values, filled) => expect(getComposedString(text, ...values)).toBe(filled))

test('an option is set, on or off, however the shop writes it', () => {
  const read = (any: unknown) => {
    state.GRUPPO = { opzioni: { any } } as never
    return [option('any'), isOn('any'), isOn('any', true)]
  }
  resetState()
  expect([option('any'), isOn('any'), isOn('any', true)]).toEqual(['', false, true])
  for (const unset of [undefined, null, '']) expect(read(unset)).toEqual(['', false, true])
  // option drops these as unset, but isOn still sees "0" or "false", so an option that is on by
  // default goes off.
  for (const off of [0, false]) expect(read(off)).toEqual(['', false, false])
  for (const off of ['0', 'no']) expect(read(off)).toEqual([off, false, false])
  for (const on of [1, '1', true]) expect(read(on)).toEqual(['1', true, true])
  expect(read('si')).toEqual(['si', true, true])
  // A word that is neither yes nor no leaves the default standing.
  expect(read('sempre')).toEqual(['sempre', false, true])
})
