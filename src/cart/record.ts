import { shallowReactive } from 'vue'
import type { Cart, Checkout, LocalCartInfo, StockAvailability, TableServiceCartInfo } from './types'

/**
 * What the app knows of the self-order cart, which itself lives on the server. Only `CartService` changes it, with a
 * whole answer at a time: a screen that reads it here redraws.
 */
export const cartRecord = shallowReactive({
  cart: null as Cart | null,
  checkout: null as Checkout | null,
  localCartInfo: {} as LocalCartInfo,
  tableServiceCartInfo: {} as TableServiceCartInfo,
  /** Of the catalogue or the dish on screen. */
  stockAvailability: null as StockAvailability | null,
})
