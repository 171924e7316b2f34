import { CardIntro, Page, ScanCard } from 'app'

/** For tiles and links of shops whose customers sign in with the QR code of their card alone. */
export default class LoginSoloConCard extends Page {
  content() {
    return (
      <div class="sign-in">
        <CardIntro rule={false} />
        <ScanCard text="Leggi QRcode" />
      </div>
    )
  }
}
