import { randomUUID } from 'node:crypto'
import { fromFormOutput } from '../../people/customerForm'
import { Refusal } from '../../server/registry'
import { api, legacy } from '../../service'
import { askedBy } from '../asked'
import { kitchen } from '../kitchen'
import { orderRecord, ordersOf } from '../orders'

api('GET', 'out/selforder/orders', 'anybody', (fields, to, who) => {
  const asked = askedBy(who, fields, to)
  return { data: { list: ordersOf(asked, to).map(order => orderRecord(order, asked, to)) } }
})

api('GET', 'out/selforder/orders/:id', 'anybody', (fields, to, who, { id }) => {
  const asked = askedBy(who, fields, to)
  const order = ordersOf(asked, to).find(one => id === 'ultimo_ordine' || String(one.id) === id)
  if (!order) throw new Refusal('Questo ordine non c’è.', 404, null, 404)
  return { data: { order: orderRecord(order, asked, to) } }
})

legacy('quick_register.php', 'anybody', ({ formOutput }, to) => {
  const data = fromFormOutput(to, formOutput)
  if (!data.cellulare) return { success: false, message: 'Lasciaci un numero di cellulare.' }
  const customerId = randomUUID()
  kitchen(to).guests.set(customerId, data)
  return { success: true, customerId }
})
