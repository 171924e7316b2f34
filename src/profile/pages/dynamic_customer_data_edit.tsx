import {
  AccountActions,
  CardBox,
  capitalize,
  customerData,
  customerValues,
  DynamicCustomerFormHandler,
  deleteAccount,
  Form,
  hideSelfOrderCart,
  iconfirmPromise,
  isOn,
  kept,
  l,
  Page,
  PrivacyLink,
  Pulsante,
  redirect,
  saveCustomerForm,
  saveForm,
  state,
} from 'app'
import { nextTick } from 'vue'

const SURE =
  "Sei sicuro di voler eliminare il tuo account? L'azione non è reversibile, tutti i tuoi dati andranno persi."

/** The customer's own place, in a shop that defines its form: her card, her data, her way out. */
export default class extends Page<'consentMode' | 'dati_contatto_obbligatori'> {
  private isForConsent = !!this.request.consentMode
  private mustRenew = !!state.DATI?.handleExpiredConsent
  /** Back from another page finds what she has changed. */
  handler = kept(`form of ${state.DATI?.id}`, () => new DynamicCustomerFormHandler({ isForConsent: this.isForConsent }))

  override async onShown() {
    hideSelfOrderCart()
    if (this.requestObject.isReturning && this.handler.isFilled) return
    const { DATI } = state
    // Until the form has come it keeps her from nothing else.
    if (DATI && this.isForConsent) DATI.handleExpiredConsent = false
    const values = await customerValues(this)
    if (DATI) DATI.handleExpiredConsent = this.mustRenew
    this.handler.fill(values)
    await nextTick()
    if (this.request.dati_contatto_obbligatori === '1') return this.markMissing()
  }

  /** The last one that is marked gets the focus. */
  private markMissing() {
    const { email, cellulare } = customerData()
    const { emailFormFieldId, phoneFormFieldId } = this.handler.settings
    const missing = [...(cellulare ? [] : [phoneFormFieldId]), ...(email ? [] : [emailFormFieldId])]
    const fields = missing.map(id => this.handler.getOwnField(id))
    // A shop may not have it on this form.
    if (fields.includes(undefined)) return redirect('dati_obbligatori.html')
    for (const field of fields) if (field) this.handler.setFieldOnErrorState(field)
  }

  save() {
    return saveCustomerForm(this.handler, saveForm)
  }

  async deleteAccount() {
    if (await iconfirmPromise(SURE, 'Attenzione', ['Si, elimina', 'No, annulla'])) await deleteAccount({})
  }

  content() {
    return (
      <div id="dati_anagrafica" hidden={!this.handler.isFilled}>
        {!this.isForConsent && <CardBox />}
        <Form>
          <div id="formWrapper">{this.handler.buildForm()}</div>
          <PrivacyLink />
          <Pulsante {...{ id: 'btn_salva' }} type="submit" azione={this.save}>
            {capitalize(l.salva_modifiche)}
          </Pulsante>
        </Form>
        {!this.isForConsent && (
          <div class="customer-account">
            <AccountActions />
            {isOn('logout_abilitato') && (
              <button type="button" id="btn_elimina" onClick={this.deleteAccount}>
                Elimina account
              </button>
            )}
          </div>
        )}
      </div>
    )
  }
}
