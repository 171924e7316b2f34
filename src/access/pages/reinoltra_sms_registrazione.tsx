/*
 * Shows the notice about the confirmation by SMS, with a button that asks for the message again
 * for the account whose address is in the request.
 */
import { ConfirmationNotice, l, Page, Pulsante, resendConfirmation } from 'app'

/** The account goes by its e-mail address here too. */
export default class ReinoltraSmsRegistrazione extends Page<'email'> {
  send() {
    const { email } = this.request
    return resendConfirmation({
      service: 'inoltra_sms_registrazione.php',
      fields: { email },
      done: l.alert_inoltra_sms_conferma,
    })
  }

  content() {
    return (
      <ConfirmationNotice text={l.mess_conferma_sms}>
        <Pulsante azione={this.send}>{l.inoltra_sms_di_conferma}</Pulsante>
      </ConfirmationNotice>
    )
  }
}
