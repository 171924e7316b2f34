/*
 * Serves the shop's events from a fixed programme whose dates are counted from the current day, so
 * it never runs out. Every request builds its records anew through record, and nothing is stored.
 * eventi_1.1.php answers with one event or with all of them in three groups, eventi.php with a
 * flat list. Both match records to PROGRAMME by index, so the two must keep the same order.
 */
import type { Instance } from '../../server/registry'
import { legacy } from '../../service'

/**
 * inDays counts from today and is negative for the past. What stands in when follows the day in
 * the subtitle. An entry without invetrina gets 0 from record.
 */
type Planned = { inDays: number; when: string; titolo: string; descrizione: string; foto: string; invetrina?: 1 }

/** The demo shop always has something on today, something soon and something to look back on. */
const PROGRAMME: Planned[] = [
  {
    inDays: 0,
    when: 'dalle 19:30 · ingresso libero',
    titolo: 'Pizza e vinili',
    foto: 'event-vinili',
    invetrina: 1,
    descrizione: `<p>Dodici pizze, dodici pollici. Stasera il giradischi sta accanto al forno: Nora sceglie i dischi, voi la
      pizza, e chi porta un vinile da casa sente il suo lato preferito.</p>
      <p>La cucina resta aperta fino alle 23:30, la musica un po’ di più.</p>`,
  },
  {
    inDays: 3,
    when: 'ore 20:00 · 32 € a persona',
    titolo: 'Una sera, sei calici',
    foto: 'event-calici',
    invetrina: 1,
    descrizione: `<p>Tre colline, sei vini e chi li fa. Con Marta Gelsi assaggiamo due Pignoletto, un’Albana macerata e tre
      Sangiovese di età diverse, ognuno con il suo boccone.</p>
      <ul><li>Crescentine e mortadella</li><li>Tortelloni burro e salvia</li><li>Formaggio di fossa e saba</li></ul>
      <p>Posti a tavola: ventiquattro.</p>`,
  },
  {
    inDays: 9,
    when: 'ore 16:00 · 5–10 anni · 12 €',
    titolo: 'Mani in pasta',
    foto: 'event-mani',
    descrizione: `<p>Un pomeriggio di farina fino ai gomiti. I bambini impastano, stendono e condiscono la loro pizza, poi la
      guardano gonfiarsi nel forno a legna e se la mangiano.</p>
      <p>Grembiule e cappello li mettiamo noi. I genitori possono restare: il caffè è pronto.</p>
      <p>Diteci delle allergie quando arrivate.</p>`,
  },
  {
    inDays: 16,
    when: 'dalle 19:00 · 18 € a persona',
    titolo: 'La lunga notte della pizza',
    foto: 'event-lunga',
    invetrina: 1,
    descrizione: `<p>Una tavola sola, lunga quanto la sala, e pizze di due metri che passano di mano in mano: margherita, zucca e
      salsiccia, patate e rosmarino, e quella segreta di Ivano.</p>
      <p>Si mangia finché ce n’è. Di solito ce n’è.</p>`,
  },
  {
    inDays: 24,
    when: 'ore 21:00 · concerto e cena alla carta',
    titolo: 'Jazz e tagliatelle',
    foto: 'event-jazz',
    descrizione: `<p>Il trio di Elio Savenna suona tra i tavoli: contrabbasso, tromba e spazzole. In cucina solo tagliatelle,
      con cinque sughi e nessuna fretta.</p>`,
  },
  {
    inDays: -12,
    when: 'ore 10:30',
    titolo: 'La sfoglina racconta',
    foto: 'event-sfoglina',
    descrizione: `<p>La signora Bruna ha tirato la sfoglia davanti a tutti, raccontando tre generazioni di tortellini. Ne abbiamo
      chiusi ottocentosei, alcuni persino belli.</p><p>Grazie a chi c’era: lo rifaremo in primavera.</p>`,
  },
  {
    inDays: -31,
    when: 'ore 20:30',
    titolo: 'Formaggi e mieli',
    foto: 'event-formaggi',
    descrizione: `<p>Nove formaggi dell’Appennino, nove mieli, un solo vincitore per alzata di forchetta: il pecorino di grotta
      con il miele di castagno.</p>`,
  },
]

const dayIn = (days: number) => {
  const date = new Date()
  // setDate carries over the end of a month: three days after 30 April is day 33, which becomes 3
  // May. Negative counts go back in the same way.
  date.setDate(date.getDate() + days)
  return date
}

/**
 * inDays, when and foto are taken out of the event first. Otherwise the spread at the end would
 * send the first two along and put the bare picture name over the full address.
 */
const record = ({ inDays, when, foto, ...event }: Planned, index: number, { url }: Instance) => {
  const date = dayIn(inDays)
  // Italian weekdays come in small letters, so the first letter is raised for the start of the
  // subtitle: "venerdì 5 marzo" becomes "Venerdì 5 marzo, ore 20:00". An event of today says
  // "Stasera" instead.
  const day = date.toLocaleDateString('it-IT', { weekday: 'long', day: 'numeric', month: 'long' })
  return {
    id: index + 1,
    sottotitolo: `${inDays ? day[0].toUpperCase() + day.slice(1) : 'Stasera'}, ${when}`,
    foto: `${url}/shop/${foto}.webp`,
    foto2: '',
    data: date.toLocaleDateString('it-IT', { day: '2-digit', month: '2-digit', year: 'numeric' }),
    prenotabile: 0,
    coupon_id: '0',
    coupon_pulsante: '',
    invetrina: 0,
    ...event,
  }
}

legacy('eventi_1.1.php', 'anybody', ({ tipo, evento }, to) => {
  // An id is the place in PROGRAMME plus one, so putting an entry in the middle changes the ids of
  // those after it.
  const events = PROGRAMME.map((event, index) => record(event, index, to))
  if (tipo === 'dettaglio') {
    // The asked id arrives as text, so the ids are compared as text. A missing or unknown one gets
    // "no".
    const found = events.find(({ id }) => String(id) === evento)
    return found ? { message: 'ok', evento: found } : { message: 'no' }
  }
  // The records no longer carry inDays, so it is read from PROGRAMME at the same index. The three
  // tests exclude each other, and each event lands in just one group.
  const within = (fits: (days: number) => boolean) => events.filter((_, index) => fits(PROGRAMME[index].inDays))
  return {
    message: 'ok',
    oggi: within(days => days === 0),
    prossimi: within(days => days > 0),
    passati: within(days => days < 0),
  }
})

// Any text in prossimi leaves out the events of the past and keeps today's. Without it all are
// sent, in the order of PROGRAMME.
legacy('eventi.php', 'anybody', ({ prossimi }, to) =>
  PROGRAMME.map((event, index) => record(event, index, to)).filter(
    (_, index) => !prossimi || PROGRAMME[index].inDays >= 0,
  ),
)
