import {
  addressAction,
  controlla_connessione,
  l,
  Markup,
  Page,
  Pages,
  pareggia_notifiche_lette,
  plainText,
  run,
  webserviceAsync,
} from 'app'

type Notification = {
  titolo: string
  messaggio: string
  data_mese: string
  data_giorno: string
  /** "nessuna" stands for none. */
  azione?: string
  azione_descrizione?: string
}

const isNotification = (entry: unknown): entry is Notification => typeof entry === 'object'

/** What the shop has sent to its customers. Who sees the list has read it all. */
export default class Notifiche extends Page {
  notifications?: Notification[]
  pagina_corrente = 1

  override async onShown() {
    const answer = await this.load(webserviceAsync('notifiche.php', {}, { backup: 1, json: true }))
    if (!controlla_connessione(1)) return
    const entries = Object.values(Object(answer.responseJSON)).filter(entry => entry !== null)
    // A server's word about a failure is nothing that has been seen.
    if (typeof answer.responseJSON !== 'object' || !entries.every(isNotification)) throw answer
    this.notifications = entries
    pareggia_notifiche_lette()
  }

  paginazione(step: 1 | -1) {
    this.pagina_corrente += step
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
    const opens = addressAction(azione, azione_descrizione)
    return (
      // A link in the message has already done its work.
      <li onClick={opens && (event => event.defaultPrevented || run(opens))}>
        <div class="date">
          <span>{data_mese}</span>
          {data_giorno}
        </div>
        <div class="text">
          {opens ? <button type="button">{plainText(titolo)}</button> : <strong>{plainText(titolo)}</strong>}
          <Markup text={messaggio} {...{ 'data-sent': '' }} />
        </div>
        {opens && <i class="fa fa-angle-right" />}
      </li>
    )
  }
}
