/*
 * Checks what arrivalOf makes of a delivery that is on time, due now, late with minutes left, or
 * late beyond its time.
 */
import { expect, test, vi } from 'vitest'
import { testStorage } from '../../tests/unit'

// Static imports would run ahead of this stub, so the two modules below are loaded with `await
// import` once it stands.
vi.stubGlobal('localStorage', testStorage())
const { state } = await import('../kernel/state')
const { arrivalOf } = await import('./rider')
Object.assign(state.LINGUA, { sorry_late: 'late', arrives_soon: 'soon', arrives_in: 'in' })

test.each([
  [
    { ritardo: false, mancante: 30, passato: 10, totale: 40 },
    { text: 'in', minutes: 30, part: 0.25 },
  ],
  [
    { ritardo: false, mancante: 0, passato: 40, totale: 40 },
    { text: 'in', minutes: 1, part: 1 },
  ],
  [
    { ritardo: true, mancante: 5, passato: 50, totale: 40 },
    { text: 'late\nin', minutes: 5, part: 1 },
  ],
  [
    { ritardo: true, mancante: -3, passato: 0, totale: 0 },
    { text: 'late\nsoon', minutes: undefined, part: 0 },
  ],
])('%j', (arrival, told) => expect(arrivalOf(arrival)).toEqual(told))
