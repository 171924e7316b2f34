import { on } from '../kernel/signals'
import { removeKey } from '../kernel/storage'

// On a device these lie with the other files of the customer.
on('customerGone', () => removeKey('note_ordini'))
