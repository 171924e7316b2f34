/*
 * Searches customers by name while the operator types and passes the chosen card on to the page
 * named by pagSuccessiva. Each input runs carica_elenco_contatti, which empties the list and
 * restarts it with the new text. `found` remembers what was searched and how many there are, and
 * content uses it to choose between the hint and the results.
 */
import {
  byToken,
  chat_immagine_cliente,
  field,
  focusField,
  htmlEntities,
  isForCustomer,
  type Known,
  kept,
  l,
  Nothing,
  number,
  openNext,
  Page,
  PagedList,
  PagedRows,
  record,
  text,
  zoom_image,
} from 'app'

const readCustomer = record({ nome: text, card: text, img: record({ src: text }) })

/**
 * Shorter texts start no search: "Ross" with 4 characters waits, "Rossi" with 5 is sent.
 */
const SHORTEST = 5

const newList = () =>
  new PagedList('cerca_card_da_cliente.php', {
    item: readCustomer,
    answer: record({ numero_clienti: number }),
    fields: { skip_temp: 1 },
    paging: byToken('clienti', ''),
  })

/** Finds a customer by her name, for what the operator wants to do with her card. */
export default class CercaCardPerNomeCognome extends Page<'pagSuccessiva'> {
  cerca = ''
  list = kept('list', newList)
  /** What the list on screen was searched for; nothing yet. */
  found = kept('found', () => ({ text: '', count: 0 }))

  override onShown() {
    // The field gets the focus only while nothing has been searched, not over results already on
    // screen.
    if (isForCustomer() && !this.found.text) void focusField('cerca')
  }

  override customOnResumeHandler() {
    this.carica_elenco_contatti()
  }

  carica_elenco_contatti() {
    // Text cut below the limit leaves the earlier results and their `found.text` on screen.
    if (this.cerca.length < SHORTEST) return
    // Set before the answer arrives, so the page changes from the hint to the list at once.
    this.found.text = this.cerca
    // Whoever taps must not get somebody of the search before.
    Object.assign(this.list, { items: [], answer: undefined })
    void this.list.restart({ skip_temp: 1, cerca: this.cerca }).then(() => {
      // The server's total counts customers on pages not loaded yet; without it the number of
      // loaded rows stands in.
      this.found.count = this.list.answer?.numero_clienti ?? this.list.items.length
    })
  }

  content() {
    const tied = field(this, 'cerca')
    const onInput = (event: Event) => {
      // Must run before the search, which reads its text from `cerca`.
      tied.onInput(event)
      this.carica_elenco_contatti()
    }
    return (
      <div class="desk">
        <div class="desk-search">
          <i class="fa fa-search" />
          <input
            id="cerca"
            type="search"
            autocomplete="off"
            spellcheck={false}
            aria-label={l.search_customer}
            placeholder={l.search_customer}
            {...tied}
            onInput={onInput}
          />
        </div>
        {this.found.text ? (
          <>
            {this.list.items.length > 0 && <p role="status">{this.found.count} Risultati trovati</p>}
            <PagedRows list={this.list} row={this.row} empty="nessun risultato trovato" />
          </>
        ) : (
          <Nothing text={l.search_customer_hint} />
        )}
      </div>
    )
  }

  row({ nome, card, img }: Known<typeof readCustomer>) {
    const src = chat_immagine_cliente(img.src)
    const picture = <img src={src} alt="" loading="lazy" />
    return (
      <div class="scheda desk-customer">
        {img.src && (
          <button
            type="button"
            aria-label={nome}
            onClick={() => zoom_image([{ src, descrizione: htmlEntities(nome) }])}
          >
            {picture}
          </button>
        )}
        <button type="button" class="desk-name" onClick={() => this.aggancia_card(card)}>
          {!img.src && picture}
          <span>
            <strong>{nome}</strong>
            {card && !card.startsWith('temp') && <small>N. Card : {card}</small>}
          </span>
          <i class="fa fa-angle-right" />
        </button>
      </div>
    )
  }

  aggancia_card(card: string) {
    return openNext(this.request.pagSuccessiva, card)
  }
}
