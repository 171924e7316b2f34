/*
 * Shows the error text that a card was already requested.
 */
import { error_text, l, Page } from 'app'

export default class RichiediCardGiaEffettuata extends Page {
  override onShown() {
    error_text(l.richiesta_card_gia_effettuata)
  }

  content() {
    return undefined
  }
}
