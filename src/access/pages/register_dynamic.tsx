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
  register,
  register_fail,
  register_success,
  timeToSend,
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
    const { phoneFormFieldId, emailFormFieldId, passwordFormFieldId } = handler.settings
    const [telefono, email, password] = [phoneFormFieldId, emailFormFieldId, passwordFormFieldId].map(id =>
      String(handler.getFieldValueById(id) ?? ''),
    ) as [string, string, string]
    await register({
      fields: { formOutput },
      email,
      password,
      timeout: timeToSend(formOutput),
      heed: answer => register_success(answer, { telefono, email }, this.request.redirect_on_register),
      fail: register_fail,
    })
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
