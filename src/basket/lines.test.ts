/*
 * Checks that `withoutOrdered` subtracts ordered pieces by line name and can be repeated without
 * loss.
 */
import { expect, test } from 'vitest'
import { emptyCart, type Line, recounted, toSend, withoutOrdered } from './lines'

const line = (id: string, qnt: number, riga = id): Line => ({
  ...{ id, nome: id, prezzo: 1, img: '', attributi: '', qnt, attributi_elenco: [], prezzo_attributi: 0, riga },
})
const pieces = ({ prodotti }: { prodotti: Line[] }) => prodotti.map(({ id, qnt }) => `${id} ${qnt}`)

test('what has been ordered leaves the cart once, and nothing that has come into it since', () => {
  const ordered = { 1: 2, 2: 1, 3: 0 }
  // She has added to one, and taken another out and put it in anew.
  const prodotti = [line('1', 3), line('2', 1, 'new'), line('3', 0), line('4', 1)]
  const rest = withoutOrdered(recounted({ ...emptyCart(), coupon: '1', prodotti }), ordered)
  expect(pieces(rest)).toEqual(['1 1', '2 1', '4 1'])
  expect(rest).toMatchObject({ articoli: 3, totale: 3 })
  expect(rest.coupon).toBeUndefined()
  // The remaining piece was renamed, so nothing matches and the very same cart comes back.
  expect(withoutOrdered(rest, ordered)).toBe(rest)
  expect(toSend(rest).prodotti.some(one => 'riga' in one)).toBe(false)
})
