/*
 * Keeps the delivery addresses of each customer in memory, per instance, and lists, adds and
 * removes them. The handlers read through listOf and store a new array under the customer's id
 * instead of changing the old one.
 */
import { nextId } from '../../common/ids'
import { type Instance, perInstance } from '../../server/registry'
import { api } from '../../service'
import type { Account } from '../accounts'

type Destination = Record<string, unknown> & { id: number }

/** The addresses that customers keep, the latest first. */
const destinations = perInstance(() => new Map<Account['id'], Destination[]>())

const listOf = ({ id }: Account, to: Instance) => destinations(to).get(id) ?? []

/** What belongs to the request, not to the address. */
const FIELDS = [
  ...['road', 'houseNumber', 'city', 'province', 'nation', 'postalCode', 'formattedAddress', 'lat', 'lon'],
  ...['apartment', 'floor', 'doorbell', 'description', 'deliveryZone'],
]

const PATH = 'out/selforder/destinations'

api('GET', PATH, 'customer', (_, to, who) => ({ data: { list: listOf(who, to) } }))

api('POST', PATH, 'customer', (fields, to, who) => {
  // Only the names in FIELDS are kept; whatever else came with the request is dropped.
  const address = Object.fromEntries(FIELDS.filter(name => name in fields).map(name => [name, fields[name]]))
  // Compared as text, with a missing field equal to an empty one: floor 2 matches '2'.
  const same = listOf(who, to).find(known =>
    FIELDS.every(name => String(known[name] ?? '') === String(address[name] ?? '')),
  )
  // A known address keeps its id and moves to the front, so sending it twice makes no double.
  const destination = same ?? { ...address, id: nextId() }
  destinations(to).set(who.id, [destination, ...listOf(who, to).filter(one => one !== same)])
  return { data: { destination } }
})

api('DELETE', `${PATH}/:id`, 'customer', (_, to, who, { id }) => {
  // The id in the path is text and the stored one a number, hence String. An unknown id leaves the
  // list as it was.
  const list = listOf(who, to).filter(one => String(one.id) !== id)
  destinations(to).set(who.id, list)
  return { data: { list } }
})
