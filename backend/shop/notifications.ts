/*
 * Builds the messages of the demo shop, with times as offsets in minutes: 2 lies ahead, while -2 *
 * DAY is 2880 minutes back. They run from the latest to the oldest. What `azione` holds varies on
 * purpose: a page of the app, with or without a query, a full address, the word `nessuna` or
 * nothing. The full address is `url`, REMOTE_PAGES and the page name simply joined, so any slash
 * between them has to come from those parts.
 */
import { REMOTE_PAGES } from './tarvello'

/**
 * In minutes, like everything built on it.
 */
const HOUR = 60
const DAY = 24 * HOUR

/** What the demo shop sends to its customers. One comes while the app is being tried out. */
export const notifications = (url: string) => [
  {
    minutes: 2,
    titolo: 'Il forno è caldo',
    messaggio: 'Dalle 18:30 si inforna: la prima <b>Margherita</b> della sera è sempre la più buona.',
    azione: 'dove_siamo.html',
    azione_descrizione: 'Dove siamo',
  },
  {
    minutes: -5 * HOUR,
    titolo: 'Giovedì di musica in cortile',
    messaggio: 'Un trio jazz, i glicini e un calice di Pignoletto. Si comincia alle 21, l’ingresso è libero.',
    azione: 'eventi.html',
    azione_descrizione: 'Eventi',
  },
  {
    minutes: -2 * DAY,
    titolo: 'È arrivata la nuova carta dei vini',
    messaggio: 'Bottiglie dei colli qui intorno, da provare anche al calice.',
    azione: `${url}${REMOTE_PAGES}vini.html`,
    azione_descrizione: 'I nostri vini',
  },
  {
    minutes: -6 * DAY,
    titolo: 'Tornano i tortelloni di zucca',
    messaggio: 'Tirati a mano ogni mattina, con burro e salvia. Finché dura la zucca di Giulio!',
    azione: 'nessuna',
    azione_descrizione: '',
  },
  {
    minutes: -13 * DAY,
    titolo: 'Un regalo per il tuo compleanno',
    messaggio: 'Nella settimana del tuo compleanno il dolce lo offriamo noi: basta mostrare la card.',
    azione: '',
    azione_descrizione: '',
  },
  {
    minutes: -20 * DAY,
    titolo: 'Le nostre serate, in foto',
    messaggio: 'C’eri anche tu, in cortile? Abbiamo raccolto qui gli scatti più belli.',
    azione: 'gallery.html?alias=serate',
    azione_descrizione: 'Le nostre serate',
  },
]
