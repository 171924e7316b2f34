import { markFailedStart, requestInstall } from '../host/content'
import type { Host, Shell } from '../host/types'
import { carryLink } from './link'
import { assemble, readMainPage } from './page'
import { moveWaitingFiles } from './updates'

declare const __CONTENT_VERSION__: string

const VERSIONE_ATTUALE = __CONTENT_VERSION__
const LOAD_COMPLETE_TIMEOUT = 12_000
const FAILED_STARTS = 'failed_starts'

const host = window.host as Host
const shell = window.shell as Shell
const root = `.${shell.NOME_APP}`
const content = `${root}/morvik`

let failed = false

/**
 * Starts anew: the next start may find files in place that this one has just moved. After two failures in a row the
 * content is installed again; when that has not helped either, the user decides.
 */
async function avvia_aggiornamento() {
  if (failed) return
  failed = true
  const failures = Number(localStorage.getItem(FAILED_STARTS)) + 1
  localStorage.setItem(FAILED_STARTS, String(failures))
  try {
    await markFailedStart(host, root)
    if (failures > 3) return shell.showNoConnection()
    // Without a network the installed content is all there is.
    if (failures === 3 && host.online()) await requestInstall(host, root)
    await carryLink(host, shell.link).catch(() => {})
    location.reload()
  } catch {
    shell.showNoConnection()
  }
}

function check_load_complete() {
  const end = Date.now() + LOAD_COMPLETE_TIMEOUT
  const timer = setInterval(() => {
    if (shell.loadComplete) {
      clearInterval(timer)
      localStorage.removeItem(FAILED_STARTS)
    } else if (Date.now() >= end) avvia_aggiornamento()
  }, 250)
}

async function apri_app() {
  if (shell.seed === null) {
    localStorage.setItem('customUrlScheme', shell.CUSTOM_URL_SCHEME)
    location.replace(`${host.files.url(`${content}/morvik/portfolio.html`)}?${shell.link}`)
    return
  }
  shell.mainAction = `?i=0&customurlscheme=${shell.CUSTOM_URL_SCHEME}&variabile=${Date.now()}&lumenpass://${shell.link}`
  check_load_complete()
  const main = `${content}/morvik/index.html`
  const [version, text] = await Promise.all([host.files.read(`${content}/lumen_versione.txt`), host.files.read(main)])
  const page = readMainPage(text)
  if (version !== VERSIONE_ATTUALE || !page.scripts) return avvia_aggiornamento()

  // A script that is missing or breaks leaves the start to the timer above.
  try {
    await assemble(page, host.files.url(main))
  } catch (error) {
    console.error(error)
    return
  }
  await new Promise(resolve => setTimeout(resolve, 500))
  const app = 'app'
  ;(await import(/* @vite-ignore */ app)).lumeninit_loaded()
}

shell.INIT_FILE_LOADED = true
moveWaitingFiles(host, root)
  .catch(() => {})
  .then(apri_app)
  .catch(avvia_aggiornamento)
