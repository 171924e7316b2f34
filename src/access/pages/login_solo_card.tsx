import { openPage, Page, redirect, state } from 'app'

/** For tiles and links: a customer's card, or the form that asks for it. */
export default class LoginSoloCard extends Page {
  override onShown() {
    if (!state.LOGIN) return redirect('login_card.html')
    return openPage({ url: 'card.html', redirectMode: true, transition_direction: 'no' })
  }

  content() {
    return undefined
  }
}
