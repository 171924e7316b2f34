import {
  type Balances,
  CreditPage,
  checkFields,
  estraiCodiceCardDaQrcode,
  Form,
  focusField,
  formatCurrency,
  host,
  htmlEntities,
  ialert,
  isYes,
  kept,
  l,
  leggi_barcode,
  Pulsante,
  readAmount,
  TextField,
  transferCredit,
  webserviceAsync,
} from 'app'

type Options = Balances & { percentualeCommissione: number | string }
type Destination = {
  success?: unknown
  card?: { commissioneTrasferimentoValutaAlternativa?: number | string }
  message?: string
}

/** Moves some of the customer's other credit to another card. */
export default class TrasferisciCreditoAlternativo extends CreditPage {
  readonly intro = 'mess_intestazione_trasferisci_credito_alternativo'
  readonly purpose = 'trasferire'
  card = ''
  /** Whether the card may get something, and which part of the amount that costs. */
  destination = kept('destination', () => ({ isAccepted: false, percent: 0 }))
  override readonly firstField = 'card'

  async read() {
    const service = 'opzioni_trasferimento_credito_alternativo.php'
    const answer = await this.live(webserviceAsync<{ data?: { opzioni?: Options } }>(service, {}, { json: true }))
    const options = answer.responseJSON.data?.opzioni
    if (!options) return this.giveUp()
    this.destination.percent ||= Number(options.percentualeCommissione) || 0
    return options
  }

  async scan() {
    const scanned = await this.live(leggi_barcode())
    if (!scanned) return ialert(l.servizio_non_disponibile)
    if (scanned.cancelled) return
    this.card = estraiCodiceCardDaQrcode(scanned.text)
    return this.checkCard()
  }

  async checkCard() {
    const service = 'operazioni/card_ottieni_commissione_trasferimento.php'
    const asked = webserviceAsync<Destination>(service, { codiceCarta: this.card }, { json: true })
    const answer = await this.live(asked.catch(() => undefined))
    if (!answer) return ialert('Errore, controlla la connessione e riprova')
    const { success, card, message } = answer.responseJSON
    if (!isYes(success)) return ialert(message || l.servizio_non_disponibile)
    Object.assign(this.destination, {
      isAccepted: true,
      percent: Number(card?.commissioneTrasferimentoValutaAlternativa) || 0,
    })
    void focusField('importo')
  }

  commission(amount: number) {
    return `${formatCurrency(Math.round((amount * this.destination.percent) / 100) / 100)} €`
  }

  transfer() {
    const { card } = this
    if (!card) return ialert('Inserire una card destinataria')
    const amount = this.readAmount()
    if (!amount) return
    const [about, to] = [`${formatCurrency(amount / 100)} Brezo`, htmlEntities(card)]
    return this.give(
      transferCredit,
      `Sicuro di voler trasferire ${about} alla card  ${to}, con una commissione prevista di ${this.commission(amount)}?`,
      {
        about: `${about}+, card n. ${to}`,
        fields: { numeroCardDestinataria: card, importoDaTrasferire: String(amount / 100) },
      },
    )
  }

  form() {
    return this.destination.isAccepted ? this.amountForm() : this.cardForm()
  }

  cardForm() {
    return (
      <Form key="card">
        <TextField view={this} name="card" label="N. card destinataria" kind="number" />
        {host()?.scanner && (
          <Pulsante class="secondario" azione={this.scan}>
            <i class="fa fa-qrcode" /> {l.leggi_qrcode}
          </Pulsante>
        )}
        <Pulsante type="submit" azione={() => checkFields({ card: this.card }) && this.checkCard()}>
          Conferma
        </Pulsante>
      </Form>
    )
  }

  amountForm() {
    return (
      <Form key="amount">
        <p>
          N. card destinataria: <strong>{this.card}</strong>
        </p>
        {this.amountField()}
        <p>
          Commissione: <strong>{this.commission(readAmount(this.importo))}</strong>
        </p>
        <Pulsante type="submit" azione={this.transfer}>
          Trasferisci
        </Pulsante>
      </Form>
    )
  }
}
