import { CardIntro, CardSignIn, hideSelfOrderCart, l, login_card, Page } from 'app'

/** The sign-in with a card. */
export default class LoginCard extends Page<'nomsg'> {
  ncard = ''
  password = ''

  override onShown() {
    hideSelfOrderCart()
  }

  send() {
    const { ncard, password } = this
    return login_card({ ncard, password })
  }

  content() {
    return (
      <>
        {this.request.nomsg !== '1' && <CardIntro />}
        <CardSignIn view={this} label={l.n_card} send={this.send} />
      </>
    )
  }
}
