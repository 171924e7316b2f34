import { on } from '../kernel/signals'
import { option } from '../kernel/texts'

// What is in the cart stands in the header.
on('started', () => option('useNewSelforderUx') || import('./cart').then(({ cartReady }) => cartReady))
