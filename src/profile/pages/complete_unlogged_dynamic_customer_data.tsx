/*
 * Has a customer complete the shop's own form during a sign-in begun elsewhere. The handler owns
 * the fields and values; onShown() fills it from the login data or, with a token, from the server,
 * and the form stays hidden until then. save() hands it to saveCustomerForm, which validates
 * before sending.
 */
import {
  completeForm,
  customerValues,
  DynamicCustomerFormHandler,
  errore_passaggioDati,
  Form,
  hideSelfOrderCart,
  isYes,
  kept,
  type LoginInfo,
  l,
  Markup,
  Page,
  PrivacyLink,
  Pulsante,
  saveCustomerForm,
  state,
} from 'app'

/** Asks somebody who signs in from elsewhere for what the shop needs to know. */
export default class extends Page<
  'confirmCustomer',
  { loginInfo: LoginInfo; customerToken: string; confirmCustomer: number }
> {
  private customerToken = this.requestObject.customerToken
  /** Back from another page finds what has been typed. */
  handler = kept('data', () => new DynamicCustomerFormHandler({ isForCompletion: true }))

  override async onShown() {
    hideSelfOrderCart()
    const { customerToken } = this
    // Filling again would overwrite what she typed before she left, so a returning visit with a
    // filled form stops here.
    if (this.requestObject.isReturning && this.handler.isFilled) return
    const { loginInfo } = this.requestObject
    // One of the two sources is enough. Login data takes precedence, and the token is used to
    // fetch values only without it.
    if (!loginInfo && !customerToken) return errore_passaggioDati()
    this.handler.fill(loginInfo ? loginInfo.filledData : await customerValues(this, customerToken))
  }

  async save() {
    const { customerToken } = this
    const { confirmCustomer } = this.request
    const { additionalCustomerAttributes: more } = this.requestObject.loginInfo ?? {}
    // The confirmation may come with the request or with the request object; a yes in either sends
    // 1, otherwise 0. The additional attributes are sent as JSON text, and only when there is no
    // token.
    await saveCustomerForm(this.handler, completeForm, {
      confirmCustomer: Number([confirmCustomer, this.requestObject.confirmCustomer].some(isYes)),
      token: customerToken,
      additionalCustomerAttributes: customerToken || !more ? undefined : JSON.stringify(more),
    })
  }

  content() {
    return (
      <div id="dataCompletionFormWrapper" hidden={!this.handler.isFilled}>
        <Form>
          <Markup
            {...{ id: 'attiva_inserire_dati_mancanti_label' }}
            class="form-intro"
            text={state.GRUPPO?.mess_intestazione_completa_dati}
          />
          <div id="formWrapper">{this.handler.buildForm()}</div>
          <PrivacyLink />
          <Pulsante {...{ id: 'saveButton' }} type="submit" azione={this.save}>
            {l.salva.toUpperCase()}
          </Pulsante>
        </Form>
      </div>
    )
  }
}
