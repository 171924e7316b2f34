import { apri_briciola, openPage, Page, redirect, state } from 'app'

/** For tiles and links: a customer's card, or the form that asks for it. */
export default class LoginSoloCard extends Page {
  override onShown() {
    if (!state.LOGIN) return redirect('login_card.html')
    // The card that she has signed in with lay over this page.
    if (this.requestObject.isReturning) return apri_briciola()
    return openPage({ url: 'card.html', redirectMode: true, transition_direction: 'no' })
  }

  content() {
    return undefined
  }
}
