import { type Balances, CreditPage, Form, formatCurrency, htmlEntities, isYes, Pulsante, webserviceAsync } from 'app'

type Info = Balances & { isAssociazione?: unknown; associazione?: { nome?: string } }

/** Gives some of the customer's other credit to an association. */
export default class DonazioneAssociazione extends CreditPage<'associazioneCardId'> {
  readonly intro = 'mess_intestazione_donazione_credito_alternativo'
  readonly purpose = 'donare'
  nome = ''

  async read() {
    const { associazioneCardId } = this.request
    if (!associazioneCardId) return this.giveUp()
    const service = 'info_donazione_associazione.php'
    const asked = webserviceAsync<{ data?: { info?: Info } }>(service, { associazioneCardId }, { json: true })
    const answer = await this.live(asked)
    const info = answer.responseJSON.data?.info
    if (!info) return this.giveUp()
    if (!isYes(info.isAssociazione))
      return this.giveUp("Impossibile donare a una card che non appartengono ad un'aassociazione")
    this.nome = info.associazione?.nome ?? ''
    return info
  }

  donate() {
    const amount = this.readAmount()
    if (!amount) return
    return this.give({
      about: `${formatCurrency(amount / 100)} Brezo+, ${htmlEntities(this.nome)}`,
      service: 'donazione_associazione.php',
      fields: {
        associazioneCardId: this.request.associazioneCardId ?? '',
        importoDaDonare: String(amount / 100),
      },
      question: `Sicuro di voler donare ${formatCurrency(amount / 100)} Brezo all'associazione ${htmlEntities(this.nome)}?`,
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
