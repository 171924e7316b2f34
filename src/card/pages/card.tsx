/*
 * Draws the card page: a carousel with the card's picture, its barcode and its QR code, then the
 * balances, the latest movement and a wallet button. When the page is shown, a provisional card
 * leads away to the request page. Otherwise the picture is fetched on its own, while the
 * customer's data is brought up to date and the movements are loaded after it. What arrives is put
 * into fields, and content() draws from those whatever is there so far.
 */
import {
  apri,
  apri_ext,
  CardBarcode,
  Carousel,
  CustomerSummary,
  cardLink,
  controlla_connessione,
  device_platform,
  getInnerW,
  isForCustomer,
  isOn,
  kept,
  keptCardPicture,
  l,
  loadTransactions,
  logo_path,
  Markup,
  type Movement,
  MovementRow,
  movementKind,
  nocache,
  option,
  Page,
  QrCode,
  redirect,
  state,
  updateCustomerDataIfPossible,
  zeltoServerBaseUrl,
} from 'app'

/**
 * In CSS pixels. A wider window still gets a card of 350, so it is never higher than 350 * 0.63 =
 * 220.5.
 */
const WIDEST = 350
const RATIO = 0.63
/** Around the codes, above them and below. */
const EDGE = 25

/**
 * Keyed by what device_platform() returns. `name` becomes a part of the pass's path, so it has to
 * be what the server knows there.
 */
const WALLETS = {
  Android: { name: 'android', picture: 'images/Add_to_Google_Wallet.svg', alt: 'Google Wallet' },
  iOS: { name: 'apple', picture: 'images/Add_to_Apple_Wallet.svg', alt: 'Apple Wallet' },
}

/** The signed-in customer's card, as she holds it out at the counter. */
export default class Card extends Page {
  picture = ''
  /** Who comes back from her movements finds the code that she had on screen. */
  shown = kept('shown', () => ({ index: 0 }))
  /** None until they have come, or when they cannot. */
  movements?: Movement[]
  /**
   * Tells waiting from failing, since `movements` is undefined in both cases.
   */
  isLoading = true

  /**
   * Worked out once, when the page is made. A code such as `temp123` gives true; no customer data
   * or no code gives false.
   */
  readonly isProvisional = !!state.DATI?.codice_chiaro?.startsWith('temp')

  override async onShown() {
    if (!isForCustomer()) return
    if (this.isProvisional) return this.askForCard()
    // Not awaited, so a slow picture does not hold up the balances and movements.
    void this.showPicture()
    // Her card is hers without a network too: it stands there already, with the balances known last.
    await this.live(updateCustomerDataIfPossible(true).catch(() => {}))
    // A failure becomes undefined here, which leaves out the last movement and the wallet button
    // but still lets the preloader go.
    this.movements = await this.live(loadTransactions().catch(() => undefined))
    this.isLoading = false
  }

  /** She may have paid with it meanwhile. */
  override customOnResumeHandler() {
    void this.refresh()
  }

  askForCard() {
    const tipo = option('richiedi_card_tipo') || 'autorizzazione'
    return redirect(`richiedi_card.html?richiedi_card_tipo=${tipo}`, l.richiedi_card)
  }

  /** The copy on the device is there at once; that of the server takes its place when it has come. */
  async showPicture() {
    const address = nocache(state.DATI?.tipo_card_grafica || '', 1)
    // Within this method the name hides the imported `kept`.
    const kept = await this.live(keptCardPicture())
    const isOnline = controlla_connessione()
    this.picture = kept || (isOnline && address) || logo_path()
    // Without a kept copy the line above has already settled on the server's picture or the logo,
    // and there is nothing to replace.
    if (!kept || !address || !isOnline) return
    // Loaded outside the page first. decode() rejects when the image cannot be had, and the kept
    // copy then simply stays instead of giving way to a broken picture.
    const image = Object.assign(new Image(), { src: address })
    const hasCome = await this.live(
      image.decode().then(
        () => true,
        () => false,
      ),
    )
    if (hasCome) this.picture = address
  }

  content() {
    if (!state.LOGIN || this.isProvisional) return
    return (
      <div class="card-page">
        {this.slider()}
        <div id="saldi_home">
          <CustomerSummary />
        </div>
        {this.isLoading && (
          <div class="last-movement-wait">
            <div class="preloader" />
          </div>
        )}
        {this.movements && this.lastMovement(this.movements)}
        <div id="intestazione_catalogo">
          <Markup text={state.GRUPPO?.mess_utente_card} />
        </div>
        {this.movements && this.walletButton()}
      </div>
    )
  }

  slider() {
    // A window of 300 gives a card of 300 by 189, one of 400 a card of 350 by 220.5.
    const width = Math.min(getInnerW(), WIDEST)
    const height = width * RATIO
    const picture = () => <img class="card-picture" src={this.picture || undefined} alt={state.GRUPPO?.nome_gruppo} />
    const barcode = () => (
      <div class="card-code">
        <CardBarcode height={height} />
      </div>
    )
    // The square leaves EDGE free above and below: a height of 220.5 makes it 170.5.
    const qrCode = () => (
      <div class="card-code">
        <QrCode text={cardLink(state.DATI?.codice_chiaro, state.DATI?.pin)} size={height - 2 * EDGE} bare />
      </div>
    )
    const isHidden = option('hideCardImageInFidelitySection')
    // Without the picture the barcode has index 0 and the last index is 1 instead of 2, which is
    // why tap() is handed the last index.
    const slides = isHidden ? [barcode, qrCode] : [picture, barcode, qrCode]
    return (
      <div
        class="card-slider"
        style={{ '--card-w': `${width}px`, '--card-h': `${height}px` }}
        onClick={event => this.tap(event, slides.length - 1)}
      >
        <Carousel
          count={slides.length}
          panel={index => slides[index]()}
          index={this.shown.index}
          onMoved={index => {
            // A swipe is written back too, so that the next tap counts from the slide in view.
            this.shown.index = index
          }}
          slideMs={200}
        />
      </div>
    )
  }

  /** A finger that taps at the side of a card means the arrow there. */
  tap({ currentTarget, target, clientX }: MouseEvent, last: number) {
    // A click on a button inside the slider belongs to that button and must not move the card as
    // well.
    if ((target as Element).closest('button')) return
    const { left, width } = (currentTarget as Element).getBoundingClientRect()
    // Cuts the slider into fifths. At a width of 350 a tap at 40 gives 0 and goes back, one at 300
    // gives 4 and goes on, and from 70 up to 280 nothing moves.
    const fifth = Math.floor((5 * (clientX - left)) / width)
    const step = fifth === 0 ? -1 : fifth === 4 ? 1 : 0
    this.shown.index = Math.max(0, Math.min(last, this.shown.index + step))
  }

  /**
   * Relies on the newest movement being first in the list. An empty list leaves out heading and
   * row, but the button to all movements stays.
   */
  lastMovement([latest]: Movement[]) {
    return (
      <section class="scheda last-movement">
        {latest && <h3>{l.ultima_transazione}</h3>}
        {latest && (
          <MovementRow
            movement={latest}
            hasPoints={isOn('showTransactionPoints')}
            hasAmount={isOn('showTransactionAmount')}
            currency={`<span>${option(movementKind(latest).group === 'alternative' ? 'valuta_alt_html' : 'valuta_html')}</span>`}
            note={option('showTransactionNotes') ? 'below' : undefined}
          />
        )}
        <button type="button" class="pulsante secondario" onClick={() => apri('transazioni.html', l.movimenti)}>
          {l.elenco_transazioni}
        </button>
      </section>
    )
  }

  walletButton() {
    const wallet = WALLETS[device_platform()]
    // A platform that has no entry in WALLETS gets no button, even where the shop has switched it
    // on.
    if (!option('showAddToWalletButton') || !wallet) return
    const { name, picture, alt } = wallet
    // Encoded, so that a `/` or `&` in the id or token cannot change the shape of the address.
    const id = encodeURIComponent(state.DATI?.id ?? '')
    const token = encodeURIComponent(state.GRUPPO?.zeltoToken ?? '')
    const pass = `${zeltoServerBaseUrl()}/out/wallet/${name}/${id}/get?zeltoToken=${token}`
    return (
      <button type="button" class="add-to-wallet" onClick={() => apri_ext(pass)}>
        <img src={picture} width="200" alt={alt} />
      </button>
    )
  }
}
