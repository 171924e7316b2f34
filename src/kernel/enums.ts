/** Numbers that the app and the server agree on; they are part of the wire format. */

export const CartType = { counter: 1, delivery: 2, table: 3, takeAway: 4, wishlist: 5 } as const
export const CART_TYPE = { normal: 1, delivery: 2, table: 3, takeAway: 4, wishlist: 5 } as const

/** The `status` of the server's error answers. */
export const ZeltoServerError = {
  OrderDishesLimitReached: 27,
  MinimumAmountNotReached: 32,
  DeliveryZoneNotAvailableAnymoreException: 46,
  CartExpiredException: 49,
  MandatoryDataMissing: 50,
  CouponNotAvailableAnymore: 51,
} as const

/** The kind of a one-time offer before the checkout, and how many products it adds. */
export const OtoPromoType = { none: 0, productDiscount: 1, chooseProduct: 2, simpleCrossSell: 3 } as const
export const OtoQuantityAddToCartType = { fixNumber: 0, paxCalculated: 1, unlimitedQuantity: 2 } as const

export const VariationStatus = { none: 0, added: 1, removed: 2 } as const
export const VariationType = { boolean: 1, addableInQuantity: 2 } as const
export const MenuType = { singleChoice: 1, multpleChoices: 2 } as const
export const OrderStatus = { open: 0, closed: 1 } as const
export const CheckoutError = { missingAddress: 2 } as const
/** The customer's answer to a coupon that offers a product; `none` is not asked yet. */
export const CouponProductChoice = { none: 0, noProduct: -1, product: 1 } as const
export const PopupPosition = { top: 1, bottom: 2 } as const
export const SelforderCatalogStyle = { singlePage: 1, multiPages: 2 } as const
export const StoreGroupsStyle = { material: 1, noBorder: 2 } as const
export const BookingTimeSlotRuleType = { repeated: 0, occasional: 1, repeatedExclusion: 2 } as const

export const ProductStyle = {
  BorderType: { none: 0, dashed: 2 },
  ImagePosition: { right: 0, left: 1, top: 2 },
  PriceViewType: { atTheEndOfTheWrapper: 0, atTheEndOfTheDescription: 1 },
  WrapperType: { blank: 0, floating: 1 },
  LabelsAlignment: { blank: 0, floating: 1 },
} as const

/** What a field of the shop's own customer form is, and what its value has to pass. */
export const CustomFieldsType = {
  section: 1,
  text: 12,
  optionsSelect: 13,
  optionsSelectByQuery: 15,
  boolean: 16,
  telephone: 17,
  image: 20,
  date: 91,
} as const
export const ValidationType = {
  isEmail: 1,
  minimumLength: 2,
  exactLength: 3,
  maximumLength: 4,
  passwordIsValid: 5,
  passwordsAreTheSame: 6,
  birthDateIsValid: 7,
  phoneNumber: 8,
} as const
