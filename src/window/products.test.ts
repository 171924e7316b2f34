/*
 * Runs offerOf over a table of prices and cards, in cents as a list shows them and, where a price
 * before is expected, as the product's own page does. Each case first puts login and card code
 * into the shared state, since offerOf reads them there.
 */
import { expect, test } from 'vitest'
import { state } from '../kernel/state'
import type { Dati } from '../kernel/types'
import { offerOf } from './products'

// The last column is the price before on the own page: with 8 for all and 7 for the card, a list
// strikes out 800, that page 1000.
test.each([
  ['no offer', {}, 'card', { price: 1000, before: undefined }, 1000],
  ['a general one', { offerta_prezzo: 8 }, '', { price: 800, before: 1000 }, 1000],
  ['a dearer one', { offerta_prezzo: 12 }, '', { price: 1000, before: undefined }, undefined],
  [
    'a better one for the card',
    { offerta_prezzo: 8, offerta_prezzo_card: 7 },
    'card',
    { price: 700, before: 800 },
    1000,
  ],
  [
    'a worse one for the card',
    { offerta_prezzo: 8, offerta_prezzo_card: 9 },
    'card',
    { price: 800, before: 1000 },
    1000,
  ],
  [
    'a card that is still to come',
    { offerta_prezzo: 8, offerta_prezzo_card: 7 },
    'temp12',
    { price: 800, before: 1000 },
    1000,
  ],
])('%s', (_, offer, codice_chiaro, expected, onItsPage) => {
  state.LOGIN = !!codice_chiaro
  state.DATI = { codice_chiaro } as Dati
  const product = { prezzo: 10, offerta_prezzo: 0, offerta_prezzo_card: 0, ...offer }
  expect(offerOf(product)).toMatchObject(expected)
  if (expected.before) expect(offerOf(product, true)).toMatchObject({ price: expected.price, before: onItsPage })
})
