import { expect, test } from 'vitest'
import { type Attribute, attributesOf, emptyCart, type Line, recounted, withoutLines } from './lines'

const added = (id: number, nome: string, prezzo: number): Attribute => ({
  ...{ id, nome, prezzo, prezzo_meno: 0, action: 'add' },
})

test('what has been ordered leaves the cart, and nothing else', () => {
  const line = (id: string, qnt: number, chosen: Attribute[] = []): Line => ({
    ...{ id, nome: id, prezzo: 1, img: '', attributi: '', qnt, ...attributesOf(chosen) },
  })
  const cheese = [added(4, 'stracchino', 1)]
  const sent = [line('1', 2), line('2', 1), line('2', 1, cheese), line('3', 0)]
  const cart = recounted({ ...emptyCart(), negozio_forzato: '2', coupon: '1', prodotti: [...sent, line('4', 1)] })
  cart.prodotti[0] = line('1', 3)
  const rest = withoutLines(cart, sent)
  expect(rest.prodotti.map(({ id, qnt }) => [id, qnt])).toEqual([
    ['1', 1],
    ['4', 1],
  ])
  expect(rest).toMatchObject({ articoli: 2, totale: 2, negozio_forzato: '2' })
  expect(rest.coupon).toBeUndefined()
  expect(withoutLines(cart, cart.prodotti)).toEqual(emptyCart())
})
