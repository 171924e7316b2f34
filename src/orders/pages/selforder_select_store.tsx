import {
  CartService,
  CartType,
  cartRecord,
  convertDateToEnglishDate,
  type ExceptionRecord,
  getComposedString,
  getCurrentPosition,
  handleException,
  handleSelforderAction,
  humanDistance,
  ialert,
  isOn,
  LatLongDistance,
  l,
  nocache,
  type OrderAddress,
  oneAtATime,
  openActionPage,
  option,
  Page,
  Pulsante,
  type StoreResult,
  sameId,
  toPoint,
} from 'app'

type Handed = { stores: StoreResult[]; type: number; address?: OrderAddress; enableFindNearest?: boolean }
type Listed = StoreResult & { distance?: number; hidden?: boolean }

/** The stores at which an order can begin. */
export default class SelfOrderSelectStore extends Page<never, Handed> {
  private others = CartService.getCurrentCartMultiOrderStores()
  stores: Listed[] = this.handleCurrentCartStores()
  private choosing = oneAtATime()
  enableFindNearest = !!this.requestObject.enableFindNearest && isOn('enableFindNearestStore')

  override onShown() {
    if (this.enableFindNearest && option('hasTakeAwayDistanceLimit')) return this.findNearest()
  }

  /** A cart that takes the dishes of several stores leaves only those. */
  private handleCurrentCartStores(): Listed[] {
    const { stores = [] } = this.requestObject
    if (!this.others.length) return stores
    const ids = [cartRecord.cart?.storeId, ...this.others.map(({ id }) => id)]
    return ids.flatMap(id => stores.find(store => sameId(store.id, id)) ?? [])
  }

  async findNearest() {
    // Nothing is blocked meanwhile: the browser's question may stay without an answer.
    const position = await this.live(getCurrentPosition().catch(() => undefined))
    if (!position) return ialert(l.selforder_cant_retreive_location)
    const { latitude, longitude } = position.coords
    const limit = Number(option('takeAwayDistanceLimit'))
    const located = this.stores.map(store => {
      const place = toPoint(store.coordinateGps)
      const distance = place && LatLongDistance(place.lat, place.lon, latitude, longitude)
      return { ...store, distance, hidden: !!limit && !!distance && distance > limit }
    })
    const far = Number.MAX_VALUE
    this.stores = located.sort((one, other) => (one.distance || far) - (other.distance || far))
    this.enableFindNearest = false
  }

  /** Today from when on, tomorrow both, later the day. */
  getFormattedTimeslotDate(label?: string) {
    if (label?.length !== 19) return label
    const [day, time] = [label.slice(0, 10), label.slice(11, 16)]
    const tomorrow = new Date()
    tomorrow.setDate(tomorrow.getDate() + 1)
    if (day === convertDateToEnglishDate(new Date())) return getComposedString(l.today_from, time)
    if (day === convertDateToEnglishDate(tomorrow)) return getComposedString(l.tomorrow_at, time)
    return `${day.slice(8)}/${day.slice(5, 7)}`
  }

  private async selectStore(listed: Listed) {
    const isMultiOrderMode = this.others.length > 0
    const store = { ...listed, isMultiOrderMode }
    const { cart } = cartRecord
    const isCartsOwn = !!cart && sameId(cart.storeId, store.id)
    CartService.setCurrentMultiOrderStoreId(isMultiOrderMode && cart && !isCartsOwn ? store.id : undefined)
    const { type = CartType.counter, address } = this.requestObject
    const isKept = isCartsOwn && cart.type === type && (type === CartType.delivery || type === CartType.takeAway)
    if (isKept && store.selforderAction) return openActionPage(store.selforderAction)
    try {
      await handleSelforderAction(store, type, address)
    } catch (failure) {
      void handleException(failure as ExceptionRecord)
    }
  }

  content() {
    const shown = this.stores.filter(({ hidden }) => !hidden)
    return (
      <div class="order-stores">
        {this.enableFindNearest && (
          <Pulsante class="secondario" azione={this.findNearest}>
            <i class="fa fa-location-arrow" /> {l.find_nearest}
          </Pulsante>
        )}
        {!shown.length && <p class="nothing titoli">{l.selforder_no_take_away_store_available}</p>}
        {shown.map(this.card)}
      </div>
    )
  }

  private card(store: Listed) {
    const { nome, image, showAsBlackedOut, distance, nextAvailableSlotLabel, isOpenForSelforder } = store
    const { indirizzo, citta } = store
    const slot = this.getFormattedTimeslotDate(nextAvailableSlotLabel)
    return (
      <button
        type="button"
        class="order-store scheda"
        onClick={() => this.choosing.unique_click(() => this.selectStore(store))}
      >
        {image && (
          <span class="store-picture">
            <img src={nocache(image, 1)} alt="" />
            {!!showAsBlackedOut && <span class="blacked-out">{l.selforder_preorder}</span>}
          </span>
        )}
        <span class="store-text">
          <b>{nome}</b>
          {slot && (
            <span>
              <i class="fa fa-clock-o" /> {slot}
            </span>
          )}
          {!isOpenForSelforder && <small class="closed">{l.closed_right_now}</small>}
          {indirizzo && <small>{[indirizzo, citta].filter(Boolean).join(' - ')}</small>}
          {!!distance && (
            <small>
              <i class="fa fa-location-arrow" /> {humanDistance(distance)}
            </small>
          )}
        </span>
      </button>
    )
  }
}
