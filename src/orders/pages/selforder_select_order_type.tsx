import {
  apri_briciola,
  CART_TYPE,
  CartService,
  capitalize,
  cartRecord,
  currentCartSelforderActionOrStoreList,
  type ExceptionRecord,
  getHumanTimeDifference,
  handleCanaryOverride,
  handleException,
  handleSelforderAction,
  ialert,
  iconfirmPromise,
  l,
  openPage,
  openStoreChoice,
  option,
  Page,
  Pulsante,
  resetAllergenFilters,
  type StoreList,
  state,
  whileBlocked,
  zeltoServerGet,
} from 'app'

type Flag = boolean | number
type Settings = {
  enableDelivery?: Flag
  enableTakeAway?: Flag
  enablePreorders?: Flag
  enableTableOrders?: Flag
  enableWishlistOrders?: Flag
  enablePickupPoints?: Flag
  /** The store that this request belongs to, where there is one. `status` 2 is closed for today. */
  store?: { errorMessage?: string; errorMessageTitle?: string; allowCustomerToSeeCatalog?: boolean; status?: number }
  overrideZeltoServerUrl?: string
  nextDeliveryTimeslot?: unknown
  minimumDeliveryWaitingTime?: number
  nextTakeAwayTimeslot?: unknown
  minimumTakeAwayWaitingTime?: number
}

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
    nothing: () => l.selforder_no_take_away_store_available,
    byDistance: true,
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
type StoreKind = keyof typeof STORES

const CLOSED_TODAY = 2
const SERVER_FAILED = 500

/** Where every order begins: how does the customer want it? */
export default class SelectOrderType extends Page {
  settings: Settings | null = null
  /** This page's place in the history, which whatever comes next takes over. */
  private entry = state.CRONOLOGIA.at(-1)

  override async onShown() {
    if (!cartRecord.cart?.items?.length) return this.openEnabledSection()
    const buttons = [l.selforder_yes_continue, l.selforder_no_restart]
    const goesOn = iconfirmPromise(l.selforder_restart_order_or_continue, l.selforder_cart_open, buttons)
    if (await this.live(goesOn)) {
      this.leaveHistory()
      return currentCartSelforderActionOrStoreList(cartRecord.checkout?.options.storeSelforderAction)
    }
    CartService.resetCart()
    return this.openEnabledSection()
  }

  /** Back skips this page once it has led on. */
  private leaveHistory() {
    if (state.CRONOLOGIA.length > 1 && state.CRONOLOGIA.at(-1) === this.entry) state.CRONOLOGIA.pop()
  }

  private async openEnabledSection() {
    resetAllergenFilters()
    let settings: Settings
    try {
      settings = (await this.load(zeltoServerGet<Settings>('out/selforder/settings'))).data
    } catch (reason) {
      const failure = reason as ExceptionRecord
      await handleException(failure)
      if (failure.status === 0 || failure.httpStatus === SERVER_FAILED) await apri_briciola()
      return
    }
    const { store, overrideZeltoServerUrl } = settings
    if (store?.errorMessage) {
      await this.live(ialert(store.errorMessage, { title: store.errorMessageTitle }))
      if (store.allowCustomerToSeeCatalog === false) return apri_briciola()
    }
    handleCanaryOverride(overrideZeltoServerUrl)
    await this.show(settings)
  }

  private async show(settings: Settings) {
    const kinds = (['enableDelivery', ...(Object.keys(STORES) as StoreKind[])] as const).filter(kind => settings[kind])
    if (!kinds.length || (kinds.length > 1 && kinds.every(kind => kind === 'enableTableOrders'))) {
      await apri_briciola()
      return ialert(l.selforder_delivery_and_take_away_are_disabled)
    }
    const [only, other] = kinds
    if (other) this.settings = settings
    else if (only === 'enableDelivery') await this.openDelivery()
    else await this.openStores(only)
  }

  private openDelivery() {
    this.leaveHistory()
    return openPage({ url: 'selforder_select_delivery_address.html' })
  }
  private openPickupPoints() {
    this.leaveHistory()
    return openPage({ url: 'selforder_select_pickup_point.html' })
  }

  private async openStores(kind: StoreKind) {
    const { service, type, nothing, ...more } = STORES[kind]
    try {
      const { data } = await this.live(whileBlocked(zeltoServerGet<StoreList>(`out/stores/${service}`)))
      const { list = [], enableStoreGroupsInSelforder } = data
      if (!list.length) return void ialert(nothing())
      this.leaveHistory()
      if (list.length > 1 || enableStoreGroupsInSelforder || option('alwaysShowStoreList'))
        await openStoreChoice(data, type, undefined, 'byDistance' in more)
      else await handleSelforderAction(list[0], type)
    } catch (failure) {
      void handleException(failure as ExceptionRecord)
    }
  }

  content() {
    const { settings } = this
    if (!settings) return undefined
    const { store, nextDeliveryTimeslot, minimumDeliveryWaitingTime } = settings
    const { nextTakeAwayTimeslot, minimumTakeAwayWaitingTime } = settings
    const tellsWait = !!store && store.status !== CLOSED_TODAY
    return (
      <div class="order-types">
        {!!settings.enablePreorders &&
          this.button('preorderButton', 'cutlery', l.selforder_store_preorder, () =>
            this.openStores('enablePreorders'),
          )}
        {!!settings.enableDelivery &&
          this.button(
            'deliveryButton',
            'motorcycle',
            l.selforder_delivery,
            this.openDelivery,
            tellsWait && nextDeliveryTimeslot !== undefined && minimumDeliveryWaitingTime,
          )}
        {!!settings.enablePickupPoints &&
          this.button('pickupPointsButton', 'map-marker', l.pickup_point, this.openPickupPoints)}
        {!!settings.enableTakeAway &&
          this.button(
            'takeAwayButton',
            'shopping-bag',
            l.selforder_take_away,
            () => this.openStores('enableTakeAway'),
            tellsWait && nextTakeAwayTimeslot !== undefined && minimumTakeAwayWaitingTime,
          )}
        {!!settings.enableWishlistOrders &&
          this.button('wishListButton', 'heart', l.selforder_wishlist, () => this.openStores('enableWishlistOrders'))}
      </div>
    )
  }

  private button(id: string, icon: string, label: string, azione: () => unknown, minutes?: number | false) {
    return (
      <Pulsante {...{ id }} class="order-type scheda" azione={azione}>
        <i class={`fa fa-${icon}`} />
        <b>{capitalize(label)}</b>
        {typeof minutes === 'number' && (
          <small>
            {l.wait}: {getHumanTimeDifference(minutes)}
          </small>
        )}
      </Pulsante>
    )
  }
}
