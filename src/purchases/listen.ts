import { keepText } from '../kernel/files'
import { on } from '../kernel/signals'

// On a device these lie with the other files of the customer.
on('customerGone', () => keepText('note_ordini', ''))
