/*
 * Lists the stores and, with a connection, shows them on a map. Once the page is shown, each store
 * and the customer's own position are looked up side by side, and `markers` grows as the answers
 * arrive. With fewer than two stores the page draws nothing and hands over to the page of the
 * single store.
 */
import {
  apri,
  controlla_connessione,
  daIndirizzo_aCoordinate,
  getCurrentPosition,
  humanDistance,
  ITALY,
  ialert,
  isOn,
  kept,
  l,
  locatorStores,
  type MapMarker,
  Markup,
  type Negozio,
  nearestFirst,
  Page,
  Pulsante,
  StreetMap,
  state,
  storeAddress,
  storeTown,
  toPoint,
  ZeltoPersonMarker,
} from 'app'

const addressOf = ({ id }: Pick<Negozio, 'id'>) => `dove_siamo_dettagli.html?negozioselezionato=${id}`

/** The shop's stores, on a map and as a list. */
export default class DoveSiamo extends Page {
  /** Back from a store, the list is as it was. */
  list = kept('list', () => ({ stores: locatorStores(), byDistance: false }))
  online = controlla_connessione()
  markers: MapMarker[] = []

  override onShown() {
    // Without any store the empty id stands in, and the page of the store then finds nothing to
    // show.
    const [only = { id: '' }, ...others] = this.list.stores
    if (!others.length)
      return apri(addressOf(only), state.ultimo_titolo, { salva_cronologia: 'no', transition_direction: 'no' })
    if (!this.online) return
    for (const store of this.list.stores) void this.markStore(store)
    void this.markUser()
  }

  /** A store that nobody finds has no marker. */
  async markStore(store: Negozio) {
    // The address is looked up only if the store's coordinates give no point. A failed lookup
    // counts as an empty answer, so one store cannot stop the others.
    const place =
      toPoint(store.gps_coordinate) ??
      toPoint(await this.live(daIndirizzo_aCoordinate(storeAddress(store)).catch(() => '')))
    // The array is read after the wait, not before, so lookups that end in any order keep each
    // other's markers.
    if (place) this.markers = [...this.markers, { ...place, name: store.nome }]
  }

  async markUser() {
    // A refused or failed position only leaves out this marker. The button for the nearest stores
    // does tell the customer.
    const position = await this.live(getCurrentPosition().catch(() => undefined))
    if (!position) return
    const { latitude: lat, longitude: lon } = position.coords
    this.markers = [...this.markers, { lat, lon, name: l.sei_qui, icon: ZeltoPersonMarker() }]
  }

  async mostra_negozi_piu_vicini_click() {
    const position = await this.live(getCurrentPosition().catch(() => undefined))
    if (!position) return ialert('Attivare il GPS e concedere il permesso di utilizzarlo per proseguire.')
    const stores = nearestFirst(this.list.stores, store => store.gps_coordinate, position)
    // Changes the kept object in place, so that the new order outlives this visit. `byDistance`
    // also takes the button away.
    Object.assign(this.list, { stores, byDistance: true })
  }

  content() {
    if (this.list.stores.length < 2) return
    const offersNearest = this.online && !this.list.byDistance && isOn('enableFindNearestStore')
    return [
      this.online && (
        <div id="map-canvas_1" class="store-map">
          <StreetMap center={ITALY} zoom={5} markers={this.markers} pad={0.5} />
        </div>
      ),
      offersNearest && (
        <Pulsante class="nearest-store" azione={this.mostra_negozi_piu_vicini_click}>
          <Markup tag="span" text={state.GRUPPO?.mess_mostra_negozi_vicini || l.find_nearest} />
        </Pulsante>
      ),
      <ul class="store-list scheda">{this.list.stores.map(this.row)}</ul>,
    ]
  }

  row(store: Negozio) {
    // A missing distance counts as 0, and for 0 none is shown.
    const { nome, distanza = 0, indirizzo, telefono } = store
    return (
      <li key={store.id}>
        <button type="button" onClick={() => apri(addressOf(store), nome)}>
          <span>
            <strong class="titoli">{nome}</strong>{' '}
            {this.list.byDistance && distanza > 0 && <small>({humanDistance(distanza)})</small>}
            <span>{indirizzo}</span>
            <span>{storeTown(store)}</span>
            <span>{telefono}</span>
          </span>
          <i class="fa fa-angle-right" />
        </button>
      </li>
    )
  }
}
