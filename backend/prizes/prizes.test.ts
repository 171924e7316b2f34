/*
 * Orders prizes over HTTP from a real backend and checks both the answer and the points left on
 * the account. The steps build on each other: the balance falls from 240 to 190, 50 and 0, so
 * their order matters.
 */
import { expect, test } from 'vitest'
import { createBackend } from '../index'

test('a prize takes its points once, at the price that she can pay, and ends with the last piece', async () => {
  const backend = await createBackend()
  const [giulia, marco] = backend.accounts
  const order = async ({ token }: typeof giulia, premio: string, richiesta: string, negid = 'Default', punti = '') => {
    const body = new URLSearchParams({ premio, richiesta, negid, punti, token })
    const answer = await fetch(`${backend.url}/app/webservice/ordina_premio.php`, { method: 'POST', body })
    return [await answer.text(), Number(giulia.saldo_punti)]
  }
  giulia.saldo_punti = '240'
  expect(await order(giulia, '41', 'first')).toEqual(['ok', 190])
  // The same richiesta again answers ok but takes nothing: 240 less 50 stays 190.
  expect(await order(giulia, '41', 'first')).toEqual(['ok', 190])
  // It is another price that she has seen.
  expect(await order(giulia, '43', 'seen', '', '260')).toEqual(['prezzo_140|e 3 € alla cassa', 190])
  // The second price, with something to pay at the till.
  expect(await order(giulia, '43', 'second')).toEqual(['ok', 50])
  // A refused order leaves the balance alone.
  expect(await order(giulia, '42', 'third')).toEqual(['no_punti', 50])
  expect(await order(giulia, '41', 'fourth')).toEqual(['ok', 0])

  marco.saldo_punti = '9000'
  expect((await order(marco, '44', 'a'))[0]).toMatch(
    /^scelta_negozio_1:Tarvello Centro:Via dei Tigli 12, Bologna:\d+\|2:.*\|3:[^|]*:$/,
  )
  // Store 3 is named here, so the choice is not asked for again; twelve orders use up the stock.
  for (let piece = 0; piece < 12; piece++) expect((await order(marco, '44', `b${piece}`, '3'))[0]).toBe('ok')
  expect((await order(marco, '44', 'c', '3'))[0]).toContain('l’ultimo')
  await backend.close()
})
