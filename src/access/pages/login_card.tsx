import { CardIntro, CardSignIn, hideSelfOrderCart, l, login_card, Page, state } from 'app'

const SHOPS_WITH_LETTERS = ['443', '496']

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
    const hasLetters = SHOPS_WITH_LETTERS.includes(String(state.GRUPPO?.pid))
    return (
      <>
        {this.request.nomsg !== '1' && <CardIntro />}
        <CardSignIn view={this} label={l.n_card} hasLetters={hasLetters} send={this.send} />
      </>
    )
  }
}
