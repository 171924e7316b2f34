import {
  CARD_REFUSALS,
  capitalize,
  carica_home,
  checkFields,
  collectReceipt,
  type Dati,
  error_text,
  Form,
  focusField,
  forCard,
  host,
  ialert,
  isCardLink,
  type Known,
  l,
  leggi_barcode,
  NavigationService,
  no_connection_text,
  Page,
  Pulsante,
  readRecord,
  record,
  refuse,
  registerOnLeaveCallback,
  resolveCardLink,
  setInnerStep,
  state,
  TextField,
  text,
  webservice,
  webserviceAsync,
} from 'app'

const readHolder = record({ nome: text, cognome: text, codice_chiaro: text, carta_id: text, token: text })
type Holder = Known<typeof readHolder>
const readDelegation = record({ message: text, card_delegante: readHolder })

const HOME_MS = 10_000

/** Without its holder the page keeps neither her PIN nor her password. */
const holderOf = ({ nome, cognome, codice_chiaro, carta_id, token }: Dati) =>
  readHolder({ nome, cognome, codice_chiaro, carta_id, token })

/**
 * Loads other credit onto a card, for the receipt of a machine that takes back bottles. Whoever is not signed in tells whose
 * card it is here, and stays signed out.
 */
export default class EcoBrezo extends Page {
  card = ''
  pin = ''
  barcode = ''
  ecoDati?: Holder
  /** Somebody who lets her collect for her. */
  cardDeleganteInfo?: Holder
  /** Whose card gets the credit. */
  receiver?: Holder

  override async onShown() {
    if (state.LOGIN && state.DATI) await this.load(this.enter(state.DATI))
    else void focusField('card')
  }

  async enter(dati: Dati) {
    const holder = holderOf(dati)
    const service = forCard('ecocompattatori/ottieni_dati_delegante.php', holder.token)
    const { responseJSON } = await this.live(webserviceAsync(service, {}, { json: true }))
    const { message, card_delegante } = readDelegation(responseJSON)
    if (message !== 'ok') return error_text(message || l.servizio_non_disponibile)
    this.ecoDati = holder
    this.cardDeleganteInfo = card_delegante.token ? card_delegante : undefined
    if (this.cardDeleganteInfo) void focusField('eco_card')
    else this.choose(holder)
  }

  choose(holder: Holder) {
    this.receiver = holder
    void focusField('barcode')
    // Who has taken the wrong one chooses again.
    if (this.cardDeleganteInfo)
      setInnerStep(() => {
        this.receiver = undefined
        setInnerStep(undefined)
      })
  }

  async signIn() {
    const { card, pin } = this
    if (!checkFields({ card, pin })) return
    // The phone may be somebody else's.
    this.pin = ''
    const answer = await this.live(webservice('login.php', { card, pin }, { quiet: true }))
    if (answer === 'no_password') return ialert('Il PIN inserito non è corretto')
    return answer?.includes('{') ? this.goOn(answer) : refuse(answer ?? '', '')
  }

  async scanCard() {
    const scanned = await this.live(leggi_barcode())
    if (!scanned) return ialert(l.servizio_non_disponibile)
    const { text, format, cancelled } = scanned
    if (cancelled) return
    if (format !== 'QR_CODE') return ialert('Inquadra un QRcode')
    if (!/https?:\/\//.test(text)) return ialert('Il QRcode letto non è di una nostra card')
    if (!isCardLink(text)) return
    const answer = await this.live(resolveCardLink(text, { quiet: true }))
    if (!answer) return ialert(l.controlla_connessione)
    if (answer.includes('no_conferma')) return ialert(l.email_non_confermata)
    if (answer.startsWith('no_attivo')) return refuse(answer, '')
    return CARD_REFUSALS[answer] ? ialert(CARD_REFUSALS[answer]) : this.goOn(answer)
  }

  async goOn(answer: string) {
    const record = readRecord(answer)
    if (!record) return ialert(l.servizio_non_disponibile)
    this.card = ''
    await this.live(this.enter(record)).catch(() => no_connection_text())
  }

  async scanReceipt() {
    const scanned = await this.live(leggi_barcode())
    if (!scanned) return ialert(l.servizio_non_disponibile)
    if (scanned.cancelled) return
    return scanned.format === 'EAN_13' ? this.collect(scanned.text) : ialert('Barcode non valido')
  }

  async collect(barcode: string) {
    const { receiver, ecoDati } = this
    if (!receiver) return
    const { codice_chiaro, token } = receiver
    const done = await collectReceipt({ barcode, card: codice_chiaro, token, author: ecoDati?.carta_id })
    if (!done) return
    // Whoever has gone on by then stays where she is.
    const timer = setTimeout(() => NavigationService.getLast() || carica_home(), HOME_MS)
    registerOnLeaveCallback(() => clearTimeout(timer))
  }

  content() {
    const { receiver, ecoDati } = this
    if (receiver) return this.receiptForm(receiver)
    if (ecoDati) return this.cardChoice(ecoDati)
    return state.LOGIN ? undefined : this.signInForm()
  }

  signInForm() {
    return (
      <div class="credit-page" key="sign-in">
        <h2>{l.whose_card}</h2>
        {host()?.scanner && (
          <div class="sign-in">
            <Pulsante azione={this.scanCard}>
              <i class="fa fa-qrcode" /> Leggi QRcode
            </Pulsante>
            <p class="or-else">oppure</p>
          </div>
        )}
        <Form>
          <TextField view={this} name="card" label="N. card" kind="number" />
          <TextField view={this} name="pin" label="PIN" kind="pin" />
          <Pulsante type="submit" azione={this.signIn}>
            Continua
          </Pulsante>
        </Form>
      </div>
    )
  }

  cardChoice(holder: Holder) {
    const choice = (one: Holder, id?: string) => (
      <button type="button" id={id} class="scheda credit-card" onClick={() => this.choose(one)}>
        <strong>
          {one.nome} {one.cognome}
        </strong>
        <span>card n. {one.codice_chiaro}</span>
      </button>
    )
    return (
      <div class="credit-page" key="choice">
        <p>Scegli su che card caricare gli Brezo+ che otterrai</p>
        {choice(holder, 'eco_card')}
        <p class="or-else">oppure</p>
        {this.cardDeleganteInfo && choice(this.cardDeleganteInfo)}
      </div>
    )
  }

  receiptForm({ nome, cognome, codice_chiaro }: Holder) {
    return (
      <div class="credit-page" key="receipt">
        {!state.LOGIN && (
          <p>
            Ciao <b>{capitalize(this.ecoDati?.nome.toLowerCase())}</b>!
          </p>
        )}
        <p>
          Gli Brezo+ verranno caricati sulla card {!codice_chiaro.startsWith('temp') && <b>{codice_chiaro}</b>}
          <br />
          {nome} {cognome}
        </p>
        {host()?.scanner && (
          <div class="sign-in">
            <p>Leggi il codice a barre dello scontrino per ricevere i tuoi Brezo+</p>
            <Pulsante azione={this.scanReceipt}>
              <i class="fa fa-barcode" /> Leggi codice
            </Pulsante>
            <p class="or-else">oppure</p>
          </div>
        )}
        <Form>
          <TextField
            view={this}
            name="barcode"
            label="Inserisci il codice che vedi sul tuo scontrino sotto il codice a barre"
            kind="number"
          />
          <Pulsante type="submit" azione={() => this.collect(this.barcode)}>
            Continua
          </Pulsante>
        </Form>
      </div>
    )
  }
}
