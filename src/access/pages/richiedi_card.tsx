/*
 * Once shown, asks whether the customer has already requested a card, and picks the notice by the
 * answer: already requested, not ready, or the shop's text with a button where the request is
 * offered.
 */
import {
  ConfirmationNotice,
  hasAskedForCard,
  isForCustomer,
  isOn,
  l,
  Nothing,
  Page,
  Pulsante,
  richiedi_card,
  state,
} from 'app'

const ICON = 'fa fa-credit-card'

/** A customer whose card is only provisional asks for a real one. */
export default class RichiediCard extends Page<'richiedi_card_tipo'> {
  hasAsked?: boolean

  override async onShown() {
    if (!isForCustomer()) return
    this.hasAsked = await this.live(hasAskedForCard())
  }

  content() {
    const text = state.GRUPPO?.mess_richiedi_card
    const isOffered = isOn('paginarichiedi')
    // Nothing is drawn until the answer is there, so no wrong notice shows first.
    if (this.hasAsked === undefined) return
    if (this.hasAsked) return <ConfirmationNotice icon={ICON} text={l.richiesta_card_gia_effettuata} />
    if (!text && !isOffered) return <Nothing text={l.card_not_ready} />
    return (
      <ConfirmationNotice icon={ICON} text={text}>
        {isOffered && <Pulsante azione={richiedi_card}>{l.richiedi_card}</Pulsante>}
      </ConfirmationNotice>
    )
  }
}
