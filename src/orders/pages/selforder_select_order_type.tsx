/*
 * Starts an order by settling what happens to an open cart and then which kind of order is wanted.
 * `onShown` asks about a cart with dishes, and continues it, leaves it alone or discards it.
 * `openEnabledSection` then loads the settings: a single enabled kind is opened at once, while
 * several are offered as buttons by `content`. The field `settings` joins these paths, since
 * setting it is what makes the buttons appear. Pages that follow are opened through `leadOn`,
 * except for the way back.
 */
import {
  amount,
  apri_briciola,
  CART_TYPE,
  CartService,
  capitalize,
  cartRecord,
  currentCartSelforderActionOrStoreList,
  exception,
  flag,
  getHumanTimeDifference,
  handleCanaryOverride,
  handleException,
  handleSelforderAction,
  handOver,
  ialert,
  iconfirm,
  type Known,
  l,
  listsOf,
  loadPage,
  number,
  openPage,
  openStoreChoice,
  option,
  optional,
  Page,
  Pulsante,
  readStores,
  record,
  recordOf,
  resetAllergenFilters,
  text,
  unlessNo,
  words,
  zeltoServerGet,
} from 'app'

/**
 * Describes the answer that decides which kinds are offered and what waiting time their buttons
 * show. The names of the `enable` flags are also used as keys below, so renaming one here means
 * renaming it there.
 */
const readSettings = record({
  enableDelivery: flag,
  enableTakeAway: flag,
  enablePreorders: flag,
  enableTableOrders: flag,
  enableWishlistOrders: flag,
  enablePickupPoints: flag,
  /** The store that this request belongs to, where there is one. `status` 2 is closed for today. */
  store: optional(
    record({
      errorMessage: text,
      errorMessageTitle: optional(words),
      allowCustomerToSeeCatalog: unlessNo,
      status: number,
    }),
  ),
  overrideZeltoServerUrl: text,
  nextDeliveryTimeslot: Boolean,
  /** In minutes. */
  minimumDeliveryWaitingTime: amount,
  nextTakeAwayTimeslot: Boolean,
  minimumTakeAwayWaitingTime: amount,
})
type Settings = Known<typeof readSettings>

/** Kinds of orders that begin with the choice of a store. */
const STORES = {
  enablePreorders: {
    service: 'preorder',
    type: CART_TYPE.normal,
    nothing: () => 'Nessun negozio disponibile per il preordine',
  },
  enableTakeAway: {
    service: 'takeaway',
    type: CART_TYPE.takeAway,
    // A function, so that `l` is read when the message is needed and not when the module is
    // evaluated.
    nothing: () => l.selforder_no_take_away_store_available,
  },
  enableTableOrders: {
    service: 'table-order',
    type: CART_TYPE.table,
    nothing: () => "Nessun negozio disponibile per l'ordine al tavolo",
  },
  enableWishlistOrders: {
    service: 'wishlist',
    type: CART_TYPE.wishlist,
    nothing: () => 'Nessun negozio disponibile per la wishlist',
  },
} as const
/**
 * These keys are also names of flags in `Settings`, which lets one value look up both the flag and
 * the service.
 */
type StoreKind = keyof typeof STORES

const CLOSED_TODAY = 2

/** Where every order begins: how does the customer want it? */
export default class SelectOrderType extends Page {
  /**
   * Stays null when a single kind is opened directly. `openStores` also reads it to tell a tapped
   * button from that direct start.
   */
  settings: Settings | null = null

  override async onShown() {
    // After a start without a network it is not known yet whether there is something in it.
    await this.load(CartService.getUpdatedCart().catch(console.warn))
    // The update above may have failed, which is only logged; the cart known locally then decides.
    if (!cartRecord.cart?.items.length) return this.openEnabledSection()
    // The order matters: answer 1 below is the first button, to continue.
    const buttons = [l.selforder_yes_continue, l.selforder_no_restart]
    const asked = iconfirm(l.selforder_restart_order_or_continue, { title: l.selforder_cart_open, buttons })
    const { answer, dismissed } = await this.live(asked)
    if (answer === 1) {
      const action = cartRecord.checkout?.options.storeSelforderAction
      // The checkout's store action may be undefined here; it is passed on as it is, next to the
      // fallback that the called function's name promises.
      await this.leadOn(() => currentCartSelforderActionOrStoreList(action))
      return apri_briciola()
    }
    // Who leaves the question has not given the dishes up.
    if (dismissed) return apri_briciola()
    // The first call returns the function that leaves, the second runs it. It is awaited before
    // the reset, so if leaving fails the dishes are not dropped.
    await this.load(CartService.leaveSharedCart()())
    CartService.resetCart()
    return this.openEnabledSection()
  }

  /** What comes after this runs only if no other page has taken the place of this one. */
  private leadOn(open: () => Promise<unknown>) {
    return this.live(handOver(open))
  }

  private async openEnabledSection() {
    // Filters chosen for an earlier order must not carry over into the new one.
    resetAllergenFilters()
    const settings = readSettings(recordOf(await this.load(zeltoServerGet('out/selforder/settings'))))
    const { store, overrideZeltoServerUrl } = settings
    if (store?.errorMessage) {
      await this.live(ialert(store.errorMessage, { title: store.errorMessageTitle }))
      // The message alone does not stop the order. Only an explicit false leads back; otherwise
      // she goes on to the kinds.
      if (store.allowCustomerToSeeCatalog === false) return apri_briciola()
    }
    // Done before any store is asked for, so that the override is known by the time of those
    // requests.
    handleCanaryOverride(overrideZeltoServerUrl)
    // Delivery comes first, then the keys of `STORES` in their written order. With delivery and
    // take-away on, this gives `enableDelivery` and `enableTakeAway`, and the buttons appear; with
    // preorders alone their stores are opened at once. Pickup points are not counted here.
    const kinds = (['enableDelivery', ...(Object.keys(STORES) as StoreKind[])] as const).filter(kind => settings[kind])
    if (!kinds.length) {
      await apri_briciola()
      return ialert(l.selforder_delivery_and_take_away_are_disabled)
    }
    // `other` is undefined when just one kind is on, which is the test for skipping the buttons.
    const [only, other] = kinds
    // In a browser they are on their way while the customer chooses.
    for (const next of ['selforder_select_store.html', 'selforder_catalog.html']) void loadPage(next).catch(() => {})
    if (other) this.settings = settings
    else if (only === 'enableDelivery') await this.openDelivery()
    else {
      // If there is no store this throws, and the step back below is not reached.
      await this.openStores(only)
      // Without a choice there is nothing to stay for.
      await apri_briciola()
    }
  }

  private openDelivery() {
    return this.leadOn(() => openPage({ url: 'selforder_select_delivery_address.html' }))
  }
  private openPickupPoints() {
    return this.leadOn(() => openPage({ url: 'selforder_select_pickup_point.html' }))
  }

  /**
   * Fetches the stores for a kind and opens either the choice or the one store. An empty list
   * throws that kind's message: a button's handler catches it, while on a direct start it passes
   * on to the caller of `onShown`.
   */
  private async openStores(kind: StoreKind) {
    const { service, type, nothing } = STORES[kind]
    const asked = zeltoServerGet(`out/stores/${service}`)
    // A tapped button shows a loader of its own.
    const data = readStores(listsOf(await (this.settings ? this.live(asked) : this.load(asked))))
    const { list, enableStoreGroupsInSelforder } = data
    if (!list.length) throw exception(nothing())
    // A single store is opened without asking, unless groups are enabled or the shop wants its
    // list shown in any case. So one store with both off goes straight to `handleSelforderAction`.
    const isChoice = list.length > 1 || enableStoreGroupsInSelforder || option('alwaysShowStoreList')
    await this.leadOn(() =>
      isChoice
        ? openStoreChoice(data, type, undefined, type === CART_TYPE.takeAway)
        : handleSelforderAction(list[0], type),
    )
  }

  content() {
    const { settings } = this
    if (!settings) return undefined
    const { store, nextDeliveryTimeslot, minimumDeliveryWaitingTime } = settings
    const { nextTakeAwayTimeslot, minimumTakeAwayWaitingTime } = settings
    // A time is given only with a store that is not closed for today and a next slot for this
    // kind. Otherwise the result is undefined and the button has no second line.
    const wait = (slot: boolean, minutes: number) =>
      store && store.status !== CLOSED_TODAY && slot ? `${l.wait}: ${getHumanTimeDifference(minutes)}` : undefined
    const delivery = wait(nextDeliveryTimeslot, minimumDeliveryWaitingTime)
    const takeAway = wait(nextTakeAwayTimeslot, minimumTakeAwayWaitingTime)
    // Returns a handler and does not start anything yet. Failures end in `handleException`, as no
    // caller is left to take them after a tap.
    const stores = (kind: StoreKind) => () => this.openStores(kind).catch(handleException)
    // The order here is the order on the screen. The first element names the flag that must be on
    // for the button to be drawn.
    const buttons: [keyof Settings, id: string, icon: string, label: string, () => unknown, wait?: string][] = [
      ['enablePreorders', 'preorderButton', 'cutlery', l.selforder_store_preorder, stores('enablePreorders')],
      ['enableDelivery', 'deliveryButton', 'motorcycle', l.selforder_delivery, this.openDelivery, delivery],
      ['enablePickupPoints', 'pickupPointsButton', 'map-marker', l.pickup_point, this.openPickupPoints],
      ['enableTakeAway', 'takeAwayButton', 'shopping-bag', l.selforder_take_away, stores('enableTakeAway'), takeAway],
      ['enableWishlistOrders', 'wishListButton', 'heart', l.selforder_wishlist, stores('enableWishlistOrders')],
    ]
    return (
      <div class="order-types">
        {buttons.map(
          ([kind, id, icon, label, azione, wait]) =>
            settings[kind] && (
              <Pulsante key={id} {...{ id }} class="order-type scheda" azione={azione}>
                <i class={`fa fa-${icon}`} />
                <b>{capitalize(label)}</b>
                {wait && <small>{wait}</small>}
              </Pulsante>
            ),
        )}
      </div>
    )
  }
}
