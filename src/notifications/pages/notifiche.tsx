import {
  addressAction,
  controlla_connessione,
  l,
  Markup,
  Page,
  pareggia_notifiche_lette,
  parseJson,
  plainText,
  run,
  webservice,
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

const N = 10

const isNotification = (entry: unknown): entry is Notification => !!entry && typeof entry === 'object'

/** What the shop has sent to its customers. Who sees the list has read it all. */
export default class Notifiche extends Page {
  notifications?: Notification[]
  pagina_corrente = 1

  get totale_pagine() {
    return Math.ceil((this.notifications?.length ?? 0) / N)
  }

  override async onShown() {
    const answer = parseJson(await this.live(webservice('notifiche.php', {}, { backup: 1 })))
    if (!controlla_connessione(1)) return
    const entries = Object.values(Object(answer))
    this.notifications = entries.filter(isNotification)
    // A failure, or a server's word about one, is nothing that has been seen.
    if (answer && this.notifications.length === entries.length) pareggia_notifiche_lette()
  }

  paginazione(step: 1 | -1) {
    this.pagina_corrente += step
    pareggia_notifiche_lette()
  }

  content() {
    if (!this.notifications) return undefined
    const first = (this.pagina_corrente - 1) * N
    return (
      <div id="notifiche">
        {this.counter()}
        <ul class="scheda">{this.notifications.slice(first, first + N).map(this.row)}</ul>
        {this.counter()}
      </div>
    )
  }

  counter() {
    const { notifications, pagina_corrente, totale_pagine } = this
    return (
      <div class="counter">
        {this.arrow(-1, pagina_corrente > 1)}
        <span>
          Tot.: {notifications?.length} pag.: {pagina_corrente} / {totale_pagine}
        </span>
        {this.arrow(1, pagina_corrente < totale_pagine)}
      </div>
    )
  }

  arrow(step: 1 | -1, isOpen: boolean) {
    return (
      <button
        type="button"
        aria-label={step > 0 ? l.continua : l.back}
        disabled={!isOpen}
        onClick={() => this.paginazione(step)}
      >
        <i class={`fa fa-angle-${step > 0 ? 'right' : 'left'}`} />
      </button>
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
          <Markup text={messaggio} />
        </div>
        {opens && <i class="fa fa-angle-right" />}
      </li>
    )
  }
}
