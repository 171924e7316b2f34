import {
  amount,
  BALANCES,
  CreditPage,
  checkFields,
  estraiCodiceCardDaQrcode,
  Form,
  flag,
  focusField,
  formatCurrency,
  host,
  htmlEntities,
  ialert,
  kept,
  l,
  leggi_barcode,
  number,
  optional,
  Pulsante,
  readAmount,
  record,
  TextField,
  text,
  transferCredit,
  webserviceAsync,
} from 'app'

const readOptions = record({ ...BALANCES, percentualeCommissione: amount })
const readAnswer = record({ data: record({ opzioni: optional(readOptions) }) })

const readReceiver = record({
  success: flag,
  card: record({ commissioneTrasferimentoValutaAlternativa: number }),
  message: text,
})

/** A card that may get something, and which part of the amount that costs, if not what the shop takes otherwise. */
type Destination = { number: string; percent?: number }

/** Moves some of the customer's other credit to another card. */
export default class TrasferisciCreditoAlternativo extends CreditPage {
  readonly intro = 'mess_intestazione_trasferisci_credito_alternativo'
  readonly purpose = 'trasferire'
  card = ''
  usualPercent = 0
  destination = kept('destination', (): Destination => ({ number: '' }))
  override readonly firstField = 'card'

  async read() {
    const service = 'opzioni_trasferimento_credito_alternativo.php'
    const { responseJSON } = await this.live(webserviceAsync(service, {}, { json: true }))
    const { opzioni } = readAnswer(responseJSON).data
    if (!opzioni) return this.giveUp()
    this.usualPercent = opzioni.percentualeCommissione
    return opzioni
  }

  async scan() {
    const scanned = await this.live(leggi_barcode())
    if (!scanned) return ialert(l.servizio_non_disponibile)
    if (scanned.cancelled) return
    this.card = estraiCodiceCardDaQrcode(scanned.text)
    return this.checkCard()
  }

  async checkCard() {
    if (!checkFields({ card: this.card })) return ialert('Inserire una card destinataria')
    const service = 'operazioni/card_ottieni_commissione_trasferimento.php'
    const asked = webserviceAsync(service, { codiceCarta: this.card }, { json: true })
    const answer = await this.live(asked.catch(() => undefined))
    if (!answer) return ialert('Errore, controlla la connessione e riprova')
    const { success, card, message } = readReceiver(answer.responseJSON)
    if (!success) return ialert(message || l.servizio_non_disponibile)
    Object.assign(this.destination, { number: this.card, percent: card.commissioneTrasferimentoValutaAlternativa })
    void focusField('importo')
  }

  commission(amount: number) {
    const { percent = this.usualPercent } = this.destination
    return `${formatCurrency(Math.round((amount * percent) / 100) / 100)} €`
  }

  transfer() {
    const card = this.destination.number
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
    return this.destination.number ? this.amountForm() : this.cardForm()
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
        <Pulsante type="submit" azione={this.checkCard}>
          Conferma
        </Pulsante>
      </Form>
    )
  }

  amountForm() {
    return (
      <Form key="amount">
        <p>
          N. card destinataria: <strong>{this.destination.number}</strong>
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
