/*
 * Shows the store whose id the address of the page carries: its contact links, a button that opens
 * the navigator, and a map. The map needs `place`, which comes from the store's coordinates or,
 * failing that, from a lookup of its address once the page is shown.
 */
import {
  capitalize,
  controlla_connessione,
  daIndirizzo_aCoordinate,
  hasNavigator,
  l,
  locatorStores,
  Markup,
  Nothing,
  openNavigator,
  Page,
  StreetMap,
  siteAddress,
  state,
  storeAddress,
  storeDestination,
  storeTown,
  toPoint,
} from 'app'

/** One store: where it is, how to reach it, and the way there. */
export default class DoveSiamoDettagli extends Page<'negozioselezionato'> {
  /**
   * The id is compared as text because the request carries it as text. `place` below reads this
   * field, so it must stay first.
   */
  store = locatorStores().find(({ id }) => String(id) === this.request.negozioselezionato)
  online = controlla_connessione()
  place = toPoint(this.store?.gps_coordinate)

  override async onShown() {
    // A lookup is needed only for a known store without usable coordinates, and only with a
    // connection.
    if (!this.store || this.place || !this.online) return
    this.place = toPoint(await this.live(daIndirizzo_aCoordinate(storeAddress(this.store)).catch(() => '')))
  }

  links() {
    const { telefono, cellulare, email, neg_fb, neg_twitter, neg_instagram, neg_youtube, neg_web } = this.store ?? {}
    // Rows of icon, address and value. A row without a value gives no link, so an address such as
    // `tel:undefined` is built but not shown.
    return [
      ['phone', `tel:${telefono || cellulare}`, telefono || cellulare],
      ['envelope', `mailto:${email}`, email],
      ...[
        ['facebook', neg_fb],
        ['twitter', neg_twitter],
        ['instagram', neg_instagram],
        ['youtube', neg_youtube],
        ['globe', neg_web],
      ].map(([icon, site = '']) => [icon, siteAddress(site), site]),
    ].map(
      ([icon, address, value]) =>
        value && (
          <a href={address} aria-label={value}>
            <i class={`fa fa-${icon}`} />
          </a>
        ),
    )
  }

  /**
   * With a connection the map's box stays hidden until there is a place; without one it is
   * visible, marked as offline and empty.
   */
  content() {
    const { store, place } = this
    if (!store) return <Nothing />
    const destination = storeDestination(store)
    const phone = store.telefono || store.cellulare
    return [
      <div class="store-detail">
        <p>
          {store.indirizzo}
          <br />
          {storeTown(store)}
          {phone && [<br />, `tel.: ${phone}`]}
          {store.email && [<br />, store.email]}
        </p>
        <div class="store-links">{this.links()}</div>
        <hr />
        <Markup text={state.GRUPPO?.mess_dove_siamo} />
        <button
          type="button"
          class="pulsante"
          disabled={!this.online || !hasNavigator()}
          onClick={() => openNavigator(destination, `${destination}?q=${destination}`)}
        >
          <i class="fa fa-location-arrow" /> {capitalize(l.portami_qui)}
        </button>
      </div>,
      <div id="map-canvas_x" class={['store-map', { offline: !this.online }]} hidden={this.online && !place}>
        {this.online && place && <StreetMap markers={[{ ...place, name: store.nome }]} />}
      </div>,
    ]
  }
}
