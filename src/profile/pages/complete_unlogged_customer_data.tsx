/*
 * Collects missing contacts and consents from a customer whose login data has been handed over but
 * who is not signed in yet. The fields start from `loginInfo`, the form edits them, and save()
 * checks, stores and only then signs her in. Without `loginInfo` there is nothing to show, and
 * onShown() reports the error.
 */
import {
  CheckField,
  ContactFields,
  checkContacts,
  checkFields,
  consentValues,
  customerData,
  type Dati,
  errore_passaggioDati,
  Form,
  hideSelfOrderCart,
  ialert,
  l,
  login_fun,
  Markup,
  Page,
  PrivacyLink,
  Pulsante,
  saveContacts,
} from 'app'

/** Asks a customer for the contacts and consents that the shop lacks, and signs her in then. */
export default class CompleteUnloggedCustomerData extends Page<never, { loginInfo: Dati }> {
  /**
   * Has to be declared before the fields below, which take their starting values from it. It can
   * be absent, hence the fallbacks to an empty record.
   */
  loginInfo = this.requestObject.loginInfo
  cellulare = customerData(this.loginInfo ?? {}).cellulare
  email = customerData(this.loginInfo ?? {}).email
  consenso_privacy = !!this.loginInfo?.consenso_privacy
  consenso_newsletter = !!this.loginInfo?.consenso_newsletter
  consenso_trasferimento = !!this.loginInfo?.consenso_trasferimento

  override onShown() {
    hideSelfOrderCart()
    if (!this.loginInfo) errore_passaggioDati()
  }

  async save() {
    const { loginInfo, email, cellulare, consenso_privacy } = this
    if (!loginInfo || !checkContacts(this, loginInfo)) return
    // The privacy consent is a condition for saving; the other two are sent as they are, ticked or
    // not.
    if (!checkFields({ consenso_privacy })) return ialert(l.accetta_privacy)
    // The consents go along with the login data, as there is no signed-in customer yet to save
    // them for.
    const saved = await this.live(saveContacts({ email, cellulare, consents: consentValues(this), loginInfo }))
    // Signs in with the same login data, but with the contacts just saved in place of the old
    // ones. A failed save leaves her on the form.
    if (saved) await login_fun(JSON.stringify({ ...loginInfo, email, cellulare }))
  }

  content() {
    return (
      this.loginInfo && (
        <Form>
          <Markup tag="h2" text={l.inserire_dati_mancanti} />
          <ContactFields view={this} record={this.loginInfo} />
          <div class="consents">
            <CheckField view={this} name="consenso_privacy">
              <Markup tag="span" text={`* ${l.allow_profiling_before} `} />
              <PrivacyLink text={l.allow_profiling_after} />
            </CheckField>
            <CheckField view={this} name="consenso_newsletter">
              <Markup tag="span" text={l.allow_marketing_communications} />
            </CheckField>
            <CheckField view={this} name="consenso_trasferimento">
              <Markup tag="span" text={l.consenso_trasferimento} />
            </CheckField>
          </div>
          <Pulsante type="submit" azione={this.save}>
            {l.salva.toUpperCase()}
          </Pulsante>
        </Form>
      )
    )
  }
}
