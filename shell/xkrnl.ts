import {
  COMPLETE_MARKER,
  downloadArchive,
  isInstalled,
  LOADER,
  removeContent,
  removeFolder,
  requestInstall,
  testArchive,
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

async function leggi_app() {
  if (localStorage.getItem('__DOWNLOAD_FORZATO_EFFETTUATO__') === 'ok') {
    const wantsNew = () => build.DEBUG_MODE && confirm("Vuoi riscaricare l'app?")
    if ((await isInstalled(host, root)) && !wantsNew()) contenuto_app()
    else await scarica_app()
  } else if (localStorage.getItem('__MINIMUM_FUNCTIONALITY_SHOWN__') === 'ok') {
    await scarica_app()
  } else {
    showSpinner(false)
    pagina('entra')
  }
}

let attempt = new AbortController()

/** Installs the content; a newer attempt ends the one that is still running. */
async function scarica_app() {
  attempt.abort()
  attempt = new AbortController()
  const { signal } = attempt
  try {
    if (checkBuildTime(build.BUILD_DATE_TIME) && localStorage.getItem('__CHECK_LIVE_UPDATE__') !== 'ok')
      await copyOfflineAssets()
    else if (host.online()) await installArchive(signal)
    else return fail_connessione()
  } catch {
    if (!signal.aborted) fail_connessione()
    return
  }
  if (!signal.aborted) contenuto_app()
}

async function copyOfflineAssets() {
  pagina('empty')
  showSpinner(true)
  await readWallet(host, root, shell.seed)
  await removeContent(host, root)
  await host.files.copyPackage('www/morvik', `${root}/morvik`, COMPLETE_MARKER)
  mark('__CHECK_LIVE_UPDATE__')
}

async function installArchive(signal: AbortSignal) {
  resetProgress()
  showLiveLoader()
  await new Promise(resolve => setTimeout(resolve, 1000))
  const check = download_init(() => {
    if (!signal.aborted) fail_connessione()
  })
  const progress = (loaded: number, total?: number) => {
    check.moved(loaded)
    if (loaded === total) check.stop()
    progredisci(loaded, total)
  }
  const address = `${build.SERVICE_HOST}/app/zip.php?a=${encodeURIComponent(build.NOME_APP_REMOTO)}`
  try {
    await downloadArchive(host, root, address, { progress, signal })
  } finally {
    check.stop()
  }
  await testArchive(host, root)
  signal.throwIfAborted()

  // From here on a new attempt would only disturb this one.
  pagina('empty')
  showSpinner(false)
  await readWallet(host, root, shell.seed)
  const old = ['morvik_tmp', 'cards/card_0/articoli', 'cards/card_0/gallery']
  await Promise.allSettled([removeContent(host, root), ...old.map(name => removeFolder(host, `${root}/${name}`))])
  await unpackArchive(host, root)
}

/** A full storage costs the mark, not the start. */
function mark(key: string) {
  try {
    localStorage.setItem(key, 'ok')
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
