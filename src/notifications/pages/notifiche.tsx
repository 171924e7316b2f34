/*
 * Loads the notifications once the page is shown, keeps them in a field and draws them in pages,
 * one row each. Loading the list and turning a page both level the read count with the received
 * one, which empties the badge.
 */
import {
  addressAction,
  controlla_connessione,
  entriesOf,
  type Known,
  l,
  Markup,
  Page,
  Pages,
  pareggia_notifiche_lette,
  record,
  run,
  text,
  webserviceAsync,
  words,
} from 'app'

const readNotification = record({
  titolo: words,
  messaggio: text,
  data_mese: words,
  data_giorno: text,
  /** "nessuna" stands for none. */
  azione: text,
  azione_descrizione: words,
})
type Notification = Known<typeof readNotification>

/** What the shop has sent to its customers. Who sees the list has read it all. */
export default class Notifiche extends Page {
  /**
   * Undefined until an answer has come, and nothing is drawn then; an empty array shows the text
   * for no notifications.
   */
  notifications?: Notification[]
  pagina_corrente = 1

  override async onShown() {
    const answer = await this.load(webserviceAsync('notifiche.php', {}, { backup: 1 }))
    // Stopping here leaves the list and the read count as they were.
    if (!controlla_connessione(1)) return
    this.notifications = answer.responseText ? entriesOf(answer).map(readNotification) : []
    pareggia_notifiche_lette()
  }

  paginazione(step: 1 | -1) {
    this.pagina_corrente += step
    // More may have been counted since the list was loaded.
    pareggia_notifiche_lette()
  }

  content() {
    if (!this.notifications) return undefined
    return (
      <div id="notifiche">
        <Pages
          items={this.notifications}
          page={this.pagina_corrente}
          onTurn={this.paginazione}
          list={shown => <ul class="scheda">{shown.map(this.row)}</ul>}
          empty={l.no_notifications}
        />
      </div>
    )
  }

  row({ titolo, messaggio, data_mese, data_giorno, azione, azione_descrizione }: Notification) {
    // Without an action the row takes no click. The button has no handler of its own: its click
    // bubbles up to the row.
    const opens = addressAction(azione, azione_descrizione)
    return (
      // A link in the message has already done its work.
      <li onClick={opens && (event => event.defaultPrevented || run(opens))}>
        <div class="date">
          <span>{data_mese}</span>
          {data_giorno}
        </div>
        <div class="text">
          {opens ? <button type="button">{titolo}</button> : <strong>{titolo}</strong>}
          <Markup text={messaggio} {...{ 'data-sent': '' }} />
        </div>
        {opens && <i class="fa fa-angle-right" />}
      </li>
    )
  }
}
