/*
 * Sets the title and sends the customer on to BringAFriendModal, drawing nothing itself.
 */
import { BringAFriendModal, l, Page, redirectToNavigationService, state } from 'app'

export default class BringAFriend extends Page {
  override onShown() {
    state.ultimo_titolo = l.bring_a_friend
    return redirectToNavigationService(BringAFriendModal)
  }
  content() {
    return undefined
  }
}
