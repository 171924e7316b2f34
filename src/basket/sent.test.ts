/*
 * Follows one cart through two orders, `a` and `b`, and checks what stays in it when they arrive
 * or turn out never to have left.
 */
import { expect, test } from 'vitest'
import { emptyCart, type Line, recounted } from './lines'
import { openOrders, toSend, withoutArrived, withoutSent, withSent } from './sent'

const line = (id: string, qnt: number): Line => ({
  ...{ id, nome: id, prezzo: 1, img: '', attributi: '', qnt, attributi_elenco: [], prezzo_attributi: 0 },
})
const pieces = ({ prodotti }: { prodotti: Line[] }) => prodotti.map(({ id, qnt }) => `${id} ${qnt}`)

test('what has arrived leaves the cart, and nothing that has come into it since', () => {
  // The line with 0 pieces leaves with order `a` too.
  const first = recounted({ ...emptyCart(), coupon: '1', prodotti: [line('1', 2), line('2', 1), line('3', 0)] })
  const cart = withSent(first, { richiesta: 'a', chi: '1001' })
  expect(toSend(cart)).toEqual(first)

  // She adds to one, and takes another out and puts it in anew.
  cart.prodotti = [{ ...(cart.prodotti[0] as Line), qnt: 3 }, line('2', 1), line('4', 1)]
  const again = withSent(cart, { richiesta: 'b', chi: '1001' })
  expect(openOrders(again, '1001')).toEqual(['a', 'b'])
  expect(openOrders(again, '1002')).toEqual([])

  const rest = withoutArrived(again, ['a'])
  expect(pieces(rest)).toEqual(['1 1', '2 1', '4 1'])
  expect(rest).toMatchObject({ articoli: 3, totale: 3 })
  expect(rest.coupon).toBeUndefined()
  expect(pieces(withoutArrived(rest, ['b']))).toEqual([])
  expect(pieces(withoutArrived(withoutSent(again, ['a']), ['a']))).toEqual(['1 3', '2 1', '4 1'])
})
