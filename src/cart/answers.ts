/*
 * Describes field by field how the server's answers about a cart become the typed records that the
 * screens work with. Each table pairs a field with a reader from kernel/records, and record() and
 * list() nest these tables, from variations through dishes, lines and menus up to readCheckout,
 * which takes a whole answer. Lines, menus and addresses share their tables, so a change to one
 * reaches every record built from it. As lines also go back to the server, the reader chosen for a
 * field decides what is sent there too.
 */
import {
  amount,
  asItIs,
  type Fields,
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
import type {
  ActionRecord,
  Address,
  Cart,
  CartDetail,
  CartItem,
  CartLine,
  CartVariation,
  CatalogueProduct,
  Checkout,
  CheckoutOptions,
  CouponProduct,
  DeliveryMethod,
  MandatoryGroup,
  MandatoryVariation,
  Menu,
  MenuDish,
  MenuGroup,
  MenuItem,
  Payment,
  TableServiceDialog,
  Timeslot,
} from './types'

/** What it does not say is not said to the server either, which gets it back. */
export const addressFields: Fields<Address> = {
  road: optional(words),
  houseNumber: optional(text),
  city: optional(words),
  province: optional(words),
  nation: optional(text),
  postalCode: optional(text),
  floor: optional(text),
  doorbell: optional(text),
  apartment: optional(text),
  lat: number,
  lon: number,
}

/** One that names no page leads nowhere. */
export const readAction: Read<ActionRecord | undefined> = value => {
  // An empty `azione` makes the whole record undefined, so whoever uses it, as with
  // `storeSelforderAction` in the options, has only to check that there is one.
  const action = record<ActionRecord>({ azione: text })(value)
  return action.azione ? action : undefined
}

/**
 * Shared by cart lines and by the parts of a menu. Neither the list nor its `variations` is
 * optional: null or a missing list is read as [], and the views can map over both without asking
 * first.
 */
const details = list(
  record<CartDetail>({
    description: words,
    productId: id,
    portion: id,
    price: amount,
    amount: number,
    variations: list(
      record<CartVariation>({
        variationId: id,
        operator: amount,
        quantity: amount,
        freeQuantity: amount,
        description: words,
        price: amount,
        variationGroupId: idOrNone,
      }),
    ),
  }),
)

/** The server gets them back when a line is changed. */
const lineFields: Fields<CartLine> = {
  productId: id,
  description: words,
  quantity: amount,
  price: amount,
  departementId: optional(id),
  vatPercentage: optional(id),
  categoryId: optional(id),
  productCode: optional(id),
  format: id,
  composition: id,
  isCategoriesMenuMainItem: number,
  oneTimeOfferId: idOrNone,
  details,
  crossSellProductId: number,
  subcartId: optional(id),
  subcartUuid: optional(text),
  uuid: optional(text),
}

/**
 * A dish inside a menu has the fields of a line, but no id or store of its own. It has to stand
 * before menuWith, which uses it both for a single `item` and for several `items`.
 */
const readDish = record<MenuDish>({ ...lineFields, amount: number, appIndex: optional(text) })

/** The menu of a line does without the dishes that it could have had. */
export const menuWith = (products: Read<CatalogueProduct[] | undefined>) =>
  record<Menu>({
    id,
    type: amount,
    description: words,
    maxDishesNumber: number,
    groups: list(
      record<MenuGroup>({
        id,
        description: words,
        mandatory: flag,
        maxDishesNumber: number,
        products,
        item: optional(readDish),
        items: optional(list(readDish)),
      }),
    ),
  })

/**
 * The order matters: `uuid` after the spread replaces the optional one of lineFields. `menuId` is
 * read with idOrNone because a '0' left as text would be truthy, and isMenu() in lineView.tsx
 * would take a plain dish for a menu. The menu gets a reader that gives undefined for the products
 * whatever was sent, so they are neither kept nor sent back. Fields marked optional stay undefined
 * when they are missing, and so drop out of the JSON.
 */
const items = list(
  record<CartItem>({
    ...lineFields,
    id,
    uuid: text,
    amount,
    discount: number,
    storeId: optional(id),
    isStatic: optional(flag),
    isPrepaidDiscount: optional(flag),
    isPromo: optional(flag),
    prepromoQuantity: number,
    compositeProductId: idOrNone,
    menuId: idOrNone,
    menu: optional(menuWith(() => undefined)),
    menuItems: optional(
      list(record<MenuItem>({ menuGroupId: id, quantity: number, price: number, amount: number, details })),
    ),
  }),
)

/**
 * The address lies directly in the cart, not in a record of its own. `type` has to become a
 * number, '3' to 3, since cartLines compares it with ===. The lines in `groupedItems` go through
 * the same reader as `items`, so a line looks the same in both places; without groups the field
 * stays undefined and cartLines draws nothing.
 */
export const cartFields: Fields<Cart> = {
  ...addressFields,
  uuid: text,
  id,
  storeId: id,
  type: amount,
  store: optional(record({ nome: words, multiOrderStores: list(record({ id })) })),
  items,
  groupedItems: optional(list(record({ name: text, icon: text, items }))),
  showStoreGroupHeader: flag,
  amount,
  amountWithoutShipping: number,
  totalQuantity: amount,
  subcarts: list(record({ id: optional(id), uuid: optional(text) })),
  placeholder: optional(text),
  notes: text,
  cartPaymentId: idOrNone,
  deliveryMethodId: idOrNone,
  day: text,
  zone: optional(record({ name: words, isPickupPoint: flag, pickupPointCheckoutMessage: text })),
  sessionData: asItIs,
  isPartyModeEnabled: flag,
  isSlave: flag,
}

/**
 * The switches go through `flag` because the server may send '0', which as a text would count as
 * true. Limits sent as text become numbers, '90' to 90. An answer without options still gives a
 * record, with `formats` as [], so that code such as the amount in footer.tsx can ask for a switch
 * without checking for the options first.
 */
const options = record<CheckoutOptions>({
  formats: list(record({ id, name: words })),
  usePromosInCheckout: flag,
  showDiscountCodeTextBox: flag,
  allowUnloggedCoupons: flag,
  tableServiceCartItemId: idOrNone,
  storeSelforderAction: readAction,
  requireAddress: flag,
  useAdditionalDeliveryMethods: flag,
  additionalDeliveryMethods: optional(
    list(record<DeliveryMethod>({ id, description: words, valid: unlessNo, rejectionReason: words })),
  ),
  showDaysPicker: flag,
  requireTimeslots: flag,
  pickFirstTimeslot: flag,
  sendTimeslotsChangesToServer: flag,
  timeslotsMessage: words,
  showMenuItemsQuantity: flag,
  deliveryPriceDescription: words,
  enableFreeDeliveryUpsell: flag,
  freeDeliveryUpsellMessage: text,
  cashbackMessage: text,
  checkoutMessage: text,
  maxNotesCharacters: number,
  enablePrepaidPayment: flag,
  maxPrepaidAmountAvailable: number,
  currentPrepaidAmount: number,
  prepaidCreditUseThreshold: number,
  prepaidCreditUseStep: number,
  showPrepaidPaymentMessage: flag,
  prepaidMessage: text,
  askForPlaceHolder: flag,
  mandatoryPlaceHolder: flag,
  placeholderText: words,
  needsToSkipPaymentSelection: flag,
  defaultCartPayment: optional(record({ id })),
  showConfirmButton: flag,
  confirmOrderButtonText: words,
  allowUnloggedOrders: flag,
  quickRegisterUnloggedCustomer: flag,
  needsToQuickRegister: flag,
  confirmOrderText: text,
  confirmOrderTextType: text,
  confirmOrderMessage: text,
  askForCashToPay: flag,
})

/**
 * One reader for both lists of the checkout, the parsed slots and the sold out ones. Either may be
 * missing and is then undefined rather than [].
 */
const timeslots = optional(list(record<Timeslot>({ timeslot: text, label: words, soldOut: flag })))

/**
 * Exported for use on its own, and also part of each coupon product below, so the groups have the
 * same shape wherever they come from. A group without variations has an empty list.
 */
export const variationGroups = list(
  record<MandatoryGroup>({
    id,
    description: words,
    variations: list(
      record<MandatoryVariation>({ id, nome: words, addPrice: amount, isIngredient: flag, imageUrl: text }),
    ),
  }),
)

/**
 * Prices sent as text are turned into numbers, '7.50' to 7.5, before anything is reckoned with
 * them. A blank `forcedQuantity` is read as undefined and not as 0, so it cannot pass for a
 * quantity that was asked for.
 */
const couponProduct = record<CouponProduct>({
  id,
  nome: words,
  descrizione: text,
  normalPrice: amount,
  discountedPrice: amount,
  miniatureImageUrl: text,
  variationGroups,
  forcedFormatId: optional(id),
  forcedQuantity: number,
})

/**
 * The way in for a whole answer. `cart` and `options` are there whatever was sent, while the
 * optional parts are undefined when they are missing and have to be checked before use. A blank
 * `deliveryPrice` becomes undefined, which keeps a price not known apart from a delivery that
 * costs 0. An `error` is only read into its field here; nothing is thrown for it, so the caller
 * has to look.
 */
export const readCheckout = record<Checkout>({
  cart: record(cartFields),
  options,
  payments: optional(list(record<Payment>({ id, description: words, askForCashInfo: flag, paymentId: number }))),
  availableDays: optional(list(record({ day: text, label: words }))),
  parsedTimeslots: timeslots,
  soldOutTimeslots: timeslots,
  deliveryPrice: number,
  coupons: optional(list(record({ id, name: words, amount: number }))),
  hasPickedCoupons: flag,
  showCouponsPicker: flag,
  availableCoupons: optional(list(record({ id, coupon: record({ nome: words }), creditoCaricato: amount }))),
  needsToChooseForCoupon: optional(
    record({ show: flag, issuedCouponId: id, title: words, products: list(couponProduct) }),
  ),
  tableServiceDialog: optional(
    record<TableServiceDialog>({
      show: flag,
      message: words,
      yesButton: words,
      noButton: words,
      askForCoversNumber: flag,
      coversNumber: number,
      coversModalTitle: words,
      coversModalBody: text,
      banner: text,
    }),
  ),
  oneTimeOfferId: idOrNone,
  isFirstOneTimeOffer: flag,
  error: optional(record({ code: number, message: text, data: optional(record({ phoneNumber: text })) })),
  firstAvailableSlot: words,
  customer: optional(record({ token: text, nome: text, cognome: text })),
})
