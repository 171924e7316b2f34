/*
 * Holds `CARRELLO` in the shared state, fills it from storage on request, and empties both when
 * the customer goes.
 */
import { on } from '../kernel/signals'
import { addState, state } from '../kernel/state'
import { readKey, removeKey } from '../kernel/storage'
import { parseJson } from '../kernel/util'

/** The cart of the shop window, which the phone keeps. */
const empty = () => ({
  totale: 0,
  battute: 0,
  articoli: 0,
  note: '',
  indirizzo: '',
  negozio: '',
  prodotti: [] as unknown[],
})

declare module '../kernel/state' {
  interface State {
    CARRELLO: ReturnType<typeof empty>
  }
}

addState(() => ({ CARRELLO: empty() }))

const key = () => `carrello_${state.AREA_CLIENTI}`

export function restorePhoneCart() {
  const saved = parseJson(readKey(key()) ?? '')
  // Fields that the saved cart lacks keep their empty values.
  state.CARRELLO = { ...empty(), ...(saved && typeof saved === 'object' ? saved : {}) }
}

on('customerGone', () => {
  // Removed first, or the restore would bring the old cart back.
  removeKey(key())
  restorePhoneCart()
})
