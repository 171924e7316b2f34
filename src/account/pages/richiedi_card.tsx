/*
 * Reads a marker file to learn whether the card was already requested, then shows a notice, or the
 * shop's text with a request button.
 */
import {
  cardRequestMarker,
  file_leggi,
  isForCustomer,
  l,
  Markup,
  Nothing,
  option,
  Page,
  Pulsante,
  richiedi_card,
  state,
} from 'app'

/** A customer whose card is only provisional asks for a real one. */
export default class RichiediCard extends Page<'richiedi_card_tipo'> {
  /**
   * Stays undefined until the marker has been read, and content draws nothing meanwhile.
   */
  hasAsked?: boolean

  override async onShown() {
    if (!isForCustomer()) return
    // A failed read gives an empty string and so counts as not yet asked.
    const marker = await this.live(file_leggi(cardRequestMarker(), 'app').catch(() => ''))
    this.hasAsked = marker === 'ok'
  }

  content() {
    const text = state.GRUPPO?.mess_richiedi_card
    const isOffered = option('paginarichiedi') === 'si'
    if (this.hasAsked === undefined) return
    if (this.hasAsked) return <Markup class="card-request" text={l.richiesta_card_gia_effettuata} />
    if (!text && !isOffered) return <Nothing />
    return (
      <div class="card-request">
        <Markup text={text} />
        {isOffered && <Pulsante azione={richiedi_card}>{l.richiedi_card}</Pulsante>}
      </div>
    )
  }
}
