import { amount, flag, id, idOrNone, type Known, list, number, type Read, record, text, words } from '../kernel/records'

const readPicture = record({ src: text })
const picture: Read<Known<typeof readPicture> | undefined> = value => (flag(value) ? readPicture(value) : undefined)

/**
 * One item of a content category: an article when it has a picture `foto`, else a sub-category. An article and a category
 * may have the same id.
 */
const readArticolo = record({
  id,
  posizione: number,
  /** Only compared, as everywhere. */
  ultima_modifica: text,
  foto: picture,
  foto_cat: picture,
  /** For the slider of the home. */
  foto2: picture,
  smussa_angoli: amount,
  smussa_angoli_slider: amount,
  titolo: text,
  sottotitolo: text,
  descrizione: text,
  url_ext: text,
  /** JSON of the page that it opens. */
  action: text,
})
export type Articolo = Known<typeof readArticolo>

/** What the server says about one content category. */
const readCategoria = record({ dati: list(readArticolo), ultima_modifica: text })

/** In memory an item's place is its slot in the display order, and a slot that no item fills is null. */
export type Categoria = Omit<Known<typeof readCategoria>, 'dati'> & { dati: (Articolo | null)[] }

/** A server in trouble says something else, with neither stamp nor content. */
export function asCategory(answer: unknown): Known<typeof readCategoria> | undefined {
  const category = readCategoria(answer)
  return category.ultima_modifica || category.dati.length ? category : undefined
}

/** An entry of what a category now holds. */
const readChange = record({ id, foto: flag, ultima_modifica: text })
export type Change = Known<typeof readChange>
export const readChanges = record({ dati: list(readChange), ultima_modifica_info: text })

const readGallery = record({ ultima_modifica: text, immagini: list(readPicture) })
export type Gallery = Known<typeof readGallery>

export function asGallery(answer: unknown): Gallery | undefined {
  const gallery = readGallery(answer)
  return gallery.ultima_modifica || gallery.immagini.length ? gallery : undefined
}

export const readEvento = record({
  id,
  titolo: text,
  sottotitolo: text,
  descrizione: text,
  foto: text,
  /** Another picture for the event's own page. */
  foto2: text,
  /** DD/MM/YYYY */
  data: text,
  prenotabile: flag,
  coupon_id: idOrNone,
  coupon_pulsante: words,
  /** Whether the home screen shows it. */
  invetrina: flag,
})
export type Evento = Known<typeof readEvento>
