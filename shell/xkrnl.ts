import {
  COMPLETE_MARKER,
  downloadArchive,
  hasContent,
  isInstalled,
  LOADER,
  moveWaiting,
  removeFolder,
  requestInstall,
  unpackArchive,
} from '../host/content'
import { carriedLink, startAnew } from '../host/link'
import type { Host, Shell } from '../host/types'
import { readWallet } from '../host/wallet'
import { checkBuildTime, seedOf } from './constants'
import { fail_connessione, pagina, progredisci, resetProgress, showLiveLoader, showSpinner } from './splash'
import { download_init } from './stall'

const build = globalThis.BUILD
const host = window.host as Host
const root = `.${build.NOME_APP}`

const shell: Shell = {
  NOME_APP: build.NOME_APP,
  NOME_APP_REMOTO: build.NOME_APP_REMOTO,
  CUSTOM_URL_SCHEME: build.CUSTOM_URL_SCHEME,
  AREA_CLIENTI: build.AREA_CLIENTI,
  NOME_NEGOZIO: build.NOME_NEGOZIO,
  PID: build.PID,
  ANDROID_PUSH_SENDER_ID: build.ANDROID_PUSH_SENDER_ID,
  seed: seedOf(build),
  link: '',
  backEnabled: true,
  loadComplete: false,
  mainAction: '',
  INIT_FILE_LOADED: false,
  showNoConnection: fail_connessione,
}
window.shell = shell

window.handleOpenURL = url => {
  shell.link = url.replace(`${build.CUSTOM_URL_SCHEME}://`, '')
}

if (build.DEBUG_MODE)
  window.addEventListener('error', ({ message, filename, lineno }) => alert(`${message} - ${filename}:${lineno}`))

host.on('back', () => {
  if (shell.backEnabled) host.exit()
})

async function onDeviceReady() {
  try {
    await host.ready
    host.hideSplash()
    const carried = await carriedLink(host)
    shell.link ||= carried
    await leggi_app()
  } catch {
    // Without files or storage nothing can be installed either: only a new start helps.
    riprova_internet = () => location.reload()
    fail_connessione()
  }
}

/** The files say what there is. Marks in the browser's storage may be lost when the device goes out soon after. */
async function leggi_app() {
  const wantsNew = () => build.DEBUG_MODE && confirm("Vuoi riscaricare l'app?")
  const isComplete = await isInstalled(host, root)
  const isThere = isComplete || (await hasContent(host, root))
  const serves = isComplete || (isThere && hasJustTried())
  if (serves && !wantsNew()) contenuto_app()
  // Nobody stands at a kiosk to begin.
  else if (isThere || host.kiosk || STARTED_BEFORE.some(key => localStorage.getItem(key) === 'ok')) await scarica_app()
  else {
    showSpinner(false)
    pagina('entra')
  }
}

const STARTED_BEFORE = ['__DOWNLOAD_FORZATO_EFFETTUATO__', '__MINIMUM_FUNCTIONALITY_SHOWN__']
const TRIED_AT = 'install_tried_at'
const TRY_AGAIN_AFTER = 3_600_000

/** Who waits for an installation that cannot be had should not do so at every start. */
const hasJustTried = () => Math.abs(Date.now() - Number(localStorage.getItem(TRIED_AT))) < TRY_AGAIN_AFTER

let attempt = new AbortController()

/** Installs the content; a newer attempt ends the one that is still running. */
async function scarica_app() {
  attempt.abort()
  attempt = new AbortController()
  const { signal } = attempt
  try {
    // An installation that was cut off only has to be ended.
    if (await moveWaiting(host, root).catch(() => false)) return contenuto_app()
    if (await isPackageNewest()) await copyOfflineAssets()
    else await installArchive(signal)
  } catch {
    if (signal.aborted) return
    // Until it can be had, the old content serves, or what an earlier attempt has fetched.
    const serves =
      (await hasContent(host, root)) ||
      (await takeArchive().then(
        () => true,
        () => false,
      ))
    if (!serves) return fail_connessione()
  }
  if (!signal.aborted) contenuto_app()
}

const isPackageNewest = async () =>
  checkBuildTime(build.BUILD_DATE_TIME) &&
  localStorage.getItem('__CHECK_LIVE_UPDATE__') !== 'ok' &&
  !(await hasContent(host, root))

async function copyOfflineAssets() {
  pagina('empty')
  showSpinner(true)
  await readWallet(host, root, shell.seed)
  await removeFolder(host, `${root}/morvik`)
  await host.files.copyPackage('www/morvik', `${root}/morvik`, COMPLETE_MARKER)
  mark('__CHECK_LIVE_UPDATE__')
}

async function installArchive(signal: AbortSignal) {
  if (!host.online()) throw new Error('no network')
  mark(TRIED_AT, String(Date.now()))
  resetProgress()
  showLiveLoader()
  await new Promise(resolve => setTimeout(resolve, 1000))
  const stalled = new AbortController()
  const check = download_init(async () => {
    if (await hasContent(host, root)) stalled.abort()
    else if (!signal.aborted) fail_connessione()
  })
  const progress = (loaded: number, total?: number) => {
    check.moved(loaded)
    if (loaded === total) check.stop()
    progredisci(loaded, total)
  }
  const address = `${build.SERVICE_HOST}/app/zip.php?a=${encodeURIComponent(build.NOME_APP_REMOTO)}`
  try {
    await downloadArchive(host, root, address, { progress, signal: AbortSignal.any([signal, stalled.signal]) })
  } finally {
    check.stop()
  }
  signal.throwIfAborted()
  await takeArchive()
  localStorage.removeItem(TRIED_AT)
}

/** Puts the downloaded content into place. A new attempt would only disturb this. */
async function takeArchive() {
  pagina('empty')
  showSpinner(true)
  await readWallet(host, root, shell.seed)
  await unpackArchive(host, root)
  await moveWaiting(host, root)
  const old = ['articoli', 'gallery']
  await Promise.allSettled(old.map(name => removeFolder(host, `${root}/cards/card_0/${name}`)))
}

/** A full storage costs the mark, not the start. */
function mark(key: string, value = 'ok') {
  try {
    localStorage.setItem(key, value)
  } catch {}
}

function contenuto_app() {
  // What the server gives out again needs no room in the user's backups.
  host.excludeFromBackup?.(root).catch(() => {})
  mark('__MINIMUM_FUNCTIONALITY_SHOWN__')
  // The page can hold one running program: new content after a start needs a new page.
  if (shell.INIT_FILE_LOADED) void startAnew(host, shell.link)
  else carica_index()
}

let loaderReplaced = false

function carica_index() {
  pagina('empty')
  showSpinner(true)
  mark('__DOWNLOAD_FORZATO_EFFETTUATO__')
  host.files.write(`${root}/morvik/download9.log`, 'ok9').catch(() => {})

  const replaceLoader = async () => {
    if (loaderReplaced) return fail_connessione()
    loaderReplaced = true
    await requestInstall(host, root).catch(() => {})
    await scarica_app()
  }
  const script = document.createElement('script')
  script.src = `${host.files.url(`${root}/morvik/${LOADER}`)}?variabile=${Date.now()}`
  script.onerror = replaceLoader
  script.onload = () => {
    if (!shell.INIT_FILE_LOADED) replaceLoader()
  }
  document.head.append(script)
}

let riprova_internet = () => {
  void scarica_app()
}

for (const bold of document.querySelectorAll('#tr_entra b')) bold.textContent = build.NOME_NEGOZIO
document.querySelector('#tr_entra button')?.addEventListener('click', () => scarica_app())
document.querySelector('#tr_connessione_assente button')?.addEventListener('click', () => riprova_internet())
void onDeviceReady()
