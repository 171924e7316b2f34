import { createApp } from 'vue'
import { readWallet } from '../../host/wallet'
import { restoreCustomer } from '../account/record'
import { run } from '../kernel/actions'
import { env } from '../kernel/env'
import { DOMErrorHandler, log_send } from '../kernel/errorLog'
import { appRoot, cardFolder, loadBackupMarkers, svuota_cartella } from '../kernel/files'
import { device, host } from '../kernel/host'
import { inIframe, isMobile, setSize } from '../kernel/metrics'
import { array2qstring, qstring2array } from '../kernel/query'
import { CARRELLO_DEFAULT, state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import type { CardEntry } from '../kernel/types'
import { parseJson } from '../kernel/util'
import { navigate } from '../nav/pages'
import {
  applyConfiguration,
  areaOfAddress,
  checkVersion,
  getFullAreaClientiUrl,
  loadConfiguration,
} from '../start/config'
import { handleLocalizationUpdate, imposta_lingua_locale, loadPackagedLanguage } from '../start/language'
import { removeSplash, reportLoaded } from '../start/splash'
import { loadTheme } from '../start/theme'
import { installActions } from './actions'
import { listen } from './events'
import { MainPage } from './MainPage'
import { StartFailure } from './StartFailure'

const THEME_MS = 3_000
const CARD_FOLDERS = ['articoli', 'gallery', 'pdf', 'downloads', 'localizations', 'chat']

const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))
const text = (error: unknown) => (error instanceof Error ? (error.stack ?? error.message) : String(error))

let started = false

/** The start of the app, once per load of the main page. */
export async function lumeninit_loaded() {
  if (started) return
  started = true
  if (window.shell) window.shell.backEnabled = false
  installActions()
  setSize()
  const root = createApp(() => (state.startFailed ? <StartFailure /> : <MainPage />))
  root.config.errorHandler = error => DOMErrorHandler(text(error))
  root.mount('#root')
  listen()
  try {
    readMainQuery()
    if (!host() && leaveForDesktopAddress()) return
    if (host()) await openCard()
    restoreCart()
    imposta_lingua_locale(readKey('fakeLang') || (await preferredLanguage()))
    await startAsShop()
  } catch (error) {
    // In the app the loader's watchdog starts anew when no home page comes.
    DOMErrorHandler(text(error))
    if (!host()) state.startFailed = true
    console.error(error)
  }
}

const preferredLanguage = () =>
  host()
    ? device()
        .language()
        .catch(() => state.LANGUAGE)
    : navigator.language

/** The query of the main page. A scheme link that opened the app stands behind it and must not change it. */
function readMainQuery() {
  const source = window.shell?.mainAction || location.href
  state.MAIN_REQUEST = qstring2array(source.split(/&?lumenpass:\/\//, 1)[0].split('#', 1)[0])
  const { numerocarta, ...others } = state.MAIN_REQUEST
  state.MAIN_QUERY_STRING = array2qstring(others)
  if (host()) return
  state.HOME_TITLE = 'home'
  if (state.MAIN_REQUEST.apri) state.sharing_link = 'si'
  if (state.MAIN_REQUEST.visione_web) state.VISIONE_WEB = 1
  state.AREA_CLIENTI = state.MAIN_REQUEST.area_clienti || areaOfAddress(location.href)
}

/** Desktop browsers get an address of their own, which shows the app in the middle of the window. */
function leaveForDesktopAddress(): boolean {
  if (state.VISIONE_WEB || isMobile() || inIframe()) return false
  const query = encodeURIComponent(location.search.slice(1))
  location.replace(`${location.protocol}//${getFullAreaClientiUrl()}/morvik?${env.DEBUG_MODE ? 'dev' : ''}&q=${query}`)
  return true
}

/** The card that this run belongs to, with its folders. */
async function openCard() {
  writeKey('__CHECK_LIVE_UPDATE__', 'ok')
  state.NOME_APP = window.shell?.NOME_APP ?? env.NOME_APP
  const index = state.MAIN_REQUEST.i ?? '0'
  if (!/^\d+$/.test(index)) throw new Error('the card index is no number')
  state.CARD_INDEX = index
  state.CARDS = await readWallet<CardEntry>(device(), appRoot(), window.shell?.seed ?? null)
  const card = state.CARDS[index]
  if (!card) throw new Error(`there is no card ${index}`)
  state.CARD = card
  state.AREA_CLIENTI = card.area_clienti ?? ''
  if (card.nome_app) {
    state.NOME_APP = card.nome_app
    state.CUSTOM_URL_SCHEME = card.custom_url_scheme ?? state.CUSTOM_URL_SCHEME
    state.APP_LITE = 1
    state.HOME_TITLE = 'home'
  }
  for (const folder of CARD_FOLDERS) await device().files.makeFolder(`${cardFolder()}/${folder}`)
  for (const root of ['no', 'ext'] as const) svuota_cartella('temporary', root).catch(() => {})
  await loadBackupMarkers()
}

function restoreCart() {
  const saved = parseJson(readKey(`carrello_${state.AREA_CLIENTI}`) ?? '')
  state.CARRELLO = { ...structuredClone(CARRELLO_DEFAULT), ...(saved && typeof saved === 'object' ? saved : {}) }
}

/** From here on everything follows from the shop's configuration. */
async function startAsShop() {
  const gruppo = await loadConfiguration()
  if (!gruppo) {
    state.startFailed = true
    reportLoaded()
    return removeSplash()
  }
  if (host() && (await checkVersion(gruppo))) return
  applyConfiguration(gruppo)
  const errors = readKey('error')
  if (host() && errors) void log_send(errors)
  imposta_lingua_locale(gruppo.lingua || state.LANGUAGE)
  await loadPackagedLanguage()
  const texts = handleLocalizationUpdate()
  const theme = loadTheme()
  // The web version has nothing saved to begin with; but no style and no text is worth a long wait.
  if (!host()) await Promise.race([Promise.all([texts, theme]), wait(THEME_MS)])
  await restoreCustomer()
  const first = state.JS_INIT
  state.JS_INIT = null
  await (first ? run(first) : navigate('home', 'no'))
}
