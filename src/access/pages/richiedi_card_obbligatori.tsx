import { apri, l, Markup, Page } from 'app'

/** Tells what a customer has to fill in before she can ask for a card. */
export default class RichiediCardObbligatori extends Page {
  content() {
    return (
      <div class="result">
        <i class="fa fa-times-circle result-error" />
        <div class="descrizione">
          <Markup tag="p" text={l.per_richiedere} />
          <ul class="missing-data">
            <li>{l.data_nascita};</li>
            <li>{l.foto_personale};</li>
          </ul>
        </div>
        <button type="button" class="pulsante" onClick={() => apri('anagrafica.html', l.i_miei_dati)}>
          {l.aggiorna_dati}
        </button>
      </div>
    )
  }
}
