import { activateCard, CardIntro, CardRegistration, ConsentFields, Form, isMarket, Pulsante } from 'app'

/** Who holds a card of the shop that is nobody's yet registers with it. */
export default class AttivaCard extends CardRegistration<'daattivare'> {
  /** The number of the card, "_" and its PIN. */
  readonly card = String(this.requestObject.daattivare ?? this.request.daattivare ?? '')
  override consenso_privacy = true
  override consenso_newsletter = true
  override consenso_trasferimento = true

  async activate() {
    if (this.check()) await activateCard({ card: this.card, fields: this.registration({}), finish: this.finish })
  }

  content() {
    return [
      <CardIntro />,
      <Form>
        <p>
          card n°: <strong>{this.card.split('_')[0]}</strong>
        </p>
        {this.personFields()}
        {this.needsCode && this.codeField()}
        {isMarket() && this.carField('automobile')}
        <ConsentFields view={this} />
        <Pulsante type="submit" azione={this.activate}>
          ATTIVA CARD
        </Pulsante>
      </Form>,
    ]
  }
}
