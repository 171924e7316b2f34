import {
  carica_eventi_dettaglio,
  type Evento,
  l,
  Markup,
  no_connection_text,
  nocache,
  Page,
  setupTabs,
  state,
  type TabElement,
  type Tabs,
  webserviceAsync,
} from 'app'

type Answer = { message: string; oggi?: Evento[]; prossimi?: Evento[]; passati?: Evento[] }

const Card = ({ evento }: { evento: Evento }) => (
  <button type="button" class="event" onClick={() => carica_eventi_dettaglio(`id:${evento.id}`)}>
    <span class="event-picture" style={{ aspectRatio: 1 / state.IMAGES_RATIO }}>
      <img src={nocache(evento.foto, 1)} alt="" />
    </span>
    <Markup tag="b" class="titoli" text={evento.titolo} />
    <Markup tag="small" text={evento.sottotitolo} />
  </button>
)

/** A list by its title. An empty one says so, in words of the shop. */
const tab = (title: string, events: Evento[] = [], nothing = state.GRUPPO?.mess_nessun_contenuto): TabElement => ({
  title,
  content: () =>
    events.length ? (
      events.map(evento => <Card key={evento.id} evento={evento} />)
    ) : (
      <Markup class="nothing titoli" text={nothing} />
    ),
})

/** Back from an event leads to the list that it was chosen from. */
let lastTabs: Tabs | undefined

/** What is on in the shop: today, soon, and what has been. */
export default class Eventi extends Page<'evento'> {
  tabs?: Tabs
  isEmpty = false

  override async onShown() {
    const { evento } = this.request
    // The event takes this page's place: back would lead here, and from here to the event again.
    if (evento) return carica_eventi_dettaglio(evento, '', '', 'no', state.CRONOLOGIA.at(-1))
    state.mainLoader = true
    const call = webserviceAsync<Answer>('eventi_1.1.php', { tipo: 'elenco' }, { json: true })
    const answer = await this.live(call.catch(() => undefined))
    if (!answer) return no_connection_text()
    state.mainLoader = false
    this.show(answer.responseJSON)
  }

  show({ message, oggi, prossimi, passati }: Answer) {
    this.isEmpty = message !== 'ok'
    if (this.isEmpty) return
    if (!lastTabs || !this.requestObject.isReturning) lastTabs = setupTabs()
    lastTabs.init([
      ...(oggi ? [tab(l.oggi, oggi, state.GRUPPO?.mess_nessun_evento_oggi)] : []),
      tab(l.prossimi, prossimi),
      tab(l.eventi_passati, passati),
    ])
    this.tabs = lastTabs
  }

  override briciola_extension() {
    return this.tabs?.header()
  }

  content() {
    if (this.isEmpty) return <Markup class="nothing titoli" text={state.GRUPPO?.mess_nessun_contenuto} />
    return this.tabs?.content()
  }
}
