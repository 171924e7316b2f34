/*
 * Asks a signed-in customer for her contacts, starting from what her record holds. save() checks
 * them, stores them and then runs the login again with the updated record.
 */
import {
  ContactFields,
  capitalize,
  checkContacts,
  customerData,
  type Dati,
  Form,
  isForCustomer,
  l,
  login_fun,
  Markup,
  Page,
  Pulsante,
  saveContacts,
  state,
} from 'app'

/** Asks the signed-in customer for the contacts that the shop lacks. */
export default class DatiObbligatori extends Page {
  /**
   * The starting point for the two fields below, so it has to be declared before them.
   */
  record: Partial<Dati> = state.DATI ?? {}
  cellulare = customerData(this.record).cellulare
  email = customerData(this.record).email

  override onShown() {
    isForCustomer()
  }

  async save() {
    if (!checkContacts(this, this.record)) return
    const { email, cellulare } = this
    const saved = await this.live(saveContacts({ email, cellulare }))
    // Runs only after a successful save; the new contacts follow the spread and so replace the old
    // ones.
    if (saved) await login_fun(JSON.stringify({ ...state.DATI, email, cellulare }))
  }

  content() {
    return (
      <Form>
        <Markup tag="h2" text={l.inserire_dati_mancanti} />
        <ContactFields view={this} record={this.record} />
        <Pulsante type="submit" azione={this.save}>
          {capitalize(l.salva)}
        </Pulsante>
      </Form>
    )
  }
}
