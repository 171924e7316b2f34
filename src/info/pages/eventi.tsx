import {
  carica_eventi_dettaglio,
  type Evento,
  kept,
  l,
  list,
  Markup,
  Nothing,
  nocache,
  optional,
  Page,
  readEvento,
  record,
  setupTabs,
  state,
  type TabElement,
  text,
  webserviceAsync,
} from 'app'

const readAnswer = record({
  message: text,
  /** Not all shops tell what is on today. */
  oggi: optional(list(readEvento)),
  prossimi: list(readEvento),
  passati: list(readEvento),
})

const Card = ({ evento }: { evento: Evento }) => (
  <button type="button" class="event-card scheda" onClick={() => carica_eventi_dettaglio(`id:${evento.id}`)}>
    <span class="event-picture" style={{ aspectRatio: 1 / state.IMAGES_RATIO }}>
      <img src={nocache(evento.foto, 1)} alt="" />
    </span>
    <Markup tag="b" class="titoli" text={evento.titolo} />
    <Markup tag="small" text={evento.sottotitolo} />
  </button>
)

/** A list by its title. An empty one says so, in words of the shop. */
const tab = (title: string, events: Evento[], nothing?: string): TabElement => ({
  title,
  content: () =>
    events.length ? events.map(evento => <Card key={evento.id} evento={evento} />) : <Nothing text={nothing} />,
})

/** What is on in the shop: today, soon, and what has been. */
export default class Eventi extends Page<'evento'> {
  /** Back from an event leads to the list that it was chosen from. */
  tabs = kept('tabs', () => setupTabs())
  isEmpty = false

  override async onShown() {
    const { evento } = this.request
    // The event takes this page's place: back would lead here, and from here to the event again.
    if (evento) return carica_eventi_dettaglio(evento, '', '', 'no', state.CRONOLOGIA.at(-1))
    const { responseJSON } = await this.load(webserviceAsync('eventi_1.1.php', { tipo: 'elenco' }, { json: true }))
    const { message, oggi, prossimi, passati } = readAnswer(responseJSON)
    this.isEmpty = message !== 'ok'
    const tabs = [
      ...(oggi ? [tab(l.oggi, oggi, state.GRUPPO?.mess_nessun_evento_oggi)] : []),
      tab(l.prossimi, prossimi),
      tab(l.eventi_passati, passati),
    ]
    this.tabs.init(this.isEmpty ? [] : tabs)
  }

  override briciola_extension() {
    return this.tabs.header()
  }

  content() {
    return this.isEmpty ? <Nothing /> : this.tabs.content()
  }
}
