import {
  CardIntro,
  CardRegistration,
  ConsentFields,
  cardLinkOf,
  Form,
  ialert,
  isMarket,
  l,
  login_fun_card,
  openPage,
  Pulsante,
  readRecord,
  resolveCardLink,
  state,
} from 'app'

/** Who holds a card of the shop that is nobody's yet registers with it. */
export default class AttivaCard extends CardRegistration<'daattivare'> {
  /** The number of the card, "_" and its PIN. */
  readonly card = String(this.requestObject.daattivare ?? this.request.daattivare ?? '')
  override consenso_privacy = true
  override consenso_newsletter = true
  override consenso_trasferimento = true

  async activate() {
    if (!this.check()) return
    const answer = await this.register('register_allinone_attiva_card.php', { stringacard: this.card })
    const [, joined, kind] = /ok_attivata\|([^|]*)\|?(.*)/.exec(answer ?? '') ?? []
    await (joined ? this.enter(joined, kind) : this.finish(answer))
  }

  /** The card is hers from now on: nothing leads back to this form, or to what led to it, except the home page. */
  async enter(joined: string, kind?: string) {
    const record = await this.live(resolveCardLink(cardLinkOf(joined)))
    if (readRecord(record)) {
      state.CRONOLOGIA.splice(Math.max(1, state.CRONOLOGIA.length - 2))
      return login_fun_card(record, kind === 'carnet' ? kind : undefined)
    }
    await ialert(l.card_attivata)
    await openPage({ url: 'login.html', titolo: 'login', redirectMode: true })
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
