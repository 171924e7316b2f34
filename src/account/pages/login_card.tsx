/*
 * Offers two ways to sign in with a card: a scanner, and a form whose number and password go to
 * login_card. The shop's pid decides whether the scanner appears and which kind of field takes the
 * number.
 */
import { apri, CardIntro, Form, l, login_card, Page, Pulsante, ScanCard, state, TextField } from 'app'

/** Their cards have letters in their numbers, and no QR code. */
const SHOPS_WITH_LETTERS = ['443', '496']

/** The sign-in with a card: by its QR code, or by its number and a password. */
export default class LoginCard extends Page<'nomsg'> {
  ncard = ''
  password = ''

  send() {
    const { ncard, password } = this
    return login_card({ ncard, password })
  }

  askForHelp() {
    // The number typed so far goes along to the help page, even if it is still empty.
    const requestObject = { card: this.ncard }
    return apri('password_dimenticata.html?recupera_tipo=card', 'Password', { requestObject })
  }

  content() {
    // The list holds strings, so the pid is converted first. Without a group this compares
    // 'undefined', which matches nothing, and the field stays numeric.
    const hasLetters = SHOPS_WITH_LETTERS.includes(String(state.GRUPPO?.pid))
    return (
      <>
        {this.request.nomsg !== '1' && <CardIntro />}
        {!hasLetters && !state.EMULATORE && (
          <div class="sign-in">
            <ScanCard text={l.leggi_qrcode} />
            <p class="or">{l.oppure}</p>
          </div>
        )}
        <Form>
          <TextField
            view={this}
            name="ncard"
            label="N. card"
            kind={hasLetters ? 'text' : 'number'}
            autocomplete="username"
          />
          <TextField view={this} name="password" label="password" kind="password" />
          <Pulsante type="submit" azione={this.send}>
            LOGIN
          </Pulsante>
          <button type="button" class="link" onClick={this.askForHelp}>
            {l.serve_aiuto}
          </button>
        </Form>
      </>
    )
  }
}
