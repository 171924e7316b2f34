import {
  type Balances,
  CreditPage,
  donateCredit,
  Form,
  formatCurrency,
  htmlEntities,
  isYes,
  Pulsante,
  webserviceAsync,
} from 'app'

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
