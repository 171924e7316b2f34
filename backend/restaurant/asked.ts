import { randomUUID } from 'node:crypto'
import { type Account, accounts } from '../people/accounts'
import type { Instance } from '../server/registry'
import { kitchen, type StoredCart } from './kitchen'

type Fields = Record<string, unknown>

/** What an app asks for, and who does so. What it says of itself by these names counts for nothing. */
export type Asked = Fields & {
  who: Account | undefined
  /** The name of the phone or browser, which nobody else is told. Two that have none are not the same. */
  device: string
  /** Whether it is a kiosk that the shop has admitted. */
  isKiosk: boolean
}

/** Whoever holds a card or a coupon to a kiosk is known by this token: there, and for that order alone. */
export function visit({ uuid }: StoredCart, { id = '' }: Account, { device }: Asked, to: Instance) {
  const { visits } = kitchen(to)
  const known = [...visits].find(([, one]) => one.cart === uuid && one.customer === id && one.device === device)
  const token = known?.[0] ?? randomUUID()
  visits.set(token, { cart: uuid, customer: id, device })
  return token
}

function visitorOf({ customerToken, currentCartUuid }: Fields, device: string, to: Instance) {
  const { visits, carts } = kitchen(to)
  const found = visits.get(String(customerToken))
  const isValid = found?.device === device && found.cart === currentCartUuid && !carts.get(found.cart)?.ordered
  return isValid ? accounts(to).find(({ id }) => id === found.customer) : undefined
}

export function askedBy(who: Account | undefined, fields: Fields, to: Instance): Asked {
  const device = String(fields.deviceUuid ?? '')
  const isKiosk = kitchen(to).kiosks.has(device)
  return { ...fields, who: isKiosk ? visitorOf(fields, device, to) : who, device, isKiosk }
}
