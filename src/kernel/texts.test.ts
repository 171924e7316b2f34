import { expect, test } from 'vitest'
import de from '../../public/lingua/de.lang.json'
import en from '../../public/lingua/en.lang.json'
import es from '../../public/lingua/es.lang.json'
import fr from '../../public/lingua/fr.lang.json'
import it from '../../public/lingua/it.lang.json'
import { getComposedString } from './texts'

test.each(Object.entries({ de, en, es, fr }))('the language "%s" has every text, with its placeholders', (_, table) => {
  const placeholders = (text = '') => text.match(/%\d%/g)?.sort()
  expect(Object.keys(table).sort()).toEqual(Object.keys(it).sort())
  for (const [key, text] of Object.entries(it))
    expect([key, placeholders(table[key as keyof typeof it])]).toEqual([key, placeholders(text)])
})

test.each([
  ['%1% (max. %2%)', ['a', 'b'], 'a (max. b)'],
  ['%1% (max. %2%)', ['$&'], '$& (max. %2%)'],
  ['%1% %1%', ['%2%', 'b'], 'b b'],
  [undefined, ['a'], ''],
])('%s filled with %s', (text, values, filled) => expect(getComposedString(text, ...values)).toBe(filled))
