import { reactive, shallowReactive } from 'vue'
import type { Azione } from './actions'
import { env } from './env'
import { host } from './host'
import type { CardEntry, Cliente, Dati, Gruppo, HistoryEntry } from './types'

/** The values that every screen shares. They live until the main page is loaded again. */
const initial = () => ({
  /** 1 in the web version, 0 in the app: there is a device or there is none. */
  EMULATORE: host() ? 0 : 1,
  NOME_APP: env.NOME_APP,
  NOME_APP_REMOTO: env.NOME_APP_REMOTO,
  CUSTOM_URL_SCHEME: 'lumenpass',
  AREA_CLIENTI: '',
  HOME_TITLE: 'Home',
  /** 1 when the app runs the card of one shop; 0 when the card belongs to a wallet of several. */
  APP_LITE: 0,
  VISIONE_WEB: 0,
  LANGUAGE: 'it',
  MAIN_REQUEST: {} as Record<string, string>,
  MAIN_QUERY_STRING: '',

  LOGIN: false,
  DATI: null as Dati | null,
  GRUPPO: null as Gruppo | null,
  CARDS: {} as Record<string, CardEntry>,
  CARD: {} as CardEntry & { cliente?: Cliente },
  CARD_INDEX: '0',
  LINGUA: {} as Record<string, string>,
  LINGUE: {} as Record<string, Record<string, string>>,
  TOTEM_CONFIG: {} as {
    customer?: { token?: string } | null
    settings?: Record<string, unknown>
    totemUsageTimeout?: ReturnType<typeof setTimeout>
    totemAutomaticUsageTimeout?: ReturnType<typeof setTimeout>
    [field: string]: unknown
  },
  /** True once the home page has shown for the first time in this run. */
  LOAD_COMPLETE: false,
  /** The open self-order cart, which every request to the server names. */
  cart: { uuid: '', storeId: undefined as string | number | undefined },

  sharing_url: '',
  sharing_titolo: '',
  sharing_link: '',

  /** Run after the next sign-in, after the start-up sign-in, and once the home page has loaded. */
  JS_REDIRECT: null as Azione | null,
  JS_INIT: null as Azione | null,
  JS_HOME_LOADED: null as Azione | null,

  /** Pages and modal views, oldest first; the last entry is the screen now shown. */
  CRONOLOGIA: shallowReactive<HistoryEntry[]>([]),
  REQUEST: {} as Record<string, string>,
  QUERY_STRING: '',
  REQUEST_OBJECT: null as Record<string, unknown> | null,
  /** Address, place and title of the last page opened. */
  ultima_area: '',
  ultimo_luogo: '',
  ultimo_titolo: '',

  SCREEN_W: 0,
  SCREEN_H: 0,
  USABLE_SCREEN_H: 0,
  NO_SCROLL_H: 0,
  KEYBOARD_HEIGHT: 288,

  EXECUTE_APRI_BRICIOLA: true,
  FORCE_SKIP_APRI_BRICIOLA: false,
  /** The shop could not be reached, and nothing of it is saved here. */
  startFailed: false,
  /** The bar that offers an update of the installed content is open. */
  updateBar: false,
  mainLoader: false,
  blockingLayer: false,
  /** Changes on the server that are under way: taps, keys and back are swallowed while there are any. */
  blockingLoader: 0,
})

/** Features add fields of their own: by `addState`, and to this type. */
export interface State extends ReturnType<typeof initial> {}

const sources: (() => object)[] = [initial]

export const state = reactive(initial()) as State

export function addState(make: () => Partial<State>) {
  sources.push(make)
  Object.assign(state, make())
}

/** For tests: the values of a fresh start. */
export function resetState() {
  for (const make of sources) Object.assign(state, make())
}
