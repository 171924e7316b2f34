import type { AllergenEntry } from '../shop/filter'
import type { VariationGroup } from '../widgets/options'

/** The records of an order, as the app knows them. Numbers may be texts where an id is meant. */
export type Id = number | string

export type Address = {
  road?: string
  houseNumber?: string
  city?: string
  province?: string
  nation?: string
  postalCode?: string
  floor?: string
  doorbell?: string
  apartment?: string
  lat?: number
  lon?: number
}

/** A page of a store, "selforder_catalog.html", and the fields of its address. */
export type ActionRecord = { azione: string; [field: string]: unknown }

export type CartVariation = {
  variationId: Id
  /** 1 added, 2 removed. */
  operator: number
  quantity: number
  freeQuantity: number
  description: string
  price: number
  variationGroupId?: Id
}

/** One dish of a line; a composed dish has one for every part. */
export type CartDetail = {
  description: string
  productId: Id
  portion: Id
  price: number
  /** Within something larger: of all its pieces, with their variations. */
  amount?: number
  variations: CartVariation[]
}

/** What the app sends to put a dish into the cart. */
export type CartLine = {
  productId: Id
  description: string
  quantity: number
  /** Of one piece, without its variations. */
  price: number
  departementId?: Id
  /** As the dish has it. */
  vatPercentage?: Id
  categoryId?: Id
  productCode?: Id
  /** -1 where the dish comes in one size. */
  format: Id
  composition: Id
  isCategoriesMenuMainItem?: number
  oneTimeOfferId?: Id | null
  details: CartDetail[]
  crossSellProductId?: number
  subcartId?: Id
  subcartUuid?: string
  uuid?: string
}

/** The dishes of one part of a menu, in a line of the cart. */
export type MenuItem = {
  menuGroupId: Id
  quantity?: number
  price?: number
  amount?: number
  details: CartDetail[]
}

/** The same as the server gives it back, with what it costs. */
export type CartItem = CartLine & {
  id: Id
  uuid: string
  /** Of all its pieces, after the discount of each. */
  amount: number
  discount?: number
  storeId?: Id
  isStatic?: boolean
  isPrepaidDiscount?: boolean
  /** The gift of a coupon. */
  isPromo?: boolean
  prepromoQuantity?: number
  /** Of a composed dish, what began it. */
  compositeProductId?: Id
  menuId?: Id
  menu?: Menu
  menuItems?: MenuItem[]
}

export type Cart = Address & {
  uuid: string
  id: Id
  storeId: Id
  /** One of `CartType`. */
  type: number
  store?: { nome: string; multiOrderStores?: { id: Id }[] }
  items: CartItem[]
  groupedItems?: { name: string; icon?: string; items: CartItem[] }[]
  showStoreGroupHeader?: boolean
  amount: number
  /** Before the delivery. */
  amountWithoutShipping?: number
  totalQuantity: number
  subcarts?: { id?: Id; uuid?: string }[]
  placeholder?: string
  notes?: string
  cartPaymentId?: Id | null
  deliveryMethodId?: Id | null
  day?: string
  zone?: { name?: string; isPickupPoint?: boolean; pickupPointCheckoutMessage?: string }
  sessionData?: unknown
  isPartyModeEnabled?: boolean
  isSlave?: boolean
}

export type Payment = {
  id: Id
  description: string
  askForCashInfo?: boolean
  /** What kind it is: 1 in cash. */
  paymentId?: number
}
export type Timeslot = {
  /** "19:30" */
  timeslot: string
  label: string
  soldOut?: boolean
}
export type Day = { day: string; label: string }
export type DeliveryMethod = { id: Id; description: string; valid: boolean; rejectionReason?: string }

/** What the store wants to know, and offers, for one cart. */
export type CheckoutOptions = {
  formats?: { id: Id; name: string }[]
  usePromosInCheckout?: boolean
  showDiscountCodeTextBox?: boolean
  allowUnloggedCoupons?: boolean
  /** The line that stands for a laid table. */
  tableServiceCartItemId?: Id
  storeSelforderAction?: ActionRecord
  requireAddress?: boolean
  useAdditionalDeliveryMethods?: boolean
  additionalDeliveryMethods?: DeliveryMethod[]
  showDaysPicker?: boolean
  requireTimeslots?: boolean
  pickFirstTimeslot?: boolean
  sendTimeslotsChangesToServer?: boolean
  timeslotsMessage?: string
  showMenuItemsQuantity?: boolean
  deliveryPriceDescription?: string
  enableFreeDeliveryUpsell?: boolean
  freeDeliveryUpsellMessage?: string
  cashbackMessage?: string
  checkoutMessage?: string
  maxNotesCharacters?: number
  enablePrepaidPayment?: boolean
  maxPrepaidAmountAvailable?: number
  currentPrepaidAmount?: number
  prepaidCreditUseThreshold?: number
  prepaidCreditUseStep?: number
  showPrepaidPaymentMessage?: boolean
  prepaidMessage?: string
  askForPlaceHolder?: boolean
  mandatoryPlaceHolder?: boolean
  /** What a kiosk asks for. */
  placeholderText?: string
  needsToSkipPaymentSelection?: boolean
  defaultCartPayment?: { id: Id }
  showConfirmButton?: boolean
  confirmOrderButtonText?: string
  allowUnloggedOrders?: boolean
  quickRegisterUnloggedCustomer?: boolean
  needsToQuickRegister?: boolean
  confirmOrderText?: string
  confirmOrderTextType?: string
  confirmOrderMessage?: string
  askForCashToPay?: boolean
}

/** A product that a coupon gives. */
export type CouponProduct = {
  id: Id
  nome: string
  /** Markup. */
  descrizione?: string
  normalPrice: number
  discountedPrice: number
  miniatureImageUrl?: string
  variationGroups: MandatoryGroup[]
  forcedFormatId?: Id
  forcedQuantity?: number
}

/** A question of the store to those who sit at a table. */
export type TableServiceDialog = {
  /** Ask it at once. */
  show?: boolean
  message: string
  yesButton: string
  noButton: string
  askForCoversNumber?: boolean
  coversNumber?: number
  coversModalTitle?: string
  /** Markup, as `banner` is. */
  coversModalBody?: string
  banner?: string
}

/** The whole answer to every change of a cart. */
export type Checkout = {
  cart: Cart
  options: CheckoutOptions
  payments?: Payment[]
  availableDays?: Day[]
  parsedTimeslots?: Timeslot[]
  soldOutTimeslots?: Timeslot[]
  deliveryPrice?: number
  /** Those on the order. The first one can be taken off. */
  coupons?: { id: Id; name: string; amount?: number }[]
  hasPickedCoupons?: boolean
  showCouponsPicker?: boolean
  availableCoupons?: { id: Id; coupon: { nome: string }; creditoCaricato?: number | string }[]
  needsToChooseForCoupon?: { show?: boolean; issuedCouponId: Id; title: string; products: CouponProduct[] }
  tableServiceDialog?: TableServiceDialog
  oneTimeOfferId?: Id
  /** Nobody has seen it yet. */
  isFirstOneTimeOffer?: boolean
  error?: { code?: number; message?: string; data?: { phoneNumber?: string } }
  /** Of a kiosk: when the order will be ready, and whose coupon has just been put on it. */
  firstAvailableSlot?: string
  customer?: { token?: string; nome?: string; cognome?: string }
}

/** What the phone alone remembers of an order. */
export type LocalCartInfo = {
  /** Who has filled the cart; none while it is a guest's. */
  customerId?: Id
  timeslot?: string | null
  /** The day that the time was chosen for. */
  day?: string
  /** The name or the number that the order is called by. */
  placeholder?: string
  cartPaymentId?: Id | null
  /** The notes as they went with an order that is paid in cash, and what the customer herself had written of them. */
  cashNotes?: { sent: string; own: string }[]
  /** In seconds since 1970. */
  cartUpdatedTimestamp?: number | ''
  /** The page of the store that the cart belongs to. */
  selforderAction?: ActionRecord
  /** At which it was begun. */
  tableUuid?: string
  /** While an order is on its way. The next start finds it when a kill has cut that off. */
  isOrdering?: boolean
}
export type TableServiceCartInfo = {
  tableUuid?: string
  storeId?: string
  deviceUuid?: string
  customerName?: string
  /** When she sat down. */
  time?: string
}

export type ProductLabel = { content: string; color?: string; text_color?: string; icon?: string }
export type StockAvailability = {
  /** Pieces left, by `stockProductId`. */
  stock?: Record<string, number>
  labels?: (ProductLabel & { selforder_code: Id })[]
}
export type StockProduct = { stockProductId?: Id; stockLevelAlarmInApp?: number }

/** Something that can be added to a dish or taken from it. */
export type Variation = {
  id: Id
  nome: string
  /** Markup, as `allergenList` is. */
  description?: string
  imageUrl?: string
  /** One of `VariationType`. */
  type: number
  isAddable: boolean
  isRemovable: boolean
  maxQuantity?: number | null
  /** The category whose limits it counts towards. */
  variazioneGruppoId?: Id
  prices: { format: Id; addPrice: number; removePrice: number }[]
  allergens: number[]
  allergenList?: string
  /** The formats in which it is offered, as texts. */
  formatAvailability?: string[]
  plusText?: string
  minusText?: string
}
export type VariationCategory = {
  id: Id
  description: string
  config: { maximumNumber: number; minimumNumber: number; maximumFreeNumber: number; showTitleInApp: boolean }
  items: Variation[]
}
/** A choice of a group that has to be answered before a dish is opened. */
export type MandatoryVariation = { id: Id; nome: string; addPrice?: number; isIngredient?: boolean; imageUrl?: string }
export type MandatoryGroup = VariationGroup<MandatoryVariation> & { id: Id }

/** A dish with everything that can be chosen for it. */
export type Product = StockProduct & {
  id: Id
  nome: string
  /** Markup, as `allergenList` is. */
  descrizione?: string
  image?: string
  prices: { format: Id; price: number; formatDescription?: string }[]
  variations: {
    ingredients: Variation[]
    addable: VariationCategory[]
    variationCategories?: VariationCategory[]
    addLabel?: string
  }
  variationGroups: MandatoryGroup[]
  filters: { allergens: AllergenEntry[] }
  allergenList?: string
  availabilityLabel?: { icon: string; label: string }[]
  stockAvailability?: StockAvailability
  addToCartAlert?: string
  showPricesOnAddition?: boolean
  repartoId?: Id
  aliquotaIva?: Id
  categoriaId?: Id
  codice?: Id
}

/** The customer's choice for one variation. */
export type WorkingVariation = {
  quantity: number
  freeQuantity: number
  /** One of `VariationStatus`. */
  status: number
  price: number
  originalVariation: Variation
  variationGroupId?: number
}

/** A dish as the customer has put it together. */
export type ItemDetails = {
  price: number
  description: string
  discount: number
  productId: Id
  quantity: number
  format: Id
  composition: Id
  portion: Id
  variations: Record<string, WorkingVariation>
  amount: number
  amountToShow?: number
  crossSellProductId?: Id | null
  isCategoriesMenuMainItem?: number
}

/** A dish in the catalogue. */
export type CatalogueProduct = StockProduct & {
  id: Id
  nome: string
  /** For the screens of a kiosk. */
  totemImageUrl?: string
  descrizione?: string
  normalPrice: number
  miniatureImageUrl?: string
  style?: { properties?: { cut_long_description?: boolean; price_view_type?: number } }
  labels?: ProductLabel[]
  labelsHtml?: string
  availabilityLabel?: { icon: string; label: string }[]
  allergenList?: string
  allergens: number[]
  crossSellingProducts: CatalogueProduct[]
  variationGroups: MandatoryGroup[]
  /** Put together from the dishes of a category. */
  isComposition?: boolean
  compositionCategory?: { id: Id; nome?: string }
  formatId?: Id | null
  compositionId?: Id | null
  pluId?: Id
  /** Begins a menu. `type` is one of `MenuType`. */
  isMenuActivator?: boolean
  menuId?: Id
  menu?: { type: number }
  /** Chosen for something larger: what it costs there, what it costs beyond that, and in which size it comes. */
  compositionPrice?: number
  priceToShow?: number
  forcedFormatId?: Id
  menuGroupId?: Id
}
export type CatalogueCategory = {
  id: Id
  nome: string
  products: CatalogueProduct[]
  /** In a catalogue that is walked category by category. */
  categories?: CatalogueCategory[]
  hasProducts?: boolean
  image?: string
  totemImageUrl?: string
}

/** A dish that was chosen for a menu. */
export type MenuDish = Pick<CartLine, 'quantity' | 'price' | 'details'> & { amount?: number; appIndex?: string }
export type MenuGroup = {
  id: Id
  description: string
  /** Without a dish of it there is no menu. */
  mandatory?: boolean
  maxDishesNumber?: number
  products?: CatalogueProduct[]
  /** The one dish, or the dishes, that were chosen. */
  item?: MenuDish | null
  items?: MenuDish[]
}
/** Dishes that are sold together. `type` is one of `MenuType`. */
export type Menu = { id: Id; type: number; description?: string; maxDishesNumber?: number; groups: MenuGroup[] }

export type Showcase = {
  id: Id
  nome: string
  /** One of `SelforderCatalogStyle`. */
  style: number
  categorie: CatalogueCategory[]
  /** Those that the customer can switch to, this one among them. */
  showcases?: { id: Id; description: string }[]
  filters?: { allergens?: AllergenEntry[] }
  stockAvailability?: StockAvailability
  goBackOnProductAdd?: boolean
}
