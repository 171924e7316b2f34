import {
  checkFields,
  error_text,
  Form,
  ialert,
  l,
  Markup,
  Page,
  Pulsante,
  parseJson,
  sendPasswordBySms,
  state,
  success_text,
  TextField,
  validEmail,
  webservice,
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
    if (!checkFields({ cellulare: this.cellulare })) return
    if (await sendPasswordBySms(this.cellulare)) success_text(l.recupero_password_abbiamo_inviato_un_sms)
  }

  async sendEmail() {
    if (checkFields({ email: validEmail(this.email) })) await this.send({ email: this.email })
  }

  async sendCard() {
    if (checkFields({ card: this.card })) await this.send({ card: this.card })
  }

  private async send(who: { email: string } | { card: string }) {
    const answer = await webservice('recupera_password_1.1.php', who)
    const { message, text = '' } = parseJson<{ message?: string; text?: string } | null>(answer ?? '') ?? {}
    if (message === 'ok') success_text(l.abbiamo_inviato_una_mail)
    else if (message === 'ok_sms') success_text(text)
    else if (message === 'err_email') error_text(text)
    else if (message === 'err_car') await ialert(l.i_dati_non_corrispondono_a_nessuno_dei_nostri_clienti)
    else await ialert(l.servizio_non_disponibile)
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
        <TextField view={this} name="card" label={l.card_number} kind="number" />
        <Markup text={l.istruzione_recupero} />
        {button(this.sendCard)}
      </Form>
    )
  }
}
