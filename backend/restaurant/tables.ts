import { randomUUID } from 'node:crypto'
import { CartType } from '../../src/kernel/enums'
import { sameId } from '../../src/kernel/util'
import { lineOf } from '../common/markup'
import { euros } from '../common/money'
import type { CartItem } from '../common/records'
import { type Instance, Refusal } from '../server/registry'
import { nameOf } from '../server/stores'
import type { Table } from '../shop/tables'
import type { Asked } from './asked'
import { type Guest, isOpen, kitchen, type StoredCart } from './kitchen'
import { CREDIT } from './prices'

type Fields = Record<string, unknown>

/** Finds a table by the code that stands on it. */
export function findTable(guid: unknown, to: Instance): Table {
  const table = kitchen(to).tables.find(one => sameId(one.guid, guid))
  if (!table) throw new Refusal('Questo codice non è di un nostro tavolo. Inquadra quello che trovi sul tavolo.')
  if (table.isOld) throw new Refusal(`Il codice del ${table.name} è cambiato: chiedi quello nuovo a chi ti serve.`)
  return table
}

/** A photo of a code is still there when everybody has gone home. */
export function checkTable(guid: string, to: Instance) {
  const { storeId } = findTable(guid, to)
  if (!isOpen(kitchen(to), storeId))
    throw new Refusal(`${nameOf(to, storeId)} adesso è chiuso: dal tavolo si ordina quando la cucina è aperta.`)
}

/** The table of a new cart, where it belongs to one. */
export const tableOf = ({ type, tableUuid }: Fields, to: Instance) =>
  Number(type) === CartType.table && tableUuid ? findTable(tableUuid, to) : undefined

export const tableNameOf = ({ table }: StoredCart, to: Instance) =>
  kitchen(to).tables.find(({ guid }) => guid === table)?.name

/** Who holds the phone that asks, among those at the table. */
export const guestOf = (
  { guests }: Pick<StoredCart, 'guests'>,
  { device }: Pick<Asked, 'device'>,
): Guest | undefined => (device ? guests?.find(guest => guest.device === device) : undefined)

/** Whose credit is on the table. */
export const payingGuest = ({ guests, payer }: StoredCart) => guests?.find(({ uuid }) => uuid === payer?.guest)

/** Whose phone has been silent for longer is taken to have left. */
const AWAY = 15 * 60_000
export const isHere = ({ guests }: StoredCart, guest: string | undefined, to: Instance) =>
  !!guests?.some(({ uuid, seen }) => uuid === guest && kitchen(to).now() - seen < AWAY)

export function sitDown(cart: StoredCart, asked: Asked, now: number): StoredCart {
  const [sent] = Object.values(Object(asked.subcarts)).map(Object)
  const guest = { customerName: lineOf(sent?.customerName), customerId: asked.who?.id, seen: now }
  const known = guestOf(cart, asked)
  cart.guests ??= []
  if (known) Object.assign(known, guest)
  else
    cart.guests.push({
      ...guest,
      ...{ id: cart.guests.length + 1, uuid: randomUUID(), device: asked.device },
    })
  return cart
}

/** What she has just ordered is hers. */
export function signItems(cart: StoredCart, asked: Asked) {
  const guest = guestOf(cart, asked)
  if (guest) for (const item of cart.items) if (!item.isStatic) item.subcartUuid ??= guest.uuid
}

export function checkOwner(cart: StoredCart, uuid: string, asked: Asked) {
  const item = cart.items.find(one => one.uuid === uuid)
  const owner = uuid === CREDIT ? payingGuest(cart) : cart.guests?.find(guest => guest.uuid === item?.subcartUuid)
  if (owner && owner !== guestOf(cart, asked))
    throw new Refusal(`${owner.customerName} ha scelto così: può cambiarlo solo dal suo telefono.`)
}

const COVER = 200
export const COVERS = { id: 2, uuid: 'coperto' }

/** Lays the table for so many, or for nobody. */
export function layTable(cart: StoredCart, covers: number) {
  const description = 'Coperto'
  const price = euros(COVER)
  const line: CartItem = {
    ...{ ...COVERS, productId: 0, description, quantity: covers, price, format: -1, composition: -1, isStatic: 1 },
    details: [{ description, productId: 0, portion: 0, price, variations: [] }],
    amount: euros(COVER * covers),
  }
  if (!cart.items.length) throw new Refusal('Scegliete prima un piatto.')
  cart.covers = covers
  cart.items = [...cart.items.filter(({ uuid }) => uuid !== COVERS.uuid), ...(covers ? [line] : [])]
}
