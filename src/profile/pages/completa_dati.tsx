/*
 * Completes a Facebook sign-in with the contacts, consents and, where needed, birthday and gender
 * that did not come with it. `known` holds what arrived and decides which inputs appear; the
 * public fields start from it and take what is typed. send() checks them in turn and passes
 * arrived and typed values together to fbCompleteLogin.
 */
import {
  askForPrivacy,
  ConsentFields,
  type Consents,
  checkFields,
  consentValues,
  errore_passaggioDati,
  type FacebookCustomer,
  Form,
  fbCompleteLogin,
  l,
  Markup,
  needsBirthday,
  Page,
  Pulsante,
  SelectField,
  state,
  TextField,
} from 'app'

/** Asks who signs in with Facebook for what the shop needs and nobody has told it. */
export default class extends Page<never, { dati: FacebookCustomer }> {
  /**
   * Comes first because the initializers below read it. The empty object lets the page be built
   * without `dati`; onShown() then reports the missing data.
   */
  private known: Partial<FacebookCustomer> = this.requestObject.dati ?? {}
  /**
   * The consents as they arrived. It stays unchanged while the fields below follow the checkboxes,
   * so ConsentFields can be given both.
   */
  private given: Consents = {
    consenso_privacy: !!this.known.autorizzazione_dati_personali,
    consenso_newsletter: !!this.known.autorizzazione_newsletter,
    consenso_trasferimento: !!this.known.autorizzazione_rivendi_dati,
  }

  email = this.known.email ?? ''
  cellulare = this.known.cellulare ?? ''
  gender = this.known.gender ?? ''
  data_nascita = this.known.data_nascita ?? ''
  consenso_privacy = this.given.consenso_privacy
  consenso_newsletter = this.given.consenso_newsletter
  consenso_trasferimento = this.given.consenso_trasferimento

  override onShown() {
    if (!this.requestObject.dati) errore_passaggioDati()
  }

  async send() {
    const { dati } = this.requestObject
    const { email, cellulare, gender, data_nascita } = this
    // Checks the contacts even when their inputs are not shown; known ones were copied into the
    // fields at the start.
    if (!dati || !checkFields({ email, cellulare })) return
    if (!this.consenso_privacy) return askForPrivacy()
    // Asked for only where the shop needs them, so elsewhere an empty birthday or gender does not
    // stop her.
    if (needsBirthday() && !checkFields({ data_nascita, gender })) return
    // Order matters: the fields of this page follow `dati` and override what arrived, and the
    // consents come last.
    await fbCompleteLogin({ ...dati, email, cellulare, gender, data_nascita, ...consentValues(this) })
  }

  content() {
    // The conditions below test `known`, not the fields of the page. Testing the fields would take
    // an input away at her first keystroke.
    const { known } = this
    return (
      <Form>
        <Markup
          {...{ id: 'intestazione_completa_ordini' }}
          class="form-intro"
          text={state.GRUPPO?.mess_intestazione_completa_dati}
        />
        {!known.email && <TextField view={this} name="email" label="email" kind="email" required />}
        {!known.cellulare && <TextField view={this} name="cellulare" label={l.cellulare} kind="phone" required />}
        {needsBirthday() && !known.gender && (
          <SelectField
            view={this}
            name="gender"
            label={l.sesso}
            required
            options={[
              ['', ''],
              ['female', 'Donna'],
              ['male', 'Uomo'],
            ]}
          />
        )}
        {needsBirthday() && !known.data_nascita && (
          <TextField view={this} name="data_nascita" label={l.data_nascita} kind="date" required />
        )}
        <ConsentFields view={this} given={this.given} />
        <Pulsante type="submit" azione={this.send}>
          {l.continua.toUpperCase()}
        </Pulsante>
      </Form>
    )
  }
}
