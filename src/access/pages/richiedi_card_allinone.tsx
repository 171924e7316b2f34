/*
 * Joins two tabs on one page: the sign-in with a card, and the registration that asks for one.
 * What the page was opened with decides the first tab and the extras of the request form.
 * `requestCard` sends the registration; `heed` deals with refusals and follow-ups, while an
 * account that comes back with its sign-in data is signed in by `requestCard` itself. Shortly
 * after the page is shown, `findPending` looks for an earlier registration that still waits, and a
 * notice over the sign-in then offers to send the mail again.
 */
import {
  CardIntro,
  CardRegistration,
  CardSignIn,
  ConsentFields,
  controlla_connessione,
  Form,
  file_leggi,
  goOn,
  hideSelfOrderCart,
  isMarket,
  l,
  login,
  login_card,
  login_fun,
  Markup,
  nessunServizio,
  PENDING_REGISTRATION,
  Pulsante,
  parseJson,
  readNewAccount,
  registerForCard,
  resendConfirmation,
  SimpleTabs,
  state,
  storedJson,
  webservice,
} from 'app'

/**
 * The tabs count from 1, in the order of the list in `content()`.
 */
const [SIGN_IN, REQUEST] = [1, 2]

/** This shop leads from the sign-in to the request. */
const CODE_SHOP = '467'

const MARKET_NEWSLETTER =
  'accetto la ricezione via mail, telefono, sms di comunicazioni esclusivamente relative all&rsquo;Verdalia ed i suoi Operatori'

type Key =
  | 'nomsg'
  | 'pag'
  | 'tipologia'
  | 'richiedicard'
  | 'redirect_on_register'
  | 'coupon_pendente_da_ottenere'
  | 'coupon_pendente_codice'

/**
 * Gives the sign-in data of a new account, or undefined. `heed` and `requestCard` both go by it,
 * so they agree on which of them handles an answer.
 */
const signsIn = (answer?: string) => readNewAccount(parseJson(answer)).user?.loginInfo

/** Who has a card signs in with it; who has none registers and asks for one. */
export default class RichiediCardAllinone extends CardRegistration<Key> {
  ncard = ''
  password = ''
  /** The address of a registration that still waits for its confirmation. */
  pending = ''
  /** Opened for the request alone, as links in the shop's own content do. */
  readonly isForRequest = !!this.requestObject.isForRequest
  override consenso_privacy = this.isForRequest
  override consenso_newsletter = this.isForRequest
  override consenso_trasferimento = this.isForRequest
  /**
   * Fields are set in their order, and `asksForRequest` reads `isForRequest`, so this one has to
   * stay below it.
   */
  tab = this.asksForRequest() ? REQUEST : SIGN_IN

  override onShown() {
    hideSelfOrderCart()
    this.after(500, this.findPending)
  }

  /**
   * `richiedicard` counts by its mere presence, even when empty, while `amico` needs a value.
   */
  asksForRequest() {
    const { pag, amico, richiedicard } = this.request
    return this.isForRequest || pag === 'richiesta_card' || !!amico || richiedicard !== undefined
  }

  async findPending() {
    if (!controlla_connessione()) return
    // A file that cannot be read counts like one with nothing saved.
    const saved = storedJson<{ registrazione?: string }>(await file_leggi(PENDING_REGISTRATION).catch(() => ''))
    const email = saved?.registrazione
    if (!email) return
    const answer = await this.live(webservice('register_controlla.php', { email }, { quiet: true }))
    if (answer === 'non_confermato') this.pending = email
  }

  sendAgain() {
    const fields = { email: this.pending }
    return resendConfirmation({ service: 'register_reinvia.php', fields, done: l.istruzioni_completa_reg })
  }

  signIn() {
    return login_card({ ncard: this.ncard, password: this.password }, 1)
  }

  async requestCard() {
    if (!this.check(5)) return
    // The code goes out only along with its coupon: without `coupon_pendente_da_ottenere` it is
    // sent as an empty string.
    const { tipologia = '', coupon_pendente_da_ottenere: coupon = '', coupon_pendente_codice = '' } = this.request
    const fields = this.registration({
      tipologia_id: this.isForRequest ? '' : tipologia,
      coupon_ottenuto: coupon,
      coupon_codice: coupon && coupon_pendente_codice,
    })
    const { email, nuova_password: password, heed } = this
    // Only an answer that `heed` has passed over gives something here, so she is not signed in
    // twice.
    const known = signsIn(await registerForCard({ fields, email, password, heed, fail: () => this.finish(null) }))
    if (known) await login_fun(JSON.stringify(known))
  }

  heed(answer: string) {
    // This has to come first: such an answer is an object too, and the test for "{" below would
    // start a second sign-in with the typed password.
    if (signsIn(answer)) return
    if (answer === 'err') return nessunServizio()
    if (answer.startsWith('{')) return login({ email: this.email, password: this.nuova_password })
    return this.finish(answer, () => goOn(this.request.redirect_on_register))
  }

  signInForm() {
    return [
      this.pending && (
        <section class="pending-registration scheda">
          <p>
            <Markup tag="span" text={l.l_account} /> <strong>{this.pending}</strong>
            <br />
            <Markup tag="span" text={l.e_in_attesa_di_conferma} />
          </p>
          <Pulsante class="secondario" azione={this.sendAgain}>
            <i class="fa fa-envelope" /> Se non hai ricevuto la mail clicca qui
          </Pulsante>
        </section>
      ),
      <CardSignIn view={this} label={l.card_number} send={this.signIn}>
        {this.needsCode &&
          String(state.GRUPPO?.pid) === CODE_SHOP && [
            <p class="or-else">or</p>,
            <button type="button" class="pulsante secondario" onClick={this.showRequest}>
              CARD REQUEST
            </button>,
          ]}
      </CardSignIn>,
    ]
  }

  showRequest() {
    this.tab = REQUEST
  }

  requestForm() {
    // Opened for the request alone, the form keeps the general texts, even where the shop has a
    // label of its own or is a market.
    const label = (!this.isForRequest && state.GRUPPO?.mess_text_richiedi_card) || l.richiedi_card
    const newsletter = !this.isForRequest && isMarket() ? MARKET_NEWSLETTER : undefined
    return (
      <Form>
        {(this.needsCode || this.request.amico) && this.codeField()}
        {this.personFields()}
        {this.isForRequest && this.carField(l.automobile)}
        <ConsentFields view={this} newsletter={newsletter} />
        <Pulsante type="submit" azione={this.requestCard}>
          <Markup tag="span" text={label} />
        </Pulsante>
      </Form>
    )
  }

  content() {
    const request = (!this.isForRequest && state.GRUPPO?.mess_text_richiedi_card) || l.richiesta_card
    return (
      <div class="sign-in-page">
        {this.request.nomsg !== '1' && <CardIntro />}
        <SimpleTabs
          start={this.tab}
          onPick={tab => {
            // Without this, `tab` would still say REQUEST after she has gone back to the sign-in,
            // and `showRequest` would set the value it already had.
            this.tab = tab
          }}
          tabs={[
            { title: 'Login', content: this.signInForm },
            { title: request, content: this.requestForm },
          ]}
        />
      </div>
    )
  }
}
