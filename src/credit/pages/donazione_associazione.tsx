import {
  BALANCES,
  CreditPage,
  donateCredit,
  Form,
  flag,
  formatCurrency,
  htmlEntities,
  optional,
  Pulsante,
  record,
  webserviceAsync,
  words,
} from 'app'

const readInfo = record({ ...BALANCES, isAssociazione: flag, associazione: record({ nome: words }) })
const readAnswer = record({ data: record({ info: optional(readInfo) }) })

/** Gives some of the customer's other credit to an association. */
export default class DonazioneAssociazione extends CreditPage<'associazioneCardId'> {
  readonly intro = 'mess_intestazione_donazione_credito_alternativo'
  readonly purpose = 'donare'
  nome = ''

  async read() {
    const { associazioneCardId } = this.request
    if (!associazioneCardId) return this.giveUp()
    const service = 'info_donazione_associazione.php'
    const { responseJSON } = await this.live(webserviceAsync(service, { associazioneCardId }, { json: true }))
    const { info } = readAnswer(responseJSON).data
    if (!info) return this.giveUp()
    if (!info.isAssociazione)
      return this.giveUp("Impossibile donare a una card che non appartengono ad un'aassociazione")
    this.nome = info.associazione.nome
    return info
  }

  donate() {
    const amount = this.readAmount()
    if (!amount) return
    const about = `${formatCurrency(amount / 100)} Brezo`
    return this.give(donateCredit, `Sicuro di voler donare ${about} all'associazione ${htmlEntities(this.nome)}?`, {
      about: `${about}+, ${htmlEntities(this.nome)}`,
      fields: {
        associazioneCardId: this.request.associazioneCardId ?? '',
        importoDaDonare: String(amount / 100),
      },
    })
  }

  form() {
    return (
      <Form>
        <p>
          Destinatario della donazione:
          <br />
          <strong>{this.nome}</strong>
        </p>
        {this.amountField()}
        <Pulsante type="submit" azione={this.donate}>
          Dona
        </Pulsante>
      </Form>
    )
  }
}
