import {
  apri,
  capitalize,
  type Evento,
  exception,
  isYes,
  l,
  Markup,
  Page,
  plainText,
  state,
  webserviceAsync,
} from 'app'

type Answer = { message: string; evento: Evento }

/** One event: by its place among those of the home screen, or from the server by its id. */
export default class EventiDettaglio extends Page<'evento' | 'vetrina'> {
  evento = this.fromHome()

  fromHome(): Evento | undefined {
    const { evento, vetrina } = this.request
    const events = state.EVENTI ?? []
    return (vetrina === '1' ? events.filter(({ invetrina }) => isYes(invetrina)) : events)[Number(evento || Number.NaN)]
  }

  override async onShown() {
    const id = /^id:(.*)/.exec(this.request.evento ?? '')?.[1]
    if (id === undefined) return
    const { responseJSON } = await this.load(
      webserviceAsync<Answer>('eventi_1.1.php', { tipo: 'dettaglio', evento: id }, { json: true }),
    )
    if (responseJSON.message !== 'ok') throw exception()
    this.evento = responseJSON.evento
  }

  prenota_evento({ id, data }: Evento) {
    return apri(`prenotazioni.html?evento=${id}&data=${data}`)
  }

  openCoupon({ coupon_id }: Evento) {
    return apri(`coupon_new_dettaglio.html?categoria=1&id=${coupon_id}&single_item_mode=1`, 'DETTAGLIO')
  }

  override external_content() {
    const { evento } = this
    if (!evento) return undefined
    const hasCoupon = isYes(evento.coupon_id)
    const isBookable = isYes(evento.prenotabile)
    return (
      (hasCoupon || isBookable) && (
        <div class="event-bar">
          {hasCoupon && (
            <button type="button" class="pulsante secondario" onClick={() => this.openCoupon(evento)}>
              {plainText(evento.coupon_pulsante)}
            </button>
          )}
          {isBookable && (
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
