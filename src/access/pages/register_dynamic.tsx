import {
  capitalize,
  DynamicCustomerFormHandler,
  Form,
  formOutputField,
  hasForbiddenSign,
  ialert,
  kept,
  l,
  Page,
  PrivacyLink,
  Pulsante,
  register_fail,
  register_success,
  timeToSend,
  webserviceAsync,
} from 'app'

/** The registration of a shop that has a form of its own. It lies in the sign-in page, and gets its query. */
export default class RegisterDynamic extends Page<'redirect_on_register'> {
  /** Back from another page finds what has been typed. */
  handler = kept(
    'registration',
    () => new DynamicCustomerFormHandler({ isForRegistration: true, additionalLabelClass: 'light-container-text' }),
  )

  async register() {
    const { handler } = this
    const { valid, message } = handler.validateForm()
    // The button is free again while a message is read.
    if (!valid) return void ialert(message)
    if (hasForbiddenSign(handler)) return
    const formOutput = formOutputField(handler)
    const sent = webserviceAsync('register.php', { formOutput }, { timeout: timeToSend(formOutput) })
    const answer = await this.live(sent.catch(() => undefined))
    if (!answer) return register_fail()
    const { phoneFormFieldId, emailFormFieldId } = handler.settings
    const telefono = String(handler.getFieldValueById(phoneFormFieldId) ?? '')
    const email = String(handler.getFieldValueById(emailFormFieldId) ?? '')
    await register_success(answer.responseText, { telefono, email }, this.request.redirect_on_register)
  }

  content() {
    return (
      <Form>
        <div id="formWrapper">{this.handler.buildForm()}</div>
        <div id="lang_info_read_privacy_policy" class="privacy-line">
          <i class="fa fa-info-circle" /> <PrivacyLink />
        </div>
        <Pulsante type="submit" azione={this.register} {...{ id: 'pulsante_registrati' }}>
          {capitalize(l.registrati)}
        </Pulsante>
      </Form>
    )
  }
}
