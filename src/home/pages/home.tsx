import {
  apri,
  backup_path,
  type CentralButton,
  centralButtons,
  columns,
  emit,
  getInnerW,
  haveToOpenDeepLinkOnWebPlatform,
  homeTiles,
  inizializza_notifiche,
  isMetro,
  isOn,
  isTotemModeEnabled,
  isWeb,
  type LinkRecord,
  mustEnterPin,
  mustRenewConsents,
  mustSignIn,
  NotificationBadge,
  nocache,
  openDeepLinkOnWebPlatform,
  option,
  Page,
  redirect,
  removeSplash,
  reportLoaded,
  run,
  sendAdvertisingId,
  state,
  tilePicture,
  tileSize,
  url2Area,
} from 'app'

const LABEL_SIDE: Record<string, string> = { 2: 'centre', 3: 'right' }

const badgeOf = (url?: string) => url?.includes('notifiche.html') && <NotificationBadge />

const background = ({ img, colore }: LinkRecord, metro?: boolean) => ({
  backgroundColor: colore,
  backgroundImage: img && `url(${JSON.stringify(tilePicture(img, metro))})`,
})

/** The shop's main screen. Every opening draws it afresh and checks first whether another screen has to come instead. */
export default class Home extends Page {
  revealed = false

  override onShown() {
    const stays = this.passGates()
    reportLoaded()
    void sendAdvertisingId()
    const pending = stays ? state.JS_HOME_LOADED : null
    const splashGone = removeSplash()
    if (pending) {
      state.JS_HOME_LOADED = null
      // A page comes in its place, anything else over it.
      this.revealed = pending.do !== 'page'
      void splashGone.then(() => run(pending))
    } else if (stays && isWeb()) {
      // On a desktop the shop greets with a page of its own.
      if (!haveToOpenDeepLinkOnWebPlatform()) void redirect('desktop_home.html')
    } else this.revealed = stays
    void inizializza_notifiche()
    void emit('homeShown')
    if (!isTotemModeEnabled() || (stays && isWeb())) openDeepLinkOnWebPlatform()
  }

  /** Every gate that applies opens its screen; the home stays only when none does. */
  passGates(): boolean {
    let stays = true
    if (mustRenewConsents()) {
      run({ do: 'customerData', consent: true })
      stays = false
    }
    if (mustSignIn()) {
      void apri('login.html', 'login')
      stays = false
    }
    if (mustEnterPin()) {
      void apri('commerciante_controlla_pin.html')
      stays = false
    }
    return stays
  }

  content() {
    return (
      <div id="home_container" class={{ metro: isMetro() }} hidden={!this.revealed}>
        <div id="home_fixed_block">{this.logo()}</div>
        <div id="articoli_home_wrapper">
          <div id="pulsanti_centrali">{centralButtons().map(row => this.buttonRow(row))}</div>
          {isMetro() ? this.grid() : this.list()}
        </div>
      </div>
    )
  }

  logo() {
    const logo = state.GRUPPO?.logo
    const width = Math.min(350, getInnerW())
    return (
      logo && (
        <div id="sliderEventi" style={{ width: `${width}px`, height: `${0.63 * width}px` }}>
          <img src={nocache(backup_path(logo), 1)} alt={state.GRUPPO?.nome_gruppo} />
        </div>
      )
    )
  }

  buttonRow(row: CentralButton[]) {
    return (
      <div class="central-row">
        {row.map(button => (
          <button
            type="button"
            class={['central', option('size_pulsanti_centrale') || 'small']}
            style={background(button, true)}
            aria-label={button.descrizione}
            onClick={() => run(url2Area(button))}
          >
            {isOn('centrali_pulsanti_label') && <span class="label">{button.descrizione}</span>}
            {badgeOf(button.url)}
          </button>
        ))}
      </div>
    )
  }

  label(tile: LinkRecord) {
    return (
      isOn('home_pulsanti_label') && (
        <span class={['label', LABEL_SIDE[option('allinea_testo_pulsanti')]]}>{tile.descrizione}</span>
      )
    )
  }

  grid() {
    const { width, height } = tileSize()
    return (
      <div id="articoli_home" style={{ '--columns': columns(), '--tile-w': `${width}px`, '--tile-h': `${height}px` }}>
        {homeTiles().map(tile => (
          <button
            type="button"
            class="tile"
            style={background(tile)}
            aria-label={tile.descrizione}
            // The page opened by a tile of the grid is titled like the tile, in capitals.
            onClick={() => run(url2Area({ ...tile, descrizione: tile.descrizione?.toUpperCase() }))}
          >
            {this.label(tile)}
            {badgeOf(tile.url)}
          </button>
        ))}
      </div>
    )
  }

  list() {
    const lined = !isOn('stile_classico_ident')
    return (
      <div id="articoli_home" class={lined ? 'lined' : 'plain'}>
        {homeTiles().map(tile => [
          <button
            type="button"
            class={['row', option('size_pulsanti_home') || 'small']}
            style={background(tile)}
            aria-label={tile.descrizione}
            onClick={() => run(url2Area(tile))}
          >
            {this.label(tile)}
            {badgeOf(tile.url)}
          </button>,
          lined && <div class="separator" />,
        ])}
      </div>
    )
  }
}
