/*
 * Draws the guest book, with its average, a paged list and five stars to tap. A star leads to a
 * prompt for the text, then to one for the signature where no name is known, and from there to
 * `writeInBook`. When the server returns the new entry, that change calls back `thank`, which puts
 * it on top of the list, closes the prompts and scrolls up.
 */
import {
  amount,
  apri_remoto,
  defineChange,
  htmlEntities,
  humanDate,
  InputModal,
  ialert,
  type Known,
  kept,
  NavigationService,
  number_format,
  optional,
  Page,
  PagedList,
  PagedRows,
  PromptModal,
  record,
  scrollToTop,
  state,
  text,
  words,
} from 'app'

const readGuest = record({ id: amount, nome: text, data: amount, stelle: amount, testo: text, risposta: text })
type Guest = Known<typeof readGuest>
const readWritten = record({ ospite: optional(readGuest), message: words })

/**
 * The callback travels with the data, so that the change, defined outside the class, can reach the
 * page that started it.
 */
type Entry = Pick<Guest, 'nome' | 'testo' | 'stelle'> & { thank(guest: Guest): unknown }

const TITLE = 'Libro degli ospiti'
const thanks = (nome: string) => `Grazie, ${nome}: il tuo ricordo è nel libro.`

const writeInBook = defineChange<Entry, Guest>({
  kind: 'ospiti.entry',
  title: () => TITLE,
  service: 'ospite_scrivi.php',
  // Picks the three values by name, which keeps the `thank` function out of the request.
  fields: ({ nome, testo, stelle }) => ({ nome, testo, stelle }),
  // Whoever changes a word writes no second entry.
  same: () => [],
  // Three outcomes: an entry means yes, a message without an entry means no with that text, and
  // neither gives undefined. The entry is looked at first, so a message beside it doesn't turn a
  // success into a refusal.
  read(answer) {
    const { ospite, message } = readWritten(answer)
    if (ospite) return { yes: ospite }
    return message ? { no: { text: message } } : undefined
  },
  // The name is what a customer typed, so it is escaped before it goes into HTML.
  words: ({ nome }) => htmlEntities(thanks(nome)),
  // Without the entry there is no page to call back, and a plain alert says thanks instead.
  show: (guest, entry) => (entry ? entry.thank(guest) : ialert(htmlEntities(thanks(guest.nome)), { title: TITLE })),
})

/** What to write, for one star to five. */
const INVITATIONS = [
  'Che cosa è andato storto? Leggiamo tutto.',
  'Che cosa possiamo fare meglio?',
  'Che cosa ti è piaciuto, e che cosa no?',
  'Racconta la tua serata a chi non è ancora venuto.',
  'Che bello! Racconta la tua serata a chi non è ancora venuto.',
]

/** The shop's guest book. */
export default class Ospiti extends Page {
  guests = kept(
    'guests',
    () => new PagedList('ospiti.php', { item: readGuest, answer: record({ totale: amount, media: amount }) }),
  )
  /**
   * Once this holds a name, the thanks take the place of the stars in `content`.
   */
  thanked = ''

  /**
   * The entry's page gets a copy, so changes made there don't reach the item in the list.
   */
  open(guest: Guest) {
    return apri_remoto(`ospite.html?id=${guest.id}`, guest.nome, { requestObject: { guest: { ...guest } } })
  }

  /** The text first, then who signs it: a customer who is signed in need not say. */
  write(stelle: number) {
    // `DATI` may be missing, and both names are then undefined. `stelle` runs from 1 to 5 and the
    // invitations from 0, so five stars take the one at index 4.
    const { nome, cognome } = state.DATI ?? {}
    return NavigationService.push(PromptModal, 'Il tuo ricordo', {
      message: INVITATIONS[stelle - 1],
      maxlength: 600,
      confirmCallback: testo => {
        if (!testo.trim()) return void ialert('Bastano due parole.')
        // Signs with the first name and an initial: Anna and Verdi give "Anna V.", and without a
        // surname it is just "Anna".
        if (nome) return this.save(cognome ? `${nome} ${cognome[0]}.` : nome, testo, stelle)
        return NavigationService.push(InputModal, 'La firma', {
          message: 'Come ti firmi?',
          maxlength: 40,
          confirmCallback: nome => nome.trim() && this.save(nome, testo, stelle),
        })
      },
    })
  }

  save(nome: string, testo: string, stelle: number) {
    // `show` calls this as `entry.thank(guest)`, so it finds the page's fields only if the method
    // is bound to the page.
    return writeInBook({ nome, testo, stelle, thank: this.thank })
  }

  async thank(guest: Guest) {
    this.thanked = guest.nome
    this.guests.items.unshift(guest)
    // There may be one prompt open or two, depending on whether the signature was asked for. Each
    // `pop` is awaited, so that the next check sees its result and the scrolling starts after the
    // last one.
    while (NavigationService.getLast()) await NavigationService.pop({ restoreBreadcrumb: true })
    await scrollToTop(300)
  }

  row(guest: Guest) {
    return (
      <button type="button" class="guest scheda" onClick={() => this.open(guest)}>
        <b>{guest.nome}</b>
        <time>{humanDate(guest.data, false)}</time>
        <span class="stars" role="img" aria-label={`${guest.stelle} stelle su 5`}>
          {'★'.repeat(guest.stelle)}
        </span>
        <span class="guest-text">{guest.testo}</span>
        {guest.risposta && <small>Tarvello ha risposto</small>}
      </button>
    )
  }

  content() {
    const { answer } = this.guests
    return (
      <>
        {answer && (
          <section class="guest-book">
            <p>
              <b>{number_format(answer.media, 1, ',')}</b> <span class="stars">★</span>{' '}
              {number_format(answer.totale, 0, ',', '.')} ricordi di chi è stato da noi
            </p>
            {this.thanked ? (
              <h2>{thanks(this.thanked)}</h2>
            ) : (
              <>
                <h2>E da te, com’è andata?</h2>
                <div class="guest-stars">
                  {INVITATIONS.map((_, i) => (
                    <button
                      type="button"
                      class="guest-star"
                      aria-label={i ? `${i + 1} stelle` : '1 stella'}
                      onClick={() => this.write(i + 1)}
                    >
                      ★
                    </button>
                  ))}
                </div>
              </>
            )}
          </section>
        )}
        <PagedRows list={this.guests} row={this.row} />
      </>
    )
  }
}
