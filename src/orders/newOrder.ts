import { mayMeet } from '../address/services'
import { addressFields, readAction } from '../cart/answers'
import { cartRecord } from '../cart/record'
import { CartService } from '../cart/service'
import type { ActionRecord, Address, Id, TableServiceCartInfo } from '../cart/types'
import { handleException, htmlAlert, ialert, iconfirmPromise } from '../kernel/dialogs'
import { CartType } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { whileBlocked } from '../kernel/guard'
import { listsOf, zeltoServerGet } from '../kernel/jsonApi'
import { buildActionUrl } from '../kernel/query'
import { flag, id, idOrNone, list, number, optional, type Read, record, text, unlessNo, words } from '../kernel/records'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { exception, sameId } from '../kernel/util'
import { loadHere } from '../nav/modal'
import { apri, navigate, openPage } from '../nav/pages'
import { forget, NavigationService } from '../nav/stack'

/** Where an order goes to, as the new cart gets it. */
export type OrderAddress = Address & { id?: Id; forcedDeliveryZone?: Id; placeholder?: string }

/** A store, as the services that list them answer it. */
export type StoreResult = {
  id: Id
  nome: string
  /** Without one, nothing can be ordered there. */
  selforderAction?: ActionRecord
  /** The delivery zone that the customer's address lies in. */
  matchedZone?: Id
  matchedZoneObject?: OrderAddress & {
    isPickupPoint?: boolean
    pickupPointWarningMessage?: string
    skipAlert?: boolean
  }
  /** A notice about the store: closed, busy. */
  errorMessage?: string
  errorMessageTitle?: string
  allowCustomerToSeeCatalog?: boolean
  promoMessage?: string
  image?: string
  /** "44.4938,11.3426" */
  coordinateGps?: string
  indirizzo?: string
  citta?: string
  /** "2027-01-01 19:30:00", or a text of the server's. */
  nextAvailableSlotLabel?: string
  isOpenForSelforder?: boolean
  showAsBlackedOut?: boolean
  /** Picked among the stores of a cart that takes the dishes of several. */
  isMultiOrderMode?: boolean
}

/** A group of stores leads to others, or to its stores. */
export type StoreGroup = { description?: string; imageUrl?: string; stores?: StoreResult[]; children?: StoreGroup[] }

/** The answer of every service that lists stores. */
export type StoreList = {
  /** Groups, where the shop sorts its stores into some. */
  list: (StoreResult & StoreGroup)[]
  enableStoreGroupsInSelforder?: boolean
  selforderStoreGroupsColumnNumber?: number
  /** Where this store has a server of its own. */
  overrideZeltoServerUrl?: string
}

export const readStore: Read<StoreResult & StoreGroup> = record<StoreResult & StoreGroup>({
  id,
  nome: words,
  selforderAction: readAction,
  matchedZone: idOrNone,
  matchedZoneObject: optional(
    record<NonNullable<StoreResult['matchedZoneObject']>>({
      ...addressFields,
      id: idOrNone,
      forcedDeliveryZone: idOrNone,
      placeholder: optional(text),
      isPickupPoint: flag,
      pickupPointWarningMessage: text,
      skipAlert: flag,
    }),
  ),
  errorMessage: text,
  errorMessageTitle: optional(words),
  allowCustomerToSeeCatalog: unlessNo,
  promoMessage: text,
  image: text,
  coordinateGps: text,
  indirizzo: words,
  citta: words,
  nextAvailableSlotLabel: words,
  isOpenForSelforder: flag,
  showAsBlackedOut: flag,
  isMultiOrderMode: flag,
  description: words,
  imageUrl: text,
  // By functions of their own: the reader is not there yet.
  stores: value => list(readStore)(value),
  children: value => list(readStore)(value),
})

export const readStores = record<StoreList>({
  list: list(readStore),
  enableStoreGroupsInSelforder: flag,
  selforderStoreGroupsColumnNumber: number,
  overrideZeltoServerUrl: text,
})

const NO_DELIVERY = 28

const PLACE = [
  'houseNumber',
  'road',
  'id',
  'province',
  'postalCode',
  'lat',
  'lon',
  'floor',
  'doorbell',
  'apartment',
] as const
export const getAddressParams = () => PLACE

/** The address with what the other record knows better. */
export function copyAddressParams(address: OrderAddress | undefined, source: OrderAddress): OrderAddress {
  const known = PLACE.filter(name => source[name]).map(name => [name, source[name]])
  return { ...address, ...Object.fromEntries(known) }
}

export const openActionPage = (action: ActionRecord) => apri(buildActionUrl(action), capitalize(l.ordina))

/** Back skips the page on screen once another stands in its place. */
export async function handOver(open: () => Promise<unknown>) {
  const own = state.CRONOLOGIA.at(-1)
  await open()
  if (own && state.CRONOLOGIA.at(-1) !== own) forget(own)
}

/** The open cart. After a start without a network nobody knows yet what would be lost with it. */
export async function openCart() {
  await loadHere(CartService.getUpdatedCart().catch(console.warn))
  return cartRecord.cart
}

export const mayEmptyCart = (question: string) =>
  iconfirmPromise(question, capitalize(l.warning), [l.empty, capitalize(l.annulla)])

/**
 * The last step of every way to a store: asks for a cart there and opens the store's page. Rejects when there is none to
 * be had; the cart that was open then stays. `beforeOpening` closes what lies over the page that will be there.
 */
export async function handleSelforderAction(
  store: StoreResult,
  type: number,
  address?: OrderAddress,
  placeholder?: string,
  beforeOpening?: () => unknown,
): Promise<void> {
  const { selforderAction, matchedZoneObject: zone } = store
  if (!selforderAction) throw exception(`No selforderAction found for store ${store.nome}`)

  const cart = await openCart()
  let destination = address
  const isOtherStore = !!cart && !sameId(cart.storeId, store.id)
  const isSameKind = !!cart && !isOtherStore && cart.type === type
  // Who only gives another address keeps her dishes, and so does who sits at her table again.
  const isMoved = !!address && !!cart?.items.length && isSameKind && type === CartType.delivery
  const table = tableAt(store)
  const { tableUuid } = table
  const isSameTable = isSameKind && type === CartType.table && cartRecord.localCartInfo.tableUuid === tableUuid
  const isKept = isMoved || store.isMultiOrderMode || isSameTable
  const leave = isKept ? undefined : CartService.leaveSharedCart()
  if (cart?.items.length && !isKept) {
    const question = isOtherStore && state.GRUPPO?.mess_ordina_due_negozi
    if (!(await mayEmptyCart(question || l.selforder_cart_gives_way))) return
    if (isOtherStore) destination ??= CartService.getCartAddressComponents()
  }

  if (zone?.pickupPointWarningMessage && zone.isPickupPoint && !zone.skipAlert) {
    if (!(await mayMeet(zone.pickupPointWarningMessage))) {
      await NavigationService.clearAll()
      return navigate('home', 'right')
    }
    zone.skipAlert = true
    destination = copyAddressParams(destination, zone)
  }

  if (store.errorMessage) void ialert(store.errorMessage, { title: store.errorMessageTitle })
  if (store.allowCustomerToSeeCatalog === false) return

  if (!cart || !store.isMultiOrderMode) {
    const deliveryZone = destination?.forcedDeliveryZone ?? store.matchedZone
    const fields = { ...destination, ...(deliveryZone && { deliveryZone, deliveryZoneId: deliveryZone }) }
    const asked = isMoved
      ? // Nothing of the address before goes with the new one.
        CartService.updateCheckoutCart({ floor: '', doorbell: '', apartment: '', ...fields })
      : CartService.requestNewCart(store.id, type, {
          ...fields,
          ...(placeholder && { placeholder }),
          ...(type === CartType.table && tableFields(table)),
        })
    if (!(await whileBlocked(asked))) return
  }
  if (store.promoMessage) void htmlAlert(store.promoMessage)
  CartService.fillLocalCartInfo({ selforderAction, ...(type === CartType.table && { tableUuid }) })
  void leave?.().catch(console.warn)
  await beforeOpening?.()
  await openActionPage(selforderAction)
}

const VISIT_MS = 3 * 60 * 60_000

/** The table at which she still sits. */
export function tableAtHand(): TableServiceCartInfo {
  const { tableServiceCartInfo: info } = cartRecord
  return Date.now() - Number(info.time) < VISIT_MS ? info : {}
}

/** The same, where it is one of this store. */
function tableAt({ id }: StoreResult): TableServiceCartInfo {
  const table = tableAtHand()
  return sameId(table.storeId, id) ? table : {}
}

/** Who sits at the table, and at which one. */
function tableFields({ tableUuid, deviceUuid, customerName }: TableServiceCartInfo) {
  const customerId = (state.LOGIN && state.DATI?.id) || null
  return { tableUuid, subcarts: [{ deviceUuid, customerName, customerId }] }
}

/** Goes on with the open cart: at its store, or with the choice between those that it may be filled from. */
export async function currentCartSelforderActionOrStoreList(action?: ActionRecord) {
  if (CartService.getCurrentCartMultiOrderStores().length) return loadCurrentStoreMultiOrderList()
  await leaveViews()
  if (action) await openActionPage(action)
}

/** Where else somebody could meet us. */
export async function changePickupPoint() {
  await NavigationService.closeAll()
  await openPage({
    url: 'selforder_select_pickup_point.html',
    titolo: capitalize(l.pickup_point),
    requestObject: { isChange: true },
  })
}

/** Asked from the checkout, the dishes take its place. */
const leaveViews = async () => NavigationService.getLast() && NavigationService.clearAll()

export async function loadCurrentStoreMultiOrderList() {
  const { cart } = cartRecord
  if (!cart) return
  const asked =
    cart.type === CartType.delivery
      ? zeltoServerGet('out/stores/delivery', { lat: cart.lat, lon: cart.lon, mainStoreId: cart.storeId })
      : zeltoServerGet('out/stores/takeaway')
  try {
    const data = readStores(listsOf(await loadHere(asked)))
    if (data.list.length) {
      await leaveViews()
      await openStoreChoice(data, cart.type, CartService.getCartAddressComponents())
    } else await ialert(l.selforder_no_delivery_available_at_your_address)
  } catch (reason) {
    const failure = reason as ExceptionRecord
    if (Number(failure.status) !== NO_DELIVERY) return handleException(failure)
    const { messageTitle } = Object(failure.data)
    await ialert(failure.message, { title: messageTitle })
    await NavigationService.pop({ doTransition: false, restoreBreadcrumb: true })
  }
}

type Choice = { type: number; address?: OrderAddress; enableFindNearest?: boolean }

export const openStoreSelector = (requestObject: Choice & { stores?: StoreResult[] }) =>
  openPage({ url: 'selforder_select_store.html', titolo: l.select_store, requestObject })

export const openStoreGroupSelector = (requestObject: Choice & { groups?: StoreGroup[]; columns?: number }) =>
  openPage({ url: 'selforder_select_store_group.html', titolo: l.select_store, requestObject })

/** Lets the customer choose between several stores, or groups of them. */
export function openStoreChoice(answer: StoreList, type: number, address?: OrderAddress, enableFindNearest?: boolean) {
  const { list, enableStoreGroupsInSelforder, selforderStoreGroupsColumnNumber: columns } = answer
  const choice = { type, address, enableFindNearest }
  return enableStoreGroupsInSelforder
    ? openStoreGroupSelector({ ...choice, groups: list, columns })
    : openStoreSelector({ ...choice, stores: list })
}
