import { cents } from '../../../src/kernel/util'
import { newCode } from '../../common/ids'
import { lineOf } from '../../common/markup'
import { euros, money } from '../../common/money'
import { perInstance, Refusal } from '../../server/registry'
import { api } from '../../service'
import { orderVoucher } from '../codes'

const MINIMUM = 10
const MAXIMUM = 300

const WRAPPINGS = [
  { id: 1, nome: 'Busta di carta paglia', addPrice: 0 },
  { id: 2, nome: 'Cartolina dipinta a mano', addPrice: 1.5 },
  { id: 3, nome: 'Scatola di latta con i taralli', addPrice: 4.5 },
  { id: 4, nome: 'Sacchetto della nostra farina', addPrice: 6 },
]

const DELIVERIES = [
  {
    value: 'ritiro',
    label: 'Lo ritiro in pizzeria',
    poi: 'È pronto da stasera: lo paghi alla cassa quando passi a ritirarlo, e da allora vale.',
  },
  {
    value: 'tavolo',
    label: 'A sorpresa, insieme al dolce',
    poi: 'La sera che siete da noi lo portiamo con il dolce: lo trovi nel conto, e da allora vale.',
  },
  {
    value: 'ordine',
    label: 'Con la mia prossima consegna',
    poi: 'Arriva insieme alla tua prossima cena a casa: lo paghi alla consegna, e da allora vale.',
  },
]

api('GET', 'out/shop/gifts', 'anybody', () => ({
  data: {
    wrapping: { description: 'Come lo confezioniamo?', variations: WRAPPINGS },
    deliveries: DELIVERIES.map(({ value, label }) => ({ value, label })),
  },
}))

/** The code of every order. One that is sent again, perhaps with changes, is still the same voucher. */
const orders = perInstance(() => new Map<unknown, string>())

api('POST', 'out/shop/gifts', 'anybody', ({ request, amount, name, wrapping, delivery }, to) => {
  const value = euros(cents(amount))
  const wrapped = WRAPPINGS.find(one => one.id === wrapping)
  const delivered = DELIVERIES.find(one => one.value === delivery)
  if (!(value >= MINIMUM && value <= MAXIMUM)) throw new Refusal(`Un buono va da ${MINIMUM} a ${MAXIMUM} euro.`)
  if (!request || !String(name ?? '').trim() || !wrapped || !delivered) throw new Refusal('Manca ancora qualcosa.')
  const code = orders(to).get(request) ?? `REGALO-${newCode()}`
  const total = value + wrapped.addPrice
  orders(to).set(request, code)
  orderVoucher(to, code, value, `${money(cents(total))} per ${lineOf(name)}. ${delivered.label}`)
  return { data: { code, total, next: delivered.poi } }
})
