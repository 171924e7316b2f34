/*
 * Lets the customer choose among stores handed over by the page before. The list may first be
 * narrowed to the stores of a cart that spans several, and can be sorted by distance.
 * `selectStore` then either returns to the dishes of a cart that still fits or begins anew with
 * the chosen store. The kind of order and the address come with the request and are passed on
 * unchanged.
 */
import {
  apri_briciola,
  CartService,
  CartType,
  cartRecord,
  convertDateToEnglishDate,
  type ExceptionRecord,
  findNearest,
  getComposedString,
  handleException,
  handleSelforderAction,
  humanDistance,
  isOn,
  l,
  NearestButton,
  nocache,
  type OrderAddress,
  oneAtATime,
  openActionPage,
  option,
  Page,
  type Placed,
  type StoreResult,
  sameId,
} from 'app'

type Handed = { stores: StoreResult[]; type: number; address?: OrderAddress; enableFindNearest?: boolean }
type Listed = Placed<StoreResult>

/** The stores at which an order can begin. */
export default class SelfOrderSelectStore extends Page<never, Handed> {
  // Another kind of order is another cart.
  private others = cartRecord.cart?.type === this.requestObject.type ? CartService.getCurrentCartMultiOrderStores() : []
  /**
   * Must stay below `others`: fields are initialised in written order, and the method called here
   * reads it.
   */
  stores: Listed[] = this.handleCurrentCartStores()
  /**
   * Shared by all the cards, so that taps on different stores go through the same guard.
   */
  private choosing = oneAtATime()
  enableFindNearest = !!this.requestObject.enableFindNearest && isOn('enableFindNearestStore')

  override onShown() {
    // With a distance limit the sorting is not left to the button but starts on its own.
    if (this.enableFindNearest && option('hasTakeAwayDistanceLimit')) return this.findNearest()
  }

  /** A cart that takes the dishes of several stores leaves only those. */
  private handleCurrentCartStores(): Listed[] {
    const { stores = [] } = this.requestObject
    if (!this.others.length) return stores
    const ids = [cartRecord.cart?.storeId, ...this.others.map(({ id }) => id)]
    // The cart's own store comes first, then the others in their order. A store that was not
    // handed over is skipped: ids 7, 3 and 9 with only 3 and 7 in the list give 7, 3.
    return ids.flatMap(id => stores.find(store => sameId(store.id, id)) ?? [])
  }

  async findNearest() {
    const sorted = await findNearest(this, this.stores, ({ coordinateGps }) => coordinateGps, {
      enablePickCoordinatesFromMap: false,
    })
    // Without a result the page is left, and the list is not replaced.
    if (!sorted) return apri_briciola()
    this.stores = sorted
    this.enableFindNearest = false
  }

  /** Today from when on, tomorrow both, later the day. */
  getFormattedTimeslotDate(label?: string) {
    // 19 is the length of "2027-01-01 19:30:00". Any other text, or none, is returned as it came.
    if (label?.length !== 19) return label
    const [day, time] = [label.slice(0, 10), label.slice(11, 16)]
    const tomorrow = new Date()
    // `setDate` carries over the end of a month, so 31 January becomes 1 February.
    tomorrow.setDate(tomorrow.getDate() + 1)
    if (day === convertDateToEnglishDate(new Date())) return getComposedString(l.today_from, time)
    if (day === convertDateToEnglishDate(tomorrow)) return getComposedString(l.tomorrow_at, time)
    // Day before month: "2027-03-05 19:30:00" gives "05/03", without the time.
    return `${day.slice(8)}/${day.slice(5, 7)}`
  }

  private async selectStore(listed: Listed) {
    const isMultiOrderMode = this.others.length > 0
    const store = { ...listed, isMultiOrderMode }
    const { cart } = cartRecord
    const isCartsOwn = !!cart && sameId(cart.storeId, store.id)
    // Another store of the same multi-store cart. Only then are its id and name passed on below;
    // in other cases the setter is called without arguments, so an earlier choice is not repeated.
    const isAnother = isMultiOrderMode && !!cart && !isCartsOwn
    CartService.setCurrentMultiOrderStoreId(...(isAnother ? ([store.id, store.nome] as const) : []))
    const { type = CartType.counter, address } = this.requestObject
    // A delivery with an address never counts as the same, even at the cart's own store, because
    // the address may be a new one.
    const isSame = type !== CartType.delivery || !address
    const isKept = isCartsOwn && cart.type === type && isSame
    // A cart of the same store and kind is simply reopened. Without a store action, even a fitting
    // cart takes the longer way below.
    if (isKept && store.selforderAction) return openActionPage(store.selforderAction)
    try {
      await handleSelforderAction(store, type, address)
    } catch (failure) {
      // The failure is shown and not thrown again, so she stays on the list and can choose another
      // store.
      void handleException(failure as ExceptionRecord)
    }
  }

  content() {
    // Hidden stores are dropped only here, so sorting and the choice by cart still work on the
    // whole list.
    const shown = this.stores.filter(({ hidden }) => !hidden)
    return (
      <div class="order-stores">
        {this.enableFindNearest && <NearestButton azione={this.findNearest} />}
        {!shown.length && <p class="nothing titoli">{l.selforder_no_take_away_store_available}</p>}
        {shown.map(this.card)}
      </div>
    )
  }

  private card(store: Listed) {
    const { nome, image, showAsBlackedOut, distanza = 0, nextAvailableSlotLabel, isOpenForSelforder } = store
    const { indirizzo, citta } = store
    // Undefined without a label, and the line with the clock is then left out.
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
          {distanza > 0 && (
            <small>
              <i class="fa fa-location-arrow" /> {humanDistance(distanza)}
            </small>
          )}
        </span>
      </button>
    )
  }
}
