/*
 * Fills the logo's box with a carousel of three panels: logo, barcode and QR code. The panels are
 * functions, so each reads the card and the sizes when it is drawn.
 */
import { cardLink } from '../customer/cardLink'
import { state } from '../kernel/state'
import { CardBarcode, QrCode } from '../widgets/cardCodes'
import { Carousel } from '../widgets/carousel'
import { homeLogo, logoBox, logoHeight } from './logo'

const barcode = () => (
  <div class="card-slide">
    <CardBarcode height={logoHeight()} />
    <span>Hai dimenticato la card?</span>
    <span>Mostra questo codice alla cassa!</span>
  </div>
)

/**
 * 50 pixels less than the box: 220.5 becomes 170.5 on a wide screen.
 */
const qrCode = () => (
  <div class="card-slide">
    <QrCode text={cardLink(state.DATI?.codice_chiaro, state.DATI?.pin)} size={logoHeight() - 50} bare />
  </div>
)

const SLIDES = [homeLogo, barcode, qrCode]

/** The shop's logo, and beside it what a till reads of the customer's card. */
export const cardSlides = () =>
  logoBox(<Carousel count={SLIDES.length} panel={index => SLIDES[index]()} slideMs={200} lazy />)
