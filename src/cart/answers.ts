import { type Fields, flag, list, number, optional, type Read, record, unlessNo } from '../kernel/records'
import type { AllergenEntry } from '../shop/filter'
import type {
  Cart,
  CartDetail,
  CartItem,
  CatalogueCategory,
  CatalogueProduct,
  Checkout,
  CheckoutOptions,
  CouponProduct,
  MandatoryGroup,
  Menu,
  MenuDish,
  MenuGroup,
  MenuItem,
  Product,
  Showcase,
  TableServiceDialog,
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
    isPromo: flag,
    details,
    menu: optional(value => readMenu(value)),
    menuItems: optional(list(record<MenuItem>({ quantity: number, price: number, amount: number, details }))),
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
  showDiscountCodeTextBox: flag,
  allowUnloggedCoupons: flag,
  requireAddress: flag,
  useAdditionalDeliveryMethods: flag,
  additionalDeliveryMethods: optional(list(record({ valid: unlessNo }))),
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

const variationGroups = optional(
  list(record<MandatoryGroup>({ variations: list(record({ addPrice: number, isIngredient: flag })) })),
)

const couponProduct = record<CouponProduct>({
  normalPrice: number,
  discountedPrice: number,
  forcedQuantity: number,
  variationGroups,
})

export const readCheckout = record<Checkout>({
  cart: record(cartFields),
  options,
  payments: optional(list(record({ askForCashInfo: flag, paymentId: number }))),
  availableDays: optional(list(record({}))),
  parsedTimeslots: timeslots,
  soldOutTimeslots: timeslots,
  deliveryPrice: number,
  coupons: optional(list(record({ amount: number }))),
  hasPickedCoupons: flag,
  showCouponsPicker: flag,
  availableCoupons: optional(list(record({}))),
  needsToChooseForCoupon: optional(record({ show: flag, products: list(couponProduct) })),
  tableServiceDialog: optional(
    record<TableServiceDialog>({ show: flag, askForCoversNumber: flag, coversNumber: number }),
  ),
  isFirstOneTimeOffer: flag,
  error: optional(record({ code: number })),
})

const variations = list(
  record<Variation>({
    type: number,
    isAddable: unlessNo,
    isRemovable: unlessNo,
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
    isMenuActivator: flag,
    menu: optional(record({ type: number })),
    compositionPrice: number,
    priceToShow: number,
    style: optional(
      record({ properties: optional(record({ cut_long_description: unlessNo, price_view_type: number })) }),
    ),
    variationGroups,
    // By a function of its own: the list is not there yet.
    crossSellingProducts: optional(value => products(value)),
  }),
)

export const readCategory: Read<CatalogueCategory> = record<CatalogueCategory>({
  products,
  hasProducts: flag,
  categories: optional(value => list(readCategory)(value)),
})

const menuDishes = optional(list(record<MenuDish>({ quantity: number, price: number, amount: number, details })))
export const readMenu: Read<Menu> = record<Menu>({
  type: number,
  maxDishesNumber: number,
  groups: list(
    record<MenuGroup>({ mandatory: flag, maxDishesNumber: number, products: optional(products), items: menuDishes }),
  ),
})

export const readShowcase = record<Showcase>({
  style: number,
  goBackOnProductAdd: flag,
  filters,
  categorie: list(readCategory),
})
