import { nextId } from '../../common/ids'
import { type Instance, perInstance, Refusal } from '../../server/registry'
import { api } from '../../service'
import type { Account } from '../accounts'
import { customerOf } from '../accounts'

type Destination = Record<string, unknown> & { id: number }

/** The addresses that customers keep, the latest first. */
const destinations = perInstance(() => new Map<Account['id'], Destination[]>())

function ownerOf(token: unknown, to: Instance) {
  const who = customerOf(token, to)
  if (!who) throw new Refusal('Accedi per usare i tuoi indirizzi.')
  return who.id
}

const listOf = (id: Account['id'], to: Instance) => destinations(to).get(id) ?? []

/** What belongs to the request, not to the address. */
const FIELDS = [
  ...['road', 'houseNumber', 'city', 'province', 'nation', 'postalCode', 'formattedAddress', 'lat', 'lon'],
  ...['apartment', 'floor', 'doorbell', 'description', 'deliveryZone'],
]

const PATH = 'out/selforder/destinations'

api('GET', PATH, 'anybody', ({ customerToken }, to) => ({ data: { list: listOf(ownerOf(customerToken, to), to) } }))

api('POST', PATH, 'anybody', (fields, to) => {
  const owner = ownerOf(fields.customerToken, to)
  const address = Object.fromEntries(FIELDS.filter(name => name in fields).map(name => [name, fields[name]]))
  const same = listOf(owner, to).find(known =>
    FIELDS.every(name => String(known[name] ?? '') === String(address[name] ?? '')),
  )
  const destination = same ?? { ...address, id: nextId() }
  destinations(to).set(owner, [destination, ...listOf(owner, to).filter(one => one !== same)])
  return { data: { destination } }
})

api('DELETE', `${PATH}/:id`, 'anybody', ({ customerToken }, to, _who, { id }) => {
  const owner = ownerOf(customerToken, to)
  const list = listOf(owner, to).filter(one => String(one.id) !== id)
  destinations(to).set(owner, list)
  return { data: { list } }
})
