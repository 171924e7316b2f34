import {
  ConfirmationNotice,
  checkFields,
  Form,
  ialert,
  l,
  Page,
  Pulsante,
  resendConfirmation,
  state,
  TextField,
} from 'app'

/** Lets who has mistyped her address put it right. `email` is the answer of the sign-in: "no_conferma:address:id". */
export default class ConfermaEmail extends Page<'email'> {
  readonly account = (this.request.email ?? '').replace('no_conferma:', '').split(':')
  email = this.account[0]

  async send() {
    if (!checkFields({ email: this.email })) return void ialert(l.alert2_inoltra_conferma)
    const [emailvecchia, cliid] = this.account
    const fields = { email: this.email, emailvecchia, cliid }
    await resendConfirmation({ service: 'inoltra_email_conferma.php', fields, done: l.alert1_inoltra_conferma })
  }

  content() {
    return (
      <ConfirmationNotice text={state.GRUPPO?.mess_conferma_email || l.mess_conferma_email}>
        <Form>
          <TextField view={this} name="email" label={`${l.indirizzo_email0}:`} kind="email" />
          <Pulsante type="submit" azione={this.send}>
            {l.inoltra_email_di_conferma}
          </Pulsante>
        </Form>
      </ConfirmationNotice>
    )
  }
}
