import { reactive } from 'vue'
import { handleException, ialert } from '../kernel/dialogs'
import { CartType, ZeltoServerError } from '../kernel/enums'
import { keepText, keptText } from '../kernel/files'
import { whileBlocked } from '../kernel/guard'
import { host } from '../kernel/host'
import { isInstalledTotemModeEnabled } from '../kernel/identity'
import {
  type Reply,
  saidAgain,
  zeltoServerDelete,
  zeltoServerGet,
  zeltoServerPost,
  zeltoServerPut,
} from '../kernel/jsonApi'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { readKey } from '../kernel/storage'
import { isOn, l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { exception, sameId, storedJson, wait } from '../kernel/util'
import { currentPage } from '../nav/page'
import { apri, navigate } from '../nav/pages'
import { NavigationService } from '../nav/stack'
import type { View } from '../nav/view'
import { readCheckout } from './answers'
import {
  buildCartItemDetailFromDetails,
  buildCartItemFromDetails,
  buildCartItemSortDetails,
  buildItemFromDetails,
  buildMenuItem,
  getCartItemAmount,
  getOrderedProductNumber,
  getProductStockLabel,
  getProductStockStatus,
  getSubcartId,
  getSubcartUuid,
  getVariationFinalPrice,
  getVariationPrefix,
  isItemEditableByCurrentCustomer,
  type LineOptions,
} from './lines'
import { cartRecord } from './record'
import {
  followSent,
  forgetSent,
  isSent,
  keepSent,
  noteSent,
  orderedCarts,
  readSent,
  sentAt,
  tellOfSent,
  tellOrdered,
} from './sent'
import type {
  Address,
  Cart,
  CartItem,
  CartLine,
  Checkout,
  Id,
  ItemDetails,
  LocalCartInfo,
  Menu,
  Product,
  StockAvailability,
  TableServiceCartInfo,
} from './types'

const LONGEST_KEPT = 24 * 60 * 60

const TABLE_KEY = 'tableServiceCartInfo'
const uuidKey = () => `__CART_UUID_${state.GRUPPO?.negozio}__`
const localInfoKey = () => `__CURRENT_CART_LOCAL_INFO_${state.GRUPPO?.negozio}__`

const now = () => Math.round(Date.now() / 1000)
const freshInfo = (): LocalCartInfo => ({
  customerId: state.DATI?.id,
  timeslot: '',
  cartPaymentId: null,
  cartUpdatedTimestamp: now(),
})

const asRecord = <T extends object>(text: string | null): T | undefined => {
  const record = storedJson<T>(text)
  return record && typeof record === 'object' ? record : undefined
}

/** A full disk keeps nobody from ordering. */
const keepSafe = (key: string, text: string) => keepText(key, text).catch(console.warn)

/** What a browser keeps may by now be the cart of another tab. */
const isKept = () => !!host() || (readKey(uuidKey()) ?? '') === state.cart.uuid

async function setLocalCartInfo(info: LocalCartInfo) {
  // What a guest has chosen stays hers when she signs in.
  cartRecord.localCartInfo = { ...info, customerId: state.DATI?.id ?? info.customerId }
  if (isKept()) await keepSafe(localInfoKey(), JSON.stringify(cartRecord.localCartInfo))
}

/** Keeps what the server does not know of. Resolves when no kill can take it away. */
const fillLocalCartInfo = (fields: LocalCartInfo) => setLocalCartInfo({ ...cartRecord.localCartInfo, ...fields })

function setTableServiceCartInfo(info: TableServiceCartInfo) {
  cartRecord.tableServiceCartInfo = info
  return keepSafe(TABLE_KEY, JSON.stringify(info))
}

/** The store chosen within a cart that takes the dishes of several. */
let multiOrderStore: { id: Id; nome?: string } | undefined

/** The store that the customer is ordering from. Every request names it. */
const getCurrentStoreId = () => multiOrderStore?.id ?? cartRecord.cart?.storeId
const getCurrentStoreName = () => (multiOrderStore ?? cartRecord.cart?.store)?.nome

function setCurrentMultiOrderStoreId(id?: Id, nome?: string) {
  multiOrderStore = id === undefined ? undefined : { id, nome }
  state.cart.storeId = getCurrentStoreId()
}

/** What was sent to be put into the cart when no clear answer came. The next cart that is shown ends the doubt. */
let doubt: string | undefined

function saveCart(cart: Cart | null) {
  cartRecord.cart = cart
  doubt = undefined
  state.cart.storeId = getCurrentStoreId()
  void fillLocalCartInfo({ cartUpdatedTimestamp: now() })
}

/** An answer without a cart says nothing of it. */
const hasCart = ({ data }: Reply) => !!Object(data).cart

function checkoutOf(reply: Reply): Checkout {
  if (!hasCart(reply)) throw exception()
  return readCheckout(reply.data)
}

function saveCheckout(checkout: Checkout): Checkout {
  cartRecord.checkout = checkout
  saveCart(checkout.cart)
  return checkout
}

/** Keeps a cart that takes the place of the one before. */
async function begin(reply: Reply): Promise<Checkout> {
  const checkout = checkoutOf(reply)
  if (!checkout.cart.uuid) throw exception()
  setCurrentMultiOrderStoreId()
  cartRecord.localCartInfo = freshInfo()
  const cleared = keepSafe(localInfoKey(), JSON.stringify(cartRecord.localCartInfo))
  saveCheckout(checkout)
  state.cart.uuid = checkout.cart.uuid
  // Its name comes last: what else is kept would otherwise be that of the cart before.
  await cleared
  await keepSafe(uuidKey(), state.cart.uuid)
  void tellOfSent()
  return checkout
}

async function resetCart() {
  const forgotten = isKept() && keepSafe(uuidKey(), '')
  saveCart(null)
  state.cart.uuid = ''
  await Promise.all([forgotten, setLocalCartInfo(freshInfo())])
}

/** For answers that come late: whether the cart is still the one that it was when this was called. */
function sameCart() {
  const { uuid } = state.cart
  return () => state.cart.uuid === uuid
}

const isExpired = (failure: unknown) => Number(Object(failure).status) === ZeltoServerError.CartExpiredException

/**
 * What became of the cart: it is still open, it is an order, or it is no more. `isUntold` where the server does not tell
 * which carts are orders.
 */
export type Fate = { open: Reply } | { order: { id: Id } } | { gone: ExceptionRecord; isUntold: boolean }

/** Some servers have no list of orders. */
const unlessMissing = (failure: ExceptionRecord) => {
  if (Number(failure.httpStatus) !== 404) throw failure
  return undefined
}

/** An order that has just been made can take a moment to appear in the list. */
const LISTED_MS = 20_000

/** Asks the server. Rejects when nobody knows. */
async function fateOfCart({ query = '', timeout }: { query?: string; timeout?: number } = {}): Promise<Fate> {
  const { uuid } = state.cart
  try {
    const open = await zeltoServerGet(`${API}cart${query}`, {}, { timeout })
    if (!hasCart(open)) throw exception(open.message || l.servizio_non_disponibile)
    return { open }
  } catch (failure) {
    if (!isExpired(failure)) throw failure
    // The server says of both kinds of closed carts that they are expired. A clock that was put back makes nobody wait.
    const until = Math.min(sentAt(uuid), Date.now()) + LISTED_MS
    for (;;) {
      const orders = await orderedCarts(timeout).catch(unlessMissing)
      const order = orders?.get(uuid)
      if (order) return { order }
      if (Date.now() > until) return { gone: failure as ExceptionRecord, isUntold: !orders }
      await wait(2000)
    }
  }
}

async function closeAll() {
  await NavigationService.clearAll()
  await navigate('home', 'right')
}

/**
 * Whatever was being done with a cart that is no more ends on the home page, with the reason. Who sits at a table, where
 * somebody else has sent the order, goes on there with the next one.
 */
export async function leaveCart(failure: ExceptionRecord) {
  const table = cartRecord.cart?.type === CartType.table && cartRecord.tableServiceCartInfo.tableUuid
  // Without a cart there is nothing to ask about.
  const isClosed = isExpired(failure) && !!state.cart.uuid
  if (isClosed) {
    // It may have become an order. Until the server says so, only its name is known.
    saveCart(null)
    isAwaited = true
  } else await resetCart()
  await closeAll()
  if (!isClosed) return void ialert(failure.message)
  const known = CartService.getUpdatedCart().catch(handleException)
  if (!table) return
  await known
  await apri(`selforder_select_table.html?guid=${encodeURIComponent(table)}`)
}

async function handleCartExpiredError(failure: ExceptionRecord): Promise<undefined> {
  if (!isExpired(failure)) throw failure
  // Who orders it tells what has become of it.
  if (!cartRecord.localCartInfo.isOrdering) await leaveCart(failure)
}

const keep = (reply: Reply) => saveCheckout(checkoutOf(reply))

/** When the cart is only read, the server may have something to say about it. */
function keepAndTell(reply: Reply) {
  if (reply.message) void ialert(reply.message)
  return keep(reply)
}

let asked = 0
let known = 0

/**
 * Keeps the answer to a change of the cart, or the newer one that has overtaken it. Nothing comes back when the cart has
 * expired, or given way to another.
 */
function kept(answer: Promise<Reply>, how = keep): Promise<Checkout | undefined> {
  const isStill = sameCart()
  const number = ++asked
  const read = (reply: Reply) => {
    if (number < known) return cartRecord.checkout ?? undefined
    known = number
    return how(reply)
  }
  return answer.then(
    reply => (isStill() ? read(reply) : undefined),
    failure => (isStill() ? handleCartExpiredError(failure) : undefined),
  )
}

/** Whether the customer has ordered the cart, or was using it, and has not heard yet what became of it. */
let isAwaited = false

/**
 * A browser is closed without signing out, and opened by somebody else. What it keeps of the cart stays there for the one
 * who has filled it, until another cart takes its place.
 */
function leaveOthersCart() {
  const { customerId } = cartRecord.localCartInfo
  if (!customerId || sameId(customerId, state.DATI?.id)) return
  state.cart.uuid = ''
  isAwaited = false
  Object.assign(cartRecord, { cart: null, checkout: null, localCartInfo: freshInfo() })
  // The next cart would take the table over.
  void setTableServiceCartInfo({})
}

/** The cart that was on its way to be ordered at this kiosk when it went out. */
let cutOff = ''

/** Who was there when the cart was last asked about. Null until the first page: nobody knows yet whose it is. */
let lastAsking: Id | null | undefined = null

let restoring: Promise<void> | undefined

/** So long a shop may take for an order. */
const AT_WORK_MS = 10_000

/** A shop, or a bank, may still be at work. */
function hearOfSentSoon() {
  for (const seconds of [5, 15, 45]) setTimeout(catchUp, seconds * 1000)
}

/** Reads a cart of which the app knows only the name until the server answers. */
async function readLastCart() {
  const isSame = sameCart()
  const fate = await fateOfCart({ query: '?isInitialGet=1' })
  // By now she may be ordering it, and hears of that.
  if (!isSame() || cartRecord.localCartInfo.isOrdering) return
  const wasAwaited = isAwaited
  isAwaited = false
  if ('open' in fate) {
    // A change may have been quicker, and told more.
    if (!cartRecord.cart) keepAndTell(fate.open)
    if (!wasAwaited) return
    // What she has just sent may still become an order. She hears of that later, too.
    hearOfSentSoon()
    isAwaited = Math.abs(Date.now() - sentAt()) < AT_WORK_MS
    if (!isAwaited) void ialert(l.selforder_not_ordered)
  } else {
    if ('order' in fate) void tellOrdered([state.cart.uuid])
    void resetCart()
    // Whatever else the customer is doing by now has nothing to do with it.
    const screens = [currentPage(), ...NavigationService.stack.map(({ viewInstance }) => viewInstance)]
    const isUsed = screens.some(screen => screen?.needsCart)
    if (isUsed) await closeAll()
    if ('gone' in fate && (wasAwaited || isUsed)) void ialert(fate.gone.message)
  }
}

type Fields = Record<string, unknown>
const API = 'out/selforder/'

const [say, change, remove] = [zeltoServerPost, zeltoServerPut, zeltoServerDelete].map(saidAgain)

/**
 * Called before another cart takes the place of this one; what it answers then takes out what is hers. At a table the others
 * would order, and pay with, what she has given up.
 */
function leaveSharedCart(): () => Promise<unknown> {
  const { cart, checkout } = cartRecord
  if (!cart?.isPartyModeEnabled) return async () => {}
  const own = cart.items.filter(item => isItemEditableByCurrentCustomer(item) && !item.isStatic)
  const asked = [
    ...own.map(({ uuid }) => path('checkout', 'cart', 'items', uuid)),
    ...(checkout?.coupons ?? []).map(({ id }) => path('cart', 'coupons', id)),
  ]
  const which = { currentCartUuid: cart.uuid, currentStoreId: cart.storeId }
  const take = (one: string) =>
    zeltoServerDelete(one, which, { withoutCart: true }).catch((failure: ExceptionRecord) => {
      // Somebody else has taken it off, or it is hers.
      if (failure.lost) throw failure
    })
  return () => Promise.all(asked.map(take))
}
const path = (...parts: (Id | undefined)[]) => API + parts.map(part => encodeURIComponent(String(part))).join('/')

/**
 * Of a cart that could not be read yet nothing is known: what is in it later counts as new. At a table only what she has
 * ordered herself is hers.
 */
const pieces = (cart: Cart | null, { productId }: Partial<CartLine>) =>
  (cart?.items ?? [])
    .filter(
      item => isItemEditableByCurrentCustomer(item) && (productId === undefined || sameId(item.productId, productId)),
    )
    .reduce((sum, { quantity }) => sum + quantity, 0)

/** Reads the cart while something is in doubt, and answers it when that has arrived. Rejects when nobody knows. */
async function takenBefore(request: string, fields: object): Promise<Reply | undefined> {
  if (!doubt) return undefined
  const { cart } = cartRecord
  const latest = await zeltoServerGet(`${API}cart`)
  const there = checkoutOf(latest).cart
  const isSame = doubt === request
  doubt = undefined
  const isTaken = (which: Partial<CartLine>) => pieces(there, which) > pieces(cart, which)
  if (isSame) return isTaken(fields) ? latest : undefined
  if (!isTaken({})) return undefined
  // She may have changed it before she tries again, and does not want both.
  keep(latest)
  throw exception(l.selforder_arrived_before)
}

/**
 * Puts something into the cart. When no clear answer comes, it may be there all the same: nothing more is sent before
 * that is known, also when the customer taps again.
 */
async function addOnce(path: string, fields: object): Promise<Reply> {
  const request = JSON.stringify([path, fields])
  const taken = await takenBefore(request, fields)
  if (taken) return taken
  try {
    const reply = await zeltoServerPost(path, fields)
    if (hasCart(reply)) return reply
    throw exception(reply.message, undefined, undefined, { lost: true })
  } catch (failure) {
    if (!Object(failure).lost) throw failure
    doubt = request
    const taken = await takenBefore(request, fields).catch(() => undefined)
    if (!taken) throw failure
    return taken
  }
}

async function pushItem(line: CartLine, suffix = '') {
  const checkout = await kept(addOnce(`${API}cart/items${suffix}`, line))
  const { description: content_name, price: value } = line
  if (checkout)
    void import('../shop/tracking').then(events => events.FacebookEventsService.addToCart({ content_name, value }))
  return checkout
}

const updateItem = (line: CartLine, fields?: Fields) =>
  kept(change(path('cart', 'items', line.uuid), { ...line, ...fields }))

const bulkPushItems = (items: CartLine[], fields?: Fields) =>
  kept(addOnce(`${API}cart/bulk-items`, { ...fields, items }))

/** Puts a menu into the cart, or changes the one that is there. */
const saveMenu = (kind: string, uuid: string | undefined, fields: Fields) =>
  kept(uuid ? change(path('cart', kind, uuid), fields) : addOnce(path('cart', kind), fields))

/**
 * The one way to change the self-order cart. Every change is a request, and its answer the whole new record, which
 * screens read in `cartRecord`. An operation answers nothing when the cart has expired: then everything is closed
 * already, and whoever asked has only to stop.
 */
export const CartService = {
  getSubcartId,
  getSubcartUuid,
  isItemEditableByCurrentCustomer,
  buildCartItemFromDetails,
  buildCartItemDetailFromDetails,
  buildCartItemSortDetails,
  buildItemFromDetails,
  getCartItemAmount,
  buildMenuItem,
  getProductStockStatus,
  getProductStockLabel,
  getOrderedProductNumber,
  getVariationPrefix,
  getVariationFinalPrice,

  /** Brings back the cart of the last run. What is in it the server tells the first page: by then it is known whose it is. */
  async initialize() {
    window.addEventListener('online', catchUp)
    // She may come from the bank.
    document.addEventListener('visibilitychange', catchUp)
    cartRecord.localCartInfo = freshInfo()
    const sent = readSent()
    const [uuid, info, table] = await Promise.all([uuidKey(), localInfoKey(), TABLE_KEY].map(name => keptText(name)))
    await sent
    cartRecord.tableServiceCartInfo = asRecord(table) ?? {}
    if (!uuid) return
    const { isOrdering, ...last } = asRecord<LocalCartInfo>(info) ?? cartRecord.localCartInfo
    // Who stands at a kiosk now may be somebody else.
    if (isInstalledTotemModeEnabled()) {
      cutOff = isOrdering ? uuid : ''
      return
    }
    state.cart.uuid = uuid
    isAwaited = !!isOrdering
    cartRecord.localCartInfo = last
    const isOld = last.cartUpdatedTimestamp && now() - last.cartUpdatedTimestamp > LONGEST_KEPT
    if (isOld && !isAwaited) await resetCart()
  },

  resetCart,
  /** The order that a kiosk has made, and told nobody of. Gives nothing the second time. */
  async untoldOrder(): Promise<{ id: Id } | undefined> {
    if (!cutOff) return undefined
    const order = (await orderedCarts(undefined, cutOff))?.get(cutOff)
    cutOff = ''
    if (!state.cart.uuid) await resetCart()
    return order
  },
  fillLocalCartInfo,
  isSent,
  noteSent,
  followSent,
  forgetSent,
  tellOfSent,
  hearOfSentSoon,
  resetTableServiceCartInfo: () => setTableServiceCartInfo({}),
  fillTableServiceCartInfo: (key: keyof TableServiceCartInfo, value: string) =>
    setTableServiceCartInfo({ ...cartRecord.tableServiceCartInfo, [key]: value }),

  setStockAvailability(stock?: StockAvailability | null) {
    cartRecord.stockAvailability = stock ? reactive(stock) : null
  },
  /** What a dish tells of its own stock. The list under it goes on reading that of the others. */
  addStockAvailability(latest?: StockAvailability) {
    const { stock = {}, ...others } = latest ?? {}
    const known = cartRecord.stockAvailability
    if (!known?.stock) return this.setStockAvailability({ ...known, ...others, stock })
    // In its place: of a whole menu, only the dishes are drawn again of which there is another number.
    Object.assign(known, others)
    Object.assign(known.stock, stock)
  },

  setCurrentMultiOrderStoreId,
  getCurrentStoreId,
  getCurrentStoreName,

  /** The other stores whose dishes may come into the same cart. */
  getCurrentCartMultiOrderStores(): { id: Id }[] {
    const { cart } = cartRecord
    if (!cart || (cart.type !== CartType.delivery && !isOn('enableMultiorderForTakeAway', true))) return []
    return cart.store?.multiOrderStores ?? []
  },

  getCartAddressComponents(): (Address & { placeholder?: string }) | undefined {
    const { cart } = cartRecord
    if (!cart) return undefined
    const { road, houseNumber, city, province, nation, postalCode, floor, doorbell, apartment, lat, lon } = cart
    return {
      ...{ road, houseNumber, city, province, nation, postalCode, floor, doorbell, apartment, lat, lon },
      placeholder: cart.placeholder,
    }
  },

  /** A cart that could not be had leaves the one before as it was. */
  async requestNewCart(storeId: Id, type: number, fields?: Fields): Promise<Checkout> {
    return begin(await say(`${API}cart`, { ...fields, storeId, type }, { withoutCart: true }))
  },
  async cloneCart(cartId: Id): Promise<Checkout> {
    return begin(await say(path('carts', cartId, 'clones'), {}, { withoutCart: true }))
  },

  /** Resolves when it is known what is in the cart, if there is one. */
  async getUpdatedCart() {
    leaveOthersCart()
    if (lastAsking !== state.DATI?.id) {
      void keepSent()
      void tellOfSent()
    }
    lastAsking = state.DATI?.id
    // One that was sent may be an order by now.
    if (!state.cart.uuid || (cartRecord.cart && !isSent()) || cartRecord.localCartInfo.isOrdering) return
    restoring ??= readLastCart().finally(() => {
      restoring = undefined
    })
    await restoring
  },
  /** `wait` is the screen's `load` or `live`: an answer that comes after it has been left is not even read. */
  getSelforderCheckout: (fields?: Fields, wait: View['load'] = async promise => promise) =>
    kept(wait(zeltoServerGet(`${API}checkout`, fields)), keepAndTell),

  async updateCheckoutCart(fields?: Fields) {
    if (!fields) throw exception('Impossibile aggiornare il current selforder cart, nessun newCart ricevuto')
    return kept(change(`${API}checkout/cart`, fields))
  },

  /** Sends the order. Its failures, an expired cart among them, are for the one who asks. */
  checkoutCart: (fields: Fields) => zeltoServerPost(`${API}checkout`, fields),
  validateCheckoutCart: (fields: Fields) => zeltoServerPost(`${API}cart/validate-checkout`, fields),
  fateOfCart,

  pushItem,
  buildAndPushItem: async (details: ItemDetails, product: Product, options?: LineOptions, suffix?: string) =>
    pushItem(buildItemFromDetails(details, product, options), suffix),
  bulkPushItems,
  bulkBuildAndPushItems: async (dishes: [ItemDetails, Product][], fields?: Fields) =>
    bulkPushItems(
      dishes.map(([details, product]) => buildItemFromDetails(details, product)),
      fields,
    ),
  updateItem,
  buildAndUpdateItem: async (
    { uuid }: Pick<CartItem, 'uuid'>,
    details: ItemDetails,
    product: Product,
    fields?: Fields,
  ) => updateItem({ ...buildItemFromDetails(details, product), uuid }, fields),
  removeCheckoutItem: ({ uuid }: Pick<CartItem, 'uuid'>, fields?: Fields) =>
    kept(remove(path('checkout', 'cart', 'items', uuid), fields)),

  leaveSharedCart,

  pushMenuItem: (line: Pick<CartItem, 'quantity' | 'amount'> & { uuid?: string }, menu: Menu, fields?: Fields) =>
    saveMenu('menu-items', line.uuid, { ...buildMenuItem(line, menu), ...fields }),
  pushComposedMenuItem: (line: CartLine, fields?: Fields) =>
    saveMenu('composed-menu-items', line.uuid, { ...line, ...fields }),

  putPrepaidDiscount: (fields: Fields) => kept(change(`${API}cart/prepaid-discount`, fields)),

  pushCoupon: (id: Id, fields?: Fields) => kept(say(`${API}cart/coupons`, { ...fields, id })),
  reedemAndPushCoupon: (code: string, fields?: Fields) => kept(say(`${API}cart/coupons/code`, { ...fields, code })),
  deleteCoupon: (id: Id, fields?: Fields) => kept(remove(path('cart', 'coupons', id), fields)),
  pushCouponChoice: (id: Id, fields?: Fields) => kept(say(path('cart', 'coupons', id, 'choice'), fields)),
  /** What she takes of an offer; an empty list declines it. */
  pushOfferChoices: (id: Id, choices: object[]) =>
    kept(say(`out/one-time-offers/${encodeURIComponent(id)}/choice?getTimeslots=1`, { choices })),
  pushTableServiceChoice: (fields?: Fields) => kept(say(`${API}cart/table-service-choice`, fields)),
}

/**
 * Waits for a change of the cart behind a blocked screen, and says why it has failed. Nothing comes back then: whoever
 * asked has only to stop.
 */
export async function changeCart(change: Promise<Checkout | undefined>): Promise<Checkout | undefined> {
  try {
    return await whileBlocked(change)
  } catch (failure) {
    void handleException(failure as ExceptionRecord)
    return undefined
  }
}

on('cartOutdated', async () => {
  if (state.cart.uuid && !cartRecord.localCartInfo.isOrdering) await CartService.getSelforderCheckout()
})

on('isOrdering', () => !!cartRecord.localCartInfo.isOrdering)

// As far as anybody knows.
on('isTaken', async customerId => {
  const owner = cartRecord.localCartInfo.customerId
  if (owner && sameId(owner, customerId)) return false
  await CartService.getUpdatedCart().catch(() => {})
  return !!state.cart.uuid && cartRecord.cart?.items.length !== 0
})

// The carts of another server are unknown to it.
on('serverChanged', resetCart)

on('customerGone', () => {
  const leave = leaveSharedCart()
  cartRecord.checkout = null
  setCurrentMultiOrderStoreId()
  return Promise.all([leave().catch(console.warn), setTableServiceCartInfo({}), resetCart()])
})

// A start without a network knows that there is a cart, but not what is in it.
const restore = () => void CartService.getUpdatedCart().catch(() => {})
on('pageOpening', restore)

function catchUp() {
  if (document.hidden || lastAsking === null || cartRecord.localCartInfo.isOrdering) return
  // A question that is still under way was asked without the network, and may fail yet.
  void Promise.resolve(restoring)
    .catch(() => {})
    .then(restore)
  void tellOfSent()
}
