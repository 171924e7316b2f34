import { apri_remoto, Page, state } from 'app'

/** Leads to the search for a card, with all that it was opened with. */
export default class CardScegli extends Page<'pagSuccessiva'> {
  search() {
    const query = this.request.pagSuccessiva ? `?${state.QUERY_STRING}` : ''
    return apri_remoto(`cerca_per_card.html${query}`, 'Cerca Card')
  }

  content() {
    return (
      <div class="desk">
        <button type="button" class="pulsante" onClick={this.search}>
          Cerca Card
        </button>
      </div>
    )
  }
}
