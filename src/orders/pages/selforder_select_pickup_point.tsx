/*
 * Offers the pickup points as a list and turns the chosen one into a delivery address. `onShown`
 * loads the points, and `findNearest` may sort them, at once where a distance limit applies or
 * else when the button is tapped. The choice is handed to the delivery address page, which looks
 * for the stores.
 */
import {
  addressFields,
  apri_briciola,
  copyAddressParams,
  findNearest,
  humanDistance,
  id,
  isOn,
  type Known,
  l,
  list,
  listsOf,
  Markup,
  NearestButton,
  openPage,
  option,
  Page,
  type Placed,
  record,
  text,
  words,
  zeltoServerGet,
} from 'app'

const readPoints = record({
  list: list(record({ ...addressFields, id, name: words, city: words, pickupPointMessage: text })),
})
type Zone = Placed<Known<typeof readPoints>['list'][number]>

/** Where somebody who lives too far away, or is on her way, can meet us. */
export default class SelfOrderSelectPickupPoint extends Page<never, { isChange?: boolean }> {
  /**
   * Null while loading; an empty list shows the message that there is no point.
   */
  zones: Zone[] | null = null
  enableFindNearest = isOn('enableFindNearestStore')

  override async onShown() {
    this.zones = readPoints(listsOf(await this.load(zeltoServerGet('out/selforder/pickup-points')))).list
    if (this.enableFindNearest && option('hasTakeAwayDistanceLimit')) await this.findNearest()
  }

  async findNearest() {
    // A point lacking either coordinate gets no place. The others become text such as "45.1,9.2".
    const place = ({ lat, lon }: Zone) => (lat && lon ? `${lat},${lon}` : undefined)
    const sorted = await findNearest(this, this.zones ?? [], place)
    // Without a result the page is left. An empty list is still a result and stays.
    if (!sorted) return apri_briciola()
    this.zones = sorted
    // Once sorted, the button has done its work and disappears.
    this.enableFindNearest = false
  }

  /** The order becomes a delivery to the point. */
  private selectZone(zone: Zone) {
    const { id, ...place } = zone
    // The id is set as the forced zone after the copying, so no copied field can replace it.
    // `isPickupPoint` and `isChange` travel beside the address, not in it.
    const address = { ...copyAddressParams(undefined, { ...place, id }), forcedDeliveryZone: id }
    return openPage({
      url: 'selforder_select_delivery_address.html',
      requestObject: { address, isPickupPoint: true, isChange: this.requestObject.isChange },
    })
  }

  content() {
    if (!this.zones) return undefined
    // Hidden points stay in `zones` and are dropped only when drawing, so the message also appears
    // if all are hidden.
    const shown = this.zones.filter(({ hidden }) => !hidden)
    return (
      <div class="order-stores">
        {this.enableFindNearest && <NearestButton azione={this.findNearest} />}
        {!shown.length && <p class="nothing titoli">{l.no_pickup_point_available}</p>}
        {shown.map(zone => {
          // A point without a known distance counts as 0 and shows none.
          const { id, name, road, houseNumber, city, pickupPointMessage, distanza = 0 } = zone
          return (
            <button type="button" key={id} class="order-store scheda" onClick={() => this.selectZone(zone)}>
              <span class="store-text">
                <b>{name}</b>
                {distanza > 0 && (
                  <span>
                    <i class="fa fa-location-arrow" /> {humanDistance(distanza)}
                  </span>
                )}
                <small>{[[road, houseNumber].filter(Boolean).join(', '), city].filter(Boolean).join(' - ')}</small>
                <Markup tag="small" text={pickupPointMessage} />
              </span>
            </button>
          )
        })}
      </div>
    )
  }
}
