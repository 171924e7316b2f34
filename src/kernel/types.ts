/** Records that several features share, with the fields that the app reads. */

/** The signed-in customer, as the sign-in service answers it. */
export type Dati = {
  token: string
  codice_chiaro: string
  codice_scuro?: string
  password?: string
  email?: string
  nome?: string
  cognome?: string
  foto?: string
  tipo_card?: string
  tipo_card_grafica?: string | 0
  tipo_card_grafica_data?: string
  saldo_punti?: string | number
  saldo_credito?: string | number
  consentHasExpired?: boolean
  handleExpiredConsent?: boolean
  pin_avvio_richiesto?: boolean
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
  negozio?: string
  negozi?: Record<string, unknown>[]
  opzioni: Opzioni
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
