import type { Id } from '../../src/cart/types'

export type PurchaseLine = {
  id: string
  name: string
  picture: string
  /** What has been added and left out, in words. */
  choice: string
  quantity: number
  /** Of one, in cents. */
  price: number
}

/** An order from a shop window. */
export type Purchase = {
  id: number
  customer?: Id
  /** The name of the request that has made it. */
  richiesta: string
  time: number
  /** When it is to be there. */
  due: number
  storeId: number
  isPickup: boolean
  lines: PurchaseLine[]
  /** What the total holds besides them. */
  more?: { name: string; price: number }[]
  /** In cents. */
  total: number
  payment: string
  /** Where it is brought, on one line. */
  address: string
  notes: { time: number; text: string }[]
}
