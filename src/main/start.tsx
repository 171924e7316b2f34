import { createApp } from 'vue'
import { readWallet } from '../../host/wallet'
import { CartService } from '../cart/service'
import { finishSignOut } from '../customer/record'
import { add_card_vecchia_versione_lite, login_locale } from '../customer/signInAtStart'
import { env } from '../kernel/env'
import { DOMErrorHandler, log_send } from '../kernel/errorLog'
import { appRoot, cardFolder, loadBackupMarkers, svuota_cartella } from '../kernel/files'
import { device, host } from '../kernel/host'
import { isConnected } from '../kernel/http'
import { isInstalledTotemModeEnabled, keepDeviceUuid } from '../kernel/identity'
import { inIframe, isMobile, setSize } from '../kernel/metrics'
import { array2qstring, qstring2array } from '../kernel/query'
import { emit } from '../kernel/signals'
import { state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import { isOn } from '../kernel/texts'
import type { CardEntry, Gruppo } from '../kernel/types'
import { wait } from '../kernel/util'
import { startWebAnew } from '../nav/browserBack'
import { apri } from '../nav/pages'
import { banner_pubblica } from '../shop/banners'
import {
  applyConfiguration,
  areaOfAddress,
  checkVersion,
  getFullAreaClientiUrl,
  loadConfiguration,
} from '../shop/config'
import { handleLocalizationUpdate, imposta_lingua_locale, loadPackagedLanguage } from '../shop/language'
import { followStartLinks, sharedPage } from '../shop/links'
import { keepPolicy } from '../shop/policy'
import { removeSplash, reportLoaded } from '../shop/splash'
import { loadTheme } from '../shop/theme'
import { installActions } from './actions'
import { listen } from './events'
import { MainPage } from './MainPage'
import { StartFailure } from './StartFailure'
import './settling'

// What a feature has to hear of from the start on; the rest of it comes with its first use.
import.meta.glob('../*/listen.ts', { eager: true })

const THEME_MS = 3_000
const HOME_MS = 100
const SILENT_UPDATE_MS = 5_000
const OLD_CARD_MS = 2_500
const DOWNLOAD_BAR_MS = 5_000
const RATE_MS = 8_000
/** The web version of this shop is its card. */
const CARD_SHOP = '495'
const CARD_FOLDERS = ['articoli', 'gallery', 'pdf', 'downloads', 'localizations', 'chat']

const PROBLEM = `Si è verificato un problema, prendere nota del seguente messaggio di errore.
Vedi questo messaggio perchè possiedi una versione di debug di questa app.

Errore: `

let started = false

/** The start of the app, once per load of the main page. Answers false when the installed content has to start anew. */
export async function lumeninit_loaded(): Promise<boolean> {
  if (started) return true
  started = true
  keepPolicy()
  // Loaded anew in the middle of something: who is signed in stands in the first entry alone.
  if (!host() && history.state?.level) {
    await startWebAnew()
    return true
  }
  if (window.shell) window.shell.backEnabled = false
  installActions()
  setSize()
  // The shell covers the app until its home is there.
  if (!window.shell) draw()
  listen()
  try {
    readMainQuery()
    if (!host() && leaveForDesktopAddress()) return true
    if (host()) await openCard()
    followStartLinks()
    imposta_lingua_locale(readKey('fakeLang') || (await preferredLanguage()))
    return await startAsShop()
  } catch (error) {
    DOMErrorHandler(error)
    if (host() && env.DEBUG_MODE) alert(PROBLEM + (error instanceof Error ? error.message : error))
    return !host() && showFailure()
  }
}

function draw() {
  const root = createApp(() => (state.startFailed ? <StartFailure /> : <MainPage />))
  root.config.errorHandler = error => DOMErrorHandler(error)
  root.mount('#root')
}

/** A finished start of its own kind: the user decides when to try again, and back ends the app. */
function showFailure() {
  state.startFailed = true
  if (window.shell) window.shell.backEnabled = true
  reportLoaded()
  void removeSplash()
  return true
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
  // Who signs in or out starts anew with the rest: her own card must not meet that of the address.
  const { numerocarta, login, da_attivare_card, da_attivare_pin, ...others } = state.MAIN_REQUEST
  state.MAIN_QUERY_STRING = array2qstring(others)
  if (host()) return
  state.HOME_TITLE = 'home'
  if (sharedPage()) state.sharing_link = 'si'
  // The server adds it behind everything else, a scheme link too.
  if (/[?&]visione_web=./.test(location.search)) state.VISIONE_WEB = 1
  state.AREA_CLIENTI = state.MAIN_REQUEST.area_clienti || areaOfAddress(location.href)
}

/** Desktop browsers get an address of their own, which shows the app in the middle of the window. */
function leaveForDesktopAddress(): boolean {
  if (state.VISIONE_WEB || isMobile() || inIframe()) return false
  // The area may come from a link, which must not lead to a foreign server.
  const server = /^[\w-]+$/.test(state.AREA_CLIENTI) ? getFullAreaClientiUrl() : location.host
  const query = encodeURIComponent(location.search.slice(1))
  location.replace(`${location.protocol}//${server}/morvik?${env.DEBUG_MODE ? 'dev' : ''}&q=${query}`)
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
  await finishSignOut()
}

/** A full device makes no folder, and goes on all the same. */
function tidyCard() {
  for (const root of ['no', 'ext'] as const) svuota_cartella('temporary', root).catch(() => {})
  for (const folder of CARD_FOLDERS) device().files.makeFolder(`${cardFolder()}/${folder}`).catch(console.warn)
}

const updateSilently = () => import('../install/silentUpdate').then(update => update.update_lumenpass_version())

/** From here on everything follows from the shop's configuration. */
async function startAsShop(): Promise<boolean> {
  // It may bring what mends a start that fails, so it waits for none of it.
  if (host()) setTimeout(updateSilently, SILENT_UPDATE_MS)
  const [gruppo] = await Promise.all([loadConfiguration(), host() ? loadBackupMarkers() : keepDeviceUuid()])
  if (gruppo) state.GRUPPO = gruppo
  if (window.shell) draw()
  if (!gruppo) return showFailure()
  if (host() && (await checkVersion(gruppo))) return true
  applyConfiguration(gruppo)
  setTimeout(beginTracking, HOME_MS)
  const errors = readKey('error')
  if (host() && errors) void log_send(errors)
  imposta_lingua_locale(gruppo.lingua || state.LANGUAGE)
  await Promise.all([loadTextsAndTheme(), CartService.initialize()])
  await login_locale()
  // Who stands before a kiosk wants to order, and nothing else. Its next start may have no network.
  if (isInstalledTotemModeEnabled()) {
    if (host()) void import('../info/offline').then(({ dati_offline }) => dati_offline())
    return true
  }
  // The home is there: the rest must not take the network or the device from what it shows.
  await wait(HOME_MS)
  if (isOn('visualizza_banner') && isConnected()) void banner_pubblica()
  void emit('started')
  if (!host()) {
    goOnInBrowser(gruppo)
    return true
  }
  goOnInApp()
  // A page that did not come leaves no trace in the history.
  return state.CRONOLOGIA.length > 0
}

async function beginTracking() {
  const { logAperturaApp, setupFacebookPixel } = await import('../shop/tracking')
  void setupFacebookPixel()
  if (host()) void logAperturaApp()
}

async function loadTextsAndTheme() {
  const texts = handleLocalizationUpdate()
  const theme = loadTheme()
  await loadPackagedLanguage().catch(async error => {
    await texts
    if (!Object.keys(state.LINGUA).length) throw error
  })
  // The web version has nothing saved to begin with; but no style and no text is worth a long wait.
  if (!host()) await Promise.race([Promise.all([texts, theme]), wait(THEME_MS)])
}

function goOnInApp() {
  tidyCard()
  setTimeout(add_card_vecchia_versione_lite, OLD_CARD_MS)
  setTimeout(() => import('../info/rate').then(rate => rate.reminder_rate_app_check()), RATE_MS)
}

const offerApp = () => import('../install/download').then(offer => offer.richiesta_scarica_app())

function goOnInBrowser({ pid }: Gruppo) {
  // The page that stands in for a home that did not come must be seen.
  if (!state.LOAD_COMPLETE) void removeSplash()
  if (String(pid) === CARD_SHOP) setTimeout(() => apri('card.html', 'card'), 500)
  else if (!env.DEBUG_MODE && !state.VISIONE_WEB) setTimeout(offerApp, DOWNLOAD_BAR_MS)
}
