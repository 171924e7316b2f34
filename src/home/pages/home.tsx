import {
  apri,
  type CentralButton,
  centralButtons,
  columns,
  emit,
  haveToOpenDeepLinkOnWebPlatform,
  homeLogo,
  homeTiles,
  ialert,
  inizializza_notifiche,
  isInstalledTotemModeEnabled,
  isMetro,
  isOn,
  isTotemModeEnabled,
  isWeb,
  keepSliderRoom,
  type LinkRecord,
  l,
  logoBox,
  mustEnterPin,
  mustRenewConsents,
  mustSignIn,
  NotificationBadge,
  offlineContent,
  openDeepLinkOnWebPlatform,
  option,
  Page,
  readSlider,
  redirect,
  removeSplash,
  reportLoaded,
  run,
  scrollToTop,
  sendAdvertisingId,
  sliderOf,
  sliderRoom,
  state,
  tilePicture,
  tileSize,
  url2Area,
} from 'app'
import type { VNodeChild } from 'vue'

type Draw = () => VNodeChild

/** By then the slider is as high as it will be. */
const SETTLED_MS = 1_000

const LABEL_SIDE: Record<string, string> = { 2: 'centre', 3: 'right' }

const badgeOf = (url?: string) => url?.includes('notifiche.html') && <NotificationBadge />

const background = ({ img, colore }: LinkRecord, metro?: boolean) => ({
  backgroundColor: colore,
  backgroundImage: img && `url(${JSON.stringify(tilePicture(img, metro))})`,
})

/** The shop's main screen. Every opening draws it afresh and checks first whether another screen has to come instead. */
export default class Home extends Page {
  revealed = false
  /** What stands at the top; the logo until it has come. */
  slider?: Draw
  private coming?: Promise<Draw | undefined>

  override onShown() {
    if (isInstalledTotemModeEnabled()) {
      reportLoaded()
      void removeSplash()
      return void run({ do: 'kiosk' })
    }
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
    if (this.revealed) void this.showSlider(readSlider()).then(() => this.after(SETTLED_MS, keepSliderRoom))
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

  /** What was asked for last counts, whatever comes last. */
  async showSlider(coming: Promise<Draw | undefined>) {
    this.coming = coming
    const slider = await this.live(coming)
    if (this.coming === coming) this.slider = slider
  }

  /** The products on offer take the place of what the shop shows at the top. */
  async showOffers() {
    void scrollToTop(1_000)
    this.slider = undefined
    const offers = sliderOf('offerte_prodotti')
    try {
      await this.load(this.showSlider(offers))
    } catch {
      // Another tap has asked again.
      if (this.coming !== offers) return
      await this.showSlider(readSlider([offlineContent()]))
      this.after(200, () => ialert(state.GRUPPO?.mess_offerte_esaurite || l.nothing_here))
    }
  }

  open(tile: LinkRecord) {
    return tile.url === 'offerte_prodotti.html' && !tile.url_ext ? this.showOffers() : run(url2Area(tile))
  }

  content() {
    const isBlocked = isOn('blocca_slider')
    const room = sliderRoom()
    return (
      <div id="home_container" class={{ metro: isMetro(), blocked: isBlocked }} hidden={!this.revealed}>
        {isBlocked && this.revealed && <style>{'#banner_br { display: none }'}</style>}
        <div id="home_fixed_block" class={{ expecting: room }} style={{ minHeight: `${room}px` }}>
          {this.slider?.() ?? logoBox(homeLogo())}
        </div>
        <div id="articoli_home_wrapper">
          <div id="pulsanti_centrali">{centralButtons().map(row => this.buttonRow(row))}</div>
          {isMetro() ? this.grid() : this.list()}
        </div>
      </div>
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
            onClick={() => this.open(button)}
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
            onClick={() => this.open({ ...tile, descrizione: tile.descrizione?.toUpperCase() })}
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
            onClick={() => this.open(tile)}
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
