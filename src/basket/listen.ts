import { watch } from 'vue'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { option } from '../kernel/texts'

// What is in the cart stands in the header.
on('started', () => option('useNewSelforderUx') || import('./cart').then(({ cartReady }) => cartReady))

// Whoever has something in it wants to order it soon, perhaps with a poor connection.
watch(
  () => !!state.CARRELLO?.battute,
  hasGoods => hasGoods && import('./shell').catch(() => {}),
)
