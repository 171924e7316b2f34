/*
 * Turns the articles of a category, the products on offer or the events into slides: a picture, a
 * caption and what a tap does. Each loader fetches its records, leaves out those that get no slide
 * and returns the slides with the count of the entries it started from. That count can therefore
 * exceed the number of slides, and the slide show sizes its slides by it.
 */
import { articoli_ordina } from '../info/articles'
import { ottieni_articoli } from '../info/offline'
import { type Articolo, readEvento } from '../info/records'
import { apri_ext } from '../kernel/browserFlow'
import { backup_path, loadBackupMarkers } from '../kernel/files'
import { host } from '../kernel/host'
import { isConnected, nocache } from '../kernel/http'
import { webserviceAsync } from '../kernel/legacy'
import { Markup, plainText } from '../kernel/markup'
import { buildActionUrl, decoded } from '../kernel/query'
import { amount, id, type Known, list, number, optional, record, text, words } from '../kernel/records'
import { state } from '../kernel/state'
import { cents, formatCurrency, parseJson } from '../kernel/util'
import { carica_articoli_dettaglio, carica_eventi_dettaglio } from '../nav/open'
import { apri } from '../nav/pages'
import type { Slide } from './slideShow'

/** `count` is the number of entries, also of those without a slide. */
export type Slides = { slides: Slide[]; count: number }

const caption = (title = '', subtitle = '') => [
  <Markup tag="b" class="titoli" text={title} />,
  <Markup text={subtitle} />,
]

/** The page that an article names. All other fields are its parameters, the title too. */
const readAction = record({ action: text, azione: optional(text) })
const readTitle = record({ description: optional(words) })

/** What a tap on an article's picture does, if anything. */
function articleLink({ id, action, url_ext, descrizione, titolo }: Articolo, alias: string) {
  const page = parseJson(action)
  // `azione` wins; without it the default takes the value of `action`. Both are taken out here, so
  // `fields` holds only the parameters: {"action":"a","id":"5"} gives azione "a" and fields
  // {id:"5"}.
  const { action: named, azione = named, ...fields } = readAction(page)
  // The order decides when several are set: a named page wins over an outside address, and that
  // over the article's own description. With none of them the slide show draws a plain picture
  // instead of a button.
  if (azione) return () => apri(buildActionUrl({ azione, ...fields }), readTitle(page).description)
  if (url_ext) return () => apri_ext(decoded(url_ext))
  if (descrizione) return () => carica_articoli_dettaglio(`id:${id}`, alias, titolo)
  return undefined
}

/** The pictures of a content category. */
export async function carica_slider_centrale(alias: string): Promise<Slides> {
  const category = await ottieni_articoli(alias, { tipo: 'async' })
  // Ordering leaves null in the empty slots. They go before the count is taken, so a gap in the
  // positions is no entry.
  const items = articoli_ordina(category?.dati ?? []).filter(item => !!item)
  if (host()) await loadBackupMarkers(`articoli/${alias}`)
  const slides = items.flatMap((item): Slide[] => {
    const { foto, foto2, titolo, sottotitolo, smussa_angoli, smussa_angoli_slider } = item
    if (!foto) return []
    const src = foto2?.src || foto.src
    const picture = backup_path(src, `articoli/${alias}`)
    // Without a network only what the device has can be seen.
    if (picture === src && !isConnected()) return []
    // The radius must follow the picture chosen above: foto2 and foto each have a field of their
    // own.
    const radius = foto2?.src ? smussa_angoli_slider : smussa_angoli
    return [
      { picture: nocache(picture, 1), radius, caption: caption(titolo, sottotitolo), open: articleLink(item, alias) },
    ]
  })
  return { slides, count: items.length }
}

const readOffer = record({
  maga_id: id,
  maga_nome: text,
  off_nome: text,
  maga_foto_path: text,
  prezzo_pieno: amount,
  mo_prezzo: number,
  mo_prezzo_card: number,
  /** The shop windows that hold the product: "|7||9|". */
  maga_cataloghi: text,
})
type Offer = Known<typeof readOffer>

const price = (euros: number) => `${formatCurrency(euros)}\u00a0€`

function offerCaption({ off_nome, maga_nome, prezzo_pieno, mo_prezzo, mo_prezzo_card }: Offer) {
  // Strictly lower, compared by way of `cents`: with a full price of 10, an offer of 8 and a card
  // price of 10, only the 8 is shown. A missing price counts as not cheaper, and Vue draws nothing
  // for the resulting false.
  const isCheaper = (euros?: number): euros is number => euros !== undefined && cents(euros) < cents(prezzo_pieno)
  return [
    <Markup tag="b" class="titoli" text={off_nome} />,
    <div>
      <Markup tag="span" text={maga_nome} />: <s>{price(prezzo_pieno)}</s>
      {isCheaper(mo_prezzo) && [' ', <strong>{price(mo_prezzo)}</strong>]}
      {isCheaper(mo_prezzo_card) && [' con card ', <strong>{price(mo_prezzo_card)}</strong>]}
    </div>,
  ]
}

export async function carica_offerte_prodotti(): Promise<Slides> {
  const { responseJSON } = await webserviceAsync('prodotti_in_offerta.php', {}, { json: true })
  const offers = list(readOffer)(responseJSON)
  const slides = offers.flatMap((offer): Slide[] => {
    const { maga_id, maga_foto_path, maga_cataloghi } = offer
    if (!maga_foto_path) return []
    // Takes the first window: "|7||9|" splits into "|7" and "9|", and the first without its bar is
    // "7".
    const shopWindow = maga_cataloghi.split('||')[0].replaceAll('|', '')
    const open = () =>
      apri(
        `vetrina_prodotto.html?vetrina_id=${encodeURIComponent(shopWindow)}&id=${encodeURIComponent(maga_id)}`,
        'Dettaglio',
      )
    return [{ picture: nocache(maga_foto_path, 1), caption: offerCaption(offer), open }]
  })
  return { slides, count: offers.length }
}

export async function carica_eventi(): Promise<Slides> {
  const { responseJSON } = await webserviceAsync('eventi.php?prossimi=1', {}, { json: true })
  const events = list(readEvento)(responseJSON)
  // The event's page looks for them here.
  state.EVENTI = events
  const slides = events
    .filter(({ invetrina }) => invetrina)
    .map(({ foto, titolo, sottotitolo }, position): Slide => {
      // The title handed to the detail page is plain and has single quotes: Festa "Uno" becomes
      // Festa 'Uno'. The caption keeps the title as it came.
      const title = plainText(titolo).replaceAll('"', "'")
      const open = () => carica_eventi_dettaglio(position, '1', title)
      return { picture: nocache(foto, 1), isOnBlack: true, caption: caption(titolo, sottotitolo), open }
    })
  return { slides, count: events.length }
}
