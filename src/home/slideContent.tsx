import { articoli_ordina } from '../info/articles'
import { pictureName } from '../info/names'
import { ottieni_articoli } from '../info/offline'
import type { Articolo, Evento } from '../info/types'
import { apri_ext } from '../kernel/browserFlow'
import { kept_path, loadBackupMarkers } from '../kernel/files'
import { host } from '../kernel/host'
import { isConnected, nocache } from '../kernel/http'
import { webserviceAsync } from '../kernel/legacy'
import { Markup, plainText } from '../kernel/markup'
import { buildActionUrl, decoded } from '../kernel/query'
import { state } from '../kernel/state'
import { cents, formatCurrency, isYes, parseJson } from '../kernel/util'
import { carica_articoli_dettaglio, carica_eventi_dettaglio } from '../nav/open'
import { apri } from '../nav/pages'
import type { Slide } from './slideShow'

/** `count` is the number of entries, also of those without a slide. */
export type Slides = { slides: Slide[]; count: number }

const caption = (title = '', subtitle = '') => [
  <Markup tag="b" class="titoli" text={title} />,
  <Markup text={subtitle} />,
]

type PageAction = { action?: string; azione?: string; description?: string }

/** The page that an article names, with the other fields as its parameters. */
function openArticleAction({ action = '', azione = action, ...fields }: PageAction) {
  return apri(buildActionUrl({ azione, ...fields }), fields.description)
}

/** What a tap on an article's picture does, if anything. */
function articleLink({ id, action, url_ext, descrizione, titolo }: Articolo, alias: string) {
  const page = parseJson<PageAction | null>(action)
  if (page?.azione || page?.action) return () => openArticleAction(page)
  if (url_ext) return () => apri_ext(decoded(url_ext))
  if (descrizione) return () => carica_articoli_dettaglio(`id:${id}`, alias, titolo)
  return undefined
}

/** The pictures of a content category. */
export async function carica_slider_centrale(alias: string): Promise<Slides> {
  const category = await ottieni_articoli(alias, { tipo: 'async' })
  const items = articoli_ordina(category?.dati ?? []).filter(item => !!item)
  if (host()) await loadBackupMarkers(`articoli/${alias}`)
  const slides = items.flatMap((item): Slide[] => {
    const { foto, foto2, titolo, sottotitolo, smussa_angoli, smussa_angoli_slider } = item
    if (!foto) return []
    const src = foto2?.src || foto.src
    const picture = kept_path(`articoli/${alias}/${pictureName(src)}`, src)
    // Without a network only what the device has can be seen.
    if (picture === src && !isConnected()) return []
    const radius = Number(foto2?.src ? smussa_angoli_slider : smussa_angoli) || 0
    return [
      { picture: nocache(picture, 1), radius, caption: caption(titolo, sottotitolo), open: articleLink(item, alias) },
    ]
  })
  return { slides, count: items.length }
}

type Offer = {
  maga_id: string | number
  maga_nome: string
  off_nome: string
  maga_foto_path?: string
  prezzo_pieno: string
  mo_prezzo: string
  mo_prezzo_card: string
  /** The shop windows that hold the product: "|7||9|". */
  maga_cataloghi?: string | null
}

const price = (amount: string) => `${formatCurrency(amount)}\u00a0€`

function offerCaption({ off_nome, maga_nome, prezzo_pieno, mo_prezzo, mo_prezzo_card }: Offer) {
  const isCheaper = (amount: string) => !!amount && cents(amount) < cents(prezzo_pieno)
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
  const { responseJSON: offers } = await webserviceAsync<Offer[]>('prodotti_in_offerta.php', {}, { json: true })
  const slides = offers.flatMap((offer): Slide[] => {
    const { maga_id, maga_foto_path, maga_cataloghi } = offer
    if (!maga_foto_path) return []
    const shopWindow = (maga_cataloghi ?? '').split('||')[0].replaceAll('|', '')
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
  const { responseJSON: events } = await webserviceAsync<Evento[]>('eventi.php?prossimi=1', {}, { json: true })
  // The event's page looks for them here.
  state.EVENTI = events
  const slides = events
    .filter(({ invetrina }) => isYes(invetrina))
    .map(({ foto, titolo, sottotitolo }, position): Slide => {
      const title = plainText(titolo).replaceAll('"', "'")
      const open = () => carica_eventi_dettaglio(position, '1', title)
      return { picture: nocache(foto, 1), isOnBlack: true, caption: caption(titolo, sottotitolo), open }
    })
  return { slides, count: events.length }
}
