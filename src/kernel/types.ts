/** Records that several features share, with the fields that the app reads. */

/** The signed-in customer, as the app reads her record. Fields that are not listed here are kept all the same. */
export type Dati = {
  id: string
  token: string
  /** The clear number of her card; "temp…" stands for a card to come, "" for none. */
  codice_chiaro: string
  codice_scuro: string
  carta_id: string
  pin: string
  password: string
  email: string
  cellulare: string
  nome: string
  cognome: string
  /** Day, month and year; 00/00/0000 when not given. */
  data_nascita: string
  sesso: string
  indirizzo: string
  citta: string
  provincia: string
  cap: string
  regione: string
  professione: string
  campanello: string
  piano: string
  foto: string
  ultima_modifica_foto: string
  /** "nessuna card.." without a card. */
  tipo_card: string
  /** The address of the card's picture. */
  tipo_card_grafica: string
  tipo_card_grafica_data: string
  card_scadenza: string
  /** Below 0 for a card that has expired. */
  giorni_scadenza: number
  rinnovabile: boolean
  saldo_punti: number
  saldo_credito: number
  saldo_credito_alt: number
  scontistica_nome: string
  scontistica_perc: string
  scontistica_prep_nome: string
  scontistica_prep_perc: string
  primo_login_bool: boolean
  primo_login_mess: string
  custom_primo_mess: string
  showError: boolean
  errorMessage: string
  consentHasExpired: boolean
  handleExpiredConsent: boolean
  pin_avvio_richiesto: boolean
  consenso_privacy: boolean
  consenso_newsletter: boolean
  consenso_trasferimento: boolean
  syncFailed: boolean
}

/** The summary of a customer that the wallet file keeps. */
export type Cliente = {
  nome?: string
  cognome?: string
  numero_chiaro?: string
  pin?: string
  /** "no" where the shop does not show it. */
  saldo_punti?: number | 'no'
  saldo_credito?: number | 'no'
  tipo_card_grafica?: string
  tipo_card_grafica_data?: string
  card_scadenza?: string
  giorni_scadenza?: number
  rinnovabile?: boolean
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
  enable_in_app: boolean
  enable_in_web_app: boolean
  errorMessage: Record<string, string>
}

/** One of the shop's points of sale. */
export type Negozio = {
  id: string
  nome: string
  /** "1" for the one that counts when none is chosen. */
  default?: string
  /** "1" when the store locator lists it. */
  in_area_web?: string
  descrizione?: string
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
  /** What the paths of its customers' pictures begin with. */
  percorso_relativo?: string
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

/** A home tile, or another entry of the shop configuration that leads somewhere. */
export type LinkRecord = {
  url?: string
  url_ext?: string
  descrizione?: string
  remoto?: number | string
  img?: string
  colore?: string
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
  /** The server itself has answered, and nothing on the way to it. */
  isOwn?: boolean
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
