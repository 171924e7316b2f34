import {
  checkFields,
  Form,
  hasLetterCards,
  l,
  Markup,
  Page,
  Pulsante,
  sendPassword,
  sendPasswordBySms,
  state,
  TextField,
  typedCard,
  validEmail,
} from 'app'

/**
 * Sends a new password to a customer who says who she is by her e-mail address, her number or her card. What she has
 * typed for the sign-in is there already.
 */
export default class PasswordDimenticata extends Page<'recupera_tipo', { email: string; card: string }> {
  email = this.requestObject.email ?? ''
  cellulare = ''
  card = this.requestObject.card ?? ''

  async sendSms() {
    const { cellulare } = this
    if (checkFields({ cellulare })) await sendPasswordBySms({ cellulare })
  }

  async sendEmail() {
    if (checkFields({ email: validEmail(this.email) })) await sendPassword({ email: this.email })
  }

  async sendCard() {
    if (checkFields({ card: this.card })) await sendPassword({ card: typedCard(this.card) })
  }

  content() {
    const { recupera_tipo } = this.request
    const button = (send: () => unknown) => (
      <Pulsante type="submit" azione={send}>
        {l.invia}
      </Pulsante>
    )
    if (recupera_tipo === 'email')
      return (
        <Form>
          <Markup text={l.recupera_password_label_email} />
          <TextField view={this} name="email" label="Email" kind="email" />
          {button(this.sendEmail)}
        </Form>
      )
    if (recupera_tipo === 'sms')
      return (
        <Form>
          <Markup text={l.recupera_password_label_sms} />
          <TextField view={this} name="cellulare" label={l.cellulare} kind="phone" />
          {button(this.sendSms)}
        </Form>
      )
    const picture = state.GRUPPO?.immagine_card
    return (
      <Form>
        <Markup text={l.istruzione_numero_card} />
        {picture && <img class="known-card" src={picture} alt="" />}
        <TextField view={this} name="card" label={l.card_number} kind={hasLetterCards() ? 'text' : 'number'} />
        <Markup text={l.istruzione_recupero} />
        {button(this.sendCard)}
      </Form>
    )
  }
}
