import {
  CardIntro,
  checkFields,
  type Dati,
  Form,
  hasCustomerForm,
  hideSelfOrderCart,
  ialert,
  l,
  login_fun,
  openPage,
  Page,
  Pulsante,
  readRecord,
  readSocialAnswer,
  TextField,
  typedCard,
  webserviceAsync,
} from 'app'

/** The sign-in of shops that know the holders of their cards by name. */
export default class LoginCardNominativo extends Page<'nomsg'> {
  ncard = ''
  nominativo = ''
  isSending = false

  override onShown() {
    hideSelfOrderCart()
  }

  async send() {
    if (!checkFields({ ncard: this.ncard, nominativo: this.nominativo.replace(/\s/g, '').length >= 3 })) return
    this.isSending = true
    const fields = { cardNumber: typedCard(this.ncard), name: this.nominativo }
    const asked = webserviceAsync('login_card_nominativo.php', fields, { json: true })
    // Who has gone on meanwhile may have signed in otherwise.
    const { responseJSON } = await this.live(asked.catch(() => ({ responseJSON: undefined })))
    const { success, message, data } = readSocialAnswer(responseJSON)
    this.isSending = false
    const loginInfo = readRecord(data.loginInfo)
    if (!success || !loginInfo) await ialert(message || l.err_login)
    else if (data.customerHasToCompleteData) await this.complete(loginInfo)
    else await login_fun(JSON.stringify(loginInfo))
  }

  private complete(loginInfo: Dati) {
    if (!hasCustomerForm())
      return openPage({ url: 'complete_unlogged_customer_data.html', requestObject: { loginInfo } })
    const requestObject = { customerToken: loginInfo.token }
    return openPage({ url: 'complete_unlogged_dynamic_customer_data.html', requestObject })
  }

  content() {
    return (
      <>
        {this.request.nomsg !== '1' && <CardIntro />}
        <Form>
          <TextField view={this} name="ncard" label={l.card_number} autocomplete="username" disabled={this.isSending} />
          <TextField view={this} name="nominativo" label={l.nome} kind="password" disabled={this.isSending} />
          <Pulsante type="submit" azione={this.send}>
            LOGIN
          </Pulsante>
        </Form>
      </>
    )
  }
}
