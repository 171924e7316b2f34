import { type Fields, flag, list, number, optional, type Read, record } from '../kernel/records'
import type { AllergenEntry } from '../shop/filter'
import type {
  Cart,
  CartDetail,
  CartItem,
  CatalogueProduct,
  Checkout,
  CheckoutOptions,
  MandatoryGroup,
  Product,
  Showcase,
  Timeslot,
  Variation,
  VariationCategory,
} from './types'

const details = list(
  record<CartDetail>({
    portion: number,
    price: number,
    variations: list(record({ operator: number, quantity: number, freeQuantity: number, price: number })),
  }),
)

const items = list(
  record<CartItem>({
    quantity: number,
    price: number,
    amount: number,
    discount: number,
    prepromoQuantity: number,
    crossSellProductId: number,
    isCategoriesMenuMainItem: number,
    isStatic: flag,
    isPrepaidDiscount: flag,
    details,
    menuItems: optional(list(record({ quantity: number, details }))),
  }),
)

export const cartFields: Fields<Cart> = {
  type: number,
  amount: number,
  amountWithoutShipping: number,
  totalQuantity: number,
  showStoreGroupHeader: flag,
  isPartyModeEnabled: flag,
  isSlave: flag,
  items,
  groupedItems: optional(list(record({ items }))),
  zone: optional(record({ isPickupPoint: flag })),
}

const options = record<CheckoutOptions>({
  usePromosInCheckout: flag,
  requireAddress: flag,
  useAdditionalDeliveryMethods: flag,
  additionalDeliveryMethods: optional(list(record({ valid: flag }))),
  showDaysPicker: flag,
  requireTimeslots: flag,
  pickFirstTimeslot: flag,
  sendTimeslotsChangesToServer: flag,
  showMenuItemsQuantity: flag,
  enableFreeDeliveryUpsell: flag,
  maxNotesCharacters: number,
  enablePrepaidPayment: flag,
  maxPrepaidAmountAvailable: number,
  currentPrepaidAmount: number,
  prepaidCreditUseThreshold: number,
  prepaidCreditUseStep: number,
  showPrepaidPaymentMessage: flag,
  askForPlaceHolder: flag,
  mandatoryPlaceHolder: flag,
  needsToSkipPaymentSelection: flag,
  showConfirmButton: flag,
  allowUnloggedOrders: flag,
  quickRegisterUnloggedCustomer: flag,
  needsToQuickRegister: flag,
  askForCashToPay: flag,
})

const timeslots = optional(list(record<Timeslot>({ soldOut: flag })))

export const readCheckout = record<Checkout>({
  cart: record(cartFields),
  options,
  payments: optional(list(record({ askForCashInfo: flag }))),
  availableDays: optional(list(record({}))),
  parsedTimeslots: timeslots,
  soldOutTimeslots: timeslots,
  deliveryPrice: number,
  error: optional(record({ code: number })),
})

const variations = list(
  record<Variation>({
    type: number,
    isAddable: flag,
    isRemovable: flag,
    maxQuantity: number,
    prices: list(record({ addPrice: number, removePrice: number })),
  }),
)
const variationCategories = list(
  record<VariationCategory>({
    config: optional(
      record({ maximumNumber: number, minimumNumber: number, maximumFreeNumber: number, showTitleInApp: flag }),
    ),
    items: optional(variations),
  }),
)
const variationGroups = optional(
  list(record<MandatoryGroup>({ variations: list(record({ addPrice: number, isIngredient: flag })) })),
)

const filters = optional(record({ allergens: optional(list(record<AllergenEntry>({ id: number }))) }))

export const readProduct = record<Product>({
  filters,
  stockLevelAlarmInApp: number,
  showPricesOnAddition: flag,
  prices: list(record({ price: number })),
  variations: record({
    ingredients: variations,
    addable: variationCategories,
    variationCategories: optional(variationCategories),
  }),
  variationGroups,
})

const products: Read<CatalogueProduct[]> = list(
  record<CatalogueProduct>({
    stockLevelAlarmInApp: number,
    normalPrice: number,
    isComposition: flag,
    style: optional(record({ properties: optional(record({ cut_long_description: flag, price_view_type: number })) })),
    variationGroups,
    // By a function of its own: the list is not there yet.
    crossSellingProducts: optional(value => products(value)),
  }),
)

export const readShowcase = record<Showcase>({
  style: number,
  goBackOnProductAdd: flag,
  filters,
  categorie: list(record({ products })),
})
