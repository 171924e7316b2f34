/*
 * Turns the loosely typed answers about dishes, menus and showcases into the records of the cart's
 * types. Small readers are combined outwards: variations go into a product, dishes into categories
 * and menus, categories into a showcase. They are constants built while the module loads, so a
 * reader has to stand above those that take it by value. The two that contain themselves are
 * reached through a function instead.
 */
import { menuWith, variationGroups } from '../cart/answers'
import type {
  CatalogueCategory,
  CatalogueProduct,
  Product,
  Showcase,
  StockAvailability,
  Variation,
  VariationCategory,
} from '../cart/types'
import { VariationType } from '../kernel/enums'
import {
  amount,
  byName,
  flag,
  id,
  idOrNone,
  list,
  number,
  optional,
  type Read,
  record,
  text,
  unlessNo,
  words,
} from '../kernel/records'
import type { AllergenEntry } from '../shop/filter'

/**
 * For `unlessNo` a missing field is a yes, while '0' and '' are a no. `maxQuantity` stays
 * undefined when it is missing.
 */
const readVariation = record<Variation>({
  id,
  nome: words,
  description: text,
  imageUrl: text,
  type: amount,
  isAddable: unlessNo,
  isRemovable: unlessNo,
  maxQuantity: number,
  variazioneGruppoId: idOrNone,
  prices: list(record({ format: id, addPrice: amount, removePrice: amount })),
  allergens: list(amount),
  allergenList: text,
  // Of an empty list it is offered in none.
  formatAvailability: optional(list(text)),
  plusText: words,
  minusText: words,
})
const variations = list((value): Variation => {
  // Read first, because `type` may come as a text and is compared as a number below.
  const variation = readVariation(value)
  // Without a word on it, what is counted is never taken out.
  const isRemovable = variation.type === VariationType.addableInQuantity ? flag : unlessNo
  // Goes back to the raw value, as `readVariation` has already made a missing field true. `Object`
  // turns null or undefined into an empty object, so that the access can't throw.
  return { ...variation, isRemovable: isRemovable(Object(value).isRemovable) }
})
const variationCategories = list(
  record<VariationCategory>({
    id,
    description: words,
    config: record({
      maximumNumber: amount,
      minimumNumber: amount,
      maximumFreeNumber: amount,
      showTitleInApp: flag,
    }),
    items: variations,
  }),
)
const filters = record({ allergens: list(record<AllergenEntry>({ id: amount, icon: text, content: words })) })
const labelFields = { content: words, color: text, text_color: text, icon: text }
/**
 * The stock keeps its keys and only its values become numbers: { 7: '3' } gives { 7: 3 }.
 */
const stockAvailability = optional(
  record<StockAvailability>({
    stock: byName(amount),
    labels: optional(list(record({ ...labelFields, selforder_code: id }))),
  }),
)
const availabilityLabel = list(record({ icon: text, label: text }))

/**
 * Prices may also come as an object: { 1: { price: '7.50' } } gives a list with one price of 7.5.
 * Even undefined gives a dish with empty lists of variations.
 */
export const readProduct = record<Product>({
  id,
  nome: words,
  descrizione: text,
  image: text,
  prices: list(record({ format: id, price: amount, formatDescription: words })),
  variations: record({
    ingredients: variations,
    addable: variationCategories,
    variationCategories: optional(variationCategories),
    addLabel: words,
  }),
  variationGroups,
  filters,
  allergenList: text,
  availabilityLabel,
  stockAvailability,
  addToCartAlert: text,
  showPricesOnAddition: flag,
  repartoId: optional(id),
  aliquotaIva: optional(id),
  categoriaId: optional(id),
  codice: optional(id),
  stockProductId: idOrNone,
  stockLevelAlarmInApp: amount,
})

/**
 * The ids read by `idOrNone` lose a 0, so that '0' as `forcedFormatId` forces no size.
 */
const products: Read<CatalogueProduct[]> = list(
  record<CatalogueProduct>({
    id,
    nome: words,
    totemImageUrl: text,
    descrizione: text,
    normalPrice: amount,
    miniatureImageUrl: text,
    style: optional(
      record({ properties: optional(record({ cut_long_description: unlessNo, price_view_type: number })) }),
    ),
    labels: optional(list(record(labelFields))),
    labelsHtml: text,
    availabilityLabel,
    allergenList: text,
    allergens: list(amount),
    // By a function of its own: the list is not there yet.
    crossSellingProducts: value => products(value),
    variationGroups,
    isComposition: flag,
    compositionCategory: optional(record({ id, nome: words })),
    formatId: idOrNone,
    compositionId: idOrNone,
    pluId: optional(id),
    isMenuActivator: flag,
    menuId: idOrNone,
    menu: optional(record({ type: amount })),
    compositionPrice: amount,
    priceToShow: amount,
    forcedFormatId: idOrNone,
    menuGroupId: idOrNone,
    stockProductId: idOrNone,
    stockLevelAlarmInApp: amount,
  }),
)

export const readCategory: Read<CatalogueCategory> = record<CatalogueCategory>({
  id,
  nome: words,
  products,
  // `list(readCategory)` has to wait for the call, since the constant can't be read while it is
  // being built. A category without inner ones gets an empty list, which also ends the recursion.
  categories: value => list(readCategory)(value),
  hasProducts: flag,
  image: text,
  totemImageUrl: text,
})

export const readMenu = menuWith(products)

export const readShowcase = record<Showcase>({
  id,
  nome: words,
  style: amount,
  categorie: list(readCategory),
  showcases: list(record({ id, description: words })),
  filters,
  stockAvailability,
  goBackOnProductAdd: flag,
})
