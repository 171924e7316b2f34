/*
 * Offers two ways to find a card and opens the chosen search page with the query string that this
 * page was given.
 */
import { apri_remoto, l, Page, state } from 'app'

/** Leads to the searches for a card, with all that it was opened with. */
export default class ScegliCard extends Page {
  search(page: string, title: string) {
    // An empty query string stays empty, so that no lone question mark is added; a=1 becomes ?a=1.
    const query = state.QUERY_STRING && `?${state.QUERY_STRING}`
    return apri_remoto(page + query, title)
  }

  content() {
    return (
      <div class="desk">
        <button type="button" class="pulsante" onClick={() => this.search('cerca_per_card.html', 'Cerca Card')}>
          Cerca Card
        </button>
        <p class="or-else">{l.oppure}</p>
        <button
          type="button"
          class="pulsante"
          onClick={() => this.search('cerca_card_per_nome_cognome.html', 'Cerca Cliente')}
        >
          Cerca Cliente
        </button>
      </div>
    )
  }
}
