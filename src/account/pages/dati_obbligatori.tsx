/*
 * Shows a form with the contacts already on record, sends both values once checkContacts accepts
 * them, and on 'ok' signs in again with the merged record.
 */
import {
  ContactFields,
  capitalize,
  checkContacts,
  type Dati,
  Form,
  ialert,
  isForCustomer,
  l,
  login_fun,
  Page,
  Pulsante,
  state,
  unexpectedAnswer,
  webservice,
} from 'app'

/** Asks the signed-in customer for the contacts that the shop lacks. */
export default class DatiObbligatori extends Page {
  record: Partial<Dati> = state.DATI ?? {}
  cellulare = this.record.cellulare ?? ''
  email = this.record.email ?? ''

  override onShown() {
    isForCustomer()
  }

  async save() {
    if (!checkContacts(this)) return
    const { email, cellulare } = this
    const answer = await this.live(webservice('salva_dati.php', { email, telefono: cellulare }))
    // login_fun replaces state.DATI as a whole and returns early without a token, so the old
    // record is spread first to keep its token. The new contacts come last and win.
    if (answer === 'ok') return login_fun(JSON.stringify({ ...state.DATI, email, cellulare }))
    if (answer === 'no_unique_email' || answer === 'no_unique_cell') return ialert(l[answer])
    return unexpectedAnswer(answer)
  }

  content() {
    return (
      <Form>
        <h2>{l.inserire_dati_mancanti}</h2>
        <ContactFields view={this} record={this.record} />
        <Pulsante type="submit" azione={this.save}>
          {capitalize(l.salva)}
        </Pulsante>
      </Form>
    )
  }
}
