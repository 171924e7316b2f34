/*
 * Shows one event with its picture, its text and a bar of buttons for coupon and booking. The
 * request's `evento` is either an index into `state.EVENTI`, resolved while the page is created,
 * or `id:` and an id, for which the server is asked once the page is shown. Until that answer is
 * there, nothing is drawn.
 */
import {
  apri,
  capitalize,
  type Evento,
  exception,
  l,
  Markup,
  Page,
  readEvento,
  record,
  state,
  text,
  webserviceAsync,
} from 'app'

const readAnswer = record({ message: text, evento: readEvento })

/** One event: by its place among those of the home screen, or from the server by its id. */
export default class EventiDettaglio extends Page<'evento' | 'vetrina'> {
  evento = this.fromHome()

  fromHome(): Evento | undefined {
    const { evento, vetrina } = this.request
    const events = state.EVENTI ?? []
    // With `vetrina` set to 1 the index counts only events that have `invetrina`. A missing index
    // becomes NaN and finds nothing, whereas `Number('')` would be 0 and give the first event.
    // `id:12` is NaN as well.
    return (vetrina === '1' ? events.filter(({ invetrina }) => invetrina) : events)[Number(evento || Number.NaN)]
  }

  override async onShown() {
    // `id:12` gives `12`, and a plain `3` gives undefined, which leaves the event from the home
    // screen in place.
    const id = /^id:(.*)/.exec(this.request.evento ?? '')?.[1]
    if (id === undefined) return
    const { responseJSON } = await this.load(
      webserviceAsync('eventi_1.1.php', { tipo: 'dettaglio', evento: id }, { json: true }),
    )
    const { message, evento } = readAnswer(responseJSON)
    // Thrown before the event is assigned, so a refused answer is not drawn.
    if (message !== 'ok') throw exception()
    this.evento = evento
  }

  prenota_evento({ id, data }: Evento) {
    return apri(`prenotazioni.html?evento=${id}&data=${data}`)
  }

  openCoupon({ coupon_id }: Evento) {
    return apri(`coupon_new_dettaglio.html?categoria=1&id=${coupon_id}&single_item_mode=1`, 'DETTAGLIO')
  }

  /**
   * Without a coupon and without booking there is no bar at all.
   */
  override external_content() {
    const { evento } = this
    if (!evento) return undefined
    const { coupon_id, coupon_pulsante, prenotabile } = evento
    return (
      (coupon_id || prenotabile) && (
        <div class="event-bar">
          {coupon_id && (
            <button type="button" class="pulsante secondario" onClick={() => this.openCoupon(evento)}>
              {coupon_pulsante}
            </button>
          )}
          {prenotabile && (
            <button type="button" class="pulsante" onClick={() => this.prenota_evento(evento)}>
              {capitalize(l.prenota)}
            </button>
          )}
        </div>
      )
    )
  }

  content() {
    const { evento } = this
    return (
      evento && (
        <article class="event-page scheda">
          <img src={evento.foto2 || evento.foto} alt="" />
          <Markup tag="h2" class="titoli" text={evento.titolo} />
          <hr />
          {evento.sottotitolo && <Markup class="event-subtitle" text={evento.sottotitolo} />}
          <Markup text={evento.descrizione} />
        </article>
      )
    )
  }
}
