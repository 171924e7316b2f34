/*
 * Lays a few option values over a sample shop, sends the result through readConfiguration as the
 * app does with an answer, and compares the texts that contradictionsIn gives back, order
 * included.
 */
import { expect, test } from 'vitest'
import { lorvani } from '../../backend/shop/lorvani'
import { tarvello } from '../../backend/shop/tarvello'
import { readConfiguration } from './config'
import { contradictionsIn } from './contradictions'

const told = (shop: typeof lorvani, values: object) => {
  const gruppo = shop('')
  return contradictionsIn(readConfiguration({ ...gruppo, opzioni: { ...gruppo.opzioni, ...values } }))
}

// In the second row PayPal is still on and counts as a way to pay, so only its missing id is told.
test.each([
  [{}, []],
  [{ pagamento_consegna: '0', pagamento_prepagata: 0, id_paypal: '' }, ['pagamento_paypal without id_paypal']],
  [{ consegna_corriere: '0', consegna_ritiro: '' }, ['consegna without consegna_corriere or consegna_ritiro']],
  [{ scelta_negozio: 'default', scelta_negozio_default: '9' }, ['scelta_negozio_default is none of the stores']],
  [{ collegamenti_home: '[{"url":"login.html",}]' }, ['collegamenti_home cannot be read']],
])('a shop that says %j hears %j', (values, contradictions) => {
  expect(told(lorvani, values)).toEqual(contradictions)
})

test('the restaurant does not contradict itself', () => expect(told(tarvello, {})).toEqual([]))
