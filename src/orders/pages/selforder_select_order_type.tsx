import {
  apri_briciola,
  CART_TYPE,
  CartService,
  capitalize,
  cartRecord,
  currentCartSelforderActionOrStoreList,
  type ExceptionRecord,
  exception,
  forget,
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
  /** In minutes. */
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

/** Where every order begins: how does the customer want it? */
export default class SelectOrderType extends Page {
  settings: Settings | null = null

  override async onShown() {
    // After a start without a network it is not known yet whether there is something in it.
    await this.load(CartService.getUpdatedCart().catch(console.warn))
    if (!cartRecord.cart?.items?.length) return this.openEnabledSection()
    const buttons = [l.selforder_yes_continue, l.selforder_no_restart]
    const goesOn = iconfirmPromise(l.selforder_restart_order_or_continue, l.selforder_cart_open, buttons)
    if (await this.live(goesOn)) {
      const action = cartRecord.checkout?.options.storeSelforderAction
      await this.leadOn(() => currentCartSelforderActionOrStoreList(action))
      return apri_briciola()
    }
    CartService.resetCart()
    return this.openEnabledSection()
  }

  /** Back skips this page once another stands in its place. What comes after this runs only if none does. */
  private async leadOn(open: () => Promise<unknown>) {
    const own = state.CRONOLOGIA.at(-1)
    const opened = open().then(() => {
      if (own && state.CRONOLOGIA.at(-1) !== own) forget(own)
    })
    await this.live(opened)
  }

  private async openEnabledSection() {
    resetAllergenFilters()
    let settings: Settings
    try {
      settings = (await this.load(zeltoServerGet<Settings>('out/selforder/settings'))).data
      if (!settings) throw exception()
    } catch (failure) {
      await this.live(handleException(failure as ExceptionRecord))
      return apri_briciola()
    }
    const { store, overrideZeltoServerUrl } = settings
    if (store?.errorMessage) {
      await this.live(ialert(store.errorMessage, { title: store.errorMessageTitle }))
      if (store.allowCustomerToSeeCatalog === false) return apri_briciola()
    }
    handleCanaryOverride(overrideZeltoServerUrl)
    const kinds = (['enableDelivery', ...(Object.keys(STORES) as StoreKind[])] as const).filter(kind => settings[kind])
    if (!kinds.length) {
      await apri_briciola()
      return ialert(l.selforder_delivery_and_take_away_are_disabled)
    }
    const [only, other] = kinds
    if (other) this.settings = settings
    else if (only === 'enableDelivery') await this.openDelivery()
    else {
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

  private async openStores(kind: StoreKind) {
    const { service, type, nothing, ...more } = STORES[kind]
    try {
      const asked = zeltoServerGet<StoreList>(`out/stores/${service}`)
      // A tapped button shows a loader of its own.
      const { data } = await (this.settings ? this.live(asked) : this.load(asked))
      const { list, enableStoreGroupsInSelforder } = data
      if (!list?.length) throw exception(list ? nothing() : l.servizio_non_disponibile)
      const isChoice = list.length > 1 || enableStoreGroupsInSelforder || option('alwaysShowStoreList')
      await this.leadOn(() =>
        isChoice
          ? openStoreChoice(data, type, undefined, 'byDistance' in more)
          : whileBlocked(handleSelforderAction(list[0], type)),
      )
    } catch (reason) {
      await this.live(handleException(reason as ExceptionRecord))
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
            tellsWait && !!nextDeliveryTimeslot && minimumDeliveryWaitingTime,
          )}
        {!!settings.enablePickupPoints &&
          this.button('pickupPointsButton', 'map-marker', l.pickup_point, this.openPickupPoints)}
        {!!settings.enableTakeAway &&
          this.button(
            'takeAwayButton',
            'shopping-bag',
            l.selforder_take_away,
            () => this.openStores('enableTakeAway'),
            tellsWait && !!nextTakeAwayTimeslot && minimumTakeAwayWaitingTime,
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
