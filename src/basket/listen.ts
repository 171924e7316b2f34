import { on } from '../kernel/signals'
import { removeKey } from '../kernel/storage'
import { option } from '../kernel/texts'

// What is in the cart stands in the header.
on('started', () => option('useNewSelforderUx') || import('./cart').then(({ cartReady }) => cartReady))

// On a device it lies with the other files of the customer.
on('customerGone', () => removeKey('ordine_inviato'))
