/** Records that several features share, with the fields that the app reads. */

/** The signed-in customer, as the sign-in service answers it. Fields that are not listed here are kept all the same. */
export type Dati = {
  id?: string | number
  token: string
  /** The clear number of her card; "temp…" stands for a card to come, "" for none. */
  codice_chiaro: string
  codice_scuro?: string
  carta_id?: string
  pin?: string
  password?: string
  email?: string
  cellulare?: string
  nome?: string
  cognome?: string
  /** Day, month and year; 00/00/0000 when not given. */
  data_nascita?: string
  sesso?: string
  indirizzo?: string
  citta?: string
  provincia?: string
  cap?: string
  regione?: string
  professione?: string
  codice_fiscale?: string
  campanello?: string
  piano?: string
  foto?: string
  ultima_modifica_foto?: string
  /** "nessuna card.." without a card. */
  tipo_card?: string
  /** The address of the card's picture; 0 when there is none. */
  tipo_card_grafica?: string | 0
  tipo_card_grafica_data?: string
  tipo_card_costo_rinnovo?: string | number
  card_scadenza?: string
  giorni_scadenza?: string | number
  rinnovabile?: string
  saldo_punti?: string | number
  saldo_credito?: string | number
  saldo_credito_alt?: string | number
  scontistica_nome?: string
  scontistica_perc?: string | number
  scontistica_prep_nome?: string
  scontistica_prep_perc?: string | number
  primo_login_bool?: boolean
  primo_login_mess?: string
  custom_primo_mess?: string
  showError?: boolean
  errorMessage?: string
  consentHasExpired?: boolean
  handleExpiredConsent?: boolean
  pin_avvio_richiesto?: boolean
  consenso_chat?: string
  status?: string
  syncFailed?: boolean
}

/** The summary of a customer that the wallet file keeps. */
export type Cliente = {
  nome?: string
  cognome?: string
  numero_chiaro?: string
  pin?: string
  saldo_punti?: string | number
  saldo_credito?: string | number
  tipo_card_grafica?: string | 0
  tipo_card_grafica_data?: string
  card_scadenza?: string
  giorni_scadenza?: string | number
  rinnovabile?: string
  /** She has signed in here: her record lies beside the wallet, and without it she has signed out. */
  hasRecord?: boolean
}

/** One shop's card in the wallet file. A removed card is an empty entry. */
export type CardEntry = {
  pid?: string
  negozio?: string
  area_clienti?: string
  nome_app?: string
  custom_url_scheme?: string
  cliente?: Cliente
}

/** Options are nearly all texts; a missing one reads as not set. */
export type Opzioni = {
  appAreas?: Record<string, AreaRecord>
  [option: string]: unknown
}

export type AreaRecord = {
  enable_in_app?: number | string
  enable_in_web_app?: number | string
  errorMessage?: Record<string, string>
}

/** One of the shop's points of sale. */
export type Negozio = {
  id: string
  nome: string
  /** "1" for the one that counts when none is chosen. */
  default?: string
  /** "1" when the store locator lists it. */
  in_area_web?: string
  indirizzo?: string
  cap?: string
  citta?: string
  provincia?: string
  telefono?: string
  cellulare?: string
  email?: string
  /** "44.4938, 11.3426" */
  gps_coordinate?: string
  /** Addresses without their scheme. */
  neg_fb?: string
  neg_twitter?: string
  neg_instagram?: string
  neg_youtube?: string
  neg_web?: string
  /** Metres from the user, where they have been asked for; -1 when nobody knows where the store is. */
  distanza?: number
  [field: string]: unknown
}

/** The shop configuration: everything the app shows and allows follows from it. */
export type Gruppo = {
  pid: string
  nome_gruppo: string
  lingua: string
  lingua_json?: string
  app_nome?: string
  app_icona?: string
  app_version?: string
  zeltoToken?: string
  logo?: string
  iosUrl?: string
  androidUrl?: string
  /** Who sold the shop its app; the address stands without its scheme. */
  rivenditore_logo?: string
  rivenditore_sito?: string
  client_ip_address?: string
  negozio?: string
  negozi?: Negozio[]
  opzioni: Opzioni
  /** A picture of the shop's card, which shows where its number stands. */
  immagine_card?: string
  [text: `mess_${string}`]: string | undefined
}

/** An allergen that dishes can be filtered by. */
export type AllergenEntry = { id: number; icon: string; content: string }

/** A home tile, or another entry of the shop configuration that leads somewhere. */
export type LinkRecord = {
  url?: string
  url_ext?: string
  descrizione?: string
  remoto?: number | string
  img?: string
  colore?: string
}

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

/** What a request gives back; the status is 0 when no answer came. */
export type RequestRecord = {
  status: number
  responseText: string
}

/** The answer to a request that asked for JSON. */
export type JsonRecord<T = unknown> = RequestRecord & { responseJSON: T }

/** The one failure value of the newer code. */
export type ExceptionRecord = {
  message?: string
  status?: number | string
  data?: unknown
  httpStatus?: number
  /** Nobody knows whether the server has done what it was asked for. */
  lost?: boolean
  [extra: string]: unknown
}

export type PageEntry = {
  url: string
  titolo?: string
  requestObject?: Record<string, unknown>
}

export type ModalEntry = {
  isModal: true
  stackIndex: number
}

export type HistoryEntry = PageEntry | ModalEntry
