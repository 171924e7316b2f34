/*
 * Shows the address that waits for its confirmation, under the shop's own text or else the general
 * one, with a button that has the confirmation e-mail sent again.
 */
import { ConfirmationNotice, l, Page, Pulsante, resendConfirmation, state } from 'app'

export default class ReinoltraEmailRegistrazione extends Page<'email'> {
  send() {
    const { email } = this.request
    return resendConfirmation({
      service: 'inoltra_email_registrazione.php',
      fields: { email },
      done: l.alert1_inoltra_conferma,
    })
  }

  content() {
    return (
      <ConfirmationNotice text={state.GRUPPO?.mess_conferma_email || l.mess_conferma_email}>
        <strong>{this.request.email}</strong>
        <Pulsante azione={this.send}>{l.inoltra_email_di_conferma}</Pulsante>
      </ConfirmationNotice>
    )
  }
}
