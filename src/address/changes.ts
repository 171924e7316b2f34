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
  async look(_, asked) {
    const isIt = (one: Destination) =>
      getFullAddress(one) === getFullAddress(asked ?? {}) && one.description === asked?.description
    const found = (await DestinationService.getList()).list.find(isIt)
    return found && { yes: found }
  },
  about: address => htmlEntities(getFullAddress(address)),
  goesOn: true,
  show: (saved, asked) =>
    asked
      ? undefined
      : ialert(getComposedString(l.address_saved, htmlEntities(getFullAddress(saved))), { title: title() }),
})

/** Gives the addresses that are left. */
export const deleteDestination = defineChange<{ id: Id }, Destination[]>({
  kind: 'address.removal',
  title,
  service: ({ id }) => `DELETE ${PATH}/${encodeURIComponent(id)}`,
  fields: ({ id }) => ({ id }),
  isUnique: true,
  read(answer) {
    const { data } = Object(answer)
    return data && { yes: readDestinations(data).list }
  },
  async look(_, asked) {
    const { list: left } = await DestinationService.getList()
    return asked && !left.some(({ id }) => sameId(id, asked.id)) ? { yes: left } : undefined
  },
  goesOn: true,
  show: (_, asked) => (asked ? undefined : ialert(l.address_removed, { title: title() })),
})
