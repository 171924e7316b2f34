/*
 * Gives each answer of the server to both readers, the one for cards in use and the one for cards
 * to activate, and compares what each makes of it.
 */
import { expect, test } from 'vitest'
import { controllaCardDaAttivare, controllaCardPerTransazione } from './search'

const NO = { message: 'Impossibile attivare questa card' }
const UNKNOWN = { message: 'Impossibile riconoscere la card' }

// The empty messages are texts taken from l. In da_attivare:27000_7350 the code ends at the
// underscore, so 7350 must not turn up in the result.
test.each([
  ['err_card', UNKNOWN, NO],
  ['err_url', UNKNOWN, NO],
  ['no_card', UNKNOWN, NO],
  ['no_conferma:a@b.it:7', { message: '' }, NO],
  ['da_attivare:27000_7350', { message: 'La card non è attiva' }, { codice_chiaro: '27000' }],
  ['{"error":"1","errorMessage":"Fido"}', { message: 'Fido' }, NO],
  ['{"error":true}', { message: "Errore, non è possibile completare l'operazione" }, NO],
  ['{"codice_chiaro":27000,"token":"t","pin":"1"}', { codice_chiaro: '27000' }, NO],
  ['<h1>Manutenzione</h1>', { message: '' }, NO],
])('the answer %s', (answer, toOperate, toActivate) => {
  expect(controllaCardPerTransazione(answer)).toEqual(toOperate)
  expect(controllaCardDaAttivare(answer)).toEqual(toActivate)
})
