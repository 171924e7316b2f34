/*
 * Derives the types of what the server sends from the app's own types, so that a field changed
 * there changes here too. Served goes down through arrays and objects to the plain values, lets a
 * boolean also be a number, and makes the fields named in Unsaid optional at every depth.
 */
import type * as app from '../../src/cart/types'

/** What a dish has not got need not be said of it. */
type Unsaid =
  | 'allergens'
  | 'config'
  | 'crossSellingProducts'
  | 'filters'
  | 'isAddable'
  | 'isRemovable'
  | 'maximumFreeNumber'
  | 'maximumNumber'
  | 'minimumNumber'
  | 'showTitleInApp'
  | 'variationGroups'

/** Records as this server writes them: a yes or no may be a number. */
type Served<T> = T extends boolean
  ? boolean | number
  : T extends readonly unknown[]
    ? { [K in keyof T]: Served<T[K]> }
    : T extends object
      ? { [K in keyof T as Exclude<K, Unsaid>]: Served<T[K]> } & { [K in Extract<keyof T, Unsaid>]?: Served<T[K]> }
      : T

export type { Address, CartDetail, CartVariation, Id } from '../../src/cart/types'
/**
 * These keep the names of the app's types, so the import path decides whether a module gets the
 * strict type or the looser one.
 */
export type CartItem = Served<app.CartItem>
export type CartLine = Served<app.CartLine>
export type CatalogueCategory = Served<app.CatalogueCategory>
export type CatalogueProduct = Served<app.CatalogueProduct>
export type Checkout = Served<app.Checkout>
export type CheckoutOptions = Served<app.CheckoutOptions>
export type CouponProduct = Served<app.CouponProduct>
export type MandatoryGroup = Served<app.MandatoryGroup>
export type Payment = Served<app.Payment>
export type Product = Served<app.Product>
export type Showcase = Served<app.Showcase>
export type TableServiceDialog = Served<app.TableServiceDialog>
export type Timeslot = Served<app.Timeslot>
export type Variation = Served<app.Variation>
export type VariationCategory = Served<app.VariationCategory>
