export type Picture = { src: string; w: number; h: number }

/**
 * One item of a content category: an article when it has a picture `foto`, else a sub-category. An article and a
 * category may have the same id. `ultima_modifica` is only compared.
 */
export type Articolo = {
  id: string | number
  posizione: string | number
  ultima_modifica: string | number
  layout?: 'small' | 'big' | 'box'
  colore?: string
  accesso?: string
  lista?: string | number

  foto_cat?: Picture
  nome?: string
  azione?: string
  remoto?: string | number
  loggato?: string | number

  foto?: Picture
  /** The picture of the home slider. */
  foto2?: Picture
  smussa_angoli?: string | number
  smussa_angoli_slider?: string | number
  titolo?: string
  sottotitolo?: string
  descrizione?: string
  label?: string
  url_ext?: string
  indirizzo?: string
  descrizione_gmaps?: string
  gallery_alias?: string
  gallery_titolo?: string
  action?: string
  [field: string]: unknown
}

/** What the server says about one content category. "{0}" switches its search field or its button off. */
export type Categoria = {
  /** In memory an item's place is its slot in the display order, and a slot that no item fills is null. */
  dati: (Articolo | null)[]
  ultima_modifica: string | number
  mappa?: string
  map_padding?: string | number
  ricerca: string
  mostra_vicino: string
}

export type Gallery = {
  ultima_modifica: string | number
  numero: number
  immagini: { src: string; width: number; height: number }[]
}

/** An event of the shop. Numbers may come as texts. */
export type Evento = {
  id: string | number
  /** Markup, like the two texts that follow. */
  titolo: string
  sottotitolo: string
  descrizione: string
  foto: string
  /** Another picture for the event's own page. */
  foto2: string
  /** DD/MM/YYYY */
  data: string
  prenotabile: string | number
  coupon_id: string | number
  coupon_pulsante: string
  /** 1 when the home screen shows it. */
  invetrina: string | number
}
