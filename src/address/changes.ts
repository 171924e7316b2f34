/*
 * Defines how a customer's address is saved and removed, each as a set of options for
 * defineChange. In both, `read` takes the result from the service's own answer, while `look`
 * fetches the current list and judges from it whether the change took place.
 */
import type { Id } from '../cart/types'
import { ialert } from '../kernel/dialogs'
import { capitalize, htmlEntities } from '../kernel/format'
import type { LegacyFields } from '../kernel/legacy'
import { getComposedString, l } from '../kernel/texts'
import { sameId } from '../kernel/util'
import { defineChange } from '../once/change'
import { type DeliveryAddress, type Destination, getFullAddress, readDestinations, readSaved } from './records'
import { DestinationService } from './services'

const PATH = 'out/selforder/destinations'
const title = () => capitalize(l.indirizzo)
const nameOf = (address: Destination) => htmlEntities(getFullAddress(address))

/** Keeps an address for the customer, and gives it as the server has it. */
export const postDestination = defineChange<DeliveryAddress, Destination>({
  kind: 'address.saving',
  title,
  service: `POST ${PATH}`,
  fields: address => address as LegacyFields,
  isUnique: true,
  read(answer) {
    const { destination } = readSaved(Object(answer).data)
    return destination && { yes: destination }
  },
  async look({ about }, asked) {
    // Compares the same escaped text that nameOf gives for `about`. With `asked` at hand the
    // descriptions must match too, which tells apart two entries at one address.
    const isIt = (one: Destination) => nameOf(one) === about && (!asked || one.description === asked.description)
    const found = (await DestinationService.getList()).list.find(isIt)
    return found && { yes: found }
  },
  about: nameOf,
  goesOn: true,
  show: (saved, asked) =>
    asked ? undefined : ialert(getComposedString(l.address_saved, nameOf(saved)), { title: title() }),
})

/** Gives the addresses that are left. */
export const deleteDestination = defineChange<{ id: Id }, Destination[]>({
  kind: 'address.removal',
  title,
  // Encoding keeps the id within one path segment: 'a/b' becomes 'a%2Fb'.
  service: ({ id }) => `DELETE ${PATH}/${encodeURIComponent(id)}`,
  fields: ({ id }) => ({ id }),
  isUnique: true,
  read(answer) {
    // Object turns a null answer into an empty object, so `data` is undefined and the
    // destructuring doesn't throw.
    const { data } = Object(answer)
    return data && { yes: readDestinations(data).list }
  },
  mark: ({ id }) => id,
  async look({ mark }) {
    const { list: left } = await DestinationService.getList()
    // An id that is still listed means no removal. With mark 2, a list of 1 and 2 gives undefined,
    // and a list of 1 alone is the result.
    return left.some(({ id }) => sameId(id, mark)) ? undefined : { yes: left }
  },
  goesOn: true,
  show: (_, asked) => (asked ? undefined : ialert(l.address_removed, { title: title() })),
})
